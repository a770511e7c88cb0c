namespace Talveria.Bench;

/// <summary>The cost of packets from the socket to their handlers.</summary>
static class Wire
{
    const int RECEIVE_SIZE = 6144;

    public static Comparison[] All { get; } =
    [
        new("frames", "MB/s", Frames) { AtLeast = 1 / 3.0 },
        new("dispatch", "million packets/s", Dispatch) { AtLeast = 1 },
    ];

    /// <summary>Compares decoding frames from the chunks that a socket delivers with just copying each frame.</summary>
    static (double, double) Frames(double seconds)
    {
        var random = new Random(1);
        var link = new PacketEncode();
        byte[][] frames = [.. Enumerable.Range(0, 2000).Select(_ => link.Encode(new OutPacket(1).AddArray(new byte[random.Next(4000)])))];
        byte[][] chunks = [.. frames.SelectMany(frame => frame).Chunk(RECEIVE_SIZE)];
        var megabytes = chunks.Sum(chunk => chunk.Length) / 1e6;

        byte[] last = [];
        var reader = new TcpReceive((_, body) => last = body);
        var decoded = Comparison.Rate(seconds / 2, () =>
        {
            foreach (var chunk in chunks) reader.WriteData(chunk);
        });
        var copied = Comparison.Rate(seconds / 2, () =>
        {
            foreach (var frame in frames) last = frame.AsSpan().ToArray();
        });
        GC.KeepAlive(last);
        return (decoded * megabytes, copied * megabytes);
    }

    /// <summary>Passes small packets from the socket to a handler that reads them. The reference is a million a second.</summary>
    static (double, double) Dispatch(double seconds)
    {
        const int COUNT = 10_000;
        var link = new PacketEncode();
        byte[][] chunks = [.. Enumerable.Range(0, COUNT).SelectMany(i => link.Encode(Step(i))).Chunk(RECEIVE_SIZE)];

        var sum = 0f;
        // No manager listens to this code.
        const ushort POSITION = 60_000;
        using var listening = PacketReceiver.Listen(POSITION, packet => sum += packet.GetUInt32() + packet.GetFloat() + packet.GetFloat());
        var reader = new TcpReceive((code, body) => PacketReceiver.ReceivePacket(new InPacket(code, body)));
        var rate = Comparison.Rate(seconds, () =>
        {
            foreach (var chunk in chunks) reader.WriteData(chunk);
        });
        return (rate * COUNT / 1e6, 1);

        static OutPacket Step(int unit) => new OutPacket(POSITION).AddUInt32((uint)unit).AddFloat(1.5f).AddFloat(2.5f);
    }
}
