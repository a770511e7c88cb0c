/*
 * Tests the token exchange from both ends. Most tests go through the windows with Exchange, Press
 * and Buy, in that order: open a section, select a prize with its item or options, then confirm
 * the question. Ask skips the windows and sends the request itself, to see what the realm refuses.
 * Others feed the client handwritten packets, for prizes that the catalogue may not have. Each
 * step of the game's time lets answers arrive, so the checks depend on the steps before them.
 */
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Realm;
using static Talveria.Client.Events.SpecialRewardFlags;

namespace Talveria.Tests.Client;

public class PrizeTests
{
    const ushort TOKENS = PrizeAnswers.TOKENS, WINGS = 6144, PEARL = ItemId.BRIGHT_PEARL;

    /// <summary>The sections of the exchange, except for the gifts.</summary>
    const uint FEAST = 1, QUARTERMASTER = 2;

    /// <summary>The results of a purchase.</summary>
    const int DONE = 0, REFUSED = 1, TOO_DEAR = 2, NO_ROOM = 3;

    /// <summary>
    /// Steps once after opening, so that the sections are there to click, and once more for the
    /// prizes of the chosen section.
    /// </summary>
    static Locator Exchange(TestGame game, uint section = FEAST)
    {
        var exchange = game.Open<UISpecialEvent>();
        game.Step(1);
        exchange.Click($"_sections/{section}");
        game.Step(1);
        return exchange;
    }

    /// <summary>
    /// Returns the window that was clicked, not one that the click has opened. To reach the latter,
    /// callers go on through the driver or call Press again with its type.
    /// </summary>
    static Locator Press<T>(TestGame game, string path) where T : Element
    {
        var window = game.Locate<T>().Click(path);
        game.Step(1);
        return window;
    }

    /// <summary>
    /// Needs a selected prize whose button is enabled. The button just opens a question, and the
    /// request follows when it is agreed to. The last step leaves time for the answer.
    /// </summary>
    static void Buy(TestGame game)
    {
        Press<UISpecialEventPurchase>(game, "_purchaseButton");
        game.Agree();
        game.Step(1);
    }

    static List<Thing> Bag(TestGame game) => [.. game.Player.Bags.In(StorageType.Inventory).Select(static one => one.Thing)];

    [Fact]
    public void Wings_are_granted_with_the_chosen_options_and_only_once()
    {
        using var game = TestGame.InTown();
        game.Command("tokens 4000");
        Exchange(game);
        var prize = Press<UISpecialEvent>(game, "_prizes/101").Driver.Locate<UISpecialEventPurchase>();
        // These wings need a choice of options, so they cannot be bought until the options window
        // has been accepted.
        Assert.False(prize.Find<Button>("_purchaseButton").Interactable);

        // Each of the first two switches skips the option of the other. So the first goes from option 1 to 3, and the second returns to 2.
        Press<UISpecialEventPurchase>(game, "_optionsButton");
        game.Locate<UISpecialEventOptionSelect>().Click("0/_next").Click("1/_previous").Click("1/_previous").Click("1/_previous").Click("3/_next");
        Press<UISpecialEventOptionSelect>(game, "_acceptButton");
        Assert.Contains("Life +110", prize.Texts);
        Buy(game);

        // The bag, the purse and the limit are read after a restart, so they must have been saved
        // and not just shown.
        game.Restart();
        var wings = Assert.Single(Bag(game), static thing => thing.Id == WINGS);
        Assert.Equal([new(Id: 3, Grade: 2), new(Id: 2, Grade: 2)], wings.WingsGradedOptions);
        Assert.Equal([1, 6], wings.WingsElementalOptions);
        Assert.Equal(1, wings.Excellent);
        // The wings cost 1500 tokens.
        Assert.Equal(2500, game.Player.Purse[TOKENS]);
        var tile = Exchange(game).Find<Offer>("_prizes/101");
        Assert.False(tile.Interactable);
        Assert.Contains("1 / 1", game.Locate(tile).Texts);
    }

    [Fact]
    public void A_prize_can_be_selected_while_new_coins_arrive()
    {
        using var game = new TestGame(ArtFolder.Path);
        var network = new SlowNetwork(game.Realm);
        game.EnterTown();
        var exchange = Exchange(game);
        network.Delay = 0.05;
        game.Player.Purse.Give(7);
        // The coins arrive after 0.05 seconds, so the client has them by now. A request sent at
        // that moment could not be answered before 0.10 seconds, which is after the click.
        game.Step(0.08);
        // If the coins caused a request, its answer would still be on its way at this click.
        exchange.Click("_prizes/101");
        Assert.True(TestGame.IsOpen<UISpecialEventPurchase>());
    }

    [Fact]
    public void The_purchase_question_closes_when_another_prize_is_selected()
    {
        using var game = TestGame.InTown();
        game.Command("tokens 1000");
        Exchange(game);
        Press<UISpecialEvent>(game, "_prizes/105");
        Press<UISpecialEventPurchase>(game, "_purchaseButton");
        Assert.True(game.PopUp.IsOpen);
        Press<UISpecialEvent>(game, "_prizes/106");
        // Asking for a pop-up throws if none is open, so the exception proves that the question
        // has closed.
        Assert.Throws<GameDriverException>(() => game.PopUp);
    }

    [Fact]
    public void Every_prize_can_be_bought_with_the_last_of_its_items()
    {
        using var game = TestGame.InTown();
        game.Command("tokens 100000");
        // All purchases go into one bag. Without more room, a later one could be refused for lack
        // of space.
        game.Player.Bags.AddPage(StorageType.Inventory);
        // Leaves out prizes that are tied to a day or to an event, as these are not on offer at
        // any time.
        foreach (var prize in Catalogue.Read<Prize>("Prizes").Where(static prize => prize is { Day: null, Event: "" }))
        {
            var exchange = Exchange(game, prize.Section);
            var things = prize.ItemsFor(game.Player.Character);
            var last = things[^1];
            // Read anew in each round, because earlier prizes have already changed the purse and
            // may have given the same item.
            var tokens = game.Player.Purse[TOKENS];
            var before = game.Player.Bags.Count(last.Id);
            // The feast has two pages of prizes.
            if (prize.Section == FEAST) exchange.Find<Pager>("_prizePage").Page = prize.Id > 109 ? 2 : 1;
            game.Step(0.1);
            Press<UISpecialEvent>(game, $"_prizes/{prize.Id}");

            if (things.Count > 1)
            {
                Press<UISpecialEventPurchase>(game, "_itemButton");
                // The first item is preselected, so one step back wraps around to the last.
                Press<UISpecialEventItemSelect>(game, "_previous").Click("_acceptButton").Driver.Step(1);
            }
            if (prize.Options.Length > 0)
            {
                // Accepts the preselected options as they are, since a prize may stay locked until
                // its options are confirmed.
                Press<UISpecialEventPurchase>(game, "_optionsButton");
                Press<UISpecialEventOptionSelect>(game, "_acceptButton");
            }
            // New coins must not reset the selection.
            game.Player.Purse.Give(7);
            game.Step(1);
            Buy(game);

            // With the ID, a failure message names the prize.
            Assert.Equal((prize.Id, before + last.Count), (prize.Id, game.Player.Bags.Count(last.Id)));
            Assert.Equal((prize.Id, tokens - prize.Price), (prize.Id, game.Player.Purse[TOKENS]));
            game.Accept();
        }
    }

    [Fact]
    public void A_victory_grants_tokens_and_a_gift_that_can_be_taken_once()
    {
        using var game = TestGame.InTown();
        game.Command("event keep").Step(3).Command("verdict won").Step(1).Warp(TestGame.TOWN, 128, 128);
        Assert.Contains("Blood Keep", game.Open<UINotification>().Texts);
        Assert.Equal("Shore Tokens x100", Exchange(game).Text("_pointsText"));
        // The window stays open here, so its text has to change from 100 to 105 without a new
        // visit.
        game.Command("tokens 5").Step(0.5);
        Assert.Equal("Shore Tokens x105", game.Locate<UISpecialEvent>().Text("_pointsText"));

        var gifts = Exchange(game, UISpecialEvent.GIFTS);
        Assert.Contains("Blood Keep", gifts.Texts);
        Press<UISpecialEvent>(game, "_prizes/2");
        Buy(game);
        Assert.DoesNotContain("Blood Keep", gifts.Texts);
        // The gift has left the window, so a second try is possible just by packet, and the realm
        // itself has to refuse it.
        Assert.Equal(REFUSED, Ask(game, UISpecialEvent.GIFTS, 2));
        Assert.DoesNotContain("Blood Keep", game.Open<UINotification>().Texts);
    }

    [Theory]
    [InlineData(UISpecialEvent.GIFTS, PRICE)]
    [InlineData(5, PRICE, EVENT)]
    public void Gifts_and_event_prizes_are_free_even_if_they_have_a_price(uint section, params uint[] flags)
    {
        using var game = TestGame.InTown();
        // Keeps the realm's own lists out of the way, so that the client works with the packets
        // below.
        game.IgnoredCodes.UnionWith([PacketCode.SPECIAL_REWARD_LIST, PacketCode.SPECIAL_REWARD_ITEMS]);
        game.Open<UISpecialEvent>();
        game.Receive(PacketCode.SPECIAL_REWARD_LIST, packet => packet.AddUInt8(1).AddUInt32(section).AddString("").AddInt32(0));
        game.Receive(PacketCode.SPECIAL_REWARD_ITEMS, packet =>
        {
            packet.AddUInt32(section);
            // Gifts lack these two fields. The client reads the fields in order, so one too many
            // would shift all that follow.
            if (section != UISpecialEvent.GIFTS) packet.AddInt32(0).AddBool(false);
            packet.AddUInt8(1).AddUInt32(7).AddThing(new(PEARL));
            new ChainedFlags(flags).Write(packet);
            // The price and, for an event's prize, the event.
            packet.AddInt32(10);
            if (flags.Contains(EVENT)) packet.AddUInt32(3).AddString("Regatta");
        });
        Press<UISpecialEvent>(game, "_prizes/7");
        Buy(game);
        // Shows that the client sends the request despite the price of 10. What the realm answers
        // does not matter here.
        Assert.Equal(1, game.CountSent(PacketCode.SPECIAL_REWARD_EXCHANGE));
    }

    /// <summary>Requests a prize without using the windows, and returns the result.</summary>
    /// <param name="build">The chosen options as they are sent; "00" for none.</param>
    static int Ask(TestGame game, uint section, uint prize, string build = "00")
    {
        // Stays -1 if no answer comes within the 0.2 seconds, which differs from all four results.
        var result = -1;
        using var hearing = PacketReceiver.Listen(PacketCode.SPECIAL_REWARD_EXCHANGE, packet => result = packet.GetUInt8());
        OutPacket.Create(PacketCode.SPECIAL_REWARD_EXCHANGE).AddUInt32(section).AddUInt32(prize).AddHex(build).Send();
        game.Step(0.2);
        return result;
    }

    [Fact]
    public void A_refusal_costs_nothing_and_a_cooldown_survives_a_restart()
    {
        using var game = TestGame.InTown();
        // Asked before any tokens are granted. The 2000 tokens that follow make sure that the
        // refusals below have other reasons than the price.
        Assert.Equal(TOO_DEAR, Ask(game, FEAST, 105));
        game.Command("tokens 2000");
        int[] results =
        [
            // A prize of another section, two without their required choices, and a gift for a victory that was never won.
            Ask(game, QUARTERMASTER, 105), Ask(game, FEAST, 101), Ask(game, FEAST, 111), Ask(game, UISpecialEvent.GIFTS, 2),
            // An element that does not exist, and the same option twice.
            Ask(game, FEAST, 107, "01 010020000000 06"), Ask(game, FEAST, 104, "01 010040010000 020101 081A"),
        ];
        Assert.All(results, static result => Assert.Equal(REFUSED, result));
        Assert.Equal(2000, game.Player.Purse[TOKENS]);
        // Ten can be bought in a day, for 40 tokens each.
        for (var sold = 0; sold < 10; sold++) Assert.Equal(DONE, Ask(game, FEAST, 105));
        Assert.Equal(REFUSED, Ask(game, FEAST, 105));

        game.Restart();
        var tile = Exchange(game).Find<Offer>("_prizes/105");
        // 86,400 seconds are 24 hours, the wait after the tenth purchase.
        Assert.Equal((false, Durations.Coarse(86_400)), (tile.Interactable, game.Locate(tile).Texts.Last()));
        // Fills the inventory: Give returns false once another pair of wings does not fit.
        while (game.Player.Bags.Give(new Thing(WINGS))) { }
        Assert.Equal(NO_ROOM, Ask(game, FEAST, 106));
        // Ten purchases at 40 tokens leave 1600. Neither the eleventh nor the one without room has
        // cost anything.
        Assert.Equal(2000 - 10 * 40, game.Player.Purse[TOKENS]);
    }

    /// <summary>Receives a section with the prizes 1 and 2, whose optional fields the callback writes.</summary>
    static void ReceivePrizes(TestGame game, Action<FlaggedRecord, uint> write) => game.Receive(PacketCode.SPECIAL_REWARD_ITEMS, packet =>
        packet.AddUInt32(1).AddInt32(0).AddBool(false).AddList([1u, 2u], id =>
        {
            // Each prize gets its own record, which is written after the ID and the item. Its
            // flags tell the client which optional fields follow.
            var record = new FlaggedRecord();
            write(record, id);
            record.Write(packet.AddUInt32(id).AddThing(new(WINGS)));
        }));

    [Fact]
    public void A_prize_that_has_expired_stays_disabled_when_its_cooldown_ends()
    {
        using var game = TestGame.InTown();
        var exchange = Exchange(game);
        // Prize 1 expires after 2 seconds and prize 2 after 60, while both have a cooldown of 4.
        // After the 5 seconds below, both cooldowns are over, but prize 1 has expired in the
        // meantime.
        ReceivePrizes(game, static (record, id) => record.Number(EXPIRATION_DATE, id == 1 ? 2 : 60).Numbers(PURCHASE_LIMIT, (1, 1)).Number(PURCHASE_COOLDOWN, 4));
        var expired = exchange.Find<Offer>("_prizes/1");
        var free = exchange.Find<Offer>("_prizes/2");
        // Confirms that the cooldown has locked the prize, so that its release below means
        // something.
        Assert.False(free.Interactable);
        game.Step(5);
        Assert.True(free.Interactable);
        Assert.False(expired.Interactable);
        Assert.Equal("Expired", game.Locate(expired).Texts.Last());
    }

    [Fact]
    public void An_open_exchange_updates_its_prizes_at_midnight_and_keeps_the_selection()
    {
        // This prize is offered every other day, but not on the first day of this test.
        const string OTHER_DAYS = "109";

        using var game = TestGame.InTown();
        game.Command("tokens 4000");
        var exchange = Exchange(game);
        Assert.NotEqual(OTHER_DAYS, LastPrize());
        exchange.Find<Pager>("_prizePage").Page = 2;
        Press<UISpecialEvent>(game, "_prizes/111");
        Press<UISpecialEventPurchase>(game, "_itemButton");
        // The item is chosen before midnight and bought after it. If the update dropped the
        // choice, the crab would not be in the bag.
        Press<UISpecialEventItemSelect>(game, "_previous").Click("_acceptButton").Driver.Step(1);

        Begin(new(2026, 12, 24, 0, 0, 30));
        Buy(game);
        Assert.Contains(Bag(game), static thing => thing.Id == ItemId.POCKET_CRAB);
        game.Accept();
        exchange.Find<Pager>("_prizePage").Page = 1;
        Assert.Equal(OTHER_DAYS, LastPrize());

        Press<UISpecialEvent>(game, $"_prizes/{OTHER_DAYS}");
        // The prize is selected on a day that offers it, and a day later it is withdrawn. The
        // selection survives, so the purchase can still be tried, and the player gets a message
        // instead of the prize.
        Begin(new(2026, 12, 25, 0, 0, 30));
        Buy(game);
        Assert.Equal("You cannot have this prize right now.", game.PopUp.Text);

        void Begin(DateTime day)
        {
            // The clock stands still at this time, since the function returns the same value at
            // each call. The step after it lets the client notice the new day.
            RealTime.ReplaceClock(() => day);
            game.Step(1);
        }
        string LastPrize() => exchange.Shown<UISpecialEventPrize>()[^1].Name;
    }

    [Fact]
    public void A_third_switch_with_only_two_options_starts_on_the_first_one()
    {
        using var game = TestGame.InTown();
        // The third switch has index 2, but its two options have the indexes 0 and 1. So it falls
        // back to the first one, with the value 7.
        var third = new UISpecialEventOption(UISpecialEventOption.NO_GROUP, ItemBuildDataFlag.WINGS_ELEMENTAL_OPTIONS, [new("A", 7), new("B", 8)], 2, []);
        Assert.Equal((7, true), (third.GetValue(), third.Interactable));
    }

    [Fact]
    public void Surplus_switches_stay_empty_and_a_late_answer_does_not_change_the_next_prize()
    {
        using var game = TestGame.InTown();
        Exchange(game);
        // The choice for prize 1 stays unanswered until the test sends an answer by hand, after
        // prize 2 has been selected.
        game.IgnoredCodes.Add(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS);
        ReceivePrizes(game, static (record, _) =>
        {
            record.SetIf(BUILD_DATA, true);
            // Asks for five excellent options, more than wings can have. This record is nested in
            // the body of the outer one, so the flag for it has to be set first.
            new FlaggedRecord().Byte(ItemBuildDataFlag.EXCELLENT_OPTIONS, 5).Write(record.Body);
        });
        game.Step(0.2);
        Press<UISpecialEvent>(game, "_prizes/1");
        Press<UISpecialEventPurchase>(game, "_optionsButton");
        game.Locate<UISpecialEventOptionSelect>().Click("0/_next").Click("_acceptButton");
        // The prize, the flag for excellent options, and three options. Wings can have no more, so two of the five switches are empty.
        Assert.Equal(Hex.Bytes("01000000 010040000000 03000102"), game.LastBody(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS));

        Press<UISpecialEvent>(game, "_prizes/2");
        // The late answer carries a pearl. If the client applied it to prize 2, the name would
        // change and the button would be enabled without a choice of options.
        game.Receive(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS, static packet => packet.AddUInt8(0).AddThing(new(PEARL)));
        var prize = game.Locate<UISpecialEventPurchase>();
        Assert.Equal("Gull Wings", prize.Text("_nameText"));
        Assert.False(prize.Find<Button>("_purchaseButton").Interactable);
        // Another section also closes the window of the selected prize.
        Press<UISpecialEvent>(game, "_sections/2");
        Assert.False(prize.IsShown);
    }
}
