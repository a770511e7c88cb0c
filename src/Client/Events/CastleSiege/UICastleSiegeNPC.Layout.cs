/*
 * Builds the siege clerk's window: a page with the holder and the dates, a page for registration
 * and a page with the list of guilds. Layout calls one builder for each page, and the builders
 * store the controls that change later in fields. Most texts start empty and are filled by the
 * packet handlers in the other half of the class, which also decides what is visible and which
 * buttons work. The buttons and tabs lead back there through their Clicked and Changed callbacks.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UICastleSiegeNPC
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UICastleSiegeNPC(window))
    {
        Size = WindowSize.NarrowAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    /// <summary>
    /// Does not go through SiegeSamples.Begin, so the clerk is shown without starting the event.
    /// </summary>
    [Gallery] static Locator Sample(GameDriver driver) => SiegeSamples.Talk<UICastleSiegeNPC>(driver.Command("found"), SiegeSamples.CLERK);
    [Gallery] static Locator Registration(GameDriver driver) => Sample(driver).Tab(REGISTRATION);
    [Gallery] static Locator Guilds(GameDriver driver) => Sample(driver).Tab(GUILD_LIST);

    TabPages _sections = null!;
    Poster _holder = null!;
    Label _startDateText = null!, _endDateText = null!, _siegeDateText = null!;
    Label _registerNoneText = null!, _registerSignRegisteredText = null!, _registerSignCurrentText = null!;
    Chip _stateText = null!;
    Remark _remainingTimeText = null!;
    Element _registerGuildWindow = null!, _registerSignWindow = null!;
    UIItemSlot _signSlot = null!;
    NumberInput _registerSignInput = null!;
    Button _enterButton = null!, _registerGuildButton = null!, _registerSignButton = null!;
    Rows<(int Index, CastleSiegeGuildData Guild)> _guilds = null!;

    /// <summary>
    /// The pages must stand in the order of INFORMATION, REGISTRATION and GUILD_LIST, because the
    /// rest of the class selects and compares them by those indexes. The three builders run before
    /// _sections is assigned, so they must not use it.
    /// </summary>
    protected override Element Layout() => _sections = new TabPages((T("Overview"), Overview()), (T("Register"), Register()), (T("Guilds"), List()))
    {
        HasEqualWidths = true, Changed = HandleValueChanged,
    };

    Column Overview()
    {
        // The title accepts markup because HandleInformation puts size and break tags into it. The
        // holder's name passes through ToSafeName there before it is inserted.
        _holder = new Poster(new("Siege", Mood.Dusk, Skyline.Hull)) { Height = 198, TitleText = { IsPlainText = false } };
        _holder.Icons[0].Sprite = ItemArt.Crown.Sprite;
        return new()
        {
            Gap = Theme.WideGap, Grow = 1,
            Children =
            [
                _holder,
                new Row { Children = [_stateText = new Chip(), new Spacer(), _remainingTimeText = new Remark(Icon.Hourglass)] },
                Date(Icon.Flag, Theme.LineHigh, _startDateText = new()),
                Date(Icon.Hourglass, Theme.LineHigh, _endDateText = new()),
                Date(Icon.Daggers, Theme.Amber, _siegeDateText = new()),
                new Spacer(),
                new Footer(new Spacer(), _enterButton = new Button(Icon.Enter, T("Go to the siege"))
                {
                    Kind = ButtonKind.Primary, Clicked = HandleClickMoveToEvent,
                }),
            ],
        };

        // Takes the label from the caller, which keeps it in a field, so that HandleInformation
        // can set the date later without knowing the row.
        static Row Date(Icon icon, Color edge, Label text) => new() { Gap = Theme.WideGap, Children = [new Badge(42) { Icon = icon, Edge = edge }, text] };
    }

    /// <summary>
    /// Holds three alternatives in one column: the text for those who may not register, the guild's
    /// registration and the handing in of pennants. ShowRegistration shows at most one of them, so
    /// a new alternative needs a condition there that excludes the others.
    /// </summary>
    Column Register()
    {
        var banner = new Showpiece(132) { Color = Theme.Amber };
        banner.Icons[0].Sprite = ItemArt.Banner.Sprite;
        return new()
        {
            Gap = Theme.WideGap, Grow = 1,
            Children =
            [
                new Stage(banner) { Height = 270 },
                _registerNoneText = new Label(T("Only the master of a guild can register it for the siege.")) { TextAlign = Align.Centre },
                _registerGuildWindow = new Column
                {
                    Gap = Theme.WideGap, Grow = 1,
                    Children =
                    [
                        new Remark(Icon.Flag, T("A guild that registers may fight for the castle in the next siege.")),
                        new Remark(Icon.Pennant, T("Its members then hand in pennants, to show how strong it comes.")),
                        new Remark(Icon.Crown, T("With the crown come the castle, its ark and the Land of Trials.")),
                        new Spacer(),
                        new Footer(new Spacer(), _registerGuildButton = new Button(Icon.Pencil, T("Register the guild"))
                        {
                            Kind = ButtonKind.Primary, Clicked = HandleClickRegisterGuild,
                        }),
                    ],
                },
                _registerSignWindow = new Column
                {
                    Gap = Theme.WideGap, Grow = 1,
                    Children =
                    [
                        new SectionHead(T("Pennants")),
                        new Row
                        {
                            Gap = Theme.WideGap,
                            Children =
                            [
                                _signSlot = new UIItemSlot(60),
                                new Column { Children = [_registerSignRegisteredText = new(), _registerSignCurrentText = new()] },
                            ],
                        },
                        new Spacer(),
                        new Footer(
                            _registerSignInput = new NumberInput
                            {
                                Changed = _ => UpdateSignButton(), ValidityChanged = _ => UpdateSignButton(),
                            },
                            new Spacer(),
                            _registerSignButton = new Button(Icon.Pennant, T("Hand in")) { Kind = ButtonKind.Primary, Clicked = HandleClickRegisterSign }),
                    ],
                },
            ],
        };
    }

    Column List()
    {
        // The columns must keep the order of the cells in RowOf. The guild's name is the only one
        // without a set width.
        var head = new TableHead(new(T("Place"), 48), new(T("Guild")), new(T("Pennants"), 96, IsNumber: true), new(T("Side"), 120, IsNumber: true));
        // The rows keep the order in which the server sends the guilds; nothing is sorted here.
        // The index counts from zero, so the guild at index 0 gets place 1.
        _guilds = new(row => RowOf(row.Index + 1, row.Guild))
        {
            IsStriped = true, Padding = (0, 0, Theme.WideGap, 0), Empty = new EmptyState(Icon.Flag, T("No guild has registered yet")),
        };
        // The head stands outside the scroll view, so it stays in place while the rows move.
        return new() { Grow = 1, Children = [head, new ScrollView { Grow = 1, Children = [_guilds] }] };

        // Uses the head to build the row, which is why this function captures it and cannot be
        // static.
        Pickable RowOf(int place, CastleSiegeGuildData guild) =>
            head.RankingRow(new Badge(30) { Rank = place }, guild.Name, CurrencyConverter.ConvertToString(guild.Sign), SideOf(guild.Side));

        // Any value but 0 and 1 counts as waiting, so a side that is not known here still gets a
        // text.
        static Caption SideOf(byte side) => side switch
        {
            0 => T(1035, "Defends"),
            1 => T(1036, "Attacks"),
            _ => T(1037, "Waits"),
        };
    }
}
