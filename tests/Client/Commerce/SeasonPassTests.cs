/*
 * Tests the season pass with its levels, quests, paid categories and ticket exchange, by playing a
 * simulated game. Commands such as season and deed change the progress, and the tests compare the
 * main window and its dialogs with the saved pass, the held rewards and the purse. OpenDialog
 * leads to each dialog through the main window, as a player would go. For late, empty or unusual
 * answers, a test sends the packet itself, and first ignores the packet code if the real answer
 * would interfere.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Ui;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class SeasonPassTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Locator Window => _game.Locate<UISeasonPass>();
    /// <summary>
    /// Asks Pass.Of at each access, so two reads can give different passes once the season has
    /// changed.
    /// </summary>
    Pass Pass => Pass.Of(_game.Player);
    /// <summary>
    /// Counts the parcels in the saved character, so it is right even while no window shows them.
    /// </summary>
    int HeldCount => _game.Player.Character.GetSaved<GremoryAnswers.Shelf>().Parcels.Count;

    /// <summary>
    /// The main window and the ticket dialog name these two parts alike, so one method reads both
    /// and the results can be compared.
    /// </summary>
    static (string, string) LevelIn(Locator panel) => (panel.Find<Badge>("_levelBadge").Text, panel.Find<Bar>("_experienceBar").Text);

    /// <summary>
    /// The button must be the one that opens T, which nothing checks here. The 0.3 seconds let the
    /// dialog appear and receive its data.
    /// </summary>
    Locator OpenDialog<T>(string button) where T : Panel
    {
        _game.Open<UISeasonPass>().Click(button);
        _game.Step(0.3);
        return _game.Locate<T>();
    }

    /// <summary>Sends two modules: an unknown one, and the quest list.</summary>
    void ReceiveQuests(int count) => _game.Receive(PacketCode.SEASON_PASS_INFORMATION, packet => packet
        .AddUInt8(0).AddUInt8(2).AddUInt8(77).AddUInt8(UISeasonPass.QUEST_LIST)
        .AddList(Enumerable.Range(0, count), id => AddQuest(packet, id, step: 1)).AddInt64(60));

    /// <summary>Writes a quest with three steps, for 11 points each. In the current step, four of nine kills are done.</summary>
    static void AddQuest(OutPacket packet, int id, byte step) =>
        new Goal(Deed.KILL, [], 9).Write(packet.AddUInt8((byte)id).AddInt32(11), 4).AddUInt8(step).AddUInt8(3).AddInt32(33)
            .AddUInt8(UISeasonPass.QuestData.UNDER_WAY);

    [Fact]
    public void Quests_raise_the_season_level_and_each_reward_is_given_once()
    {
        _game.Open<UISeasonPass>().Tab(1);
        _game.Command("deed kill 0 30").Step();
        // Thirty kills are worth 60 points here, which the test of the level-up message uses too.
        Assert.Equal(("0", "60/500"), LevelIn(Window));
        Assert.Contains("2/5", Window.Texts);
        // Kills beyond the last step give no experience.
        _game.Command("deed kill 0 900").Command("deed kill 0 900").Command("deed event 0 2").Step();
        // The first level takes 500 points, so 600 in all are level 1 with 100 left over.
        Assert.Equal(("1", "100/500"), LevelIn(Window));
        Assert.Contains("Done", Window.Texts);
        Assert.Equal(1, HeldCount);
        Assert.Single(Window.Find<Element>("category0").Node.All<UISeasonPassBenefit>(), static reward => !reward.IsDim);

        _game.Restart();
        // The event was already done before the restart, so it must add nothing. The one point of
        // the season command makes 101 of the 100, and level 1 gives no second parcel.
        _game.Command("deed event 0 2").Command("season 1").Open<UISeasonPass>();
        Assert.Equal(("1", "101/500"), LevelIn(Window));
        Assert.Equal(1, HeldCount);
        _game.Command("season 15000").Step();
        // At level 30 the bar has no text, and tickets can no longer be exchanged.
        Assert.Equal(("30", ""), LevelIn(Window));
        Assert.False(Window.Find<Button>("_useTicketButton").Interactable);
    }

    /// <summary>
    /// The first level gives an item and the third gives none, so the two cases cover both forms of
    /// the message.
    /// </summary>
    [Theory]
    [InlineData(500, true)]
    [InlineData(1500, false)]
    public void The_level_up_message_mentions_items_only_if_the_level_gives_any(int experience, bool givesItems)
    {
        // Starts one point below the level. The 60 points for thirty kills then pass it, for
        // example from 499 to 559.
        _game.Command($"season {experience - 1}");
        _game.Player.Report(Deed.KILL, 0, 30);
        _game.Step(0.1);
        Assert.Equal(givesItems, _game.Locate("UIEventMessage").Texts.Any(static text => text.Contains("held for you")));
    }

    [Fact]
    public void A_new_season_resets_the_pass_but_keeps_the_held_rewards()
    {
        _game.Command("season 1500");
        // Turns the pass into one of the previous season.
        var pass = Pass;
        pass.Number--;
        pass.Day--;
        pass.Lane = 2;
        // The bonus is asked for before the test reads the pass again, so the lane of the old
        // season must count for nothing even here.
        Assert.Equal(0, Bonuses.Of(_game.Player.Person, StatBonus.Coins));
        Assert.Equal(0, Pass.Experience);
        Assert.Equal(0, Pass.Lane);
        Assert.Equal(2, HeldCount);
    }

    [Fact]
    public void Escape_closes_the_topmost_window_even_if_the_one_behind_it_has_the_focus()
    {
        _game.Command("seasontickets 2");
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        dialog.Find<NumberInput>("_amountInput").Value = 2;
        _game.Step(0.3);
        // Opens the confirmation, so that three windows now lie on each other: the pass, the
        // tickets and the question.
        dialog.Click("_exchangeButton");

        FocusBehindAndEscape();
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.True(TestGame.IsOpen<UISeasonPassTickets>());

        FocusBehindAndEscape();
        Assert.False(TestGame.IsOpen<UISeasonPassTickets>());
        Assert.True(TestGame.IsOpen<UISeasonPass>());

        // Puts the focus on the rearmost window first, so that a wrong choice by focus would close
        // the pass. The 0.4 seconds let the closed window disappear before the checks.
        void FocusBehindAndEscape()
        {
            UIWindow.GetWindow<UISeasonPass>()!.Focus();
            _game.PressKey(Key.Escape);
            _game.Step(0.4);
        }
    }

    [Fact]
    public void The_exchange_previews_the_level_and_takes_the_confirmed_tickets()
    {
        _game.Command("seasontickets 7");
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        var amount = dialog.Find<NumberInput>("_amountInput");
        var button = dialog.Find<Button>("_exchangeButton");
        var tooFew = dialog.Find<Remark>("_notEnough");
        // Of seven tickets, 0 is neither possible nor too many, 8 is too many, and 6 can be
        // exchanged. The possible amount comes last because the rest of the test uses its preview.
        foreach (var (value, isPossible, isShort) in new[] { (0, false, false), (8, false, true), (6, true, false) })
        {
            amount.Value = value;
            // Without a step in between, the button must already be off, so that nobody confirms
            // an amount whose preview has not arrived.
            Assert.False(button.Interactable);
            _game.Step(0.1);
            Assert.Equal((isPossible, isShort), (button.Interactable, tooFew.Alpha > 0));
        }
        // Six tickets of 100 points each make 600, which is level 1 and 100 points.
        Assert.Equal(("1", "100/500"), LevelIn(dialog));

        // The minus button selects the other kind of ticket.
        dialog.DoubleClick("_exchangeButton").Find<Button>("_minusButton").Click();
        // The question was opened for the first kind of ticket and must keep it, although the
        // dialog behind it now shows the gilded ones.
        Assert.Contains("6 × Season Ticket", _game.PopUp.Text);
        Assert.Equal("Gilded Season Ticket", dialog.Text("_ticketNameText"));
        _game.Accept();
        _game.Step(0.1);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal(0, amount.Value);
        // One of seven plain tickets is left and the gilded ones are untouched, so the kind named
        // in the question was taken.
        Assert.Equal(1, _game.Player.Bags.Count(Season.TICKET));
        Assert.Equal(7, _game.Player.Bags.Count(Season.GILDED_TICKET));
        Assert.Equal(("1", "100/500"), LevelIn(Window));

        // The open window updates when tickets leave the inventory.
        _game.Player.Bags.Take(new Thing(Season.GILDED_TICKET, 2));
        _game.Step();
        // One plain ticket and five gilded ones remain.
        Assert.Equal("6", Window.Text("_totalTicketsText"));
    }

    [Fact]
    public void The_exchange_shows_a_warning_if_the_server_lists_no_tickets()
    {
        const bool MAY_EXCHANGE = true;

        _game.Command("seasontickets 2");
        // The real answer would list the two tickets, so it is held back in favour of the empty
        // one below.
        _game.IgnoredCodes.Add(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION);
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        // No tickets, and level 3 with 50 of 400 points
        _game.Receive(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION, static packet =>
            packet.AddUInt8(UISeasonPassTickets.FULL).AddUInt8(0).AddUInt8(3).AddInt32(50).AddInt32(400).AddBool(MAY_EXCHANGE));
        Assert.Equal(("3", "50/400"), LevelIn(dialog));
        Assert.Equal(1, dialog.Find<Remark>("_notEnough").Alpha);
    }

    [Fact]
    public void Exchanging_the_last_tickets_resets_the_amount_and_the_preview()
    {
        _game.Command("seasontickets 2");
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        dialog.Find<NumberInput>("_amountInput").Value = 2;
        _game.Step(0.3);
        dialog.Click("_exchangeButton");
        _game.Accept();
        _game.Step(0.5);
        Assert.Equal(0, dialog.Find<NumberInput>("_amountInput").Value);
        // With an amount of 0 the preview adds nothing, so the dialog must show the same level as
        // the pass itself.
        Assert.Equal(LevelIn(Window), LevelIn(dialog));
    }

    [Fact]
    public void Unlocking_a_category_is_paid_once_and_gives_its_rewards_up_to_the_current_level()
    {
        _game.Command("season 1500");
        var dialog = OpenDialog<UISeasonPassUpgrade>("category1/_button");
        // The player has no Talverians yet.
        Assert.False(dialog.Find<Button>("_upgradeButton").Interactable);
        // The dialog belongs to the pass window and has to close with it.
        UIWindow.GetWindow<UISeasonPass>()!.Hide();
        Assert.False(TestGame.IsOpen<UISeasonPassUpgrade>());

        // The price is 500, so this would pay for two purchases, and a second payment would show
        // in the purse.
        _game.Player.Purse.Give(1000, Purse.TALVERIANS);
        OpenDialog<UISeasonPassUpgrade>("category1/_button").Click("_upgradeButton");
        _game.Accept();
        // Asks for the same category again without the button, which is gone by then. A balance of
        // 500 instead of 0 proves the refusal.
        OutPacket.Create(PacketCode.SEASON_PASS_UPGRADE).AddUInt8(1).Send();
        _game.Step(1);
        Assert.Equal(500, _game.Player.Purse[Purse.TALVERIANS]);
        // Up to level 3, the free and the paid category give two items each, and the paid one also 5 % more coins.
        Assert.Equal(4, HeldCount);
        Assert.Equal(5, Bonuses.Of(_game.Player.Person, StatBonus.Coins));
        Assert.False(dialog.IsShown || Window.Find<Button>("category1/_button").Visible);
    }

    [Fact]
    public void Selecting_another_category_closes_the_confirmation()
    {
        _game.Player.Purse.Give(2000, Purse.TALVERIANS);
        OpenDialog<UISeasonPassUpgrade>("category2/_button").Click("_upgradeButton");
        // The open question is about category 2. If it stayed while the dialog shows category 1,
        // the player could confirm something other than what is visible.
        UIWindow.Find<UISeasonPassUpgrade>()!.Show(Window.Find<UISeasonPassCategory>("category1"));
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void Dragging_one_category_scrolls_all_of_them()
    {
        var rewards = _game.Open<UISeasonPass>().Find<Element>("category0").Node.All<UISeasonPassBenefitGroup>();
        var level = Window.Node.All<UISeasonPassLevel>()[6];
        var from = rewards[6];
        var to = rewards[2];
        // Read before the drag, because the target scrolls along with everything else.
        var targetX = to.ScreenBox.MidX;
        _game.Drag(from, to);
        // The level belongs to a row that was not touched, and must have moved as far as the
        // dragged reward.
        Assert.All(new Element[] { level, from }, element => Assert.Equal(targetX, element.ScreenBox.MidX, 1.0));
        _game.Command("season 100").Step();
        // The level is looked up again, since new progress may rebuild the row. It must not scroll
        // the row back.
        Assert.Equal(targetX, Window.Node.All<UISeasonPassLevel>()[6].ScreenBox.MidX, 1.0);
    }

    [Fact]
    public void The_button_for_buying_tickets_opens_the_shop()
    {
        _game.Open<UISeasonPass>().DoubleClick("_buyTicketButton");
        _game.Step(0.5);
        Assert.Contains(_game.Locate<UIInGameShop>().Texts, static text => text.Contains("Gilded Season Ticket"));
    }

    [Fact]
    public void A_price_that_arrives_late_is_not_shown_for_another_category()
    {
        _game.IgnoredCodes.Add(PacketCode.SEASON_PASS_UPGRADE_INFORMATION);
        var dialog = OpenDialog<UISeasonPassUpgrade>("category1/_button");
        // Closes the first dialog while its price is still on the way.
        _game.PressKey(Key.Escape);
        OpenDialog<UISeasonPassUpgrade>("category2/_button");
        _game.Receive(PacketCode.SEASON_PASS_UPGRADE_INFORMATION, static packet => packet.AddUInt8(0).AddThing(Thing.Coins(5)).AddBool(true));
        _game.Step();
        // The answer on its way was for category 1, so the button must stay off, and the last
        // request must be for category 2.
        Assert.Equal((false, 2), (dialog.Find<Button>("_upgradeButton").Interactable, _game.LastSent(PacketCode.SEASON_PASS_UPGRADE_INFORMATION).GetUInt8()));
    }

    [Fact]
    public void The_quest_list_keeps_its_page_if_possible_and_ignores_updates_of_unknown_quests()
    {
        // Seventeen quests have the ids 0 to 16, so 16 is the last one, alone on page 3, and 40 is
        // not among them.
        const int KNOWN = 16, UNKNOWN = 40;

        var pager = _game.Open<UISeasonPass>().Tab(1).Find<Pager>("_questPage");
        ReceiveQuests(17);
        pager.Page = 3;
        // The same list again must not turn the page back.
        ReceiveQuests(17);
        _game.Receive(PacketCode.SEASON_PASS_QUEST_UPDATE, static packet => AddQuest(packet, KNOWN, step: 2));
        _game.Receive(PacketCode.SEASON_PASS_QUEST_UPDATE, static packet => AddQuest(packet, UNKNOWN, step: 3));
        // Eight quests fit on a page, so 17 need three. The update of an unknown quest has added
        // none.
        Assert.Equal((3, 3), (pager.Page, pager.Pages));
        Assert.Contains("2/3", Window.Texts);
        ReceiveQuests(9);
        // Nine quests need two pages. Page 3 no longer exists, so the list returns to page 1 with
        // its eight rows.
        Assert.Equal((1, 8), (pager.Page, Window.Node.All<UISeasonPassQuest>().Count(static row => row.IsOn)));
    }
}
