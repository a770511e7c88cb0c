namespace Talveria.Client.Items;

/// <summary>Items and their slots on the wire.</summary>
public static class ItemPackets
{
    /// <summary>How deep items may lie in one another. Honest ones stay far below this, but a damaged body must not exhaust the stack.</summary>
    const int MAX_DEPTH = 32;

    /// <summary>Stands in place of a storage where no slot is named.</summary>
    const byte NO_STORAGE = 255;

    [ThreadStatic] static int s_depth;

    public static Item GetItem(this InPacket packet)
    {
        // Behind its end a packet gives only zeros, and an item of zeros holds no other.
        if (s_depth == MAX_DEPTH) packet.Skip(int.MaxValue);
        s_depth++;
        try { return new Item(packet); }
        finally { s_depth--; }
    }

    /// <param name="isItem">Whether the item itself follows its slot in the packet.</param>
    public static StorageItem GetStorageItem(this InPacket packet, bool isItem) =>
        new((StorageType)packet.GetUInt8(), packet.GetInt32(), isItem ? packet.GetItem() : null);

    /// <summary>Names a slot, or none.</summary>
    public static OutPacket Add(this OutPacket packet, StorageItem? storageItem) =>
        storageItem == null ? packet.AddUInt8(NO_STORAGE).AddInt32(0) : packet.AddUInt8((byte)storageItem.StorageId).AddInt32(storageItem.SlotId);

    /// <summary>Older packets name a slot in two bytes.</summary>
    public static OutPacket AddSlot(this OutPacket packet, StorageItem held) => packet.AddUInt8((byte)held.StorageId).AddUInt8((byte)held.SlotId);
    public static StorageItem GetSlot(this InPacket packet) => new((StorageType)packet.GetUInt8(), packet.GetUInt8());
    public static StorageItem GetFilledSlot(this InPacket packet) => packet.GetSlot() with { Item = packet.GetItem() };

    extension(Sender)
    {
        public static void SendItemRepair(StorageType storage, int slot, long amount, bool isManual) =>
            About(PacketCode.ITEM_REPAIR, storage, slot).AddInt64(amount).AddBool(isManual).Send();

        public static void SendItemSplit(StorageType storage, int slot, ushort amount) =>
            About(PacketCode.ITEM_SPLIT, storage, slot).AddUInt16(amount).Send();

        public static void SendMultiUse(StorageType storage, int slot, ushort amount) =>
            About(PacketCode.ITEM_MULTIUSE, storage, slot).AddUInt16(amount).Send();
    }

    /// <summary>Begins a request that names a slot in two bytes.</summary>
    public static OutPacket About(ushort code, StorageType storage, int slot) => OutPacket.Create(code).AddUInt8((byte)storage).AddUInt8((byte)slot);
}
