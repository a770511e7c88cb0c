/*
 * Declares the achievements window, two gallery scenes and the control tree. Layout stores in
 * fields the controls that the packet handlers update later. Tabs and pager only send a request
 * for a page; rows, page numbers and the claim button change when the answer is handled.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

partial class UIAchievement
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Achievements"), static window => new UIAchievement(window))
    {
        Name = "AchievementsWindow", Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Achievements), new FeatureElement(FeatureId.Achievements)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        driver.Command("deed kill 0 38").Command("deed loot 7183 3400").Command("level 7").Open<UIAchievement>();

    /// <summary>
    /// Levels up and claims everything first, so that the second tab has something to show.
    /// </summary>
    [Gallery]
    static Locator Completed(GameDriver driver)
    {
        driver.Command("level 60").Open<UIAchievement>().Click("_claimAllButton");
        return driver.Locate<UIAchievement>().Tab(1);
    }

    /// <summary>
    /// Null until Layout assigns them. OnCreate already binds a handler to _achievements, so Layout
    /// has to run before it.
    /// </summary>
    Tab _progressTab = null!, _completedTab = null!;
    AchievementList _achievements = null!;
    EmptyState _nothing = null!;
    Remark _pointsText = null!;
    Pager _page = null!;
    Button _claimAllButton = null!;

    protected override Element Layout() => new Column
    {
        Grow = 1,
        Gap = Theme.WideGap,
        Children =
        [
            new Tabs
            {
                // The order of the tabs is the reverse of the list values: place 0 requests list 1
                // (in progress), place 1 requests list 0 (completed).
                Children = [_progressTab = new Tab(T("In progress")) { Value = true }, _completedTab = new Tab(T("Completed"))],
                Changed = place => SendSearchListPage(place == 0 ? IN_PROGRESS_LIST : COMPLETED_LIST, 1),
            },
            new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _achievements = new(UIAchievementItem.AchivementTypeItem.Achievement, Claim),
                    _nothing = new EmptyState(Icon.Trophy, T("No achievements here")) { Visible = false, Height = 384 },
                ],
            },
            new Footer(
                _pointsText = new Remark(Icon.Trophy) { MinWidth = 120, Sign = { Color = Theme.Amber } },
                new Spacer(),
                _page = new Pager { PageRequested = page => SendSearchListPage(_listType, page) },
                new Spacer(),
                _claimAllButton = new Button(T("Claim all"))
                {
                    Kind = ButtonKind.Primary, Interactable = false, Clicked = () => SendRequest(PacketCode.ACHIEVEMENTS_CLAIMALL),
                }),
        ],
    };
}
