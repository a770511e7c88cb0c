using Talveria.Client.Combat;
using Talveria.Client.Items;

namespace Talveria.Client.World;

/// <summary>What the own character has, uses and drops. A slot is busy from a request until its answer.</summary>
partial class UserManager
{
    static readonly ResultTexts s_useTexts = new() { { 2, 320 }, { 3, 853 }, { 4, 854 }, { 5, 855 }, { 6, 856 }, { 7, 857 }, { 11, 871 } };
    static readonly ResultTexts s_dropTexts = new() { { 1, 861 }, { 3, 862 }, { 5, 863 }, { 6, 857 }, { 7, 858 }, { 8, 864 }, { 9, 865 }, { 10, 864 }, { 11, 865 } };
    static readonly ResultTexts s_splitTexts = new() { { 1, 866 }, { 2, 867 }, { 3, 855 }, { 4, 856 }, { 5, 857 }, { 6, 858 }, { 7, 868 }, { 8, 869 }, { 9, 870 } };
    static readonly ResultTexts s_repairTexts = new() { { 2, 462 }, { 3, 462 }, { 4, 462 }, { 5, 855 }, { 6, 856 }, { 7, 858 }, { 8, 859 }, { 9, 1744 }, { 10, 2986 }, { 11, 1909 } };
    static readonly ResultTexts s_restoreTexts = new() { { 1, 586 }, { 2, 587 }, { 3, 1315 }, { 4, 1316 } };

    // What the storages hold

    static void HandleStorageItems(InPacket packet)
    {
        var type = (StorageType)packet.GetUInt8();
        var storage = StorageManager.Get(type);
        storage?.RemoveItems();
        foreach (var (slot, item) in packet.Rest(static p => (p.GetUInt8(), p.GetItem()))) storage?.AddItem(slot, item);
        Refresh(type);
    }

    static void HandleStorageItemUpdate(InPacket packet)
    {
        var (type, slot, item) = ((StorageType)packet.GetUInt8(), packet.GetUInt8(), packet.GetItem());
        StorageManager.Get(type)?.AddItem(slot, item);
        Refresh(type);
    }

    static void HandleStorageItemRemove(InPacket packet)
    {
        var (type, slot) = ((StorageType)packet.GetUInt8(), packet.GetUInt8());
        StorageManager.Get(type)?.RemoveItem(slot);
        Refresh(type);
    }

    /// <summary>Lets the windows draw a storage anew. What stands in the potion bar is counted in the inventory.</summary>
    static void Refresh(StorageType type)
    {
        if (type is StorageType.Wardrobe or StorageType.Inventory or StorageType.Warehouse) StorageManager.UpdateItems(type);
        if (type == StorageType.Inventory) CharacterManager.UpdatePotionBind();
    }

    // Moving

    /// <summary>Asks the server to move an item, or to change it for what is there.</summary>
    public static void StorageItemMove(StorageType source, int sourceSlot, StorageType target, int targetSlot)
    {
        if (source == StorageType.None || target == StorageType.None || sourceSlot == -1 || targetSlot == -1) return;
        StorageManager.SetBusy(source, sourceSlot, true);
        StorageManager.SetBusy(target, targetSlot, true);
        UpdateItems(source, target);
        OutPacket.Create(PacketCode.STORAGE_ITEM_MOVE).AddUInt8((byte)source).AddUInt8((byte)sourceSlot).AddUInt8((byte)target).AddUInt8((byte)targetSlot).Send();
    }

    /// <summary>Moves an item into the first free slot of a bag.</summary>
    public static void MoveItemToExpansion(StorageItem item, int bag, StorageType kind)
    {
        var target = kind switch
        {
            StorageType.ExpansionM => StorageType.Tovra,
            StorageType.ExpansionW => StorageType.Warehouse,
            StorageType.ExpansionI => StorageType.Inventory,
            _ => StorageType.None,
        };
        if (StorageManager.Get(target)?.GetFreeSlot(bag) is { } slot) StorageItemMove(item.StorageId, item.SlotId, target, slot);
    }

    static void HandleStorageItemMove(InPacket packet)
    {
        const byte MOVED = 1, SWAPPED = 2, LOCKED = 4;

        var result = packet.GetUInt8();
        var (source, sourceSlot, target, targetSlot) = ((StorageType)packet.GetUInt8(), packet.GetUInt8(), (StorageType)packet.GetUInt8(), packet.GetUInt8());
        AttackManager.IsArrowBoltReload = false;
        if (result is MOVED or SWAPPED) StorageManager.MoveItem(source, sourceSlot, target, targetSlot, result == SWAPPED);
        // Whatever else the answer says, nobody waits for it any more.
        StorageManager.SetBusy(source, sourceSlot, false);
        StorageManager.SetBusy(target, targetSlot, false);
        if (result == LOCKED)
        {
            PopUp.Show(356, ServedText(2356, ItemColorType.GetColorString(ItemColorType.LOW_LEVEL), MyUtil.SecToString(packet.GetInt64(), true)));
            return;
        }
        UpdateItems(source, target);
        CharacterManager.UpdatePotionBind();
    }

    static void UpdateItems(StorageType source, StorageType target)
    {
        StorageManager.UpdateItems(source);
        if (target != source) StorageManager.UpdateItems(target);
    }

    // Using and dropping

    /// <summary>Uses what is in a slot of the inventory; some things open a window instead.</summary>
    public static void ItemUse(int slot)
    {
        var inventory = InventoryManager.Instance;
        if (!SceneLoader.IsGameplay || inventory.IsBusy(slot) || inventory.GetItem(slot) is not { } item || ViewportManager.Me is not { IsLive: true }) return;
        if (item.Id == Item.ChangeNameTicket()) Channels.CharacterChangeNameDisplay.Invoke();
        else if (item.Id == Item.ChangeClassTicket()) Channels.ChangeClassWindowOpen.Invoke(slot);
        else if (item.Id == Item.RebornTalisman()) OutPacket.SendSimple(PacketCode.RESET_INFORMATION);
        else if (item.Id == Item.CharacterTransferParchment()) Channels.CharacterTransferDisplay.Invoke();
        else Ask(PacketCode.ITEM_USE, slot).Send();
    }

    /// <summary>Lays what is in a slot of the inventory at the own feet.</summary>
    public static void ItemDrop(int slot)
    {
        var inventory = InventoryManager.Instance;
        if (inventory.IsBusy(slot) || inventory.GetItem(slot) is null || ViewportManager.Me is not { IsLive: true } me) return;
        Ask(PacketCode.ITEM_DROP, slot).AddFloat(me.Position.X).AddFloat(me.Position.Z).AddUInt8(0).Send();
    }

    static OutPacket Ask(ushort code, int slot)
    {
        InventoryManager.Instance.SetBusy(slot, true);
        StorageManager.UpdateItems(StorageType.Inventory);
        return OutPacket.Create(code).AddUInt8((byte)StorageType.Inventory).AddUInt8((byte)slot);
    }

    static void HandleItemUse(InPacket packet) => HandleAnswer(packet, s_useTexts);
    static void HandleBrokenItemRestore(InPacket packet) => HandleAnswer(packet, s_restoreTexts);

    static void HandleItemDrop(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        EndRequest(packet);
        packet.Skip(8);
        s_dropTexts.Show(packet);
    }

    static void HandleItemRepair(InPacket packet) => s_repairTexts.Show(packet);

    static void HandleItemSplit(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        s_splitTexts.Show(packet);
        EndRequest(packet);
    }

    static void HandleAnswer(InPacket packet, ResultTexts texts)
    {
        if (!SceneLoader.IsGameplay) return;
        EndRequest(packet);
        texts.Show(packet);
    }

    static void EndRequest(InPacket packet)
    {
        var (type, slot) = ((StorageType)packet.GetUInt8(), packet.GetUInt8());
        StorageManager.SetBusy(type, slot, false);
        StorageManager.UpdateItems(type);
    }
}
