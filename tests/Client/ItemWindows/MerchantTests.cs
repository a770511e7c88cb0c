using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

/// <summary>A newcomer visits the smith, the apothecary, the keeper and the old fisher.</summary>
public sealed class MerchantTests : IDisposable
{
    const ushort SMITH = 300, APOTHECARY = 301, KEEPER = 303, FISHER = 312, SALT_BOILER = 340;
    const ushort POTION = 7169, BOLD_PEARL = 7182, RING = 6664, BURRLING = 6706;
    const byte PLACE = 25;

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);
    readonly InventoryManager _bag = InventoryManager.Instance;

    public void Dispose() => _game.Dispose();

    long Coins => _bag.Coins;

    UIItemSlot Put(Thing thing)
    {
        Assert.True(_game.Player.Bags.Change(Spot.InBag(PLACE), thing));
        _game.Step(0.3);
        return _game.Slot(StorageType.Inventory, PLACE);
    }

    /// <summary>Opens the card of a ware, and makes the deal that it offers.</summary>
    void Deal<TCard>(StorageType list, int slot) where TCard : UIWareInfo
    {
        _game.Step(0.3);
        _game.Click(_game.Slot(list, slot));
        _game.Look<TCard>().Click("_deal");
        _game.Step(0.3);
    }

    [Theory]
    [InlineData(SMITH, WindowId.Vendor)]
    [InlineData(KEEPER, WindowId.Warehouse)]
    [InlineData(FISHER, WindowId.VendorExtension)]
    public void A_talk_with_somebody_else_closes_the_window_and_is_not_ended_by_that(ushort npc, WindowId window)
    {
        _game.TalkTo(npc);
        Assert.True(UIWindow.IsWindowOpen(window));
        _game.TalkTo(SALT_BOILER);
        Assert.False(UIWindow.IsWindowOpen(window));
        Assert.True(_game.Player.IsAt("SaltBoiler"));
        Assert.Equal(1, _game.CountSent(PacketCode.CLOSE_INTERFACE));
    }

    [Fact]
    public void A_tovra_from_the_trader_goes_to_the_tovras()
    {
        const ushort TRADER = 302;

        _game.TalkTo(TRADER);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items");
        var coins = Coins;
        var (place, ware) = wares.Models.Index().First(static one => one.Item.Item.Id == BURRLING);
        _game.Step(0.5);
        wares.Node.GetAbove<ScrollView>()!.Reveal(wares.RowAt(place));
        Deal<UIVendorItemInfo>(StorageType.Vendor, place);
        Assert.Equal(BURRLING, TovraManager.Instance.GetItemID(TovraManager.TYPES));
        Assert.Equal(coins - ware.Price, Coins);
    }

    [Fact]
    public void Every_class_finds_weapons_and_armour_at_the_smith()
    {
        _game.TalkTo(SMITH);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items");
        for (byte id = 0; id < Character.CLASSES; id++)
        {
            _game.Player.Character.ClassData = _game.Player.Character.ClassData with { Id = id };
            OutPacket.Create(PacketCode.NPC_TALK).AddUInt32(_game.Player.TalksTo!.Index).Send();
            _game.Step(0.1);
            var better = wares.Models.Where(ware => ware.Price <= 5000 && ItemList.Find(ware.Item.Id) is { Tier: 2 } info && info.Fits(id)).ToList();
            Assert.Contains(better, static ware => ware.Item.SlotId == EquipmentType.WEAPON_01);
            Assert.Contains(better, static ware => ware.Item.SlotId == EquipmentType.ARMOR);
        }
    }

    [Fact]
    public void A_purchase_is_paid_once_a_refusal_says_why_and_silence_ends()
    {
        _game.TalkTo(APOTHECARY);
        var coins = Coins;
        var potions = _bag.GetItemAmount(POTION);
        // The second ware is a pile of potions.
        const int PILE = 20;
        Deal<UIVendorItemInfo>(StorageType.Vendor, 1);
        Assert.Equal(coins - PILE * Worth.Price(new(POTION)), Coins);
        Assert.Equal(potions + PILE, _bag.GetItemAmount(POTION));

        var button = _game.Look<UIVendorItemInfo>().Find<Button>("_deal");
        var purse = Coins;
        _game.Player.Purse.TryPay(purse);
        _game.Step(0.3);
        Assert.False(button.Interactable);
        OutPacket.Create(PacketCode.NPC_ITEM_BUY).AddUInt8(1).AddInt32(1).Send();
        _game.Step(0.3);
        Assert.Equal("You do not have enough coins.", _game.PopUp.Text);
        _game.Accept();

        _game.Player.Purse.Give(purse);
        _game.Unanswered.Add(PacketCode.NPC_ITEM_BUY);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        // The second press sends nothing while the first has no answer.
        Assert.Equal(3, _game.CountSent(PacketCode.NPC_ITEM_BUY));
        _game.Step(Request.TIMEOUT + 1);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        Assert.Equal(4, _game.CountSent(PacketCode.NPC_ITEM_BUY));
    }

    [Fact]
    public void New_gear_is_not_sold_by_the_click_that_would_put_it_on()
    {
        _game.TalkTo(SMITH);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items").Models;
        var sword = wares.First(static ware => ware.Item.SlotId == EquipmentType.WEAPON_01);
        Deal<UIVendorItemInfo>(StorageType.Vendor, sword.SlotId);
        _game.RightClick(LastInBag(sword.Item.Id));
        Assert.StartsWith("Do you really want to sell <color=#FFFFFFFF>Harbour Sword</color> for ", _game.PopUp.Text);
        _game.Cancel();

        _game.Player.Reward(new Thing(RING));
        _game.Step(0.5).Look<UiGenericWindowReward>().Click("_buttonClose");
        _game.Step(0.3).RightClick(LastInBag(RING));
        Assert.Contains("Rime Ring", _game.PopUp.Text);

        UIItemSlot LastInBag(ushort id)
        {
            var held = _game.Player.Bags.In(StorageType.Inventory).Last(held => held.Thing.Id == id);
            return _game.Slot(StorageType.Inventory, held.Spot.Slot);
        }
    }

    [Fact]
    public void The_card_of_the_next_ware_stays_when_the_answer_about_the_last_comes_late()
    {
        _game.TalkTo(SMITH);
        _game.Unanswered.Add(PacketCode.NPC_ITEM_BUY);
        Deal<UIVendorItemInfo>(StorageType.Vendor, 0);
        _game.Click(_game.Slot(StorageType.Vendor, 1));
        _game.Receive(PacketCode.NPC_ITEM_BUY, static packet => packet.AddUInt8(0));
        Assert.True(_game.Look<UIVendorItemInfo>().IsShown);
    }

    [Fact]
    public void An_item_that_was_sold_can_be_bought_back_after_a_restart()
    {
        _game.TalkTo(SMITH);
        _game.Look<UIVendor>().Tab(1);
        var coins = Coins;
        var ring = new Thing(RING) { Level = 3, Luck = 1 };
        _game.RightClick(Put(ring));
        _game.Step(0.1);
        Assert.Null(_bag.GetItem(PLACE));
        Assert.Equal(coins + ring.Complete().SellPrice!.Count, Coins);

        _game.Step(0.1);
        Assert.Single(_game.Find<Rows<Ware>>("UIVendor/_buyback").Models);

        _game.Restart();
        _game.TalkTo(APOTHECARY);
        _game.Look<UIVendor>().Tab(1);
        Deal<UIVendorItemInfo>(StorageType.Buyback, 0);
        var purse = Coins;
        _game.Player.Purse.TryPay(purse);
        _game.Step(0.2);
        Assert.True(_game.IsTooDear);
        _game.Player.Purse.Give(purse);
        _game.Step(0.2);
        _game.Accept();
        _game.Step(0.1);
        Assert.Equal(coins, Coins);
        Assert.Equal(0, _game.Find<Rows<Ware>>("UIVendor/_buyback").Count);
        Assert.Single(_game.Player.Bags.In(StorageType.Inventory), one => one.Thing.IsLike(ring));
    }

    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void A_valuable_item_is_sold_only_while_its_slot_still_holds_it(bool isFromCard, bool isReplaced)
    {
        var valuable = new Thing(RING) { Excellent = 1 };
        _game.TalkTo(SMITH);
        _game.Player.Bags.Change(Spot.InBag(PLACE + 1), valuable with { Level = 9 });
        if (isFromCard)
        {
            _game.Click(Put(valuable));
            _game.Look<UIItemInfo>().Click("_sell");
        }
        else _game.RightClick(Put(valuable));
        if (isReplaced) UserManager.StorageItemMove(StorageType.Inventory, PLACE + 1, StorageType.Inventory, PLACE);
        _game.Accept();
        _game.Step(0.1);
        Assert.Equal(isReplaced ? 0 : 1, _game.CountSent(PacketCode.NPC_ITEM_SELL));
        Assert.Equal(isReplaced, _bag.GetItem(PLACE) is not null);
        Assert.False(_bag.IsBusy(PLACE));
    }

    [Fact]
    public void A_locked_sale_frees_the_slot_and_tells_how_long()
    {
        _bag.SetBusy(0, true);
        const byte LOCKED = 3;
        const long SECONDS = 90_061;

        _game.Receive(PacketCode.NPC_ITEM_SELL, static packet => packet.AddSpot(Spot.InBag(0)).AddUInt8(LOCKED).AddInt64(SECONDS));
        Assert.Contains(MyUtil.SecToString(SECONDS, seconds: true), _game.PopUp.Text);
        Assert.False(_bag.IsBusy(0));
    }

    [Fact]
    public void The_smith_repairs_all_for_coins()
    {
        // Other servers name a price for whole things, too.
        Put(new(RING) { RepairPrice = Thing.Coins(0) });
        _game.TalkTo(SMITH);
        Assert.Equal("", $"{_game.Find<Button>("UIVendor/_repairAll").Node.Get<UIToolTip>()!.Text}");

        _game.Command("fray 10").Step(0.5);
        var coins = Coins;
        var offer = _game.Look<UIVendor>().Text("_repairAll");
        _game.Click("UIVendor/_repairAll");
        _game.Step(0.1);
        Assert.Equal($"Repair all: {CurrencyConverter.ConvertToString(coins - Coins)}", offer);
        Assert.All(WardrobeManager.Instance.GetItems().Values, static item => Assert.Equal(100, item.DurabilityPercent));
        Assert.InRange(Coins, 0, coins - 1);
        Assert.Contains($"All is mended, for {CurrencyConverter.ConvertToString(coins - Coins)} coins.", _game.Look("UIEventMessage").Texts);

        _game.Step(0.5).Click("UIVendor/_repairAll");
        _game.Step(0.1);
        Assert.Equal("There is nothing to repair.", _game.PopUp.Text);
    }

    [Fact]
    public void The_keeper_holds_things_and_coins_over_a_restart()
    {
        _game.TalkTo(KEEPER);
        var vault = _game.Look<UIWarehouse>();
        var coins = Coins;
        _game.RightClick(Put(new(RING)));
        vault.Type("_amount", $"{coins}").Click("_deposit");
        _game.Step(0.1);
        vault.Click("_deposit");
        Assert.Equal("There are not that many coins.", _game.PopUp.Text);
        Assert.Equal(1, _game.CountSent(PacketCode.WAREHOUSE_MONEY_TRANSACTION));

        _game.Restart();
        _game.TalkTo(KEEPER);
        vault = _game.Look<UIWarehouse>();
        Assert.Equal(0, Coins);
        Assert.Equal(coins, vault.Find<UICurrency>("_zenCurrency").Value);

        // The field takes only the digits.
        vault.Type("_amount", "-70");
        vault.Click("_withdraw");
        vault.Tab(1);
        _game.RightClick(_game.Slot(StorageType.Warehouse, 0));
        _game.Step(0.1);
        Assert.Equal(70, Coins);
        Assert.Equal(RING, WardrobeManager.Instance.GetItemID(EquipmentType.RING_01));
    }

    [Fact]
    public void The_keeper_takes_no_tovra_and_serves_nobody_who_has_walked_away()
    {
        _game.TalkTo(KEEPER);
        var vault = _game.Look<UIWarehouse>();
        var coins = Coins;
        _game.RightClick(Put(new(RING)));
        _game.Player.Bags.Give(new Thing(BURRLING));
        UserManager.StorageItemMove(StorageType.Tovra, TovraManager.TYPES, StorageType.Warehouse, 1);
        _game.Step(0.1);

        _game.Player.Person!.Place += new System.Numerics.Vector2(20, 0);
        _game.RightClick(_game.Slot(StorageType.Warehouse, 0));
        _game.RightClick(Put(new(POTION)));
        vault.Type("_amount", "70").Click("_deposit");
        _game.Step(0.1);
        Assert.Equal(RING, Assert.Single(WarehouseManager.Instance.GetItems()).Value.Id);
        Assert.Equal(coins, Coins);
        Assert.False(_bag.IsBusy(PLACE));
    }

    [Fact]
    public void The_fisher_barters_for_pearls_and_takes_back_within_the_hour()
    {
        _game.TalkTo(FISHER);
        // First she tells her tale.
        _game.Step(1);
        _game.Strike(Key.Escape);
        var shop = _game.Look<UIVendorExtension>();
        var pearls = _bag.GetItemAmount(BOLD_PEARL);
        // The fourth thing is far too dear.
        _game.Click(_game.Slot(StorageType.VendorExtension, 3));
        Assert.False(_game.Look<UIVendorExtensionItemInfo>().Find<Button>("_deal").Interactable);
        // The jewellery begins with a ring for a pearl.
        _game.Click(shop.Find<Element>("_sectionList").Node.All<ListRow>().ElementAt(2));
        Assert.False(UIWindow.IsWindowOpen(WindowId.VendorExtensionItemInfo));

        for (var i = 0; i < 2; i++)
        {
            Deal<UIVendorExtensionItemInfo>(StorageType.VendorExtension, 0);
            _game.Accept();
        }
        Assert.Equal(pearls - 2, _bag.GetItemAmount(BOLD_PEARL));
        Assert.Equal(2, _bag.GetItemAmount(RING));

        _game.Step(0.3);
        shop.Tab(1);
        Deal<UIVendorExtensionItemInfo>(StorageType.VendorExtensionRefund, _bag.SearchItem(RING));
        _game.Accept();
        Assert.Equal(pearls - 1, _bag.GetItemAmount(BOLD_PEARL));
        Assert.Equal(1, shop.Find<Rows<Ware>>("_refundItems").Count);

        // A ring that comes into the bag while the list shows can be returned, too.
        var (spot, ring) = _game.Player.Bags.Things.First(static one => one.Value.Id == RING);
        foreach (var (thing, shown) in new (Thing?, int)[] { (null, 0), (ring, 1) })
        {
            _game.Player.Bags.Change(spot, thing);
            _game.Step();
            Assert.Equal(shown, shop.Find<Rows<Ware>>("_refundItems").Count);
        }

        _game.Player.Bags.Change(spot, ring with { Expire = 60 });
        _game.Player.Did(Deed.MINUTE);
        _game.Step();
        Assert.Equal(1, _bag.GetItemAmount(RING));
        Assert.Equal(0, shop.Find<Rows<Ware>>("_refundItems").Count);
    }

    [Fact]
    public void Sections_are_paged_by_slot_and_strays_are_dropped()
    {
        const byte SECTION = 7, NO_SECTION = 9, LAST_SLOT = 17, STRAY = 18;

        _game.Receive(PacketCode.VENDOR_EXTENSION_OPEN, static packet =>
        {
            packet.AddUInt8(1).AddUInt8(SECTION).AddString("Odds").AddInt32(int.MaxValue);
            for (var slot = STRAY; slot > 0; slot--)
            {
                packet.AddUInt8(slot == STRAY ? NO_SECTION : SECTION).AddUInt8(slot).AddThing(new(RING));
                packet.AddThing(Thing.Currency(Purse.COINS)).AddInt64(5);
            }
        });
        var shop = _game.Look<UIVendorExtension>();
        // There are fewer pages, so this turns to the last.
        shop.Find<Pager>("_itemPage").Page = 9;
        Assert.Equal(LAST_SLOT, Assert.Single(shop.Find<Rows<Ware>>("_items").Models).SlotId);
        Deal<UIVendorExtensionItemInfo>(StorageType.VendorExtension, LAST_SLOT);
        Assert.Equal([SECTION, LAST_SLOT], _game.LastBody(PacketCode.VENDOR_EXTENSION_PURCHASE));
    }
}
