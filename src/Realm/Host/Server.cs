using System.Net;
using System.Net.Sockets;

namespace Talveria.Realm;

/// <summary>How the bytes that a server sends arrive: each frame whole, byte by byte, or all frames of a step in one piece.</summary>
public enum Cut { Frames, Bytes, Steps }

/// <summary>A door of the realm, with the faults that tests can give it.</summary>
public sealed class Server(PracticeRealm realm, int port, bool isGame) : IDisposable
{
    /// <summary>The realm listens on this machine only.</summary>
    public const string HOST = "127.0.0.1";

    public const int CONNECT_PORT = 44407;
    public const int GAME_PORT = 44410;

    /// <summary>The first word of a game server. The game replies with its account, and <see cref="NetworkAnswers"/> takes it in or not.</summary>
    const byte HELLO = 0;

    readonly List<Session> _sessions = [];
    TcpListener? _listener;

    public PracticeRealm Realm { get; } = realm;
    public bool IsGame { get; } = isGame;
    public ushort Port { get; private set; } = (ushort)port;

    /// <summary>Those who are connected. Only the realm's own thread may look.</summary>
    public IReadOnlyList<Session> Sessions => _sessions;

    /// <summary>Hears of every packet in the moment of its arrival, before the realm deals with it.</summary>
    public Action<ushort, byte[]>? OnReceived { get; set; }

    /// <summary>Hears of every packet that the server is about to send.</summary>
    public Action<OutPacket>? OnSend { get; set; }

    // Faults

    /// <summary>Nobody answers at the address.</summary>
    public bool IsDown { get; set; }

    /// <summary>Takes connections and never says a word.</summary>
    public bool IsSilent { get; set; }

    /// <summary>Hangs up when a packet of this code arrives.</summary>
    public ushort? HangsUpAt { get; set; }
    public Cut Cut { get; set; }

    /// <summary>Hangs up on everybody.</summary>
    public void HangUp() => _sessions.ToList().ForEach(static session => session.Close());

    internal void Listen()
    {
        _listener = Open(Port);
        var usual = Port;
        Port = (ushort)((IPEndPoint)_listener.LocalEndpoint).Port;
        if (!IsGame && Port != usual) Log.Write($"Another realm has port {usual}; a second player joins this one with --connect {HOST}:{Port}");
        _ = AcceptAll(_listener, socket =>
        {
            if (IsDown) socket.Dispose();
            else Accept(session =>
            {
                var wire = new TcpWire(session);
                wire.Start(socket);
                return wire;
            });
        });
    }

    internal void Accept(Func<Session, IWire> join)
    {
        var session = new Session(this);
        session.Wire = join(session);
        Realm.Post(() =>
        {
            if (session.HasEnded) return;
            _sessions.Add(session);
            if (IsGame) session.Send(PacketCode.CONNECT_SUCCESS, HELLO);
            else session.Send(PacketCodeCSS.CONNECT_SUCCESS);
        });
    }

    internal void Leave(Session session)
    {
        session.HasEnded = true;
        if (_sessions.Remove(session) && IsGame) Realm.Leave(session);
    }

    internal void Flush()
    {
        foreach (var session in _sessions) session.Flush();
    }

    public void Dispose() => _listener?.Dispose();

    /// <summary>
    /// Listens on the loopback address, on the usual port or else on the next free one, so that a game which comes back a little
    /// later finds the realm there again.
    /// </summary>
    internal static TcpListener Open(ushort port)
    {
        // The next ports belong to the other servers of the same realm.
        const int ASIDE = 10, TRIES = 20;

        for (var tries = 0; ; tries++)
        {
            var listener = new TcpListener(IPAddress.Loopback, tries < TRIES ? port + tries * ASIDE : 0);
            try
            {
                listener.Start();
                return listener;
            }
            catch (SocketException) when (tries < TRIES) { }
        }
    }

    internal static async Task AcceptAll(TcpListener listener, Action<Socket> accept)
    {
        try
        {
            while (true) accept(await listener.AcceptSocketAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException) { }
    }
}
