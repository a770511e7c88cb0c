/*
 * Plays trades between the player and a simulated partner who answers offers by itself. The
 * constructor requests and opens the trade, so each test starts with the window on show and
 * nothing offered. Offer puts in potions and coins; after that the tests accept, withdraw or break
 * off the trade, and compare the bag, the coins and the log of sent TRADE_PROCESS requests.
 * Trade01 holds the player's side and Trade02 the partner's.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Each test begins in a trade with a simulated player.</summary>
public sealed class TradeTests : IDisposable
{
    const ushort POTION = 7169, LARGE_POTION = 7171;

    readonly TestGame _game = TestGame.InTown();
    readonly InventoryManager _bag = InventoryManager.Instance;
    readonly Locator _trade;

    public TradeTests()
    {
        // Accept answers the request pop-up, and the step lets the window open before the locator
        // is used.
        _game.Command("trade").Accept();
        _game.Step(0.3);
        _trade = _game.Locate<UITrade>();
    }

    public void Dispose() => _game.Dispose();

    long Coins => _bag.Coins;

    /// <summary>The TRADE_PROCESS requests so far: 01 accepts the trade, 02 withdraws the acceptance.</summary>
    string Steps => string.Join(" ", _game.AllSent(PacketCode.TRADE_PROCESS).Select(static packet => packet.ToLog()));

    /// <summary>Offers the potions and an amount of coins.</summary>
    void Offer(string coins)
    {
        // A right click moves the whole stack into the trade, so no potion is left in the bag
        // afterwards. The caller must still have potions there.
        _game.RightClick(_game.Slot(StorageType.Inventory, _bag.SearchItem(POTION)));
        _trade.Click("_offerCoins");
        _game.Type("UITradeMoney/_zenInputField", coins);
        _game.Click("UITradeMoney/_confirm");
        _game.Step(0.3);
    }

    [Fact]
    public void The_offers_are_exchanged_once_both_have_accepted()
    {
        var coins = Coins;
        // The partner pays one and a half times the selling price. Multiplying first keeps the
        // half: a price of 5 gives 7, while 3 / 2 alone would be cut to 1.
        var worth = _bag.GetItem(_bag.SearchItem(POTION))!.SellPrice * 3 / 2;
        // The field ignores the minus sign. For 480 coins the partner offers two large potions.
        Offer("-480");
        // The button is disabled for some seconds after each change of the partner's offer.
        Assert.False(_trade.Find<Button>("_acceptButton").Interactable);
        // Accepting without a look at the potions would need a confirmation.
        _game.Click(_game.Slot(StorageType.Trade02, 0));
        // Waits until the button is enabled again after the partner's offer.
        _game.Step(4);
        // The second click must not withdraw the acceptance.
        _trade.DoubleClick("_acceptButton");
        // The partner needs a moment to accept as well. The exchange follows and closes the
        // window.
        _game.Step(2);
        Assert.Equal(coins - 480 + worth, Coins);
        Assert.Equal(0, _bag.GetItemAmount(POTION));
        Assert.Equal(2, _bag.GetItemAmount(LARGE_POTION));
        Assert.Equal("01", Steps);
        Assert.False(UIWindow.IsWindowOpen());
    }

    [Fact]
    public void An_offer_that_changes_during_the_confirmation_is_not_accepted()
    {
        Offer("480");
        _game.Step(4);
        // The potions were not looked at, so this click opens the confirmation instead of
        // accepting at once.
        _trade.Find<Button>("_acceptButton").Click();
        // The partner's offer changes while the question is open. The answer was meant for the old
        // offer, so it must send no request.
        _game.Receive(PacketCode.TRADE_ITEM_ADD, static packet => packet.AddUInt8(0).AddThing(new(POTION)));
        _game.Accept();
        Assert.Equal("", Steps);
        Assert.Equal("Accept", _trade.Text("_acceptButton"));
    }

    [Fact]
    public void A_trade_request_is_refused_during_another_trade_or_if_the_partner_is_too_far_away()
    {
        var partner = _game.Realm.World.SimulatedPlayersInTown.Single(static person => person.IsControlled);
        // The trade from the constructor is still open and causes the first refusal. Escape ends
        // it, so the second one can only be about the distance.
        Assert.Equal("You are already trading.", Refusal());
        _game.PressKey(Key.Escape);
        _game.Realm.World.Teleport(partner, _game.Player.Person!.Place + new System.Numerics.Vector2(20, 0));
        Assert.Equal("You are too far away.", Refusal());

        _game.Realm.World.Teleport(partner, _game.Player.Person!.Place + new System.Numerics.Vector2(2, -2));
        // The client has to see the partner at the new place before it can click on the figure.
        _game.Step(0.5);
        _game.Click(ViewportManager.FindPlayer(partner.Index)!.Node);
        _game.Step(0.3);
        _game.Click("UITargetFrame/_menuButton");
        _game.Click("ActionMenu/Trade");
        Assert.Contains(partner.Name, _game.Locate<UITrade>().Texts);
        Assert.True(_trade.IsShown);

        // Returns the text of the refusal and closes the pop-up, so that the next call does not
        // read an old one.
        string Refusal()
        {
            TradeManager.SendRequest(partner.Index);
            _game.Step(0.1);
            var text = _game.PopUp.Text;
            _game.Accept();
            _game.Step(0.3);
            return text;
        }
    }

    [Fact]
    public void A_slot_that_was_busy_at_a_disconnect_is_free_in_the_next_trade()
    {
        // The move is never answered, so the trade slot is still waiting when the connection is
        // cut.
        _game.IgnoredCodes.Add(PacketCode.STORAGE_ITEM_MOVE);
        _game.RightClick(_game.Slot(StorageType.Inventory, 0));
        _game.CutConnection();
        _game.AwaitReconnect();
        _game.Command("trade").Accept();
        _game.Step(0.3);
        Assert.False(_game.Slot(StorageType.Trade01, 0).IsBusy);
    }

    [Fact]
    public void An_acceptance_can_be_withdrawn()
    {
        // The partner has offered nothing yet, so there is neither a delay nor a confirmation. Two
        // separate clicks accept and withdraw, unlike the double click above, which counts once.
        _trade.Click("_acceptButton");
        _trade.Click("_acceptButton");
        // Long enough for an exchange if the acceptance still stood, so the open window shows that
        // the withdrawal arrived.
        _game.Step(2);
        Assert.Equal("01 02", Steps);
        Assert.True(_trade.IsShown);
    }

    [Theory]
    [InlineData("close")]
    [InlineData("disconnect")]
    [InlineData("restart")]
    [InlineData("warp")]
    [InlineData("full bag")]
    public void An_unfinished_trade_neither_duplicates_nor_loses_anything(string ending)
    {
        var coins = Coins;
        var potions = _bag.GetItemAmount(POTION);
        Offer("480");
        Assert.Equal(0, _bag.GetItemAmount(POTION));
        // The offered potions have left free slots behind. Rings fill them all, so the offer
        // cannot return to the bag when the trade ends.
        if (ending == "full bag") _game.Player.Bags.Give(new Thing(ItemId.RIME_RING, _game.Player.Bags.FreeSlots(StorageType.Inventory).Count()));
        switch (ending)
        {
            case "disconnect":
                _game.CutConnection();
                _game.AwaitReconnect();
                break;
            case "restart": _game.Restart(); break;
            case "warp": _game.Warp(TestGame.HUNTING_GROUND, 68, 130); break;
            // Covers both the plain close and the full bag, which differ only in the rings.
            default: _game.PressKey(Key.Escape); break;
        }
        // The offer is returned as soon as there is room.
        if (ending == "full bag") _game.Player.Bags.Take(new Thing(ItemId.RIME_RING));
        _game.Step(1.5);
        // The 480 coins and the potions must be back exactly once: a lower number would be a loss,
        // a higher one a duplicate.
        Assert.Equal(coins, Coins);
        Assert.Equal(potions, _bag.GetItemAmount(POTION));
        Assert.Empty(TradeManager.Instance.GetItems());
        Assert.False(UIWindow.IsWindowOpen(WindowId.Trade));
    }
}
