namespace Talveria.Client.Network;

/// <summary>One end of a two-way stream of bytes: a socket, or memory within this process.</summary>
public interface IWire
{
    void Send(byte[] data);

    /// <summary>Ends the stream once what was sent has left.</summary>
    void Close();
}

/// <summary>
/// Hears of a wire, in order and on any thread. An attempt that fails is as silent as an address that never answers:
/// how long to wait is for the listener to decide.
/// </summary>
public interface IWireListener
{
    void Connected();
    void Received(ReadOnlySpan<byte> data);

    /// <summary>The wire has ended, by whatever end or fault; only after <see cref="Connected"/>.</summary>
    void Ended();
}
