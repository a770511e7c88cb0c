/*
 * Offers the two ways on from the guild clerk. A GUILD_WINDOW_SELECT packet stores the limits for
 * guild names and shows the menu. Listing guilds opens the UIGuildList window directly, while
 * creating one first asks the server, whose answer opens UIGuildCreate. The offer to create a
 * guild is hidden from players who are in one.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The guild clerk's menu: create a guild, or list all guilds.</summary>
public sealed class UIGuildView(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Guilds"), static window => new UIGuildView(window))
    {
        Width = WindowSize.Narrow.Width, DisconnectEvent = NetworkManager.OnDisconnect, With = [new TalkWindow()],
    };

    Label _offerText = null!;
    Button _listButton = null!, _createButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(new Picture(ItemArt.Banner.Sprite) { Size = (84, 84) }) { Height = 114, Glow = Theme.Amber },
            _offerText = new Label(T("Sail under a flag of your own, or see who else has signed the book. You join another's guild when its master invites you."))
            {
                TextAlign = Align.Centre,
            },
            new Footer(
                _listButton = new Button(Icon.List, T("All guilds")) { Clicked = HandleClickViewList },
                _createButton = new Button(Icon.Pennant, T("Create one")) { Kind = ButtonKind.Primary, Clicked = HandleClickCreate }) { HasEqualWidths = true },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.GUILD_WINDOW_SELECT, HandleOpen);
        // Keeps the offer right if the player joins or leaves a guild while the menu is open.
        Listen(Channels.PlayerGuildChange, ShowOffer);
    }

    void ShowOffer() => _offerText.Visible = _createButton.Visible = !GuildManager.IsInGuild();

    void HandleOpen(InPacket packet)
    {
        // UIGuildList takes the limit of its search field from here, so the values must be stored
        // before its window opens.
        GuildManager.NameLenghtMin = packet.GetInt32();
        GuildManager.NameLenghtMax = packet.GetInt32();
        ShowOffer();
        window.Show();
    }

    void HandleClickCreate()
    {
        window.Hide();
        // UIGuildCreate shows itself when the reply with result 255 arrives, so nothing opens if
        // the server refuses.
        OutPacket.Create(PacketCode.GUILD_CREATE).AddUInt8(UIGuildCreate.OPEN_WINDOW).Send();
    }

    void HandleClickViewList()
    {
        window.Hide();
        UIWindow.GetWindow<UIGuildList>()?.Show();
    }

    /// <summary>
    /// Internal, because the samples of UIGuildCreate and UIGuildList start from this menu.
    /// </summary>
    [Gallery]
    internal static Locator Sample(GameDriver driver)
    {
        const ushort GUILD_CLERK = 305;

        driver.TalkTo(GUILD_CLERK);
        return driver.Locate<UIGuildView>();
    }
}
