using SkiaSharp;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The status line in the corner, with the frame rate, ping and time in a format that the server sends, and the battery level.</summary>
sealed class FPS : Panel
{
    const int MINUTES_PER_DAY = 24 * 60;

    [InGameplayScene(Dock.Status)] static FPS Part() => new();

    Label _cornerFPS = null!;
    BatteryGauge _batteryDisplay = null!;
    string _gameInfo = "", _serverType = "";
    int _pingTime;

    /// <summary>The difference between the server's time of day, in seconds, and the game clock.</summary>
    double _serverTime = -Game.Clock.Now;

    /// <summary>Where the current measurement of the frame rate began.</summary>
    (long Frame, double Time) _sample;

    /// <summary>The values in the displayed text, which is rebuilt only when one of them changes.</summary>
    (string Layout, long Frames, int Ping, int Minute, string Type) _shown;

    protected override Element Layout() => new Row
    {
        Height = 21, Gap = 9,
        Children = [_batteryDisplay = new BatteryGauge { Size = (24, 12), Visible = false }, _cornerFPS = new Label { Look = Look.Text.OnScene }],
    };

    protected override void OnCreate()
    {
        On(PacketCode.PING, HandlePing);
        On(PacketCode.SERVER_TYPE, packet => _serverType = packet.GetUInt8() switch { 1 => "- T", 2 => "- OT", _ => "" });
        On(PacketCode.SERVER_TIME, packet => _serverTime = HOUR * packet.GetUInt8() + MINUTE * packet.GetUInt8() + packet.GetUInt8() - Game.Clock.Now);
        On(PacketCode.GAME_INFO, packet => _gameInfo = packet.GetString());
    }

    /// <summary>The answer repeats the time at which the ping was sent, but only as a float. For the last ping, the exact time is known.</summary>
    void HandlePing(InPacket packet)
    {
        double sentAt = packet.GetFloat();
        if (sentAt == (float)NetworkManager.PingedAt) sentAt = NetworkManager.PingedAt;
        _pingTime = Math.Max(0, (int)((Game.Clock.Now - sentAt) * 1000));
    }

    protected override void OnEnable() => _sample = (Game.Clock.Frame, Game.Clock.RealNow);

    protected override void OnUpdate()
    {
        var passed = Game.Clock.RealNow - _sample.Time;
        if (passed < 1) return;
        ShowText((long)Math.Round((Game.Clock.Frame - _sample.Frame) / passed));
        _batteryDisplay.Show(Battery.State);
        _sample = (Game.Clock.Frame, Game.Clock.RealNow);
    }

    void ShowText(long frames)
    {
        var minute = (int)((_serverTime + Game.Clock.Now) / 60) % MINUTES_PER_DAY;
        if (_shown == (_gameInfo, frames, _pingTime, minute, _serverType)) return;
        _shown = (_gameInfo, frames, _pingTime, minute, _serverType);

        // The server's translation may add words around the time.
        var clock = T(2977, "{0}", $"{minute / 60:00}:{minute % 60:00}");
        if (!MyUtil.TryFormat(_gameInfo, out var text, T(2975, "{0} fps", frames), T(2976, "{0} ms", _pingTime), clock, _serverType))
        {
            Logger.LogException(new FormatException($"The format of the status line is invalid: \"{_gameInfo}\""), false);
            _gameInfo = text = "";
        }
        _cornerFPS.Text = text;
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        Battery.State = new(0.7f, IsCharging: true);
        driver.Step(1);
        return driver.Locate<FPS>();
    }

    /// <summary>A battery icon, filled to its level. It is hidden until the system reports a battery.</summary>
    sealed class BatteryGauge : Element
    {
        BatteryState _state;

        Color Color => _state.IsCharging || _state.Level > 0.5f ? Theme.Good : Theme.Bad;

        public void Show(BatteryState? state)
        {
            if (state is null) return;
            Visible = true;
            Change(ref _state, state.Value);
        }

        protected override float DrawOverflow => 3;

        protected override void Draw(Painter painter)
        {
            var body = Box with { Right = Box.Right - 2 };
            painter.Fill(Painter.Grow(body, 1), Theme.Void.Fade(.85f), Theme.Corner);
            painter.Border(body, Theme.Bone, 2);
            painter.Fill(new(body.Right, Box.MidY - 2, Box.Right, Box.MidY + 2), Theme.Bone);
            painter.Fill(SKRect.Create(body.Left + 2, body.Top + 2, (body.Width - 4) * _state.Level, body.Height - 4), Color);
            if (!_state.IsCharging) return;
            painter.DrawIcon(Icon.Bolt, Painter.Grow(body, 3), Theme.Void);
            painter.DrawIcon(Icon.Bolt, Painter.Grow(body, 1), Theme.Bright);
        }
    }
}
