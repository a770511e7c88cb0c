using System.Net;
using System.Net.Sockets;

namespace Talveria.Realm;

/// <summary>How a server splits its data: one frame at a time, byte by byte, or all frames of a step at once.</summary>
public enum StreamSplit { Frames, Bytes, Steps }

/// <summary>A server of the realm, with faults that tests can switch on.</summary>
public sealed class Server(PracticeRealm realm, int port, bool isGame) : IDisposable
{
    /// <summary>The realm listens on this machine only.</summary>
    public const string HOST = "127.0.0.1";

    public const int CONNECT_PORT = 44407;
    public const int GAME_PORT = 44410;

    /// <summary>A game server's greeting. The client replies with its account, which <see cref="NetworkAnswers"/> checks.</summary>
    const byte HELLO = 0;

    /// <summary>Milliseconds to wait after a failed connection, so that lasting trouble does not keep the processor busy.</summary>
    const int ACCEPT_PAUSE = 10;

    readonly List<Session> _sessions = [];
    TcpListener? _listener;

    public PracticeRealm Realm { get; } = realm;
    public bool IsGame { get; } = isGame;
    public ushort Port { get; private set; } = (ushort)port;

    /// <summary>The current connections. Only for the realm's thread.</summary>
    public IReadOnlyList<Session> Sessions => _sessions;

    /// <summary>Called when a packet arrives, before the realm handles it.</summary>
    public Action<ushort, byte[]>? OnReceived { get; set; }

    /// <summary>Called before a packet is sent.</summary>
    public Action<OutPacket>? OnSend { get; set; }

    // Faults

    /// <summary>The server cannot be reached.</summary>
    public bool IsDown { get; set; }

    /// <summary>The server accepts connections, but sends nothing.</summary>
    public bool IsSilent { get; set; }

    /// <summary>The code of a packet that makes the server close the connection.</summary>
    public ushort? DisconnectsAt { get; set; }
    public StreamSplit StreamSplit { get; set; }

    public void DisconnectAll() => _sessions.ToList().ForEach(static session => session.Close());

    internal void Listen()
    {
        _listener = Open(Port);
        var usual = Port;
        Port = (ushort)((IPEndPoint)_listener.LocalEndpoint).Port;
        if (!IsGame && Port != usual) Log.Write($"Port {usual} is in use. Other games can join this realm with --connect {HOST}:{Port}");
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
    /// Listens on the loopback address, on the given port or the next free one. A random port is the last resort, because other
    /// clients could not find a restarted realm there.
    /// </summary>
    internal static TcpListener Open(ushort port)
    {
        // The ports in between belong to the other servers of the realm.
        const int INTERVAL = 10, TRIES = 20;

        for (var tries = 0; ; tries++)
        {
            var listener = new TcpListener(IPAddress.Loopback, tries < TRIES ? port + tries * INTERVAL : 0);
            try
            {
                listener.Start();
                return listener;
            }
            catch (SocketException) when (tries < TRIES) { }
        }
    }

    /// <summary>Accepts connections until the listener is closed.</summary>
    internal static async Task AcceptAll(TcpListener listener, Action<Socket> accept)
    {
        while (true)
        {
            try { accept(await listener.AcceptSocketAsync()); }
            // Windows throws this if the client has already closed its connection. Others can still connect.
            catch (SocketException) { await Task.Delay(ACCEPT_PAUSE); }
            // The listener was closed.
            catch (InvalidOperationException) { return; }
        }
    }
}
