/*
 * Plays the daily bonus from both ends of a simulated game: the tests click windows and buttons as
 * a player would, or hand the client packets as a server would. After each action the game must be
 * stepped, because answers and windows arrive with simulated time. The results are then read from
 * the windows, from the list of sent packets and from the saved player. xUnit creates a new
 * instance for each test case and disposes it afterwards, so a changed clock, bag or setting
 * belongs to one game.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class DailyBonusTests : IDisposable
{
    const string BUTTON = "UpperButtonsDock/DailyBonus";

    /// <summary>
    /// The sword is filler that takes one slot apiece. The wings are what the test of the last gift
    /// expects as its extra.
    /// </summary>
    const ushort SWORD = 21, WINGS = 6144;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static bool IsOpen => TestGame.IsOpen<DailyBonus>();
    /// <summary>
    /// The tile must exist, or this throws. The test that disables the feature therefore asks
    /// MenuTile.Of directly.
    /// </summary>
    static bool HasNews => MenuTile.Of(MenuEntry.DailyBonus)!.HasNews;

    Locator Window => _game.Locate<DailyBonus>();
    Locator Popup => _game.Locate<DailyBonusRewardPopup>();

    /// <summary>
    /// Needs an open bonus window. The half second lets the answer arrive, so that callers can look
    /// at the reward or at the refusal at once.
    /// </summary>
    void Claim()
    {
        Window.Click("_claimButton");
        _game.Step(0.5);
    }

    [Fact]
    public void A_gift_can_be_claimed_once_a_day_even_after_a_restart()
    {
        var coins = _game.Player.Purse.Coins;
        Assert.True(HasNews);
        _game.Click(BUTTON);
        Claim();
        Assert.Contains("Coins: 3.000", Popup.Texts);
        // The bonus window stays open, but transparent, while the gift is shown.
        Assert.Equal(0, UIWindow.GetWindow<DailyBonus>()!.Alpha);

        Popup.Click("_buttonClose");
        // Closing the reward has to close the transparent bonus window behind it too, and to tell
        // the server so once.
        Assert.Equal(1, _game.CountSent(PacketCode.DAILY_BONUS_CLOSE));
        Assert.False(IsOpen || HasNews);

        _game.Restart();
        _game.Click(BUTTON);
        Assert.False(Window.Find<Button>("_claimButton").Interactable);
        // The button is disabled by now, so the packet is sent without it. This proves that the
        // server refuses a second claim itself: the purse must have grown by 3000 and not by 6000.
        OutPacket.Create(PacketCode.DAILY_BONUS_CLAIM).Send();
        _game.Step();
        Assert.Equal(coins + 3000, _game.Player.Purse.Coins);
    }

    [Fact]
    public void The_next_gift_is_announced_after_midnight()
    {
        _game.Click(BUTTON);
        Claim();
        Popup.Click("_buttonClose");
        Assert.False(HasNews);
        // Thirty seconds into the next day. The replaced clock stands still there, so the result
        // does not depend on when the test runs.
        var afterMidnight = RealTime.Clock.Date.AddDays(1).AddSeconds(30);
        RealTime.ReplaceClock(() => afterMidnight);
        _game.Step();
        Assert.True(HasNews && !IsOpen);
    }

    [Fact]
    public void The_last_gift_needs_bag_space_comes_with_the_extra_one_and_ends_the_round()
    {
        var bags = _game.Player.Bags;
        // With n free slots, n - 1 swords leave a single one, which is too little for the pearls
        // and the wings together.
        bags.Give(new Thing(SWORD, bags.FreeSlots(StorageType.Inventory).Count() - 1));
        _game.Command("bonus 7");
        Claim();
        Assert.StartsWith("Your bag is full.", _game.PopUp.Text);
        // The refusal must be complete: no pearls although one slot was free, and the gift still
        // counts as news.
        Assert.Equal((0, true), (bags.Count(ItemId.MAKERS_PEARL), HasNews));

        _game.Accept();
        _game.Step(0.5);
        _game.PressKey(Key.Escape);
        Assert.False(IsOpen);
        // Makes a second slot free, so that the same claim now succeeds.
        bags.Take(new Thing(SWORD));
        _game.Click(BUTTON);
        Claim();
        Assert.Equal((3, 1), (bags.Count(ItemId.MAKERS_PEARL), bags.Count(WINGS)));

        Popup.Click("_buttonClose");
        // As if the last gift had been claimed yesterday
        _game.Player.Character.GetSaved<DailyBonusAnswers.Round>().LastDay--;
        _game.Click(BUTTON);
        // Exactly one day may be claimable, and index 0 means that a new round has begun with its
        // first gift.
        Assert.Equal(0, Window.Node.All<DailyBonusReward>().Index().Single(static day => day.Item.IsClaimable).Index);
    }

    [Fact]
    public void The_window_opens_at_login_if_the_player_enabled_that()
    {
        Assert.False(IsOpen);
        _game.Click(BUTTON);
        Window.Click("_showOnLoginCheck");
        _game.Restart();
        Assert.True(IsOpen && Window.Find<CheckBox>("_showOnLoginCheck").Value);
    }

    [Fact]
    public void Amounts_are_formatted_by_item_type_and_the_received_login_setting_is_not_sent_back()
    {
        const long HOUR = 3600, DAY = 24 * HOUR;
        const byte TO_CLAIM = 1;
        const bool CAN_CLAIM = true, OPENS = true, SHOWS_ON_LOGIN = true;

        // The first three gifts cover the three ways to show an amount. Coins and experience are
        // cut and not rounded: 1,500,000 becomes 1M and 2500 becomes 2K, while the potions show
        // their count.
        Thing[] gifts =
        [
            Thing.Coins(1_500_000), new(ItemId.BRIGHT_PEARL) { Experience = 2500 }, new(ItemId.HEALING_POTION, 20),
            // Makes ten gifts, two more than the window shows.
            .. Enumerable.Repeat(new Thing(SWORD), 7),
        ];
        _game.Receive(PacketCode.DAILY_BONUS_DATA, packet =>
        {
            packet.AddInt64(2 * HOUR).AddInt64(DAY).AddBool(CAN_CLAIM).AddInt32(gifts.Length);
            foreach (var gift in gifts) packet.AddUInt8(TO_CLAIM).AddThing(gift);
            packet.AddBool(OPENS).AddBool(SHOWS_ON_LOGIN);
        });
        Assert.Equal(
            "Day 1 x 1M Day 2 x 2K Day 3 x 20 Day 4 x 1 Day 5 x 1 Day 6 x 1 Day 7 x 1 Extra x 1", Window.Text("_dailyBonusRewards"));
        Assert.Equal("The next gift comes in 2 hours.<br>The round ends in 1 day.", Window.Text("_disclaimerText"));
        // A minute later 7200 seconds have become 7140, which is 1 hour 59 minutes, without
        // another packet.
        _game.Step(60);
        Assert.Equal("The next gift comes in 1 hour 59 minutes.<br>The round ends in 23 hours 59 minutes.", Window.Text("_disclaimerText"));
        Assert.Equal(7, Window.Node.All<DailyBonusReward>().Count(static day => day.IsClaimable));
        // Setting the check box from the packet must not look like a click by the player, which
        // would send the setting back.
        Assert.Equal(0, _game.CountSent(PacketCode.DAILY_SET_SHOW));
    }

    [Fact]
    public void Disabling_the_feature_removes_all_of_its_elements()
    {
        _game.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.LoginBonus));
        // This command would otherwise open the window, as the test of the last gift relies on.
        _game.Command("bonus 1");
        Assert.Null(MenuTile.Of(MenuEntry.DailyBonus));
        Assert.DoesNotContain(Game.Scene!.All<Element>(), static element => element is DailyBonus or DailyBonusButton or UiDailyButtonState);
    }

    [Theory]
    [InlineData(PacketCode.DAILY_BONUS_OPEN, BUTTON)]
    [InlineData(PacketCode.DAILY_STATUS, "SignsDock/UiDailyButtonState")]
    public void The_server_can_hide_each_button(ushort code, string path)
    {
        var button = _game.Find<HudButton>(path);
        Assert.True(button.Visible);
        _game.Receive(code, static packet => packet.AddBool(false));
        Assert.False(button.Visible);
    }
}
