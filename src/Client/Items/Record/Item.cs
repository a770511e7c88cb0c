using System.Collections.ObjectModel;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

/// <summary>
/// An item as the server describes it. The server's updates replace the object, and never change it. Lists that the server leaves out
/// are empty.
/// </summary>
public sealed partial class Item
{
    public const ushort Empty = 0xFFFF;
    public const ushort Zen = 7183;
    public const ushort PandoraPickaxe = 41;
    public const ushort Horse = 6660;

    /// <summary>A bird that is equipped in the left hand, but flies beside the character.</summary>
    public const ushort Raven = 6661;

    /// <summary>The item that guilds hand in before a war or a siege.</summary>
    public const ushort Pennant = 7189;

    /// <summary>An item that no character can use.</summary>
    const ushort NEVER_AVAILABLE = 7281;

    /// <summary>Means "no option" in fields where 0 is an option.</summary>
    public const byte NO_OPTION = 255;

    // Identity

    public ushort Id { get; private set; }
    public ushort IconId { get; private set; }

    /// <summary>The equipment slot of the item; -1 if it cannot be worn.</summary>
    public int SlotId { get; private set; } = -1;
    public bool IsWearable => SlotId != -1;

    /// <summary>The name that the server sent. It is only shown if the language file has none.</summary>
    public string Name { get; private set; } = "";
    public Color NameColor { get; private set; } = Color.White;
    public Color FrameColor { get; private set; } = Color.White;
    public ChainedFlags Flags { get; private set; } = new();

    /// <summary>How the item looks when worn.</summary>
    public EquipmentData? EquipmentData { get; private set; }

    /// <summary>
    /// The first record of this item in a storage. Updates of the slot keep it, so that the item can be distinguished from others of its kind.
    /// </summary>
    internal Item? FirstRecord { get; set; }

    // Amounts

    /// <summary>The number of pieces, if the item is a stack.</summary>
    public int Durability { get; private set; }
    public int MaxDurability { get; private set; }

    /// <summary>The remaining durability in percent.</summary>
    public float DurabilityPercent { get; private set; }

    /// <summary>The remaining durability as a fraction, up to 1.</summary>
    public float DurabilityPercentBase { get; private set; }
    public long Amount { get; private set; }
    public long Experience { get; private set; }
    public int BuffDuration { get; private set; }

    /// <summary>The "item level" in the tooltip. Upgrades raise <see cref="Level"/> instead.</summary>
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

    /// <summary>The classes that can use the item, each with the advancement that it needs.</summary>
    public IReadOnlyDictionary<byte, byte> RequiredClass { get; private set; } = ReadOnlyDictionary<byte, byte>.Empty;

    // Options

    public byte Level { get; private set; }
    public byte Luck { get; private set; }
    public byte Option { get; private set; }

    /// <summary>The effects of the additional option: the ids of their texts, with the values.</summary>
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

    /// <summary>The currency of <see cref="RepairPrice"/>.</summary>
    public Item? RepairItem { get; private set; }
    public long RepairPrice { get; private set; }

    /// <summary>Whether the player can pay for a part of the repair.</summary>
    public bool AllowsPartialRepair => Id == PandoraPickaxe && RepairItem is { Id: not Zen };
    public Item? SellCurrency { get; private set; }
    public long SellPrice { get; private set; }

    /// <summary>An item that comes with this one, and is described below it in the tooltip.</summary>
    public Item? AppendItem { get; private set; }
    public IReadOnlyList<ItemBagData> ItemsBagData { get; private set; } = [];

    /// <summary>The maps where this mining tool works.</summary>
    public IReadOnlyList<string> PandoraPickaxeMaps { get; private set; } = [];

    // Values by flag

    readonly Dictionary<(uint Id, int SubId), int> _flagsValues = [];

    /// <summary>The family, such as weapons, named in ItemKind1.</summary>
    public int Kind1 => GetChainedFlagValue(KIND_1);

    /// <summary>One of <see cref="ItemKind2"/>.</summary>
    public int Kind2 => GetChainedFlagValue(KIND_2);

    /// <summary>The make, such as an archangel's work, named in ItemKind3.</summary>
    public int Kind3 => GetChainedFlagValue(KIND_3);
    public int HarmonyType => GetChainedFlagValue(HARMONY_TYPE);
    public int ExcellentType => GetChainedFlagValue(EXCELLENT_TYPE);
    public int MasteryEquipmentType => GetChainedFlagValue(MASTERY_EQUIPMENT_TYPE);

    /// <summary>Selects the options of a guardian mount, and raises the values of some excellent options.</summary>
    public int BaseLevel => GetChainedFlagValue(BASE_LEVEL);

    /// <summary>The version of the icon.</summary>
    public int Version => GetChainedFlagValue(VERSION);
    public int TovraType => GetChainedFlagValue(TOVRA_TYPE);
    public int TovraAttribute => GetChainedFlagValue(TOVRA_ATTRIBUTE);
    public int TovraAttributeValue => GetChainedFlagValue(TOVRA_ATTRIBUTE, 1);
    public int TovraSpecialAttribute => GetChainedFlagValue(TOVRA_SPECIAL_ATTRIBUTE);
    public int TovraSpecialAttributeValue => GetChainedFlagValue(TOVRA_SPECIAL_ATTRIBUTE, 1);

    public bool IsTovra => Kind2 is ItemKind2.TOVRA or ItemKind2.TOVRA_MOUNT;
    public bool IsStackable => HasChainedId(STACK);
    public bool IsExcellent => HasChainedId(VALID_EXCELLENT);

    /// <summary>Whether a character needs only one of the required strength and energy.</summary>
    public bool IsMasteryDK => HasChainedId(MASTERY_DK);

    /// <summary>The id of an item that is given by group and index.</summary>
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

    /// <summary>Whether another stack doesn't fit onto this one. By the game's rules, even an exact fit is too much.</summary>
    public bool IsFullStack(Item? item) => item == null || item.Id != Id || IsFullStack(item.GetChainedFlagValue(STACK));

    public bool IsFullStack(int addValue) => (long)GetChainedFlagValue(STACK) + addValue >= GetChainedFlagValue(STACK, 1);

    /// <summary>A copy with another count, for slots that show how many items of this kind there are.</summary>
    public Item AsStackOf(int amount)
    {
        var stack = (Item)MemberwiseClone();
        if (IsStackable) stack.Durability = amount;
        return stack;
    }

    /// <summary>A copy with the durability of a newer record, so that a comparison of the two ignores it.</summary>
    public Item WithDurabilityOf(Item newer)
    {
        var worn = (Item)MemberwiseClone();
        worn.Durability = newer.Durability;
        worn.DurabilityPercent = newer.DurabilityPercent;
        worn.DurabilityPercentBase = newer.DurabilityPercentBase;
        return worn;
    }
}
