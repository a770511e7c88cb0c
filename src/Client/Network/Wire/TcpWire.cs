using System.Net.Sockets;
using System.Threading.Channels;

namespace Talveria.Client.Network;

/// <summary>A TCP connection.</summary>
public sealed class TcpWire(IWireListener listener) : IWire
{
    const int BUFFER_SIZE = 6144;

    /// <summary>How long pending data may take to send after <see cref="Close"/>.</summary>
    static readonly TimeSpan s_closeTimeout = TimeSpan.FromSeconds(1);

    readonly Channel<byte[]> _outgoing = Channel.CreateUnbounded<byte[]>(new() { SingleReader = true });
    readonly CancellationTokenSource _end = new();
    volatile bool _isConnected;

    /// <summary>Starts to connect. The host can be a name, an IPv4 or an IPv6 address.</summary>
    public static IWire Connect(string host, ushort port, IWireListener listener)
    {
        var wire = new TcpWire(listener);
        // On another thread, because looking up the host name may block.
        _ = Task.Run(() => wire.Connect(host, port));
        return wire;
    }

    /// <summary>Uses a socket that is already connected.</summary>
    public void Start(Socket socket) => _ = Task.Run(() => Run(socket));

    public void Send(byte[] data) => _outgoing.Writer.TryWrite(data);

    public void Close()
    {
        _outgoing.Writer.TryComplete();
        if (_isConnected) _end.CancelAfter(s_closeTimeout);
        else _end.Cancel();
    }

    async Task Connect(string host, ushort port)
    {
        // Without an address family, the socket supports IPv6 and IPv4.
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
        try
        {
            await socket.ConnectAsync(host, port, _end.Token);
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException or ArgumentException)
        {
            socket.Dispose();
            if (e is not OperationCanceledException) Log.Write($"No connection to {host}:{port}: {e.Message}");
            return;
        }
        await Run(socket);
    }

    async Task Run(Socket socket)
    {
        using (socket)
        {
            socket.NoDelay = true;
            KeepAlive(socket);
            _isConnected = true;
            listener.Connected();
            await Task.WhenAll(ReceiveAll(socket), SendAll(socket));
        }
        listener.Ended();
    }

    /// <summary>Prevents routers from dropping an idle connection.</summary>
    static void KeepAlive(Socket socket)
    {
        socket.SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.KeepAlive, true);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveTime, 60);
        socket.SetSocketOption(SocketOptionLevel.Tcp, SocketOptionName.TcpKeepAliveInterval, 10);
    }

    async Task ReceiveAll(Socket socket)
    {
        var buffer = new byte[BUFFER_SIZE];
        try
        {
            while (await socket.ReceiveAsync(buffer, _end.Token) is > 0 and var count)
                listener.Received(buffer.AsSpan(0, count));
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException) { }
        finally
        {
            // Stops sending too, once the peer has closed the connection.
            _end.Cancel();
        }
    }

    async Task SendAll(Socket socket)
    {
        try
        {
            await foreach (var data in _outgoing.Reader.ReadAllAsync(_end.Token))
                for (var sent = 0; sent < data.Length;)
                    sent += await socket.SendAsync(data.AsMemory(sent), _end.Token);
            socket.Shutdown(SocketShutdown.Both);
        }
        catch (Exception e) when (e is SocketException or OperationCanceledException)
        {
            _end.Cancel();
        }
    }
}
