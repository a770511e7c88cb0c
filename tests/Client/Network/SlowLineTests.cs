/*
 * Checks what the client does when a player acts again before the realm has answered. The
 * constructor attaches a SlowNetwork to the realm and brings a character into town. A test
 * prepares its state first and sets the network's Delay only then, so the setup is not slowed by
 * it. It acts several times in a row, steps the game long enough for the answers, and compares the
 * client's managers or the number of packets sent.
 */
using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Actions on a slow connection, by a player who does not wait for the answers.</summary>
public sealed class SlowLineTests : IDisposable
{
    /// <summary>
    /// Seconds for a request and its answer together, which is why Delay is set to half of it.
    /// Stepping twice this time leaves a margin for handling the answer.
    /// </summary>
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

    /// <summary>
    /// Copies the slot numbers into a list, so a result taken before some clicks can be compared
    /// with one taken after them.
    /// </summary>
    static List<int> OccupiedSlots(StorageType storage) => [.. StorageManager.HeldIn(storage).Select(static one => one.SlotId)];

    void RightClickAll(StorageType storage, IEnumerable<int> slots)
    {
        // ToList fixes the slots before the first click. The argument can be a lazy query over the
        // storage that these clicks change.
        foreach (var slot in slots.ToList()) _game.RightClick(_game.Slot(storage, slot));
        _game.Step(2 * ROUND_TRIP);
    }

    [Fact]
    public void Items_that_are_quickly_unequipped_or_equipped_get_separate_slots()
    {
        _game.Command($"item {RING}").Command($"item {OTHER_RING}").Open(WindowId.Character);
        _network.Delay = ROUND_TRIP / 2;
        // The rings are in the bag already when carried is read. They are therefore not part of
        // takenOff and must be found by their ids later.
        var worn = OccupiedSlots(StorageType.Wardrobe);
        var carried = OccupiedSlots(StorageType.Inventory);

        RightClickAll(StorageType.Wardrobe, worn);
        Assert.Empty(OccupiedSlots(StorageType.Wardrobe));
        // Slots that are filled now but were free before. Two items sent to the same free slot
        // could not both arrive there, and the count would fall short.
        var takenOff = OccupiedSlots(StorageType.Inventory).Except(carried);
        Assert.Equal(worn.Count, takenOff.Count());

        var rings = StorageManager.HeldIn(StorageType.Inventory).Where(static one => one.Item!.Id is RING or OTHER_RING).Select(static one => one.SlotId);
        RightClickAll(StorageType.Inventory, takenOff.Concat(rings));
        // Both rings are clicked before an answer arrives, and still they must end up in two
        // different ring slots.
        Assert.Equal([.. worn, EquipmentType.RING_01, EquipmentType.RING_02], OccupiedSlots(StorageType.Wardrobe));
    }

    [Fact]
    public void The_loading_screen_stays_until_the_units_of_the_new_map_appear()
    {
        var loadingScreen = _game.Find<Canvas>("WorldLoading/_canvas");
        _network.Delay = ROUND_TRIP / 2;
        _game.Command("warp 2 68 130");
        _game.WaitUntil(() => loadingScreen.IsOn);
        // An alpha below 1 is the start of the fade, not its end. The creatures must be there as
        // soon as anything can be seen through the screen.
        _game.WaitUntil(() => loadingScreen.Alpha < 1);
        Assert.NotEmpty(ViewportManager.UnitList.OfType<WorldCreature>());
    }

    [Fact]
    public void The_loading_screen_shows_several_tips_during_a_long_wait()
    {
        WorldManager.OnDisplayLoading.Invoke(true);
        var first = _game.Text("WorldLoading/_tip");
        _game.WaitUntil(() => _game.Text("WorldLoading/_tip") != first, 30);
    }

    [Fact]
    public void No_other_item_is_used_if_the_player_drinks_a_potion_during_sorting()
    {
        var bags = _game.Player.Bags;
        var bag = InventoryManager.Instance;
        var potion = Spot.InBag((byte)bag.SearchItem(POTION));
        var scroll = Spot.InBag((byte)bag.SearchItem(RETURN_SCROLL));
        // Sorting the inventory will swap the two back.
        bags.Swap(potion, scroll);
        // The swap was made in the realm's bag. Send passes it on to the client, whose
        // InventoryManager is searched below.
        bags.Send(StorageType.Inventory);
        _game.Open(WindowId.Inventory);
        _network.Delay = ROUND_TRIP / 2;
        var scrolls = bag.GetItemAmount(RETURN_SCROLL);

        _game.Click("Inventory/_sortButton");
        // The client still shows the potion in the slot that the scroll gets back by the sort. A
        // use request for that slot would spend the scroll.
        UserManager.HPPotionUse();
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal((potion.Slot, scrolls), (bag.SearchItem(POTION), bag.GetItemAmount(RETURN_SCROLL)));
        UserManager.HPPotionUse();
        _game.Step(2 * ROUND_TRIP);
        // Two presses, one packet: the press during the sort must be dropped, not sent later.
        Assert.Equal(1, _game.CountSent(PacketCode.ITEM_USE));

        // Some servers never answer a sort request. Potions must work again after a few seconds.
        _game.Realm.IgnoredCodes.Add(PacketCode.SORT_STORAGE);
        _game.Click("Inventory/_sortButton");
        _game.Step(5);
        // Hover throws if something still covers the slots.
        _game.Hover(_game.Slot(StorageType.Inventory, 0));
        UserManager.HPPotionUse();
        _game.Step(ROUND_TRIP);
        Assert.Equal(2, _game.CountSent(PacketCode.ITEM_USE));
        // The realm refuses potions at full life, and the client pauses briefly.
        _game.Step(1);

        // Without an answer, a potion can be used again after the timeout. Until then, a second press does nothing.
        const double TIMEOUT_SECONDS = 5;
        _game.Realm.IgnoredCodes.Add(PacketCode.ITEM_USE);
        // Each round presses twice and then waits one second longer than the timeout. Of the four
        // presses only the first of each round is sent, which adds two to the two packets counted
        // above.
        for (var i = 0; i < 2; i++)
        {
            UserManager.HPPotionUse();
            UserManager.HPPotionUse();
            _game.Step(TIMEOUT_SECONDS + 1);
        }
        Assert.Equal(2 + 2, _game.CountSent(PacketCode.ITEM_USE));
    }

    [Fact]
    public void An_item_cannot_be_dragged_again_until_the_server_has_moved_it()
    {
        const byte SOURCE = 0, OCCUPIED = 1, FREE = 24, SWAPPED = 2;
        var bag = InventoryManager.Instance;
        _game.Open(WindowId.Inventory);
        var item = bag.GetItem(SOURCE);
        var other = bag.GetItem(OCCUPIED);
        _network.Delay = ROUND_TRIP / 2;
        // The second drag starts while the first is unanswered. If it were sent, the realm would
        // have swapped the items already, and the other item would go from slot 0 to slot 24.
        foreach (var target in (int[])[OCCUPIED, FREE]) _game.Drag(_game.Slot(StorageType.Inventory, SOURCE), _game.Slot(StorageType.Inventory, target));
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal(other, bag.GetItem(SOURCE));
        Assert.Equal(item, bag.GetItem(OCCUPIED));
        Assert.Null(bag.GetItem(FREE));

        // A duplicate answer changes nothing.
        _game.Receive(PacketCode.STORAGE_ITEM_MOVE, static packet => packet.AddUInt8(SWAPPED).AddSpot(Spot.InBag(SOURCE)).AddSpot(Spot.InBag(OCCUPIED)));
        _game.Step(ROUND_TRIP);
        // A swap that is applied twice would put both items back where they started.
        Assert.Equal((other, item), (bag.GetItem(SOURCE), bag.GetItem(OCCUPIED)));
    }

    [Fact]
    public void Slots_and_buttons_are_enabled_again_if_no_answer_comes()
    {
        _game.IgnoredCodes.UnionWith([PacketCode.STORAGE_ITEM_MOVE, PacketCode.CALENDAR_PIN]);
        _game.Command($"item {RING}").Open(WindowId.Character);
        var slot = InventoryManager.Instance.SearchItem(RING);
        _game.RightClick(_game.Slot(StorageType.Inventory, slot));
        _game.Open<Calendar>().Driver.Step(0.5).Click("_weeks/27");
        var pin = _game.Step(0.5).Locate<CalendarWindowInfo>().Find<Button>("_buttonPin");
        _game.Click(pin);
        // The pin is checked 5 seconds before its timeout and 1 second after it. The slot was
        // clicked about a second earlier, which still fits between the two checks.
        _game.Step(Request.TIMEOUT - 5);
        Assert.Equal((true, false), (InventoryManager.Instance.IsBusy(slot), pin.Interactable));
        _game.Step(6);
        Assert.Equal((false, true), (InventoryManager.Instance.IsBusy(slot), pin.Interactable));
    }

    [Fact]
    public void Several_clicks_on_an_npc_send_one_request()
    {
        var smith = _game.Realm.World.On(_game.Realm.World.Town).OfType<Creature>().First(static one => one.Role?.Name == "Smith");
        // Takes the player to the smith.
        _game.TalkTo(smith.Id);
        // Closes the window of the first talk, so a vendor window at the end can only come from
        // the new request.
        _game.PressKey(Key.Escape);
        _game.Step(1);
        _game.Sent.Clear();
        _network.Delay = ROUND_TRIP / 2;
        for (var i = 0; i < 3; i++) ViewportManager.NpcTalk(smith.Index);
        _game.Step(2 * ROUND_TRIP);
        Assert.Equal((1, true), (_game.CountSent(PacketCode.NPC_TALK), UIWindow.IsWindowOpen(WindowId.Vendor)));
    }

    /// <summary>The smith's window opens on the NPC_TALK answer, the salt boiler's on a packet of its own.</summary>
    [Theory]
    [InlineData("Smith")]
    [InlineData("SaltBoiler")]
    public void No_window_opens_after_the_player_has_walked_away_unless_the_npc_is_clicked_again(string role)
    {
        var npc = _game.Realm.World.On(_game.Realm.World.Town).OfType<Creature>().First(one => one.Role?.Name == role);
        _game.TalkTo(npc.Id);
        // Proves that this role opens a window at all. Without it, the Assert.False below could
        // pass for the wrong reason.
        Assert.True(UIWindow.IsWindowOpen());
        _game.PressKey(Key.Escape);
        _game.Step(1);
        _network.Delay = ROUND_TRIP / 2;
        TalkAndWalkAway();
        _game.Step(2 * ROUND_TRIP);
        Assert.False(UIWindow.IsWindowOpen());

        TalkAndWalkAway();
        // The new click comes after the walk, so it is the player's latest wish and the window
        // must open.
        ViewportManager.NpcTalk(npc.Index);
        _game.Step(2 * ROUND_TRIP);
        Assert.True(UIWindow.IsWindowOpen());

        void TalkAndWalkAway()
        {
            ViewportManager.NpcTalk(npc.Index);
            _game.Click(ViewportManager.Me!.Position + new Vector3(1, 0, -4));
        }
    }
}
