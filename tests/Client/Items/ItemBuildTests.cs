using Talveria.Client.Items;

namespace Talveria.Tests.Client;

/// <summary>What is offered for a prize and what is chosen, against bytes that were written by hand.</summary>
public class ItemBuildTests
{
    sealed record Choice(uint FlagId, int Value) : IItemBuildOption
    {
        public int GetValue() => Value;
    }

    static ItemBuildDataServer Offer(string fields, params uint[] flags)
    {
        var packet = new OutPacket(1);
        new ChainedFlags(flags).Write(packet);
        return new(packet.AddHex(fields).AsReceived());
    }

    static void AssertWrites(ItemBuildDataClient chosen, string fields, params uint[] flags)
    {
        var expected = new OutPacket(1);
        var written = new OutPacket(1);
        new ChainedFlags(flags).Write(expected);
        chosen.Write(written);
        Assert.Equal(expected.AddHex(fields).GetBuffer().ToArray(), written.GetBuffer().ToArray());
    }

    [Fact]
    public void An_offer_is_read_in_the_order_of_its_flags()
    {
        const string ITEMS = "01 0500 0100 00 00000000000000";

        var offer = Offer($"020102 0304 05 07 01 06 08 0109 {ITEMS} 01 0A000000 0B000000 0C 0D", 0, 1, 2, 3, 4, 5, 6, 7, 8, 9);
        Assert.Equal([1, 2, 3, 4, 5, 7, 6, 8, 9],
            [.. offer.WingsGradedOptions!, offer.WingsElementalOptions, offer.WingsElementalOptionLevel, offer.EarringOptions,
                offer.GuardianMountOptions, offer.ElementalAttribute, offer.ExcellentOptions, .. offer.HarmonyOptions!]);
        Assert.Equal(new(10, 11, 12, 13), offer.QualityAttributes!.Single());
        Assert.Equal([null, 5, null], new[] { -1, 0, 1 }.Select(index => (int?)offer.GetItem(index)?.Id));
        Assert.Equal([true, false, true], new[] { offer, Offer(ITEMS, 8), Offer("00", 7) }.Select(static one => one.IsOptionAvailable()));
    }

    [Fact]
    public void Only_what_is_chosen_is_written()
    {
        var nothing = new ItemBuildDataClient(new Choice(3, -1));
        nothing.SetItemId(Item.Empty);
        AssertWrites(nothing, "");

        var chosen = new ItemBuildDataClient(new Choice(9, 1), new Choice(5, 2), new Choice(6, 3),
            new Choice(5, 4), new Choice(0, 7), new Choice(6, -1), new Choice(0, 0));
        chosen.SetItemId(0x0201);
        AssertWrites(chosen, "02 07000000 00000000  04  01 03  0102  01 01000000", 0, 5, 6, 8, 9);
    }
}
