namespace Talveria.Client.Items;

/// <summary>Reads and writes items and slots in packets.</summary>
public static class ItemPackets
{
    /// <summary>The maximum depth of nested items. Valid items stay far below it, but a damaged packet must not overflow the stack.</summary>
    const int MAX_DEPTH = 32;

    /// <summary>Sent instead of a storage if there is no slot.</summary>
    const byte NO_STORAGE = 255;

    [ThreadStatic] static int s_depth;

    public static Item GetItem(this InPacket packet)
    {
        // Reading past the end returns zeros, and an item of zeros has no nested items.
        if (s_depth == MAX_DEPTH) packet.Skip(int.MaxValue);
        s_depth++;
        try { return new Item(packet); }
        finally { s_depth--; }
    }

    /// <param name="isItem">Whether the packet contains the item after its slot.</param>
    public static StorageItem GetStorageItem(this InPacket packet, bool isItem) =>
        new((StorageType)packet.GetUInt8(), packet.GetInt32(), isItem ? packet.GetItem() : null);

    /// <summary>Adds a slot, or <see cref="NO_STORAGE"/> for null.</summary>
    public static OutPacket Add(this OutPacket packet, StorageItem? storageItem) =>
        storageItem == null ? packet.AddUInt8(NO_STORAGE).AddInt32(0) : packet.AddUInt8((byte)storageItem.StorageId).AddInt32(storageItem.SlotId);

    /// <summary>Older packets contain a slot as two bytes.</summary>
    public static OutPacket AddSlot(this OutPacket packet, StorageItem held) => packet.AddUInt8((byte)held.StorageId).AddUInt8((byte)held.SlotId);
    public static StorageItem GetSlot(this InPacket packet) => new((StorageType)packet.GetUInt8(), packet.GetUInt8());
    public static StorageItem GetSlotWithItem(this InPacket packet) => packet.GetSlot() with { Item = packet.GetItem() };

    extension(Sender)
    {
        /// <param name="amount">The part of the price to pay; 0 for all of it.</param>
        public static void SendItemRepair(StorageType storage, int slot, long amount, bool isManual) =>
            CreateSlotRequest(PacketCode.ITEM_REPAIR, storage, slot).AddInt64(amount).AddBool(isManual).Send();

        public static void SendItemSplit(StorageType storage, int slot, ushort amount) =>
            CreateSlotRequest(PacketCode.ITEM_SPLIT, storage, slot).AddUInt16(amount).Send();

        public static void SendMultiUse(StorageType storage, int slot, ushort amount) =>
            CreateSlotRequest(PacketCode.ITEM_MULTIUSE, storage, slot).AddUInt16(amount).Send();
    }

    public static OutPacket CreateSlotRequest(ushort code, StorageType storage, int slot) => OutPacket.Create(code).AddUInt8((byte)storage).AddUInt8((byte)slot);
}
