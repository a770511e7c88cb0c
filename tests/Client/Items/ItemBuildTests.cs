/*
 * Checks both packet classes against bytes spelled out by hand: chained flags first, then the
 * fields as hex. Offer has ItemBuildDataServer parse such a packet, while AssertWrites lets
 * ItemBuildDataClient write one and compares the whole buffers. Numbers in the hex are
 * little-endian, and a list starts with its length in one byte.
 */
using Talveria.Client.Items;
using static Talveria.Client.Items.ItemBuildDataFlag;

namespace Talveria.Tests.Client;

/// <summary>Compares the choices for a prize with handwritten packets: those that the server offers, and those of the player.</summary>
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
        // A list with one item: id 5, durability 1, no flags, then seven empty option bytes.
        const string ITEM_5 = "01 0500 0100 00 00000000000000";

        // The fields must stand in the order of the flags below, as nothing else tells them apart.
        // For example, 02 01 02 is a list of two graded options, and 03 04 an elemental option
        // with its level.
        var offer = Offer($"020102 0304 05 06 01 07 08 0109 {ITEM_5} 01 0A000000 0B000000 0C 0D",
            WINGS_GRADED_OPTIONS, WINGS_ELEMENTAL_OPTIONS, EARRING_OPTIONS, GUARDIAN_MOUNT_OPTIONS, GUARDIAN_MOUNT_ELITE_OPTION,
            ELEMENTAL_ATTRIBUTE, EXCELLENT_OPTIONS, HARMONY_OPTIONS, ITEMS, QUALITY_ATTRIBUTES);
        Assert.Equal([1, 2], offer.WingsGradedOptions!);
        Assert.Equal(3, offer.WingsElementalOptions);
        Assert.Equal(4, offer.WingsElementalOptionLevel);
        Assert.Equal(5, offer.EarringOptions);
        Assert.Equal(6, offer.GuardianMountOptions);
        Assert.True(offer.GuardianMountEliteOption);
        Assert.Equal(7, offer.ElementalAttribute);
        Assert.Equal(8, offer.ExcellentOptions);
        Assert.Equal([9], offer.HarmonyOptions!);
        Assert.Equal(new(10, 11, 12, 13), offer.QualityAttributes!.Single());
        Assert.Equal(5, offer.GetItem(0)!.Id);
        Assert.Null(offer.GetItem(-1));
        Assert.Null(offer.GetItem(1));

        Assert.True(offer.IsOptionAvailable());
        // Items alone are nothing to choose between, so they do not count as an option.
        Assert.False(Offer(ITEM_5, ITEMS).IsOptionAvailable());
        // An empty list counts as an offer, too.
        Assert.True(Offer("00", HARMONY_OPTIONS).IsOptionAvailable());
    }

    [Fact]
    public void Only_chosen_options_are_written()
    {
        // An option with this value leaves out its flag as well as its field, whereas 0 is a real
        // choice and is written.
        const int NOT_CHOSEN = -1;

        var nothing = new ItemBuildDataClient(new Choice(GUARDIAN_MOUNT_OPTIONS, NOT_CHOSEN));
        nothing.SetItemId(Item.Empty);
        AssertWrites(nothing, "");

        // An item has only one element, so the last choice counts. The other choices are written as lists.
        var chosen = new ItemBuildDataClient(
            new Choice(QUALITY_ATTRIBUTES, 1),
            new Choice(ELEMENTAL_ATTRIBUTE, 2),
            new Choice(EXCELLENT_OPTIONS, 3),
            new Choice(ELEMENTAL_ATTRIBUTE, 4),
            new Choice(WINGS_GRADED_OPTIONS, 7),
            new Choice(EXCELLENT_OPTIONS, NOT_CHOSEN),
            new Choice(WINGS_GRADED_OPTIONS, 0));
        chosen.SetItemId(0x0201);
        // The fields follow the flags, not the order of the choices above: quality was chosen
        // first but comes last. Graded options take four bytes each, excellent ones a single byte,
        // and the item id 0x0201 has no count before it.
        AssertWrites(chosen, "02 07000000 00000000  04  01 03  0102  01 01000000",
            WINGS_GRADED_OPTIONS, ELEMENTAL_ATTRIBUTE, EXCELLENT_OPTIONS, ITEMS, QUALITY_ATTRIBUTES);
    }
}
