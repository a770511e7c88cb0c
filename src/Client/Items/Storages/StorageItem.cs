namespace Talveria.Client.Items;

/// <summary>The groups of item slots that packets name.</summary>
public enum StorageType : byte
{
    Wardrobe = 0,
    Inventory = 1,
    Warehouse = 2,
    Tovra = 3,
    Sell = 4,

    /// <summary>What the own character offers in a trade.</summary>
    Trade01 = 5,

    Mix = 6,
    Vendor = 10,

    /// <summary>What the other player offers.</summary>
    Trade02 = 11,

    Potion = 12,
    Buyback = 13,
    ShopProduct = 14,
    AuctionHouseBuy = 15,
    AuctionHouseSell = 16,

    // Expansion bags as targets of a drop.
    ExpansionM = 17,
    ExpansionI = 18,
    ExpansionW = 19,

    SpecialEvent = 20,
    VendorExtension = 21,
    VendorExtensionRefund = 22,
    None = 23,
}

/// <summary>A slot, and the item that was seen in it.</summary>
public sealed record StorageItem(StorageType StorageId, int SlotId, Item? Item = null)
{
    /// <summary>Whether a request about the slot is on its way.</summary>
    public bool IsBusy => StorageManager.IsBusy(StorageId, SlotId);

    /// <summary>Tells the item from others of its kind, wherever it lies and however worn it is.</summary>
    public object Identity => Item?.Origin ?? Item ?? (object)this;

    /// <summary>Whether both name the same slot, whatever was seen in it.</summary>
    public bool IsAt(StorageItem? other) => (StorageId, SlotId) == (other?.StorageId, other?.SlotId);

    /// <summary>Whether the slot still holds that item; it may have changed while the player thought.</summary>
    public bool IsCurrent()
    {
        var held = StorageManager.GetItem(this);
        if (held?.Id != Item?.Id) return false;
        return Item?.Origin is null || held?.Origin == Item.Origin;
    }

    /// <summary>Whether the slot still holds that item, and no request about it is on its way.</summary>
    public bool IsAtHand() => IsCurrent() && !IsBusy;

    /// <summary>Marks the slot busy for a request; false when it already is, or holds another item by now.</summary>
    public bool Reserve(double patience = Network.Request.TIMEOUT)
    {
        if (!IsAtHand()) return false;
        StorageManager.SetBusy(this, true, patience);
        return true;
    }

    /// <summary>Begins a request about the item, if its slot can be reserved.</summary>
    public OutPacket? Request(ushort code) => Reserve() ? OutPacket.Create(code).AddSlot(this) : null;
}
