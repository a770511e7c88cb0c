/*
 * Covers both sides of a declaration of war. A target sent through
 * Channels.GuildWarSelectorDisplay opens UIGuildWarSelector, which sends that target and the
 * chosen kind to the server. UIGuildWarRequest handles GUILD_WAR_ANSWER, which either asks this
 * player to accept a war or reports that the other guild declined. Both windows take their wording
 * from GuildWarKind, where a kind is a number from 0 to 3.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The kinds of war that a guild master can declare.</summary>
static class GuildWarKind
{
    /// <summary>
    /// Must match the number of names, descriptions and icons, which are all looked up by kind. A
    /// new kind needs an entry in each.
    /// </summary>
    public const int COUNT = 4;

    static readonly IndexedTexts s_names = new(1436, "Open war", "Skirmish", "War of masters", "War by the glass");

    static readonly IndexedTexts s_descriptions = new(1441,
        "Guild against guild, until one side has fallen seven times.",
        "A short war, until one side has fallen three times.",
        "The two masters fight for their guilds, until one has fallen twice.",
        "The side that falls less often in two minutes wins.");

    /// <summary>
    /// The kind can come straight from a packet, so a number from 4 up gives an empty text instead
    /// of an index outside the list.
    /// </summary>
    public static Caption NameOf(byte kind) => kind < COUNT ? s_names[kind] : "";
    public static Caption Describe(byte kind) => kind < COUNT ? s_descriptions[kind] : "";
}

/// <summary>Lets a guild master choose which kind of war to declare on another guild.</summary>
public sealed class UIGuildWarSelector(UIWindow window) : Panel
{
    /// <summary>
    /// In the order of the kinds: kind 2, "War of masters", gets the crown.
    /// </summary>
    static readonly ItemArt[] s_icons = [ItemArt.Horn, ItemArt.Dagger, ItemArt.Crown, ItemArt.Hourglass];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Guild war"), static window => new UIGuildWarSelector(window))
    {
        Kind = WindowKind.Dialog, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    /// <summary>
    /// Kept from HandleDisplay until the click on "Declare war", which sends it unchanged.
    /// </summary>
    uint _target = uint.MaxValue;
    Rows<byte> _kinds = null!;
    Label _descriptionText = null!;
    Button _okButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _kinds = new(static kind => new ListEntry(new Picture(s_icons[kind].Sprite) { Size = (42, 42) }, GuildWarKind.NameOf(kind)) { HasCheckBox = true })
            {
                // The label is created further down, which works because the lambda reads the
                // field when a row is chosen, not when it is made.
                IsStriped = true, Chosen = kind => _descriptionText.Caption = GuildWarKind.Describe(kind),
            },
            new Card(_descriptionText = new Label { Lines = 4 }) { MinHeight = 66 },
            Footer.ForDialog(window, _okButton = new Button(Icon.Flag, T("Declare war")) { Kind = ButtonKind.Primary, Clicked = HandleClickOK }),
        ],
    };

    protected override void OnCreate() => Listen(Channels.GuildWarSelectorDisplay, HandleDisplay);

    void HandleDisplay(uint target)
    {
        _target = target;
        _kinds.Fill(Enumerable.Range(0, GuildWarKind.COUNT).Select(static kind => (byte)kind));
        // Each opening starts at kind 0, so an earlier choice does not carry over and the button
        // has a kind to send.
        _kinds.Select(0);
        window.Show();
    }

    void HandleClickOK()
    {
        window.Hide();
        // If the server refuses, its answer has the same code, and GuildManager shows the reason
        // from GuildTexts.War.
        OutPacket.Create(PacketCode.GUILD_WAR_REQUEST).AddUInt32(_target).AddUInt8(_kinds.Selected).Send();
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        Channels.GuildWarSelectorDisplay.Invoke(0);
        return driver.Locate<UIGuildWarSelector>();
    }
}

/// <summary>Asks the guild master to accept or refuse another guild's declaration of war.</summary>
public sealed class UIGuildWarRequest(UIWindow window) : TimedQuestion(window)
{
    [InGameplayScene(Dock.Requests, HudOrder.GuildWarRequest)] static UIWindow Window() => MakeWindow(static window => new UIGuildWarRequest(window));

    Label _warTypeText = null!;

    protected override Element[] Details() => [_warTypeText = new Label { Look = Look.Quiet, TextAlign = Align.Centre, Lines = 3 }];

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.GUILD_WAR_ANSWER, HandleWarAnswer);
    }

    /// <summary>
    /// The first byte decides what follows. The names, kind and seconds are read for ASKS alone, in
    /// the order of the packet.
    /// </summary>
    void HandleWarAnswer(InPacket packet)
    {
        var message = packet.GetUInt8();
        if (message == DECLINED) PopUp.Show(GuildTexts.Guild, T(1152, "The other guild wants no war."));
        if (message != ASKS) return;
        var master = packet.GetString().ToSafeName();
        var guild = packet.GetString().ToSafeName();
        var kind = packet.GetUInt8();
        var seconds = packet.GetInt32();
        _warTypeText.Caption = GuildWarKind.Describe(kind);
        // The placeholders are not in the order of the arguments: {1} is the kind and {2} the
        // guild. Kind 1 reads "Ann of Wolves challenges your guild: Skirmish".
        var text = T(1153, "<b>{0}</b> of <b>{2}</b> challenges your guild:<br>{1}", master, GuildWarKind.NameOf(kind), guild);
        // The answer goes out through SendWarAnswer, as 1 to accept or 0 to refuse.
        Display(T("Guild war"), ItemArt.Horn, Theme.Threat, text, seconds, GuildManager.SendWarAnswer);
    }

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("found").Command("war").Locate<UIGuildWarRequest>();
}
