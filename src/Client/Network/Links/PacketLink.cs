using System.Collections.Concurrent;

namespace Talveria.Client.Network;

/// <summary>
/// The way to one server, with one connection at a time. What still arrives on an earlier one reaches nobody. The main thread
/// hears of everything in the order in which it happened.
/// </summary>
public sealed class PacketLink(Action<InPacket> receive)
{
    /// <summary>How many heavy packets a second has room for. Each frame takes its share.</summary>
    const double HEAVY_A_SECOND = 480;

    /// <summary>Seconds. A shorter frame may take as many heavy packets as one of this length.</summary>
    const double SHORTEST_FRAME = 1 / 60.0;

    readonly PacketEncode _encode = new();

    /// <summary>How many heavy packets this frame may still take.</summary>
    double _heavyLeft;

    Connection? _connection;

    /// <summary>Connections that we ended ourselves, and whose end is still to be told.</summary>
    int _endedByUs;

    /// <summary>Opens wires. The practice realm and tests may put memory in the place of sockets.</summary>
    public static Func<string, ushort, IWireListener, IWire> Dial { get; set; } = TcpWire.Connect;

    public Signal OnConnected { get; } = new();

    /// <summary>An established connection has ended. When we ended it ourselves, this comes in the next frame.</summary>
    public Signal OnEnded { get; } = new();

    /// <summary>Neither connected nor trying to be.</summary>
    public bool IsIdle => _connection is null;
    public bool IsConnected => _connection is { IsConnected: true };

    /// <summary>Begins to connect, unless a connection or an attempt exists. An attempt lasts until it is closed.</summary>
    public void Open(string host, ushort port)
    {
        if (!IsIdle) return;
        _connection = new Connection();
        _connection.Wire = Dial(host, port, _connection);
    }

    public void Close()
    {
        if (IsConnected) _endedByUs++;
        _connection?.Close();
        _connection = null;
    }

    public void Send(OutPacket packet)
    {
        if (IsConnected) _connection!.Wire.Send(_encode.Encode(packet));
    }

    /// <summary>Hands out what has happened up to now; what arrives meanwhile waits for the next frame.</summary>
    public void Pump()
    {
        for (; _endedByUs > 0; _endedByUs--) Tell(OnEnded);
        if (_connection is not { } connection) return;
        _heavyLeft = HEAVY_A_SECOND * Math.Max(Game.Clock.RealDelta, SHORTEST_FRAME);
        for (var count = connection.Arrivals.Count; count > 0 && _heavyLeft > 0 && connection == _connection; count--)
        {
            connection.Arrivals.TryDequeue(out var arrival);
            switch (arrival.Event)
            {
                case Event.Connected:
                    _encode.Init();
                    connection.IsConnected = true;
                    Tell(OnConnected);
                    break;
                case Event.Packet:
                    receive(arrival.Packet!);
                    break;
                case Event.Ended:
                    connection.Close();
                    _connection = null;
                    Tell(OnEnded);
                    break;
            }
        }
    }

    /// <summary>The packet in hand costs much. A frame takes only so many of those; the rest waits for the next, in its order.</summary>
    public void NoteHeavyPacket() => _heavyLeft--;

    /// <summary>Forgets everything without a word.</summary>
    public void Reset()
    {
        Close();
        _endedByUs = 0;
    }

    static void Tell(Signal signal)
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
            // The main thread may be asleep until its next frame.
            Background.Announce();
        }

        void IWireListener.Connected() => Add(new(Event.Connected));
        void IWireListener.Ended() => Add(new(Event.Ended));

        void IWireListener.Received(ReadOnlySpan<byte> data)
        {
            if (_isClosed || _frames.WriteData(data)) return;
            // Behind a damaged frame nothing can be read any more.
            Add(new(Event.Ended));
            _isClosed = true;
        }
    }
}
