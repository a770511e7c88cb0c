namespace Talveria.Client.Startup;

/// <summary>The channel list, and the ids of the last visited channel, or <see cref="NONE"/> if the list lacks it.</summary>
public sealed record ChannelList(
    OrderedDictionary<uint, ChannelZoneData> Zones, bool OpenAtOnce, uint ZoneId, uint GroupId, uint ChannelId, uint MirrorId)
{
    public const uint NONE = uint.MaxValue;
}

/// <summary>Chooses a channel and logs in to its game server.</summary>
partial class LoginHandler
{
    static readonly Caption s_noAnswer = T(1214, "The game server does not answer. Please try again later.");
    static readonly Caption s_loginRefused = T(38, "The game server did not accept your login. Please log in again.");

    static readonly ResultTexts s_loginResults = new()
    {
        { 1, T(36, "This account is already in the game. Please try again in a moment.") },
        { 2, T(37, "Your login has run out. Please log in again.") },
        { 3, s_loginRefused },
        { 4, s_loginRefused },
        { 5, T(2816, "The server is full. Please try again in a few minutes.") },
    };

    /// <summary>Whether the client is connecting or logging in to a game server.</summary>
    bool _isConnecting;

    static StoredChannelData Stored => LoginData.StoredChannelData;

    /// <summary>Whether the player is offered the channel of the last visit.</summary>
    public bool IsStoredChannelShown { get; private set; }

    /// <summary>The name of the channel of the last visit, with its group and zone.</summary>
    public string StoredChannelText { get; private set; } = "";

    void SetUpChannelChoice()
    {
        OnCSS(PacketCodeCSS.CHANNEL_LIST, HandleChannelList);
        On(PacketCode.LOGIN, HandleLogin);
        Listen(PacketReceiver.OnConnectResult, result =>
        {
            if (result == GameServerHandshake.HELLO) Channels.DisplayWaitWindow.Invoke(T(27, "Signing in"));
            else if (result is GameServerHandshake.REFUSED or GameServerHandshake.SENT_AWAY)
                GoBackWithError(T(35, "The game server did not accept the connection. Please log in again."));
        });
        Listen(NetworkManager.OnConnectRequest, () => SetState(State.CONNECT_TO_SERVER));
        Listen(NetworkManager.ConnectTimeOutRetryEvent,
            static () => Channels.DisplayWaitWindow.Invoke(T(33, "The game server is slow to answer. Trying again")));
        Listen(NetworkManager.OnDisconnect, HandleDisconnect);
        Listen(NetworkManager.OnConnectTimeOut, () => GoBackWithError(s_noAnswer));
        Listen(NetworkManager.AuthorizationTimeoutEvent,
            () => GoBackWithError(T(1136, "The game server did not confirm your login in time. Please try again.")));
        Listen(Channels.CloseChannelWindow, () =>
        {
            // LoginScreen also closes the window when another state begins. That state must stay.
            if (CurrentState is not (State.SELECT_SERVER or State.CONNECT_TO_SERVER)) return;
            if (_isConnecting) NetworkManager.CloseConnection();
            SetState(Stored.Data is null ? State.LOGIN : State.PLAY_NOW);
        });
        Listen(Channels.ClickCancelWait, HandleCancelWait);

        Stored.Read();
        LoginData.ChannelId = LoginData.SelectedZoneId = LoginData.SelectedChannelId = 0;
    }

    // The window of the last visited channel

    public void ChangeChannel() => ShowChannels(offersSubscription: false);

    void ShowChannels(bool offersSubscription)
    {
        SetState(State.SELECT_SERVER);
        Channels.DisplayChannelWindow.Invoke(offersSubscription);
    }

    public void PlayStoredChannel()
    {
        if (Stored.Data is not { } data) return;
        if (Stored.Subscription && !LoginData.Subscription.IsActive())
        {
            ShowChannels(offersSubscription: true);
            return;
        }
        if (Stored.IsFull)
        {
            PopUp.ShowError(Phrase.ChannelFull);
            return;
        }
        LoginData.ChannelId = data.id;
        LoginData.ChannelMirrorId = data.mirror_id;
        NetworkManager.Connect(Stored.Ip, Stored.Port);
    }

    void GetChannelList()
    {
        Wait(Awaited.ChannelList, T(32, "Loading the channels"), State.LOAD_SERVERS);
        OutPacket.Create(PacketCodeCSS.CHANNEL_LIST).AddString(LoginData.ServerSelectTenant).SendCSS();
    }

    void HandleChannelList(InPacket packet)
    {
        if (_awaited != Awaited.ChannelList) return;
        var zones = ChannelZoneData.ReadAll(packet);
        if (zones.Count == 0)
        {
            FailToLogin(T(46, "There is no open channel right now. Please try again later."));
            return;
        }
        var (zone, group, channel, mirror) = FindStoredChannel(zones);
        // The missing channel stays stored on disk, because it may be back at the next start.
        if (mirror is null) Stored.Data = null;
        else
        {
            var name = $"{group!.Name} - {channel!.Name}";
            StoredChannelText = channel.WithFullMark(zones.Count > 1 ? $"{zone!.Name} - {name}" : name);
        }

        SetState(mirror is null ? State.SELECT_SERVER : State.PLAY_NOW);
        Channels.ChannelListLoaded.Invoke(new(zones, OpenAtOnce: mirror is null,
            zone?.Id ?? ChannelList.NONE, group?.Id ?? ChannelList.NONE, channel?.Id ?? ChannelList.NONE, mirror?.Id ?? ChannelList.NONE));
    }

    /// <summary>Finds the channel of the last visit in a list, and copies its address and state to <see cref="Stored"/>.</summary>
    static (ChannelZoneData?, ChannelGroupData?, ChannelData?, ChannelMirrorData?) FindStoredChannel(OrderedDictionary<uint, ChannelZoneData> zones)
    {
        if (Stored.Data is not { } data || !zones.TryGetValue(data.zone_id, out var zone)) return default;
        foreach (var group in zone.Groups.Values)
        {
            if (!group.Channels.TryGetValue(data.id, out var channel)) continue;
            if (!channel.ConnectionData.TryGetValue(data.mirror_id, out var mirror)) continue;
            Stored.Subscription = group.Subscription;
            Stored.IsFull = channel.IsFull;
            Stored.Ip = mirror.Ip;
            Stored.Port = mirror.Port;
            return (zone, group, channel, mirror);
        }
        return default;
    }

    /// <summary>Shows an error if the connection ended before the login was answered, unless a new connection is already being opened.</summary>
    void HandleDisconnect()
    {
        if (_isConnecting && NetworkManager.IsIdle) GoBackWithError(s_noAnswer);
    }

    void HandleCancelWait()
    {
        NetworkManagerCSS.CleanQueue();
        // Otherwise a late answer would be mistaken for the answer to the next request.
        if (_awaited != Awaited.None) NetworkManagerCSS.CloseConnection();
        NetworkManager.CloseConnection();
        GoBack();
    }

    void HandleLogin(InPacket packet)
    {
        NetworkManager.AbortAuthThread();
        _isConnecting = false;
        if (s_loginResults.CheckResult(packet))
        {
            Channels.DisplayWaitWindow.Invoke(T(28, "Loading your characters"));
            SceneLoader.LoadScene(SceneID.CharacterSelect);
            return;
        }
        NetworkManager.CloseConnection();
        GoBack();
    }

    /// <summary>Stops waiting, and shows the login form or the channels again.</summary>
    void GoBack()
    {
        if (CurrentState is State.WAITING or State.LOAD_SERVERS) SetState(State.LOGIN);
        else if (CurrentState == State.CONNECT_TO_SERVER) SetState(IsStoredChannelShown ? State.PLAY_NOW : State.SELECT_SERVER);
    }
}
