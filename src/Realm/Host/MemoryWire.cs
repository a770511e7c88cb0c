namespace Talveria.Realm;

/// <summary>One of two joined ends within this process: what is sent here has arrived there at once.</summary>
sealed class MemoryWire(IWireListener peer) : IWire
{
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
            return near._twin = new(client) { _twin = near };
        });
        client.Connected();
        return near!;
    }

    public void Send(byte[] data)
    {
        if (!_isClosed) peer.Received(data);
    }

    public void Close()
    {
        if (_isClosed) return;
        _isClosed = _twin!._isClosed = true;
        peer.Ended();
        _twin.Tell();
    }

    void Tell() => peer.Ended();

    sealed class Silence : IWire
    {
        public void Send(byte[] data) { }
        public void Close() { }
    }
}
