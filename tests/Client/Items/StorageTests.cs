/*
 * Checks the client's item storages: page expansions, moves between two storages, stack counts and
 * how a slot is written to a packet. Items are built by writing a packet and parsing it back, and
 * server messages enter through PacketReceiver, so the parsing code runs too. Record turns a
 * storage's events into short texts in _signals, which lets a test compare both the content and
 * the order of events. The managers are shared singletons, while xUnit creates a new instance of
 * the class, and so an empty _signals, for each test.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class StorageTests : CleanStart
{
    readonly InventoryManager _bag = InventoryManager.Instance;
    readonly List<string> _signals = [];

    /// <summary>
    /// Writes the same two leading fields as MakeStack but no STACK flag, so the 5 is not counted
    /// as an amount.
    /// </summary>
    static Item Make(ushort id) => new(new OutPacket(1).AddUInt16(id).AddUInt16(5).AsReceived());

    static Item MakeStack(ushort id, ushort count)
    {
        var packet = new OutPacket(1).AddUInt16(id).AddUInt16(count);
        // The flags must follow the id and the count, because the item is parsed in the order of
        // writing.
        new ChainedFlags(ItemChainedFlag.STACK).Write(packet);
        return new(packet.AsReceived());
    }

    static void Receive(ushort code, params byte[] body) => PacketReceiver.ReceivePacket(new InPacket(code, body));

    /// <summary>Records all signals of a storage.</summary>
    void Record(StorageManager storage, string name, List<IDisposable> listening)
    {
        listening.Add(storage.OnItemUpdate.Listen((slot, item) => _signals.Add($"{name} {slot} = {item.Id}")));
        listening.Add(storage.OnItemRemove.Listen(slot => _signals.Add($"{name} {slot} empty")));
        listening.Add(storage.OnItemBusy.Listen((slot, busy) => _signals.Add($"{name} {slot} {(busy ? "busy" : "free")}")));
        listening.Add(storage.OnChangeExpansion.Listen(page => _signals.Add($"{name} page {page}")));
    }

    [Fact]
    public void Purchased_pages_can_be_selected_and_filled()
    {
        var listening = new List<IDisposable>();
        Record(_bag, "bag", listening);
        // This request comes before the expansion packet and is repeated after it. The single
        // expected signal means that just one of the two identical requests was answered.
        Channels.InventoryExpansionBagSelect.Invoke(2);
        Receive(PacketCode.STORAGE_EXPANSIONS, (byte)StorageType.Inventory, 2);
        Receive(PacketCode.STORAGE_EXPANSIONS, (byte)StorageType.Trade01, 2);
        Channels.InventoryExpansionBagSelect.Invoke(2);
        listening.ForEach(one => one.Dispose());
        Assert.Equal(["bag page 2"], _signals);

        // A page has 30 slots, so two purchased pages give 30 + 2 × 30 = 90.
        Assert.Equal((0, 90), _bag.GetSlots());
        Assert.Equal(12, TradeManager.Instance.GetSlots().Capacity);
        // Fills page 0 completely and puts one item into slot 60, the first of page 2 (2 × 30).
        // Page 3 lies beyond the purchased ones, so it answers -1 just like a full page.
        for (var slot = 0; slot < 30; slot++) _bag.AddItem(slot, Make(1));
        _bag.AddItem(60, Make(2));
        Assert.Equal(30, _bag.GetFreeSlot());
        Assert.Equal(-1, _bag.GetFreeSlot(0));
        Assert.Equal(61, _bag.GetFreeSlot(2));
        Assert.Equal(-1, _bag.GetFreeSlot(3));
        Assert.Equal(30, _bag.GetItemCountInExpansion(0));
        Assert.Equal(0, _bag.GetFreeSlotsInExpansion(0));
        Assert.Equal(29, _bag.GetFreeSlotsInExpansion(2));
        Assert.Equal(60, _bag.SearchItem(2));
        Assert.Equal(-1, _bag.SearchItem(3));
        Assert.Equal(30, _bag.GetItemAmount(1));

        SceneLoader.SetCurrentScene(SceneID.Login);
        Assert.Equal((0, 30), _bag.GetSlots());
        // The first slots are for active tovras.
        Assert.Equal(TovraManager.TYPES, TovraManager.Instance.GetFreeSlot());
        Assert.Equal(TovraManager.TYPES + 30, TovraManager.Instance.GetSlots().Capacity);
    }

    /// <summary>
    /// Both slots are freed and emptied before either is filled, and the target is filled first.
    /// Without a swap the source slot stays empty.
    /// </summary>
    [Theory]
    [InlineData(true, "bag 1 free, worn 2 free, worn 2 empty, bag 1 empty, worn 2 = 10, bag 1 = 20")]
    [InlineData(false, "bag 1 free, worn 2 free, worn 2 empty, bag 1 empty, worn 2 = 10")]
    public void A_confirmed_move_is_applied(bool swap, string signals)
    {
        _bag.AddItem(1, Make(10));
        WardrobeManager.Instance.AddItem(2, Make(20));
        // Remembers the item together with its slot. IsCurrent turns false once the move has put
        // something else there.
        var asked = new StorageItem(StorageType.Inventory, 1, _bag.GetItem(1));
        StorageManager.SetBusy(asked, true);
        Assert.True(StorageManager.IsBusy(StorageType.Inventory, 1) && asked.IsCurrent());

        var listening = new List<IDisposable>();
        // Recording starts after SetBusy, so the "busy" signal is not part of the expected text.
        Record(_bag, "bag", listening);
        Record(WardrobeManager.Instance, "worn", listening);
        StorageManager.MoveItem(StorageType.Inventory, 1, StorageType.Wardrobe, 2, swap);
        Assert.Equal(signals, string.Join(", ", _signals));
        Assert.False(asked.IsCurrent());

        _signals.Clear();
        // Slot 7 is empty, so the move only frees both slots and the worn item stays. Nobody
        // listens to the two storages of the next move, which must merely not throw.
        StorageManager.MoveItem(StorageType.Inventory, 7, StorageType.Wardrobe, 2, swap);
        StorageManager.MoveItem(StorageType.Vendor, 7, StorageType.Mix, 2, swap);
        listening.ForEach(one => one.Dispose());
        Assert.Equal(["bag 7 free", "worn 2 free"], _signals);
    }

    /// <summary>
    /// The sum of both stacks counts: 3 + 1 = 4 misses 20 but meets 4. If the 50 of item 8 were
    /// included, the first case would reach 54 and wrongly pass.
    /// </summary>
    [Theory]
    [InlineData(3, 20, false)]
    [InlineData(3, 4, true)]
    [InlineData(1500, 20, true)]
    public void The_count_of_a_material_includes_all_its_stacks(ushort stack, int needed, bool isMet)
    {
        _bag.AddItem(0, MakeStack(7, stack));
        _bag.AddItem(4, MakeStack(7, 1));
        _bag.AddItem(5, MakeStack(8, 50));
        Assert.Equal(isMet, new MaterialSlot().Show(new Item(7), needed).IsMet);
        var (id, kind) = _bag.GetItemList(ItemChainedFlag.STACK).First();
        Assert.Equal((7, stack + 1), (id, kind.Amount));
    }

    [Fact]
    public void A_slot_is_written_as_storage_and_number()
    {
        // One byte for the storage, then the slot in four bytes with the lowest first: 300 is
        // 0x012C, hence 2C-01-00-00. No slot at all is written as FF and zeros.
        Assert.Equal("02-2C-01-00-00", new OutPacket(1).Add(new StorageItem(StorageType.Warehouse, 300)).ToLog());
        Assert.Equal("FF-00-00-00-00", new OutPacket(1).Add(null).ToLog());
    }
}
