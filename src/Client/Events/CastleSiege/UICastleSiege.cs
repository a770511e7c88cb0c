/*
 * Shows the siege's messages on the HUD as lines that come and go one by one. The packet handlers
 * fill a line's text and pass the line to Show, which has UpdateVisibility work out the switches'
 * column and the whole panel. Some lines hide themselves after a delay, and the crown's countdown
 * runs on between packets; their routines are kept in fields so that a newer packet can stop them.
 * SetActive clears the lines when the siege starts or ends.
 */
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The siege panel: who is taking the crown, for how long, and who holds the two switches.</summary>
public sealed class UICastleSiege : Panel
{
    /// <summary>The kinds of messages about the crown.</summary>
    public const byte TAKING = 0, TAKEN = 1, LET_GO = 2;

    /// <summary>The states of the shield over the crown.</summary>
    public const byte SHIELD_DOWN = 0, SHIELD_UP = 1;

    /// <summary>The states of the countdown at the crown.</summary>
    public const byte COUNTING = 0, STOPPED = 1;

    /// <summary>Seconds for which the crown must be held.</summary>
    public const int CROWN_SECONDS = 60;

    const double MESSAGE_SECONDS = 6;

    static readonly ResultTexts s_enterTexts = new() { { 1, T(1413, "You cannot go to the siege now.") } };

    [InGameplayScene(Dock.OverChat, HudOrder.Siege)] static UICastleSiege Part() => new() { Visible = false };

    [Gallery] static Locator Sample(GameDriver driver) => SiegeSamples.AtTheCrown(driver).Locate<UICastleSiege>();

    /// <summary>
    /// A line's place here is the switch's index in the packet, 0 or 1.
    /// </summary>
    readonly Remark[] _switchText = [Line(Icon.Wheel), Line(Icon.Wheel)];
    readonly Remark _progress = Line(Icon.Crown), _crown = Line(Icon.Shield);
    Element _crownTime = null!, _switches = null!;
    Label _crownTimeText = null!;
    Bar _crownTimeProgress = null!;
    Routine? _progressEnd, _crownEnd, _counting;

    /// <summary>The last remaining time from the server. By design, the same time again changes nothing.</summary>
    (byte Hour, byte Minute)? _remaining;

    bool _isStarted;

    static Remark Line(Icon icon) => new(icon) { Visible = false, Text = { Look = Look.Text }, Sign = { Color = Theme.Amber } };

    protected override Element Layout() => new HudPanel
    {
        TakesPointer = false,
        Children =
        [
            _progress, _crown,
            _crownTime = new Column
            {
                Gap = Theme.Gap, Visible = false,
                Children = [_crownTimeProgress = new Bar(BarFill.Progress), _crownTimeText = new Label { Look = Look.Quiet }],
            },
            _switches = new Column { Gap = Theme.Gap, Visible = false, Children = [.. _switchText] },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.CASTLE_SIEGE_REMAIN_TIME, HandleRemainTime);
        On(PacketCode.CASTLE_SIEGE_PROGRESS, HandleProgress);
        On(PacketCode.CASTLE_SIEGE_SWITCH, HandleSwitch);
        On(PacketCode.CASTLE_SIEGE_CROWN, HandleCrown);
        On(PacketCode.CASTLE_SIEGE_CROWN_TIME, HandleCrownTime);
        // The siege clerk's window sends this request and hides at once, so the answer is shown
        // here.
        On(PacketCode.CASTLE_SIEGE_MOVE_TO_EVENT, static packet => s_enterTexts.Show(packet));
        Listen(CastleSiege.OnStarted, SetActive);
        // Forgetting the time lets the next packet through even if it repeats the last one, so the
        // timer is set again on the new map.
        Listen(UserManager.OnChangeMap, _ => _remaining = null);
    }

    void SetActive(bool value)
    {
        // A repeated value must stop here, or it would hide lines that packets have filled since
        // the last change.
        if (_isStarted == value) return;
        _isStarted = value;
        _progress.Visible = _crown.Visible = _crownTime.Visible = _switchText[0].Visible = _switchText[1].Visible = false;
        UpdateVisibility();
    }

    /// <summary>Hides the switches during the countdown, and the whole panel while it is empty.</summary>
    void UpdateVisibility()
    {
        // Must come first, since the panel's own visibility reads it.
        _switches.Visible = !_crownTime.Visible && (_switchText[0].Visible || _switchText[1].Visible);
        Visible = _progress.Visible || _crown.Visible || _crownTime.Visible || _switches.Visible;
    }

    void Show(Element area, bool isShown)
    {
        area.Visible = isShown;
        UpdateVisibility();
    }

    void HandleProgress(InPacket packet)
    {
        var kind = packet.GetUInt8();
        var name = packet.GetString().ToSafeName();
        // Unknown kinds are dropped before the old timer is stopped, so they leave the line and
        // its hiding as they were.
        if (kind > LET_GO) return;
        _progressEnd?.Stop();
        _progress.Text.Caption = kind == TAKEN ? T(1032, "{0} has taken the crown!", name) : T(1031, "{0} is taking the crown", name);
        _progress.Text.Color = DatabaseManager.GetColor(ItemColorType.EXCELLENT);
        Show(_progress, kind != LET_GO);
        if (kind == TAKEN) _progressEnd = Later(MESSAGE_SECONDS, () => Show(_progress, false));
    }

    void HandleSwitch(InPacket packet)
    {
        var index = packet.GetUInt8();
        var isHeld = packet.GetBool();
        var holder = packet.GetString();
        var guild = packet.GetString();
        // Other indexes have no line and would lead outside the array. The text counts from one,
        // so index 0 reads as switch 1.
        if (index >= _switchText.Length) return;
        _switchText[index].Text.Caption = T(1046, "Switch {0}: <b>{1}</b>, {2}", index + 1, holder.ToSafeName(), guild.ToSafeName());
        Show(_switchText[index], isHeld);
    }

    void HandleCrown(InPacket packet)
    {
        var kind = packet.GetUInt8();
        if (kind > SHIELD_UP) return;
        // Without this, the timer of the message before would hide the new one too soon.
        _crownEnd?.Stop();
        _crown.Text.Caption = kind == SHIELD_DOWN ? T(1033, "The shield over the crown is down.") : T(1034, "The shield over the crown is up again.");
        Show(_crown, true);
        _crownEnd = Later(MESSAGE_SECONDS, () => Show(_crown, false));
    }

    void HandleCrownTime(InPacket packet)
    {
        var state = packet.GetUInt8();
        var seconds = packet.GetInt32();
        // Stops the old count for any state, so that a stopped countdown no longer advances and a
        // new one does not run beside it.
        _counting?.Stop();
        Show(_crownTime, state == COUNTING);
        if (state != COUNTING) return;
        if (seconds <= 0) _crownTimeText.Caption = T(1512, "The crown must be held for a minute.");
        else ShowCount(seconds);
        _crownTimeProgress.SetAtOnce((float)seconds / CROWN_SECONDS);
        _counting = Run(Count(seconds));
    }

    /// <summary>
    /// The 60 is part of the text, so a change to CROWN_SECONDS must be made here too.
    /// </summary>
    void ShowCount(int seconds) => _crownTimeText.Caption = T(1045, "The count stands at {0} of 60 seconds.", seconds);

    /// <summary>
    /// Advances the count once a second between packets. It ends at 60 without hiding anything,
    /// which is left to a packet or SetActive. From 58 it goes to 59 and 60; a start at 60 or more
    /// never enters the loop.
    /// </summary>
    IEnumerator<Wait> Count(int seconds)
    {
        // Counting from 0 keeps the text that explains the rule.
        var showsSeconds = seconds > 0;
        seconds = Math.Max(0, seconds);
        while (seconds < CROWN_SECONDS)
        {
            yield return Wait.Seconds(1);
            seconds++;
            _crownTimeProgress.Value = (float)seconds / CROWN_SECONDS;
            if (showsSeconds) ShowCount(seconds);
        }
    }

    void HandleRemainTime(InPacket packet)
    {
        var hour = packet.GetUInt8();
        var minute = packet.GetUInt8();
        // On other maps the time is neither shown nor remembered. A null _remaining equals no
        // time, so the first packet after a map change passes.
        if (WorldManager.World != WorldLocation.CastleSiege || _remaining == (hour, minute)) return;
        _remaining = (hour, minute);
        // By design without a leading zero, so that 1:5 is one hour and five minutes.
        UIUpperTimer.UpdateTime($"{hour}:{minute}");
    }
}
