using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;
using static Talveria.Client.World.EquipmentType;
using static Talveria.Realm.ItemId;
using static Talveria.Realm.OptionCodes;

namespace Talveria.Realm;

/// <summary>One attempt at an upgrade: its result, its success rate, and its cost, which is also paid on failure.</summary>
sealed record Upgrade(Thing Preview, int SuccessRate, long Price, params Thing[] Materials)
{
    /// <summary>Draws a random result. The preview then only shows what is possible.</summary>
    public Func<PracticeRealm, Thing>? RandomResult { get; init; }

    /// <summary>The item after a failure, if that damages it.</summary>
    public Thing? ResultOfFailure { get; init; }

    /// <summary>The slot of the sphere to put into the item.</summary>
    public Spot? Source { get; init; }

    /// <summary>The sphere that is taken out of the item.</summary>
    public Thing? RemovedSphere { get; init; }

    /// <summary>Only steps that can fail give reward points. Talismans that are added later do not change them.</summary>
    public int Points { get; } = SuccessRate is > 0 and < 100 ? 2 * (int)Materials.Sum(static material => material.Count) : 0;
}

/// <summary>The rules of upgrades: which items they fit, their results and their costs.</summary>
static class Upgrades
{
    const byte MAX_LEVEL = 15, MAX_OPTION = 7, MAX_HARMONIES = 2, MAX_BONUS = 5, MAX_EXCELLENT = 4;

    /// <summary>Upgrades up to the safe level always succeed. From the risky level on, a failure resets the item to the safe level.</summary>
    const byte SAFE_LEVEL = 6, RISKY_LEVEL = 9;

    const byte LUCK_BONUS = 25, HARMONY_GRADES = 4, LAST_TIER = 3;

    /// <summary>The elemental options of wings, in order. An upgrade at the highest elemental level adds the next one.</summary>
    static readonly byte[] s_elements = [1, 4, 7];

    /// <summary>The attributes that a quality upgrade can give: life, mana or critical hits.</summary>
    static readonly QualityUpgrade s_qualities = new(
        [new(6, 40, 120, POINTS, ItemColorType.OPTION), new(7, 30, 90, POINTS, ItemColorType.OPTION), new(17, 1, 4, PERCENT, ItemColorType.OPTION)],
        Min: 1, Max: 1, ItemColorType.LEVEL);

    [ItemRule]
    static Thing Mark(Thing thing)
    {
        if (thing.Info is { Slot: < 0, Kind: not ItemKind2.ERRTEL }) return thing;
        uint[] flags = [.. UpgradeKind.All.Where(kind => Fits(kind.Tab, thing)).Select(static kind => kind.Flag)];
        return flags.Length == 0 ? thing : thing.WithFlags([ItemChainedFlag.UPGRADE_AVAILABLE, .. flags]);
    }

    public static bool Fits(UIItemUpgradeTab tab, Thing thing) => tab switch
    {
        LEVEL => thing.Level < MAX_LEVEL && (IsWeaponOrArmour(thing) || thing.Info.Slot is WINGS or PENDANT or RING_01 or PENTAGRAM),
        OPTION => thing.Option < MAX_OPTION && (IsWeaponOrArmour(thing) || thing.Info.Slot is WINGS),
        HARMONY => IsWeaponOrArmour(thing) && thing.Info.Tier > 1,
        HARMONY_BONUS => thing is { HarmonyEnhanced.Count: > 0, HarmonyBonus: < MAX_BONUS },
        PVP => thing.OptionPvP == 0 && OptionTables.HasPvP(thing),
        MYSTERIOUS_STONE => IsWeaponOrArmour(thing) && thing.Ancient is null && byte.PopCount(thing.Excellent) is > 0 and < MAX_EXCELLENT,
        SEED => thing.Sockets.Count > 0,
        UPGRADE => thing.Level >= SAFE_LEVEL && IsWeaponOrArmour(thing) && Successor(thing.Info) is not null,
        ERRTEL => thing.Info.Kind == ItemKind2.ERRTEL,
        MASTERY => IsWeaponOrArmour(thing) && thing.Info.Tier == LAST_TIER && thing.MasteryBonus != FirstMastery(thing) + 1,
        WINGS_ELEMENTAL => thing.Info.Slot == WINGS && (thing.WingsElementalOptions.Count < s_elements.Length || thing.WingsElementalLevel < MAX_LEVEL),
        GUARDIAN_LEVEL => thing is { Info.Kind: ItemKind2.GUARDIAN_MOUNT, Level: < MAX_LEVEL },
        GUARDIAN_ELITE => thing is { GuardianOptions.Count: > 0, GuardianEliteOption: null or ANY_BONUS },
        EARRING_LEVEL => thing is { Info.Slot: EARRING_R or EARRING_L, Level: < MAX_LEVEL },
        SOCKET_EXPANSION => IsWeaponOrArmour(thing) && thing.Sockets.Count < MaxSockets(thing),
        _ => thing.QualityUpgrade is not null || thing.Info.Slot is PENDANT or RING_01,
    };

    public static (byte Count, byte Lit) Stars(UIItemUpgradeTab tab, Thing thing) => tab switch
    {
        LEVEL => (MAX_LEVEL, thing.Level),
        OPTION => (MAX_OPTION, thing.Option),
        HARMONY => (MAX_HARMONIES, (byte)(thing.HarmonyEnhanced.Count + (thing.Harmony is null ? 0 : 1))),
        _ => (MAX_BONUS, thing.HarmonyBonus),
    };

    public static int MaxSockets(Thing thing) => 2 * thing.Info.Tier - 1;

    /// <summary>The next step of a tab, or null. For spheres, use <see cref="Socket"/>.</summary>
    /// <param name="harmony">What to do with harmony, for its two tabs.</param>
    public static Upgrade? Next(UIItemUpgradeTab tab, Thing thing, byte harmony) => !Fits(tab, thing) ? null : tab switch
    {
        LEVEL => Level(thing),
        // Ratings fills an empty map for the new option.
        OPTION => new(thing with { Option = (byte)(thing.Option + 1), OptionMap = [] },
            90 - 8 * thing.Option, Fee(thing, thing.Option + 1), new Thing(LIVING_PEARL)),
        HARMONY => harmony == UpgradeKind.HARMONY_REMOVE ? WithoutHarmony(thing) : Harmony(thing),
        HARMONY_BONUS => HarmonyBonus(thing, isHigh: harmony == UpgradeKind.HARMONY_HIGH),
        PVP => new(thing with { OptionPvP = 1 }, 70, Fee(thing, 10), new(GUARDIAN_PEARL), new(CONCORD_PEARL)),
        MYSTERIOUS_STONE => Mystery(thing),
        UPGRADE => new(Reforged(thing), 95 - 15 * thing.Info.Tier, Fee(thing, 12), new(MAKERS_PEARL), new(IRON_BAR, 10))
        {
            ResultOfFailure = thing.Info.Tier > 1 ? thing with { Level = 0 } : null,
        },
        MASTERY => new(thing with { MasteryBonus = NextMastery(thing) }, 60, 0, new(MAKERS_PEARL, 2), new(EMBER, 5)),
        WINGS_ELEMENTAL => Elements(thing),
        GUARDIAN_LEVEL => Raised(WithOption(thing), GUARDIAN_PEARL),
        GUARDIAN_ELITE => new(thing with { GuardianEliteOption = ANY_BONUS }, 50, Fee(thing, 20), new(GUARDIAN_PEARL, 3), new(MAKERS_PEARL))
        {
            RandomResult = realm => thing with { GuardianEliteOption = realm.Pick(OptionTables.EliteOptionsOf(thing)) },
        },
        EARRING_LEVEL => Raised(thing, BRIGHT_PEARL),
        SOCKET_EXPANSION => new(thing with { Sockets = [.. thing.Sockets, new()] },
            90 - 12 * thing.Sockets.Count, Fee(thing, 4 * thing.Sockets.Count + 4), new(MAKERS_PEARL), new(IRON_BAR, 3)),
        QUALITY_ATTRIBUTES => Quality(thing),
        _ => null,
    };

    /// <summary>Puts a sphere into an empty socket. Without a sphere, takes out the one in a filled socket.</summary>
    public static Upgrade? Socket(Thing thing, int socket, Thing? sphere)
    {
        if (thing.Sockets.ElementAtOrDefault(socket) is not { } held) return null;
        var isEmpty = held.Id == SeedSocket.EMPTY;
        var mustBeEmpty = sphere is not null;
        if (isEmpty != mustBeEmpty) return null;
        if (sphere is null) return new(With(new()), 100, Fee(thing, 2), new Thing(EMBER, 2)) { RemovedSphere = held.Seed };
        return OptionTables.SocketWith(sphere) is { } filled ? new(With(filled), 100, Fee(thing, 4), new Thing(BRIGHT_PEARL)) : null;

        Thing With(SeedSocket changed)
        {
            var after = thing with { Sockets = [.. thing.Sockets.Select((one, place) => place == socket ? changed : one)] };
            return after with { SocketBonus = OptionTables.SocketBonusOf(after) };
        }
    }

    /// <summary>The item of the next tier. It loses up to six levels if it is still better in everything.</summary>
    static Thing Reforged(Thing thing)
    {
        var powers = Ratings.CombatValues(thing);
        var next = thing with { Id = Successor(thing.Info)!.Id, Level = (byte)(thing.Level - SAFE_LEVEL), Quality = null, Durability = null };
        while (next.Level < thing.Level && Ratings.CombatValues(next).Zip(powers).Any(static pair => pair.First <= pair.Second && pair.Second > 0))
            next = next with { Level = (byte)(next.Level + 1) };
        return next;
    }

    static Upgrade Level(Thing thing)
    {
        var level = thing.Level;
        var pearls = thing.Level - RISKY_LEVEL + 1;
        var rate = level < SAFE_LEVEL ? 100 : 70 - 5 * (level - SAFE_LEVEL) + (thing.Luck == 1 ? LUCK_BONUS : 0);
        Thing[] materials = level switch
        {
            < SAFE_LEVEL => [new(BRIGHT_PEARL)],
            < RISKY_LEVEL => [new(BOLD_PEARL)],
            _ => [new(BRIGHT_PEARL, pearls), new(BOLD_PEARL, pearls), new(IRON_BAR, pearls)],
        };
        return new(thing with { Level = (byte)(level + 1) }, rate, Fee(thing, level + 1), materials)
        {
            ResultOfFailure = level >= RISKY_LEVEL ? thing with { Level = SAFE_LEVEL } : null,
        };
    }

    /// <summary>Adds a harmony option. At the maximum number of options, it replaces the last one.</summary>
    static Upgrade Harmony(Thing thing)
    {
        var kept = thing with { HarmonyEnhanced = [.. thing.HarmonyEnhanced.Take(MAX_HARMONIES - 1)] };
        return new(kept with { Harmony = (ANY, 0) }, 75, Fee(thing, 5), new Thing(CONCORD_PEARL))
        {
            RandomResult = realm =>
            {
                var option = realm.Pick([.. OptionTables.HarmonyOptionsOf(thing).Except(kept.HarmonyEnhanced.Select(static one => one.Id))]);
                return kept with { Harmony = null, HarmonyEnhanced = [.. kept.HarmonyEnhanced, new(option, (byte)realm.Random.Next(HARMONY_GRADES))] };
            },
        };
    }

    static Upgrade? WithoutHarmony(Thing thing) => thing is { Harmony: null, HarmonyEnhanced.Count: 0 }
        ? null
        : new(thing with { Harmony = null, HarmonyEnhanced = [], HarmonyBonus = 0 }, 100, Fee(thing, 2));

    static Upgrade HarmonyBonus(Thing thing, bool isHigh) => new(thing with { HarmonyBonus = (byte)(thing.HarmonyBonus + 1) },
        (isHigh ? 90 : 60) - 8 * thing.HarmonyBonus, Fee(thing, 6), new Thing(CONCORD_PEARL, isHigh ? 3 : 1));

    /// <summary>Adds a random excellent option. The preview shows all possible ones.</summary>
    static Upgrade Mystery(Thing thing)
    {
        List<int> missing = [.. Enumerable.Range(0, ItemDefine.MAX_EXCELLENT).Select(static bit => 1 << bit).Where(bit => (thing.Excellent & bit) == 0)];
        return new(thing with { Excellent = (byte)missing.Sum(), UpgradeType = CHOOSES_SPECIAL }, 40, 0, new(MAKERS_PEARL, 2), new(LIVING_PEARL))
        {
            RandomResult = realm => thing with { Excellent = (byte)(thing.Excellent | realm.Pick(missing)) },
        };
    }

    static Upgrade Elements(Thing wings)
    {
        var options = wings.WingsElementalOptions;
        var level = wings.WingsElementalLevel ?? 0;
        var after = options.Count > 0 && level < MAX_LEVEL
            ? wings with { WingsElementalLevel = (byte)(level + 1) }
            : wings with { WingsElementalOptions = [.. options, s_elements[options.Count]], WingsElementalLevel = 0 };
        return new(after, 90 - 3 * level, Fee(wings, level + 1), new Thing(EMBER, 2 + options.Count));
    }

    /// <summary>Gives a guardian mount without options its first one.</summary>
    static Thing WithOption(Thing mount)
    {
        const byte DAMAGE = 1;

        return mount.GuardianOptions.Count > 0 ? mount : mount with { GuardianOptions = [DAMAGE] };
    }

    static Upgrade Raised(Thing thing, ushort pearl) =>
        new(thing with { Level = (byte)(thing.Level + 1) }, 95 - 4 * thing.Level, Fee(thing, thing.Level + 1), new Thing(pearl, 1 + thing.Level / 5));

    static Upgrade Quality(Thing thing)
    {
        const byte FINE = 2;

        var choices = thing.QualityUpgrade ?? s_qualities;
        var fine = thing with { Quality = thing.Quality ?? (FINE, ItemColorType.OPTION, DisplayFrame: true, MaxLevel: MAX_LEVEL) };
        return new(fine with { QualityAttributes = [], QualityUpgrade = choices }, 80, Fee(thing, 8), new(MAKERS_PEARL), new(EMBER, 3))
        {
            RandomResult = realm =>
            {
                var drawn = realm.Pick(choices.Attributes);
                return fine with { QualityAttributes = [new(drawn.Id, realm.Random.Next(drawn.MinValue, drawn.MaxValue + 1), drawn.Type, drawn.ColorId)] };
            },
        };
    }

    /// <summary>Whether an item is a weapon, shield or armour. Ammunition, ravens and pickaxes are not.</summary>
    public static bool IsWeaponOrArmour(Thing thing) => thing.Info is { Slot: >= WEAPON_01 and <= BOOTS, Kind: not (ItemKind2.ARROW or ItemKind2.BOLT) }
        && thing.Id is not (Item.Raven or Item.PandoraPickaxe);

    /// <summary>Whether an item gets the bonuses of weapons. Shields get those of armour.</summary>
    public static bool IsWeapon(Thing thing) => thing.Info is { Slot: WEAPON_01 or WEAPON_02, Kind: not ItemKind2.SHIELD };

    /// <summary>The same piece of the next tier. Its id is one higher.</summary>
    static ItemInfo? Successor(ItemInfo info) =>
        ItemList.Find((ushort)(info.Id + 1)) is { } next && (next.Slot, next.Kind, next.Tier) == (info.Slot, info.Kind, info.Tier + 1) ? next : null;

    /// <summary>The id of the first mastery bonus. Weapons have two, and so does armour. The second is better.</summary>
    static int FirstMastery(Thing thing) => IsWeapon(thing) ? 1 : 3;

    static byte NextMastery(Thing thing)
    {
        var first = FirstMastery(thing);
        return (byte)(thing.MasteryBonus == first ? first + 1 : first);
    }

    static long Fee(Thing thing, int steps) => 200L * steps * (long)Math.Pow(4, Math.Max(0, thing.Info.Tier - 1));
}
