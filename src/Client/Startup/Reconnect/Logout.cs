namespace Talveria.Client.Startup;

/// <summary>Where the player goes after a logout. Abandon cancels it.</summary>
public enum LogoutKind : byte { Quit, CharacterSelect, Login, ServerSelect, Abandon = 255 }

/// <summary>Leaves the world when the server allows it, either at once or after a countdown, which <see cref="UILogout"/> shows.</summary>
public sealed class Logout : GameComponent
{
    /// <summary>The server's answers to a logout request.</summary>
    public const byte GO = 0, WAIT = 1;

    /// <summary>Seconds after the countdown in which the server should end the logout.</summary>
    const double GRACE_PERIOD = 10;

    /// <summary>The game time at which the countdown ends.</summary>
    double _end;

    /// <summary>The kind of logout during a countdown; otherwise null.</summary>
    LogoutKind? _pending;

    /// <summary>Raised before a logout is requested. Unsent changes must be sent now, because the answer may remove the character.</summary>
    public Signal OnRequest { get; } = new();

    /// <summary>Raised when a countdown starts or restarts, with its title and whether the player may cancel it.</summary>
    public Signal<Caption, bool> OnCountdown { get; } = new();

    public int SecondsLeft => Math.Max(0, (int)Math.Round(_end - Game.Clock.Now));

    /// <summary>Whether the server has not ended the logout in time. Then the player may always cancel it.</summary>
    public bool IsOverdue => Game.Clock.Now > _end + GRACE_PERIOD;
    public string SecondsText => SecondsLeft > 0 ? T(475, "In {0} s", SecondsLeft) : T(474, "You are leaving now");

    protected override void OnCreate()
    {
        Listen(Channels.RequestLogout, kind =>
        {
            OnRequest.Invoke();
            Sender.SendLogout((byte)kind);
        });
        On(PacketCode.LOGOUT, HandleLogout);
        // A countdown cannot finish without a connection, so the player leaves at once. The character list needs the server
        // too, so the login screen replaces it.
        Listen(NetworkManager.OnDisconnect, () =>
        {
            if (_pending is { } kind) Leave(kind == LogoutKind.CharacterSelect ? LogoutKind.Login : kind);
        });
    }

    /// <summary>Cancels the logout.</summary>
    public void Abandon()
    {
        _pending = null;
        Sender.SendLogout((byte)LogoutKind.Abandon);
        Channels.LogoutState.Invoke(false);
    }

    void HandleLogout(InPacket packet)
    {
        var kind = (LogoutKind)packet.GetUInt8();
        var phase = packet.GetUInt8();
        var seconds = packet.GetInt32();
        var isClosable = packet.GetBool();
        if (phase == WAIT) Wait(kind, seconds, isClosable);
        else if (phase == GO) Leave(kind);
    }

    void Wait(LogoutKind kind, int seconds, bool isClosable)
    {
        _pending = kind;
        _end = Game.Clock.Now + seconds;
        Channels.LogoutState.Invoke(true);
        OnCountdown.Invoke(kind switch
        {
            LogoutKind.Quit => T(2920, "Leaving the game"),
            LogoutKind.CharacterSelect => T(2919, "Back to your characters"),
            LogoutKind.Login => T(2918, "Back to the login screen"),
            _ => T(2982, "Back to the servers"),
        }, isClosable);
    }

    void Leave(LogoutKind kind)
    {
        _pending = null;
        // Only the character list keeps the connection. Otherwise LogoutState prevents a reconnect when it closes.
        switch (kind)
        {
            case LogoutKind.Quit:
                Channels.LogoutState.Invoke(true);
                AppHelper.Quit();
                break;
            case LogoutKind.CharacterSelect:
                SceneLoader.LoadScene(SceneID.CharacterSelect);
                break;
            case LogoutKind.Login:
                Channels.LogoutState.Invoke(true);
                SceneLoader.LoadLogin();
                break;
            case LogoutKind.ServerSelect:
                Channels.LogoutState.Invoke(true);
                SceneLoader.LoadScene(SceneID.ServerSelect);
                break;
        }
    }
}
