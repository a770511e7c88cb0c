/*
 * Checks how packet bodies are written and read, without a server. OutPacket appends fields in
 * order, AsReceived turns the result into an InPacket, and the getters must read the fields in the
 * same order, because the body carries no types. Reading past the end gives default values instead
 * of an exception, and handlers of short or damaged packets rely on that.
 */
namespace Talveria.Tests.Client;

public class PacketTests
{
    [Fact]
    public void Written_fields_can_be_read_back()
    {
        var packet = OutPacket.Create(7)
            .AddUInt8(200).AddBool(true).AddInt16(-2).AddUInt16(65000).AddInt32(-3).AddUInt32(4_000_000_000)
            .AddInt64(long.MinValue).AddUInt64(ulong.MaxValue).AddFloat(-1.25f).AddString("Håfen").AddString(null).AddArray([1, 2, 3]).AsReceived();

        Assert.Equal(200, packet.GetUInt8());
        Assert.True(packet.GetBool());
        Assert.Equal(-2, packet.GetInt16());
        Assert.Equal(65000, packet.GetUInt16());
        Assert.Equal(-3, packet.GetInt32());
        Assert.Equal(4_000_000_000, packet.GetUInt32());
        Assert.Equal(long.MinValue, packet.GetInt64());
        Assert.Equal(ulong.MaxValue, packet.GetUInt64());
        Assert.Equal(-1.25f, packet.GetFloat());
        Assert.Equal("Håfen", packet.GetString());
        // A null string is written like an empty one, so the reader cannot tell them apart.
        Assert.Equal("", packet.GetString());
        Assert.Equal([1, 2, 3], packet.GetArray(3));
        Assert.True(packet.IsEmpty());
        // Numbers are written with the low byte first: -2 is FFFE and becomes FE-FF.
        Assert.Equal("C8-01-FE-FF", OutPacket.Create(7).AddUInt8(200).AddBool(true).AddInt16(-2).ToLog());
    }

    [Fact]
    public void A_truncated_field_is_zero_and_consumes_the_rest_of_the_body()
    {
        var packet = new InPacket(1, [1, 2, 3]);
        // Four bytes are needed and three are left. The result is 0 and all three are consumed, so
        // the next read gives 0 and not 1.
        Assert.Equal(0u, packet.GetUInt32());
        Assert.Equal(0, packet.GetUInt8());
        Assert.Equal("", packet.GetString());
        // The array keeps the requested length and is filled with zeros.
        Assert.Equal(new byte[2], packet.GetArray(2));

        // A string ends at a zero byte or at the end of the body.
        packet = new InPacket(1, "ab\0c"u8.ToArray());
        Assert.Equal("ab", packet.GetString());
        Assert.Equal("c", packet.GetString());
        Assert.True(packet.IsEmpty());

        packet.Dispose();
        Assert.False(packet.IsValid);
        Assert.Equal("", packet.GetString());
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(-1, 0)]
    [InlineData(2, 2)]
    [InlineData(uint.MaxValue, 3)]
    public void A_list_ends_with_the_body_even_if_its_count_is_higher(long count, int expected)
    {
        var packet = new InPacket(1, [1, 0, 2, 0, 3]);
        // The five bytes hold 1, 2 and half a number. With the highest count, the half is read as
        // 0 and uses up the body, so the list ends with 3 items. A negative count acts like 0.
        Assert.Equal(expected, packet.List(count, p => p.GetUInt16()).Count);
        // The rest must still be readable: after a count of 2, only the cut number is left, which
        // gives one item.
        Assert.Equal(3 - expected, packet.ReadToEnd(p => p.GetUInt16()).Count);
    }

    [Fact]
    public void SendTick_appends_the_servers_time()
    {
        var originalSender = OutPacket.SendToGameServer;
        var tick = 0L;
        // The sender is static, so it is replaced only for this test and restored in the finally
        // block. The packet has no other fields, so the time is the first thing in its body.
        OutPacket.SendToGameServer = packet => tick = packet.AsReceived().GetInt64();
        try
        {
            OutPacket.UpdateSeed(1000);
            Game.Step(2.5);
            OutPacket.Create(PacketCode.WALK).SendTick();
            // The seed of 1000 plus 2.5 seconds, in milliseconds.
            Assert.Equal(3500, tick);
        }
        finally
        {
            OutPacket.SendToGameServer = originalSender;
        }
    }

    /// <summary>
    /// In the short notation each digit is doubled, so the last 8 of #0f08 becomes 88, which is
    /// 136. Five digits fit no notation and give white.
    /// </summary>
    [Theory]
    [InlineData("#FF0000", 255, 0, 0, 255)]
    [InlineData("#0f08", 0, 255, 0, 136)]
    [InlineData("navy", 0, 0, 128, 255)]
    [InlineData("Control", 255, 255, 255, 255)] // a system colour of .NET
    [InlineData("#12345", 255, 255, 255, 255)]
    [InlineData("", 255, 255, 255, 255)]
    public void A_colour_is_read_in_html_notation_and_is_white_if_invalid(string text, byte r, byte g, byte b, byte a) =>
        Assert.Equal(new Color(r, g, b, a), OutPacket.Create(1).AddString(text).AsReceived().GetColor());
}
