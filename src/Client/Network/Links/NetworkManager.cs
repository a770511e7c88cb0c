namespace Talveria.Client.Network;

/// <summary>Why the latest connection to the game server was opened.</summary>
public enum ConnectionType { None, ConnectChannel, ChangeChannel, ReconnectChannel }

/// <summary>The connection to the game server, with timeouts for connecting and the login, and regular pings.</summary>
public static class NetworkManager
{
    const double TIMEOUT = 10;
    const double PING_INTERVAL = 10;
    const int MAX_ATTEMPTS = 3;

    /// <summary>Seconds without a packet until the connection counts as lost, even if the socket is open. Checked before each ping, which the server answers.</summary>
    const double MAX_SILENCE = 35;

    static readonly PacketLink s_link = new(Receive);
    static string s_ipAddress = "";
    static ushort s_port = ushort.MaxValue;
    static int s_timeouts;

    // Deadlines in game time, so that they do not pass while the game is paused
    static double s_connectTimeout, s_authTimeout, s_nextPing;

    /// <summary>When the last packet arrived.</summary>
    static double s_lastReceived;

    static NetworkManager()
    {
        s_link.OnConnected.AddPermanentListener(HandleConnected);
        s_link.OnEnded.AddPermanentListener(HandleEnded);
        Game.OnPackets.AddPermanentListener(Update);
        Game.OnQuit.AddPermanentListener(CloseConnection);
        SceneLoader.OnLoadScene.AddPermanentListener(HandleLoadScene);
        Game.OnRestart(Reset);
        Reset();
    }

    /// <summary>Raised when the player has chosen a channel.</summary>
    public static Signal OnConnectRequest { get; } = new();

    public static Signal OnBeginConnect { get; } = new();

    /// <summary>Raised when the server has accepted the connection and the login has been sent.</summary>
    public static Signal OnConnect { get; } = new();

    /// <summary>Raised when an attempt has timed out and the next one starts.</summary>
    public static Signal ConnectTimeOutRetryEvent { get; } = new();

    /// <summary>Raised when the last attempt has timed out.</summary>
    public static Signal OnConnectTimeOut { get; } = new();

    /// <summary>Raised when an established connection has ended, also after <see cref="CloseConnection"/>.</summary>
    public static Signal OnDisconnect { get; } = new();

    /// <summary>Raised when the login has timed out.</summary>
    public static Signal AuthorizationTimeoutEvent { get; } = new();

    /// <summary>Raised when the server moves the player to another server. The world reloads then.</summary>
    public static Signal OnBeginMove { get; } = new();

    public static bool IsConnected => s_link.IsConnected;

    /// <inheritdoc cref="PacketLink.IsIdle"/>
    public static bool IsIdle => s_link.IsIdle;

    public static ConnectionType CurrentConnectionType { get; internal set; }

    /// <summary>Proves to the new server that the previous one has sent the player there.</summary>
    public static string ChannelChangeToken { get; internal set; } = "";

    /// <summary>The id of the player's character in the world. Each connection sets a new one before <see cref="OnConnect"/>.</summary>
    public static uint UnitIndex { get; internal set; }

    /// <summary>Connects to the channel that the player has chosen.</summary>
    public static void Connect(string host, ushort port)
    {
        var isSameServer = !IsIdle && host == s_ipAddress && port == s_port;
        // The answer to the login disables its timeout.
        var isLoggedIn = IsConnected && double.IsPositiveInfinity(s_authTimeout);
        // Further clicks on the login screen must not restart the login.
        if (SceneLoader.IsLogin && (isSameServer || isLoggedIn)) return;
        OnConnectRequest.Invoke();
        ChannelChangeToken = "";
        Move(ConnectionType.ConnectChannel, host, port);
    }

    /// <summary>Moves to another server, as requested by the current one.</summary>
    public static void ChangeChannel(string host, ushort port, string token)
    {
        OnBeginMove.Invoke();
        ChannelChangeToken = token;
        Move(ConnectionType.ChangeChannel, host, port);
    }

    /// <summary>Connects to the last server again, unless a connection or an attempt exists.</summary>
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

    /// <summary>Sends a packet, or drops it if there is no connection.</summary>
    public static void SendPacket(OutPacket packet) => s_link.Send(packet);

    /// <inheritdoc cref="PacketLink.NoteHeavyPacket"/>
    public static void NoteHeavyPacket() => s_link.NoteHeavyPacket();

    /// <summary>Disables the timeout of the login, once the server has answered.</summary>
    public static void AbortAuthThread() => s_authTimeout = double.PositiveInfinity;

    /// <summary>When the last ping was sent. The ping contains this time only as a float, which becomes imprecise after days.</summary>
    public static double PingedAt { get; private set; }

    internal static void BeginPing() => s_nextPing = Game.Clock.Now;

    static void Move(ConnectionType type, string host, ushort port)
    {
        CurrentConnectionType = type;
        CloseConnection();
        // An empty host means the current one.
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
        // The next attempt may have started already, and needs its timers.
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
        if (now - s_lastReceived > MAX_SILENCE) CloseConnection();
        else SendPing();
    }

    static void Receive(InPacket packet)
    {
        s_lastReceived = Game.Clock.Now;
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
        // The previous connection was closed for the move, so the player must log in again.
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
        s_lastReceived = 0;
        PingedAt = 0;
        CurrentConnectionType = ConnectionType.None;
        ChannelChangeToken = "";
        UnitIndex = uint.MaxValue;
    }
}
