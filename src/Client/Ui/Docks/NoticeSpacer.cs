namespace Talveria.Client.Ui;

/// <summary>Reserves space in the top lane for the short notices. They are drawn separately, because they are over the windows in every scene.</summary>
sealed class NoticeSpacer : Element
{
    [InGameplayScene(Dock.TopLane, HudOrder.Notices)] static NoticeSpacer Room() => new();

    protected override void OnLateUpdate()
    {
        if (UIPopUpManager.Notices is not { } notices) return;
        Height = notices.Extent.Y;
        // The notices start at the lane's default top. The offset moves them to this element's position.
        var topInLane = (ScreenBox.Top - Parent!.ScreenBox.Top) / Screen.Scale;
        notices.Offset = new(0, MathF.Round(topInLane + Parent.Offset.Y));
    }

    protected override void OnDisable() => UIPopUpManager.Notices?.Offset = default;
}
