namespace Talveria.Client.Startup;

/// <summary>
/// Walks a player whose connection broke back into the world, as the same character and without a question. It also
/// finishes a move to another channel, which goes the same way from the list of characters on. A window shows that it
/// is at work, and has a button to give up.
/// </summary>
/// <param name="characterId">The character that is being played.</param>
public sealed class Reconnect(Func<uint> characterId) : GameComponent
{
    public static readonly Caption Lost = T("The connection to the game server was lost. Please log in again.");

    const byte LOGGED_IN = 0, TRY_AGAIN = 3;

    /// <summary>Seconds between the loss of the connection and the first attempt to return.</summary>
    const double DELAY = 5;

    /// <summary>Seconds before something that failed at once is tried again.</summary>
    const double PAUSE = 1;

    /// <summary>Seconds for which a game server may think about a step, at first.</summary>
    const double PATIENCE = 20;

    enum ReconnectState { None, ConnectServer, Login, GameServer, GameServerLogin, CharacterList, CharacterSelect, Cancel }

    ReconnectState _state;

    /// <summary>Grows with every silence, or a busy server that needs longer would never let anybody back in.</summary>
    double _patience = PATIENCE;
    bool _isLoggingOut;
    Routine? _next;

    /// <summary>
    /// Whether the player is on the way back into the world, and a step still lies ahead. If not, the answer that leads there has come twice,
    /// or was meant for a screen that is gone.
    /// </summary>
    bool IsOnTheWayTo(ReconnectState step) => _state != ReconnectState.None && _state < step;

    /// <summary>Whether the player waits for the connection; input rests meanwhile.</summary>
    public bool IsOpen { get; private set; }
    public Signal<bool> OnOpen { get; } = new();

    /// <summary>The server is gone, and with it everything that it showed us of the world.</summary>
    public Signal OnLost { get; } = new();

    /// <summary>The character may enter the world again; it must load.</summary>
    public Signal<WorldEntry> OnEnter { get; } = new();

    protected override void OnCreate()
    {
        Listen(NetworkManager.OnDisconnect, HandleDisconnect);
        Listen(NetworkManager.OnConnect, () =>
        {
            // A link that opens although nothing was lost belongs to a move.
            if (_state == ReconnectState.None) _state = ReconnectState.GameServer;
            AwaitServer();
        });
        Listen(NetworkManager.OnConnectTimeOut, () =>
        {
            if (IsOpen) ChangeState(ReconnectState.GameServer);
            else GiveUp();
        });
        Own(NetworkManagerCSS.ExpectWhile(() => _state == ReconnectState.Login, NetworkManagerCSS.LONG_PATIENCE));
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

    /// <summary>The player has had enough and goes back to the login.</summary>
    public void Cancel()
    {
        // An answer that is still on its way would be taken for that to the player's next login.
        if (_state == ReconnectState.Login) NetworkManagerCSS.CloseConnection();
        ChangeState(ReconnectState.Cancel);
    }

    /// <summary>A server will not have us back.</summary>
    void GiveUp()
    {
        if (_state != ReconnectState.Cancel) PopUp.ShowError(Lost);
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
        // On a move only the old connection ends; the new one is under way, unless it broke too.
        if (NetworkManager.CurrentConnectionType == ConnectionType.ChangeChannel && !NetworkManager.IsIdle) return;
        Open(true);
        // The state changes only then, or a greeting of the connect server would cut the delay short.
        Plan(DELAY, () => ChangeState(ReconnectState.ConnectServer));
    }

    void Plan(double delay, Action act)
    {
        _next?.Stop();
        _next = Later(delay, act, evenHidden: true);
    }

    /// <summary>A game server that has let us in and says no more counts as gone, also after a move.</summary>
    void AwaitServer() => Plan(_patience, () =>
    {
        _patience *= 2;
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
                _patience = PATIENCE;
                Open(false);
                break;
            case ReconnectState.ConnectServer:
                // Sent before the greeting, the login would wait, and go out twice if the link breaks meanwhile.
                if (NetworkManagerCSS.IsGreeted) ChangeState(ReconnectState.Login);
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
        if (!packet.Succeeded())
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
        if (!IsOnTheWayTo(ReconnectState.CharacterList)) return;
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
        if (!IsOnTheWayTo(ReconnectState.CharacterSelect)) return;
        if (packet.GetUInt8() > 0) ChangeState(ReconnectState.CharacterSelect);
        else GiveUp();
    }

    void HandleCharacterSelect(InPacket packet)
    {
        if (_state == ReconnectState.Cancel) return;
        if (!packet.Succeeded())
        {
            if (_state != ReconnectState.None) GiveUp();
            return;
        }
        // This also comes to a player in the world who has asked twice on a slow line. The server has then placed the character anew.
        var entry = WorldEntry.Read(packet);
        LiveSettingFlag.SendFlags();
        OnEnter.Invoke(entry);
        ChangeState(ReconnectState.None);
    }
}
