using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The wheel's button in the HUD and its tile in the menu. A click only sends a request; the answer opens the window.</summary>
public sealed class WheelFortuneButton() : HudButton(MenuEntry.Wheel)
{
    internal const byte CLOSED = 1;

    /// <summary>Seconds until the button is enabled again if the server does not answer.</summary>
    const double TIMEOUT = 5;

    static readonly Caption s_closed = T(2997, "The wheel of fortune is closed right now.");

    [InGameplayScene(Dock.UpperButtons, HudOrder.Wheel)]
    static WheelFortuneButton Button() => new() { With = [new FeatureElement(FeatureId.WheelOfFortune)] };

    bool _available;

    protected override void OnCreate()
    {
        Node.Add(new MenuTile(MenuEntry.Wheel, HandleClick));
        base.OnCreate();
        On(PacketCode.WHEEL_FORTUNE_OPEN, HandleOpen);
    }

    void HandleClick()
    {
        if (!_available)
        {
            PopUp.ShowError(s_closed);
            return;
        }
        if (Interactable) Request.Send(this, OutPacket.Create(PacketCode.WHEEL_FORTUNE_OPEN), TIMEOUT);
    }

    void HandleOpen(InPacket packet)
    {
        _available = packet.GetBool();
        if (packet.GetUInt8() == CLOSED) PopUp.ShowError(s_closed);
    }
}
