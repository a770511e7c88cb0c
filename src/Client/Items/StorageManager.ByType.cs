/*
 * Routes calls that name a storage by type to the manager holding its slots. Lookups go through
 * Get, and when it finds no manager the callers do nothing or return false or null. Confirmed
 * moves and the packet handlers build on the same lookup.
 */
using Talveria.Client.Network;
using Talveria.Engine;

namespace Talveria.Client.Items;

// Packets and windows name a storage by its type. Types without slots of their own here are ignored.
partial class StorageManager
{
    /// <summary>A page could not be bought, and the text that says why.</summary>
    public static Signal<int> OnPurchaseRefused { get; } = new();

    static readonly StorageManager[] s_storages =
        [WardrobeManager.Instance, InventoryManager.Instance, WarehouseManager.Instance, TovraManager.Instance, TradeManager.Instance];

    public static StorageManager? Get(StorageType type) => Array.Find(s_storages, storage => storage.Type == type);

    /// <summary>Empties them all, as every change of scene does.</summary>
    public static void ResetAll()
    {
        foreach (var storage in s_storages) storage.Reset();
    }

    public static bool IsBusy(StorageType type, int slot) => Get(type)?.IsBusy(slot) ?? false;
    public static void SetBusy(StorageType type, int slot, bool value) => Get(type)?.SetBusy(slot, value);
    public static void SetBusy(StorageItem? item, bool value)
    {
        if (item != null) SetBusy(item.StorageId, item.SlotId, value);
    }

    public static Item? GetItem(StorageType type, int slot) => Get(type)?.GetItem(slot);
    public static Item? GetItem(StorageItem? item) => item == null ? null : GetItem(item.StorageId, item.SlotId);

    public static void UpdateItems(StorageType type) => Get(type)?.OnUpdateItems.Invoke();

    /// <summary>Carries out a move that the server confirmed.</summary>
    public static void MoveItem(StorageType sourceType, int sourceSlot, StorageType targetType, int targetSlot, bool swap)
    {
        // Both slots are freed before the check for an item, so neither stays busy if the source
        // turns out to be empty.
        SetBusy(sourceType, sourceSlot, false);
        SetBusy(targetType, targetSlot, false);
        if (GetItem(sourceType, sourceSlot) is not { } item) return;

        // Read before the removals, which would lose it. With A in slot 2 and B in slot 5, a swap
        // ends with A in 5 and B in 2; without it, slot 2 stays empty and B is dropped here.
        var replaced = GetItem(targetType, targetSlot);
        Get(targetType)?.RemoveItem(targetSlot);
        Get(sourceType)?.RemoveItem(sourceSlot);
        Get(targetType)?.AddItem(targetSlot, item);
        if (swap && replaced != null) Get(sourceType)?.AddItem(sourceSlot, replaced);
    }

    public static void HandleStorageExpansions(InPacket packet)
    {
        // Tuple elements are evaluated from left to right, so the type byte is read before the
        // count.
        var (type, count) = ((StorageType)packet.GetUInt8(), packet.GetUInt8());
        // These three types have entries in the array, which is why the result of Get is used
        // without a null check.
        if (type is StorageType.Inventory or StorageType.Warehouse or StorageType.Tovra) Get(type)!.SetExpansions(count);
    }

    public static void HandlePurchaseExpansion(InPacket packet)
    {
        packet.Skip(1);
        // Codes other than 2 and 3 give 0, which raises no signal.
        var text = packet.GetUInt8() switch { 2 => 1344, 3 => 1345, _ => 0 };
        if (text != 0) OnPurchaseRefused.Invoke(text);
    }
}
