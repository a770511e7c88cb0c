namespace Talveria.Client.Startup;

/// <summary>
/// Returns to the world with the same character after the connection was lost. It also completes a move to another channel,
/// which takes the same steps from the character list on. <see cref="UIReconnect"/> shows the wait, with a button to cancel.
/// </summary>
/// <param name="characterId">Returns the id of the character that is being played.</param>
public sealed class Reconnect(Func<uint> characterId) : GameComponent
{
    public static readonly Caption ConnectionLost = T("The connection to the game server was lost. Please log in again.");

    const byte LOGGED_IN = 0, TRY_AGAIN = 3;

    /// <summary>Seconds between the loss of the connection and the first attempt to return.</summary>
    const double DELAY = 5;

    /// <summary>Seconds before a failed step is repeated.</summary>
    const double PAUSE = 1;

    /// <summary>Seconds that the game server has to answer a step.</summary>
    const double STEP_TIMEOUT = 20;

    enum ReconnectState { None, ConnectServer, Login, GameServer, GameServerLogin, CharacterList, CharacterSelect, Cancel }

    ReconnectState _state;

    /// <summary><see cref="STEP_TIMEOUT"/>, doubled after every timeout, so that a busy server gets enough time.</summary>
    double _stepTimeout = STEP_TIMEOUT;
    bool _isLoggingOut;
    Routine? _next;

    /// <summary>Whether an answer may start a step. If not, it is a duplicate, or was meant for an earlier screen.</summary>
    bool MayStart(ReconnectState step) => _state != ReconnectState.None && _state < step;

    /// <summary>Whether the window is open, which blocks input.</summary>
    public bool IsOpen { get; private set; }
    public Signal<bool> OnOpen { get; } = new();

    /// <summary>Raised when the connection is lost. Everything that the server has shown in the world must be removed.</summary>
    public Signal OnLost { get; } = new();

    /// <summary>Raised when the character may enter the world, which must then load.</summary>
    public Signal<WorldEntry> OnEnter { get; } = new();

    protected override void OnCreate()
    {
        Listen(NetworkManager.OnDisconnect, HandleDisconnect);
        Listen(NetworkManager.OnConnect, () =>
        {
            // Without a lost connection, this is a move to another channel.
            if (_state == ReconnectState.None) _state = ReconnectState.GameServer;
            // GameServerHandshake has just sent the login.
            AwaitServer();
        });
        Listen(NetworkManager.OnConnectTimeOut, () =>
        {
            if (IsOpen) ChangeState(ReconnectState.GameServer);
            else GiveUp();
        });
        Own(NetworkManagerCSS.CloseIfSilentWhile(() => _state == ReconnectState.Login, NetworkManagerCSS.LONG_TIMEOUT));
        Listen(NetworkManagerCSS.OnConnectHandShake, () =>
        {
            if (IsOpen && _state == ReconnectState.ConnectServer) ChangeState(ReconnectState.Login);
        });
        Listen(NetworkManagerCSS.OnDisconnect, () =>
        {
            if (IsOpen && _state is ReconnectState.ConnectServer or ReconnectState.Login) ChangeState(ReconnectState.ConnectServer, PAUSE);
        });
        Listen(Channels.LogoutState, isLoggingOut => _isLoggingOut = isLoggingOut);
        OnCSS(PacketCodeCSS.NORMAL_LOGIN, HandleAccount);
        OnCSS(PacketCodeCSS.SOCIAL_LOGIN, HandleAccount);
        On(PacketCode.LOGIN, HandleLogin);
        On(PacketCode.CHARACTER_LIST, HandleCharacterList);
        On(PacketCode.CHARACTER_SELECT, HandleCharacterSelect);
    }

    /// <summary>Stops the reconnect and goes back to the login.</summary>
    public void Cancel()
    {
        // Otherwise a late answer would be mistaken for the answer to the next login.
        if (_state == ReconnectState.Login) NetworkManagerCSS.CloseConnection();
        ChangeState(ReconnectState.Cancel);
    }

    /// <summary>Goes back to the login with an error message.</summary>
    void GiveUp()
    {
        if (_state != ReconnectState.Cancel) PopUp.ShowError(ConnectionLost);
        ChangeState(ReconnectState.Cancel);
    }

    void HandleDisconnect()
    {
        if (_state == ReconnectState.Cancel) return;
        if (IsOpen)
        {
            ChangeState(ReconnectState.ConnectServer, PAUSE);
            return;
        }
        OnLost.Invoke();
        if (_isLoggingOut) return;
        // During a move, the old connection ends while the new one is being opened. If there is none, the move has failed.
        if (NetworkManager.CurrentConnectionType == ConnectionType.ChangeChannel && !NetworkManager.IsIdle) return;
        Open(true);
        // The state must not change earlier, or a greeting of the connect server would cut the delay short.
        Plan(DELAY, () => ChangeState(ReconnectState.ConnectServer));
    }

    void Plan(double delay, Action act)
    {
        _next?.Stop();
        _next = Later(delay, act, evenHidden: true);
    }

    /// <summary>Closes the connection, which starts a reconnect, if the game server does not answer in time.</summary>
    void AwaitServer() => Plan(_stepTimeout, () =>
    {
        _stepTimeout *= 2;
        NetworkManager.CloseConnection();
    });

    void Open(bool open)
    {
        if (IsOpen == open) return;
        IsOpen = open;
        OnOpen.Invoke(open);
    }

    void ChangeState(ReconnectState state, double delay = 0)
    {
        if (_state == ReconnectState.Cancel) return;
        _state = state;
        _next?.Stop();
        if (delay > 0) Plan(delay, RunStep);
        else RunStep();
    }

    void RunStep()
    {
        switch (_state)
        {
            case ReconnectState.None:
                _stepTimeout = STEP_TIMEOUT;
                Open(false);
                break;
            case ReconnectState.ConnectServer:
                // Before the greeting, the login would only be queued, and sent twice if the connection is lost first.
                if (NetworkManagerCSS.IsHandshakeDone) ChangeState(ReconnectState.Login);
                else NetworkManagerCSS.StartConnection();
                break;
            case ReconnectState.Login:
                SendAccount();
                break;
            case ReconnectState.GameServer:
                NetworkManager.Reconnect();
                break;
            case ReconnectState.GameServerLogin:
                LoginData.SendLogin();
                AwaitServer();
                break;
            case ReconnectState.CharacterList:
                Sender.SendCharacterList();
                AwaitServer();
                break;
            case ReconnectState.CharacterSelect:
                OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(characterId()).Send();
                AwaitServer();
                break;
            case ReconnectState.Cancel:
                Open(false);
                NetworkManager.CloseConnection();
                SceneLoader.LoadLogin();
                break;
        }
    }

    static void SendAccount()
    {
        if (LoginData.IsSocial)
            OutPacket.Create(PacketCodeCSS.SOCIAL_LOGIN).AddUInt8(LoginData.SocialProvider).AddString(LoginData.SocialID).SendCSS();
        else
            OutPacket.Create(PacketCodeCSS.NORMAL_LOGIN).AddString(LoginData.Account).AddString(LoginData.Password).AddBool(LoginData.IsGuest).SendCSS();
    }

    void HandleAccount(InPacket packet)
    {
        if (_state != ReconnectState.Login) return;
        if (!packet.GetSuccess())
        {
            GiveUp();
            return;
        }
        LoginHandler.ReadAccount(packet);
        ChangeState(ReconnectState.GameServer);
    }

    void HandleLogin(InPacket packet)
    {
        NetworkManager.AbortAuthThread();
        if (!MayStart(ReconnectState.CharacterList)) return;
        switch (packet.GetUInt8())
        {
            case LOGGED_IN:
                ChangeState(ReconnectState.CharacterList);
                break;
            case TRY_AGAIN:
                ChangeState(ReconnectState.GameServerLogin, PAUSE);
                break;
            default:
                GiveUp();
                break;
        }
    }

    void HandleCharacterList(InPacket packet)
    {
        GameDefines.NameLenghtMin = packet.GetInt32();
        GameDefines.NameLenghtMax = packet.GetInt32();
        if (!MayStart(ReconnectState.CharacterSelect)) return;
        if (packet.GetUInt8() > 0) ChangeState(ReconnectState.CharacterSelect);
        else GiveUp();
    }

    void HandleCharacterSelect(InPacket packet)
    {
        if (_state == ReconnectState.Cancel) return;
        if (!packet.GetSuccess())
        {
            if (_state != ReconnectState.None) GiveUp();
            return;
        }
        // If Play was clicked again after a timeout, the second answer may arrive here, with a new position.
        var entry = WorldEntry.Read(packet);
        LiveSettingFlag.SendFlags();
        OnEnter.Invoke(entry);
        ChangeState(ReconnectState.None);
    }
}
