namespace Talveria.Realm;

/// <summary>One end of a connection within this process. <see cref="Send"/> delivers the data to the other end before it returns.</summary>
sealed class MemoryWire(IWireListener peer) : IWire
{
    readonly IWireListener _peer = peer;
    MemoryWire? _twin;
    bool _isClosed;

    /// <summary>A connection attempt that never gets an answer.</summary>
    public static IWire Unreachable { get; } = new Silence();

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
