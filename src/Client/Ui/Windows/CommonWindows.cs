namespace Talveria.Client.Ui;

/// <summary>Windows that are available in every scene.</summary>
public sealed class CommonWindows : Panel
{
    [Gallery]
    static Element? Notices(GameDriver driver)
    {
        driver.Command("news");
        PopUp.ShowNotification("The Ghost Tide rises in five minutes.");
        PopUp.ShowNotification("Two items were left on the ground.");
        return null;
    }

    UIWindow _notification = null!;
    UIWindow _notice = null!;
    UIWindow _settings = null!;

    public CommonWindows() => Order = Layers.Common;

    protected override Element Layout() => new Stack
    {
        Children =
        [
            _notification = new UIWindow(T("Notifications"), window => new UINotification(window)) { With = [new MenuTile(MenuEntry.Notifications)] },
            _notice = new UIWindow(T("News"), window => new UINotice(window)) { Place = Place.On(Corner.Centre) },
            _settings = new UIWindow(T("Settings"), static _ => new UISettings())
            {
                Place = Place.On(Corner.Centre), ToggleEvent = Channels.SettingsDisplay, With = [new MenuTile(MenuEntry.Settings)],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(UIWindow.OnFront, UpdateOrder);
        Listen(SceneLoader.OnLoadScene, _ =>
        {
            _notification.Hide();
            _notice.Hide();
            _settings.Hide();
        });
    }

    /// <summary>
    /// Moves the common windows in front of the scene's windows or behind them, depending on which was focused last. They are not in the
    /// scene's tree, so <see cref="UIWindow.BringToFront"/> cannot do it. Outside the game world they stay in front of full screens.
    /// </summary>
    void UpdateOrder(UIWindow window)
    {
        var isOfScene = window is { Parent: null, Order: 0 };
        if (window.Node.GetAbove<CommonWindows>() == this) Order = Layers.Common;
        else if (SceneLoader.IsGameplay && isOfScene) Order = Layers.Behind;
    }
}
