/*
 * Writes items into packets field by field, reads them back as Item and checks the values and what
 * is derived from them: names, colours, timers, requirements and slot texts. An item consists of
 * its id, durability and chained flags, then the fields of those flags, then the options that need
 * no flag. Begin writes the first part, Read completes a small item for a single test, and
 * Everything writes one with all fields, which also serves as raw material for the damaged
 * packets. Nothing in a packet marks where a field starts, so the writing order here has to match
 * the reading order of Item exactly.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Tests.Client;

public sealed class ItemTests : CleanStart
{
    /// <summary>The option fields that every item has, even without flags. All are empty here.</summary>
    static readonly byte[] s_noOptions = new byte[7];

    /// <summary>
    /// Leaves the packet unfinished: the caller has to add the fields of the flags and then the
    /// options, or the reader runs out of data. The durability is cut to 16 bits.
    /// </summary>
    static OutPacket Begin(ushort id, int durability, params uint[] flags)
    {
        var packet = new OutPacket(1).AddUInt16(id).AddUInt16((ushort)durability);
        new ChainedFlags(flags).Write(packet);
        return packet;
    }

    /// <summary>Reads an item with these flags. Their fields come before the options.</summary>
    static Item Read(ushort id, int durability, Action<OutPacket>? fields, params uint[] flags)
    {
        var packet = Begin(id, durability, flags);
        fields?.Invoke(packet);
        return packet.AddArray(s_noOptions).AsReceived().GetItem();
    }

    /// <summary>Writes an item without any flag.</summary>
    static OutPacket Plain(OutPacket packet, ushort id) => packet.AddUInt16(id).AddUInt16(1).AddUInt8(0).AddArray(s_noOptions);

    /// <summary>Writes an item with all fields, in the order in which <see cref="Item"/> reads them. The ids of nested items start at 100.</summary>
    static OutPacket Everything()
    {
        // Sets the flags 0 to 119, so a field that belongs to any of them has to be written below.
        // This id does not survive: a later field replaces it with 41, which the test expects as
        // the final Id.
        var p = Begin(Item.PandoraPickaxe, 3, [.. Enumerable.Range(0, 120).Select(id => (uint)id)]);

        // Basics
        p.AddString("Pick").AddUInt8(1).AddUInt8(43).AddUInt8(3).AddUInt8(9).AddUInt8(1);
        // After the option 4 come two pairs, key 8 with 80 and key 7 with 70. They are written in
        // descending order because the test expects OptionMap to list its keys in ascending order.
        p.AddUInt8(4).AddUInt8(2).AddUInt8(8).AddUInt16(80).AddUInt8(7).AddUInt16(70);
        p.AddUInt8(63);
        p.AddUInt16(500).AddUInt8(2).AddInt32(10);
        // Item 100 is the only item of the set. Two of the set's options have the same type 5,
        // with the values 20 and 22, so GetSetOptionValue(5) must add them up to 42.
        Plain(p.AddUInt8(1), 100).AddUInt8(1).AddUInt8(2).AddUInt8(2).AddUInt8(5).AddInt32(20).AddBool(false).AddUInt8(5).AddInt32(22).AddBool(true);
        p.AddUInt8(3).AddUInt8(4).AddBool(false).AddUInt8(6).AddUInt8(7);
        p.AddUInt8(1).AddUInt8(2).AddUInt8(33).AddUInt8(1).AddUInt8(CharacterClass.Elf).AddUInt8(2);

        // Values
        p.AddInt32(10).AddInt32(20);
        // Writes 57 to 62, each under the flag of the same number. The test loops over such flags
        // and compares value and number, so these values, and the others in its list, cannot be
        // changed freely.
        for (var i = 0; i < 6; i++) p.AddInt32(57 + i);
        p.AddInt32(150).AddUInt8(1).AddUInt8(CharacterStats.Agility).AddInt32(90).AddInt32(30).AddInt32(40).AddInt32(66).AddInt32(67);
        p.AddUInt16(200).AddFloat(0.5f).AddFloat(0.25f);
        for (var i = 0; i < 5; i++) p.AddInt32(71 + i);
        // The widths differ: the buff duration has 32 bits, experience and amount have 64. A wrong
        // width would shift all that follows.
        p.AddInt32(31).AddInt64(32).AddInt64(34);
        p.AddUInt8(4).AddUInt8(5).AddBool(true).AddUInt8(6);
        p.AddUInt8(1).AddUInt32(1).AddInt32(2).AddUInt8(3).AddUInt8(4).AddUInt8(1).AddUInt32(5).AddInt32(6)
            .AddInt32(7).AddUInt8(8).AddUInt8(9).AddUInt8(1).AddUInt8(2).AddUInt8(3);
        p.AddInt32(90).AddInt32(95).AddInt32(100);
        // One bag item with id 7. Fourteen bits are set in the last number, and the values for
        // them follow, among them 11 as the expiration time and 1, 2, 3 at the end as the colour.
        p.AddInt32(1).AddUInt16(7).AddUInt8(1).AddUInt8(0).AddUInt32(0b11_1111_1111_1111);
        p.AddInt32(1).AddInt32(2).AddUInt8(3).AddUInt8(4).AddUInt8(5).AddUInt8(6).AddUInt8(7).AddUInt8(8).AddUInt8(9).AddUInt8(10)
            .AddInt64(11).AddUInt8(12).AddUInt8(13).AddUInt8(14).AddUInt8(15).AddUInt8(2).AddUInt8(1).AddUInt8(2).AddUInt8(3);
        Plain(p, 101).AddInt64(7000);

        // Timers
        p.AddInt32(600).AddInt32(700).AddInt32(1).AddInt32(2).AddInt32(3);
        Plain(p.AddUInt8(2).AddUInt8(1).AddUInt8(1).AddUInt8(0).AddUInt8(5).AddUInt8(6), 102).AddUInt8(0).AddUInt8(0);
        p.AddInt32(800).AddUInt8(1).AddUInt8(2);

        // Options
        p.AddUInt8(1).AddUInt8(1).AddUInt8(2).AddUInt8(3).AddBool(true);
        p.AddUInt8(1).AddUInt8(3).AddUInt8(4).AddUInt8(2).AddUInt8(5).AddUInt8(6).AddUInt8(7);
        p.AddUInt8(8).AddUInt8(1).AddUInt8(9).AddUInt8(1).AddUInt8(1).AddUInt8(10).AddUInt8(11).AddUInt8(ElementAttributeType.WIND);
        p.AddUInt8(1).AddUInt8(12).AddUInt8(13);
        // Of the two sockets, the first is marked with 255 and brings no item. Only the second has
        // one, 103, so the test looks for it at index 1.
        Plain(p.AddUInt8(2).AddUInt8(255).AddUInt8(0).AddUInt8(14).AddUInt8(15), 103);
        // One name occurs twice, as PandoraPickaxeMaps has to drop duplicates and keep the order:
        // three names become Reach and Shore.
        p.AddUInt8(3).AddString("Reach").AddString("Shore").AddString("Reach");

        // Attributes
        p.AddUInt8(2).AddUInt32(1).AddBool(true).AddUInt8(2).AddUInt8(0).AddUInt32(3).AddBool(true)
            .AddUInt8(4).AddUInt8(1).AddUInt32(5).AddInt32(6).AddUInt8(7);
        // Writes two lists of the same form, first the stat attributes with the value 1, then the
        // random ones with the value 2. The differing values reveal whether the reader mixes them
        // up.
        for (var i = 1; i <= 2; i++) p.AddUInt8(1).AddUInt32(8).AddInt32(i).AddUInt8(0).AddUInt8(0);
        Plain(p.AddUInt8(2).AddUInt8(1).AddUInt8(0).AddUInt8(2).AddUInt8(1), 104).AddBool(true);
        p.AddUInt8(1).AddUInt8(2).AddUInt8(0).AddUInt8(1).AddUInt32(1).AddInt32(2).AddUInt8(3).AddUInt8(4);
        p.AddUInt8(3);

        // Looks
        Plain(p, 105).AddUInt16(42).AddUInt8(8).AddInt32(900).AddInt32(94);
        p.AddUInt8(99).AddUInt8(100).AddUInt8(101).AddInt32(104).AddUInt16(1060).AddUInt8(109).AddUInt8(110);
        // Both values are negative, which shows that they are read as signed numbers.
        p.AddUInt8(1).AddInt32(-2).AddUInt8(3).AddInt32(-4);
        Plain(p, 106).AddInt32(1);
        Plain(p, 107).AddInt32(2);
        // The 41 becomes the id of the item and the model name of its equipment data, while the
        // icon keeps the 42 written above.
        p.AddUInt8(EquipmentType.PET).AddUInt16(41).AddUInt8(0);
        // Each colour is written twice, as three bytes and as a palette id, 7 for the name and 8
        // for the frame. The test loads both ids into its table and expects the table's colours
        // instead of these bytes.
        p.AddUInt8(112).AddArray([1, 2, 3]).AddUInt8(7).AddArray([4, 5, 6]).AddUInt8(8);
        return Plain(p, 108).AddInt64(9000);
    }

    /// <summary>
    /// Reads the item from Everything once and compares its properties with the numbers written
    /// there. Whoever changes a value in one of the two methods has to change the other as well.
    /// </summary>
    [Fact]
    public void Every_field_of_an_item_is_read()
    {
        TestTables.Load(("ColorPallete", "7\t70\t0\t0\n8\t80\t0\t0"));
        // The number after the item is a sentinel. It comes out intact only if the reader consumed
        // exactly the bytes of the item, so it also catches a wrong length in fields that no
        // assertion looks at.
        var packet = Everything().AddUInt32(0xC0FFEE).AsReceived();
        var item = packet.GetItem();
        Assert.Equal(0xC0FFEEu, packet.GetUInt32());

        Assert.Equal(41, item.Id);
        Assert.Equal(42, item.IconId);
        Assert.Equal(8, item.SlotId);
        Assert.Equal(3, item.Durability);
        Assert.Equal("Pick", item.Name);
        Assert.Equal(1, item.Kind1);
        Assert.Equal(43, item.Kind2);
        Assert.Equal(3, item.Kind3);
        Assert.Equal(9, item.Level);
        Assert.Equal(1, item.Luck);
        Assert.Equal(4, item.Option);
        Assert.Equal(63, item.Excellent);
        Assert.Equal([7, 8], item.OptionMap.Keys.Select(key => (int)key));
        Assert.Equal(500, item.SetOptionId);
        Assert.Equal(42, item.GetSetOptionValue(5));
        Assert.Equal(0, item.GetSetOptionValue(6));
        // Nested items are numbered in the order of writing, so the list shows at once which one
        // was missed or read into the wrong place.
        Assert.Equal([100, 101, 102, 103, 104, 105, 106, 107, 108], new[]
        {
            item.SetItems[0], item.RepairItem, item.GetPentagramErrtel(1)?.Item, item.GetSocketOption(1)?.SeedItem, item.GemSockets[1].GemItem,
            item.AppendItem, item.TovraUpgradeItem, item.TovraEvolveItem, item.SellCurrency,
        }.Select(nested => (int)nested!.Id));
        Assert.Equal(3, item.HarmonyId);
        Assert.Equal(4, item.HarmonyLevel);
        Assert.True(item.HarmonyValid);
        Assert.Equal(3, item.HarmonyBonus);
        Assert.Equal(33, item.GetResistanceValue(2));
        Assert.Equal(0, item.GetResistanceValue(1));
        Assert.Equal(150, item.RequiredLevel);
        Assert.Equal(90, item.GetRequiredStat(1));
        Assert.Equal(10, item.DamageMin);
        Assert.Equal(20, item.DamageMax);
        Assert.Equal(30, item.ElementalDamageMin);
        Assert.Equal(40, item.ElementalDamageMax);

        // Everything() sets each of these fields to the number of its flag.
        foreach (var flag in (uint[])[57, 58, 59, 60, 61, 62, 66, 67, 71, 72, 73, 74, 75, 94, 99, 100, 101, 104, 109, 110, 112])
            Assert.Equal((int)flag, item.GetChainedFlagValue(flag));
        Assert.Equal(200, item.MaxDurability);
        Assert.Equal(0.5f, item.DurabilityPercent);
        Assert.Equal(0.25f, item.DurabilityPercentBase);
        Assert.Equal(90, item.ItemLevel);
        Assert.Equal(31, item.BuffDuration);
        Assert.Equal(32L, item.Experience);
        Assert.Equal(34L, item.Amount);
        Assert.Equal(7000L, item.RepairPrice);
        Assert.Equal(9000L, item.SellPrice);
        Assert.Equal(4, item.Quality);
        Assert.Equal(6, item.QualityMaxLevel);
        Assert.Equal(9, item.UpgradeQualityAttributes[0].ColorId);
        Assert.Equal(3, item.UpgradeQualityAttributesColorId);
        Assert.Equal(7, item.ItemsBagData[0].ItemId);
        Assert.Equal(11L, item.ItemsBagData[0].ExpirationTime);
        Assert.Equal(new Color(1, 2, 3), item.ItemsBagData[0].Color);
        Assert.Equal(900, item.GetTimer(ItemTimer.ID.EXPIRE));
        Assert.Equal(700, item.GetTimer(ItemTimer.ID.BROKEN));
        Assert.Equal(800, item.GetTimer(ItemTimer.ID.TOVRA_BONUS));
        Assert.True(item.FindTimer(ItemTimer.ID.EXPIRE)!.IsStatic);
        Assert.Equal(3, item.PetLevel);
        Assert.Equal(2, item.GuardianMountOptionChangeCountMax);
        Assert.Equal(1, item.GetErrtelRank(1));
        Assert.Equal(6, item.GetErrtelDataLevel(1, 0));
        Assert.Equal(255, item.GetErrtelRank(2));
        Assert.Equal(7, item.WingsElementalLevel);
        Assert.Equal(8, item.MasteryBonus);
        Assert.Equal(11, item.GuardianMountEliteOption);
        Assert.Equal(4, item.ElementalAttribute);
        Assert.True(item.HasWingsGradedOption(3));
        Assert.True(item.HasEarringOption(9));
        Assert.True(item.HasGuardianMountOption(10));
        Assert.True(item.HasHarmonyOption(1));
        Assert.Equal((13, null), (item.GetErrtelOption(0)?.Grade, item.GetErrtelOption(1)));
        Assert.Equal(["Reach", "Shore"], item.PandoraPickaxeMaps);
        Assert.Equal((false, true), (item.HasAttributes(1), item.HasAttributes(3)));
        Assert.Equal(1, item.StatAttributes[0].Value);
        Assert.Equal(2, item.RandomAttributes[0].Value);
        Assert.Equal(2, item.RandomGemAttributes.Count);
        Assert.Empty(item.GemAttributes);
        Assert.Equal(3, item.UpgradeType);
        Assert.Equal(1060, item.GetChainedFlagValue(BUFF));
        Assert.Equal(-2, item.TovraAttributeValue);
        Assert.Equal(-4, item.TovraSpecialAttributeValue);
        Assert.Equal(new Color(70, 0, 0), item.NameColor);
        Assert.Equal(new Color(80, 0, 0), item.FrameColor);
        Assert.Equal("41", item.EquipmentData?.ModelName);
    }

    /// <summary>
    /// Two bytes each for id and durability, one for the empty flags and seven for the options make
    /// 12. The assertions below show the defaults: the icon falls back to the id, the slot is -1,
    /// and 255 stands for an option that is not there.
    /// </summary>
    [Fact]
    public void A_plain_item_is_12_bytes()
    {
        var packet = Plain(new OutPacket(1), 7).AsReceived();
        Assert.Equal(12, packet.Left);
        var item = packet.GetItem();
        Assert.True(packet.IsEmpty());
        Assert.Equal(7, item.IconId);
        Assert.Equal(-1, item.SlotId);
        Assert.Equal(255, item.GuardianMountEliteOption);
        Assert.Equal(255, item.SocketBonus);
        Assert.Empty(item.Timers);
        Assert.Equal(Color.White, item.NameColor);
    }

    /// <summary>
    /// Has no assertions for the results, since a damaged item may contain anything. The test fails
    /// if reading throws, and does not finish if reading hangs.
    /// </summary>
    [Fact]
    public void Damaged_items_neither_crash_nor_hang()
    {
        var body = Everything().GetBuffer().ToArray();
        // Cuts the packet after every possible number of bytes, from none to all but the last, so
        // that the data ends once within each field.
        for (var length = 0; length < body.Length; length++) new InPacket(1, body[..length]).GetItem();

        // The fixed seed makes the damage the same in each run, so a failure can be repeated.
        var random = new Random(1);
        for (var i = 0; i < 50_000; i++)
        {
            var damaged = (byte[])body.Clone();
            // Overwrites one to five random bytes, which also hits counts and flags and makes the
            // reader expect fields that were never written. Working on a clone keeps the damage
            // from adding up over the rounds.
            for (var count = random.Next(1, 6); count > 0; count--) damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
            new InPacket(1, damaged).ReadToEnd(packet => packet.GetItem());
        }

        // Each of these items contains the next one.
        var chain = new OutPacket(1);
        for (var i = 0; i < 200_000; i++) chain.AddArray(Begin(1, 1, APPEND_ITEM).GetBuffer()).AddArray(s_noOptions);
        chain.AsReceived().GetItem();
    }

    /// <summary>
    /// With 95 of 100 in the stack, 4 more make 99 and leave room, while 5 more reach the limit. A
    /// different item or none at all cannot be added to the stack, which therefore counts as full.
    /// </summary>
    [Fact]
    public void A_stack_counts_as_full_if_the_other_one_would_fill_it()
    {
        const ushort APPLE = 1, PEAR = 2;

        var apples = Stack(APPLE, 95);
        Assert.False(apples.IsFullStack(Stack(APPLE, 4)));
        Assert.True(apples.IsFullStack(Stack(APPLE, 5)));
        Assert.True(apples.IsFullStack(Stack(PEAR, 1)));
        Assert.True(apples.IsFullStack(null));

        static Item Stack(ushort id, int count) => Read(id, count, p => p.AddInt32(count).AddInt32(100), STACK);
    }

    /// <summary>
    /// The item asks for strength 100 and energy 80. In the first case only the energy of 90
    /// suffices, in the second neither value does, and in the third only the strength of 100 does,
    /// which meets the limit exactly.
    /// </summary>
    [Theory]
    [InlineData(50, 90, true)]
    [InlineData(50, 70, false)]
    [InlineData(100, 10, true)]
    public void A_knights_mastery_equipment_requires_either_strength_or_energy(int strength, int energy, bool available)
    {
        // The first line of fields allows the Dark Knight from tier 2, the second lists two
        // required stats. MASTERY_DK has no field of its own.
        var item = Read(1, 1, p => p
            .AddUInt8(1).AddUInt8(CharacterClass.DarkKnight).AddUInt8(2)
            .AddUInt8(2).AddUInt8(CharacterStats.Strength).AddInt32(100).AddUInt8(CharacterStats.Energy).AddInt32(80),
            CLASS_REQUIREMENT, REQUIRED_STAT, MASTERY_DK);
        int Stat(byte stat) => stat switch { CharacterStats.Strength => strength, CharacterStats.Energy => energy, _ => 0 };
        Assert.Equal(available, item.IsAvailable(CharacterClass.DarkKnight, level: 1, Stat));
        Assert.False(item.IsAvailable(CharacterClass.Elf, level: 1, Stat));
        // The tier is a lower limit: 1 is refused, and 2 is enough.
        Assert.Equal([false, true], new byte[] { 1, 2 }.Select(tier => item.IsClassAllowed(new CharacterClassData(CharacterClass.DarkKnight, tier, 0, 1, 1))));
    }

    [Fact]
    public void Timers_start_when_the_item_is_received()
    {
        // Both flags share one timer field.
        var item = Read(1, 1, p => p.AddInt32(10), EXPIRE, RETURN_NPC);
        Assert.Equal(10, item.GetRemainTimer(ItemTimer.ID.EXPIRE));
        // Leaves 7.5 of the 10 seconds, which are reported as 8, while GetTimer still returns the
        // full duration.
        Game.Step(2.5);
        Assert.Equal((8, 10), (item.GetRemainTimer(ItemTimer.ID.EXPIRE), item.GetTimer(ItemTimer.ID.EXPIRE)));
        // Far more time than is left, so the remaining time has to stop at 0 and not become
        // negative.
        Game.Step(60);
        Assert.Equal(0, item.GetRemainTimer(ItemTimer.ID.EXPIRE));
    }

    [Fact]
    public void Names_include_the_properties_of_the_item()
    {
        TestTexts.Load((LanguageFile.Text, 472, "luck"), (LanguageFile.Text, 473, "option"), (LanguageFile.Text, 800, "Fine"), (LanguageFile.Text, 306, "fine"),
            (LanguageFile.Text, 307, "set"), (LanguageFile.ItemName, 5, "Oar"), (LanguageFile.ItemSetOptionName, 3, "Reef"));
        // The name in the packet is only a fallback. A text is loaded for id 5, so Oar replaces
        // the question mark, and the set id 3 adds Reef. VALID_EXCELLENT has no field here.
        var oar = Read(5, 1, p => p.AddString("?").AddUInt8(9).AddUInt8(1).AddUInt8(2).AddUInt8(0).AddUInt16(3).AddUInt8(0).AddInt32(0).AddUInt8(0).AddUInt8(0),
            NAME, LEVEL, LUCK, ADDITIONAL_OPTION, ANCIENT, VALID_EXCELLENT);
        Assert.Equal("Fine Reef Oar +9 +luck +option", Item.GetName(oar, additional: true, loot: true));
        Assert.Equal("<color=#FFFFFFFF>Fine Reef Oar +9</color>", Item.GetItemNameWithColor(oar));
        Assert.Equal("<color=#BBA3F7>set</color> - <color=#83B5EE>luck</color> - <color=#83B5EE>option</color>", oar.BuildAttributesPreview());

        // No item name is loaded for this id, so the name from the packet is used. The count comes
        // from the stack, and the level of 9 must not appear.
        var coins = Read(8200, 3, p => p.AddString("Coins").AddUInt8(9).AddInt32(3).AddInt32(9), NAME, LEVEL, STACK);
        Assert.Equal("Coins x3", Item.GetName(coins, additional: false, loot: true));
        Assert.Equal("", Item.GetName(null, additional: true, loot: true));
    }

    /// <summary>
    /// A currency amount comes first, shortened for Zen and written in full for other items. If it
    /// is 0, the durability serves as the count, and a count of 1 is shown only if single stacks
    /// are asked for. The durability of a Raven is no count, so its slot stays empty.
    /// </summary>
    [Theory]
    [InlineData(Item.Zen, 1, 1_234_567, false, "1M")]
    [InlineData(3, 1, 1_234_567, false, "1.234.567")]
    [InlineData(3, 1, 0, false, "")]
    [InlineData(3, 1, 0, true, "1")]
    [InlineData(3, 2, 0, false, "2")]
    [InlineData(Item.Raven, 40, 0, true, "")]
    public void A_slot_shows_the_amount_or_count_of_its_item(ushort id, int durability, long amount, bool single, string text)
    {
        var item = Read(id, durability, p => p.AddInt64(amount).AddInt32(1).AddInt32(9), CURRENCY_AMOUNT, STACK);
        Assert.Equal(text, item.BuildTargetText(isDurability: false, isSingleStack: single));
    }

    [Fact]
    public void Colours_depend_on_the_colour_id_or_the_durability()
    {
        Assert.Equal("F0796B", ItemColorType.GetColorString(ItemColorType.LOW_LEVEL));
        // Ids without a colour give white instead of an error.
        foreach (var unknownId in (int[])[5, 255]) Assert.Equal("FFFFFF", ItemColorType.GetColorString(unknownId));
        // Nearly broken is red, slightly worn is green and undamaged is white. Infinity is what a
        // floating-point division by a maximum of 0 gives, and it must give a colour, too.
        Assert.Equal(["FF0000", "00FF00", "FFFFFF", "FFFFFF"],
            new[] { 0.05f, 0.95f, 1, float.PositiveInfinity }.Select(fraction => ItemDurabilityState.GetColor(fraction).RgbHex));
    }
}
