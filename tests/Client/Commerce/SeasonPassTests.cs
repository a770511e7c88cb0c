using Talveria.Client.Commerce;
using Talveria.Client.Ui;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class SeasonPassTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Sight Window => _game.Look<UISeasonPass>();
    Pass Pass => Pass.Of(_game.Player);
    int Held => _game.Player.Character.Kept<GremoryAnswers.Shelf>().Parcels.Count;

    static (string, string) LevelIn(Sight sight) => (sight.Find<Badge>("_levelBadge").Text, sight.Find<Bar>("_experienceBar").Text);

    Sight OpenDialog<T>(string button) where T : Panel
    {
        _game.Open<UISeasonPass>().Click(button);
        _game.Step(0.3);
        return _game.Look<T>();
    }

    /// <summary>Sends two modules: one that the client does not know, and the list of quests.</summary>
    void ReceiveQuests(int count) => _game.Receive(PacketCode.SEASON_PASS_INFORMATION, packet => packet
        .AddUInt8(0).AddUInt8(2).AddUInt8(77).AddUInt8(UISeasonPass.QUEST_LIST)
        .AddList(Enumerable.Range(0, count), id => AddQuest(packet, id, step: 1)).AddInt64(60));

    /// <summary>Writes a quest of three steps that is under way: four of its nine kills are done. A step brings 11 points, so all bring 33.</summary>
    static void AddQuest(OutPacket packet, int id, byte step) =>
        new Goal(Deed.KILL, [], 9).Write(packet.AddUInt8((byte)id).AddInt32(11), 4).AddUInt8(step).AddUInt8(3).AddInt32(33).AddUInt8(1);

    [Fact]
    public void Deeds_climb_the_pass_and_its_rewards_are_held_once()
    {
        _game.Open<UISeasonPass>().Tab(1);
        _game.Command("deed kill 0 30").Step();
        Assert.Equal(("0", "60/500"), LevelIn(Window));
        Assert.Contains("2/5", Window.Texts);
        // Kills beyond the last step bring nothing more.
        _game.Command("deed kill 0 900").Command("deed kill 0 900").Command("deed event 0 2").Step();
        Assert.Equal(("1", "100/500"), LevelIn(Window));
        Assert.Contains("Done", Window.Texts);
        Assert.Equal(1, Held);
        Assert.Single(Window.Find<Element>("category0").Node.All<UISeasonPassBenefit>(), static reward => !reward.IsDim);

        _game.Restart();
        _game.Command("deed event 0 2").Command("season 1").Open<UISeasonPass>();
        Assert.Equal(("1", "101/500"), LevelIn(Window));
        Assert.Equal(1, Held);
        _game.Command("season 15000").Step();
        Assert.Equal(("30", ""), LevelIn(Window));
        Assert.False(Window.Find<Button>("_useTicketButton").Interactable);
    }

    [Theory]
    [InlineData(500, true)]
    [InlineData(1500, false)]
    public void A_level_that_brings_nothing_promises_nothing(int experience, bool brings)
    {
        _game.Command($"season {experience - 1}");
        _game.Player.Did(Deed.KILL, 0, 30);
        _game.Step(0.1);
        Assert.Equal(brings, _game.Look("UIEventMessage").Texts.Any(static text => text.Contains("held for you")));
    }

    [Fact]
    public void A_new_season_begins_at_nothing_and_leaves_what_is_held()
    {
        _game.Command("season 1500");
        var pass = Pass;
        pass.Number--;
        pass.Day--;
        pass.Lane = 2;
        Assert.Equal(0, Growth.Of(_game.Player.Person, Gift.Coins));
        Assert.Equal(0, Pass.Experience);
        Assert.Equal(0, Pass.Lane);
        Assert.Equal(2, Held);
    }

    [Fact]
    public void Escape_closes_what_lies_on_top_also_after_a_press_on_the_window_behind_it()
    {
        _game.Command("seasontickets 2");
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        dialog.Find<NumberInput>("_amountInput").Value = 2;
        _game.Step(0.3);
        dialog.Click("_exchangeButton");

        FocusBehindAndEscape();
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.True(TestGame.IsOpen<UISeasonPassTickets>());

        FocusBehindAndEscape();
        Assert.False(TestGame.IsOpen<UISeasonPassTickets>());
        Assert.True(TestGame.IsOpen<UISeasonPass>());

        void FocusBehindAndEscape()
        {
            UIWindow.GetWindow<UISeasonPass>()!.Focus();
            _game.Strike(Key.Escape);
            _game.Step(0.4);
        }
    }

    [Fact]
    public void Tickets_are_previewed_and_exchanged_as_they_were_confirmed()
    {
        _game.Command("seasontickets 7");
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        var amount = dialog.Find<NumberInput>("_amountInput");
        var button = dialog.Find<Button>("_exchangeButton");
        var tooFew = dialog.Find<Remark>("_notEnough");
        foreach (var (value, isPossible, isShort) in new[] { (0, false, false), (8, false, true), (6, true, false) })
        {
            amount.Value = value;
            Assert.False(button.Interactable);
            _game.Step(0.1);
            Assert.Equal((isPossible, isShort), (button.Interactable, tooFew.Alpha > 0));
        }
        Assert.Equal(("1", "100/500"), LevelIn(dialog));

        dialog.DoubleClick("_exchangeButton").Find<Button>("_minusButton").Click();
        Assert.Contains("6 × Season Ticket", _game.PopUp.Text);
        Assert.Equal("Gilded Season Ticket", dialog.Text("_ticketNameText"));
        _game.Accept();
        _game.Step(0.1);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal(0, amount.Value);
        Assert.Equal(1, _game.Player.Bags.Count(Season.TICKET));
        Assert.Equal(7, _game.Player.Bags.Count(Season.GILDED_TICKET));
        Assert.Equal(("1", "100/500"), LevelIn(Window));

        // Tickets that are sold while the window is open count no longer.
        _game.Player.Bags.Take(new Thing(Season.GILDED_TICKET, 2));
        _game.Step();
        Assert.Equal("6", Window.Text("_totalTicketsText"));
    }

    [Fact]
    public void The_exchange_says_that_there_is_no_kind_of_ticket()
    {
        _game.Command("seasontickets 2");
        _game.Unanswered.Add(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION);
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        // No kind of ticket, but level 3 with 50 of 400 points
        _game.Receive(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION, static packet =>
            packet.AddUInt8(0).AddUInt8(0).AddUInt8(3).AddInt32(50).AddInt32(400).AddBool(true));
        Assert.Equal(("3", "50/400"), LevelIn(dialog));
        Assert.Equal(1, dialog.Find<Remark>("_notEnough").Alpha);
    }

    [Fact]
    public void After_the_last_ticket_the_exchange_shows_what_is_true()
    {
        _game.Command("seasontickets 2");
        var dialog = OpenDialog<UISeasonPassTickets>("_useTicketButton");
        dialog.Find<NumberInput>("_amountInput").Value = 2;
        _game.Step(0.3);
        dialog.Click("_exchangeButton");
        _game.Accept();
        _game.Step(0.5);
        Assert.Equal(0, dialog.Find<NumberInput>("_amountInput").Value);
        Assert.Equal(LevelIn(Window), LevelIn(dialog));
    }

    [Fact]
    public void A_lane_is_paid_once_and_brings_what_was_reached()
    {
        _game.Command("season 1500");
        var dialog = OpenDialog<UISeasonPassUpgrade>("category1/_button");
        Assert.False(dialog.Find<Button>("_upgradeButton").Interactable);
        UIWindow.GetWindow<UISeasonPass>()!.Hide();
        Assert.False(TestGame.IsOpen<UISeasonPassUpgrade>());

        _game.Player.Purse.Give(1000, Purse.TALVERIANS);
        OpenDialog<UISeasonPassUpgrade>("category1/_button").Click("_upgradeButton");
        _game.Accept();
        OutPacket.Create(PacketCode.SEASON_PASS_UPGRADE).AddUInt8(1).Send();
        _game.Step(1);
        Assert.Equal(500, _game.Player.Purse[Purse.TALVERIANS]);
        // Up to the third level, the free lane and the paid one bring two things each, and the paid one 5 % more coins.
        Assert.Equal(4, Held);
        Assert.Equal(5, Growth.Of(_game.Player.Person, Gift.Coins));
        Assert.False(dialog.IsShown || Window.Find<Button>("category1/_button").Visible);
    }

    [Fact]
    public void The_question_about_a_lane_goes_when_another_lane_is_priced()
    {
        _game.Player.Purse.Give(2000, Purse.TALVERIANS);
        OpenDialog<UISeasonPassUpgrade>("category2/_button").Click("_upgradeButton");
        UIWindow.Find<UISeasonPassUpgrade>()!.Show(Window.Find<UISeasonPassCategory>("category1"));
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void A_drag_on_any_lane_moves_all_of_them()
    {
        var rewards = _game.Open<UISeasonPass>().Find<Element>("category0").Node.All<UISeasonPassBenefitGroup>();
        var level = Window.Node.All<UISeasonPassLevel>()[6];
        var from = rewards[6];
        var to = rewards[2];
        var goal = to.ScreenBox.MidX;
        _game.Drag(from, to);
        Assert.All(new Element[] { level, from }, moved => Assert.Equal(goal, moved.ScreenBox.MidX, 1.0));
        _game.Command("season 100").Step();
        Assert.Equal(goal, Window.Node.All<UISeasonPassLevel>()[6].ScreenBox.MidX, 1.0);
    }

    [Fact]
    public void Tickets_are_to_be_had_in_the_shop()
    {
        _game.Open<UISeasonPass>().DoubleClick("_buyTicketButton");
        _game.Step(0.5);
        Assert.Contains(_game.Look<UIInGameShop>().Texts, static text => text.Contains("Gilded Season Ticket"));
    }

    [Fact]
    public void A_late_price_is_not_shown_for_another_lane()
    {
        _game.Unanswered.Add(PacketCode.SEASON_PASS_UPGRADE_INFORMATION);
        var dialog = OpenDialog<UISeasonPassUpgrade>("category1/_button");
        _game.Strike(Key.Escape);
        OpenDialog<UISeasonPassUpgrade>("category2/_button");
        _game.Receive(PacketCode.SEASON_PASS_UPGRADE_INFORMATION, static packet => packet.AddUInt8(0).AddThing(Thing.Coins(5)).AddBool(true));
        _game.Step();
        Assert.Equal((false, 2), (dialog.Find<Button>("_upgradeButton").Interactable, _game.LastSent(PacketCode.SEASON_PASS_UPGRADE_INFORMATION).GetUInt8()));
    }

    [Fact]
    public void Quests_keep_their_page_while_it_exists_and_only_known_ones_change()
    {
        const int KNOWN = 16, UNKNOWN = 40;

        var pager = _game.Open<UISeasonPass>().Tab(1).Find<Pager>("_questPage");
        ReceiveQuests(17);
        pager.Page = 3;
        ReceiveQuests(17);
        _game.Receive(PacketCode.SEASON_PASS_QUEST_UPDATE, static packet => AddQuest(packet, KNOWN, step: 2));
        _game.Receive(PacketCode.SEASON_PASS_QUEST_UPDATE, static packet => AddQuest(packet, UNKNOWN, step: 3));
        Assert.Equal((3, 3), (pager.Page, pager.Pages));
        Assert.Contains("2/3", Window.Texts);
        ReceiveQuests(9);
        Assert.Equal((1, 8), (pager.Page, Window.Node.All<UISeasonPassQuest>().Count(static row => row.IsOn)));
    }
}
