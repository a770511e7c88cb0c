using System.Text.Json;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>
/// An item or a stack, with all that its record can say. It never changes: <c>thing with { Level = 9, Luck = 1 }</c> is
/// another one. What is left unset is neither sent nor saved.
/// </summary>
/// <param name="Count">The height of a stack, or the amount of a currency.</param>
public sealed partial record Thing(ushort Id, long Count = 1)
{
    public const int STACK_SIZE = 100;

    /// <summary>Items are numbered in groups of so many.</summary>
    public const int GROUP = 512;

    /// <summary>The groups whose items are stacked.</summary>
    const int POTIONS_AND_PEARLS = 14, MATERIALS = 17;

    /// <summary>The flags of <see cref="ItemChainedFlag"/> that only mark the thing, such as BIND. The fields announce themselves.</summary>
    public IReadOnlyList<uint> Marks { get; init; } = [];

    // What it is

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

    /// <summary>How many make a full stack, where that is not what its kind says.</summary>
    public int? StackSize { get; init; }

    // What it asks and gives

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

    /// <summary>What a gem may turn out to have, in groups; sent instead of <see cref="GemAttributes"/>.</summary>
    public IReadOnlyList<IReadOnlyList<ItemStatAttributeData>> RandomGemAttributes { get; init; } = [];
    public byte Element { get; init; }
    public (int Min, int Max)? ElementalDamage { get; init; }
    public int? ElementalDefense { get; init; }
    public int? ElementalDefenseSuccessRate { get; init; }
    public IReadOnlyList<GradedOptionData> ErrtelOptions { get; init; } = [];

    /// <summary>The open sockets of a pentagram. The ranks of an errtel in one are its <see cref="ErrtelOptions"/>.</summary>
    public IReadOnlyList<(byte Socket, Thing? Errtel)> Errtels { get; init; } = [];

    /// <summary>The ranks of an errtel that work: each needs all lower ones at a certain level.</summary>
    internal IEnumerable<GradedOptionData> OpenOptions =>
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

    /// <summary>The material that the next level of a tovra costs.</summary>
    public Thing? TovraUpgrade { get; init; }

    /// <summary>The material for which a tovra that has all its levels becomes another.</summary>
    public Thing? TovraEvolve { get; init; }

    // Wear, times in seconds, and prices as a currency with its amount

    public (ushort Now, ushort Max)? Durability { get; init; }

    /// <summary>The time until the thing is gone. With the mark EXCHANGE_TIME or RETURN_NPC it is the time for that instead.</summary>
    public int? Expire { get; init; }
    public int? Broken { get; init; }
    public int? TovraBonus { get; init; }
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

    /// <summary>How many fit into one slot.</summary>
    public int Most => StackSize ?? (Id / GROUP is POTIONS_AND_PEARLS or MATERIALS && !IsCurrency ? STACK_SIZE : 1);
    public bool IsStack => Most > 1;

    /// <summary>What is used up on the road: potions, food and the way home.</summary>
    public bool IsProvision => Id is >= ItemId.APPLE and <= ItemId.RETURN_SCROLL;

    public static Thing Coins(long amount) => new(Purse.COINS, amount);

    /// <summary>A currency by itself, for packets that name the amount beside it.</summary>
    public static Thing Currency(ushort id) => new(id, 0);

    /// <summary>Whether the thing bears a mark. Marks that come by rule are only on what <see cref="Complete"/> returns.</summary>
    public bool Has(uint mark) => Marks.Contains(mark);

    public Thing With(params uint[] marks) => this with { Marks = [.. Marks.Union(marks).Order()] };
    public Thing Without(params uint[] marks) => this with { Marks = [.. Marks.Except(marks)] };

    /// <summary>Whether both are the same in all but their count; <c>==</c> does not look into lists.</summary>
    public bool IsLike(Thing other) =>
        Id == other.Id && JsonSerializer.Serialize(this with { Count = other.Count }, Saved.Options) == JsonSerializer.Serialize(other, Saved.Options);

    /// <summary>
    /// Draws until another thing comes out than this one, which would look as if nothing had happened. After many tries this one is
    /// taken after all, for it may be the only one possible.
    /// </summary>
    public Thing Redrawn(Func<Thing> draw)
    {
        var drawn = draw();
        for (var tries = 30; tries > 0 && drawn.IsLike(this); tries--) drawn = draw();
        return drawn;
    }

    /// <summary>How the thing looks on somebody who wears it in that slot.</summary>
    public Worn WornAt(byte slot) => new(slot, Id, Level, Excellent != 0, Ancient is not null);
}

/// <summary>What the options of a thing can say beside their numbers.</summary>
static class OptionCodes
{
    /// <summary>How the value of an attribute counts.</summary>
    public const byte POINTS = 0, PERCENT = 1;

    /// <summary>In a preview, in place of an option or a bonus: chance will choose it.</summary>
    public const byte ANY = 255, ANY_BONUS = 254;

    /// <summary>An upgrade that gives one of the set's stats or one of the excellent options.</summary>
    public const byte CHOOSES_SPECIAL = 4;
}

/// <summary>The set that a piece belongs to, and what so many pieces of it give.</summary>
public sealed record AncientSet(ushort Id, byte StatId = 255, int StatValue = 0)
{
    public IReadOnlyList<Thing> Pieces { get; init; } = [];
    public IReadOnlyList<(byte Group, IReadOnlyList<SetOptionData> Options)> Options { get; init; } = [];
}

/// <summary>The attributes that a better quality may bring, and how many of them.</summary>
public sealed record QualityUpgrade(IReadOnlyList<ItemUpgradeAttributeData> Attributes, byte Min, byte Max, byte ColorId = 0);

/// <summary>A socket for a seed sphere; <c>new()</c> is an empty one.</summary>
/// <param name="Level">From 1, as a player reads it.</param>
public sealed record SeedSocket(byte Id = SeedSocket.EMPTY, byte Level = 0, Thing? Seed = null)
{
    public const byte EMPTY = 255;

    /// <summary>The level as the game's tables and records count it.</summary>
    internal byte Step => (byte)Math.Max(0, Level - 1);
}

/// <summary>A socket for a gem, empty while it has none.</summary>
public sealed record GemSocket(byte ColorId, Thing? Gem = null, bool IsAvailable = true);

/// <summary>Something that a box may hold.</summary>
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
