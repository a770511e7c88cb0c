using Talveria.Client.Items;

namespace Talveria.Client.World;

/// <summary>Moves, uses and drops the items of the player's character. A slot is busy from a request until its answer.</summary>
partial class UserManager
{
    const byte NOT_NEEDED = 1, TOO_SOON = 11;

    /// <summary>Seconds until an unanswered use times out. The default would be too long for a potion in a fight.</summary>
    const double USE_TIMEOUT = 5;

    static readonly Caption
        s_noDropOfBound = T(865, "This item is bound to you and cannot be dropped."),
        s_noDropInEvent = T(864, "You cannot drop items during an event.");

    static readonly ResultTexts s_useTexts = new()
    {
        // NOT_NEEDED has no text, because the player can see that the bar is full.
        { 2, Phrase.NotNow },
        { 3, T(853, "You cannot use this item yet.") },
        { 4, T(854, "Your class cannot use this item.") },
        { 5, Phrase.WhileTrading },
        { 6, Phrase.ItemLocked },
        { 7, Phrase.NoSuchItem },
        { TOO_SOON, T(871, "Wait a moment before you use this again.") },
    };
    static readonly ResultTexts s_dropTexts = new()
    {
        { 1, T(861, "This item cannot be dropped.") },
        { 3, T(862, "There is no room here to drop it.") },
        { 5, T(863, "Valuable items cannot be dropped.") },
        { 6, Phrase.NoSuchItem },
        { 7, Phrase.NotHere },
        { 8, s_noDropInEvent },
        { 9, s_noDropOfBound },
        { 10, s_noDropInEvent },
        { 11, s_noDropOfBound },
    };
    static readonly ResultTexts s_splitTexts = new()
    {
        { 1, T(866, "This item cannot be split.") },
        { 2, T(867, "Please choose a smaller number.") },
        { 3, Phrase.WhileTrading },
        { 4, Phrase.ItemLocked },
        { 5, Phrase.NoSuchItem },
        { 6, Phrase.NotHere },
        { 7, T(868, "There is no free place for the second half.") },
        { 8, T(869, "The two halves must stay in the same bag.") },
        { 9, Phrase.PileTooSmall },
    };
    static readonly ResultTexts s_repairTexts = new()
    {
        { 2, Phrase.Impossible },
        { 3, Phrase.Impossible },
        { 4, Phrase.Impossible },
        { 5, Phrase.WhileTrading },
        { 6, Phrase.ItemLocked },
        { 7, Phrase.NotHere },
        { 8, T(859, "There is nothing to repair.") },
        { 9, Phrase.NoRepair },
        { 10, T(2986, "You do not have what this repair costs.") },
        { 11, Phrase.CannotPay },
    };
    static readonly ResultTexts s_restoreTexts = new()
    {
        { 1, Phrase.WrongItem },
        { 2, Phrase.UnfitItem },
        { 3, T(1315, "You do not have enough coins to restore this item.") },
        { 4, T(1316, "There is no free place for the restored item.") },
    };

    /// <summary>The item that the player moved last, and its former slot.</summary>
    static StorageItem? s_moved;

    /// <summary>The ids of items that the server has just refused to use.</summary>
    static readonly TemporarySet<ushort> s_refused = new(5);

    // Contents of the storages

    static void HandleStorageItems(InPacket packet)
    {
        var type = (StorageType)packet.GetUInt8();
        var storage = StorageManager.Get(type);
        storage?.RemoveItems();
        foreach (var (slot, item) in packet.ReadToEnd(static p => (p.GetUInt8(), p.GetItem()))) storage?.AddItem(slot, item);
        Refresh(type);
    }

    static void HandleStorageItemUpdate(InPacket packet)
    {
        var type = (StorageType)packet.GetUInt8();
        var slot = packet.GetUInt8();
        var item = packet.GetItem();
        StorageManager.Get(type)?.AddItem(slot, item);
        Refresh(type);
    }

    static void HandleStorageItemRemove(InPacket packet)
    {
        var type = (StorageType)packet.GetUInt8();
        var slot = packet.GetUInt8();
        StorageManager.Get(type)?.RemoveItem(slot);
        Refresh(type);
    }

    /// <summary>Updates the windows of a storage. The potion bar shows the number of potions in the inventory, so it is updated, too.</summary>
    static void Refresh(StorageType type)
    {
        // The windows of other storages listen to each slot.
        if (type is StorageType.Wardrobe or StorageType.Inventory or StorageType.Warehouse) StorageManager.UpdateItems(type);
        if (type == StorageType.Inventory) CharacterManager.UpdatePotionBind();
    }

    // Moving

    /// <summary>Asks the server to move an item, or to swap it with the one in the target slot.</summary>
    public static void StorageItemMove(StorageType source, int sourceSlot, StorageType target, int targetSlot)
    {
        if (source == StorageType.None || target == StorageType.None || sourceSlot == -1 || targetSlot == -1) return;
        s_moved = new(source, sourceSlot, StorageManager.GetItem(source, sourceSlot));
        StorageManager.SetBusy(source, sourceSlot, true);
        StorageManager.SetBusy(target, targetSlot, true);
        UpdateItems(source, target);
        OutPacket.Create(PacketCode.STORAGE_ITEM_MOVE)
            .AddUInt8((byte)source).AddUInt8((byte)sourceSlot).AddUInt8((byte)target).AddUInt8((byte)targetSlot).Send();
    }

    /// <summary>Moves an item into the first free slot of a storage. If there is none, shows a message and returns false.</summary>
    public static bool MoveToFreeSlot(StorageItem item, StorageType target) => MoveIfFree(item, target, StorageManager.Get(target)?.GetFreeSlot());

    /// <summary>Equips an item. Returns false if that is impossible right now.</summary>
    public static bool Equip(StorageItem item) => MoveTo(item, StorageType.Wardrobe, WardrobeManager.Instance.GetEquipSlot(item.Item));

    static bool MoveTo(StorageItem item, StorageType target, int slot)
    {
        StorageItemMove(item.StorageId, item.SlotId, target, slot);
        return slot != -1;
    }

    /// <summary>Moves an item into the first free slot of an expansion bag.</summary>
    public static void MoveItemToExpansion(StorageItem item, int bag, StorageType kind)
    {
        var target = kind switch
        {
            StorageType.ExpansionM => StorageType.Tovra,
            StorageType.ExpansionW => StorageType.Warehouse,
            StorageType.ExpansionI => StorageType.Inventory,
            _ => StorageType.None,
        };
        MoveIfFree(item, target, StorageManager.Get(target)?.GetFreeSlot(bag));
    }

    /// <summary>Moves an item into a free slot that the caller has searched for. Returns false if there is none.</summary>
    /// <param name="slot">-1 if the storage is full, which shows a message; null if there is no such storage.</param>
    public static bool MoveIfFree(StorageItem item, StorageType target, int? slot)
    {
        var isBagFull = target == StorageType.Inventory && InventoryManager.Instance.IsFull();
        if (slot == -1) Channels.ShowError(isBagFull ? Phrase.BagFull : T("There is no room for that."));
        return MoveTo(item, target, slot ?? -1);
    }

    static void HandleStorageItemMove(InPacket packet)
    {
        const byte MOVED = 1, SWAPPED = 2, LOCKED = 4;

        var result = packet.GetUInt8();
        var source = (StorageType)packet.GetUInt8();
        var sourceSlot = packet.GetUInt8();
        var target = (StorageType)packet.GetUInt8();
        var targetSlot = packet.GetUInt8();
        // The server may answer twice. The second answer must not swap the items back.
        var isRepeated = s_moved?.Item is { } moved && s_moved.IsAt(new(source, sourceSlot))
            && StorageManager.GetItem(target, targetSlot)?.FirstRecord == moved.FirstRecord;
        var isMove = result is MOVED or SWAPPED;
        if (isMove && !isRepeated) StorageManager.MoveItem(source, sourceSlot, target, targetSlot, result == SWAPPED);
        // The request is over, even if it was refused.
        StorageManager.SetBusy(source, sourceSlot, false);
        StorageManager.SetBusy(target, targetSlot, false);
        if (result == LOCKED)
        {
            PopUp.Show(new PopUpData { Title = Phrase.PleaseNote, Content = DescribeLock(packet.GetInt64()), InstanceId = packet.Code });
            return;
        }
        UpdateItems(source, target);
        CharacterManager.UpdatePotionBind();
    }

    public static Caption DescribeLock(long seconds) => T(2356, "Your items stay locked for <color=#{0}>{1}</color>.",
        ItemColorType.GetColorString(ItemColorType.LOW_LEVEL), MyUtil.SecToString(seconds, seconds: true));

    static void UpdateItems(StorageType source, StorageType target)
    {
        StorageManager.UpdateItems(source);
        if (target != source) StorageManager.UpdateItems(target);
    }

    // Using and dropping

    /// <summary>Uses an item in the inventory. Some items open a window instead.</summary>
    public static void ItemUse(int slot)
    {
        var inventory = InventoryManager.Instance;
        if (!SceneLoader.IsGameplay || inventory.IsBusy(slot)) return;
        if (inventory.GetItem(slot) is not { } item || ViewportManager.Me is not { IsLive: true }) return;
        if (item.Id == Item.ChangeNameTicket()) Channels.CharacterChangeNameDisplay.Invoke();
        else if (item.Id == Item.ChangeClassTicket()) Channels.ChangeClassWindowOpen.Invoke(slot);
        else if (item.Id == Item.RebornTalisman()) OutPacket.SendSimple(PacketCode.RESET_INFORMATION);
        else if (item.Id == Item.CharacterTransferParchment()) Channels.CharacterTransferDisplay.Invoke();
        else Ask(PacketCode.ITEM_USE, slot, USE_TIMEOUT).Send();
    }

    /// <summary>Drops an item of the inventory at the character's position.</summary>
    public static void ItemDrop(int slot)
    {
        var inventory = InventoryManager.Instance;
        if (inventory.IsBusy(slot) || inventory.GetItem(slot) is null || ViewportManager.Me is not { IsLive: true } me) return;
        // The last field is unused, and always 0.
        Ask(PacketCode.ITEM_DROP, slot).AddFloat(me.Position.X).AddFloat(me.Position.Z).AddUInt8(0).Send();
    }

    static OutPacket Ask(ushort code, int slot, double timeout = Request.TIMEOUT)
    {
        InventoryManager.Instance.SetBusy(slot, true, timeout);
        StorageManager.UpdateItems(StorageType.Inventory);
        return OutPacket.Create(code).AddUInt8((byte)StorageType.Inventory).AddUInt8((byte)slot);
    }

    static void HandleItemUse(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        var type = (StorageType)packet.GetUInt8();
        var slot = packet.GetUInt8();
        ReleaseSlot(type, slot);
        var result = s_useTexts.Show(packet, instanceId: packet.Code);
        // After NOT_NEEDED or TOO_SOON, the item is soon tried again, because a fight may depend on the next potion.
        if (result != 0 && StorageManager.GetItem(type, slot) is { } item) s_refused.Add(item.Id, result is NOT_NEEDED or TOO_SOON ? 0.5 : null);
    }

    static void HandleBrokenItemRestore(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        ReleaseSlot(packet);
        s_restoreTexts.Show(packet);
    }

    static void HandleItemDrop(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        ReleaseSlot(packet);
        // Skips the position of the dropped item.
        packet.Skip(2 * sizeof(float));
        s_dropTexts.Show(packet);
    }

    static void HandleItemRepair(InPacket packet) => s_repairTexts.Show(packet, instanceId: packet.Code);

    static void HandleItemSplit(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        s_splitTexts.Show(packet);
        ReleaseSlot(packet);
    }

    /// <summary>Frees the slot that comes next in the server's answer.</summary>
    public static void ReleaseSlot(InPacket packet) => ReleaseSlot((StorageType)packet.GetUInt8(), packet.GetUInt8());

    public static void ReleaseSlot(StorageType type, int slot)
    {
        StorageManager.SetBusy(type, slot, false);
        StorageManager.UpdateItems(type);
    }
}
