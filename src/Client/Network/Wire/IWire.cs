namespace Talveria.Client.Network;

/// <summary>A two-way byte stream: a socket, or memory within this process.</summary>
public interface IWire
{
    void Send(byte[] data);

    /// <summary>Closes the stream after sending all pending data.</summary>
    void Close();
}

/// <summary>
/// Receives the events of a wire, in order and on any thread. A failed attempt to connect is not reported, so the listener
/// needs a timeout.
/// </summary>
public interface IWireListener
{
    void Connected();
    void Received(ReadOnlySpan<byte> data);

    /// <summary>Called when the wire has closed for any reason, but only after <see cref="Connected"/>.</summary>
    void Ended();
}
