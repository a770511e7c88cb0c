namespace Talveria.Client.Ui;

/// <summary>A HUD button that shows a count from a channel while it is above 0, and plays a sound when it rises.</summary>
public class EventsValueToggleIconReflect : HudButton
{
    readonly Signal<int> _reflectIntEventChannelSO;

    public EventsValueToggleIconReflect(Icon icon, Caption hint, Signal<int> counted) : base(icon, hint) =>
        (_reflectIntEventChannelSO, ShowsOnlyWithNews) = (counted, true);

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(_reflectIntEventChannelSO, count =>
        {
            if (count > Count) AudioManager.PlayClip(nameof(UIClip.iFMSGAlert));
            Count = count;
        });
    }
}
