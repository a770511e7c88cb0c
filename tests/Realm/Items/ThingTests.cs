/*
 * Checks the binary form of a Thing in both directions. Each of the Records pairs a thing with its
 * expected bytes in hexadecimal; the test writes the thing through Hex, compares the bytes, and
 * then lets the client's Item read them back. INNER and STAT are the bytes of s_inner and s_stat,
 * and are inserted wherever a larger record contains these two.
 */
using Talveria.Client.Items;
using Talveria.Realm;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Tests.Realm;

/// <summary>Compares item records with bytes that were written by hand.</summary>
public class ThingTests
{
    /// <summary>An item that is not in ItemList, so no data is added to it.</summary>
    static readonly Thing s_inner = new(0xABCD);
    /// <summary>
    /// Numbers are little-endian, so the id 0xABCD becomes CDAB. The count of 1 follows in two
    /// bytes.
    /// </summary>
    const string INNER = "CDAB 0100 00 00000000000000";

    /// <summary>
    /// Static members are initialised in the order of the text. Everything uses this field and
    /// s_inner, so both must stay above it.
    /// </summary>
    static readonly ItemStatAttributeData s_stat = new(1, 2, 3, 4);
    const string STAT = "01000000 02000000 03 04";

    /// <summary>An item with all fields. Most values are the number of the field's flag.</summary>
    internal static Thing Everything { get; } = new(41, 7)
    {
        Marks = [BIND, RETURN_NPC, EXPIRE_STATIC, UPGRADE_QUALITY_ATTRIBUTES],
        Name = "Né", Kind1 = 79, Kind2 = 80, Kind3 = 81, Level = 44, Luck = 45, Option = 46, OptionMap = [(1, 0x0302)], Excellent = 47,
        Ancient = new(48, 1, 2) { Pieces = [s_inner], Options = [(3, [new(4, 5, true)])] },
        Harmony = (49, 1), OptionPvP = 50, SocketBonus = 51, Resistance = [(53, 1)], RequiredClass = [(54, 1)], Damage = (56, 1),
        WizardryPower = 57, CursePower = 58, PetPower = 59, AttackSpeed = 60, Defense = 61, DefenseSuccessRate = 62,
        RequiredLevel = 63, RequiredStat = [(64, 1)],
        ElementalDamage = (65, 1), ElementalDefense = 66, ElementalDefenseSuccessRate = 67, Durability = (34, 68),
        DamageIncrease = 71, DamageAbsorb = 72, PhysicalDamage = 73, WizardryDamage = 74, CurseDamage = 75, BuffDuration = 31, Experience = 32,
        Quality = (41, 1, true, 2), QualityAttributes = [s_stat], QualityUpgrade = new([new(1, 2, 3, 4, 5)], 6, 7, 8), ItemLevel = 90, StackSize = 77,
        Box =
        [
            new(33)
            {
                // The numbers run from 1 to 19, so two swapped fields would show in the bytes.
                // IsExcellent has no number, and no byte of its own between those of Expire and
                // Quality.
                Count = (1, 2), Level = (3, 4), Luck = 5, Option = (6, 7), Ancient = 8, Sockets = (9, 10), Expire = 11, IsExcellent = true, Quality = 12,
                Kind1 = 13, Kind2 = 14, Kind3 = 15, ColorId = 16, Color = new(17, 18, 19),
            },
        ],
        RepairPrice = s_inner with { Count = 7 }, Expire = 5, Broken = 6, Pet = (52, 1, 2),
        Errtels = [(0, null), (1, s_inner with { ErrtelOptions = [new(2, 3)] })], TovraBonus = 83, GuardianOptionChanges = (84, 1),
        HarmonyEnhanced = [new(1, 2)], HarmonyBonus = 3, WingsGradedOptions = [new(113, 1)], WingsElementalOptions = [114], WingsElementalLevel = 115,
        MasteryBonus = 4, EarringOptions = [new(5, 6)], GuardianOptions = [7], GuardianEliteOption = 8, Element = 9, ErrtelOptions = [new(10, 11)],
        Sockets = [new(), new(12, 14, s_inner)], PickaxeMaps = ["a"],
        Attributes = [new(35, true, 1, [new(2, 3, 4)])], StatAttributes = [s_stat], RandomAttributes = [s_stat with { Id = 37 }],
        GemSockets = [new(38), new(1, s_inner)], RandomGemAttributes = [[s_stat], []], UpgradeType = 70, Appended = s_inner, Icon = 87, Slot = 88,
        SeasonPass = 93, SeasonPassExperience = 94, HarmonyType = 99, ExcellentType = 100, MasteryEquipmentType = 101, BaseLevel = 104, Buff = 106,
        TovraLevel = 109, TovraType = 110, TovraAttribute = (116, 1), TovraSpecialAttribute = (117, 1),
        TovraUpgrade = s_inner with { Count = 107 }, TovraEvolve = s_inner with { Count = 108 }, Equipment = new(1, 0xABCD, 2), Version = 112,
        NameColor = new(95, 1, 2), NameColorId = 96, FrameColor = new(97, 1, 2), FrameColorId = 98, SellPrice = s_inner with { Count = 118 },
    };

    /// <summary>
    /// The first line has the id, a number, the count of flag groups, and for each group its index
    /// and four bytes of flags. That number is 2200, the 34 of Durability, and the count of 7 comes
    /// later, before StackSize. The name is UTF-8 with a zero at the end. A price is written like
    /// an item with a count of one, followed by the real count: eight bytes for the 7 of
    /// RepairPrice, four for the 107 of TovraUpgrade.
    /// </summary>
    const string EVERYTHING = $"""
        2900 2200 04 00D0100080 017BF37FFF 02FFEF9FFD 033FFDFF00
        4EC3A900 4F 50 51 2C 2D 2E 01 01 0203 2F
        3000 01 02000000 01 {INNER} 01 03 01 04 05000000 01
        31 01 01 32 33 01 3501 01 3601 38000000 01000000
        39000000 3A000000 3B000000 3C000000 3D000000 3E000000 3F000000 01 40 01000000
        41000000 01000000 42000000 43000000 4400 00004842 0000003F
        47000000 48000000 49000000 4A000000 4B000000 1F000000 2000000000000000
        29 01 01 02 01 {STAT} 01 01000000 02000000 03000000 04 05 06 07 08 5A000000 07000000 4D000000
        01000000 2100 01 00FF3F0000 01000000 02000000 03 04 05 06 07 08 09 0A 0B00000000000000 0C 0D 0E 0F 10 111213
        {INNER} 0700000000000000 05000000 06000000 34000000 01000000 02000000
        02 00 00 01 01 00 0203 CDAB 0100 00 00 00 00 00 00 01 0203 00 53000000 54 01
        01 0102 03 01 01 7101 01 72 73 04 01 0506 01 07 08 09 01 0A0B 02 FF00 0C0D {INNER} 01 6100
        01 23000000 01 01 01 02000000 03000000 04 01 {STAT} 01 25000000 02000000 03 04
        02 26 00 01 01 {INNER} 01 01 02 01 {STAT} 00 46 {INNER} 5700 58
        5D000000 5E000000 63 64 65 68000000 6A00 6D 6E 74 01000000 75 01000000
        {INNER} 6B000000 {INNER} 6C000000 01 CDAB 01 0020010000 02 00 70
        5F0102 60 610102 62 {INNER} 7600000000000000
        """;

    /// <summary>
    /// The small records show single rules. Coins have a 1 where other things have their count, and
    /// the 1,500,000 follows in eight bytes as 60E316. The flags of item 7169 are in group 2 with
    /// bit 13 set, which is 2 * 32 + 13 = 77, the flag of StackSize. Flags that are set without a
    /// value, as by WithFlags, still write zeros for their fields.
    /// </summary>
    public static TheoryData<Thing, string> Records => new()
    {
        { s_inner, INNER },
        { new(Item.PandoraPickaxe), "2900 0100 00 00000000000000 00" },
        { Thing.Coins(1_500_000), "0F1C 0100 01 0104000000 60E3160000000000 00000000000000" },
        { new(7169, 84), "011C 5400 01 0200200000 54000000 64000000 00000000000000" },
        { s_inner with { Expire = 9, GemAttributes = [s_stat] }, $"CDAB 0100 02 0020000000 0100010000 09000000 00000000000000 00 01 {STAT}" },
        { s_inner.WithFlags(LEVEL, EXCHANGE_TIME), "CDAB 0100 02 0000010000 0100100000 00 00000000 00000000000000" },
        { Everything, EVERYTHING },
    };

    /// <summary>
    /// The result has no packet header, only what Write has added, so it can be compared with the
    /// records directly.
    /// </summary>
    internal static string Hex(Thing thing) => Convert.ToHexString(OutPacket.Create(0, thing.Write).GetBuffer());

    [Theory, MemberData(nameof(Records))]
    public void An_item_is_written_as_the_client_reads_it(Thing thing, string bytes)
    {
        // Split without arguments cuts at any white space, including line breaks, so the records
        // can be laid out freely.
        Assert.Equal(string.Concat(bytes.Split()), Hex(thing));
        // The byte after the record shows that the client reads exactly the record.
        var packet = new InPacket(0, Convert.FromHexString(Hex(thing) + "77"));
        Assert.Equal(thing.Id, new Item(packet).Id);
        // If the client read too little, a byte of the record would be next; if it read too much,
        // this one would already be gone.
        Assert.Equal(0x77, packet.GetUInt8());
    }
}
