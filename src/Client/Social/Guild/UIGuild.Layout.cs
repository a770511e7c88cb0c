/*
 * Builds the controls of the guild window and keeps them in fields for the handlers of UIGuild.
 * Layout creates four sheets, one behind each tab, and each sheet knows the packet code that
 * requests its content. Changing the tab calls Select, which refreshes the sheet; the answer comes
 * back under the same code to a handler registered in OnCreate. Clicks and row choices lead to
 * methods of UIGuild, where UpdateButtons decides which of the buttons built here are visible or
 * enabled.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

partial class UIGuild
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(GuildTexts.Guild, static window => new UIGuild(window))
    {
        Size = WindowSize.Narrow, DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Guild)],
    };

    Tabs _tabs = null!;
    /// <summary>
    /// Indexed by the value of Page, so _pages[3] is the page of enemies.
    /// </summary>
    Sheet[] _pages = [];
    Emblem _emblemImage = null!;
    Label _nameText = null!, _allianceText = null!, _announcement = null!, _noAnnouncement = null!;
    InfoTile _scoreText = null!, _membersText = null!;
    Rows<GuildMember> _members = null!;
    Rows<RelatedGuild> _alliances = null!, _hostiles = null!;
    Footer _membersButtons = null!, _allianceMasterButtons = null!, _allianceMemberButtons = null!, _hostileMasterButtons = null!;
    Button _announcementButton = null!, _leaveButton = null!, _disbandButton = null!, _memberKickButton = null!, _memberRankButton = null!;
    Button _allianceKickButton = null!, _allianceDisbandButton = null!, _allianceLeaveButton = null!, _hostileButton = null!;

    protected override Element Layout()
    {
        // Runs first, because these four methods also create the labels, lists and buttons that
        // the rest of the class uses. Their order must match Page and the names below, which are
        // paired with the pages by index.
        _pages = [Overview(), Members(), Alliance(), Hostile()];
        Caption[] names = [T("Overview"), T("Members"), T("Alliance"), T("Hostile")];
        _tabs = new Tabs { HasEqualWidths = true, Children = [.. names.Select((name, index) => new Tab(name) { Page = _pages[index] })], Selected = 0 };
        // Attached after the first tab is selected, so building the window sends no request. That
        // is left to HandleWindowState, once the window opens.
        _tabs.Changed = index => Select((Page)index);
        // Shows zeros until the first GUILD_DATA arrives. The tiles exist by now, since Overview()
        // has created them.
        ShowFacts(0, 0);
        return new Column { Gap = Theme.WideGap, Children = [_tabs, .. _pages] };
    }

    /// <summary>A page of the guild window. While it loads, its spinner covers only the page, not the tabs.</summary>
    sealed class Sheet : Panel
    {
        readonly ushort _code;
        readonly Element[] _blocks;

        public Sheet(ushort code, params Element[] blocks)
        {
            _code = code;
            _blocks = blocks;
            Grow = 1;
            // Must come last, because Layout takes its children from _blocks.
            Build();
        }

        protected override Element Layout() => new Column { Gap = Theme.WideGap, Children = _blocks };

        /// <summary>
        /// The request is the sheet's own, not the window's, which keeps the spinner on this page.
        /// </summary>
        public void Refresh() => SendRequest(_code);
    }

    static ScrollView Scrolled(Element rows) => new() { Grow = 1, Children = [rows] };

    /// <summary>
    /// The name and emblem come from GuildInfo and the rest from GUILD_DATA. The alliance line
    /// starts hidden, until SetAlliance receives a name. The hint "Nothing is announced." shares
    /// the card with the announcement, and SetAnnouncementText shows it when the text is empty.
    /// </summary>
    Sheet Overview()
    {
        _emblemImage = Emblem.OnPennant();
        _emblemImage.Place = Place.At(-3, -Theme.WideGap);
        var texts = new Column
        {
            Place = Place.Along(Corner.Top, (105, 0, 0, 0)),
            Children =
            [
                _nameText = new Label { Look = Look.Title.OnScene, Lines = 2, IsPlainText = true },
                _allianceText = new Label { Look = Look.Value.OnScene, Lines = 2, Visible = false },
            ],
        };
        return new(PacketCode.GUILD_DATA,
            new Poster(new("Guild", Mood.Dusk, Skyline.Hull)) { Height = 210, Children = [_emblemImage, texts] },
            new Row { Gap = Theme.Gap, Children = [_scoreText = new(Icon.Trophy, T("Score")), _membersText = new(Icon.People, T("Members"))] },
            new SectionHead(T("Announcement"),
                _announcementButton = new Button(Icon.Pencil) { Clicked = HandleClickAnnouncement, With = [new UIToolTip(T("Write the announcement"))] }),
            new Card
            {
                Grow = 1, Padding = (Theme.WideGap, 9, 3, 9),
                Children =
                [
                    new ScrollView { Children = [_announcement = new Label { IsPlainText = true }] },
                    _noAnnouncement = new Label(T("Nothing is announced.")) { Look = Look.Hint, Place = Place.At(0, 0) },
                ],
            },
            new Footer(
                _disbandButton = new Button(T("Disband")) { Kind = ButtonKind.Danger, Clicked = HandleClickDisband },
                _leaveButton = new Button(T("Leave guild")) { Kind = ButtonKind.Danger, Clicked = HandleClickLeave },
                new Spacer()));
    }

    /// <summary>
    /// The key lets the handlers find, replace and remove a row by the member id that a packet
    /// names. Choosing a row updates the buttons, because whether they are enabled depends on the
    /// selected member.
    /// </summary>
    Sheet Members() => new(PacketCode.GUILD_MEMBERS,
        Scrolled(_members = new(static member => new UIGuildMember(member))
        {
            IsStriped = true, Key = static member => member.Id, Chosen = _ => UpdateButtons(),
        }),
        _membersButtons = new Footer(
            _memberKickButton = new Button(T("Expel")) { Kind = ButtonKind.Danger, Clicked = HandleClickKick },
            new Spacer(),
            _memberRankButton = new Button(Icon.ThreeStripes, T("Change rank")) { Clicked = HandleClickRank }));

    /// <summary>
    /// Two footers share the bottom of the page, and UpdateButtons shows one of them at most: the
    /// first to the master of the leading guild, the second to the master of another guild in the
    /// alliance.
    /// </summary>
    Sheet Alliance() => new(PacketCode.GUILD_ALLIANCE,
        Scrolled(_alliances = Guilds(new EmptyState(Icon.Handshake, T("No allies"), T("As your guild grows, others may offer its master an alliance.")))),
        _allianceMasterButtons = new Footer(
            _allianceDisbandButton = new Button(T("End alliance")) { Kind = ButtonKind.Danger, Clicked = HandleClickAllianceDisband },
            new Spacer(),
            _allianceKickButton = new Button(T("Expel guild")) { Clicked = HandleClickAllianceKick }),
        _allianceMemberButtons = new Footer(
            _allianceLeaveButton = new Button(T("Leave alliance")) { Kind = ButtonKind.Danger, Clicked = HandleClickAllianceLeave },
            new Spacer()));

    Sheet Hostile() => new(PacketCode.GUILD_HOSTILE,
        Scrolled(_hostiles = Guilds(new EmptyState(Icon.Skull, T("No enemies"), T("A master declares hostility in the menu of another guild's master.")))),
        _hostileMasterButtons = new Footer(_hostileButton = new Button(Icon.Handshake, T("Make peace")) { Clicked = HandleClickHostileCancel }));

    /// <summary>
    /// Allies and enemies have the same rows and differ in what an empty list says. The key is the
    /// guild id, by which HandleAllianceRemove and HandleHostileRemove take out a row.
    /// </summary>
    Rows<RelatedGuild> Guilds(EmptyState empty) => new(static guild => new GuildTile().Show(guild.Emblem, guild.Name, guild.Members))
    {
        Gap = Theme.Gap, Padding = 2, Empty = empty, Key = static guild => guild.Id, Chosen = _ => UpdateButtons(),
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("found").Open<UIGuild>();
    /// <summary>
    /// Going through the tab runs Select like a click would, so the list is requested. The cast
    /// works because tabs and Page have the same order.
    /// </summary>
    [Gallery] static Locator Roster(GameDriver driver) => Sample(driver).Tab((int)Page.Members);
    [Gallery] static Locator Allies(GameDriver driver) => Sample(driver).Tab((int)Page.Alliance);
    [Gallery] static Locator Enemies(GameDriver driver) => Sample(driver).Tab((int)Page.Hostile);
}
