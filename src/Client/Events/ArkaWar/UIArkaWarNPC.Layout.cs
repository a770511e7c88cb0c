/*
 * Builds the registration window: a list of tabs on the left and a stack of pages on the right.
 * Tabs and pages are paired by index, and turning a tab on or off calls OnChangeTab with that
 * index, which shows or hides the page. Layout also fills the label, button, input and list fields
 * that the signal handlers use without a null check, so it has to run before them. The small
 * helpers at the end give the pages their common shape.
 */
using Talveria.Client.Social;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UIArkaWarNPC
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(ArkaWar.Title, static window => new UIArkaWarNPC(window))
    {
        Size = WindowSize.Wide, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    [Gallery] static Locator Overview(GameDriver driver) => driver.Command("beacons").Step(1).Locate<UIArkaWarNPC>();
    /// <summary>
    /// The target is made of the field's name and an index, here "_tabs1", so renaming the field or
    /// moving a tab affects these samples.
    /// </summary>
    [Gallery] static Locator Register(GameDriver driver) => Overview(driver).Click($"_tabs{REGISTER_GUILD}");
    [Gallery] static Locator Guilds(GameDriver driver) => Overview(driver).Click($"_tabs{GUILDS}");
    [Gallery] static Locator Pennants(GameDriver driver) => driver.Command("beacons signed").Step(1).Locate<UIArkaWarNPC>().Click($"_tabs{SIGNS}");
    /// <summary>
    /// Builds on the Pennants sample and so shares its command, then changes the tab.
    /// </summary>
    [Gallery] static Locator OwnGuild(GameDriver driver) => Pennants(driver).Click($"_tabs{OWN_GUILD}");

    /// <summary>
    /// The order is shared with _pages, with the tab constants and with mayChoose in
    /// HandleInformation. A new or moved tab has to change in all of them, or a tab opens the wrong
    /// page or follows the wrong permission.
    /// </summary>
    readonly ListRow[] _tabs =
    [
        new(T("Overview")) { Icon = Icon.Info },
        new(T("Register the guild")) { Icon = Icon.Shield },
        new(T("Register yourself")) { Icon = Icon.AddPerson },
        new(T("Pennants")) { Icon = Icon.Pennant },
        new(T("Guilds")) { Icon = Icon.List },
        new(T("My fighters")) { Icon = Icon.People },
        new(T("The field")) { Icon = Icon.Enter },
    ];

    /// <summary>The pennants that the player's guild has handed in, for three pages: overview, pennants and own guild.</summary>
    readonly Label[] _registeredSignsText = [new(), new(), new()];
    /// <summary>
    /// Empty until Layout fills it with one page per tab, in the order of _tabs.
    /// </summary>
    Element[] _pages = [];
    Label _stateText = null!, _signAmountInventoryText = null!, _registeredMembersText = null!;
    Button _registerGuildButton = null!, _registerGuildMemberButton = null!, _registerSignButton = null!, _enterButton = null!;
    NumberInput _signAmountInput = null!;
    Rows<ArkaWar.Guild> _guildsList = null!;
    Rows<ArkaWar.GuildMember> _guildMembersList = null!;

    /// <summary>
    /// Pages are built first, because the loop below hides them by index and the tab callbacks
    /// reach into _pages.
    /// </summary>
    protected override Element Layout()
    {
        _pages =
        [
            OverviewPage(),
            Step(ItemArt.Shield, T("The master registers the guild, and is its first fighter."),
                _registerGuildButton = Primary(Icon.Shield, T("Register the guild"), OnClickRegisterGuild)),
            Step(ItemArt.Sword, T("Once your guild is on the list, put your own name below it."),
                _registerGuildMemberButton = Primary(Icon.AddPerson, T("Register yourself"), OnClickRegisterGuildMember)),
            SignsPage(), GuildsPage(), OwnGuildPage(),
            Step(ItemArt.Map, T("Your guild waits at the anchor between the beacons."),
                _enterButton = Primary(Icon.Enter, T(1678, "To the war"), OnClickEnter)),
        ];
        // Every page starts hidden and appears when its tab is turned on. The callbacks are
        // therefore attached before any tab is selected; HandleInformation selects the overview
        // when it opens the window.
        foreach (var (id, tab) in _tabs.Index())
        {
            _pages[id].Visible = false;
            tab.Changed = isOn => OnChangeTab(id, isOn);
        }
        // The toggle group is there to turn the old tab off when another is chosen. OnChangeTab
        // hides a page only on its own tab's off event, so without the group two pages could show
        // at once.
        var sections = new SideList<ListRow>(static tab => tab) { With = [new ToggleGroup()] };
        sections.Fill(_tabs);
        // The pages lie on top of one another in the stack and take the space beside the tabs, so
        // changing a tab does not move the layout.
        return new Row
        {
            Gap = Theme.Margin, AlignChildren = Align.Stretch,
            Children = [sections, new Stack { Grow = 1, Children = [.. _pages] }],
        };
    }

    /// <summary>
    /// The state label is filled by the countdown in HandleInformation, and the footer holds the
    /// first of the three pennant labels.
    /// </summary>
    Column OverviewPage()
    {
        var poster = new Poster(new("Five Beacons", Mood.Storm, Skyline.Stacks)) { Grow = 1, Title = ArkaWar.Title, Line = T("The war of the guilds") };
        poster.Icons[0].Sprite = ItemArt.Banner.Sprite;
        return Page(
            poster,
            new Row { Gap = Theme.Gap, Children = [new Glyph(Icon.Hourglass, 18) { Color = Theme.Amber }, _stateText = new Label { Grow = 1 }] },
            new Column
            {
                Children =
                [
                    new ListEntry(new Badge { Icon = Icon.Shield }, T("Register"), T("First the guild, then each who fights for it.")),
                    new ListEntry(new Badge { Icon = Icon.Hammer }, T("Break an obelisk"), T("There is one for each of the five elements.")),
                    new ListEntry(new Badge { Icon = Icon.Sun }, T("Light its pedestals"), T("Stand by them until the beacon is your guild's.")),
                ],
            },
            new Footer(_registeredSignsText[0], new Spacer()));
    }

    /// <summary>
    /// The input reports changes of its value and of its validity separately. The button depends on
    /// both, so both callbacks lead to UpdateSignButton; with one missing, the button could keep an
    /// outdated state.
    /// </summary>
    Column SignsPage() => Page(
        Showcase(ItemArt.Banner, T("Pennants that the members hand in strengthen their guild in the war. The trader sells them.")),
        new Card(_registeredSignsText[1], _signAmountInventoryText = new Label()),
        new Footer(
            _signAmountInput = new NumberInput { Changed = _ => UpdateSignButton(), ValidityChanged = _ => UpdateSignButton() },
            new Spacer(),
            _registerSignButton = Primary(Icon.Pennant, T("Hand in"), OnClickRegisterSign)));

    Column GuildsPage()
    {
        // The head also makes the rows, so the three values below must follow its column order:
        // guild, master, pennants.
        var head = new TableHead(new(T("Guild")), new(T("Master"), 150), new(T("Pennants"), 96, IsNumber: true));
        _guildsList = new(guild => head.RankingRow(guild.Name, guild.Master.ToSafeName(), CurrencyConverter.ConvertToString(guild.SignAmount)))
        {
            IsStriped = true, Empty = new EmptyState(Icon.Shield, T("No guild has registered yet")),
        };
        // The head stands outside the scroll view and stays in place while the rows move.
        return new Column { Children = [head, new ScrollView { Grow = 1, ScrollBarSpace = 0, Padding = (0, 0, Theme.WideGap, 0), Children = [_guildsList] }] };
    }

    Column OwnGuildPage()
    {
        // The ranking is used twice, for the icon and for the name of the rank. Rows are added one
        // by one as OnAddGuildMember arrives.
        _guildMembersList = new(static member =>
            new ListEntry(new Badge { Icon = UIGuildMember.IconOf(member.Ranking) }, member.Name.ToSafeName(), GuildRankingType.GetName(member.Ranking)))
        {
            IsStriped = true, Empty = new EmptyState(Icon.People, T("Nobody has registered yet")),
        };
        // The count of members and the pennant total sit in the footer, outside the scroll view,
        // so a long list does not push them away.
        return Page(new ScrollView { Grow = 1, Children = [_guildMembersList] },
            new Footer(_registeredMembersText = new Label(), new Spacer(), _registeredSignsText[2]));
    }

    static Column Page(params Element[] parts) => new() { Gap = Theme.WideGap, Children = parts };

    /// <summary>
    /// The shape of the three pages that offer a single action: a picture with its text, and a
    /// button at the right of the footer.
    /// </summary>
    static Column Step(ItemArt art, Caption text, Button button) => Page(Showcase(art, text), new Footer(new Spacer(), button));

    static Stage Showcase(ItemArt art, Caption text)
    {
        var showpiece = new Showpiece(132) { Color = Theme.Amber };
        showpiece.Icons[0].Sprite = art.Sprite;
        return new Stage(showpiece, new Spacer(Theme.Margin), new Label(text) { Look = Look.Field, TextAlign = Align.Centre, MaxWidth = 312 }) { Grow = 1 };
    }

    /// <summary>
    /// The handlers given to these buttons ask for confirmation before they send anything.
    /// </summary>
    static Button Primary(Icon icon, Caption text, Action clicked) => new(icon, text) { Kind = ButtonKind.Primary, Clicked = clicked };
}
