using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>A player in town, with bag and warehouse open.</summary>
public sealed class SlotTests : IDisposable
{
    const byte REFUSED = 0, BAG = (byte)StorageType.Inventory;

    /// <summary>The windows of a talk, as packets number them.</summary>
    const ushort VENDOR = 1, WAREHOUSE = 2;

    readonly TestGame _game = TestGame.InTown();

    public SlotTests()
    {
        _game.Open(WindowId.Warehouse);
        _game.Open(WindowId.Inventory);
        _game.Sent.Clear();
    }

    public void Dispose() => _game.Dispose();

    UIItemSlot InBag(int place) => _game.Slot(StorageType.Inventory, place);
    UIItemSlot InVault(int place) => _game.Slot(StorageType.Warehouse, place);

    [Fact]
    public void What_is_dropped_moves_when_the_server_says_so()
    {
        var from = InBag(0);
        var to = InVault(7);
        var item = from.GetItem();
        _game.Drag(from, to);
        // Until the server has answered, the item stays where it was.
        Assert.Equal(item, from.GetItem());
        Assert.True(from.IsBusy && to.IsBusy);
        _game.Step();
        Assert.Equal(1, _game.CountSent(PacketCode.STORAGE_ITEM_MOVE));
        Assert.Equal([(byte)StorageType.Inventory, 0, (byte)StorageType.Warehouse, 7], _game.LastBody(PacketCode.STORAGE_ITEM_MOVE));
        Assert.Null(from.GetItem());
        Assert.Equal(item, to.GetItem());
        Assert.False(from.IsBusy || to.IsBusy);
    }

    [Fact]
    public void A_refused_move_frees_the_slots()
    {
        var from = InBag(0);
        var to = InBag(1);
        var items = (from.GetItem(), to.GetItem());
        StorageManager.SetBusy(StorageType.Inventory, 0, true);
        StorageManager.SetBusy(StorageType.Inventory, 1, true);
        _game.Receive(PacketCode.STORAGE_ITEM_MOVE, packet => packet.AddUInt8(REFUSED).AddUInt8(BAG).AddUInt8(0).AddUInt8(BAG).AddUInt8(1));
        Assert.Equal(items, (from.GetItem(), to.GetItem()));
        Assert.False(from.IsBusy || to.IsBusy);
    }

    [Fact]
    public void A_stack_fills_another_up_to_a_hundred_and_keeps_the_rest()
    {
        // A player begins with 84 potions. The new ones fill that stack first, so both are set back to what they were.
        _game.Command($"item {ItemId.SMALL_HEALING_POTION} 50");
        var stack = InventoryManager.Instance.GetItems().Last();
        var potions = InventoryManager.Instance.SearchItem(ItemId.SMALL_HEALING_POTION);
        _game.Player.Bags.Take(Spot.InBag((byte)potions), 16);
        _game.Player.Bags.Change(Spot.InBag((byte)stack.Key), new(ItemId.SMALL_HEALING_POTION, 50));
        _game.Step();
        _game.Drag(InBag(potions), InBag(stack.Key));
        _game.Step();
        Assert.Equal(("34", "100"), (InBag(potions).Count, InBag(stack.Key).Count));
        Assert.False(InBag(potions).IsBusy);
    }

    [Fact]
    public void The_keeper_of_the_vault_opens_it_and_hears_when_it_closes()
    {
        var vault = UIWindow.GetWindow(WindowId.Warehouse)!;
        vault.Hide();
        _game.Receive(PacketCode.NPC_TALK, packet => packet.AddUInt16(VENDOR));
        Assert.False(vault.IsOpen);
        _game.Receive(PacketCode.NPC_TALK, packet => packet.AddUInt16(WAREHOUSE));
        Assert.True(vault.IsOpen);

        _game.Sent.Clear();
        vault.Hide();
        _game.Step();
        Assert.NotEqual(0, _game.CountSent(PacketCode.CLOSE_INTERFACE));
        Assert.Equal(0, NpcManager.WindowID);
    }

    [Fact]
    public void The_right_button_stores_uses_or_puts_on()
    {
        var potions = InventoryManager.Instance.SearchItem(ItemId.SMALL_HEALING_POTION);
        _game.Drag(InBag(potions), InVault(0));
        _game.Step();
        Assert.Equal((false, ItemId.SMALL_HEALING_POTION), (InBag(potions).IsAssigned, InVault(0).GetItem()!.Id));

        _game.RightClick(InVault(0));
        UIWindow.GetWindow(WindowId.Warehouse)!.Hide();
        _game.Step(0.3);
        // A player who is hurt can drink a second of the 84 potions at once.
        _game.Command("hurt 90");
        _game.RightClick(InBag(potions));
        _game.RightClick(InBag(potions));
        _game.Step();
        Assert.Equal(("82", false), (InBag(potions).Count, InBag(potions).IsBusy));

        var gear = InBag(0);
        var item = gear.GetItem()!;
        _game.RightClick(gear);
        _game.Step();
        Assert.Equal(item, WardrobeManager.Instance.GetItem(item.SlotId));
    }

    [Fact]
    public void Only_what_may_be_thrown_away_is_lost_outside()
    {
        var kept = InBag(0);
        _game.Drag(kept, null);
        Assert.True(kept.IsAssigned);

        var skill = Game.Root.Add(new UISpellSlot { Place = Place.At(1700, 600), IsDragAndDropEnabled = true, AllowThrowAway = true });
        var busy = Game.Root.Add(new UISpellSlot { Place = Place.At(1800, 600), IsDragAndDropEnabled = true });
        var free = Game.Root.Add(new UISpellSlot { Place = Place.At(1800, 700), IsDragAndDropEnabled = true, AllowThrowAway = true });
        skill.Assign(new Skill { Id = 4 });
        busy.SetBusy(true);
        _game.Drag(skill, busy);
        Assert.True(skill.IsAssigned);

        _game.Drag(skill, skill);
        Assert.True(skill.IsAssigned);

        _game.Drag(skill, free);
        Assert.Equal((false, 4), (skill.IsAssigned, free.GetSkill()!.Id));

        _game.Drag(free, null);
        Assert.False(free.IsAssigned);

        // A potion that is only bound to a key is let go on any slot.
        var bound = Game.Root.Add(new UIItemSlot { Place = Place.At(1700, 700), SlotGroup = StorageType.Potion, IsDragAndDropEnabled = true });
        bound.Assign(kept.GetItem());
        _game.Step();
        _game.Drag(bound, busy);
        Assert.False(bound.IsAssigned);
        Assert.Empty(_game.Sent);
    }

    [Fact]
    public void A_slot_does_not_stay_busy_behind_a_closed_window()
    {
        var slot = InBag(0);
        slot.SetBusy(true, timer: true);
        UIWindow.GetWindow(WindowId.Inventory)!.Hide();
        _game.Step(4.9);
        Assert.True(slot.IsBusy);
        _game.Step(0.2);
        Assert.False(slot.IsBusy);
    }

    [Fact]
    public void Escape_closes_the_windows_and_then_opens_the_menu()
    {
        var menu = Game.Root.All<UIMenu>().Single().Node.GetAbove<UIWindow>()!;
        foreach (var isOpen in (bool[])[false, false, true, false])
        {
            _game.Strike(Key.Escape);
            Assert.Equal(isOpen, menu.IsOpen);
        }
        Assert.False(UIWindow.IsWindowOpen());
    }
}
