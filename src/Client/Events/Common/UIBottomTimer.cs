/*
 * Shows a countdown whose text ID and length come from the server. HandleEventTimer reads the
 * packet and calls StartTimer, which other code can also call directly. The panel starts hidden,
 * and hides again when the time runs out or the map changes.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>A countdown above the player's bars, with a text that the server chooses.</summary>
public sealed class UIBottomTimer : Panel
{
    [InGameplayScene(Dock.BottomLane, HudOrder.BottomTimer)] static UIBottomTimer Part() => new() { Visible = false };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event deck").Step(4).Locate<UIBottomTimer>();

    Label _timeText = null!;

    protected override Element Layout() => new HudPanel
    {
        TakesPointer = false,
        Children = [new Row { Gap = 9, Children = [new Glyph(Icon.Hourglass, 18) { Color = Theme.Amber }, _timeText = new Label { Look = Look.Strong }] }],
    };

    protected override void OnCreate()
    {
        On(PacketCode.EVENT_TIMER, HandleEventTimer);
        Listen(UserManager.OnChangeMap, _ => Visible = false);
    }

    void HandleEventTimer(InPacket packet)
    {
        // The packet holds the text ID before the seconds, the reverse of StartTimer's parameters,
        // so both are read into locals first.
        var textId = packet.GetInt32();
        var seconds = packet.GetUInt32();
        StartTimer(seconds, textId);
    }

    /// <summary>Starts the countdown, or hides it if the time is 0.</summary>
    public void StartTimer(uint time, int textId)
    {
        Visible = time > 0;
        // The text is looked up again for each remaining time, which is formatted and inserted
        // into it.
        if (time > 0) _timeText.CountDown(new(time), left => TextById(textId, MyUtil.SecToString(left, seconds: true)), () => Visible = false);
    }
}
