/*
 * Exercises tournaments from the client's side: registering, staking, being called, fighting or
 * watching a match, and the windows that show it. Except for the cropping test, each test starts a
 * TestGame in town and drives it by clicks, by typed commands or by packets built by hand. Open
 * leads through the list to the window of a cup, Win fights out a match that has been entered, and
 * ReceiveTabs opens the window without the list. Many results appear only as game time passes, so
 * steps and waits stand between an action and its check.
 */
using SkiaSharp;
using Talveria.Client.Events;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;
using static Talveria.Client.Events.TournamentTab;
using static Talveria.Client.Events.UiTournamentInfo;

namespace Talveria.Tests.Client;

public class TournamentTests
{
    /// <summary>The indexes of the cups.</summary>
    const int GAMES = 0, DUELS = 1, STAKES = 2, REGATTA = 3;

    /// <summary>
    /// Asks the realm afresh on each call instead of keeping a bracket, so a check made after a
    /// match or a restart does not rest on an older reference.
    /// </summary>
    static Bracket BracketOf(TestGame game, int cup) => game.Realm.Get<Tournaments>().BracketOf(game.Player, Cup.All[cup]);

    /// <summary>Opens the window of a cup and, optionally, one of its tabs.</summary>
    static Locator Open(TestGame game, int cup, TournamentTab? tab = null)
    {
        var list = game.Open<UiTournaments>();
        // The row is found by the cup's displayed name, and First throws if the list has no such
        // row. The steps before and after give each window time to appear before something in it
        // is looked up.
        game.Step(0.3).Click(list.Node.All<ListEntry>().First(row => $"{row.Title.Text}" == $"{Cup.All[cup].Name}"));
        game.Step(0.3).Click("UiTournaments/_actionButton");
        var window = game.Step(0.5).Locate<UiTournamentInfo>();
        // Tabs are addressed by the name of their enum value, so SpectateMatchTab is clicked as
        // "SpectateMatchTab".
        if (tab is not null) window.Click($"{tab}");
        game.Step(0.3);
        return window;
    }

    /// <summary>Wins the match that the player has entered, and waits until the player is back.</summary>
    static void Win(TestGame game, ushort home = World.TOWN)
    {
        // A match must already have been entered by click or command, because the wait ends only
        // on the map of the fight and the lines below need a bout with the player in it.
        game.AwaitMap(EventMaps.DRY_DOCK);
        var bout = game.Realm.Get<RingFights>().Bout!;
        var side = bout.SideOf(game.Player)!.Value;
        // Each pass kills the foes that are alive at that moment and then lets half a second go
        // by. While all of them are down, a pass kills nobody and only moves time on, until the
        // player's side has reached the goal.
        while (bout.Score[side] < bout.Goal)
        {
            var foes = bout.Fighters.Where(fighter => fighter.Side != side && !fighter.Person!.IsDead);
            foreach (var foe in foes) game.Realm.World.Kill(foe.Person!, game.Player.Person);
            game.Step(0.5);
        }
        game.AwaitMap(home);
    }

    /// <summary>
    /// Searches the whole interface for a visible button, so a button that exists but is hidden
    /// counts as no call.
    /// </summary>
    static bool IsCalled => Game.Root.All<TournamentNotificationButton>().Any(static button => button.Visible);

    [Fact]
    public void A_player_pays_the_fee_enters_and_wins_three_matches_and_gets_the_prize_once()
    {
        var cup = Cup.All[DUELS];
        using var game = TestGame.InTown();
        game.Player.Purse.Give(5000);
        // Taken after the gift and before the fee, as the base for both balance checks below.
        var coins = game.Player.Purse.Coins;
        var window = Open(game, DUELS).Click("_registerButton");
        Assert.Equal("You are registered. Good luck!", game.Step(0.5).PopUp.Text);
        game.Accept();
        Assert.Contains("You are on the list", window.Texts);
        Assert.Equal(coins - cup.Coins, game.Player.Purse.Coins);

        // Restarting between registration and call shows that the registration outlives the
        // session. The call must then come by itself within 100 seconds.
        game.Restart();
        game.WaitUntil(static () => IsCalled, seconds: 100);
        // The inventory is opened so that the check after the warp can show that entering a match
        // closes other windows too.
        UIWindow.Open(WindowId.Inventory);
        game.Open<UiTournaments>().Driver.Click(Game.Root.All<TournamentNotificationButton>().Single());
        Assert.True(game.Locate<UiTournamentInfo>().Find<Button>("_enterButton").IsOn);
        Open(game, DUELS).Click("_enterButton");
        game.Accept();
        game.AwaitMap(EventMaps.DRY_DOCK);
        // One assertion covers three conditions: the call, the tournament window and any other
        // open window must all be gone.
        Assert.False(IsCalled || game.Locate<UiTournamentInfo>().IsShown || UIWindow.IsWindowOpen());

        Win(game);
        Assert.False(IsCalled);
        // Starts at 1 because the first match was entered through the window and is already won.
        // The command enters the remaining ones, which makes Bracket.ROUNDS wins in all.
        for (var round = 1; round < Bracket.ROUNDS; round++)
        {
            game.Command("event tournament");
            Win(game);
        }
        game.WaitUntil(() => BracketOf(game, DUELS).State == TournamentState.Finish);
        // The simulated entrants must have fought as well: a tally without bouts would mean that
        // their results were not recorded.
        Assert.All(BracketOf(game, DUELS).Entrants.Where(static one => !one.IsOwn),
            one => Assert.NotEqual(0, Tally.Of(game.Realm, null, one.Hands[0].Name).Bouts));

        game.Restart();
        // The fee is taken once and CoinsPerWin is paid once for each round won. Checking after
        // another restart would also reveal a prize that is paid again on loading.
        Assert.Equal(coins - cup.Coins + Bracket.ROUNDS * cup.CoinsPerWin, game.Player.Purse.Coins);
        Assert.Equal(Bracket.ROUNDS, game.Player.Character.GetSaved<Tally>().Wins);
        Assert.Equal(1, game.Player.Character.GetSaved<Tally>().Cups);
        // Single fails on no mail as well as on two, so it also guards against a letter sent
        // twice.
        Assert.Single(game.Player.Character.GetSaved<MailAnswers.Mailbox>().Mails, static mail => mail.Letter.Subject == "Duel of the Dry Sea");
        var bracket = Open(game, DUELS).Find<BracketView>("_bracket");
        game.WaitUntil(() => bracket.Sprite is not null);
    }

    [Theory]
    [InlineData("level 1")]
    [InlineData("hero")]
    public void A_match_can_be_won_by_clicks_alone(string growth)
    {
        using var game = TestGame.InTown();
        game.Command(growth).Command("event tournament");
        game.AwaitMap(EventMaps.DRY_DOCK);
        var player = new SlowPlayer(game);
        // Plays through a SlowPlayer rather than through Win, which kills foes directly. It goes
        // on until the realm has dropped the bout, and the bracket must then show exactly one win.
        player.Play(me => player.NearestEnemyOf(me, 20), () => game.Realm.Get<RingFights>().Bout is null);
        Assert.Equal(1, BracketOf(game, DUELS).WinsOf(BracketOf(game, DUELS).PlayerEntrant()!));
    }

    [Theory]
    [InlineData(EventMaps.PROVING_DEEP)]
    [InlineData(EventMaps.CROWN_ATOLL)]
    public void A_match_can_be_entered_from_the_castles_maps_and_leads_back_there(ushort home)
    {
        using var game = TestGame.InTown();
        // The player has to stand on the other map before the match is entered, since Win waits
        // for a return to that map and not to the town.
        game.Realm.World.Warp(game.Player, home);
        game.AwaitMap(home);
        game.Command("event tournament");
        Win(game, home);
    }

    [Fact]
    public void A_stake_is_limited_can_be_raised_and_is_refunded_before_the_draw()
    {
        using var game = TestGame.InTown();
        game.Player.Character.Level = 10;
        game.Player.Purse.Give(500_000);
        var window = Open(game, STAKES);
        // The window is already open when these 7 coins arrive, so the check of Max shows that the
        // input follows the purse.
        game.Player.Purse.Give(7);
        game.Step(0.5);
        var coins = game.Player.Purse.Coins;
        Assert.Equal(coins, window.Find<NumberInput>("_amountInput").Max);
        // All stakes together may not exceed 100,000, so the second of these is refused.
        foreach (var (stake, paid) in ((int, int)[])[(60_000, 60_000), (50_000, 60_000), (40_000, 100_000)])
        {
            // Holds at the start of each pass: the button is off until an amount is entered, and
            // off again after a stake was accepted or refused.
            Assert.False(window.Find<Button>("_registerButton").Interactable);
            window.Find<NumberInput>("_amountInput").Value = stake;
            window.Click("_registerButton");
            game.Step(0.5).Accept();
            // The second number of each pair is the total paid so far. 60,000 is taken; 50,000
            // more would make 110,000, so the total stays at 60,000; 40,000 more makes exactly
            // 100,000, which is still allowed.
            Assert.Equal(coins - paid, game.Player.Purse.Coins);
        }

        window.Click($"{LeaveTournamentTab}").Click("_leaveButton");
        // The pop-up has a single check box, which is ticked before the pop-up is accepted.
        game.Step(0.5).Click(game.PopUp.Node.All<CheckBox>().Single());
        game.Accept();
        game.Step(0.5);
        // Both accepted stakes come back, 60,000 and 40,000, and with nothing left to withdraw the
        // tab for leaving is locked.
        Assert.Equal(coins, game.Player.Purse.Coins);
        Assert.False(window.Find<ListRow>($"{LeaveTournamentTab}").Interactable);
    }

    [Fact]
    public void A_full_guild_refuses_a_player_and_a_small_one_accepts()
    {
        using var game = TestGame.InTown();
        // The first premade team turns the player down. The same window is then used for the
        // eighth, so a refusal must not block another attempt.
        var window = Open(game, GAMES).Click("_premades/1").Click("_registerButton");
        Assert.Equal("This team does not take you on.", game.Step(0.5).PopUp.Text);
        game.Accept();
        window.Click("_premades/8").Click("_registerButton");
        game.Step(0.5).Accept();

        game.Command("event tournament");
        game.AwaitMap(EventMaps.DRY_DOCK);
        // Both sides must be at full strength, although the player is the only real person here.
        Assert.Equal(2 * Cup.All[GAMES].TeamSize, game.Realm.Get<RingFights>().Bout!.Fighters.Count);
        Assert.Contains(game.Step(6).Locate("UIUpperTimer").Texts, static text => text.Contains("Far Sails: 0"));
    }

    [Fact]
    public void Two_simulated_players_join_a_guild_that_has_only_one_member()
    {
        using var game = TestGame.InTown();
        game.Command("found");
        // Leaves only members that are characters, so the guild is too small for a team and the
        // free places have to be filled.
        game.Realm.Get<Guilds>().Of(game.Player)!.Members.RemoveAll(static member => !member.IsCharacter);
        // The command counts cups from 1, while the constants above count from 0, so "cup 1" is
        // GAMES.
        game.Command("cup 1").Command("event tournament");
        game.AwaitMap(EventMaps.DRY_DOCK);
        // Counting distinct names, not fighters, makes the test fail if one member fills two
        // places.
        Assert.Equal(2 * Cup.All[GAMES].TeamSize, game.Realm.Get<RingFights>().Bout!.Fighters.DistinctBy(static one => one.Person!.Name).Count());
    }

    [Fact]
    public void The_call_to_a_match_is_repeated_every_minute_until_the_doors_close()
    {
        using var game = TestGame.InTown();
        List<string> messages = [];
        // Listening starts before the command, so that the first message is counted too.
        using var listening = ChatManager.AddMessageEvent.Listen(id => messages.Add(ChatManager.Instance.FindMessage(id)!.Message));
        // The fourth step opens the doors.
        game.Command("cup 2 4").WaitUntil(() => !IsCalled, seconds: Tournaments.DOORS_OPEN_TIME + 5);
        // One message per minute of the open time. A further one as the doors close would break
        // the equality.
        Assert.Equal(Tournaments.DOORS_OPEN_TIME / MINUTE, messages.Count(static line => line.Contains("your match")));
    }

    [Theory]
    [InlineData("warp")]
    [InlineData("link")]
    [InlineData("doors")]
    public void Leaving_or_missing_a_match_loses_it_and_cleans_everything_up(string how)
    {
        using var game = TestGame.InTown();
        // The fifth step closes the doors again.
        if (how == "doors") game.Command("cup 2 5");
        else
        {
            game.Command("event tournament");
            game.AwaitMap(EventMaps.DRY_DOCK);
            game.Leave(how);
        }
        game.AwaitMap(World.TOWN);
        // Gives late effects of the match six seconds to show before the checks for leftovers.
        game.Step(6);

        Assert.False(BracketOf(game, DUELS).IsPlayerIn());
        Assert.Null(game.Realm.Get<RingFights>().Bout);
        Assert.Equal((false, false), (IsCalled, game.Locate("UIUpperTimer").IsShown));
    }

    [Fact]
    public void A_watched_match_is_really_fought_and_its_score_is_entered_in_the_bracket()
    {
        // The index in the bracket's results, counted from 0. The row clicked below is therefore
        // number 2.
        const int MATCH = 1;

        using var game = TestGame.InTown();
        var window = Open(game, REGATTA, SpectateMatchTab);
        // No match has been picked yet, so there is nothing to watch.
        Assert.False(window.Find<Button>("_spectateButton").Interactable);
        // In packets, matches begin at 1.
        window.Click($"_matches/{MATCH + 1}").Click("_spectateButton");
        game.AwaitMap(EventMaps.DRY_DOCK);
        Assert.False(window.IsShown);
        // Kept in a variable because the realm drops its bout at the end, while the final score is
        // still needed for the comparison.
        var bout = game.Realm.Get<RingFights>().Bout!;
        game.WaitUntil(() => game.Realm.Get<RingFights>().Bout is null, seconds: 200);
        Assert.Equal(bout.Score, BracketOf(game, REGATTA).Results[MATCH]!.Score);
        game.AwaitMap(World.TOWN);
    }

    [Fact]
    public void A_text_with_an_invalid_placeholder_is_shown_as_it_is_and_does_not_break_the_list()
    {
        const int TEXT = 1, NO_TEXT = -1;
        const byte COLOR = 1;

        using var game = TestGame.InTown();
        game.AllowsMissingTexts = true;
        game.IgnoredCodes.Add(PacketCode.TOURNAMENT_SELECT);
        // "{1}" asks for a second value, but the packets below carry at most one for a text, so it
        // cannot be filled in.
        TestTexts.Load((LanguageFile.Tournament, TEXT, "{1} to go"));
        var list = game.Open<UiTournaments>();
        game.Step(0.5);
        // The fields have no names in a packet, so their order and widths must match what the
        // client reads. The first byte is the number of cups.
        game.Receive(PacketCode.TOURNAMENT_OPEN, static packet =>
        {
            packet.AddUInt8(2);
            for (uint id = 1; id <= 2; id++)
            {
                packet.AddUInt32(id).AddString($"Cup {id}");
                // The state's text and colour, then the same text with a value.
                packet.AddInt32(TEXT).AddUInt8(COLOR).AddInt32(TEXT).AddUInt8(TournamentText.WITH_VALUE).AddInt32(5);
                packet.AddBool(true);
            }
        });
        Assert.Equal(2, list.Find<Rows<TournamentModel>>("_tournaments").Count);
        game.Receive(PacketCode.TOURNAMENT_SELECT, static packet =>
        {
            packet.AddUInt32(1).AddString("Cup 1").AddString("").AddUInt8((byte)TournamentState.Register);
            packet.AddInt32(TEXT).AddUInt8(COLOR).AddInt32(NO_TEXT).AddUInt8(0).AddInt32(0);
            // No label for the countdown, the seconds until the next state, and whether there is a button.
            packet.AddString("").AddInt64(9).AddBool(true);
            // One requirement: its text, its value, and 0 for a number.
            packet.AddUInt8(1).AddInt32(TEXT).AddInt32(7).AddUInt8(0);
        });
        // The list puts "* " before the requirement and leaves the placeholder untouched, though
        // the value 7 came with it.
        Assert.Equal("* {1} to go", list.Text("_requirementsText"));
    }

    /// <summary>
    /// Plays the server's answer that opens the window: the tournament's id, the tab it should
    /// show, its name, and the tabs with their states. Without tabs the list is empty, which closes
    /// the window.
    /// </summary>
    static void ReceiveTabs(TestGame game, uint id, TournamentTab wanted, params (TournamentTab Tab, byte State)[] tabs) =>
        game.Receive(PacketCode.TOURNAMENT_INFO_REQUEST, packet => packet.AddUInt32(id).AddUInt8((byte)wanted).AddString("Cup")
            .AddList(tabs, one => packet.AddUInt8((byte)one.Tab).AddUInt8(one.State)));

    [Fact]
    public void Tabs_of_one_tournament_accumulate_and_the_first_opens_if_the_wanted_one_is_locked()
    {
        using var game = TestGame.InTown();
        ReceiveTabs(game, 77, TournamentRewards, (MatchScheduleTab, LOCKED), (ViewTournamentTeamListTab, SELECTABLE), (TournamentRewards, LOCKED), (InformationTab, HIDDEN));
        var window = game.Step(0.3).Locate<UiTournamentInfo>();
        // The wanted rewards tab is locked, so the request that went out is the one for the
        // schedule, the first tab in the list.
        Assert.Equal(77u, game.LastSent(PacketCode.TOURNAMENT_SCHEDULE_TAB).GetUInt32());

        ReceiveTabs(game, 77, EnterTab, (EnterTab, SELECTABLE));
        // The first packet gave three visible tabs and a hidden one; the second, for the same id,
        // adds one more: 3 + 1 = 4.
        Assert.Equal(4, window.Node.All<ListRow>().Count());
        game.Receive(PacketCode.TOURNAMENT_SCHEDULE_TAB, static packet => packet.AddBool(true));
        Assert.DoesNotContain("These times may still change.", window.Texts);

        // Another id starts afresh: the four rows of tournament 77 give way to the one tab sent
        // here.
        ReceiveTabs(game, 78, EnterTab, (EnterTab, SELECTABLE));
        Assert.Single(window.Node.All<ListRow>());
        ReceiveTabs(game, 78, EnterTab);
        Assert.False(game.Step(0.5).Locate<UiTournamentInfo>().IsShown);
        Assert.False(game.LastSent(PacketCode.TOURNAMENT_INFO_REQUEST).GetBool());
    }

    [Fact]
    public void The_warning_before_leaving_follows_the_language()
    {
        const int WARNING = 506;

        using var game = TestGame.InTown();
        ReceiveTabs(game, 77, LeaveTournamentTab, (InformationTab, SELECTABLE), (LeaveTournamentTab, SELECTABLE));
        var window = game.Step(0.3).Locate<UiTournamentInfo>();
        LanguageManager.GetLanguageText(LanguageFile.Tournament, WARNING)!.SetTranslation("Aviso");
        // The tab for leaving is already open with the old text, so the test goes to another tab
        // and back to have the warning built again.
        window.Click($"{InformationTab}").Click($"{LeaveTournamentTab}");
        Assert.Contains("Aviso", window.Texts);
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public void A_match_whose_time_is_up_is_requested_again_after_a_second_if_its_tab_is_open(bool isTabOpen, int repeats)
    {
        using var game = TestGame.InTown();
        // Opening the wanted tab sends the first of the requests that are counted below.
        ReceiveTabs(game, 77, EnterTab, (EnterTab, SELECTABLE), (LeaveTournamentTab, SELECTABLE));
        game.Step(0.3);
        game.Receive(PacketCode.TOURNAMENT_ENTER_TAB, static packet =>
        {
            const int MATCH = 5, NO_SCORE = -1, NO_TEXT = -1;
            packet.AddUInt32(MATCH).AddUInt8(TournamentOwnMatch.NOT_YET);
            // Each side: its id, name, colour, score and result.
            packet.AddUInt32(1).AddString("Ann").AddUInt8(1).AddInt32(NO_SCORE).AddUInt8(UiTournamentScoreContainer.OPEN);
            packet.AddUInt32(2).AddString("Bob").AddUInt8(2).AddInt32(2).AddUInt8(UiTournamentScoreContainer.WON);
            // When the doors open and close, and the seconds until then.
            packet.AddString("8:00").AddString("9:00").AddInt64(0).AddInt32(NO_TEXT);
        });
        var window = game.Locate<UiTournamentInfo>();
        // A score of -1 is shown as "-" and an open result as "---", while Bob's 2 and his win are
        // written out.
        Assert.Equal(("- Ann ---", "2 Bob Won"), (window.Text("_scoreA"), window.Text("_scoreB")));
        if (!isTabOpen) window.Click($"{LeaveTournamentTab}");

        // The packet left 0 seconds, so the time is up at once. After half a second there is still
        // just the first request; by 3.5 seconds an open tab has sent one more (1 + 1 = 2) and a
        // closed one none (1 + 0 = 1).
        game.Step(0.5);
        Assert.Equal(1, Requests());
        game.Step(3);
        Assert.Equal(1 + repeats, Requests());

        int Requests() => game.CountSent(PacketCode.TOURNAMENT_ENTER_TAB);
    }

    /// <summary><see cref="RandomBodyTests"/> does not cover these pages, because a page listens only after it was opened.</summary>
    [Fact]
    public void Random_packets_do_not_break_any_page()
    {
        using var game = TestGame.InTown();
        game.AllowsMissingTexts = true;
        // The fixed seed gives the same bodies on each run, so a failure can be repeated.
        var random = new Random(1);
        foreach (var tab in Enum.GetValues<TournamentTab>())
        {
            ReceiveTabs(game, 77, tab, (tab, SELECTABLE));
            game.Step(0.1);
            // The lower bound is exclusive, which leaves out the request for the window itself.
            // What remains is the latest request of a page, and its code is the one the page
            // listens to.
            var sent = game.Sent.Last(static packet => packet.Code is > PacketCode.TOURNAMENT_INFO_REQUEST and <= PacketCode.TOURNAMENT_REWARDS_TAB);
            foreach (var body in RandomBodyTests.Bodies(random, 30))
            {
                PacketReceiver.ReceivePacket(new(sent.Code, body));
                game.Step();
            }
            // Drawing once per tab shows that the page can still be rendered after all the random
            // bodies.
            game.Draw().Dispose();
        }
    }

    [Fact]
    public void A_bracket_shows_an_error_if_it_cannot_be_loaded_and_otherwise_zooms_within_limits()
    {
        using var game = TestGame.InTown();
        // Only the first request fails, so the second attempt below can succeed.
        game.Realm.Web.RequestsToFail = 1;
        var window = Open(game, REGATTA);
        game.WaitUntil(() => window.Texts.Contains("The bracket cannot be loaded right now."));
        Assert.DoesNotContain(window.Node.All<Spinner>(), static spinner => spinner.IsOn);

        // Leaving the tab and coming back makes the page load the bracket again.
        var bracket = window.Click($"{MatchScheduleTab}").Click($"{InformationTab}").Find<BracketView>("_bracket");
        game.WaitUntil(() => bracket.Sprite is not null);
        foreach (var (button, size) in ((string, float)[])[("Plus", 1), ("Minus", .5f)])
        {
            // Twelve clicks drive the zoom against its limit, where it must stop exactly: at 1
            // with Plus, then from there down to 0.5 with Minus.
            for (var i = 0; i < 12; i++) window.Click($"_zoom/{button}");
            Assert.Equal(size, bracket.ZoomFactor);
        }
    }

    [Theory]
    [InlineData(9)]
    [InlineData(29)]
    public void A_bracket_is_cropped_at_the_bottom_and_magenta_becomes_transparent(int lowest)
    {
        const int GAP = 8;

        using var bitmap = new SKBitmap(4, 30);
        bitmap.Erase(SKColors.Empty);
        bitmap.SetPixel(0, 0, SKColors.Magenta);
        bitmap.SetPixel(3, lowest, SKColors.Red);
        using var cropped = SKBitmap.FromImage(BracketView.CropTexture(new(SKImage.FromBitmap(bitmap)), GAP).Image);
        // The height is the lowest used row, plus 1 because rows count from 0, plus the gap. Row 9
        // gives 9 + 1 + 8 = 18, less than the 30 rows of the source; row 29 gives 38, so the
        // result can also be taller than the source.
        Assert.Equal(lowest + 1 + GAP, cropped.Height);
        Assert.Equal(0, cropped.GetPixel(0, 0).Alpha);
        // The red pixel keeps its coordinates, so nothing is cut off at the top or left.
        Assert.Equal(SKColors.Red, cropped.GetPixel(3, lowest));
    }

    [Fact]
    public void The_server_can_disable_the_button_and_the_last_call_replaces_earlier_ones()
    {
        using var game = TestGame.InTown();
        game.Receive(PacketCode.TOURNAMENT_BUTTON_STATE, static packet => packet.AddBool(false));
        Assert.False(Game.Root.All<TournamentButton>().Single().Interactable);

        foreach (var seconds in (long[])[1, 4]) game.Receive(PacketCode.TOURNAMENT_NOTIFICATION_SHOW, packet => packet.AddInt64(seconds));
        // After 2 seconds the call of 1 second would be over, so a visible button proves that the
        // one of 4 seconds replaced it. After 5 seconds that one has ended too.
        game.Step(2);
        Assert.True(IsCalled);
        game.Step(3);
        Assert.False(IsCalled);
    }
}
