/*
 * Checks how sets of ids are packed into numbered chunks of 32 bits, read back from packets and
 * compared.
 */
namespace Talveria.Tests.Client;

public class ChainedFlagsTests
{
    // Expected: the number of chunks, then the number and the 32-bit mask of each.
    [Theory]
    [InlineData("00")]
    [InlineData("03-00-02-00-00-00-01-02-00-00-00-02-40-00-00-00", 33u, 1u, 70u)]
    [InlineData("02-00-28-00-00-00-02-40-00-00-00", 5u, 70u, 3u)]
    [InlineData("03-00-00-00-00-80-01-01-00-00-00-FF-00-00-00-80", 31u, 32u, 8191u)]
    public void Ids_are_written_as_bit_masks(string expected, params uint[] ids)
    {
        // Id 70 is 2 * 32 + 6, so it sets bit 6 (hex 40) in chunk 2. Masks are written with the
        // lowest byte first.
        var flags = new ChainedFlags(ids);
        var packet = new OutPacket(1);
        flags.Write(packet);
        Assert.Equal(expected, packet.ToLog());
        Assert.True(flags.Equals(new ChainedFlags(packet.AsReceived())));
    }

    [Fact]
    public void Order_and_duplicates_are_preserved_until_the_flags_are_written_again()
    {
        var flags = new ChainedFlags(new InPacket(1, [3, 1, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0]));
        Assert.Equal([33u, 1u, 1u], flags.Get()!);
        // Removes one of the two entries for 1, so the id is still present. Equality ignores the
        // order, and writing sorts the chunks.
        flags.Remove(1);
        Assert.True(flags.HasId(1));
        Assert.True(flags.Equals(new ChainedFlags(1, 33)));

        var packet = new OutPacket(1);
        flags.Write(packet);
        Assert.Equal("02-00-02-00-00-00-01-02-00-00-00", packet.ToLog());
    }

    /// <summary>
    /// 8192 / 32 = 256, which no longer fits the single byte of a chunk's number.
    /// </summary>
    [Fact]
    public void An_id_above_the_maximum_throws_when_written() =>
        Assert.Throws<ArgumentOutOfRangeException>(() => new ChainedFlags(8192).Write(new OutPacket(1)));

    [Fact]
    public void Flags_do_not_equal_null_and_setting_null_clears_them()
    {
        var flags = new ChainedFlags(4);
        Assert.False(flags.Equals(null));
        flags.Set(null);
        Assert.True(flags.IsEmpty());
        Assert.Null(flags.Get());
    }
}
