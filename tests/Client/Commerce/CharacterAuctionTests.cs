/*
 * Plays through the character auction house in the client's own windows, while a practice realm
 * answers the packets they send. A test opens the house, searches, chooses a listing and answers
 * the message boxes, then checks the windows, the packets sent and the realm's saved state.
 * Several tests change that state directly or hand the client a packet of their own, to set up
 * moments that clicks alone would not reach. Buying needs one confirmation and selling needs two,
 * the second with a box to tick, so the helpers must be called in that order. Game time moves on
 * only through the TestGame, so waits stand between an action and its check.
 */
using Talveria.Client.Character;
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

/// <summary>
/// xUnit creates a new instance for each test case, so every case starts in town with its own game
/// and realm, and Dispose ends them.
/// </summary>
public sealed class CharacterAuctionTests : IDisposable
{
    /// <summary>Listing ids of the practice realm's own characters. Dunstable cannot be bought yet.</summary>
    const uint HALVARD = 1, SOLVARA = 2, DUNSTABLE = 8;

    /// <summary>
    /// Both must match the realm's listing of Halvard: the purse check expects 20,000 - 6,810 =
    /// 13,190 to remain.
    /// </summary>
    const int HALVARDS_LEVEL = 520, HALVARDS_PRICE = 6810;
    const ushort SWORD = 1, AXE = 513, TOVRA = 6708;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// These are looked up on each access, so they stay usable after a restart or reconnect.
    /// Account follows the current player, so a test that ends the session keeps what it still
    /// needs in a local first.
    /// </summary>
    Locator House => _game.Locate<UiCharacterAH>();
    Locator Info => _game.Locate<UiCharacterAHInfo>();
    Locator CharacterList => _game.Locate<Qel_CharacterSelect>();
    List<CharacterAuctionAnswers.Offer> Offers => _game.Realm.GetSaved<CharacterAuctionAnswers.Market>().Offers;
    Account Account => _game.Player.Account;
    IEnumerable<string> Names => House.Node.All<UICharacterAuctionHouseItem>().Select(static row => row.Title.Text);

    /// <summary>
    /// The rows are named after their listing id and appear with the search result, so the search
    /// has to come before the click on the row.
    /// </summary>
    Locator OpenInfo(uint listing)
    {
        _game.Open<UiCharacterAH>().Click("_searchButton");
        House.Click($"Listing{listing}");
        return Info;
    }

    /// <summary>Accepts the confirmation and returns the text of the next message box.</summary>
    string AcceptAndRead()
    {
        // The wait lets the answer to the accepted box arrive, so that the text read belongs to
        // the next box.
        _game.Accept();
        _game.Step(0.3);
        return _game.PopUp.Text;
    }

    /// <summary>Offers the player's character, up to the first confirmation. The form's price changes behind it, which must be ignored.</summary>
    void BeginSale(int price)
    {
        _game.Command("level 100").Open<UiCharacterAH>().Tab(2).Find<NumberInput>("_priceInput").Value = price;
        // The price is set to 11 only after the sell button was clicked. A sale that read the form
        // again would therefore use 11 instead of the price given here.
        House.Click("_sellConfirmToggle").Click("_sellButton").Find<NumberInput>("_priceInput").Value = 11;
        // While the confirmation is open, the form must not be able to start another sale.
        Assert.False(House.Find<Button>("_sellButton").Interactable);
    }

    /// <summary>
    /// Goes through both confirmations and ends in the character list, not in town, because a
    /// character on sale leaves the game. Waiting for the first row makes sure that the list is
    /// filled before the test goes on.
    /// </summary>
    void Sell(int price)
    {
        BeginSale(price);
        AcceptAndRead();
        _game.Locate(_game.PopUp).Click("_checkbox");
        Assert.StartsWith("Your character is on sale now.", AcceptAndRead());
        _game.Accept();
        _game.WaitUntil(static () => Game.Root.All<UICharacterListItem>().Count > 0);
    }

    /// <summary>
    /// Levels 9 and 10 lie on either side of the lowest level for a sale. Both cases look for the
    /// same line, and neither may mention a sale, since nothing was sold.
    /// </summary>
    [Theory]
    [InlineData(9, false)]
    [InlineData(10, true)]
    public void Only_players_who_can_sell_their_character_are_told_its_value(int level, bool isTold)
    {
        _game.Command($"level {level}").Open<UiCharacterAH>();
        var lines = _game.Locate<UIChat>().Tab((int)ChatType.System).Texts;
        Assert.Equal(isTold, lines.Contains("In town, a character of your level is worth 50 Talverians."));
        Assert.DoesNotContain(lines, static line => line.Contains("sold"));
    }

    [Fact]
    public void The_confirmed_character_is_bought_once_with_the_inventory_that_was_shown()
    {
        _game.Player.Purse.Give(20_000, Purse.TALVERIANS);
        OpenInfo(HALVARD).DoubleClick("_buyButton");
        // The ids are copied into a list now, because the listed inventory can change once the
        // purchase goes on.
        var shown = ListedStorage.Inventory.GetItems().Select(static held => held.Value.Id).ToList();
        // Turning the page behind the open confirmation must not change which character is bought.
        House.Click("_page/_next");
        Assert.Equal("The character is yours. It waits in your character list.", AcceptAndRead());
        Assert.Equal(1, _game.CountSent(PacketCode.CHARACTER_AUCTION_HOUSE_BUY));
        Assert.False(Info.IsShown);

        _game.Restart();
        // Repeats the purchase with a bare packet, past the client's windows, so the realm itself
        // has to refuse it. A second payment would leave 6,380 instead of 13,190, and a second
        // copy would make three characters.
        OutPacket.Create(PacketCode.CHARACTER_AUCTION_HOUSE_BUY).AddUInt32(HALVARD).Send();
        _game.Step(0.1);
        var bought = Account.Characters[^1];
        Assert.Equal(2, Account.Characters.Count);
        Assert.Equal("Halvard", bought.Name);
        Assert.Equal(HALVARDS_LEVEL, bought.Level);
        Assert.Equal(20_000 - HALVARDS_PRICE, _game.Player.Purse[Purse.TALVERIANS]);
        Assert.Equal(shown, bought.Bags.In(StorageType.Inventory).Select(static held => held.Thing.Id));

        // With the first character removed, Halvard enters the game.
        Account.Characters.RemoveAt(0);
        _game.Restart();
        Assert.Equal(("Halvard", HALVARDS_LEVEL), (UserManager.Name, CharacterManager.Level));
        // These characters have one healing potion per level.
        Assert.Equal($"{HALVARDS_LEVEL}", _game.Find<UIItemSlot>("ActionBarPotions/_potionBind0").Count);
        Assert.NotNull(WardrobeManager.Instance.GetItem(EquipmentType.ARMOR));
    }

    /// <summary>
    /// The payment and the transfer must both be complete although the buyer is gone before the
    /// answer can be shown.
    /// </summary>
    [Fact]
    public void A_character_of_another_account_is_transferred_once_even_if_the_buyer_disconnects()
    {
        var seller = _game.Realm.Accounts.Add("seller", "secret");
        var sold = _game.Realm.Accounts.AddCharacter(seller, "Nemo", _game.Player.Character.ClassData);
        // The offer has been open since time 0 and runs for another 600 seconds, so neither limit
        // can stop the purchase.
        Offers.Add(new(900, sold.Name, sold.Id, 700, "Bram", Opens: 0, Ends: _game.Realm.Now + 600));
        _game.Player.Purse.Give(2000, Purse.TALVERIANS);
        OpenInfo(900).Click("_buyButton");

        // The buyer disconnects as soon as the price is paid.
        var session = _game.Player;
        // Reacts to the payment itself. The close is posted to the realm rather than called inside
        // the hook, so it does not cut into the deed that is being reported.
        _game.Realm.Hooks.DeedDone.Add(done => { if (done.Deed.Kind == Deed.SPEND) _game.Realm.Post(session.Close); });
        _game.Accept();
        _game.WaitUntil(() => !_game.Realm.Players.Contains(session));
        _game.AwaitReconnect();

        // 2,000 - 700 = 1,300, so the price was taken once.
        Assert.Equal((sold, 1300), (Account.Characters[^1], _game.Player.Purse[Purse.TALVERIANS]));
        Assert.Empty(seller.Characters);
        // The seller's record holds the full price of 700, with no fee taken off, and Single rules
        // out a second entry.
        Assert.Equal(700, Assert.Single(seller.GetSaved<CharacterAuctionAnswers.Proceeds>().Sales).Price.Count);
        Assert.Equal(1, _game.CountSent(PacketCode.CHARACTER_AUCTION_HOUSE_BUY));
    }

    /// <summary>
    /// The refusal comes only after the second confirmation, so the test has to pass both boxes to
    /// read it.
    /// </summary>
    [Fact]
    public void Guild_members_must_leave_their_guild_before_the_sale()
    {
        _game.Command("found");
        BeginSale(5000);
        AcceptAndRead();
        _game.Locate(_game.PopUp).Click("_checkbox");
        Assert.StartsWith("Leave your guild", AcceptAndRead());
    }

    [Fact]
    public void A_purchase_needs_enough_money_and_a_refusal_names_the_reason()
    {
        // The button is off at first because the purse does not cover the price. With 90,000 more
        // it can be clicked.
        Assert.False(OpenInfo(DUNSTABLE).Find<Button>("_buyButton").Interactable);
        _game.Player.Purse.Give(90_000, Purse.TALVERIANS);
        _game.Step(0.3);
        Info.Click("_buyButton");
        // Takes the money away while the confirmation is open, which must notice the change
        // without being opened again.
        _game.Player.Purse.TryPay(90_000, Purse.TALVERIANS);
        _game.Step(0.3);
        Assert.True(_game.IsTooExpensive);

        // With the money back, the only obstacle left is that the sale has not opened, so the
        // refusal has to name the waiting time.
        _game.Player.Purse.Give(90_000, Purse.TALVERIANS);
        _game.Step(0.3);
        Assert.StartsWith("This character can be bought in ", AcceptAndRead());
        Assert.True(Info.IsShown);
        Assert.Single(Account.Characters);
    }

    [Fact]
    public void The_buyer_gets_no_message_that_the_character_is_no_longer_on_sale()
    {
        _game.Player.Purse.Give(20_000, Purse.TALVERIANS);
        OpenInfo(HALVARD).Click("_buyButton");
        // Keeps the realm from answering the purchase, so the test decides the order: the removal
        // of the listing arrives first and the answer second.
        _game.IgnoredCodes.Add(PacketCode.CHARACTER_AUCTION_HOUSE_BUY);
        _game.Accept();
        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_UPDATE, static packet => packet.AddUInt32(HALVARD));
        _game.Step(0.5);
        Assert.Empty(TestGame.OpenPopUps);

        // An answer of 0 means success. Only now may the message appear and the info window close.
        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_BUY, static packet => packet.AddUInt8(0));
        Assert.StartsWith("The character is yours.", _game.PopUp.Text);
        Assert.False(Info.IsShown);
    }

    /// <summary>
    /// Removing Solvara must only take her row away. Removing Halvard must close his window and
    /// also his open purchase confirmation, which is why no box may be left once the message is
    /// accepted.
    /// </summary>
    [Fact]
    public void The_info_window_closes_only_if_its_own_listing_is_removed()
    {
        OpenInfo(HALVARD).Click("_buyButton");
        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_UPDATE, static packet => packet.AddUInt32(SOLVARA));
        Assert.True(Info.IsShown);
        Assert.DoesNotContain("Solvara", Names);

        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_UPDATE, static packet => packet.AddUInt32(HALVARD));
        _game.Step(0.5);
        Assert.False(Info.IsShown);
        Assert.Equal("This character is no longer on sale.", _game.PopUp.Text);
        _game.Accept();
        _game.Step(0.5);
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void Search_filters_are_sent_and_restored_and_choosing_an_order_again_reverses_it()
    {
        // The "!" is not allowed in a name, so the search below must contain only "a".
        _game.Open<UiCharacterAH>().Type("_nameInput", "a!").Click("_classFilter");
        _game.Locate<FilterPicker>().Click("4").Click("16").Click("256");
        House.Find<NumberInput>("_minLevelInput").Value = 100;
        House.Click("_searchButton");
        // The values have to be read in the order in which the packet holds them: name, lowest and
        // highest level, classes, sort order and direction.
        var asked = _game.LastSent(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH);
        Assert.Equal("a", asked.GetString());
        // Levels from 100 to the highest, and one bit for each of three classes
        Assert.Equal(100, asked.GetInt32());
        Assert.Equal(1000, asked.GetInt32());
        Assert.Equal(4 + 16 + 256, asked.GetUInt16());
        // Sorted by remaining time, ascending
        Assert.Equal((byte)UiCharacterAH.FilterTypes.Time, asked.GetUInt8());
        Assert.True(asked.GetBool());

        // The same order is chosen twice, and the second choice must turn the rows around.
        foreach (var order in (string[][])[["Solvara", "Halvard"], ["Halvard", "Solvara"]])
        {
            House.Click("_sortButton");
            _game.Click("ActionMenu/Level");
            Assert.Equal(order, Names);
        }

        UIWindow.GetWindow<UiCharacterAH>()!.Hide();
        var minLevel = _game.Open<UiCharacterAH>().Find<NumberInput>("_minLevelInput");
        // The restored 100 is only the value of the field. Its lower limit must still be 1, or the
        // player could not search for lower levels again.
        Assert.Equal((100, 1), (minLevel.Value, minLevel.Min));
        House.Tab(1);
        Assert.Equal(2, Names.Count());
    }

    [Fact]
    public void A_row_shows_the_time_until_the_sale_opens_and_then_until_it_ends()
    {
        OpenInfo(HALVARD);
        // The sale ends in 3603 seconds and opens in 2. After 2.9 seconds it is open and 3600.1
        // seconds remain, which is still shown as 1 hour.
        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH_LIST, static packet => packet
            .AddUInt16(1).AddInt32(1).AddInt32(1).AddUInt32(70).AddString("Nemo")
            .AddClass(CharacterManager.ClassData).AddInt32(9).AddThing(Thing.Currency(Purse.COINS)).AddInt64(long.MaxValue)
            .AddInt64(3603).AddInt64(2).AddString("Bram"));
        Assert.Contains("Buy in 2 seconds", House.Texts);
        _game.Step(2.9);
        Assert.Contains("1 hour", House.Texts);
    }

    [Fact]
    public void Every_page_shows_the_listed_character_and_is_read_only()
    {
        OpenInfo(HALVARD);
        // Opening the window asks the realm for the contents, so the record is cleared here. From
        // now on no click may send anything, and only the pings, which do not come from clicks,
        // are left out of the check.
        _game.Sent.Clear();
        Assert.Contains("Lord, level <b>520</b>", Info.Texts);
        foreach (var page in (string[])["Equipment", "Inventory", "Tovras"])
        {
            Info.Click($"_sections/{page}");
            var slots = Info.Node.All<UIItemSlot>().FindAll(static slot => slot.IsOn);
            // Right click, double click and drag are tried on a filled slot of each page, since
            // none of them may act on a character that is only on show.
            _game.RightClick(slots.First(static slot => slot.IsAssigned));
            _game.DoubleClick(slots.First(static slot => slot.IsAssigned));
            _game.Drag(slots.First(static slot => slot.IsAssigned), slots.Last());
        }
        // Halvard's coins, and one of his skills
        Assert.Contains("312.000", Info.Click("_sections/Currencies").Texts);
        Assert.Contains("Batten Down", Info.Click("_sections/Skills").Texts);
        Info.Click("_sections/MasterTree").Click("301");
        // The skill opens in the usual window, but without the part that spends points.
        Assert.False(_game.Locate<UISkillTreeAddPoints>().Find<Element>("_pointsLayout").Visible);
        Assert.DoesNotContain(_game.Sent, static packet => packet.Code != PacketCode.PING);
    }

    [Fact]
    public void A_later_packet_replaces_the_contents_of_its_page()
    {
        OpenInfo(HALVARD);
        // Slot 95 is 3 * 30 + 5, so it appears as slot 5 of _page3. Tovra slot 33 is 3 + 30, which
        // gives slot 0 of _page1. Wardrobe slot 200 matches no equipment slot and must be left
        // out.
        Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_ITEMS, 3, (95, SWORD), (95, AXE));
        Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_TOVRA, 1, (33, TOVRA));
        Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_WARDROBE, null, (0, AXE), (200, SWORD));

        // A page has 30 slots. The tovra pages start after the three slots for active ones. A duplicate slot keeps its first item.
        Assert.Empty(Shown("Inventory"));
        Info.Click("UiCharacterAHInventory/_page3");
        Assert.Equal([(5, SWORD)], Shown("Inventory"));
        Assert.Empty(Shown("Tovras"));
        Info.Click("UiCharacterAHTovra/_page1");
        Assert.Equal([(0, TOVRA)], Shown("Tovras"));
        Assert.Equal([(0, AXE)], Shown("Equipment"));
        // The listed items must stay apart from the player's own inventory, where slot 95 remains
        // empty.
        Assert.Null(InventoryManager.Instance.GetItem(95));

        // Without an answer for Solvara her pages must be empty, rather than go on showing
        // Halvard's items.
        _game.IgnoredCodes.Add(PacketCode.CHARACTER_ACTION_HOUSE_INFO_REQUEST);
        House.Click($"Listing{SOLVARA}");
        Assert.Empty(Shown("Equipment").Concat(Shown("Inventory")));

        // Opens the section and reads its visible, filled slots as position and item id. Opening a
        // section again keeps the page chosen before, which the checks above rely on.
        IEnumerable<(int, ushort)> Shown(string page) =>
            [.. from slot in Info.Click($"_sections/{page}").Node.All<UIItemSlot>() where slot.IsOn && slot.IsAssigned select (slot.Id, slot.GetItem()!.Id)];

        // Writes the number of expansions only if one is given, since the wardrobe packet has
        // none, then the number of items and a slot and an item for each.
        void Send(ushort code, int? expansions, params (byte Slot, ushort Id)[] items) => _game.Receive(code, packet =>
        {
            if (expansions is { } count) packet.AddInt32(count);
            packet.AddInt32(items.Length);
            foreach (var (slot, id) in items) packet.AddUInt8(slot).AddThing(new(id));
        });
    }

    [Fact]
    public void A_character_on_sale_cannot_be_played_until_it_is_taken_back()
    {
        Sell(90_000);
        var own = Assert.Single(Account.Characters);
        // The price is the confirmed 90,000, not the 11 typed afterwards. It is also too high for
        // the practice realm to buy, so the character stays on sale as time passes.
        Assert.Equal(90_000, Offers[^1].Price);
        Assert.Contains(_game.Locate().Texts, static text => text.Contains("On sale"));
        // By now the practice realm would have bought it at a fair price.
        _game.Realm.Now += 3600;
        Send(PacketCode.CHARACTER_SELECT);
        Assert.False(_game.Player.IsPlaying);

        Send(PacketCode.CHARACTER_AUCTION_HOUSE_CANCEL);
        Assert.DoesNotContain(_game.Locate().Texts, static text => text.Contains("On sale"));
        Send(PacketCode.CHARACTER_SELECT);
        Assert.True(_game.Player.IsPlaying);

        // Sends bare packets, so the realm's own check is tested and not just what the character
        // list allows.
        void Send(ushort code)
        {
            OutPacket.Create(code).AddUInt32(own.Id).Send();
            _game.Step(0.1);
        }
    }

    [Fact]
    public void A_fairly_priced_character_is_sold_and_the_next_one_played_gets_the_money()
    {
        // A second character must remain in the account, as the money is mailed to the next one
        // played.
        _game.Realm.Accounts.AddCharacter(Account, "Second", _game.Player.Character.ClassData);
        Sell(200);
        // The sale opens after two minutes, and the practice realm buys three minutes later.
        _game.Realm.Now += 301;
        _game.Step(0.5);
        Assert.Single(Game.Root.All<UICharacterListItem>(), static row => row.IsOn);
        Assert.Contains("is sold.", _game.PopUp.Text);

        _game.Restart();
        var attached = _game.Player.Character.GetSaved<MailAnswers.Mailbox>().Mails.SelectMany(static mail => mail.Attachments.Values);
        Assert.Equal("Second", UserManager.Name);
        // The price of 200 minus the fee of 10 %
        Assert.Equal(180, attached.Where(static thing => thing.Id == Purse.TALVERIANS).Sum(static thing => thing.Count));
    }

    /// <summary>
    /// The text shows what is left after the fee. A tenth of 9,223,372,036,854,775,807 is rounded
    /// down to 922,337,203,685,477,580, which leaves the number below. Multiplying the price by 10
    /// before dividing would overflow a long.
    /// </summary>
    [Fact]
    public void The_largest_price_can_be_typed_and_its_fee_is_right()
    {
        _game.Open<UiCharacterAH>().Tab(2);
        // Highest level, lowest and highest price, currency, a fee of 10 %, and durations of 0
        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_OPEN, static packet =>
            packet.AddUInt8(0).AddInt32(400).AddInt32(0).AddInt64(long.MaxValue).AddUInt16(Purse.COINS).AddInt32(10).AddInt32(0).AddInt32(0).AddInt64(0));
        House.Type("_priceInput/_field", $"{long.MaxValue}");
        Assert.Contains("8.301.034.833.169.298.227 Coins", House.Text("_feeText"));
    }

    [Fact]
    public void A_disconnect_closes_the_info_window_and_its_confirmation()
    {
        OpenInfo(HALVARD).Click("_buyButton");
        _game.CutConnection();
        _game.Step(0.5);
        Assert.False(Info.IsShown || UIPopUpManager.IsActiveInstance());
    }

    /// <summary>
    /// The second confirmation opens where the first one was, so the second click could land on it.
    /// No sell packet may go out, and the box must still name the confirmed 200, not 11.
    /// </summary>
    [Fact]
    public void A_double_click_on_the_first_confirmation_does_not_accept_the_second()
    {
        BeginSale(200);
        _game.Step(0.3);
        _game.Locate(_game.PopUp).DoubleClick("_accept");
        _game.Step(0.3);
        Assert.Equal(0, _game.CountSent(PacketCode.CHARACTER_AUCTION_HOUSE_SELL));
        Assert.Contains("200", _game.PopUp.Text);
    }

    [Fact]
    public void A_bought_character_can_be_selected_and_can_fight()
    {
        _game.Player.Purse.Give(20_000, Purse.TALVERIANS);
        OpenInfo(HALVARD).Click("_buyButton");
        AcceptAndRead();
        _game.Accept();
        // Waits for both rows, the player's own character and Halvard, because the row to click is
        // then found by name.
        _game.Command("logout 1").WaitUntil(static () => Game.Root.All<UICharacterListItem>().Count == 2);
        _game.Step(1);
        _game.Click(Game.Root.All<UICharacterListItem>().Single(static row => row.Character.Name == "Halvard"));
        CharacterList.Click("_playButton");
        _game.AwaitReconnect();
        Assert.Equal(("Halvard", HALVARDS_LEVEL), (UserManager.Name, CharacterManager.Level));

        var kills = 0;
        // The hook has to be in place before the attack, or an early kill would be missed.
        _game.Realm.Hooks.DeedDone.Add(done => kills += done.Deed.Kind == Deed.KILL ? 1 : 0);
        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Step(1);
        _game.Attack();
        _game.WaitUntil(() => kills > 0);
    }

    /// <summary>
    /// Covers both sides of the moment of sale. In one case the connection closes once the realm
    /// has taken the player out of the game, in the other as the sell packet is reached, before it
    /// takes effect.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_disconnect_during_a_sale_leaves_the_character_either_listed_or_in_the_game(bool reachesServer)
    {
        var session = _game.Player;
        // Taken before the sale, because a listed character leaves no player in the game through
        // whom the account could be reached.
        var account = Account;
        if (reachesServer) _game.Realm.Hooks.Left.Add(static player => player.Wire.Close());
        else session.Server.DisconnectsAt = PacketCode.CHARACTER_AUCTION_HOUSE_SELL;
        BeginSale(90_000);
        AcceptAndRead();
        _game.TickAndAccept();
        // Leaves enough time for the client to reconnect or to return to the character list.
        _game.Step(8);

        // Counts only offers with a character id, which leaves out the practice realm's own
        // listings. Together with the next check it shows that the character is neither lost nor
        // in both places.
        Assert.Equal(reachesServer ? 1 : 0, Offers.Count(static offer => offer.CharacterId != 0));
        Assert.Equal(!reachesServer, Assert.Single(account.Characters).Player is not null);
        Assert.Equal(!reachesServer, SceneLoader.IsGameplay);
        // The client must not send the sale again after a reconnect.
        Assert.Equal(1, _game.CountSent(PacketCode.CHARACTER_AUCTION_HOUSE_SELL));
    }

    [Fact]
    public void Offers_and_item_lots_of_a_deleted_account_are_removed()
    {
        var seller = _game.Realm.Accounts.Add("seller", "secret");
        var gone = _game.Realm.Accounts.AddCharacter(seller, "Nemo", _game.Player.Character.ClassData);
        // The offer and the lot both end at 9e9, so far ahead that running out cannot be what
        // removes them.
        Offers.Add(new(900, gone.Name, gone.Id, Price: 10, "Bram", Opens: 0, Ends: 9e9));
        var lots = _game.Realm.GetSaved<AuctionAnswers.House>().Lots;
        lots.Add(new(901, new(SWORD), Thing.Coins(100), gone.Name, gone.Id, 9e9));
        _game.Realm.Accounts.Remove(seller);
        // The realm clears them as time passes, not necessarily within Remove itself.
        _game.Step(1.5);

        Assert.DoesNotContain(Offers, offer => offer.CharacterId == gone.Id);
        Assert.DoesNotContain(lots, lot => lot.SellerId == gone.Id);
    }

    [Fact]
    public void Saved_class_filters_are_applied_even_if_they_arrive_before_the_window_opens()
    {
        const byte LAST_SEARCH = 255;
        const ushort THIRD_CLASS = 4;

        // Offers two classes, 0 and 2. The filter holds one bit for each class, so class 2 is 1 <<
        // 2 = 4.
        _game.Receive(PacketCode.CHARACTER_CREATE_LIST, static packet => packet.AddUInt8(2).AddUInt8(0).AddUInt8(2));
        // No window exists yet to take these filters, so the client has to keep them until it is
        // opened.
        _game.Receive(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH,
            static packet => packet.AddUInt8(LAST_SEARCH).AddString("").AddInt32(1).AddInt32(9).AddUInt16(THIRD_CLASS));
        Assert.Equal([THIRD_CLASS], _game.Open<UiCharacterAH>().Find<FilterTile>("_classFilter").Chosen);
    }
}
