/*
 * Shows whether the gate is open and sends the request to change it. The request names no
 * direction, and a press changes nothing in the window by itself. The texts, icon and button
 * follow only when a packet brings the state to SetGateState.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The window of the lever that opens and shuts a castle gate.</summary>
public sealed class UICastleSiegeGateSwitch(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Gate"), static window => new UICastleSiegeGateSwitch(window))
    {
        Kind = WindowKind.Dialog, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        SiegeSamples.Talk<UICastleSiegeGateSwitch>(SiegeSamples.Begin(driver.Command("atoll")), SiegeSamples.LEVER);

    Glyph _icon = null!;
    Label _stateText = null!;
    Button _button = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(_icon = new Glyph(Icon.Gate, 72) { Align = Align.Centre }, _stateText = new Label { Look = Look.Name, TextAlign = Align.Centre })
            {
                Height = 162,
            },
            new Footer(_button = new Button("") { Kind = ButtonKind.Primary, Clicked = () => SendRequest(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE) })
            {
                HasEqualWidths = true,
            },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPEN, HandleOpen);
        On(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE, packet => SetGateState(packet.GetBool()));
    }

    /// <summary>
    /// The second flag, the gate's state, is read only if the first one asks for the window, so a
    /// packet that closes it needs just one.
    /// </summary>
    void HandleOpen(InPacket packet)
    {
        var opensWindow = packet.GetBool();
        if (!opensWindow)
        {
            window.Hide();
            return;
        }
        // Comes before Show, so that the window does not open with an empty button or the state of
        // an earlier visit.
        SetGateState(packet.GetBool());
        window.Show();
    }

    void SetGateState(bool isOpen)
    {
        _icon.Icon = isOpen ? Icon.OpenLock : Icon.Gate;
        _icon.Color = isOpen ? Theme.Amber : Theme.Bone;
        _stateText.Caption = isOpen ? T("The gate is open") : T("The gate is shut");
        // The button names what a press should bring about, the opposite of the state above it.
        _button.Caption = isOpen ? T(1105, "Close the gate") : T(1104, "Open the gate");
    }
}
