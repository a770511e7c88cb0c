/*
 * Plays through searching, buying, selling and cancelling in the auction window, with a practice
 * realm that answers the client's packets. Search fills the realm's house with two known offers,
 * while BeginSale fills in the sale form up to its confirmation, which Confirm then accepts.
 * Results are read from the window and its pop-ups, the packets sent, the bag and purse, and the
 * lots and mails that the realm has saved. Where a test needs an answer of its own, it has the
 * realm ignore a packet code and hands the client a packet itself. Steps of game time between
 * actions let answers arrive.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class AuctionTests : IDisposable
{
    /// <summary>
    /// Potions are sold in stacks here, and the Bright Pearl is both an item for sale and a
    /// currency.
    /// </summary>
    const ushort SWORD = 1, AXE = 513, POTION = 7169, BRIGHT_PEARL = 7181;

    /// <summary>Indexes of the window's tabs.</summary>
    const int SEARCH = 0, RESULTS = 1, OWN_OFFERS = 2, SELL = 3;

    /// <summary>Types of AUCTION_HOUSE_UPDATE.</summary>
    const byte NEW_BID = 0, GONE = 1;

    /// <summary>
    /// An end so far ahead that no offer runs out during a test, however long the game steps.
    /// </summary>
    const double NEVER = 9e9;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Looked up anew at each use, so it also finds the window after a restart or after it was
    /// opened again.
    /// </summary>
    Locator House => _game.Locate<UIAuctionHouse>();
    Locator Card => _game.Locate<UIAuctionHouseItemInfo>();
    /// <summary>
    /// This is the realm's own list: adding or removing a lot here changes what the next search
    /// finds.
    /// </summary>
    List<Lot> Lots => _game.Realm.GetSaved<AuctionAnswers.House>().Lots;
    /// <summary>
    /// FindAll makes a new list at each call, so the indexes shift once an offer has gone. Keep a
    /// lot in a variable if it is needed later.
    /// </summary>
    List<Lot> Own => Lots.FindAll(static lot => !lot.IsFromNpc);
    IEnumerable<Thing> Attachments => _game.Player.Character.GetSaved<MailAnswers.Mailbox>().Mails.SelectMany(static mail => mail.Attachments.Values);

    /// <summary>
    /// SellerId 0 marks an offer without a player behind it, so nobody has to be paid when it is
    /// bought.
    /// </summary>
    static Lot OfferOfTown(uint id, Thing thing, Thing price) => new(id, thing, price, "Bram", SellerId: 0, Ends: NEVER);

    /// <summary>Searches an auction house that offers only a sword for 100 coins and an axe for 200.</summary>
    Locator Search()
    {
        _game.Open<UIAuctionHouse>();
        // Cleared only after the window has opened, so that offers the house holds by then do not
        // mix with the two below.
        Lots.Clear();
        Lots.AddRange(OfferOfTown(901, new(SWORD), Thing.Coins(100)), OfferOfTown(902, new(AXE), Thing.Coins(200)));
        House.Click("_searchButton");
        return House;
    }

    void EmptyBag()
    {
        foreach (var (spot, _) in _game.Player.Bags.In(StorageType.Inventory)) _game.Player.Bags.Replace(spot, null);
    }

    /// <summary>Empties the inventory, adds an item and offers it, up to the confirmation.</summary>
    Locator BeginSale(Thing thing, string price, int currency = 0)
    {
        // With an empty bag the given item lands in the first slot, which is the one clicked below
        // and the one that other tests check for its lock.
        EmptyBag();
        _game.Player.Bags.Give(thing);
        var house = _game.Open<UIAuctionHouse>().Tab(SELL).Click("_inventorySlots0");
        // The currency is an index into the drop-down list: 0 stands for Coins and 2 for Bright
        // Pearls.
        house.Find<DropDown>("_currencyField").Selected = currency;
        // This button only opens the confirmation. The packet goes out when that is accepted.
        return house.Type("_priceInput", price).Click("_sellButton");
    }

    void Confirm()
    {
        _game.TickAndAccept();
        // Gives the realm time to answer, so that the open pop-up is then the answer and no longer
        // the confirmation.
        _game.Step(0.3);
    }

    [Fact]
    public void An_offer_is_bought_once_and_selecting_another_closes_its_confirmation()
    {
        var coins = _game.Player.Purse.Coins;
        Search().Click("Listing902");
        Card.Click("_buyButton");
        House.Click("Listing901");
        Assert.Empty(TestGame.OpenPopUps);
        _game.Step(0.3);
        // A double click must not lead to a second confirmation or a second purchase, which the
        // count of packets below checks.
        Card.DoubleClick("_buyButton");
        _game.Accept();
        _game.Step(0.5);

        // Offer 901, without a bid
        Assert.Equal([0x85, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0], _game.LastBody(PacketCode.AUCTION_HOUSE_BUY));
        Assert.Equal("It is yours.", _game.PopUp.Text);
        _game.Accept();
        _game.Step(0.5);
        Assert.Empty(TestGame.OpenPopUps);
        Assert.Equal(1, _game.CountSent(PacketCode.AUCTION_HOUSE_BUY));
        Assert.Single(House.Node.All<UIAuctionHouseItem>());

        // The window no longer lists the offer, so the second attempt is sent by hand: the offer's
        // number in four bytes, then a bid of 0 in eight. Only the 100 coins of the first purchase
        // may be gone afterwards.
        OutPacket.Create(PacketCode.AUCTION_HOUSE_BUY).AddUInt32(901).AddInt64(0).Send();
        _game.Step(0.1);
        Assert.Equal("This offer is no longer there.", _game.PopUp.Text);
        Assert.Equal(coins - 100, _game.Player.Purse.Coins);
        Assert.Equal(1, _game.Player.Bags.Count(SWORD));
        Assert.Equal(0, _game.Player.Bags.Count(AXE));
    }

    [Fact]
    public void Items_that_can_be_sold_keep_their_order_when_the_inventory_changes()
    {
        EmptyBag();
        _game.Player.Bags.Replace(Spot.InBag(9), new(SWORD));
        var house = _game.Open<UIAuctionHouse>().Tab(SELL);

        _game.Player.Bags.Replace(Spot.InBag(0), new(AXE));
        _game.Step(0.3);
        // By bag slot the axe in 0 would now come before the sword in 20. The sword still has to
        // stay first, as it was listed first, with the newcomer behind it.
        UserManager.StorageItemMove(StorageType.Inventory, 9, StorageType.Inventory, 20);
        _game.Step(0.3);

        Assert.Equal([SWORD, AXE], Enumerable.Range(0, 2).Select(index => house.Find<UIItemSlot>($"_inventorySlots{index}").GetItem()!.Id));
    }

    [Fact]
    public void Removing_a_listing_closes_its_card_and_its_confirmation()
    {
        Search().Click("Listing901");
        Card.Click("_buyButton");
        // A new bid leaves the offer on sale, so the card has to stay open.
        Update(NEW_BID);
        Assert.True(Card.IsShown);

        Update(GONE);
        Assert.False(Card.IsShown);
        Assert.Equal("This offer is no longer there.", _game.PopUp.Text);
        // The message has to take the place of the confirmation, not lie on top of it.
        Assert.Single(TestGame.OpenPopUps);

        void Update(byte type)
        {
            _game.Receive(PacketCode.AUCTION_HOUSE_UPDATE, packet => packet.AddUInt8(type).AddUInt32(901).AddInt64(5));
            _game.Step(0.5);
        }
    }

    [Fact]
    public void A_page_whose_last_listing_is_removed_is_replaced_by_another()
    {
        Search();
        // Brings the house to 102 offers, more than one page holds, so some remain after all rows
        // of the shown page are gone.
        Lots.AddRange(Enumerable.Range(0, 100).Select(static index => OfferOfTown((uint)(1000 + index), new(AXE), Thing.Coins(300))));
        var results = House.Tab(SEARCH).Click("_searchButton").Find<ListingPage<AuctionListing>>("_searchList");
        // The numbers are copied first, because each update in the loop takes a row out of the
        // list being read.
        foreach (var id in results.Rows.Models.Select(static listing => listing.Id).ToArray())
        {
            // The lot leaves the realm before the client hears of it, so a page fetched afterwards
            // cannot bring it back.
            Lots.RemoveAll(lot => lot.Id == id);
            _game.Receive(PacketCode.AUCTION_HOUSE_UPDATE, packet => packet.AddUInt8(GONE).AddUInt32(id).AddInt64(0));
        }
        _game.Step(0.3);
        Assert.NotEmpty(results.Rows.Models);
    }

    [Fact]
    public void A_purchase_is_refused_without_enough_money_or_bag_space()
    {
        Search();
        // Puts a sword into each free slot, so that no purchase fits any more.
        _game.Player.Bags.Give(_game.Player.Bags.FreeSlots(StorageType.Inventory).Select(static _ => new Thing(SWORD)).ToList());
        // Pays away all but 150 coins, enough for the sword at 100 but not for the axe at 200.
        _game.Player.Purse.TryPay(_game.Player.Purse.Coins - 150);
        // The bag is full in both cases, yet the second refusal names the price, so the realm
        // checks the money before the space.
        foreach (var (id, refusal) in new[] { (901u, "Your bag is full."), (902u, "You cannot pay this price.") })
        {
            OutPacket.Create(PacketCode.AUCTION_HOUSE_BUY).AddUInt32(id).AddInt64(0).Send();
            _game.Step(0.3);
            Assert.Equal(refusal, _game.PopUp.Text);
            _game.Accept();
        }
        Assert.Equal((150, 2), (_game.Player.Purse.Coins, Lots.Count));

        House.Click("Listing902");
        Assert.False(Card.Find<Button>("_buyButton").Interactable);
        Assert.Contains("You have only 150.", Card.Texts);

        // Now the purse holds exactly the price of 200, which is enough. The open card has to
        // notice this without being selected again.
        _game.Player.Purse.Give(50);
        _game.Step(0.3);
        Assert.True(Card.Find<Button>("_buyButton").Interactable);
        Assert.DoesNotContain(Card.Texts, static text => text.StartsWith("You have only"));
    }

    [Fact]
    public void A_price_in_items_that_the_inventory_lacks_can_still_be_tried()
    {
        _game.Open<UIAuctionHouse>();
        Lots.Clear();
        Lots.Add(OfferOfTown(903, new(SWORD), new(BRIGHT_PEARL, 5000)));
        House.Click("_searchButton");
        House.Click("Listing903");
        // Unlike with too few coins, the button works here although the pearls are missing. The
        // client only warns, and the refusal comes from the realm.
        Card.Click("_buyButton");

        Assert.Equal("You cannot pay this price.", _game.AcceptDespiteWarning());
    }

    [Fact]
    public void Element_filters_have_names_even_if_the_servers_texts_lack_them()
    {
        _game.Open<UIAuctionHouse>().Click("_elementFilter");
        // The picker has to supply these names itself, and their order counts, since the two
        // sequences are compared item by item.
        var names = _game.Locate<FilterPicker>().Node.All<UIAuctionHouseSearchEquipment>().Select(static box => box.Text);
        Assert.Equal(["Fire", "Water", "Earth", "Wind", "Darkness"], names);
    }

    [Fact]
    public void Search_filters_are_sent_applied_and_restored_after_a_restart()
    {
        _game.Open<UIAuctionHouse>().Click($"_options{AuctionHouseSearchFlag.LUCK}").Click("_equipmentFilter");
        _game.Locate<FilterPicker>().Click($"{EquipmentType.ARMOR}");
        House.Click("_currencyFilter");
        _game.Locate<FilterPicker>().Click($"{Purse.COINS}");
        // Sets the level range to 2 to 9, which become the first two bytes of the search packet.
        House.Find<UISliderRange>("_ranges0").SetValues(2, 9);
        Lots.Clear();
        var armour = ItemList.Outfit(classId: 0, tier: 2).Single(static piece => piece.Slot == EquipmentType.ARMOR).Item;
        // Only the first piece passes all filters: the second lacks luck, the third exceeds level
        // 9 and the fourth is no armour. They are numbered from 901 in this order.
        Thing[] things =
            [new(armour) { Level = 5, Luck = 1 }, new(armour) { Level = 5 }, new(armour) { Level = 10, Luck = 1 }, new(SWORD) { Level = 5, Luck = 1 }];
        Lots.AddRange(things.Select(static (thing, id) => OfferOfTown((uint)id + 901, thing, Thing.Coins(9))));
        House.Click("_searchButton");

        byte[] asked =
        [
            // Three ranges
            2, 9, 0, 7, 0, 5,
            // Flags of options, kinds and elements
            1, 0, 1, 0, 0, 0, 1, 0, 8, 0, 0, 0, 0,
            // Items and currencies
            0, 0, 0, 0, 1, 0x0F, 0x1C,
            // Sort order, and flags of qualities
            2, 0, 0, 0, 0,
        ];
        Assert.Equal(asked, _game.LastBody(PacketCode.AUCTION_HOUSE_SEARCH));
        Assert.Equal("Listing901", Assert.Single(House.Node.All<UIAuctionHouseItem>()).Node.Name);
        Assert.False(_game.Locate<FilterPicker>().IsShown);

        _game.Restart();
        _game.Open<UIAuctionHouse>().Click("_searchButton");
        // No filter was set again after the restart, so the same bytes can only come from saved
        // settings.
        Assert.Equal(asked, _game.LastBody(PacketCode.AUCTION_HOUSE_SEARCH));

        // Closes the item filter without choosing an item.
        House.Tab(SEARCH).Click("_clearButton").Click("_itemFilter");
        Assert.True(_game.Locate<UIItemFilter>().IsShown);
        UIWindow.GetWindow<UIItemFilter>()!.Hide();
        House.Click("_searchButton");
        // Clearing widens the first range to 0 to 15 and empties the choices, but the sort order
        // stays at 2.
        Assert.Equal([0, 15, 0, 7, 0, 5, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0], _game.LastBody(PacketCode.AUCTION_HOUSE_SEARCH));
    }

    [Fact]
    public void Results_are_ignored_while_another_tab_is_open_and_the_largest_price_is_shown_in_full()
    {
        // The search has opened the results, so this goes back to the first tab. The page received
        // there must leave the two old rows in place.
        Search().Tab(SEARCH);
        SendPage();
        Assert.Equal(2, House.Tab(RESULTS).Node.All<UIAuctionHouseItem>().Count);

        SendPage();
        // The 3700 seconds left are just over one hour and are shown as 2 hours, so the time is
        // rounded up. The price is the largest value a long can hold.
        Assert.Equal(["2 hours", "9.223.372.036.854.775.807"], House.Texts.TakeLast(2));

        void SendPage() => _game.Receive(PacketCode.AUCTION_HOUSE_SEARCH_LIST_NEW, static packet => packet.AddUInt16(1).AddInt32(1).AddInt32(1)
            .AddUInt32(7).AddThing(new(SWORD)).AddThing(Thing.Currency(Purse.COINS)).AddInt64(long.MaxValue)
            .AddInt64(3700).AddUInt8(0).AddString("Senara"));
    }

    [Fact]
    public void Unknown_search_results_end_the_loading_state_and_a_refused_opening_closes_the_window()
    {
        const byte UNKNOWN_RESULT = 77, SHUT = 1;

        // The realm stays silent, so the window keeps loading until the packet below arrives. Its
        // result code is one that the client does not know.
        _game.IgnoredCodes.Add(PacketCode.AUCTION_HOUSE_SEARCH);
        Search();
        _game.Receive(PacketCode.AUCTION_HOUSE_SEARCH, static packet => packet.AddUInt8(UNKNOWN_RESULT));
        // Tabs cannot be clicked in the loading state.
        House.Tab(SEARCH);
        _game.Receive(PacketCode.AUCTION_HOUSE_OPEN_CLOSE, static packet => packet.AddUInt8(SHUT));
        Assert.Equal("The auction house is closed right now.", _game.PopUp.Text);
        Assert.False(UIWindow.IsWindowOpen(WindowId.AuctionHouse));
    }

    [Fact]
    public void A_sale_survives_a_restart_and_is_paid_by_mail()
    {
        // Changes to the form behind the confirmation must be ignored.
        BeginSale(new(SWORD), "1000").Find<TextField>("_priceInput").Text = "5";
        House.Find<Toggle>("_durations2").Value = true;
        // The fee on 1000 is 50, which leaves 950. The text and the packet both keep the values
        // from before the form was changed.
        Assert.EndsWith("After the fee of 5 % you receive 950 Coins.", _game.PopUp.Text);
        Confirm();
        // Slot, currency, price of 1000, index of the duration
        Assert.Equal([0, 0x0F, 0x1C, 0xE8, 3, 0, 0, 0, 0, 0, 0, 1], _game.LastBody(PacketCode.AUCTION_HOUSE_SELL));
        Assert.Equal("Your item is on sale for 1 day.", _game.PopUp.Text);
        Assert.Equal(0, _game.Player.Bags.Count(SWORD));
        // Changing the tab closes the message.
        House.Tab(OWN_OFFERS);
        Assert.Empty(TestGame.OpenPopUps);

        _game.Restart();
        var heard = new List<string>();
        // Listens before the time passes in which the realm buys the item, so the message cannot
        // be missed.
        using var listening = ChatManager.OnAddEventMessage.Listen((text, _) => heard.Add(text));
        _game.Open<UIAuctionHouse>().Tab(OWN_OFFERS);
        // The offer is still listed with its price after the restart, so the realm has saved it.
        Assert.Contains("1.000", House.Texts);
        // The practice realm buys fairly priced items after 45 seconds.
        _game.Step(46);
        Assert.Contains("You have nothing on sale.", House.Texts);
        Assert.Contains("One of your items has found a buyer.", heard);
        Assert.Contains(Attachments, static thing => thing is { Id: Purse.COINS, Count: 950 });
    }

    [Fact]
    public void An_overpriced_item_can_be_taken_back_or_returns_by_mail()
    {
        // Offers three items for twice their value, so the practice realm does not buy them after 45 seconds.
        _game.Command("auction offer").Step(50);
        var first = Own[0];
        // Both lots are fetched before the cancellation, after which Own would have moved up by
        // one.
        var second = Own[1];
        _game.Open<UIAuctionHouse>().Tab(OWN_OFFERS);
        House.Click($"Listing{first.Id}");
        // Even with a double click, one request may go out and the item may come back once.
        Card.DoubleClick("_cancelButton");
        Assert.Equal((1, 1), (_game.CountSent(PacketCode.AUCTION_HOUSE_CANCEL), _game.Player.Bags.Count(first.Thing.Id)));
        Assert.Equal(2, House.Node.All<UIAuctionHouseItem>().Count);

        // Ends the remaining offers at once. Unsold items come back as attachments, not straight
        // into the bag.
        _game.Command("auction ended");
        Assert.Contains(second.Thing, Attachments);
        Assert.Empty(Own);
    }

    /// <summary>
    /// For 33 Coins the fee of 1.65 becomes 1 and leaves 32. For 19 it is 0.95 and becomes 0, so
    /// the sentence about it is missing. The last price is the largest long, for which multiplying
    /// by 5 before dividing would overflow.
    /// </summary>
    [Theory]
    // Fees are rounded down, and Bright Pearls have none.
    [InlineData("33", 0, "for 33 Coins?<br>After the fee of 5 % you receive 32 Coins.")]
    [InlineData("19", 0, "for 19 Coins?")]
    [InlineData("500", 2, "for 500 Bright Pearl?")]
    [InlineData("9223372036854775807", 0, "you receive 8.762.203.435.012.037.017 Coins.")]
    public void The_confirmation_names_the_amount_after_the_fee(string price, int currency, string ending)
    {
        BeginSale(new(SWORD), price, currency);
        Assert.EndsWith(ending, _game.PopUp.Text);
    }

    [Theory]
    [InlineData("count", "The item has changed meanwhile. Nothing was put up for sale.")]
    [InlineData("item", "The item has changed meanwhile. Nothing was put up for sale.")]
    [InlineData("currencies", "Please choose the currency again.")]
    public void A_sale_is_cancelled_if_its_item_or_currency_changes_before_the_confirmation(string change, string message)
    {
        BeginSale(new(POTION, 5), "100");
        // The new list replaces the one from which the currency was chosen, so the old choice no
        // longer counts. In the other two cases the slot stays the same but its content changes,
        // in number or in kind.
        if (change == "currencies") _game.Receive(PacketCode.AUCTION_HOUSE_CURRENCY_LIST, static packet => packet.AddThing(new(BRIGHT_PEARL)).AddInt32(5));
        else _game.Player.Bags.Replace(Spot.InBag(0), change == "count" ? new(POTION, 90) : new(AXE));
        Confirm();
        Assert.Equal(message, _game.PopUp.Text);
        // The client compares the slot and the currency again on acceptance and stops there,
        // before anything is sent.
        Assert.Equal(0, _game.CountSent(PacketCode.AUCTION_HOUSE_SELL));
    }

    [Fact]
    public void An_item_cannot_be_priced_in_itself_and_a_silent_refusal_unlocks_the_slot()
    {
        const byte SILENTLY_REFUSED = 10;

        BeginSale(new(BRIGHT_PEARL, 3), "5", currency: 2);
        Assert.StartsWith("An item cannot be sold for more of itself.", _game.PopUp.Text);
        _game.Accept();

        // Without an answer from the realm the slot stays locked, until the refusal is handed in
        // below. That refusal shows no message but still has to free the slot.
        _game.IgnoredCodes.Add(PacketCode.AUCTION_HOUSE_SELL);
        House.Find<DropDown>("_currencyField").Selected = 0;
        House.Click("_sellButton");
        Confirm();
        Assert.True(StorageManager.IsBusy(StorageType.Inventory, 0));
        _game.Receive(PacketCode.AUCTION_HOUSE_SELL, static packet => packet.AddUInt8(SILENTLY_REFUSED));
        Assert.False(StorageManager.IsBusy(StorageType.Inventory, 0));

        // Selling the same item again from its card keeps the last price.
        House.RightClick("_inventorySlot").RightClick("_inventorySlots0");
        Card.Click("_sellButton");
        // The button works only with a valid price, so this shows that the price of 5 was kept.
        Assert.True(House.Find<Button>("_sellButton").Interactable);
        Assert.True(House.Find<UIItemSlot>("_inventorySlots0").IsSelected);
    }

    [Fact]
    public void Shop_items_cannot_be_resold_here_at_a_profit()
    {
        const double AFTER_FEE = 0.95;

        // Leaves out wares with a limit, since a profit on those could not be repeated at will.
        foreach (var ware in ShopShelves.Wares.Where(static ware => ware.Limit == 0))
        {
            // The price in coins less the discount: with a discount of 10, 90 hundredths remain.
            // Earning exactly the cost is still allowed.
            var cost = TownTrader.InCoins(new(ware.Currency, ware.Price)) * (100 - ware.Discount) / 100;
            Assert.InRange(ware.Things.Sum(static thing => AFTER_FEE * thing.Count * PriceOf(thing)), 0, cost);
        }

        // A box can be sold unopened, or opened for its average contents.
        static double PriceOf(Thing thing) => Math.Max(Worth.Price(thing), thing.WithCalculatedValues().Box.Select(HighestPrice).DefaultIfEmpty(0).Average());

        // Counts each entry at its highest level and number, with level 0 and one piece where none
        // is given. The average above weighs entries equally, and a thing without contents gets 0
        // there, as an empty sequence has no average.
        static double HighestPrice(BoxEntry content) =>
            Worth.Price(new(content.Id) { Level = content.Level?.Max ?? 0 }) * (content.Count?.Max ?? 1);
    }

    [Fact]
    public void A_disconnect_during_a_sale_unlocks_the_item()
    {
        // The request stays unanswered, so the slot is still locked when the connection breaks.
        _game.IgnoredCodes.Add(PacketCode.AUCTION_HOUSE_SELL);
        BeginSale(new(SWORD), "100");
        Confirm();
        _game.CutConnection();
        _game.AwaitReconnect();

        Assert.False(UIWindow.IsWindowOpen(WindowId.AuctionHouse) || StorageManager.IsBusy(StorageType.Inventory, 0));
        // The sword is still in the bag and no offer exists, so nothing was lost or doubled.
        Assert.Equal((1, 0), (_game.Player.Bags.Count(SWORD), Own.Count));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_item_of_another_account_is_transferred_and_paid_once(bool disconnects)
    {
        var seller = _game.Realm.Accounts.AddCharacter(_game.Realm.Accounts.Add("seller", "secret"), "Nemo", _game.Player.Character.ClassData);
        // The letter about the sale has to follow the language of the seller's account, not that
        // of the buyer.
        _game.Realm.Accounts.Find("seller")!.Language = "Portuguese";
        _game.Player.Purse.Give(2000, Purse.TALVERIANS);
        _game.Open<UIAuctionHouse>();
        Lots.Clear();
        Lots.Add(new(903, new(AXE) { Level = 7 }, new(Purse.TALVERIANS, 700), seller.Name, seller.Id, NEVER));
        House.Click("_searchButton");
        House.Click("Listing903");
        Card.Click("_buyButton");

        // The buyer disconnects as soon as the price is paid.
        var buyer = _game.Player;
        // Closes the connection in the middle of the purchase, after the payment but before the
        // client has its answer. The item, the payment to the seller and the removal of the lot
        // must still all happen.
        if (disconnects) _game.Realm.Hooks.DeedDone.Add(done => { if (done.Deed.Kind == Deed.SPEND) buyer.Close(); });
        _game.Step(0.3);
        // Accepting twice in a row must send one packet and pay once: 2000 less 700 leaves 1300.
        _game.Locate(_game.PopUp).DoubleClick("_accept");
        _game.Step(0.5);
        if (disconnects) _game.AwaitReconnect();

        Assert.Equal((1, 1300), (_game.CountSent(PacketCode.AUCTION_HOUSE_BUY), _game.Player.Purse[Purse.TALVERIANS]));
        Assert.Equal(7, Assert.Single(InventoryManager.Instance.GetItems(), static held => held.Value.Id == AXE).Value.Level);

        // The seller is not playing, so the mail is read from the saved mailbox, and only after a
        // restart, to show that it was stored.
        _game.Restart();
        var mail = Assert.Single(_game.Realm.Accounts.FindCharacter(seller.Id)!.GetSaved<MailAnswers.Mailbox>().Mails);
        // The price of 700 minus the fee of 5 %
        Assert.Equal(665, Assert.Single(mail.Attachments.Values).Count);
        Assert.Equal("Seu item foi vendido", mail.Letter.Subject);
        Assert.Empty(Lots);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Card_and_confirmation_close_with_the_window(bool disconnects)
    {
        Search().Click("Listing901");
        Card.Click("_buyButton");
        // The window can go in two ways, by a lost connection or by being closed, and both have to
        // take the card and the confirmation along.
        if (disconnects) _game.CutConnection();
        else UIWindow.GetWindow<UIAuctionHouse>()!.Hide();
        _game.Step(0.5);
        Assert.False(UIWindow.IsWindowOpen(WindowId.AuctionHouseItemInfo) || UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void Currencies_and_notifications_are_received_before_the_window_first_opens()
    {
        const byte OUTBID = 3;

        var heard = new List<string>();
        using var listening = ChatManager.OnAddEventMessage.Listen((text, _) => heard.Add(text));
        // No window exists yet to take this list, so the client has to keep it until one opens.
        _game.Receive(PacketCode.AUCTION_HOUSE_CURRENCY_LIST, static packet => packet.AddThing(new(BRIGHT_PEARL)).AddInt32(5));
        _game.Receive(PacketCode.AUCTION_HOUSE_NOTIFICATION, static packet => packet.AddUInt8(OUTBID));
        Assert.Equal(["Somebody has outbid you."], heard);

        // The realm does not answer the opening, so the single choice in the filter has to come
        // from the list received above.
        _game.IgnoredCodes.Add(PacketCode.AUCTION_HOUSE_OPEN_CLOSE);
        Assert.Equal(BRIGHT_PEARL, Assert.Single(_game.Open<UIAuctionHouse>().Find<FilterTile>("_currencyFilter").Choices).Id);
    }
}
