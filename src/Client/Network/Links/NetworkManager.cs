namespace Talveria.Client.Network;

/// <summary>Why the game link was opened last.</summary>
public enum ConnectionType { None, ConnectChannel, ChangeChannel, ReconnectChannel }

/// <summary>The link to the game server. It opens on request, gives up when connecting or the login takes too long, and keeps itself alive.</summary>
public static class NetworkManager
{
    const double TIMEOUT = 10;
    const double PING_INTERVAL = 10;
    const int MAX_ATTEMPTS = 3;

    /// <summary>The server answers every ping; after so many seconds without a word it is gone, whatever the socket believes.</summary>
    const double MAX_SILENCE = 35;

    static readonly PacketLink s_link = new(Receive);
    static string s_ipAddress = "";
    static ushort s_port = ushort.MaxValue;
    static int s_timeouts;

    // When each of these is due. They count by the game's clock: while the game stands still, it gives up no link.
    static double s_connectTimeout, s_authTimeout, s_nextPing;

    static double s_lastHeard;

    static NetworkManager()
    {
        s_link.OnConnected.Bind(HandleConnected);
        s_link.OnEnded.Bind(HandleEnded);
        Game.OnPackets.Bind(Update);
        Game.OnQuit.Bind(CloseConnection);
        SceneLoader.OnLoadScene.Bind(HandleLoadScene);
        Game.OnRestart(Reset);
        Reset();
    }

    /// <summary>The player wants to go to a channel.</summary>
    public static Signal OnConnectRequest { get; } = new();

    public static Signal OnBeginConnect { get; } = new();

    /// <summary>The server has accepted us.</summary>
    public static Signal OnConnect { get; } = new();

    /// <summary>An attempt was in vain and the next begins.</summary>
    public static Signal ConnectTimeOutRetryEvent { get; } = new();

    /// <summary>The last attempt was in vain.</summary>
    public static Signal OnConnectTimeOut { get; } = new();

    /// <summary>An established connection has ended, also when we ended it.</summary>
    public static Signal OnDisconnect { get; } = new();

    /// <summary>The server did not answer the login in time.</summary>
    public static Signal AuthorizationTimeoutEvent { get; } = new();

    /// <summary>The server sends us over to another one; the world will load anew.</summary>
    public static Signal OnBeginMove { get; } = new();

    public static bool IsConnected => s_link.IsConnected;

    /// <inheritdoc cref="PacketLink.IsIdle"/>
    public static bool IsIdle => s_link.IsIdle;

    public static ConnectionType CurrentConnectionType { get; internal set; }

    /// <summary>Proves to the next server that the last one sent us over.</summary>
    public static string ChannelChangeToken { get; internal set; } = "";

    /// <summary>The number of our own unit in the world, new with every connection; known when <see cref="OnConnect"/> is raised.</summary>
    public static uint UnitIndex { get; internal set; }

    /// <summary>Goes to the channel that the player chose.</summary>
    public static void Connect(string host, ushort port)
    {
        var isOnTheWay = !IsIdle && host == s_ipAddress && port == s_port;
        // The answer to the login has ended its time limit.
        var isLetIn = IsConnected && double.IsPositiveInfinity(s_authTimeout);
        // A second click on the login screen changes nothing.
        if (SceneLoader.IsLogin && (isOnTheWay || isLetIn)) return;
        OnConnectRequest.Invoke();
        ChannelChangeToken = "";
        Move(ConnectionType.ConnectChannel, host, port);
    }

    /// <summary>Goes to where the server sends us.</summary>
    public static void ChangeChannel(string host, ushort port, string token)
    {
        OnBeginMove.Invoke();
        ChannelChangeToken = token;
        Move(ConnectionType.ChangeChannel, host, port);
    }

    /// <summary>Goes back to the server of the last connection, unless that still stands or is being tried.</summary>
    public static void Reconnect()
    {
        CurrentConnectionType = ConnectionType.ReconnectChannel;
        ChannelChangeToken = "";
        StartConnection(init: true);
    }

    public static void CloseConnection()
    {
        StopTimers();
        s_link.Close();
    }

    /// <summary>Sends a packet, or drops it while there is no connection.</summary>
    public static void SendPacket(OutPacket packet) => s_link.Send(packet);

    /// <inheritdoc cref="PacketLink.NoteHeavyPacket"/>
    public static void NoteHeavyPacket() => s_link.NoteHeavyPacket();

    /// <summary>The server has answered the login; its time limit ends.</summary>
    public static void AbortAuthThread() => s_authTimeout = double.PositiveInfinity;

    /// <summary>When the last ping left. The ping carries this time too, but less exactly once the game has run for days.</summary>
    public static double PingedAt { get; private set; }

    internal static void BeginPing() => s_nextPing = Game.Clock.Now;

    static void Move(ConnectionType type, string host, ushort port)
    {
        CurrentConnectionType = type;
        CloseConnection();
        // A server that names no host means the one where we are.
        if (host != "") s_ipAddress = host;
        s_port = port;
        StartConnection(init: true);
    }

    static void StartConnection(bool init)
    {
        if (!IsIdle) return;
        if (init) s_timeouts = 0;
        OnBeginConnect.Invoke();
        s_connectTimeout = Game.Clock.Now + TIMEOUT;
        s_link.Open(s_ipAddress, s_port);
    }

    static void HandleConnected()
    {
        StopTimers();
        s_authTimeout = Game.Clock.Now + TIMEOUT;
    }

    static void HandleEnded()
    {
        // The end of an old connection may be told while the next one is under way.
        if (IsIdle) StopTimers();
        Request.LinkEnded(connectServer: false);
        OnDisconnect.Invoke();
    }

    static void HandleLoadScene(SceneID scene)
    {
        if (scene is SceneID.ServerSelect or SceneID.Login) CloseConnection();
    }

    static void Update()
    {
        s_link.Pump();
        var now = Game.Clock.Now;
        if (now >= s_connectTimeout) HandleConnectTimeout();
        if (now >= s_authTimeout)
        {
            CloseConnection();
            AuthorizationTimeoutEvent.Invoke();
        }
        if (now < s_nextPing) return;
        if (now - s_lastHeard > MAX_SILENCE) CloseConnection();
        else SendPing();
    }

    static void Receive(InPacket packet)
    {
        s_lastHeard = Game.Clock.Now;
        PacketReceiver.ReceivePacket(packet);
    }

    static void HandleConnectTimeout()
    {
        CloseConnection();
        if (++s_timeouts < MAX_ATTEMPTS)
        {
            ConnectTimeOutRetryEvent.Invoke();
            StartConnection(init: false);
            return;
        }
        OnConnectTimeOut.Invoke();
        // The last server has let the player go, so there is no way back to it.
        if (SceneLoader.IsGameplay && CurrentConnectionType == ConnectionType.ChangeChannel) SceneLoader.LoadLogin();
    }

    static void SendPing()
    {
        PingedAt = Game.Clock.Now;
        s_nextPing = Game.Clock.Now + PING_INTERVAL;
        OutPacket.Create(PacketCode.PING).AddFloat((float)PingedAt).Send();
    }

    static void StopTimers() => s_connectTimeout = s_authTimeout = s_nextPing = double.PositiveInfinity;

    static void Reset()
    {
        StopTimers();
        s_link.Reset();
        s_ipAddress = "";
        s_port = ushort.MaxValue;
        s_timeouts = 0;
        s_lastHeard = 0;
        PingedAt = 0;
        CurrentConnectionType = ConnectionType.None;
        ChannelChangeToken = "";
        UnitIndex = uint.MaxValue;
    }
}
