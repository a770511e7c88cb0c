using Talveria.Engine;

namespace Talveria.Client.Items;

/// <summary>What the own character wears.</summary>
public sealed partial class WardrobeManager() : StorageManager(StorageType.Wardrobe, 16)
{
    public static WardrobeManager Instance { get; } = new();
}

public sealed partial class InventoryManager() : StorageManager(StorageType.Inventory, 30)
{
    public static InventoryManager Instance { get; } = new();
}

public sealed partial class WarehouseManager() : StorageManager(StorageType.Warehouse, 30)
{
    public static WarehouseManager Instance { get; } = new();
}

/// <summary>The companions' storage; its first slots hold those that are out.</summary>
public sealed partial class TovraManager() : StorageManager(StorageType.Tovra, 30, 3)
{
    public static TovraManager Instance { get; } = new();
}

/// <summary>What the own character offers in a trade.</summary>
public sealed partial class TradeManager() : StorageManager(StorageType.Trade01, 12)
{
    public static TradeManager Instance { get; } = new();
}
