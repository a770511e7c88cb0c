/*
 * Builds lists of demonstration items and hands them to players through chat commands. ForClass
 * turns the outfit of a class into a lookup by slot, lets Gear make changed copies of its pieces,
 * and appends accessories and other items that are the same for all classes. Previews starts from
 * the same lookup, but fills fields with codes for results that are still undecided. CurioAnswers
 * registers the commands in its constructor: the hero command raises stats and gives the samples
 * plus a stock of materials until that has succeeded once, while the other two commands give their
 * items on each use.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;
using static Talveria.Realm.ItemId;
using static Talveria.Realm.OptionCodes;

namespace Talveria.Realm;

/// <summary>Sample items that together have every kind of option. The chat command #hero gives one of each.</summary>
public static class SampleItems
{
    /// <summary>
    /// Names by look for colour ids that ItemColorType names by use, so GOLD is the id of LEVEL.
    /// They go into the ColorId fields of attributes, groups and qualities.
    /// </summary>
    const byte BONE = ItemColorType.COMMON, BLUE = ItemColorType.OPTION, GOLD = ItemColorType.LEVEL, GREEN = ItemColorType.EXCELLENT;
    const byte TEAL = ItemColorType.LEGENDARY, VIOLET = ItemColorType.ANCIENT;

    /// <summary>
    /// Divided by Thing.GROUP (512), the ids from here to JELLYLING fall in groups 12 and 13, for
    /// example 6147 / 512 = 12 and 6717 / 512 = 13. Only groups 14 and 17 stack by default, so
    /// these items are created with a count of 1.
    /// </summary>
    const ushort STORM_GULL_WINGS = 6147, WINGS_OF_THE_LONG_WIND = 6180, LEFT_EARRING = 6716, RIGHT_EARRING = 6717;
    const ushort PENTAGRAM = 6344, ERRTEL_OF_ANGER = 6365, ERRTEL_OF_BLESSING = 6375, WATER_SPHERE = 6245, GREAT_WATER_SPHERE = 6251;
    const ushort JELLYLING = 6707;

    /// <summary>
    /// One instance serves as a loose gem and as the content of gem sockets. That works because a
    /// Thing is immutable and each variation is a copy made with "with".
    /// </summary>
    static readonly Thing s_gem = new(EMBER_JEWEL) { GemAttributes = [new(10, 12, POINTS, BLUE), new(17, 2, PERCENT, BLUE)] };
    /// <summary>
    /// The order of the options matters: the position in this list is sent as the rank, so option 3
    /// with grade 4 is rank index 1.
    /// </summary>
    static readonly Thing s_errtel = new(ERRTEL_OF_ANGER) { Element = ElementAttributeType.WATER, ErrtelOptions = [new(1, 7), new(3, 4), new(5, 0)] };

    /// <summary>The samples for a class, with its own weapon and armour.</summary>
    public static List<Thing> ForClass(byte classId) => [.. Gear(OutfitOf(classId)), .. Accessories(), .. OtherItems()];

    /// <summary>
    /// Keyed by slot so that callers can pick pieces by equipment type. ToDictionary throws if two
    /// pieces share a slot, and the indexers in Gear and Previews throw if a slot is missing, so
    /// the tier 3 outfit of a class needs a first weapon, helm, armour, pants, gloves and boots.
    /// The new items have only an id; the data of ItemList is added later.
    /// </summary>
    static Dictionary<byte, Thing> OutfitOf(byte classId) =>
        ItemList.Outfit(classId, tier: 3).ToDictionary(static piece => piece.Slot, static piece => new Thing(piece.Item));

    /// <summary>
    /// The first weapon appears twice, as two independent copies: one with excellent options, the
    /// other with marks and a PvP option. Excellent is a bit mask, so 0b110010 sets bits 1, 4 and
    /// 5, and 0b111 sets bits 0 to 2. Durability is (now, max), so (61, 122) is a half-worn weapon.
    /// </summary>
    static Thing[] Gear(Dictionary<byte, Thing> outfit) =>
    [
        outfit[EquipmentType.WEAPON_01] with
        {
            Level = 11, Luck = 1, Option = 4, Excellent = 0b110010, HarmonyEnhanced = [new(1, 2)], Durability = (61, 122),
        },
        outfit[EquipmentType.ARMOR] with
        {
            Level = 9, Ancient = new(2, CharacterStats.Vitality, 10), HarmonyEnhanced = [new(1, 2), new(2, 3)], HarmonyBonus = 1, MasteryBonus = 3,
        },
        outfit[EquipmentType.BOOTS] with
        {
            Level = 7, Sockets = [SocketWith(new(WATER_SPHERE) { Level = 2 }), SocketWith(new(GREAT_WATER_SPHERE) { Level = 3 }), new()], SocketBonus = 3,
            GemSockets = [new(0, s_gem), new(1, new(STORM_JEWEL) { GemAttributes = [new(7, 80, POINTS, BLUE)] }), new(2), new(3)],
        },
        outfit[EquipmentType.GLOVES] with
        {
            Level = 5, Quality = (5, TEAL, true, 15), StatAttributes = [new(1, 12, POINTS, BONE)], QualityAttributes = [new(16, 5, POINTS, TEAL)],
            RandomAttributes = [new(26, 3, PERCENT, GREEN)], Attributes = [new(2, true, GOLD, [new(13, 14, POINTS)])],
        },
        outfit[EquipmentType.WEAPON_01].WithFlags(BIND, WAREHOUSE) with { Level = 13, OptionPvP = 1 },
        outfit[EquipmentType.HELM] with { Level = 6, Luck = 1, Option = 2, MasteryBonus = 4 },
        outfit[EquipmentType.PANTS] with { Level = 6, Ancient = new(2, CharacterStats.Agility, 5), Excellent = 0b111 },
    ];

    /// <summary>
    /// The result is declared non-null with "!", which checks nothing at run time, so pass only
    /// spheres for which OptionTables has a socket.
    /// </summary>
    static SeedSocket SocketWith(Thing sphere) => OptionTables.SocketWith(sphere)!;

    /// <summary>
    /// Several entries show a contrast. The pentagram has one filled and two open sockets. MANTA
    /// sets an elite option of 0, while STRIDER leaves it null, which is sent as 255. The marks
    /// RETURN_NPC and EXCHANGE_TIME change what Expire counts down to.
    /// </summary>
    static Thing[] Accessories() =>
    [
        new(WINGS_OF_THE_LONG_WIND) { Level = 9, WingsGradedOptions = [new(1, 2), new(3, 3)], WingsElementalOptions = [1, 4], WingsElementalLevel = 3 },
        new(STORM_GULL_WINGS) { WingsElementalOptions = [1], SeasonPass = 0 },
        new(PENTAGRAM) { Level = 4, Element = ElementAttributeType.WATER, Errtels = [(0, s_errtel), (1, null), (2, null)] },
        new(MANTA) { Level = 6, GuardianOptions = [1, 4], GuardianEliteOption = 0, GuardianOptionChanges = (1, 3) },
        new(STRIDER) { GuardianOptions = [2], Expire = 14 * DAY },
        new(Item.Raven) { Pet = (4200, 9000, 12) },
        new Thing(POCKET_CRAB).WithFlags(EXPIRE_STATIC, SELL) with { Expire = 7 * DAY, DamageAbsorb = 10 },
        new(LEFT_EARRING) { EarringOptions = [new(1, 1), new(28, 6)], Level = 3 },
        new Thing(RIGHT_EARRING).WithFlags(RETURN_NPC) with { Expire = 2 * HOUR, SellPrice = Thing.Coins(1500) },
        new Thing(EMBER_RING).WithFlags(EXCHANGE_TIME) with { Expire = 2 * DAY, Excellent = 1 },
        new(STORM_PENDANT) { Broken = 3 * DAY, Durability = (0, 40) },
    ];

    /// <summary>Items as merchants show them, with options that are still random.</summary>
    public static List<Thing> Previews(byte classId)
    {
        var outfit = OutfitOf(classId);
        // The codes ANY (255) and ANY_BONUS (254) take the place of real option values. The
        // quality upgrade has a minimum and maximum of 1, so one of its two attributes is added,
        // for example attribute 17 with 1 to 4 percent.
        return
        [
            outfit[EquipmentType.HELM] with { Luck = ANY, Option = ANY, Harmony = (ANY, 0), MasteryBonus = ANY_BONUS, MasteryEquipmentType = 2 },
            outfit[EquipmentType.PANTS] with { UpgradeType = CHOOSES_SPECIAL, Ancient = new(2, CharacterStats.Agility, 5), Excellent = 0b111 },
            outfit[EquipmentType.GLOVES] with
            {
                QualityUpgrade = new([new(17, 1, 4, PERCENT, BLUE), new(6, 40, 120, POINTS, BLUE)], 1, 1, GOLD),
                Attributes = [new(4, false, VIOLET, [new(32, 5, PERCENT)])], GemSockets = [new(0, s_gem, IsAvailable: false)],
            },
            new(STORM_GULL_WINGS) { WingsElementalLevel = ItemDefine.MAX_WINGS_ELEMENTAL_OPTION_LEVEL },
            new(STRIDER) { GuardianOptions = [2], GuardianEliteOption = ANY_BONUS },
            new(STAR_JEWEL) { RandomGemAttributes = [[new(1, 8, POINTS, BLUE), new(2, 8, POINTS, BLUE)], [new(29, 3, PERCENT, GREEN)]] },
        ];
    }

    /// <summary>
    /// The second constructor argument is the count, so CRATE comes as 12. The last item sets
    /// Durability, whose current value of 255 is then sent in the record's header instead of its
    /// count.
    /// </summary>
    static Thing[] OtherItems() =>
    [
        s_errtel, new(ERRTEL_OF_BLESSING) { Element = ElementAttributeType.WATER }, s_gem, new(STAR_JEWEL),
        new(FIRST_SPHERE) { Level = 1 }, new(Item.PandoraPickaxe),
        new(CRATE, 12), new(GALE_ELIXIR, 10), new(LUCK_TALISMAN, 5), new(ASSEMBLY_TALISMAN, 5),
        new(NAME_TICKET), new(CLASS_TICKET), new(REBIRTH_TALISMAN),
        new(JELLYLING)
        {
            Level = 2, TovraLevel = 5, TovraType = 1, TovraAttribute = (4, 6), TovraSpecialAttribute = (3, 10), TovraBonus = 5 * HOUR,
            Durability = (255, 255),
        },
    ];
}

/// <summary>With #hero, a player gets the stats for all gear, the sample items, and materials for upgrades.</summary>
sealed class CurioAnswers : Answers
{
    /// <summary>The minimum that #hero gives to each stat of the class.</summary>
    const int HERO_STAT = 300;

    sealed class Heirlooms
    {
        /// <summary>
        /// Becomes true only when GiveOrExplain reports success, so a failed attempt leaves it
        /// false and the next hero command tries again.
        /// </summary>
        public bool AreGiven { get; set; }
    }

    static readonly Thing[] s_stock = [new(BRIGHT_PEARL, 30), new(BOLD_PEARL, 30), new(LIVING_PEARL, 20), new(BOG_ORE, 60), new(IRON_BAR, 30)];

    public CurioAnswers(PracticeRealm realm) : base(realm)
    {
        OnHeroCommand(static player =>
        {
            var character = player.Character;
            var heirlooms = player.Character.GetSaved<Heirlooms>();
            // A stat of 0 stays 0, and others are raised but never lowered: 0, 120 and 450 become
            // 0, 300 and 450. Repeating the command is therefore harmless to higher stats.
            character.Stats = [.. character.Stats.Select(static stat => stat == 0 ? 0 : Math.Max(stat, HERO_STAT))];
            // Sent after the new stats are stored and before the items are given, so the player
            // sees the stats even if the items cannot be given.
            CharacterSheet.Send(player);
            if (!heirlooms.AreGiven) heirlooms.AreGiven = Give(player, s_stock);
        });
        // Gives the samples without the stock and does not touch AreGiven, so it neither uses up
        // nor depends on the one-time gift.
        Command("curios", T("puts rare things of every kind into your bag"), static (player, _) => Give(player));
        Command("samples", T("puts things into your bag as merchants show them, with what they may turn out to have"),
            static (player, _) => player.GiveOrExplain(SampleItems.Previews(player.Character.ClassData.Id), addsPages: true));
    }

    /// <summary>
    /// Samples and extras go into a single GiveOrExplain call, so that one result covers both and
    /// can be stored in AreGiven.
    /// </summary>
    static bool Give(Session player, params Thing[] more) => player.GiveOrExplain([.. SampleItems.ForClass(player.Character.ClassData.Id), .. more], addsPages: true);
}
