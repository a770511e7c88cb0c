/*
 * Builds the controls of the season pass window: a head with level and benefits, a line with tabs
 * and tickets, and the pages for rewards and quests. The builder methods store the controls in
 * fields while they create them. Most start empty or disabled, and the module readers in the other
 * part of the class fill them when the server answers. The level track and the reward categories
 * share one scroll bar, which keeps their columns aligned.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UISeasonPass
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Season pass"), static window => new UISeasonPass(window))
    {
        Size = WindowSize.Full, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.SeasonPass), new FeatureElement(FeatureId.SeasonPass)],
    };

    [Gallery] internal static Locator Sample(GameDriver driver) => driver.Command("season 7310").Command("seasontickets 7").Open<UISeasonPass>();
    /// <summary>
    /// The deeds are entered before Sample opens the window, so the data requested on opening can
    /// already include them.
    /// </summary>
    [Gallery] static Locator Quests(GameDriver driver) => Sample(driver.Command("deed kill 0 37").Command("deed chest 0 9")).Tab(1);

    /// <summary>
    /// Exists before Layout runs, because the level track needs it in its constructor.
    /// ReadBenefitListModule hands the same instance to the categories; with a bar of their own
    /// they would scroll apart from the levels.
    /// </summary>
    readonly SeasonTrackBar _trackBar = new();
    /// <summary>
    /// This field and the ones below start as null despite their types. The methods called by
    /// Layout assign them, so no handler may use them earlier.
    /// </summary>
    Badge _levelBadge = null!;
    Rays _levelUpEffect = null!;
    Bar _experienceBar = null!;
    Label _periodText = null!, _totalTicketsText = null!, _nextLevelTicketsText = null!, _maxLevelTicketsText = null!;
    Picture _ticketIcon = null!;
    Button _useTicketButton = null!, _buyTicketButton = null!;
    Row _benefitContent = null!;
    SeasonTrack _levelTrack = null!;
    ScrollView _categoryContent = null!;
    InfoTile _completedQuests = null!, _questsInProgress = null!, _gainedExperience = null!;
    Remark _remainingTime = null!;
    Rows<QuestData> _quests = null!;
    Pager _questPage = null!;

    protected override Element Layout()
    {
        // The pages are built first because each is used twice: a tab refers to it, and the column
        // below the tabs holds it.
        var rewards = RewardPage();
        var quests = QuestPage();
        var tabs = new Tabs { Grow = 1, Children = [new Tab(T("Rewards")) { Page = rewards }, new Tab(T("Quests")) { Page = quests }] };
        // Set after Children, because the index refers to them. The window starts with the
        // rewards.
        tabs.Selected = 0;
        return new Column { Gap = 9, Children = [Head(), new Row { Gap = Theme.WideGap, Children = [tabs, Tickets()] }, rewards, quests] };
    }

    Poster Head() => new(new("Season", Mood.Tide, Skyline.None))
    {
        Height = 153, TitleText = { Visible = true },
        Children =
        [
            new Row
            {
                Gap = Theme.SectionGap,
                Children =
                [
                    new Stack
                    {
                        // The rays come before the badge so that they lie behind it. They stay
                        // hidden until HandleLevelUp shows them and GrowAndFade animates them.
                        Children = [_levelUpEffect = new Rays(Theme.Amber) { OwnLayer = true, Visible = false }, _levelBadge = new Badge(96)],
                    },
                    new Column
                    {
                        Width = 300, Gap = Theme.Gap,
                        Children =
                        [
                            new Label(T("Season level")) { Look = Look.BossName.OnScene },
                            _experienceBar = new Bar(BarFill.Experience, 18),
                            _periodText = new Label { Look = Look.Text.OnScene, Lines = 1 },
                        ],
                    },
                    _benefitContent = new Row { Grow = 1, Gap = Theme.Gap, Spread = Spread.End },
                ],
            },
        ],
    };

    /// <summary>
    /// Both buttons start disabled, and ReadTicketModule sets each from its own flag in the packet.
    /// It also fills the three numbers and the icon.
    /// </summary>
    Row Tickets() => new()
    {
        Gap = Theme.Gap,
        Children =
        [
            new Label(T("Tickets to the next level")) { Look = Look.Quiet },
            _nextLevelTicketsText = new Label { Look = Look.Value, MinWidth = 21 },
            new Label(T("To the last level")) { Look = Look.Quiet },
            _maxLevelTicketsText = new Label { Look = Look.Value, MinWidth = 30 },
            new Card(new Row { Gap = Theme.Gap, Children = [_ticketIcon = new() { Size = (24, 24) }, _totalTicketsText = new() { Look = Look.Value }] })
            {
                Padding = (9, Theme.Gap), With = [new UIToolTip(T("My tickets"))],
            },
            _useTicketButton = new Button(T("Use tickets")) { Interactable = false, Clicked = HandleClickTicketUse },
            _buyTicketButton = new Button(T("Buy tickets")) { Kind = ButtonKind.Primary, Interactable = false, Clicked = HandleClickTicketBuy },
        ],
    };

    /// <summary>
    /// The level track and the scroll bar are pushed to the right, since the space on the left
    /// belongs to the names of the categories. No space is reserved for the vertical scroll bar,
    /// which would move the category tracks out of line with the levels.
    /// </summary>
    Column RewardPage() => new()
    {
        Grow = 1,
        Children =
        [
            new Row { Spread = Spread.End, Children = [_levelTrack = new SeasonTrack(_trackBar) { Height = 48 }] },
            _categoryContent = new ScrollView { Grow = 1, Gap = Theme.Gap, ScrollBarSpace = 0 },
            new Row { Spread = Spread.End, Children = [_trackBar] },
        ],
    };

    /// <summary>
    /// The numbers of the day stand on the left, and one page of quests on the right. Turning the
    /// page calls ShowQuests, which cuts the page out of the stored list without asking the server.
    /// Two columns with at most 8 quests make up to four rows.
    /// </summary>
    Row QuestPage() => new()
    {
        Grow = 1, Gap = Theme.WideGap, AlignChildren = Align.Stretch,
        Children =
        [
            new Column
            {
                // The first three tiles are filled by the daily module, and the remark by the
                // countdown of the quest list, so they can change independently.
                Width = 204, Gap = Theme.Gap,
                Children =
                [
                    _completedQuests = new InfoTile(Icon.Check, T("Done today")) { Grow = 0, Height = 66 },
                    _questsInProgress = new InfoTile(Icon.Footprints, T("In progress")) { Grow = 0, Height = 66 },
                    _gainedExperience = new InfoTile(Icon.Star, T("Experience today")) { Grow = 0, Height = 66 },
                    _remainingTime = new Remark(Icon.Hourglass) { Height = 66, Text = { Grow = 1 } },
                ],
            },
            new Column
            {
                Grow = 1, Spread = Spread.Between,
                Children =
                [
                    _quests = new(static _ => new UISeasonPassQuest())
                    {
                        Columns = 2, Gap = Theme.Gap, Empty = new EmptyState(Icon.Scroll, T("No quests right now")),
                    },
                    _questPage = new Pager { Align = Align.Centre, Changed = _ => ShowQuests() },
                ],
            },
        ],
    };
}
