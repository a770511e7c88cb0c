namespace Talveria.Client.Items;

/// <summary>The groups of item slots, as numbered in packets.</summary>
public enum StorageType : byte
{
    Wardrobe = 0,
    Inventory = 1,
    Warehouse = 2,
    Tovra = 3,
    Sell = 4,

    /// <summary>The offer of the player's character in a trade.</summary>
    Trade01 = 5,

    Mix = 6,
    Vendor = 10,

    /// <summary>The other player's offer.</summary>
    Trade02 = 11,

    Potion = 12,
    Buyback = 13,
    ShopProduct = 14,
    AuctionHouseBuy = 15,
    AuctionHouseSell = 16,

    // Pages of the tovras, the inventory and the warehouse, as drop targets.
    ExpansionM = 17,
    ExpansionI = 18,
    ExpansionW = 19,

    SpecialEvent = 20,
    VendorExtension = 21,
    VendorExtensionRefund = 22,
    None = 23,
}

/// <summary>A slot, and the item that was in it when the object was created.</summary>
public sealed record StorageItem(StorageType StorageId, int SlotId, Item? Item = null)
{
    /// <summary>Whether a request about the slot is pending.</summary>
    public bool IsBusy => StorageManager.IsBusy(StorageId, SlotId);

    /// <summary>Identifies the item among others of its kind, even after it was moved or changed.</summary>
    public object Identity => Item?.FirstRecord ?? Item ?? (object)this;

    /// <summary>Whether both refer to the same slot, whatever their items.</summary>
    public bool IsAt(StorageItem? other) => (StorageId, SlotId) == (other?.StorageId, other?.SlotId);

    /// <summary>Whether the slot still contains the item, for example after the player has answered a question.</summary>
    public bool IsCurrent()
    {
        var held = StorageManager.GetItem(this);
        if (held?.Id != Item?.Id) return false;
        return Item?.FirstRecord is null || held?.FirstRecord == Item.FirstRecord;
    }

    /// <summary>Whether the slot still contains the item, and no request about it is pending.</summary>
    public bool IsAvailable() => IsCurrent() && !IsBusy;

    /// <summary>Marks the slot as busy for a request. Returns false if it is busy already, or contains another item now.</summary>
    public bool Reserve(double timeout = Network.Request.TIMEOUT)
    {
        if (!IsAvailable()) return false;
        StorageManager.SetBusy(this, true, timeout);
        return true;
    }

    /// <summary>Starts a request about the item; null if the slot cannot be reserved.</summary>
    public OutPacket? CreateRequest(ushort code) => Reserve() ? OutPacket.Create(code).AddSlot(this) : null;
}
