namespace Talveria.Client.Network;

/// <summary>
/// The link to the connect server. It opens by itself when there is something to send, and tries one address after the
/// other until a server greets; packets wait for that.
/// </summary>
public static partial class NetworkManagerCSS
{
    const double TIMEOUT = 10;
    const ushort STANDARD_PORT = 44407;

    /// <summary>How long a server may think about a login or the list of bundles: on a busy day everybody asks for them at once.</summary>
    public const double LONG_PATIENCE = 30;

    /// <summary>How long a server that hung up, or never said hello, is left alone, in real seconds.</summary>
    const double PAUSE = 0.5;

    static readonly PacketLink s_link = new(ReceivePacket);
    static readonly PacketListeners s_listeners = new("connect server");
    static readonly List<OutPacket> s_sendQueue = [];
    static readonly List<Expectation> s_expectations = [];
    static UserDataConnect? s_userDataConnect;
    static string s_userDataConnectJson = "";
    static int s_ipPoolIndex;

    /// <summary>When an attempt to connect counts as failed, by the game's clock, as in the game link.</summary>
    static double s_connectTimeout;

    // When each of these is due, in real time
    static double s_handshakeTimeout, s_nextAttempt, s_pauseEnd;

    /// <summary>Since when, in real time, somebody has waited and the server has said nothing.</summary>
    static double s_silentSince;

    static NetworkManagerCSS()
    {
        s_link.OnConnected.Bind(HandleConnected);
        s_link.OnEnded.Bind(HandleEnded);
        Game.OnPackets.Bind(Update);
        Game.OnQuit.Bind(CloseConnection);
        Game.OnRestart(Reset);
        Reset();
    }

    public static Signal OnConnect { get; } = new();

    /// <summary>The server has greeted us, and what waited has been sent.</summary>
    public static Signal OnConnectHandShake { get; } = new();
    public static Signal OnDisconnect { get; } = new();

    public static bool IsConnected => s_link.IsConnected;

    /// <summary>Whether the server has said hello, so that a packet goes out at once.</summary>
    public static bool IsGreeted { get; private set; }

    /// <summary>The server that is tried, or was tried last; empty before the first attempt.</summary>
    public static string Address { get; private set; } = "";

    /// <summary>Until this is set, the link stays closed.</summary>
    public static bool IsReadyForConnection { get; set; }

    /// <summary>The game still waits for the list of its bundles. The server hears this with every greeting.</summary>
    public static bool IsUpdate { get; set; }

    /// <inheritdoc cref="PacketReceiver.Listen"/>
    public static IDisposable Listen(ushort id, Action<InPacket> action) => s_listeners.Listen(id, action);

    /// <summary>
    /// Says when somebody waits for an answer, until the returned thing is disposed. This link has no ping, so only silence during
    /// such a wait shows that the server is dead: after <paramref name="patience"/> seconds the link closes. Of several who wait, the
    /// most patient one counts.
    /// </summary>
    public static IDisposable ExpectWhile(Func<bool> isWaiting, double patience = TIMEOUT)
    {
        s_expectations.Add(new(isWaiting, patience));
        return s_expectations[^1];
    }

    /// <summary>Takes the launcher's answer, which names the servers.</summary>
    public static void ReceivedData(string json)
    {
        s_userDataConnectJson = json;
        s_userDataConnect = UserDataConnect.Parse(json);
    }

    /// <summary>Begins to connect to the next address, unless a connection or an attempt exists.</summary>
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
        IsGreeted = false;
        s_link.Close();
    }

    /// <summary>Sends a packet. Before the greeting it waits, and takes the place of an earlier one with its code: what the player asked last counts.</summary>
    public static void SendPacket(OutPacket packet)
    {
        if (IsGreeted)
        {
            s_link.Send(packet);
            return;
        }
        s_sendQueue.RemoveAll(waiting => waiting.Code == packet.Code);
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
        if (s_link.IsIdle)
        {
            IsGreeted = false;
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

    /// <summary>Closes the link to a server that has been silent for longer than anybody who waits has patience.</summary>
    static void CheckSilence()
    {
        if (!IsGreeted || !s_expectations.Exists(static expectation => expectation.IsWaiting()))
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
            s_listeners.Tell(packet);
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
        IsGreeted = IsReadyForConnection = false;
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
