namespace Talveria.Client.Startup;

/// <summary>Where a logout leads.</summary>
public enum LogoutKind : byte { Quit, CharacterSelect, Login, ServerSelect, Abandon = 255 }

/// <summary>
/// Leaving the world. The server decides when: we ask, it may let us wait, and it says go. A window shows the wait and
/// tells when the player closes it.
/// </summary>
public sealed class Logout : GameComponent
{
    /// <summary>What the server says to the wish to leave.</summary>
    public const byte GO = 0, WAIT = 1;

    /// <summary>Seconds after the end of the wait in which the server must say go. Later it has forgotten the wish.</summary>
    const double PATIENCE = 10;

    /// <summary>When the wait ends.</summary>
    double _end;

    /// <summary>Where the player waits to go; null while no wait is on.</summary>
    LogoutKind? _awaited;

    /// <summary>The wish goes out now. The character may be gone with the answer, so whatever else the server is to hear must be sent before.</summary>
    public Signal OnAsk { get; } = new();

    /// <summary>The wait begins, or begins anew: its title, and whether the player may close the window.</summary>
    public Signal<Caption, bool> OnCountdown { get; } = new();

    public int SecondsLeft => Math.Max(0, (int)Math.Round(_end - Game.Clock.Now));
    public bool IsForgotten => Game.Clock.Now > _end + PATIENCE;
    public string SecondsText => SecondsLeft > 0 ? T(475, "In {0} s", SecondsLeft) : T(474, "You are leaving now");

    protected override void OnCreate()
    {
        Listen(Channels.RequestLogout, kind =>
        {
            OnAsk.Invoke();
            Sender.SendLogout((byte)kind);
        });
        On(PacketCode.LOGOUT, HandleLogout);
        // Without a connection nobody will say go any more, so the player leaves at once. The list of characters needs
        // the server too, so that way ends at the login.
        Listen(NetworkManager.OnDisconnect, () =>
        {
            if (_awaited is { } kind) Leave(kind == LogoutKind.CharacterSelect ? LogoutKind.Login : kind);
        });
    }

    /// <summary>The player has closed the window and stays.</summary>
    public void Abandon()
    {
        _awaited = null;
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
        _awaited = kind;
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
        _awaited = null;
        // Only the list of characters keeps the connection. On all other ways it ends, which must not start a reconnect.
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
