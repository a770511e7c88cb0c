/*
 * Joins the two daily pages in one window and reports how many rewards can be claimed. Opening the
 * window selects a tab and loads its page, and closing it clears both pages. Each page calls
 * ShowCounts through Changed, which updates the tabs and the window and sends the sum through
 * Channels.DailiesCount to the HUD button. A page can be destroyed while the window lives on, so
 * code that runs after Layout checks for that first.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The dailies window, with a page for daily tasks and one for play time rewards. The server can disable each of them.</summary>
public sealed class UIDailyQuest(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Dailies"), static window => new UIDailyQuest(window))
    {
        Name = "DailiesWindow", Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Dailies)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        driver.Command("deed kill 0 30").Command("deed chest 0 2").Command("deed loot 7183 700").Open<UIDailyQuest>();

    [Gallery] static Locator PlayTime(GameDriver driver) => driver.Command("deed minute 0 12").Open<UIDailyQuest>().Tab(1).Click("_button");

    DailyPage _quests = null!, _playTime = null!;
    Tab _questTab = null!, _playTimeTab = null!;

    protected override Element Layout()
    {
        _quests = new DailyQuestPage();
        _playTime = new DailyPlayTimePage();
        _questTab = TabOf(T("Daily tasks"), _quests, FeatureId.DailyQuest);
        _playTimeTab = TabOf(T("Play time"), _playTime, FeatureId.DailyPlaytime);
        return new Column { Grow = 1, Gap = Theme.WideGap, Children = [new Tabs { Children = [_questTab, _playTimeTab] }, _quests, _playTime] };
    }

    Tab TabOf(Caption name, DailyPage page, FeatureId feature)
    {
        page.Changed = ShowCounts;
        // Changed also runs for the tab that is switched off, whose page must not be requested.
        return new(name) { Page = page, Changed = on => { if (on) page.Load(); }, With = [new FeatureElement(feature) { Objects = [page.Node] }] };
    }

    protected override void OnCreate()
    {
        // Pages that are disabled from the start are destroyed without calling Changed, so ShowCounts cannot remove the window.
        var hasNoPage = FeatureManager.IsFeatureDisabled(FeatureId.DailyQuest) && FeatureManager.IsFeatureDisabled(FeatureId.DailyPlaytime);
        if (hasNoPage) window.Node.Destroy();
        else Listen(window.OnStateChangeEvent, HandleWindowState);
    }

    void HandleWindowState(bool isOpen)
    {
        if (!isOpen)
        {
            _quests.NullIfDestroyed()?.Clear();
            _playTime.NullIfDestroyed()?.Clear();
            return;
        }
        // The play time page is opened only if the tab for daily tasks is gone.
        var (tab, page) = _questTab.IsDestroyed ? (_playTimeTab, _playTime) : (_questTab, _quests);
        // Selecting the tab silently leaves the request to the Load below, so it is sent once,
        // even if this tab was already selected.
        tab.SetSilently(true);
        page.Load();
    }

    void ShowCounts()
    {
        // A page also calls this from its OnDestroy, so the window goes once neither page is left.
        // The window itself may already be destroyed by then.
        if (_quests.IsDestroyed && _playTime.IsDestroyed) window.NullIfDestroyed()?.Node.Destroy();
        // A destroyed page counts as 0. With 2 tasks and 1 play time reward the sum is 3, and it
        // drops to 1 when the task page is gone.
        var quests = _quests.NullIfDestroyed()?.Amount ?? 0;
        var playTime = _playTime.NullIfDestroyed()?.Amount ?? 0;
        _questTab.NullIfDestroyed()?.Count = quests;
        _playTimeTab.NullIfDestroyed()?.Count = playTime;
        window.NullIfDestroyed()?.HasNews = quests + playTime > 0;
        Channels.DailiesCount.Invoke(quests + playTime);
    }
}

/// <summary>The HUD button that blinks while daily rewards can be claimed.</summary>
public sealed class DailiesButton() : HudButton(MenuEntry.Dailies, Icon.Hourglass)
{
    [InGameplayScene(Dock.Signs, HudOrder.Dailies)]
    static DailiesButton Sign() => new() { ShowsOnlyWithNews = true, With = [new UIFadeInOut { FadeTime = 2, MinAlpha = .6f }] };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.DailiesCount, count => Count = count);
    }
}
