using System.Buffers.Binary;
using System.Text;

namespace Talveria.Client.Network;

/// <summary>A packet to send. Its <c>Add</c> methods return it, so that calls can be chained.</summary>
public sealed class OutPacket(ushort code)
{
    byte[] _buffer = [];

    /// <summary>Sends packets to the game server. Tests can replace it.</summary>
    public static Action<OutPacket> SendToGameServer { get; set; } = NetworkManager.SendPacket;

    /// <summary>The server's time in milliseconds when the client's was <see cref="SeedTick"/>.</summary>
    public static long Seed { get; private set; }
    public static long SeedTick { get; private set; }
    public static long CurrentTick => Game.Clock.Milliseconds;

    public ushort Code { get; } = code;
    public int Size { get; private set; }

    public static OutPacket Create(ushort packetCode) => new(packetCode);

    /// <param name="body">Writes the body; null for an empty one.</param>
    public static OutPacket Create(ushort packetCode, Action<OutPacket>? body)
    {
        var packet = new OutPacket(packetCode);
        body?.Invoke(packet);
        return packet;
    }

    public ReadOnlySpan<byte> GetBuffer() => _buffer.AsSpan(0, Size);

    /// <summary>The packet as the other end receives it, for samples and tests.</summary>
    public InPacket AsReceived() => new(Code, GetBuffer().ToArray());

    public OutPacket AddUInt8(byte value)
    {
        Grow(1)[0] = value;
        return this;
    }

    public OutPacket AddBool(bool value) => AddUInt8(value ? (byte)1 : (byte)0);

    public OutPacket AddInt16(short value)
    {
        BinaryPrimitives.WriteInt16LittleEndian(Grow(2), value);
        return this;
    }

    public OutPacket AddUInt16(ushort value) => AddInt16((short)value);

    public OutPacket AddInt32(int value)
    {
        BinaryPrimitives.WriteInt32LittleEndian(Grow(4), value);
        return this;
    }

    public OutPacket AddUInt32(uint value) => AddInt32((int)value);

    public OutPacket AddInt64(long value)
    {
        BinaryPrimitives.WriteInt64LittleEndian(Grow(8), value);
        return this;
    }

    public OutPacket AddUInt64(ulong value) => AddInt64((long)value);

    public OutPacket AddFloat(float value) => AddInt32(BitConverter.SingleToInt32Bits(value));

    public OutPacket AddArray(ReadOnlySpan<byte> value)
    {
        value.CopyTo(Grow(value.Length));
        return this;
    }

    public OutPacket AddString(string? value)
    {
        value ??= "";
        Encoding.UTF8.GetBytes(value, Grow(Encoding.UTF8.GetByteCount(value)));
        return AddUInt8(0);
    }

    /// <summary>Writes the count as one byte, then the entries. Those beyond 255 are omitted.</summary>
    public OutPacket AddList<T>(IEnumerable<T> entries, Action<T> write)
    {
        var list = entries.Take(byte.MaxValue).ToList();
        AddUInt8((byte)list.Count);
        list.ForEach(write);
        return this;
    }

    /// <summary>Writes the count as four bytes, then the entries.</summary>
    public OutPacket AddListWithInt32Count<T>(IEnumerable<T> entries, Action<T> write)
    {
        var list = entries.ToList();
        AddInt32(list.Count);
        list.ForEach(write);
        return this;
    }

    public void Send() => SendToGameServer(this);
    public void SendCSS() => NetworkManagerCSS.SendPacket(this);

    /// <summary>Appends the current server time and sends the packet, so that the server knows when the player acted.</summary>
    public void SendTick() => AddInt64(Seed + CurrentTick - SeedTick).Send();

    public static void SendSimple(ushort packetCode) => Create(packetCode).Send();
    public static void SendSimpleCSS(ushort packetCode) => Create(packetCode).SendCSS();

    public static void UpdateSeed(long value)
    {
        Seed = value;
        SeedTick = CurrentTick;
    }

    public string ToLog() => BitConverter.ToString(_buffer, 0, Size);

    Span<byte> Grow(int count)
    {
        var start = Size;
        Size = checked(Size + count);
        if (Size > _buffer.Length) Array.Resize(ref _buffer, (int)Math.Min(Math.Max(16, Size * 2L), Array.MaxLength));
        return _buffer.AsSpan(start, count);
    }
}
