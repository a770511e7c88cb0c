/*
 * Covers the in-game shop from its tiles to the checkout: buying, the cart, bought items that wait
 * to be taken, filters, banners and top-ups. Most tests open the shop through OpenShop, click with
 * helpers that wait for the answer, and compare the windows with the purse and with the saved
 * Customer, so that display and server state are checked together. Prices, packages and limits
 * come from the real shelves, unless a test sends its own page with AddPackage. Ignored packet
 * codes, a silent server and cut connections stand for answers that come late or not at all.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Hud;
using Talveria.Client.Quests;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class ShopTests : IDisposable
{
    /// <summary>Ids of packages.</summary>
    const uint CHEST = 1, WINGS = 2, PEARLS = 5, ELIXIRS = 7, RATIONS = 8;

    /// <summary>Ids of items.</summary>
    const ushort GULL_WINGS = 6144, ELIXIR = 7185, PEARL = 7181, TOVRA = 6740;

    /// <summary>
    /// These have to equal the prices on the shelves, because the tests subtract them from the
    /// purse.
    /// </summary>
    const int WINGS_PRICE = 1500, ELIXIRS_PRICE = 120;

    /// <summary>Ids of sections.</summary>
    const byte FEATURED = 1, FAVOURITES = 250;

    /// <summary>Payment methods of a top-up.</summary>
    const byte BY_QUERY = 0, BY_TOKEN = 2, BY_PUBLISHER = 3;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Reads the purse itself and not the label in the shop, which the tests check separately.
    /// </summary>
    long Talverians => _game.Player.Purse[Purse.TALVERIANS];
    Customer Customer => _game.Player.Character.GetSaved<Customer>();
    Locator Shop => _game.Locate<UIInGameShop>();
    Locator Cart => _game.Locate<UIShopCart>();
    Locator Bought => _game.Locate<UIShopInventory>();

    /// <summary>
    /// Takes the ids from the models in the order of the tiles, so a comparison with a list checks
    /// the order too.
    /// </summary>
    IEnumerable<uint> Tiles => Shop.Find<Rows<InGameShopPackageData>>("_packages").Models.Select(static package => package.Id);

    /// <summary>
    /// The money is given before the shop opens. With 0 the purse stays as it is, which tests use
    /// to open the shop again.
    /// </summary>
    void OpenShop(int talverians = 0)
    {
        if (talverians > 0) _game.Command($"talverians {talverians}");
        _game.Click("UpperButtonsDock/Shop");
        _game.Step(0.5);
    }

    /// <summary>
    /// Waits half a second after the click, so that the answer has arrived before the next step.
    /// Tests that need the moment before the answer call the locator's own Click. Returns the same
    /// locator, for chaining.
    /// </summary>
    Locator Click(Locator sight, string path)
    {
        sight.Click(path);
        _game.Step(0.5);
        return sight;
    }

    /// <summary>
    /// Returns whichever window has the focus after the click, so the caller need not know which
    /// kind of window the package opens in. It fails its purpose if something else takes the focus.
    /// </summary>
    Locator Pick(uint id)
    {
        Click(Shop, $"_packages/{id}");
        return _game.Locate(UIWindow.FocusedWindow);
    }

    /// <summary>
    /// The wait lets a result message appear. Many tests therefore call this twice: once to
    /// confirm, and once to close the message.
    /// </summary>
    void Accept()
    {
        _game.Accept();
        _game.Step(0.5);
    }

    /// <summary>
    /// The shop must be open. Without ids this just opens the cart with what is already in it.
    /// </summary>
    void FillCart(params uint[] ids)
    {
        foreach (var id in ids) Click(Pick(id), "_cartButton");
        Click(Shop, "UiShopCartButton");
    }

    /// <summary>
    /// The flags announce which optional fields follow, and the callback writes them between the
    /// two strings. Flags and callback must agree in number and order, since the reader has nothing
    /// else to go by.
    /// </summary>
    static void AddPackage(OutPacket packet, uint id, int price, ushort flags = 0, Action? optional = null)
    {
        packet.AddUInt32(id).AddThing(Thing.Currency(Purse.TALVERIANS)).AddInt32(price).AddThing(new(PEARL)).AddUInt16(flags).AddString("");
        optional?.Invoke();
        packet.AddString("").AddUInt8(0);
    }

    /// <summary>Sends the first and only page of a section.</summary>
    void ReceivePage(int count, Action<OutPacket> packages) => _game.Receive(PacketCode.IN_GAME_SHOP_LIST,
        packet => packages(packet.AddUInt8(0).AddUInt8(0).AddUInt16((ushort)count).AddInt32(1).AddInt32(1)));

    [Fact]
    public void No_package_costs_more_than_its_items_bought_separately()
    {
        // Unit prices of items that the shop sells alone. Only packages have names.
        var singles = ShopShelves.Wares.Where(static ware => ware.Name.IsEmpty)
            .ToLookup(static ware => (ware.Currency, ware.Things[0].Id), static ware => (double)ware.Price / ware.Things[0].Count);
        // Single items for Talverians are the measure and are not checked themselves. An item that
        // is not sold alone counts as infinitely dear, so a package with it passes. If an item is
        // sold alone in several sizes, the lowest price per piece counts.
        Assert.All(ShopShelves.Wares.Where(static ware => ware.Things.Length > 1 || ware.Currency == Purse.COINS),
            ware => Assert.InRange(ware.Price, 0, ware.Things.Sum(thing => thing.Count * PriceOf(thing, ware.Currency))));

        // Merchants sell everything that the shop sells for coins.
        double PriceOf(Thing thing, ushort currency) =>
            currency == Purse.COINS ? Worth.Price(thing) : singles[(currency, thing.Id)].DefaultIfEmpty(double.PositiveInfinity).Min();
    }

    [Fact]
    public void A_package_is_bought_once_and_can_be_taken_after_a_restart()
    {
        OpenShop(2000);
        // Marks the wings as a favourite, which must still be known after the restart.
        Click(Shop, $"_packages/{WINGS}/IconToggle");
        // A hasty double click must lead to one question and, later, to one purchase.
        Pick(WINGS).DoubleClick("_purchaseButton");
        _game.Step(0.5);
        Assert.Single(TestGame.OpenPopUps);
        Assert.Contains("1.500 Talverians", _game.PopUp.Text);
        Accept();
        Assert.Equal((1, 2000 - WINGS_PRICE), (_game.CountSent(PacketCode.IN_GAME_SHOP_BUY), Talverians));
        Assert.Equal("500", Shop.Text("_purse"));
        Assert.Contains("the chest at the top", _game.PopUp.Text);
        Click(Shop, "UIShopInventoryButton");
        // Opening the bought items also closes the message that pointed to them.
        Assert.Empty(TestGame.OpenPopUps);

        _game.Restart();
        OpenShop();
        Click(Shop, $"_sections/{FAVOURITES}");
        Assert.Equal([WINGS], Tiles);
        Click(Shop, "UIShopInventoryButton");
        Click(Bought, "take");
        Accept();
        // Taking the item must not cost anything again.
        Assert.Equal(2000 - WINGS_PRICE, Talverians);
        Assert.Equal(1, _game.Player.Bags.Count(GULL_WINGS));
        Assert.Empty(Customer.Waiting);
    }

    [Fact]
    public void A_message_says_where_to_find_a_bought_tovra()
    {
        // Puts the item among the bought ones directly, so that no purchase is needed.
        Customer.Waiting.Add(new(1, new(TOVRA)));
        OpenShop();
        Click(Shop, "UIShopInventoryButton");
        Click(Bought, "take");
        Accept();
        Assert.Contains("N shows it.", _game.LastPopUpText);
    }

    [Fact]
    public void Taking_a_bought_item_fills_the_page_from_the_next_one()
    {
        // One more than the six entries of a page, so that the seventh starts on page 2.
        for (uint id = 1; id <= 7; id++) Customer.Waiting.Add(new(id, new(TOVRA)));
        OpenShop();
        Click(Shop, "UIShopInventoryButton");
        Click(Bought, "_entries/1/take");
        Accept();
        Assert.Equal((6, 1), (Bought.Find<Rows<InventoryShopItem>>("_entries").Count, Bought.Find<Pager>("_pager").Pages));
    }

    [Fact]
    public void A_confirmation_buys_the_package_that_it_named_or_nothing()
    {
        OpenShop(5000);
        Click(Pick(WINGS), "_purchaseButton");
        // Replaces the tiles while the question about the wings is open. The purchase must still
        // be for the wings.
        ReceivePage(1, static packet => AddPackage(packet, ELIXIRS, 120));
        Accept();
        Assert.Equal(WINGS, _game.LastSent(PacketCode.IN_GAME_SHOP_BUY).GetUInt32());
        // Closes the message about the purchase.
        Accept();

        Click(Pick(ELIXIRS), "_purchaseButton");
        // This time the package window itself changes, from the elixirs to the chest. The question
        // no longer fits what is shown, so it must close without buying.
        _game.Receive(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, static packet => AddPackage(packet.AddUInt8(0), CHEST, 5));
        _game.Step();
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal(1, _game.CountSent(PacketCode.IN_GAME_SHOP_BUY));
    }

    [Fact]
    public void A_raised_price_must_be_shown_before_the_purchase_and_limits_are_enforced()
    {
        OpenShop(5000);
        // Changes the prices on the server while the open shop still shows the old ones.
        _game.Command("sale");
        Click(Pick(CHEST), "_purchaseButton");
        Accept();
        Assert.Contains("has changed", _game.PopUp.Text);
        // The server compares the price that the player saw, and takes nothing if it differs.
        Assert.Equal(5000, Talverians);
        Accept();
        // After the message, the tile must show the new price, so that the next attempt is an
        // informed one.
        Assert.Contains("1.200", Shop.Text($"_packages/{CHEST}"));

        Click(Pick(RATIONS), "_purchaseButton");
        Accept();
        // The first call confirms the purchase and this one closes the message.
        Accept();
        Assert.False(Shop.Find<Element>($"_packages/{RATIONS}").Interactable);
        // The tile is disabled, so the packet goes out without it, to test the limit on the server
        // as well.
        OutPacket.Create(PacketCode.IN_GAME_SHOP_BUY).AddUInt32(RATIONS).Send();
        _game.Step(0.5);
        // The rations are three items, and can be bought only once.
        Assert.Equal(3, Customer.Waiting.Count);

        // Leaving the section and returning shows whether the limit is still known when the tiles
        // are built again.
        Click(Shop, $"_sections/{FAVOURITES}");
        Click(Shop, $"_sections/{FEATURED}");
        Assert.False(Shop.Find<Element>($"_packages/{RATIONS}").Interactable);
    }

    [Fact]
    public void The_end_of_a_discount_updates_the_tile_and_the_window_and_closes_the_confirmation()
    {
        const ushort FLAGS =
            InGameShopClientFlag.AMOUNT | InGameShopClientFlag.DISCOUNT | InGameShopClientFlag.LIMITED | InGameShopClientFlag.EXCHANGE;

        OpenShop();
        ReceivePage(3, static packet =>
        {
            AddPackage(packet, 2, 1);
            AddPackage(packet, 1, 999, InGameShopClientFlag.DISCOUNT, () => packet.AddUInt8(15).AddInt32(4));
            // Replaces the first package. Two of five are bought, and it costs half for three seconds.
            AddPackage(packet, 2, int.MaxValue, FLAGS, () => packet.AddInt32(5).AddInt32(2).AddUInt8(50).AddInt32(3).AddInt32(600).AddInt32(77));
        });
        // The repeated package keeps the place of its first entry, so there are two tiles and not
        // three.
        Assert.Equal([2, 1], Tiles);
        // 15 % off 999 is 849.15, which is rounded up to 850.
        Assert.Matches(@"Bright Pearl.* 999 850 15% OFF", Shop.Text("_packages/1"));
        // Two of five are bought, so three are left. Half of 2,147,483,647 is rounded up to
        // 1,073,741,824, without an overflow on the way.
        Assert.Matches(@"3 / 5 left.* 1\.073\.741\.824", Shop.Text("_packages/2"));
        // Opens the question at the reduced price, so that the end of the discount has something
        // to close.
        var window = Click(Pick(1), "_purchaseButton");
        Assert.Equal("850", window.Text("_price"));

        // Long enough for both discounts, which last four and three seconds.
        _game.Step(4);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal("999", window.Text("_price"));
        Assert.DoesNotContain("850", Shop.Text("_packages/1"));
        // By the rules of the game, a package on sale for a limited time counts as expired when its discount ends.
        Assert.Contains("Expired", Shop.Text("_packages/2"));
    }

    [Fact]
    public void An_expired_discount_is_not_shown_and_a_closed_shop_requests_no_pages()
    {
        OpenShop();
        // A discount with no seconds left must not appear even for a moment.
        ReceivePage(1, static packet => AddPackage(packet, 1, 999, InGameShopClientFlag.DISCOUNT, () => packet.AddUInt8(15).AddInt32(0)));
        Assert.DoesNotContain("850", Shop.Text("_packages/1"));

        _game.PressKey(Key.Escape);
        // Forgets the requests made while the shop was open, so that the count below covers just
        // the closed one.
        _game.Sent.Clear();
        // Selects section 7, without removing it or moving it to the front.
        _game.Receive(PacketCode.IN_GAME_SHOP_SECTION_UPDATE,
            static packet => packet.AddBool(false).AddBool(true).AddBool(false).AddUInt8(7).AddString("Feast").AddString(""));
        Assert.Equal(0, _game.CountSent(PacketCode.IN_GAME_SHOP_LIST));
    }

    [Fact]
    public void A_disconnect_during_a_purchase_does_not_lose_the_package()
    {
        OpenShop(2000);
        Click(Pick(WINGS), "_purchaseButton");
        // The purchase arrives, but its answer does not reach the client, as if the connection had
        // broken in between.
        _game.Player.Server.IsSilent = true;
        Accept();
        // Must come before the reconnect, which needs the server's answers.
        _game.Player.Server.IsSilent = false;
        _game.CutConnection();
        _game.AwaitReconnect();
        OpenShop();
        // The money is gone, so the package has to be waiting among the bought items.
        Assert.Equal((2000 - WINGS_PRICE, 1), (Talverians, Shop.Find<Button>("UIShopInventoryButton").Count));
    }

    [Fact]
    public void A_disconnect_closes_the_confirmation_and_keeps_the_cart()
    {
        OpenShop(2000);
        FillCart(ELIXIRS);
        // Closes the cart, so that the question about the wings comes from the package window.
        _game.PressKey(Key.Escape);
        Click(Pick(WINGS), "_purchaseButton");
        _game.CutConnection();
        _game.AwaitReconnect();
        Assert.False(UIPopUpManager.IsActiveInstance());
        OpenShop();
        // Without ids this shows the cart as the server kept it, with the elixirs alone.
        FillCart();
        Cart.DoubleClick("_purchaseButton");
        Accept();
        // Neither the wings nor a second set of elixirs may have been paid for, despite the cut
        // and the double click.
        Assert.Equal((2000 - ELIXIRS_PRICE, 1), (Talverians, Customer.Waiting.Count));
    }

    [Fact]
    public void Only_the_last_selected_top_up_asks_for_confirmation()
    {
        // The second round starts while the question about the first top-up is still open.
        foreach (var id in new[] { 1, 2 })
        {
            Channels.PurchaseClick.Invoke(0);
            Click(_game.Step(0.5).Locate<UIPayment>(), $"_packages/{id}");
        }
        Accept();
        // One address was opened, and it is the one of top-up 2.
        Assert.Contains("/2?jwt=", _game.OpenedUrls.Single());
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void Another_top_up_can_be_selected_after_a_request_has_timed_out()
    {
        // Leaves the request unanswered, so that the window waits until the timeout.
        _game.IgnoredCodes.Add(PacketCode.PAYMENT_CREATE_TRANSACTION);
        Channels.PurchaseClick.Invoke(0);
        var topUps = Click(_game.Step(0.5).Locate<UIPayment>(), "_packages/1");
        _game.Step(Request.TIMEOUT + 1);
        Click(topUps, "_packages/2");
        // The second request shows that the window has stopped waiting for the first.
        Assert.Equal(2, _game.CountSent(PacketCode.PAYMENT_CREATE_TRANSACTION));
    }

    [Fact]
    public void Buying_a_cart_updates_the_remaining_amounts_and_offers_a_top_up_without_enough_money()
    {
        const uint TALISMAN = 4;

        // Enough for one talisman, but not for a second one.
        OpenShop(300);
        FillCart(TALISMAN);
        Click(Cart, "_purchaseButton");
        Accept();
        Accept();
        Assert.Contains("2 / 3 left", Shop.Text($"_packages/{TALISMAN}"));

        FillCart(TALISMAN);
        Click(Cart, "_purchaseButton");
        // Instead of asking for confirmation, the cart offers a top-up.
        Assert.Contains("top up", _game.PopUp.Text);
        _game.Cancel();
        Assert.Equal(Theme.Bad, TotalColor());
        // The colour of the total must follow the purse while the cart stays open.
        _game.Command("talverians 5000").Step(0.5);
        Assert.Equal(Theme.Bone, TotalColor());

        // Looks for the label at each call, in case the total was built anew. There must be
        // exactly one.
        Color TotalColor() => Cart.Find<Element>("_total").Node.All<Label>().Single().Color;
    }

    [Fact]
    public void The_cart_is_paid_once_and_only_at_prices_that_were_shown()
    {
        OpenShop(5000);
        FillCart(PEARLS, ELIXIRS, WINGS);
        Click(Cart, $"{WINGS}/remove");
        Click(Cart, $"{PEARLS}/_more");
        // Two pouches of pearls for 420 each, and the elixirs for 120
        Assert.Equal("960", Cart.Text("_total"));

        // Without the discount each pouch costs 600.
        _game.Command("sale");
        // The cart was filled at the old prices, so this first attempt has to fail and report the
        // new ones.
        Click(Cart, "_purchaseButton");
        Accept();
        // Two pouches for 600 and the elixirs for 120 make 1,320. Nothing has been paid so far.
        Assert.Equal((5000, "1.320"), (Talverians, Cart.Text("_total")));
        _game.Cancel();
        Click(Cart, $"{ELIXIRS}/remove");
        Assert.False(UIPopUpManager.IsActiveInstance());

        // Accepts the last reported changes. Those were for a cart with the elixirs, so the server must report again.
        OutPacket.Create(PacketCode.IN_GAME_SHOP_CART_PURCHASE).AddBool(true).Send();
        _game.Step(0.5);
        Assert.Equal(5000, Talverians);
        // Accepts the second report, which is for the cart as it is now: 5000 less two times 600
        // leaves 3800.
        Accept();
        // Two pouches of three items each
        Assert.Equal((3800, 6), (Talverians, Customer.Waiting.Count));
        Assert.False(Cart.IsShown);

        FillCart(ELIXIRS);
        // Without an answer the purchase stays under way, which is the state to test.
        _game.IgnoredCodes.Add(PacketCode.IN_GAME_SHOP_CART_PURCHASE);
        _game.Sent.Clear();
        Click(Cart, "_purchaseButton");
        Accept();
        // The driver refuses to click a button that cannot be used, so the exception proves that
        // it is locked.
        Assert.Throws<GameDriverException>(() => Cart.Click("_purchaseButton"));
        Assert.Equal(1, _game.CountSent(PacketCode.IN_GAME_SHOP_CART_PURCHASE));
    }

    [Fact]
    public void The_total_follows_a_typed_quantity_and_is_the_price_paid()
    {
        OpenShop(5000);
        FillCart(ELIXIRS);
        // With one piece in the cart, the total is the unit price. Three pieces at 120 must then
        // show 360.
        var unit = long.Parse(Cart.Text("_total"));
        Cart.Type($"{ELIXIRS}/_field", "3");
        // The total changes at once, but the purchase stays locked until the server knows the new
        // quantity.
        Assert.Equal(($"{3 * unit}", false), (Cart.Text("_total"), Cart.Find<Button>("_purchaseButton").IsUsable));
        // Gives the typed quantity time to reach the server and be answered.
        _game.Step(1);
        Click(Cart, "_purchaseButton");
        Assert.Contains($"<b>{3 * unit} ", _game.PopUp.Text);
        Accept();
        Assert.Equal(5000 - 3 * unit, Talverians);
    }

    [Fact]
    public void A_typed_quantity_is_reset_if_the_server_does_not_answer()
    {
        OpenShop(5000);
        FillCart(ELIXIRS);
        var sum = Cart.Text("_total");
        // The typed quantity is sent but not confirmed, so the cart must not keep it.
        _game.IgnoredCodes.Add(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE);
        Cart.Type($"{ELIXIRS}/_field", "3");
        _game.Step(Request.TIMEOUT + 2);
        Assert.Equal(sum, Cart.Text("_total"));
        // Field, total and button must all return to the last state that the server confirmed,
        // here one piece.
        Assert.Equal("1", Cart.Find<TextField>($"{ELIXIRS}/_field").Text);
        Assert.True(Cart.Find<Button>("_purchaseButton").IsUsable);
    }

    [Fact]
    public void Adding_a_package_closes_an_open_cart_which_would_lack_the_new_line()
    {
        OpenShop(5000);
        FillCart(ELIXIRS);
        // The server may offer to buy a package that is viewed from the cart.
        _game.Receive(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, static packet =>
        {
            AddPackage(packet.AddBool(false), RATIONS, 1);
            packet.AddBool(true).AddBool(true);
        });
        // The package window alone leaves the cart open. It is the new line that makes its
        // contents out of date.
        Assert.True(Cart.IsShown);
        Click(_game.Locate<UIInGameShopPackageSingle>(), "_cartButton");
        Assert.False(Cart.IsShown);
        FillCart();
        // Opened again, the cart has both the elixirs and the rations.
        Assert.Equal(2, Cart.Find<Rows<CartShopItem>>("_lines").Count);
    }

    [Fact]
    public void Totals_of_the_largest_prices_do_not_overflow()
    {
        OpenShop();
        FillCart(WINGS);
        // Ten pieces, whose price has risen by 1 to the largest possible
        _game.Receive(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, static packet =>
            packet.AddUInt8(0).AddUInt32(WINGS).AddBool(false).AddUInt8(2).AddInt32(10).AddInt64(long.MaxValue - 1).AddInt64(long.MaxValue).AddInt32(10));
        _game.Receive(PacketCode.IN_GAME_SHOP_CART_COUNT_UPDATE, static packet =>
            packet.AddInt32(1).AddInt64(long.MaxValue).AddThing(Thing.Currency(Purse.TALVERIANS)).AddBool(true).AddBool(true));
        // Ten times 9,223,372,036,854,775,807 does not fit into a long, so the line total must be
        // computed in a wider type.
        Assert.Equal("92.233.720.368.547.758.070", Cart.Text($"{WINGS}/total"));
        Assert.Equal("92.233.720.368.547.758.060 before", Cart.Text("oldTotal"));
        Assert.Equal("9.223.372.036.854.775.807", Cart.Text("_total"));
        // The long totals leave room for the buttons.
        Click(Cart, "remove");
    }

    [Fact]
    public void Ticked_items_stay_ticked_on_other_pages_and_a_full_bag_loses_nothing()
    {
        // Twice six items make two pages, with entry 7 as the first on page 2.
        _game.Command("shopping").Command("shopping");
        OpenShop();
        Click(Shop, "UIShopInventoryButton");
        Bought.Click("_entries/1/tick");
        Click(Bought, "_next").Click("_entries/7/tick");
        Click(Bought, "_previous");
        // Checked after leaving the page and returning, since the rows are used for other entries
        // in between.
        Assert.True(Bought.Find<CheckBox>("_entries/1/tick").Value);
        Click(Bought, "_takeButton");
        Accept();
        Accept();
        // Each of the two commands has added six items, and two are taken.
        Assert.Equal((10, 0), (Customer.Waiting.Count, Bought.Find<Button>("_takeButton").Count));

        // Fills the bag until Give reports that nothing more fits.
        while (_game.Player.Bags.Give(new Thing(0))) { }
        Click(Bought, "_entries/5/take");
        // A warning is enough here, because space can still be made before the player accepts.
        Assert.Equal("Your bag is full.", _game.ConfirmationWarning);
        _game.Cancel();
        Click(Bought, "_takeAllButton");
        _game.Locate(_game.PopUp).Click("_checkbox");
        Accept();
        // With a full bag, both pairs of wings must still be waiting after the attempt to take
        // everything.
        Assert.Equal(2, Customer.Waiting.Count(static entry => entry.Thing.Id == GULL_WINGS));
    }

    [Fact]
    public void The_search_field_and_other_windows_can_filter_the_shop_by_item()
    {
        OpenShop();
        Shop.Type("_searchField", "G");
        // Typing and deleting a letter leaves the field empty, and that must not count as a search
        // without results.
        _game.PressKey(Key.Backspace);
        Assert.DoesNotContain("The shop has nothing by this name.", Shop.Texts);
        Shop.Type("_searchField", "GULL");
        Click(Shop, "_searchButton");
        Assert.Equal([WINGS], Tiles);
        // Case does not matter, and the field is completed to the full name of the item that was
        // found.
        Assert.Equal("Gull Wings", Shop.Text("_searchField"));

        // The filter names items and not packages, so every package that contains the elixir is
        // expected.
        Channels.InGameShopOpenFilter.Invoke(new(true, [ELIXIR]));
        _game.Step(0.5);
        // The last three are packages of the lamp feast that contain elixirs.
        Assert.Equal([CHEST, ELIXIRS, 40, 41, 42], Tiles);
    }

    /// <summary>
    /// The number of steps sets how far the first filter has come, from not sent at all to several
    /// answers received.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_second_filter_replaces_the_first_at_any_stage_of_its_requests(int roundTrips)
    {
        Channels.InGameShopOpenFilter.Invoke(new(true, [ELIXIR]));
        for (var i = 0; i < roundTrips; i++) _game.Step();
        Channels.InGameShopOpenFilter.Invoke(new(true, [GULL_WINGS]));
        _game.Step(1);
        // Late answers to the first filter must not bring back its packages.
        Assert.Equal([WINGS], Tiles);
    }

    [Fact]
    public void The_hunt_managers_shop_button_finds_a_package()
    {
        _game.Command("manager 0").Open<UIAutoAttack>().Tab(1).DoubleClick("_managerObtainInGameShop");
        _game.Step(1);
        // Packages found by a filter appear in a section of their own, which has to be selected.
        Assert.Equal("Found", Shop.Find<Rows<UIInGameShopSection.Data>>("_sections").Selected?.Name);
        Assert.NotEmpty(Tiles);
    }

    [Fact]
    public void A_deep_link_opens_the_shop_with_its_coupon_only_at_the_next_entry()
    {
        DeepLinks.LinkActivated.Invoke("talveria://shop/FAIRWIND");
        _game.Step(0.5);
        // The link arrives in the middle of a game, so the test enters the game again, which is
        // when the shop should open.
        _game.CutConnection();
        _game.AwaitReconnect();
        _game.Step(0.5);
        Assert.NotEmpty(Tiles);
        // Struck-out prices in the top-up window show that the coupon has been applied.
        Assert.Contains(_game.Locate<UIPayment>().Node.All<FormerPrice>(), static price => price.IsOn);

        _game.CutConnection();
        _game.AwaitReconnect();
        // The link was used up by the first entry, so the second one opens nothing.
        Assert.False(UIWindow.IsWindowOpen(WindowId.InGameShop));
    }

    [Fact]
    public void A_quest_can_mark_the_shop_button_a_section_and_a_package()
    {
        // Marks that exist but are switched off do not count.
        static int CountMarks(Locator sight) => sight.Node.All<UIQuestMark>().Count(static mark => mark.IsOn);
        void Mark(QuestMarkType type, uint id, bool isOn) =>
            _game.Receive(PacketCode.QUEST_UI_MARK, packet => packet.AddUInt32((uint)type).AddUInt32(id).AddBool(isOn));

        // The three marks arrive before the shop is open, so they have to be remembered until its
        // tiles exist.
        Mark(QuestMarkType.InGameShop, 0, true);
        Mark(QuestMarkType.InGameShopSection, 4, true);
        Mark(QuestMarkType.InGameShopPackage, ELIXIRS, true);
        OpenShop();
        // The two marks in the shop are one on the section and one on the package. The next line
        // checks their places.
        Assert.Equal((1, 2), (CountMarks(_game.Locate("UpperButtonsDock/Shop")), CountMarks(Shop)));
        Assert.Equal((1, 1), (CountMarks(_game.Locate("UIInGameShop/_sections/4")), CountMarks(_game.Locate($"UIInGameShop/_packages/{ELIXIRS}"))));
        Mark(QuestMarkType.InGameShopPackage, ELIXIRS, false);
        Assert.Equal(1, CountMarks(Shop));
    }

    [Fact]
    public void A_banner_that_failed_to_load_is_retried_at_its_next_turn_and_then_cached()
    {
        // Makes the first download fail, which is the one for the banner when the shop opens.
        _game.Realm.Web.RequestsToFail = 1;
        OpenShop();
        var banner = Shop.Find<Picture>("_bannerImage");
        Assert.Null(banner.Sprite);
        _game.MissingAssets.Clear();
        // The only banner has id 4. Its time is NaN, and the turn before it names a banner that does not exist.
        _game.Receive(PacketCode.IN_GAME_SHOP_BANNER, packet => packet.AddBool(true)
            .AddUInt8(1).AddUInt8(4).AddString(_game.Realm.Web.PictureUrl("ShopFeast"))
            .AddUInt8(2).AddUInt8(9).AddFloat(100).AddUInt8(4).AddFloat(float.NaN));
        _game.Step(4);
        Assert.NotNull(banner.Sprite);
        // One request failed and one succeeded. Later turns of the same banner must reuse the
        // loaded picture.
        Assert.Equal(2, _game.Realm.Web.Requests.Count(static path => path.Contains("Shop")));
    }

    [Fact]
    public void A_top_up_for_a_purchase_without_enough_money_is_credited_once()
    {
        OpenShop();
        Click(Pick(WINGS), "_purchaseButton");
        Accept();
        // The first call confirms the purchase and this one accepts the offer to top up, which
        // opens the payment window.
        Accept();
        var topUps = _game.Locate<UIPayment>();
        Click(topUps, "_packages/3");
        Accept();
        Assert.Contains("No money is involved", _game.Realm.Checkout.Visit(new Uri(_game.OpenedUrls.Single()).PathAndQuery));
        // Looking at the checkout page must not credit anything yet.
        Assert.Equal(0, Talverians);
        Assert.True(_game.CheckOut());
        // The same checkout a second time is refused, so the amount below is credited once.
        Assert.False(_game.CheckOut());
        // The top-up of 2000, and its bonus of 20 %
        Assert.Equal((2400, "2.400"), (Talverians, Shop.Text("_purse")));
    }

    [Fact]
    public void The_checkout_has_the_language_of_the_buyer_and_not_of_the_game_that_runs_the_realm()
    {
        // Changes the language of the player alone. The page must follow it, even though the realm
        // runs inside a game with another language.
        Sender.SendLanguage("Portuguese");
        Channels.PurchaseClick.Invoke(0);
        _game.Step(0.5);
        Click(_game.Locate<UIPayment>(), "_packages/1");
        Accept();
        Assert.Contains("Pegar de graça", _game.Realm.Checkout.Visit(new Uri(_game.OpenedUrls.Single()).PathAndQuery));
        Assert.True(_game.CheckOut());
        Assert.Equal(600, Talverians);
    }

    [Fact]
    public void The_checkout_URL_contains_the_escaped_coupon_and_is_not_logged()
    {
        _game.IgnoredCodes.Add(PacketCode.PAYMENT_CREATE_TRANSACTION);
        // The slash and the question mark would split the address if they were not escaped.
        Channels.CouponUse.Invoke("a/b?c");
        _game.Step(0.5);
        Click(_game.Locate<UIPayment>(), "_packages/2");
        // Answers in place of the server. The 9 has to return as the last parameter of the
        // address.
        _game.Receive(PacketCode.PAYMENT_CREATE_TRANSACTION, static packet => packet.AddUInt8(BY_QUERY).AddString("t1").AddUInt32(9));
        Accept();
        Assert.Matches($@"/2/a%2Fb%3Fc\?account_id={LoginData.AccountID}&uuid=\w+&device_model=\w+&device_name=[^&]+&isMobile=1&promotion_id=9$",
            _game.OpenedUrls.Single());

        using var log = new TestLog();
        // The exception repeats the whole address, so logging its message would reveal the token.
        AppHelper.Browser = static url => throw new InvalidOperationException($"cannot start {url}");
        Click(_game.Locate<UIPayment>(), "_packages/1");
        _game.Receive(PacketCode.PAYMENT_CREATE_TRANSACTION, static packet => packet.AddUInt8(BY_TOKEN).AddUInt32(1).AddString("s3cret"));
        Accept();
        Assert.StartsWith("No page has opened", _game.PopUp.Text);
        Assert.Contains("No browser", $"{log}");
        // The log must mention the failure, but without the token from the packet.
        Assert.DoesNotContain("s3cret", $"{log}");
    }

    [Fact]
    public void Other_payments_at_the_publisher_are_ignored_and_a_failed_one_ends_the_loading_state()
    {
        Channels.PurchaseClick.Invoke(0);
        // A payment for something else, such as a subscription
        Channels.ExternalPayment.Invoke(true);
        _game.Step(0.5).Locate<UIPayment>();
        // Fails at once, because no publisher's SDK is installed.
        _game.Receive(PacketCode.PAYMENT_CREATE_TRANSACTION, static packet => packet.AddUInt8(BY_PUBLISHER));
        // The click is possible only if the failed payment has ended the loading state. Its
        // request is the one counted below.
        Click(_game.Locate<UIPayment>(), "_packages/1");
        Assert.Equal((0, 1), (_game.CountSent(PacketCode.PAYMENT_SUCCESS), _game.CountSent(PacketCode.PAYMENT_CREATE_TRANSACTION)));
    }

    [Fact]
    public async Task The_checkout_is_served_over_HTTP_and_its_link_works_once()
    {
        // A realm of its own, started with its web server, since this test needs real HTTP
        // requests.
        using var realm = new PracticeRealm();
        var credited = 0;
        // Returns null for a wrong id or token. The credit function reports success at each call,
        // so the limit to one credit has to come from the checkout itself.
        realm.Checkout.AddProduct("lamps", (id, token) => id == 3 && token == "oil" ? new("<Lamp>", () => ++credited > 0) : null);
        realm.Start();
        // Goes without a proxy, so that the settings of the machine cannot redirect the requests.
        using var browser = new HttpClient(new SocketsHttpHandler { UseProxy = false }) { BaseAddress = new(realm.Checkout.Endpoint("lamps")) };
        // A wrong token still gets a page, but one without a link to follow.
        Assert.Null(Checkout.LinkOf(await browser.GetStringAsync("3?jwt=water")));
        var page = await browser.GetStringAsync("3?jwt=oil");
        // The product name contains markup characters, which must arrive escaped.
        Assert.Contains("&lt;Lamp&gt;", page);
        // Follows the same link twice. The count of 1 also shows that loading the page before did
        // not credit anything.
        for (var i = 0; i < 2; i++) await browser.GetStringAsync(Checkout.LinkOf(page));
        Assert.Equal(1, credited);
    }
}
