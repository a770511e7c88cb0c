using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>A knight in town, a long way from the server, whose player does not wait for answers.</summary>
public sealed class SlowLineTests : IDisposable
{
    const double ROUND_TRIP = 0.4;
    const ushort RING = 6664, OTHER_RING = 6665, POTION = 7169, RETURN_SCROLL = 7178;

    readonly TestGame _game = new(ArtFolder.Path);
    readonly SlowNetwork _network;

    public SlowLineTests()
    {
        _network = new(_game.Realm);
        _game.EnterTown(CharacterClass.DarkKnight);
    }

    public void Dispose() => _game.Dispose();

    static List<int> Places(StorageType storage) => [.. StorageManager.HeldIn(storage).Select(static one => one.SlotId)];

    void RightClickAll(StorageType storage, IEnumerable<int> places)
    {
        foreach (var place in places.ToList()) _game.RightClick(_game.Slot(storage, place));
        _game.Step(2 * ROUND_TRIP);
    }

    [Fact]
    public void Each_thing_that_is_quickly_taken_off_or_put_on_gets_a_place_of_its_own()
    {
        _game.Command($"item {RING}").Command($"item {OTHER_RING}").Open(WindowId.Character);
        _network.Delay = ROUND_TRIP / 2;
        var worn = Places(StorageType.Wardrobe);
        var carried = Places(StorageType.Inventory);

        RightClickAll(StorageType.Wardrobe, worn);
        Assert.Empty(Places(StorageType.Wardrobe));
        var takenOff = Places(StorageType.Inventory).Except(carried);
        Assert.Equal(worn.Count, takenOff.Count());

        var rings = StorageManager.HeldIn(StorageType.Inventory).Where(static one => one.Item!.Id is RING or OTHER_RING).Select(static one => one.SlotId);
        RightClickAll(StorageType.Inventory, takenOff.Concat(rings));
        Assert.Equal([.. worn, EquipmentType.RING_01, EquipmentType.RING_02], Places(StorageType.Wardrobe));
    }

    [Fact]
    public void A_new_map_stays_covered_until_the_server_has_shown_who_is_there()
    {
        var cover = _game.Find<Canvas>("WorldLoading/_canvas");
        _network.Delay = ROUND_TRIP / 2;
        _game.Command("warp 2 68 130");
        _game.Until(() => cover.IsOn);
        _game.Until(() => cover.Alpha < 1);
        Assert.NotEmpty(ViewportManager.UnitList.OfType<WorldCreature>());
    }

    [Fact]
    public void A_long_wait_for_a_map_shows_more_than_one_tip()
    {
        WorldManager.OnDisplayLoading.Invoke(true);
        var first = _game.Text("WorldLoading/_tip");
        _game.Until(() => _game.Text("WorldLoading/_tip") != first, 30);
    }

    [Fact]
    public void A_potion_that_is_drunk_while_the_bag_is_sorted_uses_nothing_else_up()
    {
        var bags = _game.Player.Bags;
        var bag = InventoryManager.Instance;
        var potion = Spot.InBag((byte)bag.SearchItem(POTION));
        var scroll = Spot.InBag((byte)bag.SearchItem(RETURN_SCROLL));
        // Sorting brings each of them to where the other one lies now.
        bags.Swap(potion, scroll);
        bags.Send(StorageType.Inventory);
        _game.Open(WindowId.Inventory);
        _network.Delay = ROUND_TRIP / 2;
        var scrolls = bag.GetItemAmount(RETURN_SCROLL);

        _game.Click("Inventory/_sortButton");
        UserManager.HPPotionUse();
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal((potion.Slot, scrolls), (bag.SearchItem(POTION), bag.GetItemAmount(RETURN_SCROLL)));
        UserManager.HPPotionUse();
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal(1, _game.CountSent(PacketCode.ITEM_USE));

        // A server that doesn't sort the bag may say nothing. Potions must work again all the same.
        _game.Realm.Unanswered.Add(PacketCode.SORT_STORAGE);
        _game.Click("Inventory/_sortButton");
        _game.Step(5);
        // Nothing lies over the bag any more, or the pointer could not reach its slots.
        _game.Hover(_game.Slot(StorageType.Inventory, 0));
        UserManager.HPPotionUse();
        _game.Step(ROUND_TRIP);
        Assert.Equal(2, _game.CountSent(PacketCode.ITEM_USE));

        // Nor does the game wait for ever for a server that doesn't answer to a potion. Of two quick strikes only the first one counts.
        const double PATIENCE = 5;
        _game.Step(PATIENCE + 1);
        _game.Realm.Unanswered.Add(PacketCode.ITEM_USE);
        for (var i = 0; i < 2; i++)
        {
            UserManager.HPPotionUse();
            UserManager.HPPotionUse();
            _game.Step(PATIENCE + 1);
        }
        Assert.Equal(2 + 2, _game.CountSent(PacketCode.ITEM_USE));
    }

    [Fact]
    public void A_thing_that_is_on_its_way_is_not_dragged_again()
    {
        const byte PLACE = 0, TAKEN = 1, FREE = 24, SWAPPED = 2;
        var bag = InventoryManager.Instance;
        _game.Open(WindowId.Inventory);
        var thing = bag.GetItem(PLACE);
        var other = bag.GetItem(TAKEN);
        _network.Delay = ROUND_TRIP / 2;
        foreach (var place in (int[])[TAKEN, FREE]) _game.Drag(_game.Slot(StorageType.Inventory, PLACE), _game.Slot(StorageType.Inventory, place));
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal(other, bag.GetItem(PLACE));
        Assert.Equal(thing, bag.GetItem(TAKEN));
        Assert.Null(bag.GetItem(FREE));

        // A repeated answer changes nothing.
        _game.Receive(PacketCode.STORAGE_ITEM_MOVE, static packet => packet.AddUInt8(SWAPPED).AddSpot(Spot.InBag(PLACE)).AddSpot(Spot.InBag(TAKEN)));
        _game.Step(ROUND_TRIP);
        Assert.Equal((other, thing), (bag.GetItem(PLACE), bag.GetItem(TAKEN)));
    }

    [Fact]
    public void Nothing_waits_for_ever_for_an_answer_that_never_comes()
    {
        _game.Unanswered.UnionWith([PacketCode.STORAGE_ITEM_MOVE, PacketCode.CALENDAR_PIN]);
        _game.Command($"item {RING}").Open(WindowId.Character);
        var place = InventoryManager.Instance.SearchItem(RING);
        _game.RightClick(_game.Slot(StorageType.Inventory, place));
        _game.Open<Calendar>().Visitor.Step(0.5).Click("_weeks/27");
        var pin = _game.Step(0.5).Look<CalendarWindowInfo>().Find<Button>("_buttonPin");
        _game.Click(pin);
        _game.Step(Request.TIMEOUT - 5);
        Assert.Equal((true, false), (InventoryManager.Instance.IsBusy(place), pin.Interactable));
        _game.Step(6);
        Assert.Equal((false, true), (InventoryManager.Instance.IsBusy(place), pin.Interactable));
    }

    [Fact]
    public void Impatient_clicks_on_somebody_begin_one_talk()
    {
        var smith = _game.Realm.World.On(_game.Realm.World.Town).OfType<Creature>().First(static one => one.Role?.Name == "Smith");
        _game.TalkTo(smith.Id);
        _game.Strike(Key.Escape);
        _game.Step(1);
        _game.Sent.Clear();
        _network.Delay = ROUND_TRIP / 2;
        for (var i = 0; i < 3; i++) ViewportManager.NpcTalk(smith.Index);
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal((1, true), (_game.CountSent(PacketCode.NPC_TALK), UIWindow.IsWindowOpen(WindowId.Vendor)));
    }

    /// <summary>The smith's window opens with the answer to the talk, the boiler's with a packet of its own.</summary>
    [Theory]
    [InlineData("Smith")]
    [InlineData("SaltBoiler")]
    public void A_player_who_walks_on_before_the_answer_gets_no_window_unless_they_ask_again(string role)
    {
        var partner = _game.Realm.World.On(_game.Realm.World.Town).OfType<Creature>().First(one => one.Role?.Name == role);
        _game.TalkTo(partner.Id);
        Assert.True(UIWindow.IsWindowOpen());
        _game.Strike(Key.Escape);
        _game.Step(1);
        _network.Delay = ROUND_TRIP / 2;
        AskAndWalkOn();
        _game.Step(2 * ROUND_TRIP);
        Assert.False(UIWindow.IsWindowOpen());

        AskAndWalkOn();
        ViewportManager.NpcTalk(partner.Index);
        _game.Step(2 * ROUND_TRIP);
        Assert.True(UIWindow.IsWindowOpen());

        void AskAndWalkOn()
        {
            ViewportManager.NpcTalk(partner.Index);
            _game.Click(ViewportManager.Me!.Position + new Vector3(1, 0, -4));
        }
    }
}
