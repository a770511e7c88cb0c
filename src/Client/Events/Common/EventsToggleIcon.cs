using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The events button beside the map. It is visible while an event is open to the player.</summary>
public sealed class EventsToggleIcon() : HudButton(MenuEntry.Events)
{
    [InGameplayScene(Dock.UpperButtons, HudOrder.Events)] static EventsToggleIcon Button() => new() { Visible = false };

    public static Signal<bool> OnChange { get; } = new();

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.NEW_EVENT_ICON_STATE, HandleState);
    }

    void HandleState(InPacket packet)
    {
        var isOpen = packet.GetBool();
        Visible = isOpen;
        OnChange.Invoke(isOpen);
    }
}

/// <summary>A second button for an open event, because the buttons beside the map fold away outside safe zones.</summary>
public sealed class EventsToggleIconReflect() : HudButton(Icon.Gate, T("An event is open"))
{
    [InGameplayScene(Dock.Signs, HudOrder.OpenEvent)]
    static EventsToggleIconReflect Button() => new() { ShowsOnlyWithNews = true, Clicked = static () => MenuTile.Of(MenuEntry.Events)?.Toggle() };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(EventsToggleIcon.OnChange, isOpen => HasNews = isOpen);
    }
}
