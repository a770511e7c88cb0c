/*
 * Tests that the client recovers from lost and slow connections. The first tests cut the
 * connection in town and check single windows. The others let a PlaySession play from the login
 * onwards while a network object attached to the realm delays packets or breaks the connection
 * after a given number of them. BreakAfterPackets repeats such sessions with ever later breaks
 * until one ends before its break is due, and reports the failures together.
 */
using Talveria.Client;
using Talveria.Client.Map;
using Talveria.Client.Quests;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Xunit.Abstractions;

namespace Talveria.Tests.Client;

/// <summary>Sessions in which the network fails or is slow.</summary>
public sealed class BrokenLinkTests(ITestOutputHelper output)
{
    /// <summary>The number of cases per fault in the long test, which can run in parallel.</summary>
    const int CASES_PER_FAULT = 8;

    public static TheoryData<Break> Breaks => [.. Enum.GetValues<Break>()];

    /// <summary>
    /// Pairs each fault with the first packets 1 to 8. As the long test advances by 8, the case
    /// that starts at 3 breaks after 3, 11, 19 and so on, and together the cases of a fault leave
    /// no packet out.
    /// </summary>
    public static IEnumerable<object[]> LongCases =>
        from fault in Enum.GetValues<Break>() from firstPacket in Enumerable.Range(1, CASES_PER_FAULT) select new object[] { fault, firstPacket };

    [Theory, InlineData("drop"), InlineData("move 2")]
    public void Keys_open_no_window_while_the_game_connects_to_a_server(string command)
    {
        using var game = TestGame.InTown();
        game.Command(command).PressKey(Key.I);
        Assert.False(UIWindow.IsWindowOpen(WindowId.Inventory));
        game.Step(1);
        game.AwaitReconnect();
        game.PressKey(Key.I);
        Assert.True(UIWindow.IsWindowOpen(WindowId.Inventory));
    }

    [Fact]
    public void An_open_window_repeats_an_unanswered_request_after_a_reconnect()
    {
        using var game = TestGame.InTown();
        var server = game.Player.Server;
        // The window opens while the server is silent, so its request stays unanswered. It is not
        // opened again, so the items at the end can come only from a repeated request.
        server.IsSilent = true;
        var achievements = game.Open<UIAchievement>();
        game.Step(1);
        game.CutConnection();
        server.IsSilent = false;
        game.AwaitReconnect();
        game.Step(0.5);
        Assert.NotEmpty(achievements.Shown<UIAchievementItem>());
    }

    [Theory, InlineData(0.1), InlineData(2)]
    public void A_session_can_be_completed_on_a_slow_connection(double delay)
    {
        using var game = new TestGame(ArtFolder.Path);
        // The object needs no variable, as it acts through the realm it is given.
        _ = new SlowNetwork(game.Realm) { Delay = delay };
        Assert.True(new PlaySession(game).Run());
        // Slowness alone must not be reported to the player as a failure.
        Assert.Empty(game.PopUps);
    }

    /// <summary>Breaks the connection after a few packets only, which differ between the faults.</summary>
    [Theory, MemberData(nameof(Breaks))]
    public void A_session_can_be_completed_despite_a_broken_connection(Break fault) =>
        BreakAfterPackets(fault, firstPacket: 4 + 3 * (int)fault, nextPacket: static packet => packet * 3);

    [Long, Theory, MemberData(nameof(LongCases))]
    public void A_session_can_be_completed_wherever_the_connection_breaks(Break fault, int firstPacket) =>
        BreakAfterPackets(fault, firstPacket, nextPacket: static packet => packet + CASES_PER_FAULT);

    /// <summary>
    /// The function nextPacket must return a larger number than it gets, or the loop would not end.
    /// With fault 0 the short test breaks after 4, 12, 36 packets and so on, with fault 1 after 7,
    /// 21, 63.
    /// </summary>
    void BreakAfterPackets(Break fault, int firstPacket, Func<int, int> nextPacket)
    {
        var sessions = 0;
        var withMessage = 0;
        var longest = 0.0;
        var failures = new List<string>();
        for (var packet = firstPacket; ; packet = nextPacket(packet))
        {
            using var game = new TestGame(ArtFolder.Path);
            var network = new BreakingNetwork(game.Realm, fault, packet);
            if (!new PlaySession(game).Run()) failures.Add($"after packet {packet}: {SceneLoader.CurrentScene}, \"{game.PopUps.LastOrDefault()?.Content}\"");
            // The session was over before the break was due, so later breaks would not happen
            // either. This last run is not counted as a session.
            if (!network.HasBroken) break;
            sessions++;
            if (game.PopUps.Count > 0) withMessage++;
            longest = Math.Max(longest, Game.Clock.RealNow);
        }
        output.WriteLine($"{fault}: {sessions - failures.Count} of {sessions} sessions were completed, {withMessage} showed a message. "
            + $"The longest took {longest:0} s.");
        // Checked only after the loop and the output, so that one failure hides neither the others
        // nor the statistics.
        Assert.True(failures.Count == 0, string.Join("\n", failures));
        // If no connection was broken, the test has proved nothing.
        Assert.NotEqual(0, sessions);
    }

    /// <summary>
    /// Logs in, creates a character, changes the map and the channel, returns to the character list, and enters the world again. Answers
    /// messages and fills in forms, but never cancels a wait, because the game itself must notice a failure.
    /// </summary>
    sealed class PlaySession(TestGame game)
    {
        /// <summary>
        /// In seconds of the game clock. The interval gives a command time to take effect before it
        /// is sent again.
        /// </summary>
        const double TIME_LIMIT = 200, COMMAND_INTERVAL = 15;

        /// <summary>
        /// Index of the first stage that is not done. It never goes back, so a break during a later
        /// stage does not repeat earlier ones.
        /// </summary>
        int _stage;
        double _nextCommand;

        /// <summary>
        /// Returns true if all stages are done within the time limit. Stages are judged by the
        /// state reached and not by the command sent, so a command lost in a break is simply
        /// repeated.
        /// </summary>
        public bool Run()
        {
            game.MakeDeterministic();
            var account = game.Realm.Accounts.Add("corva", "low tide");
            // Prevents the tutorial and the welcome package from opening.
            account.IsTaught = account.GetSaved<WelcomeAnswers.Welcome>().IsGiven = true;
            ConnectServerService.LauncherUrl = game.Realm.Web.LauncherUrl;
            Scenes.Begin();
            (string Command, Func<bool> IsDone)[] stages =
            [
                ("warp 2", static () => IsPlaying && WorldManager.World == World.HUNTING_GROUND),
                ("move 2", () => IsPlaying && game.Realm.GameServers[1].Sessions.Any(static player => player.Character is not null)),
                ("logout 1", static () => SceneLoader.IsCharacterSelect),
                ("warp 1", static () => IsPlaying && WorldManager.World == World.TOWN),
            ];
            // The step also runs after continue, so time passes in each round, whether a stage was
            // completed or not.
            for (; _stage < stages.Length && Game.Clock.RealNow < TIME_LIMIT; game.Step(0.3))
            {
                if (!stages[_stage].IsDone())
                {
                    Act(stages[_stage].Command);
                    continue;
                }
                _stage++;
                // Lets the next stage send its command at once instead of waiting for the rest of
                // the 15 seconds.
                _nextCommand = 0;
            }
            return _stage == stages.Length;
        }

        /// <summary>
        /// The patterns also fail if an element is missing, so both covers must exist and be off.
        /// </summary>
        static bool IsPlaying => SceneLoader.IsGameplay && ViewportManager.Me is not null && !WorldManager.IsLoading && !UserManager.IsLoadingWorld
            && NetworkManager.IsConnected && Screen.Find<Element>("WorldLoading/_canvas") is { IsOn: false }
            && Screen.Find<Element>("UIReconnect/_window") is { IsOn: false };

        void Act(string command)
        {
            // Takes at most one branch per call. Messages come first, then whatever screen the
            // player is on, so a session thrown back to the login finds its way into the world
            // again.
            if (UIPopUpManager.IsActiveInstance()) Press("UIPopUpManager/_accept");
            else if (SceneLoader.IsLogin) LogIn();
            else if (SceneLoader.IsCharacterCreate) _ = Fill("Qel_CharacterCreate/_nameInput", "Corva") && Press("Qel_CharacterCreate/_createButton");
            else if (SceneLoader.IsCharacterSelect) Press("Qel_CharacterSelect/_playButton");
            else if (IsPlaying && Game.Clock.RealNow >= _nextCommand)
            {
                _nextCommand = Game.Clock.RealNow + COMMAND_INTERVAL;
                game.Command(command);
            }
        }

        void LogIn()
        {
            // Leaves a running attempt to connect alone, since the game itself must end it.
            if (Game.Scene!.GetBelow<LoginHandler>()?.CurrentState == LoginHandler.State.CONNECT_TO_SERVER) return;
            // The form is tried first. If its first field is not shown, Fill returns false and the
            // buttons for a stored login and for the channel are tried in turn.
            _ = Fill("LoginScreen/_usernameInput", "corva") && Fill("LoginScreen/_passwordInput", "low tide") && Press("LoginScreen/_loginButton")
                || Press("LoginScreen/_channelStoredPlayButton") || Press("UIChannel/_selectButton");
        }

        static bool Press(string path) => Screen.Find<Element>(path) is { IsOn: true } control && Pointer.Click(control);

        bool Fill(string path, string text)
        {
            if (!Press(path)) return false;
            game.Step();
            // Types only into an empty field, so that a repeated attempt does not append the text
            // a second time. The press above gives the field the focus, and the steps let the game
            // process the input.
            if (Screen.Find<TextField>(path)?.Text == "") Game.Input.Type(text);
            game.Step();
            return true;
        }
    }
}
