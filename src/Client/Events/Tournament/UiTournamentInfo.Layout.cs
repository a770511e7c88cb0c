/*
 * Lays out the tournament window as a list of tabs beside an area for pages, and defines its
 * gallery samples. The table s_tabs gives each tab its icon, name and page factory. When the
 * server's packet arrives, the class fills the list with those tabs that are not hidden. Choosing
 * one calls OnChangeTab, which makes the page on first use, keeps it in _pages and adds it to
 * _pageArea.
 */
using Talveria.Client.Ui;
using static Talveria.Client.Events.TournamentTab;

namespace Talveria.Client.Events;

partial class UiTournamentInfo
{
    sealed record TabInfo(TournamentTab Id, Icon Icon, Caption Name, Func<TournamentPage> Make);

    /// <summary>
    /// The order here is the order in the list. It does not affect which tab opens as a fallback,
    /// since that is the one with the lowest enum value. A tab without an entry here cannot be
    /// shown, whatever state the server sends.
    /// </summary>
    static readonly TabInfo[] s_tabs =
    [
        new(InformationTab, Icon.Info, T("Overview"), static () => new TournamentOverview()),
        new(RegisterTab, Icon.Pencil, T("Registration"), static () => new TournamentRegistration()),
        new(ViewTournamentPlayerListTab, Icon.Person, T("Players"), static () => new TournamentPlayers()),
        new(ViewTournamentTeamListTab, Icon.People, T("Teams"), static () => new TournamentTeams()),
        new(ConfigsTeamTab, Icon.Sliders, T("My team"), static () => new TournamentOwnTeam()),
        new(EnterTab, Icon.Daggers, T("My match"), static () => new TournamentOwnMatch()),
        new(SpectateMatchTab, Icon.Eye, T("Watch"), static () => new TournamentWatch()),
        new(MatchScheduleTab, Icon.Calendar, T("Schedule"), static () => new TournamentSchedule()),
        new(TournamentRewards, Icon.Gift, T("Rewards"), static () => new TournamentPrizes()),
        new(LeaveTournamentTab, Icon.Exit, T("Leave"), static () => new TournamentLeave()),
    ];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Tournament"), static window => new UiTournamentInfo(window))
    {
        Size = WindowSize.WideAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new FeatureElement(FeatureId.Tournament)],
    };

    /// <summary>
    /// Here the cup command gets tournament 4, advanced by two steps, before the tab is clicked.
    /// </summary>
    [Gallery] static Locator Bracket(GameDriver driver) => Sample(driver, "4 2", InformationTab);
    [Gallery] static Locator Crews(GameDriver driver) => Sample(driver, "1 0", RegisterTab);
    [Gallery] static Locator Stake(GameDriver driver) => Sample(driver, "3 0", RegisterTab);
    [Gallery] static Locator Players(GameDriver driver) => Sample(driver, "3 1", ViewTournamentPlayerListTab);
    [Gallery] static Locator Teams(GameDriver driver) => Sample(driver, "1 4", ViewTournamentTeamListTab);
    [Gallery] static Locator OwnMatch(GameDriver driver) => Sample(driver, "1 4", EnterTab);
    [Gallery] static Locator Watch(GameDriver driver) => Sample(driver, "4 0", SpectateMatchTab);
    [Gallery] static Locator Schedule(GameDriver driver) => Sample(driver, "1 4", MatchScheduleTab);
    [Gallery] static Locator Prizes(GameDriver driver) => Sample(driver, "1 0", TournamentRewards);
    [Gallery] static Locator Leave(GameDriver driver) => Sample(driver, "2 1", LeaveTournamentTab);

    /// <param name="cup">The arguments of the cup command: the number of a tournament, and the steps to advance it.</param>
    internal static Locator Sample(GameDriver driver, string cup, TournamentTab tab)
    {
        // The pause lets the window open before it is looked up. The click finds the tab by its
        // row's Name, which Layout sets to the same enum name.
        var window = driver.Command($"cup {cup}").Step(0.5).Locate<UiTournamentInfo>().Click($"{tab}");
        // Gives the page time to receive its contents.
        driver.Step(1);
        return window;
    }

    /// <summary>
    /// The pages opened so far. They are hidden rather than removed, and Open gives them the
    /// current tournament's id each time.
    /// </summary>
    readonly Dictionary<TournamentTab, TournamentPage> _pages = [];
    SideList<TabInfo> _tabs = null!;
    Stack _pageArea = null!;

    /// <summary>
    /// A locked tab is listed but cannot be clicked. Its state is read when the row is made, so the
    /// states must be stored before the list is filled.
    /// </summary>
    protected override Element Layout() => new Row
    {
        Gap = Theme.WideGap, AlignChildren = Align.Stretch,
        Children =
        [
            _tabs = new(tab => new ListRow(tab.Name) { Name = $"{tab.Id}", Icon = tab.Icon, Interactable = StateOf(tab.Id) != LOCKED })
            {
                // The key lets RequestTab select a row by the tab's id alone.
                Key = static tab => tab.Id, Chosen = OnChangeTab,
            },
            _pageArea = new Stack { Grow = 1 },
        ],
    };
}
