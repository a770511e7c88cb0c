using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.World.CharacterStats;
using static Talveria.Client.World.EquipmentType;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>What a thing is, gives and asks for. The first two tiers suit a beginner; the third has to be grown into.</summary>
static class Ratings
{
    /// <summary>The group of items to which helms belong. The other pieces of armour follow, a group for each.</summary>
    const int FIRST_ARMOUR_GROUP = 7;

    /// <summary>The last of the tiers, and the one whose things come in several qualities.</summary>
    const int LAST_TIER = 3, FINE_TIER = 2;

    /// <summary>Up to this level the values of a thing rise evenly. See <see cref="Grown"/>.</summary>
    const int SAFE_LEVEL = 9;

    /// <summary>The numbers of life and damage among the attributes of items.</summary>
    const uint LIFE = 6, DAMAGE = 10;

    /// <summary>The numbers of the texts in ItemKind1 and in ItemKind2.</summary>
    enum Family { Weapon = 1, Shield, Armour, Wings, Jewellery, Companion, Potion, Jewel, Material, Scroll = 11, Ticket }
    enum Sort
    {
        None, Helm = 16, Wings = 21, Ring = 23, Amulet, Earring, Companion, Potion = 28, Food, Scroll = 31, Ticket = 33, Material, Chest = 36,
        Jewel = ItemKind2.JEWEL, Seed, Gem, Raven = 91,
    }

    // By tier: what a plain piece gives, and the stat and the level that it asks for.
    static readonly int[] s_damage = [6, 28, 240];
    static readonly int[] s_defense = [1, 3, 10];
    static readonly int[] s_need = [10, 15, 120];
    static readonly int[] s_level = [0, 0, 100];

    /// <summary>
    /// The level from which on a character can wear arms of the second tier, by their quality. Each quality brings them a fifth of the
    /// way to the third tier.
    /// </summary>
    static readonly int[] s_fineLevel = [0, 20, 35, 55, 75];

    static readonly byte[] s_qualityColor =
        [ItemColorType.COMMON, ItemColorType.OPTION, ItemColorType.PVP, ItemColorType.ARCHANGEL, ItemColorType.LEGENDARY];

    // By slot: the share of a shield and of each piece of armour in the defence.
    static readonly int[] s_cover = [0, 3, 2, 4, 3, 1, 2];

    public static int BestQuality => s_qualityColor.Length;

    /// <summary>A quality as the game is told of it.</summary>
    /// <param name="grade">From 1, the common one, to <see cref="BestQuality"/>.</param>
    public static (byte Quality, byte ColorId, bool DisplayFrame, byte MaxLevel) QualityOf(int grade) =>
        ((byte)grade, s_qualityColor[grade - 1], grade > 1, 0);

    /// <summary>The thing at that quality, which only the second tier has. The common one stays unset.</summary>
    public static Thing Refined(Thing thing, int grade) => grade > 1 && thing.Info.Tier == FINE_TIER ? thing with { Quality = QualityOf(grade) } : thing;

    /// <summary>The best quality of the second tier that somebody of this level can wear.</summary>
    public static int QualityDue(int level) => Array.FindLastIndex(s_fineLevel, least => least <= level) + 1;

    /// <summary>Where a thing stands between the tiers, the first of which is 0.</summary>
    public static float Rung(Thing thing) => Math.Clamp(thing.Info.Tier, 1, LAST_TIER) - 1 + Fineness(thing) / (float)s_fineLevel.Length;

    /// <summary>How many qualities a thing of the second tier is above the common one.</summary>
    static int Fineness(Thing thing) => thing is { Info.Tier: FINE_TIER, Quality: { } quality } && Upgrades.IsArms(thing)
        ? Math.Clamp(quality.Quality - 1, 0, s_fineLevel.Length - 1) : 0;

    /// <summary>All that a weapon or a piece of armour gives by itself.</summary>
    public static int[] Powers(Thing thing)
    {
        var whole = thing.Complete();
        return [whole.Damage?.Min ?? 0, whole.Damage?.Max ?? 0, whole.AttackSpeed ?? 0, whole.WizardryPower ?? 0, whole.CursePower ?? 0, whole.PetPower ?? 0,
            whole.Defense ?? 0, whole.DefenseSuccessRate ?? 0];
    }

    /// <summary>A value for a thing that stands between two tiers.</summary>
    static int At(int[] tiers, float rung) =>
        (int)MathF.Round(float.Lerp(tiers[(int)rung], tiers[Math.Min((int)rung + 1, LAST_TIER - 1)], rung % 1));

    /// <summary>
    /// The durability that a thing has left. What has worn off stays off when a level brings more, and what is worn out stays so.
    /// </summary>
    /// <param name="life">The thing's whole durability at its level.</param>
    static ushort LeftOf(Thing thing, ushort life) => thing.Durability switch
    {
        null => life,
        (0, _) => 0,
        var (now, most) => (ushort)Math.Clamp(now + life - most, 1, life),
    };

    public static Thing Complete(Thing thing)
    {
        thing = Classify(thing);
        if (thing.Info is not { Slot: >= 0, Kind: not (ItemKind2.ARROW or ItemKind2.BOLT) } info) return thing;
        var tier = Math.Clamp(info.Tier, 1, LAST_TIER) - 1;
        var rung = Rung(thing);
        var level = rung > tier ? s_fineLevel[Fineness(thing)] : s_level[tier];
        var life = (ushort)(info.Slot is PET or MOUNT ? 255 : 40 + 30 * tier + 2 * thing.Level);
        thing = thing with
        {
            Durability = (LeftOf(thing, life), life),
            RequiredLevel = thing.RequiredLevel ?? (level > 0 ? level : null),
        };
        return WithOptions(info switch
        {
            { Slot: WEAPON_01 } or { Kind: ItemKind2.BOOK or ItemKind2.MAGIC_BOOK } => Demanding(Weapon(thing, rung), rung),
            { Slot: > WEAPON_02 and <= BOOTS } or { Kind: ItemKind2.SHIELD } => Demanding(Armour(thing, rung), rung),
            { Slot: WINGS } => thing with
            {
                Defense = thing.Defense ?? Grown(thing, 5 * s_defense[tier]),
                DamageIncrease = thing.DamageIncrease ?? 10 * (tier + 1) + thing.Level,
                DamageAbsorb = thing.DamageAbsorb ?? 6 * (tier + 1) + thing.Level,
            },
            { Slot: PENDANT } => Guarding(thing, tier, new(DAMAGE, Grown(thing, 3 + 3 * tier), OptionCodes.POINTS, ItemColorType.OPTION)),
            { Slot: RING_01 } => Guarding(thing, tier, new(LIFE, Grown(thing, 20 + 30 * tier), OptionCodes.POINTS, ItemColorType.OPTION)),
            { Slot: EARRING_L or EARRING_R } when thing.EarringOptions.Count == 0 =>
                thing with { EarringOptions = [.. OptionTables.Earrings(thing).Take(1)] },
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

    /// <summary>Adds the kinds by which a tooltip names a thing.</summary>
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
    /// A value that rises with a thing's level. Each level adds a sixth, and at least one. Levels that are risky to reach count twice,
    /// and an excellent or ancient thing has three more.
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

    static Thing Weapon(Thing thing, float rung)
    {
        var isHeavy = thing.Info.Hands == 2;
        // A weapon for two hands has a third more force. A magic one has half, because it has its power besides.
        var plainForce = At(s_damage, rung) * (isHeavy ? 4 : 3) / (IsMagic(thing) ? 6 : 3);
        // The pickaxe is a tool, not a weapon.
        var force = thing.Id == Item.PandoraPickaxe ? 2 : Grown(thing, plainForce);
        var power = 20 + (int)(10 * rung) + 2 * thing.Level;
        if (thing.Info.Kind == ItemKind2.BOOK) return thing with { CursePower = thing.CursePower ?? power };
        if (IsMagic(thing)) thing = thing with { WizardryPower = thing.WizardryPower ?? power };
        if (thing.Info.Kind == ItemKind2.SCEPTER) thing = thing with { PetPower = thing.PetPower ?? power };
        if (thing.Info.Slot != WEAPON_01) return thing;
        return thing with
        {
            // Each point of force raises one of the two, so that every level of a weapon shows.
            Damage = thing.Damage ?? (force / 2, (force + 1) / 2 + force / 6 + 1),
            AttackSpeed = thing.AttackSpeed ?? (isHeavy ? 30 : 35) + (int)(5 * rung),
        };
    }

    static Thing Armour(Thing thing, float rung)
    {
        int[] pieceDefense = [.. s_defense.Select(points => s_cover[thing.Info.Slot] * points)];
        thing = thing with { Defense = thing.Defense ?? Grown(thing, At(pieceDefense, rung)) };
        if (thing.Info.Slot == WEAPON_02) return thing with { DefenseSuccessRate = thing.DefenseSuccessRate ?? Grown(thing, 4 * At(s_defense, rung)) };
        if (thing.Ancient is not { Pieces.Count: 0 } set) return thing;

        // The pieces of a set have one index in the five groups of armour. Two of them give defence, three life, four the damage of skills,
        // and all five double hits and critical ones.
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

    /// <summary>Makes a piece ask for the stat that its users have most of.</summary>
    static Thing Demanding(Thing thing, float rung)
    {
        if (thing.RequiredStat.Count > 0) return thing;
        var stat = thing.Info.Classes switch
        {
            [CharacterClass.Elf or CharacterClass.Slayer or CharacterClass.GunCrusher or CharacterClass.IllusionKnight] => Agility,
            [CharacterClass.DarkWizard or CharacterClass.Summoner or CharacterClass.RuneWizard or CharacterClass.WhiteMage or CharacterClass.Mage] =>
                Energy,
            _ => IsMagic(thing) ? Energy : Strength,
        };
        var forLevel = rung == LAST_TIER - 1 ? 8 * thing.Level : 0;
        return thing with { RequiredStat = [(stat, At(s_need, rung) + forLevel)] };
    }

    /// <summary>Says which rows of the tables the options of a thing mean, and what its added option gives.</summary>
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

    /// <summary>Gives jewellery its resistance, and the one attribute that it adds.</summary>
    static Thing Guarding(Thing thing, int tier, ItemStatAttributeData gift) => thing with
    {
        Resistance = thing.Resistance.Count > 0 ? thing.Resistance : [(ResistanceOf(thing.Id), (byte)(10 * (tier + 1) + 2 * thing.Level))],
        StatAttributes = thing.StatAttributes.Count > 0 ? thing.StatAttributes : [gift],
    };

    /// <summary>What a piece of jewellery guards against, as its name says: ice, poison or lightning. All others guard against fire.</summary>
    static byte ResistanceOf(ushort id) => id switch { RIME_RING => 0, STINGRAY_RING => 1, STORM_PENDANT => 2, _ => 3 };
}
