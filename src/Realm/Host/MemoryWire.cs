namespace Talveria.Realm;

/// <summary>One of the two ends of a connection within this process. What one end sends has arrived at the other at once.</summary>
sealed class MemoryWire(IWireListener peer) : IWire
{
    readonly IWireListener _peer = peer;
    MemoryWire? _twin;
    bool _isClosed;

    /// <summary>An address where nobody answers.</summary>
    public static IWire Nowhere { get; } = new Silence();

    public static IWire Join(IWireListener client, Server server)
    {
        MemoryWire? near = null;
        server.Accept(session =>
        {
            near = new(session);
            var far = new MemoryWire(client) { _twin = near };
            near._twin = far;
            return far;
        });
        client.Connected();
        return near!;
    }

    public void Send(byte[] data)
    {
        if (!_isClosed) _peer.Received(data);
    }

    public void Close()
    {
        if (_isClosed) return;
        _isClosed = true;
        _twin!._isClosed = true;
        _peer.Ended();
        _twin._peer.Ended();
    }

    sealed class Silence : IWire
    {
        public void Send(byte[] data) { }
        public void Close() { }
    }
}
