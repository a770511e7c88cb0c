using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The lantern among the upper buttons. It shows while the server has an event for the player.</summary>
public sealed class EventsToggleIcon() : HudButton(MenuEntry.Events)
{
    [Stands(Dock.UpperButtons, HudOrder.Events)] static EventsToggleIcon Button() => new() { Visible = false };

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

/// <summary>The second button for an open event. It stands among the signs, which do not fold away outside the town.</summary>
public sealed class EventsToggleIconReflect() : HudButton(Icon.Gate, T("An event is open"))
{
    [Stands(Dock.Signs, HudOrder.OpenEvent)]
    static EventsToggleIconReflect Sign() => new() { IsSign = true, Clicked = static () => MenuTile.Of(MenuEntry.Events)?.Toggle() };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(EventsToggleIcon.OnChange, isOpen => HasNews = isOpen);
    }
}
