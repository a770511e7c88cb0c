/*
 * Checks how items and skills move between slots by dragging and right-clicking, and how slots
 * stay busy until the server answers. A drag sends a packet, the realm handles it during the next
 * step, and its answer moves the item and frees the slots. The constructor opens warehouse and
 * inventory and then empties the list of sent packets, so the tests see just their own traffic.
 * Slots are addressed by storage and place.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Tests of slots in town, with inventory and warehouse open.</summary>
public sealed class SlotTests : IDisposable
{
    const byte REFUSED = 0, INVENTORY = (byte)StorageType.Inventory;

    /// <summary>The ids of NPC windows in packets.</summary>
    const ushort VENDOR = 1, WAREHOUSE = 2;

    readonly TestGame _game = TestGame.InTown();

    public SlotTests()
    {
        _game.Open(WindowId.Warehouse);
        _game.Open(WindowId.Inventory);
        // Opening the windows may send packets, which must not count in the tests.
        _game.Sent.Clear();
    }

    public void Dispose() => _game.Dispose();

    UIItemSlot InInventory(int place) => _game.Slot(StorageType.Inventory, place);
    UIItemSlot InWarehouse(int place) => _game.Slot(StorageType.Warehouse, place);

    [Fact]
    public void A_dropped_item_moves_when_the_server_has_confirmed_it()
    {
        var from = InInventory(0);
        var to = InWarehouse(7);
        var item = from.GetItem();
        _game.Drag(from, to);
        // Until the server has answered, the item stays in its slot.
        Assert.Equal(item, from.GetItem());
        // Both ends are locked, so neither can take part in another move before the answer.
        Assert.True(from.IsBusy && to.IsBusy);
        _game.Step();
        Assert.Equal(1, _game.CountSent(PacketCode.STORAGE_ITEM_MOVE));
        // The body names storage and place of the source, then storage and place of the target.
        Assert.Equal([(byte)StorageType.Inventory, 0, (byte)StorageType.Warehouse, 7], _game.LastBody(PacketCode.STORAGE_ITEM_MOVE));
        Assert.Null(from.GetItem());
        Assert.Equal(item, to.GetItem());
        Assert.False(from.IsBusy || to.IsBusy);
    }

    [Fact]
    public void After_a_refused_move_the_slots_are_not_busy()
    {
        var from = InInventory(0);
        var to = InInventory(1);
        var items = (from.GetItem(), to.GetItem());
        // The slots are locked by hand as if a move were under way, so the refusal can be tested
        // without a request.
        StorageManager.SetBusy(StorageType.Inventory, 0, true);
        StorageManager.SetBusy(StorageType.Inventory, 1, true);
        _game.Receive(PacketCode.STORAGE_ITEM_MOVE,
            static packet => packet.AddUInt8(REFUSED).AddUInt8(INVENTORY).AddUInt8(0).AddUInt8(INVENTORY).AddUInt8(1));
        Assert.Equal(items, (from.GetItem(), to.GetItem()));
        Assert.False(from.IsBusy || to.IsBusy);
    }

    [Fact]
    public void A_stack_fills_another_one_up_to_a_hundred_and_keeps_the_remainder()
    {
        // A new character has 84 potions. The command fills up that stack first, so both stacks are then set to 84 and 50.
        _game.Command($"item {ItemId.SMALL_HEALING_POTION} 50");
        // 84 and 50 make 134 potions: the first stack grows to 100 and the last item is a new
        // stack with the other 34.
        var stack = InventoryManager.Instance.GetItems().Last();
        var potions = InventoryManager.Instance.SearchItem(ItemId.SMALL_HEALING_POTION);
        // Taking 16 from the full stack brings it back to 84.
        _game.Player.Bags.Take(Spot.InBag((byte)potions), 16);
        _game.Player.Bags.Replace(Spot.InBag((byte)stack.Key), new(ItemId.SMALL_HEALING_POTION, 50));
        _game.Step();
        // The target has room for 50 of the 84 potions, so 34 stay behind.
        _game.Drag(InInventory(potions), InInventory(stack.Key));
        _game.Step();
        Assert.Equal(("34", "100"), (InInventory(potions).Count, InInventory(stack.Key).Count));
        Assert.False(InInventory(potions).IsBusy);
    }

    [Fact]
    public void The_server_opens_the_warehouse_and_is_informed_when_it_closes()
    {
        var warehouse = UIWindow.GetWindow(WindowId.Warehouse)!;
        warehouse.Hide();
        _game.Receive(PacketCode.NPC_TALK, packet => packet.AddUInt16(VENDOR));
        // The window id decides: a vendor must not open the warehouse.
        Assert.False(warehouse.IsOpen);
        _game.Receive(PacketCode.NPC_TALK, packet => packet.AddUInt16(WAREHOUSE));
        Assert.True(warehouse.IsOpen);

        // Earlier packets are dropped, so a close message found below belongs to this Hide.
        _game.Sent.Clear();
        warehouse.Hide();
        _game.Step();
        Assert.NotEqual(0, _game.CountSent(PacketCode.CLOSE_INTERFACE));
        Assert.Equal(0, NpcManager.WindowID);
    }

    [Fact]
    public void A_right_click_stores_uses_or_equips_an_item()
    {
        var potions = InventoryManager.Instance.SearchItem(ItemId.SMALL_HEALING_POTION);
        _game.Drag(InInventory(potions), InWarehouse(0));
        _game.Step();
        Assert.Equal((false, ItemId.SMALL_HEALING_POTION), (InInventory(potions).IsAssigned, InWarehouse(0).GetItem()!.Id));

        // With the warehouse open, a right click moves the stack back, here to the place it came
        // from.
        _game.RightClick(InWarehouse(0));
        // The same click uses or equips an item once the warehouse is closed.
        UIWindow.GetWindow(WindowId.Warehouse)!.Hide();
        _game.Step(0.3);
        // A character with full health cannot use potions.
        _game.Command("hurt 90");
        _game.RightClick(InInventory(potions));
        _game.RightClick(InInventory(potions));
        _game.Step();
        // Two clicks use two of the 84 potions.
        Assert.Equal(("82", false), (InInventory(potions).Count, InInventory(potions).IsBusy));

        var gear = InInventory(0);
        var item = gear.GetItem()!;
        _game.RightClick(gear);
        _game.Step();
        Assert.Equal(item, WardrobeManager.Instance.GetItem(item.SlotId));
    }

    [Fact]
    public void Only_slots_with_AllowThrowAway_are_cleared_by_a_drop_outside()
    {
        var kept = InInventory(0);
        // A drag to null is a drop outside of any slot.
        _game.Drag(kept, null);
        Assert.True(kept.IsAssigned);

        var skill = Game.Root.Add(new UISpellSlot { Place = Place.At(1700, 600), IsDragAndDropEnabled = true, AllowThrowAway = true });
        var busy = Game.Root.Add(new UISpellSlot { Place = Place.At(1800, 600), IsDragAndDropEnabled = true });
        var free = Game.Root.Add(new UISpellSlot { Place = Place.At(1800, 700), IsDragAndDropEnabled = true, AllowThrowAway = true });
        skill.Assign(new Skill { Id = 4 });
        busy.SetBusy(true);
        // A busy slot takes nothing, and the drop must not count as throwing the skill away
        // although the source allows that.
        _game.Drag(skill, busy);
        Assert.True(skill.IsAssigned);

        // Dropping a skill on its own slot changes nothing either.
        _game.Drag(skill, skill);
        Assert.True(skill.IsAssigned);

        // A free slot takes the skill over, and the source becomes empty.
        _game.Drag(skill, free);
        Assert.Equal((false, 4), (skill.IsAssigned, free.GetSkill()!.Id));

        _game.Drag(free, null);
        Assert.False(free.IsAssigned);

        // A drop on any slot clears a slot of the potion bar, because that only refers to the item.
        var bound = Game.Root.Add(new UIItemSlot { Place = Place.At(1700, 700), SlotGroup = StorageType.Potion, IsDragAndDropEnabled = true });
        bound.Assign(kept.GetItem());
        _game.Step();
        // The target is busy and made for skills, so it cannot take the item, yet the reference is
        // cleared.
        _game.Drag(bound, busy);
        Assert.False(bound.IsAssigned);
        // Skills and the potion bar exist in the client alone here, and the inventory item stayed,
        // so the server hears nothing.
        Assert.Empty(_game.Sent);
    }

    [Fact]
    public void The_busy_state_of_a_slot_also_times_out_in_a_closed_window()
    {
        var slot = InInventory(0);
        slot.SetBusy(true, timer: true);
        UIWindow.GetWindow(WindowId.Inventory)!.Hide();
        // The lock ends about five seconds after it was set: it holds at 4.9 and is gone at 5.1.
        // The window is hidden meanwhile, so the timer must not depend on its updates.
        _game.Step(4.9);
        Assert.True(slot.IsBusy);
        _game.Step(0.2);
        Assert.False(slot.IsBusy);
    }

    [Fact]
    public void Escape_closes_the_windows_and_then_opens_the_menu()
    {
        var menu = Game.Root.All<UIMenu>().Single().Node.GetAbove<UIWindow>()!;
        // Two windows are open at the start. The first two presses close one each, the third opens
        // the menu and the fourth closes it.
        foreach (var isOpen in (bool[])[false, false, true, false])
        {
            _game.PressKey(Key.Escape);
            Assert.Equal(isOpen, menu.IsOpen);
        }
        Assert.False(UIWindow.IsWindowOpen());
    }
}
