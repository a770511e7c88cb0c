using System.Text.Json;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>
/// An item or a stack, with all fields of its record. It is immutable: <c>thing with { Level = 9, Luck = 1 }</c> creates a
/// changed copy. Fields that are not set are neither sent nor saved.
/// </summary>
/// <param name="Count">The size of a stack, or the amount of a currency.</param>
public sealed partial record Thing(ushort Id, long Count = 1)
{
    public const int STACK_SIZE = 100;

    /// <summary>The number of ids in each group of items.</summary>
    public const int GROUP = 512;

    /// <summary>The groups whose items are stacked.</summary>
    const int POTIONS_AND_PEARLS = 14, MATERIALS = 17;

    /// <summary>Flags of <see cref="ItemChainedFlag"/> without a field, such as BIND. The flags of fields are set when the item is written.</summary>
    public IReadOnlyList<uint> Marks { get; init; } = [];

    // Kind

    public string? Name { get; init; }
    public byte? Kind1 { get; init; }
    public byte? Kind2 { get; init; }
    public byte? Kind3 { get; init; }
    public byte? Slot { get; init; }
    public int? ItemLevel { get; init; }
    public int? BaseLevel { get; init; }
    public byte? UpgradeType { get; init; }
    public byte? HarmonyType { get; init; }
    public byte? ExcellentType { get; init; }
    public byte? MasteryEquipmentType { get; init; }

    /// <summary>The size of a full stack, if it differs from the default of the item's group.</summary>
    public int? StackSize { get; init; }

    // Requirements and values

    public int? RequiredLevel { get; init; }
    public IReadOnlyList<(byte Stat, int Value)> RequiredStat { get; init; } = [];
    public IReadOnlyList<(byte Class, byte Tier)> RequiredClass { get; init; } = [];
    public (int Min, int Max)? Damage { get; init; }
    public int? WizardryPower { get; init; }
    public int? CursePower { get; init; }
    public int? PetPower { get; init; }
    public int? AttackSpeed { get; init; }
    public int? Defense { get; init; }
    public int? DefenseSuccessRate { get; init; }
    public int? DamageIncrease { get; init; }
    public int? DamageAbsorb { get; init; }
    public int? PhysicalDamage { get; init; }
    public int? WizardryDamage { get; init; }
    public int? CurseDamage { get; init; }
    public IReadOnlyList<(byte Id, byte Value)> Resistance { get; init; } = [];
    public ushort? Buff { get; init; }
    public int? BuffDuration { get; init; }
    public long? Experience { get; init; }
    public int? SeasonPassExperience { get; init; }
    public IReadOnlyList<BoxEntry> Box { get; init; } = [];

    /// <summary>The maps where the pickaxe works. No other item sends them.</summary>
    public IReadOnlyList<string> PickaxeMaps { get; init; } = [];

    // Options

    public byte Level { get; init; }
    public byte Luck { get; init; }
    public byte Option { get; init; }
    public IReadOnlyList<(byte Key, ushort Value)> OptionMap { get; init; } = [];

    /// <summary>A bit for each excellent option.</summary>
    public byte Excellent { get; init; }
    public AncientSet? Ancient { get; init; }
    public (byte Id, byte Level)? Harmony { get; init; }
    public IReadOnlyList<GradedOptionData> HarmonyEnhanced { get; init; } = [];
    public byte HarmonyBonus { get; init; }
    public bool HarmonyValid { get; init; } = true;
    public byte OptionPvP { get; init; }
    public byte MasteryBonus { get; init; }
    public IReadOnlyList<GradedOptionData> WingsGradedOptions { get; init; } = [];
    public IReadOnlyList<byte> WingsElementalOptions { get; init; } = [];
    public byte? WingsElementalLevel { get; init; }
    public IReadOnlyList<GradedOptionData> EarringOptions { get; init; } = [];
    public (byte Quality, byte ColorId, bool DisplayFrame, byte MaxLevel)? Quality { get; init; }
    public IReadOnlyList<ItemStatAttributeData> QualityAttributes { get; init; } = [];
    public QualityUpgrade? QualityUpgrade { get; init; }
    public IReadOnlyList<ItemAttributeGroup> Attributes { get; init; } = [];
    public IReadOnlyList<ItemStatAttributeData> StatAttributes { get; init; } = [];
    public IReadOnlyList<ItemStatAttributeData> RandomAttributes { get; init; } = [];

    // Sockets and elements

    public IReadOnlyList<SeedSocket> Sockets { get; init; } = [];
    public byte? SocketBonus { get; init; }
    public IReadOnlyList<GemSocket> GemSockets { get; init; } = [];
    public IReadOnlyList<ItemStatAttributeData> GemAttributes { get; init; } = [];

    /// <summary>Groups of attributes, one of which a gem will get at random. Sent instead of <see cref="GemAttributes"/>.</summary>
    public IReadOnlyList<IReadOnlyList<ItemStatAttributeData>> RandomGemAttributes { get; init; } = [];
    public byte Element { get; init; }
    public (int Min, int Max)? ElementalDamage { get; init; }
    public int? ElementalDefense { get; init; }
    public int? ElementalDefenseSuccessRate { get; init; }
    public IReadOnlyList<GradedOptionData> ErrtelOptions { get; init; } = [];

    /// <summary>The open sockets of a pentagram, with their errtels. The ranks of an errtel are its <see cref="ErrtelOptions"/>.</summary>
    public IReadOnlyList<(byte Socket, Thing? Errtel)> Errtels { get; init; } = [];

    /// <summary>The active ranks of an errtel. Each requires a certain level of all lower ranks.</summary>
    internal IEnumerable<GradedOptionData> ActiveErrtelOptions =>
        ErrtelOptions.Take(1 + ErrtelOptions.TakeWhile(static one => one.Grade >= ItemDefine.MIN_ERRTEL_RANK_LEVEL).Count());

    // Companions

    public (int Experience, int MaxExperience, int Level)? Pet { get; init; }
    public IReadOnlyList<byte> GuardianOptions { get; init; } = [];
    public byte? GuardianEliteOption { get; init; }
    public (byte Count, byte Max)? GuardianOptionChanges { get; init; }
    public byte? TovraLevel { get; init; }
    public byte? TovraType { get; init; }
    public (byte Id, int Value)? TovraAttribute { get; init; }
    public (byte Id, int Value)? TovraSpecialAttribute { get; init; }

    /// <summary>The material for the next level of a tovra.</summary>
    public Thing? TovraUpgrade { get; init; }

    /// <summary>The material that evolves a fully grown tovra into another one.</summary>
    public Thing? TovraEvolve { get; init; }

    // Durability, timers in seconds, and prices as a currency with its amount

    public (ushort Now, ushort Max)? Durability { get; init; }

    /// <summary>The time until the item expires. With the flag EXCHANGE_TIME or RETURN_NPC, the time until that state ends.</summary>
    public int? Expire { get; init; }
    public int? Broken { get; init; }
    public int? TovraBonus { get; init; }

    /// <summary>Any value means that the item expires with the season. The time left is calculated.</summary>
    public int? SeasonPass { get; init; }
    public Thing? RepairPrice { get; init; }
    public Thing? SellPrice { get; init; }

    // Looks

    public Thing? Appended { get; init; }
    public ushort? Icon { get; init; }
    public Worn? Equipment { get; init; }
    public byte? Version { get; init; }
    public Color? NameColor { get; init; }
    public byte? NameColorId { get; init; }
    public Color? FrameColor { get; init; }
    public byte? FrameColorId { get; init; }

    public ItemInfo Info => ItemList.Find(Id) ?? new(Id, "", -1, 0, 0, 0, []);
    public bool IsCurrency => Purse.IsCurrency(Id);

    public int MaxStackSize => StackSize ?? (Id / GROUP is POTIONS_AND_PEARLS or MATERIALS && !IsCurrency ? STACK_SIZE : 1);
    public bool IsStack => MaxStackSize > 1;

    /// <summary>Whether this is a potion, food, or the return scroll.</summary>
    public bool IsConsumable => Id is >= ItemId.APPLE and <= ItemId.RETURN_SCROLL;

    public static Thing Coins(long amount) => new(Purse.COINS, amount);

    /// <summary>A currency without an amount, for packets that send the amount separately.</summary>
    public static Thing Currency(ushort id) => new(id, 0);

    /// <summary>Whether a flag is in <see cref="Marks"/>. Calculated flags are only in the result of <see cref="WithCalculatedValues"/>.</summary>
    public bool HasFlag(uint mark) => Marks.Contains(mark);

    public Thing WithFlags(params uint[] marks) => this with { Marks = [.. Marks.Union(marks).Order()] };
    public Thing WithoutFlags(params uint[] marks) => this with { Marks = [.. Marks.Except(marks)] };

    /// <summary>Whether both are equal except for their count. Unlike <c>==</c>, this compares the contents of lists.</summary>
    public bool EqualsExceptCount(Thing other) =>
        Id == other.Id && JsonSerializer.Serialize(this with { Count = other.Count }, Saved.Options) == JsonSerializer.Serialize(other, Saved.Options);

    /// <summary>
    /// Draws until the result differs from this item, so that players see a change. Gives up after many tries, because there may be no
    /// other result.
    /// </summary>
    public Thing Reroll(Func<Thing> draw)
    {
        var drawn = draw();
        for (var tries = 30; tries > 0 && drawn.EqualsExceptCount(this); tries--) drawn = draw();
        return drawn;
    }

    /// <summary>The data that other players need to see the item worn in a slot.</summary>
    public Worn WornAt(byte slot) => new(slot, Id, Level, Excellent != 0, Ancient is not null);
}

/// <summary>Special values in the option fields of items.</summary>
static class OptionCodes
{
    /// <summary>Whether an attribute's value is in points or in percent.</summary>
    public const byte POINTS = 0, PERCENT = 1;

    /// <summary>In previews, these stand for an option or a bonus that is still random.</summary>
    public const byte ANY = 255, ANY_BONUS = 254;

    /// <summary>The upgrade type of an item that will get one of its listed set or excellent options.</summary>
    public const byte CHOOSES_SPECIAL = 4;
}

/// <summary>The set of an item, and the options for wearing several of its pieces.</summary>
public sealed record AncientSet(ushort Id, byte StatId = 255, int StatValue = 0)
{
    public IReadOnlyList<Thing> Pieces { get; init; } = [];
    public IReadOnlyList<(byte Group, IReadOnlyList<SetOptionData> Options)> Options { get; init; } = [];
}

/// <summary>The attributes that a better quality may add, and how many of them.</summary>
public sealed record QualityUpgrade(IReadOnlyList<ItemUpgradeAttributeData> Attributes, byte Min, byte Max, byte ColorId = 0);

/// <summary>A socket for a seed sphere; <c>new()</c> is an empty one.</summary>
/// <param name="Level">From 1, as shown to players.</param>
public sealed record SeedSocket(byte Id = SeedSocket.EMPTY, byte Level = 0, Thing? Seed = null)
{
    public const byte EMPTY = 255;

    /// <summary>The level from 0, as in the client's tables and the item record.</summary>
    internal byte Step => (byte)Math.Max(0, Level - 1);
}

/// <summary>A socket for a gem; empty if <paramref name="Gem"/> is null.</summary>
public sealed record GemSocket(byte ColorId, Thing? Gem = null, bool IsAvailable = true);

/// <summary>An item that a box may contain.</summary>
public sealed record BoxEntry(ushort Id)
{
    public (int Min, int Max)? Count { get; init; }
    public (byte Min, byte Max)? Level { get; init; }
    public byte? Luck { get; init; }
    public (byte Min, byte Max)? Option { get; init; }
    public byte? Ancient { get; init; }
    public (byte Min, byte Max)? Sockets { get; init; }
    public long? Expire { get; init; }
    public bool IsExcellent { get; init; }
    public byte? Quality { get; init; }
    public byte? Kind1 { get; init; }
    public byte? Kind2 { get; init; }
    public byte? Kind3 { get; init; }
    public byte? ColorId { get; init; }
    public Color? Color { get; init; }
}
