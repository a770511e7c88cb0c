namespace Talveria.Client.Startup;

/// <summary>The channels of a list, and the remembered one among them; its ids are 4294967295 when it is not there.</summary>
public sealed record ChannelList(
    OrderedDictionary<uint, ChannelZoneData> Zones, bool OpenAtOnce, uint ZoneId, uint GroupId, uint ChannelId, uint MirrorId);

/// <summary>The choice of a channel, and the entry to the game server behind it.</summary>
partial class LoginHandler
{
    const uint NONE = uint.MaxValue;

    static readonly ResultTexts s_loginResults = new() { { 1, 36 }, { 2, 37 }, { 3, 38 }, { 4, 38 }, { 5, 2816 } };

    /// <summary>On the way to a game server that has not answered the login yet.</summary>
    bool _isConnecting;

    static StoredChannelData Stored => LoginData.StoredChannelData;

    /// <summary>The window that offers the channel of the last visit.</summary>
    public bool IsStoredChannelShown { get; private set; }
    public string StoredChannelText { get; private set; } = "";

    void CreateChannels()
    {
        OnCSS(PacketCodeCSS.CHANNEL_LIST, HandleChannelList);
        On(PacketCode.LOGIN, HandleLogin);
        Listen(PacketReceiver.OnConnectResult, result =>
        {
            if (result == 0) Channels.DisplayWaitWindow.Invoke(27);
            else if (result is 2 or 3) ShowError(35);
        });
        Listen(NetworkManager.OnConnectRequest, () => SetState(State.CONNECT_TO_SERVER));
        Listen(NetworkManager.ConnectTimeOutRetryEvent, static () => Channels.DisplayWaitWindow.Invoke(33));
        Listen(NetworkManager.OnDisconnect, HandleDisconnect);
        Listen(NetworkManager.OnConnectTimeOut, () => ShowError(1214));
        Listen(NetworkManager.AuthorizationTimeoutEvent, () => ShowError(1136));
        Listen(Channels.CloseChannelWindow, () =>
        {
            if (_isConnecting) NetworkManager.CloseConnection();
            SetState(Stored.Data is null ? State.LOGIN : State.PLAY_NOW);
        });
        Listen(Channels.ClickCancelWait, HandleCancelWait);

        Stored.Read();
        LoginData.ChannelId = LoginData.SelectedZoneId = LoginData.SelectedChannelId = 0;
    }

    // The window of the remembered channel

    public void ChangeChannel()
    {
        SetState(State.SELECT_SERVER);
        Channels.DisplayChannelWindow.Invoke(false);
    }

    public void PlayStoredChannel()
    {
        if (Stored.Data is not { } data) return;
        if (Stored.Subscription && !LoginData.Subscription.IsActive())
        {
            Channels.DisplayChannelWindow.Invoke(true);
            return;
        }
        if (Stored.IsFull)
        {
            ShowError(3150);
            return;
        }
        (LoginData.ChannelId, LoginData.ChannelMirrorId) = (data.id, data.mirror_id);
        NetworkManager.Connect(Stored.Ip, Stored.Port);
    }

    void GetChannelList()
    {
        Wait(Awaited.ChannelList, 32, State.LOAD_SERVERS);
        OutPacket.Create(PacketCodeCSS.CHANNEL_LIST).AddString(LoginData.ServerSelectTenant).SendCSS();
    }

    void HandleChannelList(InPacket packet)
    {
        if (_awaited != Awaited.ChannelList) return;
        var zones = ChannelZoneData.ReadAll(packet);
        if (zones.Count == 0)
        {
            FailToLogin(46);
            return;
        }
        var (zone, group, channel, mirror) = FindStoredChannel(zones);
        // The store keeps a channel that is missing today; it may be back tomorrow.
        if (mirror is null) Stored.Data = null;
        else StoredChannelText = Describe(zones.Count > 1 ? $"{zone!.Name} - " : "", group!, channel!);

        SetState(mirror is null ? State.SELECT_SERVER : State.PLAY_NOW);
        Channels.ChannelListLoaded.Invoke(new(zones, mirror is null, zone?.Id ?? NONE, group?.Id ?? NONE, channel?.Id ?? NONE, mirror?.Id ?? NONE));
    }

    static (ChannelZoneData?, ChannelGroupData?, ChannelData?, ChannelMirrorData?) FindStoredChannel(OrderedDictionary<uint, ChannelZoneData> zones)
    {
        (Stored.Ip, Stored.Port, Stored.Subscription, Stored.IsFull) = ("", ushort.MaxValue, false, false);
        if (Stored.Data is not { } data || !zones.TryGetValue(data.zone_id, out var zone)) return default;
        foreach (var group in zone.Groups.Values)
        {
            if (!group.Channels.TryGetValue(data.id, out var channel)) continue;
            (Stored.Subscription, Stored.IsFull) = (group.Subscription, channel.IsFull);
            if (!channel.ConnectionData.TryGetValue(data.mirror_id, out var mirror)) continue;
            (Stored.Ip, Stored.Port) = (mirror.Ip, mirror.Port);
            return (zone, group, channel, mirror);
        }
        return default;
    }

    static string Describe(string zone, ChannelGroupData group, ChannelData channel) =>
        $"{zone}{group.Name} - {channel.Name}{(channel.IsFull ? $" ({TextManager.GetText(3151)})" : "")}";

    /// <summary>The server hung up before it answered the login, and no time limit runs any more.</summary>
    void HandleDisconnect()
    {
        if (_isConnecting && NetworkManager.IsIdle) ShowError(1214);
    }

    void HandleCancelWait()
    {
        NetworkManagerCSS.CleanQueue();
        NetworkManager.CloseConnection();
        GoBack();
    }

    void HandleLogin(InPacket packet)
    {
        NetworkManager.AbortAuthThread();
        _isConnecting = false;
        if (s_loginResults.Show(packet) == 0)
        {
            Channels.DisplayWaitWindow.Invoke(28);
            SceneLoader.LoadScene(SceneID.CharacterSelect);
            return;
        }
        NetworkManager.CloseConnection();
        GoBack();
    }

    /// <summary>To where the player last had a choice.</summary>
    void GoBack()
    {
        if (CurrentState is State.WAITING or State.LOAD_SERVERS) SetState(State.LOGIN);
        else if (CurrentState == State.CONNECT_TO_SERVER) SetState(IsStoredChannelShown ? State.PLAY_NOW : State.SELECT_SERVER);
    }
}
