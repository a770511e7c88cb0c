using static Talveria.Client.Items.ItemBuildDataFlag;

namespace Talveria.Client.Items;

/// <summary>The properties of a prize that a player can choose before buying it.</summary>
public static class ItemBuildDataFlag
{
    public const uint WINGS_GRADED_OPTIONS = 0;
    public const uint WINGS_ELEMENTAL_OPTIONS = 1;
    public const uint EARRING_OPTIONS = 2;
    public const uint GUARDIAN_MOUNT_OPTIONS = 3;
    public const uint GUARDIAN_MOUNT_ELITE_OPTION = 4;
    public const uint ELEMENTAL_ATTRIBUTE = 5;
    public const uint EXCELLENT_OPTIONS = 6;
    public const uint HARMONY_OPTIONS = 7;
    public const uint ITEMS = 8;
    public const uint QUALITY_ATTRIBUTES = 9;
}

/// <summary>The choices that the server offers for a prize. Lists that it leaves out are null; an empty list still counts as an offer.</summary>
public sealed class ItemBuildDataServer
{
    public ItemBuildDataServer(InPacket packet)
    {
        var flags = packet.GetChainedFlags();
        if (flags.HasId(WINGS_GRADED_OPTIONS)) WingsGradedOptions = packet.List(packet.GetUInt8(), static p => p.GetUInt8());
        if (flags.HasId(WINGS_ELEMENTAL_OPTIONS))
        {
            WingsElementalOptions = packet.GetUInt8();
            WingsElementalOptionLevel = packet.GetUInt8();
        }
        if (flags.HasId(EARRING_OPTIONS)) EarringOptions = packet.GetUInt8();
        if (flags.HasId(GUARDIAN_MOUNT_OPTIONS)) GuardianMountOptions = packet.GetUInt8();
        if (flags.HasId(GUARDIAN_MOUNT_ELITE_OPTION)) GuardianMountEliteOption = packet.GetBool();
        if (flags.HasId(ELEMENTAL_ATTRIBUTE)) ElementalAttribute = packet.GetUInt8();
        if (flags.HasId(EXCELLENT_OPTIONS)) ExcellentOptions = packet.GetUInt8();
        if (flags.HasId(HARMONY_OPTIONS)) HarmonyOptions = packet.List(packet.GetUInt8(), static p => p.GetUInt8());
        if (flags.HasId(ITEMS)) Items = packet.List(packet.GetUInt8(), static p => p.GetItem());
        if (flags.HasId(QUALITY_ATTRIBUTES)) QualityAttributes = packet.List(packet.GetUInt8(), ItemStatAttributeData.Read);
    }

    /// <summary>One entry per choice: the grade whose values are shown.</summary>
    public IReadOnlyList<byte>? WingsGradedOptions { get; }

    /// <summary>One entry per choice: the level whose values are shown.</summary>
    public IReadOnlyList<byte>? HarmonyOptions { get; }

    // The number of choices of each kind.
    public byte WingsElementalOptions { get; }
    public byte EarringOptions { get; }
    public byte GuardianMountOptions { get; }
    public byte ExcellentOptions { get; }

    public byte WingsElementalOptionLevel { get; }
    public bool GuardianMountEliteOption { get; }

    /// <summary><see cref="ElementAttributeType.MAX"/> if the player can choose the element.</summary>
    public byte ElementalAttribute { get; }

    /// <summary>The base items to choose from.</summary>
    public IReadOnlyList<Item>? Items { get; }
    public IReadOnlyList<ItemStatAttributeData>? QualityAttributes { get; }

    /// <summary>Whether there is anything to choose besides the item.</summary>
    public bool IsOptionAvailable() =>
        WingsGradedOptions is not null || HarmonyOptions is not null || QualityAttributes is not null || GuardianMountEliteOption
        || (WingsElementalOptions | EarringOptions | GuardianMountOptions | ElementalAttribute | ExcellentOptions) != 0;

    public Item? GetItem(int index) => Items?.ElementAtOrDefault(index);
}

/// <summary>A control for one choice.</summary>
public interface IItemBuildOption
{
    /// <summary>One of <see cref="ItemBuildDataFlag"/>.</summary>
    uint FlagId { get; }

    /// <summary>Returns -1 while nothing is chosen.</summary>
    int GetValue();
}

/// <summary>The player's choices for a prize, as sent with the purchase.</summary>
public sealed class ItemBuildDataClient
{
    readonly ChainedFlags _flags = new();
    readonly ILookup<uint, int> _values;
    ushort _itemId;

    public ItemBuildDataClient(params IEnumerable<IItemBuildOption> options)
    {
        var choices = options.Select(static option => (option.FlagId, Value: option.GetValue()));
        _values = choices.Where(static choice => choice.Value >= 0).ToLookup(static choice => choice.FlagId, static choice => choice.Value);
        foreach (var chosen in _values) _flags.Add(chosen.Key);
    }

    public void SetItemId(ushort itemId)
    {
        if (itemId == Item.Empty) return;
        _flags.Add(ITEMS);
        _itemId = itemId;
    }

    public void Write(OutPacket packet)
    {
        _flags.Write(packet);
        for (var id = WINGS_GRADED_OPTIONS; id <= QUALITY_ATTRIBUTES; id++)
        {
            if (!_flags.HasId(id)) continue;
            if (id == ITEMS) packet.AddUInt16(_itemId);
            else if (id is GUARDIAN_MOUNT_ELITE_OPTION or ELEMENTAL_ATTRIBUTE) packet.AddUInt8((byte)_values[id].Last());
            else WriteList(packet, [.. _values[id].Take(byte.MaxValue)], asBytes: id == EXCELLENT_OPTIONS);
        }
    }

    static void WriteList(OutPacket packet, List<int> values, bool asBytes)
    {
        packet.AddUInt8((byte)values.Count);
        foreach (var value in values)
            if (asBytes) packet.AddUInt8((byte)value);
            else packet.AddUInt32((uint)value);
    }
}
