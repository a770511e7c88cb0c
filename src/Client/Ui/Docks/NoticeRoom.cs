namespace Talveria.Client.Ui;

/// <summary>Keeps room in the top lane for the short notices. They are drawn elsewhere, for they lie over the windows and outlive the scene.</summary>
sealed class NoticeRoom : Element
{
    [Stands(Dock.TopLane, HudOrder.Notices)] static NoticeRoom Room() => new();

    protected override void OnLateUpdate()
    {
        if (UIPopUpManager.Notices is not { } notices) return;
        Height = notices.Extent.Y;
        // Without an offset, the notices stand where an unmoved lane begins. They follow the lane, and go down to this room in it.
        var wayInLane = (ScreenBox.Top - Parent!.ScreenBox.Top) / Screen.Scale;
        notices.Offset = new(0, MathF.Round(wayInLane + Parent.Offset.Y));
    }

    protected override void OnDisable() => UIPopUpManager.Notices?.Offset = default;
}
