namespace Talveria.Client.Network;

/// <summary>Assembles the frames of one connection from the received data, and passes on each packet.</summary>
public sealed class TcpReceive(Action<ushort, byte[]> received, FrameKey? key = null) : IDisposable
{
    // Memory for a long body is allocated as it arrives, because the length in the header may be wrong.
    const int FIRST_SIZE = 1 << 16;

    /// <summary>Data arrives on the wire's thread, but any thread may call <see cref="Dispose"/>.</summary>
    readonly Lock _lock = new();

    readonly FrameKey _key = key ?? FrameKey.Current;
    readonly byte[] _header = new byte[PacketEncode.FULL_HEADER_SIZE];
    int _headerSize;
    ushort _code;
    byte _shift;
    byte[]? _body;
    int _bodySize;
    int _received;

    /// <summary>
    /// Handles the next data of the stream. Returns false after an invalid frame: nothing after it can be read, so the
    /// connection must be closed.
    /// </summary>
    public bool WriteData(ReadOnlySpan<byte> data)
    {
        lock (_lock)
        {
            while (!data.IsEmpty)
            {
                if (_body == null && !ReadHeader(ref data)) return false;
                if (_body != null) ReadBody(ref data);
            }
            return true;
        }
    }

    /// <summary>Discards an incomplete or invalid frame, so that a new stream can start. The game creates a new instance instead.</summary>
    public void Dispose()
    {
        lock (_lock) Reset();
    }

    bool ReadHeader(ref ReadOnlySpan<byte> data)
    {
        var part = Take(ref data, _header.Length - _headerSize);
        part.CopyTo(_header.AsSpan(_headerSize));
        _headerSize += part.Length;
        if (_headerSize < _header.Length) return true;
        if (!PacketEncode.DecodeHeader(_key, _header, out _code, out _bodySize, out _shift)) return false;

        _body = GC.AllocateUninitializedArray<byte>(Math.Min(_bodySize, FIRST_SIZE));
        return true;
    }

    void ReadBody(ref ReadOnlySpan<byte> data)
    {
        var part = Take(ref data, _bodySize - _received);
        if (_received + part.Length > _body!.Length)
            Array.Resize(ref _body, Math.Min(_bodySize, Math.Max(_body.Length * 2, _received + part.Length)));
        FrameKey.Shift(part, _body.AsSpan(_received), _shift);
        _received += part.Length;
        if (_received < _bodySize) return;

        var code = _code;
        var body = _body;
        Reset();
        received(code, body);
    }

    void Reset()
    {
        _headerSize = 0;
        _body = null;
        _received = 0;
    }

    static ReadOnlySpan<byte> Take(ref ReadOnlySpan<byte> data, int count)
    {
        var part = data[..Math.Min(count, data.Length)];
        data = data[part.Length..];
        return part;
    }
}
