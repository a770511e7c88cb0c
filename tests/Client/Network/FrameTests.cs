/*
 * Checks the frame format from both ends: PacketEncode turns packets into frames, and TcpReceive
 * turns a stream of bytes back into codes and bodies. Read feeds the pieces of a stream to one new
 * reader and collects what it delivers, for comparison with the encoded packets. Encoder and
 * reader both keep state between calls, such as the serial number or a half-received frame, so the
 * order of calls matters. Other tests feed invalid or damaged frames and check the layout rules of
 * FrameKey.
 */
namespace Talveria.Tests.Client;

public class FrameTests
{
    /// <summary>The bytes of a frame, its serial number, and its packet.</summary>
    public static TheoryData<string, int, OutPacket> Frames => new()
    {
        { "33E69D9C9C9C9C9CA29C9C9C", 1, OutPacket.Create(PacketCode.CONNECT_SUCCESS) },
        { "11C4EAE8E8E833E8F2E8E8E8E8E8A827", 2, OutPacket.Create(PacketCode.PING).AddFloat(1.5f) },
        { "55A27B7A7A7A7B7A897A7A7ADEDBEEDB7AE4F1EE7A", 1, OutPacket.Create(PacketCode.LOGIN).AddString("data").AddString("jwt") },
    };

    [Theory, MemberData(nameof(Frames))]
    public void Frames_match_the_protocol_byte_by_byte(string bytes, int serial, OutPacket packet)
    {
        var expected = Convert.FromHexString(bytes);
        var encoder = new PacketEncode(FrameKey.Default);
        // The index bytes are random, so many frames are needed to get the expected ones.
        Assert.Contains(expected, Enumerable.Range(0, 5000).Select(_ =>
        {
            // Init starts the serial numbers again, so each attempt yields the frame with the
            // wanted number. With serial 2, one frame is encoded and dropped, and the second is
            // compared.
            encoder.Init();
            for (var i = 1; i < serial; i++) encoder.Encode(packet);
            return encoder.Encode(packet);
        }));
        Assert.Equal([(packet.Code, packet.ToLog())], Read([expected]));
    }

    [Fact]
    public void Frames_can_be_split_at_every_position()
    {
        var encoder = new PacketEncode(FrameKey.Default);
        // The sizes include empty bodies, first and between others, where nothing follows the
        // header. The position in the list becomes the packet code.
        var packets = new[] { 0, 1, 5, 0, 40 }.Select((size, i) => OutPacket.Create((ushort)i).AddArray(Bytes(size))).ToArray();
        var stream = packets.SelectMany(encoder.Encode).ToArray();
        var expected = packets.Select(packet => (packet.Code, packet.ToLog())).ToArray();

        // Two cuts make three pieces. Equal cuts, or cuts at either end, give empty pieces, which
        // the reader must also accept.
        for (var first = 0; first <= stream.Length; first++)
            for (var second = first; second <= stream.Length; second++)
                Assert.Equal(expected, Read([stream[..first], stream[first..second], stream[second..]]));
        Assert.Equal(expected, Read(stream.Select(b => new[] { b })));
    }

    [Fact]
    public void A_long_body_is_received_completely()
    {
        var packet = OutPacket.Create(9).AddArray(Bytes(300_000));
        var frame = new PacketEncode(FrameKey.Default).Encode(packet);
        // The body alone fills 48 pieces of 6144 bytes and part of another, so the reader must
        // collect it over many calls.
        Assert.Equal([(packet.Code, packet.ToLog())], Read(frame.Chunk(6144)));
    }

    [Fact]
    public void Consecutive_frames_have_different_index_bytes()
    {
        var encoder = new PacketEncode(FrameKey.Default);
        var frames = Enumerable.Range(0, 2000).Select(_ => encoder.Encode(OutPacket.Create(1))).ToArray();
        Assert.All(frames.Zip(frames.Skip(1)), pair => Assert.True(pair.First[0] != pair.Second[0] && pair.First[1] != pair.Second[1]));
        // 2000 frames give each of the 64 pairs about 31 chances, so all of them should turn up.
        Assert.Equal(64, frames.Select(frame => (frame[0], frame[1])).Distinct().Count());
    }

    [Theory]
    [InlineData("00C4000000000000060000000000")] // an unknown index byte
    [InlineData("1191FDFDFDFDFDFDFDFDFDFD")] // a length of 0
    [InlineData("1191FDFDFDFDFDFD02FDFDFD")] // a length of 5
    [InlineData("1191FDFDFDFDFDFDFDFDFD3D")] // a length of 2^30
    [InlineData("1191FDFDFDFDFDFDFDFDFD7D")] // a negative length
    public void An_invalid_header_ends_the_stream(string header)
    {
        var good = new PacketEncode(FrameKey.Default).Encode(OutPacket.Create(3));
        var received = 0;
        var reader = new TcpReceive((_, _) => received++, FrameKey.Default);
        Assert.False(reader.WriteData([.. good, .. Convert.FromHexString(header)]));
        // After an invalid header the reader refuses even good data, until Dispose resets it.
        Assert.False(reader.WriteData(good));
        Assert.Equal(1, received);

        reader.Dispose();
        Assert.True(reader.WriteData(good));
        Assert.Equal(2, received);
    }

    [Fact]
    public void Damaged_frames_cause_neither_exceptions_nor_memory_leaks()
    {
        var random = new Random(1);
        var encoder = new PacketEncode(FrameKey.Default);
        var frames = Enumerable.Range(0, 64).Select(i => encoder.Encode(OutPacket.Create(1).AddArray(Bytes(i)))).ToArray();
        var reader = new TcpReceive((code, body) => new InPacket(code, body).GetString(), FrameKey.Default);
        var before = GC.GetTotalMemory(true);
        for (var i = 0; i < 1_000_000; i++)
        {
            var frame = frames[random.Next(frames.Length)];
            var place = random.Next(frame.Length);
            var good = frame[place];
            // The new value can equal the old one, so some frames stay intact. The old byte is put
            // back after the call, because the frames are used again.
            frame[place] = (byte)random.Next(256);
            // With a damaged length, the reader would treat all further data as one body, so it is reset regularly.
            if (!reader.WriteData(frame) || i % 16 == 0) reader.Dispose();
            frame[place] = good;
        }
        // Memory may also shrink, so only growth is limited, to 1 MiB.
        Assert.InRange(GC.GetTotalMemory(true) - before, long.MinValue, 1 << 20);
    }

    [Fact]
    public void A_key_is_80_bytes_with_distinct_index_bytes()
    {
        var keys = Enumerable.Range(0, FrameKey.Size).Select(i => (byte)i).ToArray();
        // Each byte holds its own offset, so the result 16 means that entry [0, 0] comes from
        // offset 16.
        Assert.Equal(16, new FrameKey(keys)[0, 0]);
        Assert.Throws<FormatException>(() => new FrameKey(keys[1..]));
        // Byte 0 is also 0, so two index bytes are now equal.
        keys[7] = 0;
        Assert.Throws<FormatException>(() => new FrameKey(keys));
        Assert.Throws<FormatException>(() => FrameKey.Parse("a secret"));
    }

    /// <summary>
    /// The cast keeps the low byte: i = 37 gives 259, which becomes 3. The values repeat only after
    /// 256 bytes, so lost or shifted bytes show up.
    /// </summary>
    static byte[] Bytes(int count) => [.. Enumerable.Range(0, count).Select(i => (byte)(i * 7))];

    static List<(ushort Code, string Body)> Read(IEnumerable<byte[]> pieces)
    {
        var packets = new List<(ushort, string)>();
        // BitConverter writes bodies in the form of ToLog, such as C8-01, so the two can be
        // compared.
        var reader = new TcpReceive((code, body) => packets.Add((code, BitConverter.ToString(body))), FrameKey.Default);
        Assert.All(pieces, piece => Assert.True(reader.WriteData(piece)));
        return packets;
    }
}
