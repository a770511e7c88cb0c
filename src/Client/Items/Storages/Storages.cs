namespace Talveria.Client.Items;

/// <summary>What the own character wears.</summary>
public sealed partial class WardrobeManager() : StorageManager(16)
{
    const int PENTAGRAM = 13;

    public static WardrobeManager Instance { get; } = new();

    /// <summary>The element of the character, which comes from its pentagram; 0 for none.</summary>
    public byte GetElementalAttribute() => GetItem(PENTAGRAM)?.ElementalAttribute ?? 0;
}

public sealed partial class InventoryManager() : StorageManager(30, pageSelect: Channels.InventoryExpansionBagSelect)
{
    public static InventoryManager Instance { get; } = new();

    /// <summary>How much of a material there is against what is needed, as a slot shows it.</summary>
    public (string Text, Color Color) DescribeMaterial(ushort materialId, int needed)
    {
        var held = GetItemAmount(materialId);
        return (held >= 1000 ? $"~ / {needed}" : $"{held} / {needed}", held < needed ? ItemColorType.GetColor(ItemColorType.LOW_LEVEL) : Color.White);
    }
}

public sealed partial class WarehouseManager() : StorageManager(30, pageSelect: Channels.WarehouseExpansionBagSelect)
{
    public static WarehouseManager Instance { get; } = new();
}

/// <summary>The companions' storage; its first slots hold those that are out.</summary>
public sealed partial class TovraManager() : StorageManager(30, 3, Channels.TovraExpansionBagSelect)
{
    public static TovraManager Instance { get; } = new();
}

/// <summary>What the own character offers in a trade.</summary>
public sealed partial class TradeManager() : StorageManager(12)
{
    public static TradeManager Instance { get; } = new();
}
