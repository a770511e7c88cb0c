namespace Talveria.Client.Network;

/// <summary>
/// The connection to the connect server. It opens automatically when a packet is sent, and tries all addresses in turn until
/// a server greets the client. Packets are queued until then.
/// </summary>
public static partial class NetworkManagerCSS
{
    const double TIMEOUT = 10;
    const ushort STANDARD_PORT = 44407;

    /// <summary>Timeout in seconds for a login and for the list of bundles, which take longer on a busy server.</summary>
    public const double LONG_TIMEOUT = 30;

    /// <summary>Real seconds until the next attempt, after the server has disconnected or has not greeted the client.</summary>
    const double PAUSE = 0.5;

    static readonly PacketLink s_link = new(ReceivePacket);
    static readonly PacketListeners s_listeners = new("connect server");
    static readonly List<OutPacket> s_sendQueue = [];

    /// <summary>Not reset, because static classes add theirs only once.</summary>
    static readonly List<Expectation> s_expectations = [];

    static UserDataConnect? s_userDataConnect;
    static string s_userDataConnectJson = "";
    static int s_ipPoolIndex;

    /// <summary>When the current attempt to connect times out, in game time as in <see cref="NetworkManager"/>.</summary>
    static double s_connectTimeout;

    // Deadlines in real time
    static double s_handshakeTimeout, s_nextAttempt, s_pauseEnd;

    /// <summary>The real time since which an answer has been awaited and no packet has arrived.</summary>
    static double s_silentSince;

    static NetworkManagerCSS()
    {
        s_link.OnConnected.AddPermanentListener(HandleConnected);
        s_link.OnEnded.AddPermanentListener(HandleEnded);
        Game.OnPackets.AddPermanentListener(Update);
        Game.OnQuit.AddPermanentListener(CloseConnection);
        Game.OnRestart(Reset);
        Reset();
    }

    public static Signal OnConnect { get; } = new();

    /// <summary>Raised after the handshake, when the queued packets have been sent.</summary>
    public static Signal OnConnectHandShake { get; } = new();
    public static Signal OnDisconnect { get; } = new();

    public static bool IsConnected => s_link.IsConnected;

    /// <summary>Whether the server has greeted the client. Packets are no longer queued then.</summary>
    public static bool IsHandshakeDone { get; private set; }

    /// <summary>The server of the latest attempt; empty before the first.</summary>
    public static string Address { get; private set; } = "";

    /// <summary>The connection stays closed until this is set.</summary>
    public static bool IsReadyForConnection { get; set; }

    /// <summary>Whether the client still needs the list of bundles. Sent in each handshake.</summary>
    public static bool IsUpdate { get; set; }

    /// <inheritdoc cref="PacketReceiver.Listen"/>
    public static IDisposable Listen(ushort id, Action<InPacket> action) => s_listeners.Listen(id, action);

    /// <summary>
    /// Closes the connection if nothing arrives for <paramref name="timeout"/> seconds while <paramref name="isWaiting"/> returns true.
    /// There is no ping that would detect a dead server. If several callers wait, the longest patience counts. Dispose the result to
    /// end this.
    /// </summary>
    public static IDisposable CloseIfSilentWhile(Func<bool> isWaiting, double timeout = TIMEOUT)
    {
        s_expectations.Add(new(isWaiting, timeout));
        return s_expectations[^1];
    }

    /// <summary>Reads the server addresses from the launcher's answer.</summary>
    public static void ReceivedData(string json)
    {
        s_userDataConnectJson = json;
        s_userDataConnect = UserDataConnect.Parse(json);
    }

    /// <summary>Starts to connect to the next address, unless a connection or an attempt exists.</summary>
    public static void StartConnection()
    {
        if (!IsReadyForConnection || !s_link.IsIdle) return;
        if (Game.Clock.RealNow < s_pauseEnd)
        {
            s_nextAttempt = s_pauseEnd;
            return;
        }
        s_nextAttempt = double.PositiveInfinity;
        s_connectTimeout = Game.Clock.Now + TIMEOUT;
        var (host, port) = NextAddress();
        Address = $"{host}:{port}";
        s_link.Open(host, port);
    }

    public static void CloseConnection()
    {
        s_nextAttempt = double.PositiveInfinity;
        StopTimers();
        IsHandshakeDone = false;
        s_link.Close();
    }

    /// <summary>
    /// Sends a packet, or queues it until the greeting. Only the player's latest request counts, so it replaces a queued packet with the
    /// same code.
    /// </summary>
    public static void SendPacket(OutPacket packet)
    {
        if (IsHandshakeDone)
        {
            s_link.Send(packet);
            return;
        }
        s_sendQueue.RemoveAll(queued => queued.Code == packet.Code);
        s_sendQueue.Add(packet);
        StartConnection();
    }

    public static void CleanQueue() => s_sendQueue.Clear();

    static (string Host, ushort Port) NextAddress()
    {
        var tenant = SceneLoader.TenantDatabase;
        if (tenant.ConnectServerForced || s_userDataConnect is not { connect_ip: not "" } data)
            return (tenant.ConnectServerIp, tenant.ConnectServerPort);
        s_ipPoolIndex = (s_ipPoolIndex + 1) % (data.servers.Length + 1);
        var host = s_ipPoolIndex == 0 ? data.connect_ip : data.servers[s_ipPoolIndex - 1];
        return (host, data.connect_port == 0 ? STANDARD_PORT : data.connect_port);
    }

    static void HandleConnected()
    {
        s_connectTimeout = double.PositiveInfinity;
        s_handshakeTimeout = Game.Clock.RealNow + TIMEOUT;
        OnConnect.Invoke();
    }

    static void HandleEnded()
    {
        // The next attempt may have started already.
        if (s_link.IsIdle)
        {
            IsHandshakeDone = false;
            StopTimers();
            s_pauseEnd = Game.Clock.RealNow + PAUSE;
        }
        Request.LinkEnded(connectServer: true);
        OnDisconnect.Invoke();
    }

    static void Update()
    {
        s_link.Pump();
        if (Game.Clock.Now >= s_connectTimeout)
        {
            CloseConnection();
            StartConnection();
        }
        if (Game.Clock.RealNow >= s_handshakeTimeout)
        {
            CloseConnection();
            s_pauseEnd = s_nextAttempt = Game.Clock.RealNow + PAUSE;
        }
        CheckSilence();
        if (s_sendQueue.Count > 0 || Game.Clock.RealNow >= s_nextAttempt) StartConnection();
    }

    /// <summary>Closes the connection once the server has been silent for longer than every waiting caller allows.</summary>
    static void CheckSilence()
    {
        if (!IsHandshakeDone || !s_expectations.Exists(static expectation => expectation.IsWaiting()))
        {
            s_silentSince = Game.Clock.RealNow;
            return;
        }
        var hasPatience = s_expectations.Exists(static expectation =>
            expectation.IsWaiting() && Game.Clock.RealNow < s_silentSince + expectation.Patience);
        if (!hasPatience) CloseConnection();
    }

    /// <inheritdoc cref="PacketReceiver.ReceivePacket"/>
    public static void ReceivePacket(InPacket packet)
    {
        s_silentSince = Game.Clock.RealNow;
        try
        {
            if (packet.Code == PacketCodeCSS.CONNECT_SUCCESS) HandleConnectSuccess();
            Request.Answered(connectServer: true, packet.Code);
            s_listeners.Raise(packet);
        }
        catch (Exception e)
        {
            Logger.LogException(e, sendPacket: true, $"connect server packet {packet.Code}");
        }
    }

    static void StopTimers() => s_connectTimeout = s_handshakeTimeout = double.PositiveInfinity;

    static void Reset()
    {
        s_nextAttempt = double.PositiveInfinity;
        StopTimers();
        s_link.Reset();
        s_sendQueue.Clear();
        s_userDataConnect = null;
        s_userDataConnectJson = "";
        s_ipPoolIndex = -1;
        s_pauseEnd = 0;
        s_silentSince = 0;
        IsHandshakeDone = IsReadyForConnection = false;
        IsUpdate = true;
        Address = "";
    }

    sealed class Expectation(Func<bool> isWaiting, double patience) : IDisposable
    {
        public double Patience => patience;
        public bool IsWaiting() => isWaiting();
        public void Dispose() => s_expectations.Remove(this);
    }
}
