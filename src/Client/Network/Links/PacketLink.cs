using System.Collections.Concurrent;

namespace Talveria.Client.Network;

/// <summary>
/// Connects to one server, with one connection at a time. Packets from earlier connections are dropped. Packets and signals are
/// handled on the main thread, in the order in which they arrived.
/// </summary>
public sealed class PacketLink(Action<InPacket> receive)
{
    /// <summary>How many heavy packets are handled per second. Each frame gets its share.</summary>
    const double HEAVY_PER_SECOND = 480;

    /// <summary>In seconds. Shorter frames may handle as many heavy packets as one of this length.</summary>
    const double SHORTEST_FRAME = 1 / 60.0;

    readonly PacketEncode _encode = new();

    /// <summary>How many heavy packets this frame may still handle.</summary>
    double _heavyLeft;

    Connection? _connection;

    /// <summary>Connections ended by <see cref="Close"/> for which <see cref="OnEnded"/> is still due.</summary>
    int _unreportedEnds;

    /// <summary>Opens a wire. The practice realm and tests can replace TCP with memory.</summary>
    public static Func<string, ushort, IWireListener, IWire> Dial { get; set; } = TcpWire.Connect;

    public Signal OnConnected { get; } = new();

    /// <summary>Raised when an established connection has ended; after <see cref="Close"/>, in the next frame.</summary>
    public Signal OnEnded { get; } = new();

    /// <summary>Neither connected nor connecting.</summary>
    public bool IsIdle => _connection is null;
    public bool IsConnected => _connection is { IsConnected: true };

    /// <summary>Starts to connect, unless a connection or an attempt exists. An attempt has no timeout.</summary>
    public void Open(string host, ushort port)
    {
        if (!IsIdle) return;
        _connection = new Connection();
        _connection.Wire = Dial(host, port, _connection);
    }

    public void Close()
    {
        if (IsConnected) _unreportedEnds++;
        _connection?.Close();
        _connection = null;
    }

    public void Send(OutPacket packet)
    {
        if (IsConnected) _connection!.Wire.Send(_encode.Encode(packet));
    }

    /// <summary>Handles what has arrived so far. Later arrivals are left to the next frame.</summary>
    public void Pump()
    {
        for (; _unreportedEnds > 0; _unreportedEnds--) Raise(OnEnded);
        if (_connection is not { } connection) return;
        _heavyLeft = HEAVY_PER_SECOND * Math.Max(Game.Clock.RealDelta, SHORTEST_FRAME);
        for (var count = connection.Arrivals.Count; count > 0 && _heavyLeft > 0 && connection == _connection; count--)
        {
            connection.Arrivals.TryDequeue(out var arrival);
            switch (arrival.Event)
            {
                case Event.Connected:
                    _encode.Init();
                    connection.IsConnected = true;
                    Raise(OnConnected);
                    break;
                case Event.Packet:
                    receive(arrival.Packet!);
                    break;
                case Event.Ended:
                    connection.Close();
                    _connection = null;
                    Raise(OnEnded);
                    break;
            }
        }
    }

    /// <summary>Marks the current packet as slow to handle. After too many of these, the remaining packets are left to the next frame.</summary>
    public void NoteHeavyPacket() => _heavyLeft--;

    /// <summary>Closes the connection without raising <see cref="OnEnded"/>.</summary>
    public void Reset()
    {
        Close();
        _unreportedEnds = 0;
    }

    static void Raise(Signal signal)
    {
        try { signal.Invoke(); }
        catch (Exception e) { Game.ErrorSink(e, "network"); }
    }

    enum Event : byte { Connected, Packet, Ended }

    readonly record struct Arrival(Event Event, InPacket? Packet = null);

    sealed class Connection : IWireListener
    {
        readonly TcpReceive _frames;
        volatile bool _isClosed;

        public Connection() => _frames = new((code, body) => Add(new(Event.Packet, new InPacket(code, body))));

        public ConcurrentQueue<Arrival> Arrivals { get; } = new();
        public IWire Wire { get; set; } = null!;
        public bool IsConnected { get; set; }

        public void Close()
        {
            _isClosed = true;
            Wire.Close();
        }

        void Add(Arrival arrival)
        {
            if (_isClosed) return;
            Arrivals.Enqueue(arrival);
            // The main thread may sleep until its next frame.
            Background.WakeMainThread();
        }

        void IWireListener.Connected() => Add(new(Event.Connected));
        void IWireListener.Ended() => Add(new(Event.Ended));

        void IWireListener.Received(ReadOnlySpan<byte> data)
        {
            if (_isClosed || _frames.WriteData(data)) return;
            // Nothing can be read after an invalid frame.
            Add(new(Event.Ended));
            _isClosed = true;
        }
    }
}
