/*
 * Plays a customer at the merchants, the warehouse and the pearl shop, and checks that items and
 * coins end up where they should on both client and server. Tests change the server's state
 * through _game.Player, let time pass with Step so that the client hears of it, and read the
 * result from the client's managers and windows. Put and Deal carry most of the clicking: one
 * places an item in the bag and the other opens a ware's info window and presses its button.
 * Refusals, late answers and timeouts are produced by silencing the server for a packet code or by
 * handing the client a packet built in the test.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

/// <summary>Merchants, the warehouse and the old fisher, who sells for pearls.</summary>
public sealed class MerchantTests : IDisposable
{
    const ushort SMITH = 300, APOTHECARY = 301, KEEPER = 303, FISHER = 312, SALT_BOILER = 340;
    const ushort POTION = 7169, BOLD_PEARL = 7182, RING = 6664, BURRLING = 6706;
    /// <summary>
    /// The test for valuable items also uses the slot after this one, so both must lie within the
    /// inventory.
    /// </summary>
    const byte SLOT = 25;

    /// <summary>
    /// The test framework creates a new instance of the class for each test case, so every case
    /// starts with a game of its own, which Dispose ends.
    /// </summary>
    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);
    /// <summary>
    /// Fetched after the game has started, since field initialisers run in order. Tests go on using
    /// it after a restart, so the manager has to remain the same object.
    /// </summary>
    readonly InventoryManager _bag = InventoryManager.Instance;

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The coins as the client knows them. A change to the server's purse shows up here after a
    /// step.
    /// </summary>
    long Coins => _bag.Coins;

    /// <summary>
    /// Places the thing on the server, replacing what the slot held, waits until the client has
    /// heard of it and returns the client's slot, ready for a click.
    /// </summary>
    UIItemSlot Put(Thing thing)
    {
        Assert.True(_game.Player.Bags.Replace(Spot.InBag(SLOT), thing));
        _game.Step(0.3);
        return _game.Slot(StorageType.Inventory, SLOT);
    }

    /// <summary>Clicks a ware, then the button in its info window.</summary>
    void Deal<TCard>(StorageType list, int slot) where TCard : UIWareInfo
    {
        // Gives earlier answers time to arrive, so that the list is filled and the slot can be
        // clicked.
        _game.Step(0.3);
        _game.Click(_game.Slot(list, slot));
        _game.Locate<TCard>().Click("_deal");
        _game.Step(0.3);
    }

    /// <summary>
    /// Closing the old window sends one CLOSE_INTERFACE. If the server took it for the new
    /// conversation, that one would end, so the test also asks the server whether the player is
    /// still at the salt boiler.
    /// </summary>
    [Theory]
    [InlineData(SMITH, WindowId.Vendor)]
    [InlineData(KEEPER, WindowId.Warehouse)]
    [InlineData(FISHER, WindowId.VendorExtension)]
    public void Talking_to_another_npc_closes_the_window_without_ending_the_new_conversation(ushort npc, WindowId window)
    {
        _game.TalkTo(npc);
        Assert.True(UIWindow.IsWindowOpen(window));
        _game.TalkTo(SALT_BOILER);
        Assert.False(UIWindow.IsWindowOpen(window));
        Assert.True(_game.Player.IsAt("SaltBoiler"));
        Assert.Equal(1, _game.CountSent(PacketCode.CLOSE_INTERFACE));
    }

    [Fact]
    public void A_bought_tovra_goes_into_the_tovra_storage()
    {
        const ushort TRADER = 302;

        _game.TalkTo(TRADER);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items");
        var coins = Coins;
        // The index serves both as the row in the list and as the slot for Deal, so this relies on
        // the wares being listed in slot order.
        var (index, ware) = wares.Models.Index().First(static one => one.Item.Item.Id == BURRLING);
        _game.Step(0.5);
        // The row may lie outside the visible part of the list, where it could not be clicked.
        wares.Node.GetAbove<ScrollView>()!.Reveal(wares.RowAt(index));
        Deal<UIVendorItemInfo>(StorageType.Vendor, index);
        Assert.Equal(BURRLING, TovraManager.Instance.GetItemID(TovraManager.Instance.InitialExpansionSlot));
        Assert.Equal(coins - ware.Price, Coins);
    }

    [Fact]
    public void The_smith_sells_affordable_weapons_and_armour_to_every_class()
    {
        _game.TalkTo(SMITH);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items");
        for (byte id = 0; id < Character.CLASSES; id++)
        {
            // Changes the class on the server alone. The merchant is then asked again, because the
            // list already received was made for the previous class.
            _game.Player.Character.ClassData = _game.Player.Character.ClassData with { Id = id };
            OutPacket.Create(PacketCode.NPC_TALK).AddUInt32(_game.Player.CurrentNpc!.Index).Send();
            _game.Step(0.1);
            // Counts a ware as affordable up to 5000 coins, and then just if it is of tier 2 and
            // fits the class. Wares without an entry in the item list drop out.
            var affordable = wares.Models.Where(ware => ware.Price <= 5000 && ItemList.Find(ware.Item.Id) is { Tier: 2 } info && info.Fits(id)).ToList();
            Assert.Contains(affordable, static ware => ware.Item.SlotId == EquipmentType.WEAPON_01);
            Assert.Contains(affordable, static ware => ware.Item.SlotId == EquipmentType.ARMOR);
        }
    }

    [Fact]
    public void A_purchase_is_paid_once_explains_a_refusal_and_can_be_repeated_after_a_timeout()
    {
        _game.TalkTo(APOTHECARY);
        var coins = Coins;
        var potions = _bag.GetItemAmount(POTION);
        // The second ware is a stack of potions.
        const int STACK = 20;
        Deal<UIVendorItemInfo>(StorageType.Vendor, 1);
        Assert.Equal(coins - STACK * Worth.Price(new(POTION)), Coins);
        Assert.Equal(potions + STACK, _bag.GetItemAmount(POTION));

        var button = _game.Locate<UIVendorItemInfo>().Find<Button>("_deal");
        var purse = Coins;
        // Spending the whole purse must disable the button in the info window.
        _game.Player.Purse.TryPay(purse);
        _game.Step(0.3);
        Assert.False(button.Interactable);
        // Sent directly, as the disabled button would not send it. This way the refusal comes from
        // the server and its message can be checked.
        OutPacket.Create(PacketCode.NPC_ITEM_BUY).AddUInt8(1).AddInt32(1).Send();
        _game.Step(0.3);
        Assert.Equal("You do not have enough coins.", _game.PopUp.Text);
        _game.Accept();

        _game.Player.Purse.Give(purse);
        // The server now leaves purchases unanswered. The count below is made up of the first
        // purchase, the packet sent by hand and the first of these two clicks, which makes three.
        _game.IgnoredCodes.Add(PacketCode.NPC_ITEM_BUY);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        // The second click sends nothing while the first request is unanswered.
        Assert.Equal(3, _game.CountSent(PacketCode.NPC_ITEM_BUY));
        // Goes just past the timeout, after which the unanswered request no longer blocks a new
        // one, and the count rises to four.
        _game.Step(Request.TIMEOUT + 1);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        Assert.Equal(4, _game.CountSent(PacketCode.NPC_ITEM_BUY));
    }

    [Fact]
    public void Selling_bought_or_rewarded_gear_that_is_better_than_the_worn_piece_needs_a_confirmation()
    {
        _game.TalkTo(SMITH);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items").Models;
        var sword = wares.First(static ware => ware.Item.SlotId == EquipmentType.WEAPON_01);
        Deal<UIVendorItemInfo>(StorageType.Vendor, sword.SlotId);
        _game.RightClick(LastInBag(sword.Item.Id));
        Assert.StartsWith("Do you really want to sell <color=#FFFFFFFF>Harbour Sword</color> for ", _game.PopUp.Text);
        // Declining leaves the sword in the bag, and the pop-up must be gone before the next one
        // is read.
        _game.Cancel();

        _game.Player.Reward(new Thing(RING));
        // The reward opens a window of its own, which is closed first so that the ring in the bag
        // can be clicked.
        _game.Step(0.5).Locate<UiGenericWindowReward>().Click("_buttonClose");
        _game.Step(0.3).RightClick(LastInBag(RING));
        Assert.Contains("Rime Ring", _game.PopUp.Text);

        // Searches the server's bag and returns the client's slot. It takes the last match, in
        // case the player already had such an item, and throws if there is none.
        UIItemSlot LastInBag(ushort id)
        {
            var held = _game.Player.Bags.In(StorageType.Inventory).Last(held => held.Thing.Id == id);
            return _game.Slot(StorageType.Inventory, held.Spot.Slot);
        }
    }

    /// <summary>
    /// The purchase of ware 0 stays open while the player moves on to ware 1. The answer, with
    /// result 0 for success, then belongs to the earlier ware and must leave the current window
    /// alone.
    /// </summary>
    [Fact]
    public void A_late_answer_to_a_purchase_does_not_close_the_info_window_of_another_ware()
    {
        _game.TalkTo(SMITH);
        _game.IgnoredCodes.Add(PacketCode.NPC_ITEM_BUY);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        _game.Click(_game.Slot(StorageType.Vendor, 1));
        _game.Receive(PacketCode.NPC_ITEM_BUY, static packet => packet.AddUInt8(0));
        Assert.True(_game.Locate<UIVendorItemInfo>().IsShown);
    }

    [Fact]
    public void A_sold_item_can_be_bought_back_after_a_restart()
    {
        _game.TalkTo(SMITH);
        _game.Locate<UIVendor>().Tab(1);
        var coins = Coins;
        // Has a level and luck so that the last check can tell whether these survive the sale, the
        // restart and the purchase.
        var ring = new Thing(RING) { Level = 3, Luck = 1 };
        _game.RightClick(Put(ring));
        _game.Step(0.1);
        Assert.Null(_bag.GetItem(SLOT));
        Assert.Equal(coins + ring.WithCalculatedValues().SellPrice!.Count, Coins);

        _game.Step(0.1);
        Assert.Single(_game.Find<Rows<Ware>>("UIVendor/_buyback").Models);

        _game.Restart();
        // A different merchant than the one who bought the ring: the buyback list belongs to the
        // player and not to the merchant.
        _game.TalkTo(APOTHECARY);
        _game.Locate<UIVendor>().Tab(1);
        Deal<UIVendorItemInfo>(StorageType.Buyback, 0);
        var purse = Coins;
        // The purse is emptied while the confirmation is open, which must mark the price as too
        // high. Returning the coins must lift that again, or the accept below would buy nothing.
        _game.Player.Purse.TryPay(purse);
        _game.Step(0.2);
        Assert.True(_game.IsTooExpensive);
        _game.Player.Purse.Give(purse);
        _game.Step(0.2);
        _game.Accept();
        _game.Step(0.1);
        // Equal to the coins before the sale, so the ring costs as much to buy back as it brought
        // in.
        Assert.Equal(coins, Coins);
        Assert.Equal(0, _game.Find<Rows<Ware>>("UIVendor/_buyback").Count);
        Assert.Single(_game.Player.Bags.In(StorageType.Inventory), one => one.Thing.EqualsExceptCount(ring));
    }

    /// <summary>
    /// Covers both ways to sell, the info window and the right click, each with and without a swap
    /// during the confirmation.
    /// </summary>
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void A_valuable_item_is_sold_only_if_it_is_still_in_its_slot(bool isFromInfoWindow, bool isReplaced)
    {
        var valuable = new Thing(RING) { Excellent = 1 };
        _game.TalkTo(SMITH);
        // Needs no step of its own, since the one in Put below also delivers this ring to the
        // client.
        _game.Player.Bags.Replace(Spot.InBag(SLOT + 1), valuable with { Level = 9 });
        if (isFromInfoWindow)
        {
            _game.Click(Put(valuable));
            _game.Locate<UIItemInfo>().Click("_sell");
        }
        else _game.RightClick(Put(valuable));
        // Swaps in the ring of level 9 while the question still concerns the other one. Accepting
        // must then send no sale and leave the slot filled, and in either case the slot must not
        // stay reserved.
        if (isReplaced) UserManager.StorageItemMove(StorageType.Inventory, SLOT + 1, StorageType.Inventory, SLOT);
        _game.Accept();
        _game.Step(0.1);
        Assert.Equal(isReplaced ? 0 : 1, _game.CountSent(PacketCode.NPC_ITEM_SELL));
        Assert.Equal(isReplaced, _bag.GetItem(SLOT) is not null);
        Assert.False(_bag.IsBusy(SLOT));
    }

    [Fact]
    public void A_sale_refused_by_the_item_lock_frees_the_slot_and_shows_the_remaining_time()
    {
        // Stands for a sale under way: the slot is reserved until the server answers, and a
        // refusal has to release it as well.
        _bag.SetBusy(0, true);
        const byte LOCKED = 3;
        // One day, one hour, one minute and one second: 86,400 + 3,600 + 60 + 1. Each unit of the
        // displayed time is therefore filled.
        const long SECONDS = 90_061;

        _game.Receive(PacketCode.NPC_ITEM_SELL, static packet => packet.AddSpot(Spot.InBag(0)).AddUInt8(LOCKED).AddInt64(SECONDS));
        Assert.Contains(MyUtil.SecToString(SECONDS, seconds: true), _game.PopUp.Text);
        Assert.False(_bag.IsBusy(0));
    }

    [Fact]
    public void Repair_all_repairs_everything_at_the_displayed_price()
    {
        // Other servers send a price of 0 for undamaged items.
        Put(new(RING) { RepairPrice = Thing.Coins(0) });
        _game.TalkTo(SMITH);
        // With nothing damaged, a price of 0 must not turn into an offer, so the tooltip is empty.
        Assert.Equal("", $"{_game.Find<Button>("UIVendor/_repairAll").Node.Get<UIToolTip>()!.Text}");

        _game.Command("fray 10").Step(0.5);
        var coins = Coins;
        // Read before the click, because the offer is later compared with the coins that were
        // really taken.
        var offer = _game.Locate<UIVendor>().Text("_repairAll");
        _game.Click("UIVendor/_repairAll");
        _game.Step(0.1);
        Assert.Equal($"Repair all: {CurrencyConverter.ConvertToString(coins - Coins)}", offer);
        Assert.All(WardrobeManager.Instance.GetItems().Values, static item => Assert.Equal(100, item.DurabilityPercent));
        // Makes sure that something was paid. Without it, an offer of 0 and a payment of 0 would
        // also agree.
        Assert.InRange(Coins, 0, coins - 1);
        Assert.Contains($"All is mended, for {CurrencyConverter.ConvertToString(coins - Coins)} coins.", _game.Locate("UIEventMessage").Texts);

        _game.Step(0.5).Click("UIVendor/_repairAll");
        _game.Step(0.1);
        Assert.Equal("There is nothing to repair.", _game.PopUp.Text);
    }

    [Fact]
    public void The_warehouse_keeps_items_and_coins_after_a_restart()
    {
        const int EQUIPMENT_TAB = 1;

        _game.TalkTo(KEEPER);
        var warehouse = _game.Locate<UIWarehouse>();
        var coins = Coins;
        _game.RightClick(Put(new(RING)));
        warehouse.Type("_amount", $"{coins}").Click("_deposit");
        _game.Step(0.1);
        // The first deposit took all coins. The client refuses the second by itself, so the number
        // of transactions sent stays at one.
        warehouse.Click("_deposit");
        Assert.Equal("There are not that many coins.", _game.PopUp.Text);
        Assert.Equal(1, _game.CountSent(PacketCode.WAREHOUSE_MONEY_TRANSACTION));

        _game.Restart();
        _game.TalkTo(KEEPER);
        // Looked up again, as the window from before the restart is not to be used any more.
        warehouse = _game.Locate<UIWarehouse>();
        Assert.Equal(0, Coins);
        Assert.Equal(coins, warehouse.Find<UICurrency>("_zenCurrency").Value);

        // The field ignores the minus sign.
        warehouse.Type("_amount", "-70");
        warehouse.Click("_withdraw");
        // With the equipment tab open, a right click on the stored ring puts it on the player's
        // finger and not into the bag.
        warehouse.Tab(EQUIPMENT_TAB);
        _game.RightClick(_game.Slot(StorageType.Warehouse, 0));
        _game.Step(0.1);
        Assert.Equal(70, Coins);
        Assert.Equal(RING, WardrobeManager.Instance.GetItemID(EquipmentType.RING_01));
    }

    [Fact]
    public void The_warehouse_refuses_tovras_and_players_who_are_too_far_away()
    {
        _game.TalkTo(KEEPER);
        var warehouse = _game.Locate<UIWarehouse>();
        var coins = Coins;
        // Stored while the keeper is in range, so this ring is the one item that may be in the
        // warehouse at the end.
        _game.RightClick(Put(new(RING)));
        _game.Player.Bags.Give(new Thing(BURRLING));
        // Requests the move without a click. The target is slot 1, as slot 0 holds the ring and a
        // refusal there could have another reason.
        UserManager.StorageItemMove(StorageType.Tovra, TovraManager.Instance.InitialExpansionSlot, StorageType.Warehouse, 1);
        _game.Step(0.1);

        // Moves the player away on the server while the window stays open. The three attempts that
        // follow, taking the ring, storing a potion and paying in coins, must all change nothing,
        // and the potion's slot must be freed again.
        _game.Player.Person!.Place += new System.Numerics.Vector2(20, 0);
        _game.RightClick(_game.Slot(StorageType.Warehouse, 0));
        _game.RightClick(Put(new(POTION)));
        warehouse.Type("_amount", "70").Click("_deposit");
        _game.Step(0.1);
        Assert.Equal(RING, Assert.Single(WarehouseManager.Instance.GetItems()).Value.Id);
        Assert.Equal(coins, Coins);
        Assert.False(_bag.IsBusy(SLOT));
    }

    [Fact]
    public void A_ring_bought_for_pearls_can_be_returned_within_an_hour()
    {
        _game.TalkTo(FISHER);
        // Escape skips the old fisher's story.
        _game.Step(1);
        _game.PressKey(Key.Escape);
        var shop = _game.Locate<UIVendorExtension>();
        var pearls = _bag.GetItemAmount(BOLD_PEARL);
        // The player cannot afford the fourth ware.
        _game.Click(_game.Slot(StorageType.VendorExtension, 3));
        Assert.False(_game.Locate<UIVendorExtensionItemInfo>().Find<Button>("_deal").Interactable);
        // The first piece of jewellery is a ring for one pearl.
        _game.Click(shop.Find<Element>("_sectionList").Node.All<ListRow>().ElementAt(2));
        // Choosing another section must also close the info window of the ware that was open.
        Assert.False(UIWindow.IsWindowOpen(WindowId.VendorExtensionItemInfo));

        // Two rings at one pearl each cost two pearls. Returning one gives a pearl back and leaves
        // the other in the refund list.
        for (var i = 0; i < 2; i++)
        {
            Deal<UIVendorExtensionItemInfo>(StorageType.VendorExtension, 0);
            _game.Accept();
        }
        Assert.Equal(pearls - 2, _bag.GetItemAmount(BOLD_PEARL));
        Assert.Equal(2, _bag.GetItemAmount(RING));

        _game.Step(0.3);
        shop.Tab(1);
        // In the refund list a ring has the number of its inventory slot, so the slot is searched
        // for in the bag.
        Deal<UIVendorExtensionItemInfo>(StorageType.VendorExtensionRefund, _bag.SearchItem(RING));
        _game.Accept();
        Assert.Equal(pearls - 1, _bag.GetItemAmount(BOLD_PEARL));
        Assert.Equal(1, shop.Find<Rows<Ware>>("_refundItems").Count);

        // The open list is updated when a ring leaves or enters the inventory.
        var (spot, ring) = _game.Player.Bags.Things.First(static one => one.Value.Id == RING);
        // Takes the ring out of its slot, which must empty the list, and puts the same ring back,
        // which must bring the entry back.
        foreach (var (thing, shown) in new (Thing?, int)[] { (null, 0), (ring, 1) })
        {
            _game.Player.Bags.Replace(spot, thing);
            _game.Step();
            Assert.Equal(shown, shop.Find<Rows<Ware>>("_refundItems").Count);
        }

        // After its last minute the ring stays, but can no longer be returned.
        _game.Player.Bags.Replace(spot, ring with { Expire = 60 });
        // Reports one minute as passed, which uses up the 60 set above.
        _game.Player.Report(Deed.MINUTE);
        _game.Step();
        Assert.Equal(1, _bag.GetItemAmount(RING));
        Assert.Equal(0, shop.Find<Rows<Ware>>("_refundItems").Count);
    }

    [Fact]
    public void Wares_are_sorted_by_slot_and_those_without_a_section_are_ignored()
    {
        const byte SECTION = 7, UNKNOWN_SECTION = 9, LAST_SLOT = 17, IGNORED_SLOT = 18;

        _game.Receive(PacketCode.VENDOR_EXTENSION_OPEN, static packet =>
        {
            packet.AddUInt8(1).AddUInt8(SECTION).AddString("Odds").AddInt32(int.MaxValue);
            // Sends the slots from 18 down to 1, so that the window has to sort them. Slot 18
            // names a section that was not announced and must be dropped, which leaves 17 wares.
            for (var slot = IGNORED_SLOT; slot > 0; slot--)
            {
                packet.AddUInt8(slot == IGNORED_SLOT ? UNKNOWN_SECTION : SECTION).AddUInt8(slot).AddThing(new(RING));
                packet.AddThing(Thing.Currency(Purse.COINS)).AddInt64(5);
            }
        });
        var shop = _game.Locate<UIVendorExtension>();
        // A page number that is too high selects the last page.
        shop.Find<Pager>("_itemPage").Page = 9;
        // The last page holds one ware. Unsorted it would end with slot 1, and if slot 18 had been
        // kept there would be two wares here.
        Assert.Equal(LAST_SLOT, Assert.Single(shop.Find<Rows<Ware>>("_items").Models).SlotId);
        Deal<UIVendorExtensionItemInfo>(StorageType.VendorExtension, LAST_SLOT);
        // The request consists of the section and then the slot, so the ware must still know its
        // own slot number after sorting and paging, not its row on the page.
        Assert.Equal([SECTION, LAST_SLOT], _game.LastBody(PacketCode.VENDOR_EXTENSION_PURCHASE));
    }
}
