/*
 * Tests achievements, daily tasks and play-time rewards from both sides, the realm's saved state
 * and the client's windows. Commands such as "deed" and "level" create progress, clicks or
 * handmade packets claim the rewards, and Restart shows what was saved. Achievements and Dailies
 * open their window on each use, so they also work after a restart. Where a test needs a state
 * that is hard to play to, it edits the saved object or sends the client a packet.
 */
using Talveria.Client;
using Talveria.Client.Quests;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Tests achievements and daily rewards, which share their list rows and banner.</summary>
public sealed class AchievementTests : IDisposable
{
    const ushort BLADE = 21;

    /// <summary>The reward for the daily task of defeating 30 monsters.</summary>
    const int DAILY_COINS = 5000;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Locator Achievements => _game.Open<UIAchievement>();
    Locator Dailies => _game.Open<UIDailyQuest>();
    /// <summary>
    /// The balance in the realm, not the number that the client displays.
    /// </summary>
    long Coins => _game.Player.Purse.Coins;

    [Fact]
    public void Tiers_can_be_claimed_only_once_and_in_order()
    {
        var coins = Coins;
        _game.Command("level 10");
        // Tier 1 must be claimed first.
        AssertRefused(tier: 2, "You have not reached this yet.");

        _game.Restart();
        _game.Click("SignsDock/Achievements");
        Achievements.Click("_button");
        // Tier 1 is claimed now, so the row has moved on to the next tier, which level 10 has
        // reached as well.
        Assert.StartsWith("Reach level 10 10/10", Achievements.Text("UIAchievementItem"), StringComparison.Ordinal);
        Achievements.Click("_claimAllButton");
        Assert.Equal("Points: <b>30</b>", Achievements.Text("_pointsText"));
        Assert.False(_game.Locate<UIAchievementNotificationButton>().IsShown);

        _game.Restart();
        // The claims were saved, so the realm still refuses a second payment after the restart.
        AssertRefused(tier: 1, "You already have this reward.");
        // Each of the two tiers has paid once.
        Assert.Equal(coins + 3000 + 6000, Coins);
        Assert.Equal(2, Achievements.Tab(1).Texts.Count(static text => text.StartsWith("Reached on")));

        void AssertRefused(uint tier, string refusal)
        {
            const uint LEVELS = 2;

            // Sends the claim without the window, so the realm's own check is tested whatever the
            // window offers. The pop-up is closed afterwards to let the next one be read.
            OutPacket.Create(PacketCode.ACHIEVEMENTS_CLAIM).AddUInt32(LEVELS).AddUInt32(tier).Send();
            _game.Step();
            Assert.Equal(refusal, _game.PopUp.Text);
            _game.Accept();
        }
    }

    [Fact]
    public void A_claim_can_be_repeated_after_a_timeout_or_a_refusal()
    {
        var bags = _game.Player.Bags;
        // Give returns false when no further blade fits, so the loop ends with a full bag and a
        // reward has no room.
        while (bags.Give(new Thing(BLADE))) { }
        _game.Command("deed chest 0 5");
        _game.IgnoredCodes.Add(PacketCode.ACHIEVEMENTS_CLAIM);
        var window = Achievements.Click("_button");
        // The first claim gets no answer. After the timeout the button must work again, or the
        // next click would do nothing.
        _game.Step(Request.TIMEOUT + 1);
        _game.IgnoredCodes.Clear();

        window.Click("_button");
        _game.Step();
        Assert.Equal("Your bag is full.", _game.PopUp.Text);
        _game.Accept();

        // One free slot is enough for the crate. A count of exactly 1 shows that the two failed
        // claims do not pay later.
        bags.Take(new Thing(BLADE));
        Achievements.Click("_button");
        Assert.Equal(1, bags.Count(ItemId.CRATE));
    }

    [Fact]
    public void Clicking_a_tab_again_repeats_a_request_that_timed_out()
    {
        _game.IgnoredCodes.Add(PacketCode.DAILY_PLAYTIME_DATA);
        Dailies.Click("_playTimeTab");
        _game.Step(Request.TIMEOUT + 1);
        _game.IgnoredCodes.Clear();
        Assert.Empty(Dailies.Shown<UIAchievementItem>());
        // This tab is selected already, so the click changes no tab and must still send the
        // request again.
        Dailies.Click("_playTimeTab");
        Assert.NotEmpty(Dailies.Shown<UIAchievementItem>());
    }

    [Fact]
    public void Claiming_everything_on_a_page_shows_the_achievements_that_are_left()
    {
        // One more than a page holds, so the second page has a single row. Claiming it leaves five
        // rows, and claiming those leaves none.
        const int PER_PAGE = 5, LEFT = PER_PAGE + 1;

        var stands = _game.Player.Character.GetSaved<AchievementAnswers.Stands>().ById;
        foreach (var tiers in Catalogue.Read<RewardedGoal>("Achievements").GroupBy(static goal => goal.Id))
        {
            var last = tiers.Last();
            // Gives each achievement its full amount. Ids above 6 have their last tier claimed and
            // are finished, while ids up to 6 have only that tier left to claim.
            stands[last.Id] = new() { Amount = last.Needed, Claimed = last.Id > LEFT ? last.Tier : last.Tier - 1 };
        }
        var window = Achievements.Click("_page/_next");
        Assert.Single(window.Shown<UIAchievementItem>());
        window.Click("_button");
        _game.Step();
        // The second page became empty by the claim, so the window must have gone back to the full
        // first page.
        Assert.Equal(PER_PAGE, window.Shown<UIAchievementItem>().Count());

        for (var i = 0; i < PER_PAGE; i++) window.Click("_button");
        _game.Step();
        Assert.Contains("No achievements here", window.Texts);
    }

    [Fact]
    public void An_empty_last_page_requests_the_previous_one()
    {
        // The answer describes page 3 of 2 without any rows, as if the list had become shorter
        // since the request. The client must then ask for page 2.
        const int PAGE = 3, PAGES = 2;
        const byte ROWS = 0;

        _ = Achievements;
        _game.Receive(PacketCode.ACHIEVEMENTS_DATA, static packet => packet
            .AddInt32(0).AddBool(false).AddUInt8(UIAchievement.COMPLETED_LIST).AddInt32(PAGE).AddInt32(PAGES).AddUInt8(ROWS));
        _game.Step();
        var request = _game.LastSent(PacketCode.ACHIEVEMENTS_DATA);
        // The getters read the packet in the order in which it was written: first the list, then
        // the page.
        Assert.Equal(UIAchievement.COMPLETED_LIST, request.GetUInt8());
        Assert.Equal(PAGE - 1, request.GetInt32());
    }

    [Fact]
    public void Banners_appear_one_after_another_but_not_for_the_hero_command()
    {
        Assert.False(_game.Command("hero").Locate<UIAchievementMessage>().IsShown);
        // Thirty kills pass two goals at once, 25 for the achievement and 30 for the daily task.
        // The second banner must wait for the first.
        var banner = _game.Command("deed kill 0 30").Locate<UIAchievementMessage>();
        Assert.Equal(["Achievement reached", "Tier 1", "Drive off 25 beasts"], banner.Texts);
        _game.Step(3.6);
        Assert.Equal(["Daily task done", "Drive off 30 beasts"], banner.Texts);
        _game.Step(4);
        Assert.False(banner.IsShown);
    }

    [Fact]
    public void A_daily_task_pays_once_a_day_and_adds_to_the_weekly_points()
    {
        var coins = Coins;
        Assert.Contains("0/30", Dailies.Texts);
        _game.Command("deed kill 0 30");
        Assert.True(_game.Locate<DailiesButton>().IsShown);
        Assert.Contains("Today: 1 of 4 tasks", Dailies.Text("_pointsText"));
        Dailies.Click("_button");
        Assert.Contains("Done for today", Dailies.Texts);
        Assert.False(_game.Locate<DailiesButton>().IsShown);

        _game.Restart();
        // The same task is done a second time on the same day. It must not become claimable again,
        // so the coins grow by one reward only.
        _game.Command("deed kill 0 30");
        OutPacket.Create(PacketCode.DAILY_QUEST_CLAIM).Send();
        _game.Step();
        Assert.Equal(coins + DAILY_COINS, Coins);
        Assert.Equal("This task is not finished yet.", _game.PopUp.Text);
        _game.Accept();

        var slate = _game.Player.Character.GetSaved<DailyAnswers.Slate>();
        // Moves the saved day back by one, so the next deed is counted for a new day and the task
        // can be done again.
        slate.Day--;
        // One more task completes the 100 points for the first weekly gift, which is 25,000 coins.
        slate.Points = 75;
        _game.Command("deed kill 0 30");
        Assert.Contains("This week: 100 of 400", Dailies.Text("_pointsText"));
        // One click claims the daily 5,000 and the weekly 25,000 coins. With the first day's
        // reward this makes 35,000 in all.
        Dailies.Click("_claimAllButton");
        Assert.Equal(coins + 2 * DAILY_COINS + 25_000, Coins);
        Assert.False(Dailies.Find<Button>("_claimAllButton").Interactable);
    }

    [Fact]
    public void A_reward_that_is_not_claimed_by_midnight_is_held_for_the_player()
    {
        _game.Command("deed kill 0 30");
        _game.Player.Character.GetSaved<DailyAnswers.Slate>().Day--;
        // The next deed starts the new day.
        _game.Player.Report(Deed.MINUTE);
        // The reward does not go to the purse. It becomes a parcel on the saved shelf.
        Assert.Contains(_game.Player.Character.GetSaved<GremoryAnswers.Shelf>().Parcels, static parcel => parcel.Thing.Count == DAILY_COINS);
    }

    [Fact]
    public void The_open_window_loads_the_next_days_rewards()
    {
        const long SECONDS_LEFT = 3;

        _ = Dailies.Tab(1);
        // Leaves the page without "0/10" and with three seconds to go. When they are over, the
        // client must request the new data by itself.
        _game.Receive(PacketCode.DAILY_PLAYTIME_DATA, static packet => packet.AddUInt8(0).AddInt64(SECONDS_LEFT).AddBool(false).AddUInt8(0));
        Assert.DoesNotContain("0/10", Dailies.Texts);
        _game.Step(3.5);
        Assert.Contains("0/10", Dailies.Texts);
    }

    [Fact]
    public void A_reward_can_be_claimed_while_the_page_reloads_after_a_finished_task()
    {
        var page = Dailies;
        // The reload after the finished task gets no answer, so the page is still loading when the
        // button is clicked.
        _game.IgnoredCodes.Add(PacketCode.DAILY_QUEST_DATA);
        _game.Command("deed kill 0 30").Step(0.5);
        page.Click("_claimAllButton");
        Assert.Equal(1, _game.CountSent(PacketCode.DAILY_QUEST_CLAIM));
    }

    [Fact]
    public void Play_time_is_saved_across_a_restart()
    {
        _game.Command("deed minute 0 9");
        // These seconds do not fill a minute, so the window cannot show them. Only the reward
        // after 25 more seconds proves that they were saved.
        _game.Realm.Step(35);
        _game.Restart();
        Assert.Contains("9/10", Dailies.Tab(1).Texts);

        // 35 seconds of the tenth minute passed before the restart.
        _game.Realm.Step(25);
        var potions = _game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION);
        Dailies.Click("_button");
        Assert.Equal(potions + 20, _game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION));
    }

    [Fact]
    public void The_server_can_lock_or_disable_the_pages()
    {
        const byte FIRST_LAMP = 1;

        _ = Dailies;
        _game.Receive(PacketCode.DAILY_QUEST_DATA, static packet => packet.AddUInt8(FIRST_LAMP));
        Assert.Contains("Daily tasks open after the quest \"The First Lamp\".", Dailies.Texts);
        _game.PressKey(Key.Escape);

        _game.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.DailyQuest));
        Assert.Contains("Play for 10 minutes", Dailies.Texts);
        // This packet names only the second feature, yet the menu entry disappears. The feature
        // disabled before must therefore stay disabled.
        _game.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.DailyPlaytime));
        Assert.Null(MenuTile.Of(MenuEntry.Dailies));

        // The menu entry is also missing if both pages were disabled before the world loaded.
        _game.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.DailyQuest).AddInt32((int)FeatureId.DailyPlaytime));
        // The new scene is created after the packet, so its menu must be built from what the
        // client has remembered.
        Game.ChangeScene(static () => Scenes.Create(SceneID.Gameplay));
        _game.Step(0.3);
        Assert.Null(MenuTile.Of(MenuEntry.Dailies));
    }
}
