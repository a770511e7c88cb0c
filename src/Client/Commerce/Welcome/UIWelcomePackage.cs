/*
 * Turns the welcome packet into a message and a list of gifts. HandlePackage reads a text id and
 * then entries up to the packet's end, filling the list before the message appears; accepting the
 * message opens the window if data followed the text id. The window's state event starts the timer
 * that closes it. UIWelcomeObject reads its entries from the same packet, so each of its methods
 * must consume exactly one entry.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>Lists the gifts for a new player. Opens after the server's message was accepted, and closes by itself.</summary>
public sealed class UIWelcomePackage(UIWindow window) : Panel
{
    /// <summary>
    /// The first byte of an entry, which decides how the rest of it is read.
    /// </summary>
    const byte ITEM = 0, BUFF = 1;
    const double SECONDS_SHOWN = 10;

    static readonly Caption s_title = T(2828, "Welcome");

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UIWelcomePackage(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("welcome").Accept();
        return driver.Locate<UIWelcomePackage>();
    }

    Column _content = null!;
    Poster _poster = null!;
    Routine? _closing;

    /// <summary>
    /// The list grows up to 7 * 54 = 378 in height and scrolls beyond that.
    /// </summary>
    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        With = [new UIKeyBind(Key.Enter) { OverridesOthers = true, Pressed = window.Hide }],
        Children =
        [
            _poster = new Poster(new("Welcome", Mood.Noon, Skyline.Hull)) { Height = 102 },
            _content = new ScrollView { MaxHeight = 7 * 54, IsStriped = true },
            new Button(Phrase.Close) { Clicked = window.Hide },
        ],
    };

    protected override void OnCreate()
    {
        _poster.Icons[0].Sprite = ItemArt.Gift.Sprite;
        On(PacketCode.WELCOME_PACKAGE, HandlePackage);
        Listen(window.OnStateChangeEvent, HandleWindowState);
    }

    void HandlePackage(InPacket packet)
    {
        _content.DestroyChildren();
        var message = packet.GetInt32();
        // Has to be taken before the loop, which uses up the packet.
        var hasEntries = !packet.IsEmpty();
        while (!packet.IsEmpty())
        {
            var kind = packet.GetUInt8();
            if (kind == ITEM) _content.Add(UIWelcomeObject.OfItem(packet));
            else if (kind == BUFF) _content.Add(UIWelcomeObject.OfBuff(packet));
            // Entries of other kinds have an unknown length, so reading stops here.
            else break;
        }
        // By design, nothing shows without a message.
        if (message <= 0) return;
        // Without entries there is no accept action, so an empty list does not open.
        PopUp.Show(new PopUpData
        {
            Title = s_title, Content = TextById(message), DestroyOnSceneChange = true, OnAccept = hasEntries ? window.Show : null,
        });
    }

    void HandleWindowState(bool open)
    {
        // Stops the timer of an earlier opening. Otherwise a window closed after 4 seconds and
        // reopened at 6 would vanish at 10, only 4 seconds later.
        _closing?.Stop();
        if (!open) return;
        _closing = Later(SECONDS_SHOWN, window.Hide);
    }
}

/// <summary>An item or a buff of the package, with its amount or duration.</summary>
public sealed class UIWelcomeObject : ListEntry
{
    UIWelcomeObject(Slot icon, string name, long amount, long duration) : base(icon, name)
    {
        Padding = (3, 0, Theme.WideGap, 0);
        var color = DatabaseManager.GetColor(ItemColorType.ARCHANGEL);
        Right = [new Label { Name = "_durationText", Text = AmountOrTime(amount, duration), Look = Look.Value, Lines = 1, Color = color }];
    }

    /// <summary>
    /// The amount takes precedence: with amount 3 and a duration of 3600, only the amount is shown.
    /// If both are 0, the result is a dash.
    /// </summary>
    static string AmountOrTime(long amount, long duration)
    {
        if (amount != 0) return $"x{CurrencyConverter.ConvertToString(amount)}";
        return duration != 0 ? MyUtil.SecToString(duration, seconds: false) : "-";
    }

    public static UIWelcomeObject OfItem(InPacket packet)
    {
        // The packet has the duration before the amount, while the constructor takes them the
        // other way round. The slot's own count is blanked because the amount stands at the right.
        var item = packet.GetItem();
        var duration = packet.GetUInt32();
        var amount = packet.GetUInt16();
        return new(new UIItemSlot(item, 48) { Count = "" }, Item.GetNameSimple(item), amount, duration);
    }

    public static UIWelcomeObject OfBuff(InPacket packet)
    {
        var id = packet.GetUInt16();
        var name = packet.GetString();
        var duration = packet.GetUInt32();
        var icon = new Slot(48) { IsSkill = true, BlocksPointer = false };
        // Reads the last byte of the entry. Left unread, it would be taken for the kind of the
        // next entry.
        icon.Art.SetBuffIcon(id, packet.GetUInt8());
        // The amount of 0 makes the entry show its duration.
        return new(icon, LanguageManager.GetText(LanguageFile.BuffName, (int)id, name), 0, duration);
    }
}
