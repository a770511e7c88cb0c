using System.Buffers.Binary;

namespace Talveria.Client.Network;

/// <summary>
/// Encodes packets as frames. A frame consists of two index bytes and, shifted, a serial number, the packet code, the length
/// of all that follows the serial number, and the body.
/// </summary>
public sealed class PacketEncode(FrameKey? key = null)
{
    /// <summary>The size of the code and length fields. The length field includes it.</summary>
    public const int HEADER_SIZE = 6;
    public const int FULL_HEADER_SIZE = 12;

    /// <summary>Far above any real packet. Prevents huge allocations for an invalid length.</summary>
    public const int MAX_BODY_SIZE = 16 << 20;

    // Offsets in the header
    const int SERIAL = 2;
    const int CODE = 6;
    const int LENGTH = 8;

    FrameKey _key = key ?? FrameKey.Current;
    int _lastKey1 = -1;
    int _lastKey2 = -1;
    int _serial;

    /// <summary>Call this for each new connection.</summary>
    public void Init()
    {
        _serial = 0;
        _key = key ?? FrameKey.Current;
    }

    public byte[] Encode(OutPacket packet)
    {
        _lastKey1 = Draw(_lastKey1);
        _lastKey2 = Draw(_lastKey2);

        var frame = new byte[FULL_HEADER_SIZE + packet.Size];
        frame[0] = _key.Key1[_lastKey1];
        frame[1] = _key.Key2[_lastKey2];
        BinaryPrimitives.WriteInt32LittleEndian(frame.AsSpan(SERIAL), ++_serial);
        BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(CODE), packet.Code);
        BinaryPrimitives.WriteInt32LittleEndian(frame.AsSpan(LENGTH), packet.Size + HEADER_SIZE);
        packet.GetBuffer().CopyTo(frame.AsSpan(FULL_HEADER_SIZE));

        var shifted = frame.AsSpan(SERIAL);
        FrameKey.Shift(shifted, shifted, (byte)-_key[_lastKey1, _lastKey2]);
        return frame;
    }

    /// <summary>Reads a complete header. Returns false if it is invalid for the key.</summary>
    public static bool DecodeHeader(FrameKey key, ReadOnlySpan<byte> header, out ushort code, out int bodySize, out byte shift)
    {
        code = 0;
        bodySize = 0;
        shift = 0;
        var row = key.Key1.IndexOf(header[0]);
        var column = key.Key2.IndexOf(header[1]);
        if (row < 0 || column < 0) return false;

        shift = key[row, column];
        Span<byte> plain = stackalloc byte[FULL_HEADER_SIZE];
        FrameKey.Shift(header[..FULL_HEADER_SIZE], plain, shift);
        code = BinaryPrimitives.ReadUInt16LittleEndian(plain[CODE..]);
        var length = BinaryPrimitives.ReadInt32LittleEndian(plain[LENGTH..]);
        bodySize = length - HEADER_SIZE;
        return length is >= HEADER_SIZE and <= HEADER_SIZE + MAX_BODY_SIZE;
    }

    /// <summary>Picks a random row or column of the key, but not the last one again.</summary>
    static int Draw(int last)
    {
        var next = Random.Shared.Next(last < 0 ? FrameKey.MAX_KEY : FrameKey.MAX_KEY - 1);
        return last >= 0 && next >= last ? next + 1 : next;
    }
}
