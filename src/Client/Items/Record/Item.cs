using System.Collections.ObjectModel;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

/// <summary>
/// An item as the server describes it. Once read, it never changes: news about it is a new item. Lists that the server left out
/// are empty.
/// </summary>
public sealed partial class Item
{
    public const ushort Empty = 0xFFFF;
    public const ushort Zen = 7183;
    public const ushort PandoraPickaxe = 41;
    public const ushort Horse = 6660;

    /// <summary>A bird that is worn in the left hand, yet flies beside its master.</summary>
    public const ushort Raven = 6661;

    /// <summary>What guilds hand in before a war or a siege.</summary>
    public const ushort Pennant = 7189;

    /// <summary>An item that no character can use.</summary>
    const ushort NEVER_AVAILABLE = 7281;

    /// <summary>Says that there is no option, where the numbers of options begin at 0.</summary>
    public const byte NO_OPTION = 255;

    // Identity

    public ushort Id { get; private set; }
    public ushort IconId { get; private set; }

    /// <summary>The slot in which it is worn; -1 when it cannot be.</summary>
    public int SlotId { get; private set; } = -1;
    public bool IsWearable => SlotId != -1;

    /// <summary>The server's own name for it, for want of a translated one.</summary>
    public string Name { get; private set; } = "";
    public Color NameColor { get; private set; } = Color.White;
    public Color FrameColor { get; private set; } = Color.White;
    public ChainedFlags Flags { get; private set; } = new();

    /// <summary>How the item looks when worn.</summary>
    public EquipmentData? EquipmentData { get; private set; }

    /// <summary>
    /// The first record of this item in a storage. News in the same slot keep it, so that the item can be told from others of its kind.
    /// </summary>
    internal Item? Origin { get; set; }

    // Amounts

    /// <summary>The number of pieces, if the item is a stack.</summary>
    public int Durability { get; private set; }
    public int MaxDurability { get; private set; }

    /// <summary>What is left of the durability, up to 100.</summary>
    public float DurabilityPercent { get; private set; }

    /// <summary>The same, up to 1.</summary>
    public float DurabilityPercentBase { get; private set; }
    public long Amount { get; private set; }
    public long Experience { get; private set; }
    public int BuffDuration { get; private set; }

    /// <summary>The "item level" of the tooltip. What upgrades raise is <see cref="Level"/>.</summary>
    public int ItemLevel { get; private set; }

    // Combat

    public int DamageMin { get; private set; }
    public int DamageMax { get; private set; }
    public int ElementalDamageMin { get; private set; }
    public int ElementalDamageMax { get; private set; }
    public IReadOnlyDictionary<byte, byte> Resistance { get; private set; } = ReadOnlyDictionary<byte, byte>.Empty;

    // Requirements

    public int RequiredLevel { get; private set; }
    public IReadOnlyDictionary<byte, int> RequiredStat { get; private set; } = ReadOnlyDictionary<byte, int>.Empty;

    /// <summary>The classes that may use the item, and how far a character must have advanced in each.</summary>
    public IReadOnlyDictionary<byte, byte> RequiredClass { get; private set; } = ReadOnlyDictionary<byte, byte>.Empty;

    // Options

    public byte Level { get; private set; }
    public byte Luck { get; private set; }
    public byte Option { get; private set; }

    /// <summary>What the added option gives: the numbers of its texts, each with a value.</summary>
    public IReadOnlyDictionary<byte, ushort> OptionMap { get; private set; } = ReadOnlyDictionary<byte, ushort>.Empty;
    public byte Excellent { get; private set; }
    public byte OptionPvP { get; private set; }
    public byte MasteryBonus { get; private set; }
    public byte ElementalAttribute { get; private set; }
    public IReadOnlyList<GradedOptionData> EarringOptions { get; private set; } = [];

    public byte HarmonyId { get; private set; }
    public byte HarmonyLevel { get; private set; }
    public bool HarmonyValid { get; private set; }
    public byte HarmonyBonus { get; private set; }
    public IReadOnlyList<GradedOptionData> HarmonyEnhanced { get; private set; } = [];

    public ushort SetOptionId { get; private set; }
    public byte SetStatId { get; private set; } = NO_OPTION;
    public int SetStatValue { get; private set; }
    public IReadOnlyList<Item> SetItems { get; private set; } = [];
    public IReadOnlyDictionary<byte, List<SetOptionData>> SetOptions { get; private set; } = ReadOnlyDictionary<byte, List<SetOptionData>>.Empty;

    public IReadOnlyList<GradedOptionData> WingsGradedOptions { get; private set; } = [];
    public IReadOnlyList<byte> WingsElementalOptions { get; private set; } = [];
    public byte WingsElementalLevel { get; private set; }

    public IReadOnlyList<byte> GuardianMountOptions { get; private set; } = [];
    public byte GuardianMountEliteOption { get; private set; } = NO_OPTION;
    public byte GuardianMountOptionChangeCount { get; private set; }
    public byte GuardianMountOptionChangeCountMax { get; private set; }

    // Sockets

    public byte SocketBonus { get; private set; } = NO_OPTION;
    public IReadOnlyList<SocketOptionData> SocketOptions { get; private set; } = [];
    public IReadOnlyList<GradedOptionData> ErrtelOptions { get; private set; } = [];
    public IReadOnlyDictionary<byte, PentagramErrtel> ErrtelList { get; private set; } = ReadOnlyDictionary<byte, PentagramErrtel>.Empty;
    public IReadOnlyList<GemSocketData> GemSockets { get; private set; } = [];
    public IReadOnlyList<ItemStatAttributeData> GemAttributes { get; private set; } = [];
    public IReadOnlyList<List<ItemStatAttributeData>> RandomGemAttributes { get; private set; } = [];

    // Attributes

    public IReadOnlyList<ItemAttributeGroup> Attributes { get; private set; } = [];
    public IReadOnlyList<ItemStatAttributeData> StatAttributes { get; private set; } = [];
    public IReadOnlyList<ItemStatAttributeData> RandomAttributes { get; private set; } = [];

    public byte Quality { get; private set; }
    public byte QualityColorId { get; private set; }
    public bool QualityDisplayFrame { get; private set; }
    public byte QualityMaxLevel { get; private set; }
    public IReadOnlyList<ItemStatAttributeData> QualityAttributes { get; private set; } = [];
    public IReadOnlyList<ItemUpgradeAttributeData> UpgradeQualityAttributes { get; private set; } = [];
    public byte UpgradeQualityAttributesMin { get; private set; }
    public byte UpgradeQualityAttributesMax { get; private set; }
    public byte UpgradeQualityAttributesColorId { get; private set; }

    public int UpgradeType { get; private set; } = -1;
    public uint UpgradeAttributeId { get; private set; } = uint.MaxValue;
    public byte UpgradeAttributeColorId { get; private set; }
    public byte UpgradeAttributesMin { get; private set; }
    public byte UpgradeAttributesMax { get; private set; }
    public IReadOnlyList<ItemUpgradeAttributeData> UpgradeAttributes { get; private set; } = [];

    // Companions

    public int PetExperience { get; private set; }
    public int PetMaxExperience { get; private set; }
    public int PetLevel { get; private set; }
    public Item? TovraUpgradeItem { get; private set; }
    public int TovraUpgradeItemAmount { get; private set; }
    public Item? TovraEvolveItem { get; private set; }
    public int TovraEvolveItemAmount { get; private set; }

    // Related items

    /// <summary>The currency that pays a repair.</summary>
    public Item? RepairItem { get; private set; }
    public long RepairPrice { get; private set; }

    /// <summary>Whether the player says how much of the price to pay.</summary>
    public bool IsRepairedByAmount => Id == PandoraPickaxe && RepairItem is { Id: not Zen };
    public Item? SellCurrency { get; private set; }
    public long SellPrice { get; private set; }

    /// <summary>An item that comes with this one and is described below it.</summary>
    public Item? AppendItem { get; private set; }
    public IReadOnlyList<ItemBagData> ItemsBagData { get; private set; } = [];

    /// <summary>The maps where this mining tool works.</summary>
    public IReadOnlyList<string> PandoraPickaxeMaps { get; private set; } = [];

    // Values by flag

    readonly Dictionary<(uint Id, int SubId), int> _flagsValues = [];

    /// <summary>The family, such as weapons. ItemKind1 has its name.</summary>
    public int Kind1 => GetChainedFlagValue(KIND_1);

    /// <summary>One of <see cref="ItemKind2"/>.</summary>
    public int Kind2 => GetChainedFlagValue(KIND_2);

    /// <summary>The make, such as a master's work. ItemKind3 has its name.</summary>
    public int Kind3 => GetChainedFlagValue(KIND_3);
    public int HarmonyType => GetChainedFlagValue(HARMONY_TYPE);
    public int ExcellentType => GetChainedFlagValue(EXCELLENT_TYPE);
    public int MasteryEquipmentType => GetChainedFlagValue(MASTERY_EQUIPMENT_TYPE);

    /// <summary>The tables choose the options of a guardian mount by this level, and some excellent options grow with it.</summary>
    public int BaseLevel => GetChainedFlagValue(BASE_LEVEL);

    /// <summary>Which version of its icon the item shows.</summary>
    public int Version => GetChainedFlagValue(VERSION);
    public int TovraType => GetChainedFlagValue(TOVRA_TYPE);
    public int TovraAttribute => GetChainedFlagValue(TOVRA_ATTRIBUTE);
    public int TovraAttributeValue => GetChainedFlagValue(TOVRA_ATTRIBUTE, 1);
    public int TovraSpecialAttribute => GetChainedFlagValue(TOVRA_SPECIAL_ATTRIBUTE);
    public int TovraSpecialAttributeValue => GetChainedFlagValue(TOVRA_SPECIAL_ATTRIBUTE, 1);

    public bool IsTovra => Kind2 is ItemKind2.TOVRA or ItemKind2.TOVRA_MOUNT;
    public bool IsStackable => HasChainedId(STACK);
    public bool IsExcellent => HasChainedId(VALID_EXCELLENT);

    /// <summary>Of the strength and the energy that the item asks for, one is enough.</summary>
    public bool IsMasteryDK => HasChainedId(MASTERY_DK);

    /// <summary>The id of an item that is named by group and index.</summary>
    public static ushort Get(byte group, ushort index) => GameDefines.ItemId(group, index);

    public static ushort CharacterTransferParchment() => 7186;
    public static ushort ChangeNameTicket() => 7222;
    public static ushort ChangeClassTicket() => 7223;
    public static ushort RebornTalisman() => 7226;

    public bool IsItem() => Id != Empty;

    public bool HasChainedId(uint id) => Flags.HasId(id);

    public int GetChainedFlagValue(uint id, int subId = 0, int defaultValue = 0) =>
        _flagsValues.GetValueOrDefault((id, subId), defaultValue);

    void AddChainedFlagValue(uint id, int subId, int value) => _flagsValues[(id, subId)] = value;

    /// <summary>Whether another stack finds no room on this one. By the rule of the game even an exact fit is too much.</summary>
    public bool IsFullStack(Item? item) => item == null || item.Id != Id || IsFullStack(item.GetChainedFlagValue(STACK));

    public bool IsFullStack(int addValue) => (long)GetChainedFlagValue(STACK) + addValue >= GetChainedFlagValue(STACK, 1);

    /// <summary>A copy of the item that only shows another count, for a slot that tells how many of the kind there are.</summary>
    public Item AsStackOf(int amount)
    {
        var stack = (Item)MemberwiseClone();
        if (IsStackable) stack.Durability = amount;
        return stack;
    }

    /// <summary>A copy of the item with the wear of a newer record, so that both can be compared by everything else.</summary>
    public Item WithWearOf(Item newer)
    {
        var worn = (Item)MemberwiseClone();
        worn.Durability = newer.Durability;
        worn.DurabilityPercent = newer.DurabilityPercent;
        worn.DurabilityPercentBase = newer.DurabilityPercentBase;
        return worn;
    }
}
