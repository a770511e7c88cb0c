using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.World.CharacterStats;
using static Talveria.Client.World.EquipmentType;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Calculates the kind, values and requirements of items.</summary>
static class Ratings
{
    /// <summary>The item group of helms. The groups of the other pieces of armour follow it.</summary>
    const int FIRST_ARMOUR_GROUP = 7;

    const int LAST_TIER = 3;

    /// <summary>The only tier whose items come in several qualities.</summary>
    const int QUALITY_TIER = 2;

    /// <summary>Item levels above this one count twice in <see cref="Grown"/>.</summary>
    const int SAFE_LEVEL = 9;

    /// <summary>The ids of two item attributes.</summary>
    const uint LIFE = 6, DAMAGE = 10;

    /// <summary>The ids of the texts in ItemKind1 and ItemKind2.</summary>
    enum Family { Weapon = 1, Shield, Armour, Wings, Jewellery, Companion, Potion, Jewel, Material, Scroll = 11, Ticket }
    enum Sort
    {
        None, Helm = 16, Wings = 21, Ring = 23, Amulet, Earring, Companion, Potion = 28, Food, Scroll = 31, Ticket = 33, Material, Chest = 36,
        Jewel = ItemKind2.JEWEL, Seed, Gem, Raven = 91,
    }

    // By tier: the base damage and defence, and the required stat and level.
    static readonly int[] s_damage = [6, 28, 240];
    static readonly int[] s_defense = [1, 3, 10];
    static readonly int[] s_requiredStat = [10, 15, 120];
    static readonly int[] s_requiredLevel = [0, 0, 100];

    /// <summary>
    /// The required level of weapons and armour of the second tier, by quality. Each quality brings their values a fifth closer to the
    /// third tier.
    /// </summary>
    static readonly int[] s_qualityLevel = [0, 20, 35, 55, 75];

    static readonly byte[] s_qualityColor =
        [ItemColorType.COMMON, ItemColorType.OPTION, ItemColorType.PVP, ItemColorType.ARCHANGEL, ItemColorType.LEGENDARY];

    // By slot: the factor for the defence of a shield and of each piece of armour.
    static readonly int[] s_defenseFactor = [0, 3, 2, 4, 3, 1, 2];

    public static int BestQuality => s_qualityColor.Length;

    /// <summary>The fields of a quality in the item record.</summary>
    /// <param name="grade">From 1 (common) to <see cref="BestQuality"/>.</param>
    public static (byte Quality, byte ColorId, bool DisplayFrame, byte MaxLevel) QualityOf(int grade) =>
        ((byte)grade, s_qualityColor[grade - 1], grade > 1, 0);

    /// <summary>Sets an item's quality. Grade 1 and the other tiers have none.</summary>
    public static Thing WithQuality(Thing thing, int grade) => grade > 1 && thing.Info.Tier == QUALITY_TIER ? thing with { Quality = QualityOf(grade) } : thing;

    /// <summary>The best quality of the second tier that can be worn at a level.</summary>
    public static int BestQualityFor(int level) => Array.FindLastIndex(s_qualityLevel, least => least <= level) + 1;

    /// <summary>An item's tier, from 0. Qualities above common add fractions.</summary>
    public static float TierPosition(Thing thing) => Math.Clamp(thing.Info.Tier, 1, LAST_TIER) - 1 + QualityStep(thing) / (float)s_qualityLevel.Length;

    /// <summary>Steps of quality above common; 0 outside the second tier.</summary>
    static int QualityStep(Thing thing) => thing is { Info.Tier: QUALITY_TIER, Quality: { } quality } && Upgrades.IsWeaponOrArmour(thing)
        ? Math.Clamp(quality.Quality - 1, 0, s_qualityLevel.Length - 1) : 0;

    /// <summary>The values that an upgrade to the next tier improves.</summary>
    public static int[] CombatValues(Thing thing)
    {
        var whole = thing.WithCalculatedValues();
        return [whole.Damage?.Min ?? 0, whole.Damage?.Max ?? 0, whole.AttackSpeed ?? 0, whole.WizardryPower ?? 0, whole.CursePower ?? 0, whole.PetPower ?? 0,
            whole.Defense ?? 0, whole.DefenseSuccessRate ?? 0];
    }

    static int Interpolate(int[] tiers, float tierPosition) =>
        (int)MathF.Round(float.Lerp(tiers[(int)tierPosition], tiers[Math.Min((int)tierPosition + 1, LAST_TIER - 1)], tierPosition % 1));

    /// <summary>An item's durability. If a new level has raised the maximum, the lost points stay lost, and 0 stays 0.</summary>
    /// <param name="max">The maximum at the item's level.</param>
    static ushort DurabilityOf(Thing thing, ushort max) => thing.Durability switch
    {
        null => max,
        (0, _) => 0,
        var (now, oldMax) => (ushort)Math.Clamp(now + max - oldMax, 1, max),
    };

    public static Thing Complete(Thing thing)
    {
        thing = Classify(thing);
        if (thing.Info is not { Slot: >= 0, Kind: not (ItemKind2.ARROW or ItemKind2.BOLT) } info) return thing;
        var tier = Math.Clamp(info.Tier, 1, LAST_TIER) - 1;
        var tierPosition = TierPosition(thing);
        var qualityStep = QualityStep(thing);
        var level = qualityStep > 0 ? s_qualityLevel[qualityStep] : s_requiredLevel[tier];
        var durability = (ushort)(info.Slot is PET or MOUNT ? 255 : 40 + 30 * tier + 2 * thing.Level);
        thing = thing with
        {
            Durability = (DurabilityOf(thing, durability), durability),
            RequiredLevel = thing.RequiredLevel ?? (level > 0 ? level : null),
        };
        return WithOptions(info switch
        {
            { Slot: WEAPON_01 } or { Kind: ItemKind2.BOOK or ItemKind2.MAGIC_BOOK } => WithRequiredStat(WithWeaponValues(thing, tierPosition), tierPosition),
            { Slot: > WEAPON_02 and <= BOOTS } or { Kind: ItemKind2.SHIELD } => WithRequiredStat(WithArmourValues(thing, tierPosition), tierPosition),
            { Slot: WINGS } => thing with
            {
                Defense = thing.Defense ?? Grown(thing, 5 * s_defense[tier]),
                DamageIncrease = thing.DamageIncrease ?? 10 * (tier + 1) + thing.Level,
                DamageAbsorb = thing.DamageAbsorb ?? 6 * (tier + 1) + thing.Level,
            },
            { Slot: PENDANT } => WithResistance(thing, tier, new(DAMAGE, Grown(thing, 3 + 3 * tier), OptionCodes.POINTS, ItemColorType.OPTION)),
            { Slot: RING_01 } => WithResistance(thing, tier, new(LIFE, Grown(thing, 20 + 30 * tier), OptionCodes.POINTS, ItemColorType.OPTION)),
            { Slot: EARRING_L or EARRING_R } when thing.EarringOptions.Count == 0 =>
                thing with { EarringOptions = [.. OptionTables.EarringOptionsOf(thing).Take(1)] },
            _ when thing.Id == LANTERN_MOTH => thing with { StatAttributes = [new(LIFE, 50, OptionCodes.POINTS, ItemColorType.OPTION)] },
            _ when thing.Id == POCKET_CRAB => thing with { DamageAbsorb = thing.DamageAbsorb ?? 5 },
            { Slot: MOUNT } => thing with { BaseLevel = thing.BaseLevel ?? tier + 1 },
            { Slot: PENTAGRAM } => thing with
            {
                ElementalDamage = thing.ElementalDamage ?? (Grown(thing, 6), Grown(thing, 10)),
                ElementalDefense = thing.ElementalDefense ?? Grown(thing, 6),
            },
            _ => thing,
        });
    }

    /// <summary>Sets the kinds, which the tooltip names.</summary>
    static Thing Classify(Thing thing)
    {
        const ushort FIRST_GEM = 6159, LAST_GEM = 6168, FIRST_SEED = 6204, LAST_SPHERE = 6261, SCROLL_GROUP = 15;

        var (first, second) = (thing.Info.Slot, thing.Id) switch
        {
            (WEAPON_02, _) when thing.Info.Kind is 0 => (Family.Companion, Sort.Raven),
            (WEAPON_02, _) when thing.Info.Kind is ItemKind2.SHIELD => (Family.Shield, Sort.None),
            (WEAPON_01 or WEAPON_02, _) => (Family.Weapon, Sort.None),
            ( >= HELM and <= BOOTS, _) => (Family.Armour, Sort.Helm + (thing.Info.Slot - HELM)),
            (WINGS, _) => (Family.Wings, Sort.Wings),
            (PET or MOUNT, _) => (Family.Companion, Sort.Companion),
            (PENDANT, _) => (Family.Jewellery, Sort.Amulet),
            (RING_01, _) => (Family.Jewellery, Sort.Ring),
            ( >= 0, _) => (Family.Jewellery, Sort.Earring),
            (_, APPLE or ALE) => (Family.Potion, Sort.Food),
            (_, >= SMALL_HEALING_POTION and <= ANTIDOTE or GALE_ELIXIR or SHIELD_POTION) => (Family.Potion, Sort.Potion),
            (_, BRIGHT_PEARL or BOLD_PEARL or LIVING_PEARL or MAKERS_PEARL or GUARDIAN_PEARL or CONCORD_PEARL) => (Family.Jewel, Sort.Jewel),
            (_, >= FIRST_GEM and <= LAST_GEM) => (Family.Jewel, Sort.Gem),
            (_, >= FIRST_SEED and <= LAST_SPHERE) => (Family.Material, Sort.Seed),
            (_, CRATE) => (Family.Material, Sort.Chest),
            (_, var id) when id == RETURN_SCROLL || id / Thing.GROUP == SCROLL_GROUP => (Family.Scroll, Sort.Scroll),
            (_, TRANSFER_LETTER or NAME_TICKET or CLASS_TICKET or REBIRTH_TALISMAN) => (Family.Ticket, Sort.Ticket),
            _ => (Family.Material, Sort.Material),
        };
        return thing with { Kind1 = thing.Kind1 ?? (byte)first, Kind2 = thing.Kind2 is null or 0 ? (byte)second : thing.Kind2 };
    }

    /// <summary>
    /// Raises a value by the item's level. Each level adds a sixth, and at least 1. Levels above <see cref="SAFE_LEVEL"/> count twice,
    /// and excellent or ancient items count as three levels higher.
    /// </summary>
    static int Grown(Thing thing, int plain)
    {
        var riskyLevels = Math.Max(0, thing.Level - SAFE_LEVEL);
        var extraLevels = thing.Excellent != 0 || thing.Ancient is not null ? 3 : 0;
        return plain + (thing.Level + riskyLevels + extraLevels) * Math.Max(6, plain) / 6;
    }

    static bool IsMagic(Thing thing) =>
        thing.Info.Kind is ItemKind2.STAFF or ItemKind2.STICK or ItemKind2.BOOK
        or ItemKind2.RUNIC_MACE or ItemKind2.MAGIC_GUN or ItemKind2.MAGIC_BOOK or ItemKind2.ORB;

    static Thing WithWeaponValues(Thing thing, float tierPosition)
    {
        var isHeavy = thing.Info.Hands == 2;
        // Two-handed weapons have a third more damage. Magic weapons have half, because they also have magic power.
        var baseDamage = Interpolate(s_damage, tierPosition) * (isHeavy ? 4 : 3) / (IsMagic(thing) ? 6 : 3);
        // The pickaxe is a tool, not a weapon.
        var damage = thing.Id == Item.PandoraPickaxe ? 2 : Grown(thing, baseDamage);
        var power = 20 + (int)(10 * tierPosition) + 2 * thing.Level;
        if (thing.Info.Kind == ItemKind2.BOOK) return thing with { CursePower = thing.CursePower ?? power };
        if (IsMagic(thing)) thing = thing with { WizardryPower = thing.WizardryPower ?? power };
        if (thing.Info.Kind == ItemKind2.SCEPTER) thing = thing with { PetPower = thing.PetPower ?? power };
        if (thing.Info.Slot != WEAPON_01) return thing;
        return thing with
        {
            // Each point raises the minimum or the maximum, so that every level makes a difference.
            Damage = thing.Damage ?? (damage / 2, (damage + 1) / 2 + damage / 6 + 1),
            AttackSpeed = thing.AttackSpeed ?? (isHeavy ? 30 : 35) + (int)(5 * tierPosition),
        };
    }

    static Thing WithArmourValues(Thing thing, float tierPosition)
    {
        int[] pieceDefense = [.. s_defense.Select(points => s_defenseFactor[thing.Info.Slot] * points)];
        thing = thing with { Defense = thing.Defense ?? Grown(thing, Interpolate(pieceDefense, tierPosition)) };
        if (thing.Info.Slot == WEAPON_02)
            return thing with { DefenseSuccessRate = thing.DefenseSuccessRate ?? Grown(thing, 4 * Interpolate(s_defense, tierPosition)) };
        if (thing.Ancient is not { Pieces.Count: 0 } set) return thing;

        // The pieces of a set have the same index in the five groups of armour. Two pieces give defence, three life, four skill damage,
        // and five double and critical hits.
        return thing with
        {
            Ancient = set with
            {
                Pieces = [.. Enumerable.Range(FIRST_ARMOUR_GROUP, BOOTS - HELM + 1)
                    .Select(group => new Thing((ushort)(group * Thing.GROUP + thing.Id % Thing.GROUP)))],
                Options = [(2, [new(7, 20, false)]), (3, [new(8, 150, false)]), (4, [new(10, 25, false)]), (5, [new(13, 5, false), new(11, 40, false)])],
            },
        };
    }

    /// <summary>Adds the required stat, which is the main one of the item's classes.</summary>
    static Thing WithRequiredStat(Thing thing, float tierPosition)
    {
        if (thing.RequiredStat.Count > 0) return thing;
        var stat = thing.Info.Classes switch
        {
            [CharacterClass.Elf or CharacterClass.Slayer or CharacterClass.GunCrusher or CharacterClass.IllusionKnight] => Agility,
            [CharacterClass.DarkWizard or CharacterClass.Summoner or CharacterClass.RuneWizard or CharacterClass.WhiteMage or CharacterClass.Mage] =>
                Energy,
            _ => IsMagic(thing) ? Energy : Strength,
        };
        // Upgraded gear of the first two tiers stays usable for beginners.
        var forLevel = tierPosition == LAST_TIER - 1 ? 8 * thing.Level : 0;
        return thing with { RequiredStat = [(stat, Interpolate(s_requiredStat, tierPosition) + forLevel)] };
    }

    /// <summary>Sets which rows of the client's tables describe the item's options, and the value of its added option.</summary>
    static Thing WithOptions(Thing thing)
    {
        (byte Excellent, byte Harmony, byte Added) rows = thing switch
        {
            _ when IsMagic(thing) => (1, 2, 1),
            { Info.Slot: WEAPON_01 or PENDANT } => (1, 1, 0),
            { Info.Slot: WINGS } => (3, 3, 0),
            { Info.Kind: ItemKind2.SHIELD } => (2, 3, 3),
            _ => (2, 3, 2),
        };
        return thing with
        {
            ExcellentType = thing.ExcellentType ?? rows.Excellent,
            HarmonyType = thing.HarmonyType ?? rows.Harmony,
            OptionMap = thing is { Option: > 0 and < byte.MaxValue, OptionMap.Count: 0 } ? [(rows.Added, (ushort)(4 * thing.Option))] : thing.OptionMap,
        };
    }

    /// <summary>Adds the resistance and the attribute of jewellery.</summary>
    static Thing WithResistance(Thing thing, int tier, ItemStatAttributeData gift) => thing with
    {
        Resistance = thing.Resistance.Count > 0 ? thing.Resistance : [(ResistanceOf(thing.Id), (byte)(10 * (tier + 1) + 2 * thing.Level))],
        StatAttributes = thing.StatAttributes.Count > 0 ? thing.StatAttributes : [gift],
    };

    /// <summary>The resistance that fits the name of a piece of jewellery: ice, poison, lightning, or else fire.</summary>
    static byte ResistanceOf(ushort id) => id switch { RIME_RING => 0, STINGRAY_RING => 1, STORM_PENDANT => 2, _ => 3 };
}
