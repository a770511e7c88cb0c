namespace Talveria.Client.Ui;

/// <summary>A bell with the number of unread notifications. It is visible only while there are any.</summary>
sealed class UINotificationButton() : HudButton(MenuEntry.Notifications)
{
    [InGameplayScene(Dock.Signs, HudOrder.Notifications)] static UINotificationButton Sign() => new() { ShowsOnlyWithNews = true };

    protected override void OnCreate()
    {
        base.OnCreate();
        // The server may have sent the count before this button was created.
        Count = UIWindow.Find<UINotification>()?.Unread ?? 0;
        Listen(Channels.NotificationCount, count => Count = count);
    }
}
