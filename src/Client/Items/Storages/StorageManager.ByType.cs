namespace Talveria.Client.Items;

// Access to a storage by its type, as in packets and windows. Types without a storage in the client are ignored.
partial class StorageManager
{
    static readonly ResultTexts s_purchaseTexts = new()
    {
        { 2, T(1344, "You cannot pay for another page.") },
        { 3, T(1345, "You cannot have more pages.") },
    };

    public static StorageManager? Get(StorageType type) => type switch
    {
        StorageType.Wardrobe => WardrobeManager.Instance,
        StorageType.Inventory => InventoryManager.Instance,
        StorageType.Warehouse => WarehouseManager.Instance,
        StorageType.Tovra => TovraManager.Instance,
        StorageType.Trade01 => TradeManager.Instance,
        _ => null,
    };

    public static bool IsBusy(StorageType type, int slot) => Get(type)?.IsBusy(slot) ?? false;
    public static void SetBusy(StorageType type, int slot, bool value, double timeout = Request.TIMEOUT) => Get(type)?.SetBusy(slot, value, timeout);
    public static void SetBusy(StorageItem? item, bool value, double timeout = Request.TIMEOUT)
    {
        if (item != null) SetBusy(item.StorageId, item.SlotId, value, timeout);
    }

    public static Item? GetItem(StorageType type, int slot) => Get(type)?.GetItem(slot);
    public static Item? GetItem(StorageItem? item) => item == null ? null : GetItem(item.StorageId, item.SlotId);

    public static void UpdateItems(StorageType type) => Get(type)?.OnUpdateItems.Invoke();

    public static void RequestItemPrice(StorageType type, int slot) => ItemPackets.CreateSlotRequest(PacketCode.GET_ITEM_PRICE, type, slot).Send();

    /// <summary>All items of a storage with their slots.</summary>
    public static IEnumerable<StorageItem> HeldIn(StorageType type) =>
        Get(type)?.GetItems().Select(held => new StorageItem(type, held.Key, held.Value)) ?? [];

    /// <summary>Applies a move that the server has confirmed.</summary>
    /// <param name="swap">Whether the two items swap. Otherwise the server sends the replaced one again if it still exists.</param>
    public static void MoveItem(StorageType sourceType, int sourceSlot, StorageType targetType, int targetSlot, bool swap)
    {
        SetBusy(sourceType, sourceSlot, false);
        SetBusy(targetType, targetSlot, false);
        if (GetItem(sourceType, sourceSlot) is not { } item) return;

        var replaced = GetItem(targetType, targetSlot);
        Get(targetType)?.RemoveItem(targetSlot);
        Get(sourceType)?.RemoveItem(sourceSlot);
        Get(targetType)?.AddItem(targetSlot, item);
        if (swap && replaced != null) Get(sourceType)?.AddItem(sourceSlot, replaced);
    }

    public static void HandleStorageExpansions(InPacket packet)
    {
        var type = (StorageType)packet.GetUInt8();
        var count = packet.GetUInt8();
        if (type is StorageType.Inventory or StorageType.Warehouse or StorageType.Tovra) Get(type)!.SetExpansions(count);
    }

    public static void HandlePurchaseExpansion(InPacket packet)
    {
        // The first byte is the storage.
        packet.Skip(1);
        s_purchaseTexts.Show(packet);
    }
}
