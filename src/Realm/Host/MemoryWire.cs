namespace Talveria.Realm;

/// <summary>One end of a connection within this process. <see cref="Send"/> delivers the data to the other end before it returns.</summary>
sealed class MemoryWire(IWireListener peer) : IWire
{
    readonly IWireListener _peer = peer;
    MemoryWire? _otherEnd;
    bool _isClosed;

    /// <summary>A connection attempt that never gets an answer.</summary>
    public static IWire Unreachable { get; } = new Silence();

    public static IWire Join(IWireListener client, Server server)
    {
        MemoryWire? clientEnd = null;
        server.Accept(session =>
        {
            clientEnd = new(session);
            var serverEnd = new MemoryWire(client) { _otherEnd = clientEnd };
            clientEnd._otherEnd = serverEnd;
            return serverEnd;
        });
        client.Connected();
        return clientEnd!;
    }

    public void Send(byte[] data)
    {
        if (!_isClosed) _peer.Received(data);
    }

    public void Close()
    {
        if (_isClosed) return;
        _isClosed = true;
        _otherEnd!._isClosed = true;
        _peer.Ended();
        _otherEnd._peer.Ended();
    }

    sealed class Silence : IWire
    {
        public void Send(byte[] data) { }
        public void Close() { }
    }
}
