using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The timer of a match or an event at the top of the screen, with lines such as the score below it.</summary>
sealed class UIUpperTimer : Panel
{
    /// <summary>The type of a timer that counts down. Every other type counts up.</summary>
    public const byte COUNTS_DOWN = 0;

    [InGameplayScene(Dock.UpperTimer)] static UIUpperTimer Part() => new() { Visible = false };

    public static Signal<byte, uint> OnStartTime { get; } = new();
    public static Signal OnStopTimer { get; } = new();
    public static Signal<Caption> OnUpdateText => Channels.UpperTimerText;
    static Signal<string> OnShowTime { get; } = new();

    /// <summary>Starts the timer and clears the lines below it. 0 seconds hides it. Unused so far.</summary>
    public static void StartTimer(byte type, uint seconds) => OnStartTime.Invoke(type, seconds);
    public static void StopTimer() => OnStopTimer.Invoke();

    /// <summary>Sets the lines below the timer.</summary>
    public static void UpdateText(Caption text) => OnUpdateText.Invoke(text);

    /// <summary>Shows a time that the caller updates itself.</summary>
    public static void UpdateTime(string time) => OnShowTime.Invoke(time);

    Label _timeText = null!, _descriptionText = null!;
    Column _descriptionContent = null!;

    protected override Element Layout() => new HudPanel
    {
        // The padding is small, so that two lines below the time fit above an open window.
        Padding = (Theme.WideGap, 6),
        Gap = 0,
        TakesPointer = false,
        Children =
        [
            new Row
            {
                Gap = 9, Align = Align.Centre,
                Children = [new Glyph(Icon.Stopwatch, 18) { Color = Theme.Amber }, _timeText = new Label { Look = Look.Large.In(Theme.Amber), Lines = 1 }],
            },
            _descriptionContent = new Column
            {
                Visible = false,
                Children = [new Divider { Height = 9 }, _descriptionText = new Label { TextAlign = Align.Centre }],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(OnStartTime, Start);
        Listen(OnStopTimer, Hide);
        Listen(OnUpdateText, SetDescription);
        Listen(OnShowTime, ShowTime);
        // A reconnect to the same map keeps the timer, which runs without the server.
        Listen(UserManager.OnChangeMap, _ => Hide());
        On(PacketCode.TIMER, HandleTimer);
        On(PacketCode.BATTLE_SOCCER_SCORE, HandleBattleSoccerScore);
        On(PacketCode.LAST_MAN_STANDING_REMAINING_PLAYERS, packet => SetDescription(T(2414, "Players left: {0}", packet.GetInt32())));
        On(PacketCode.PVP_SCORE, HandlePvPScore);
    }

    void HandleTimer(InPacket packet)
    {
        const byte STOP = 0;

        var kind = packet.GetUInt8();
        var seconds = packet.GetUInt32();
        // Every other kind is the type of a timer, plus 1.
        if (kind == STOP) Hide();
        else Start((byte)(kind - 1), seconds);
    }

    void Start(byte type, uint seconds)
    {
        StopRoutines();
        Visible = seconds > 0;
        SetDescription("");
        if (seconds == 0) return;
        var timer = new Timer(seconds);
        Every(0.5, () =>
        {
            _timeText.Text = timer.GetConverted(elapsed: type != COUNTS_DOWN);
            var isRunning = type != COUNTS_DOWN || timer.RemainingTime >= 0;
            Visible = isRunning;
            return isRunning;
        });
    }

    void ShowTime(string time)
    {
        StopRoutines();
        if (!Visible) SetDescription("");
        Visible = true;
        _timeText.Text = time;
    }

    /// <summary>Also ends the running timer.</summary>
    void Hide() => Visible = false;

    void SetDescription(Caption text)
    {
        _descriptionText.Caption = text;
        _descriptionContent.Visible = !text.IsEmpty;
    }

    /// <summary>Shows the score of a ball match, with the player's own team first.</summary>
    void HandleBattleSoccerScore(InPacket packet)
    {
        const byte BLUE_TEAM = 2;
        var red = Score(T(1933, "Red team"), packet.GetInt32(), ItemColorType.LOW_LEVEL);
        var blue = Score(T(1934, "Blue team"), packet.GetInt32(), ItemColorType.OPTION);
        SetDescription(packet.GetUInt8() >= BLUE_TEAM ? $"{blue}<br>{red}" : $"{red}<br>{blue}");
    }

    void HandlePvPScore(InPacket packet)
    {
        var first = packet.GetInt32();
        var second = packet.GetInt32();
        var firstName = packet.GetString();
        var secondName = packet.GetString();
        SetDescription($"{Score(firstName.ToSafeName(), first, packet.GetUInt8())}<br>{Score(secondName.ToSafeName(), second, packet.GetUInt8())}");
    }

    static string Score(string name, int score, byte color) => $"{name}: {score}".SetColorID(color);

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("timer 2478").Command("score guilds 14 9").Locate<UIUpperTimer>();
}
