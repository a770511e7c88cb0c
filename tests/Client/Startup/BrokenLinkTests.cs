using Talveria.Client;
using Talveria.Client.Map;
using Talveria.Client.Quests;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Xunit.Abstractions;

namespace Talveria.Tests.Client;

/// <summary>
/// A whole visit, with the network failing behind one of its packets. The player answers messages and fills in forms, but never
/// breaks off a wait: the game itself must notice.
/// </summary>
public sealed class BrokenLinkTests(ITestOutputHelper output)
{
    /// <summary>The long sweep comes in so many cases for each fault, which can run side by side.</summary>
    const int SHARES = 8;

    public static TheoryData<Break> Breaks => [.. Enum.GetValues<Break>()];

    public static IEnumerable<object[]> Shares =>
        from fault in Enum.GetValues<Break>() from first in Enumerable.Range(1, SHARES) select new object[] { fault, first };

    [Theory, InlineData("drop"), InlineData("move 2")]
    public void No_key_opens_a_window_on_the_way_to_a_server(string command)
    {
        using var game = TestGame.InTown();
        game.Command(command).Strike(Key.I);
        Assert.False(UIWindow.IsWindowOpen(WindowId.Inventory));
        game.Step(1);
        game.ComeBack();
        game.Strike(Key.I);
        Assert.True(UIWindow.IsWindowOpen(WindowId.Inventory));
    }

    [Fact]
    public void A_window_whose_answer_is_lost_with_the_link_asks_again_when_the_player_is_back()
    {
        using var game = TestGame.InTown();
        var server = game.Player.Server;
        server.IsSilent = true;
        var achievements = game.Open<UIAchievement>();
        game.Step(1);
        game.CutLink();
        server.IsSilent = false;
        game.ComeBack();
        game.Step(0.5);
        Assert.NotEmpty(achievements.Shown<UIAchievementItem>());
    }

    [Theory, InlineData(0.1), InlineData(2)]
    public void A_visit_finishes_however_long_the_line_is(double delay)
    {
        using var game = new TestGame(ArtFolder.Path);
        _ = new SlowNetwork(game.Realm) { Delay = delay };
        Assert.True(new Visit(game).Run());
        Assert.Empty(game.PopUps);
    }

    /// <summary>Tries a few packets, ever further apart, and others for each fault.</summary>
    [Theory, MemberData(nameof(Breaks))]
    public void A_visit_finishes_though_the_link_breaks(Break fault) => Sweep(fault, first: 4 + 3 * (int)fault, next: static packet => packet * 3);

    [Long, Theory, MemberData(nameof(Shares))]
    public void A_visit_finishes_wherever_the_link_breaks(Break fault, int first) => Sweep(fault, first, next: static packet => packet + SHARES);

    void Sweep(Break fault, int first, Func<int, int> next)
    {
        var visits = 0;
        var told = 0;
        var longest = 0.0;
        var stranded = new List<string>();
        for (var packet = first; ; packet = next(packet))
        {
            using var game = new TestGame(ArtFolder.Path);
            var network = new BreakingNetwork(game.Realm, fault, packet);
            if (!new Visit(game).Run()) stranded.Add($"after packet {packet}: {SceneLoader.CurrentScene}, \"{game.PopUps.LastOrDefault()?.Content}\"");
            if (!network.HasBroken) break;
            visits++;
            if (game.PopUps.Count > 0) told++;
            longest = Math.Max(longest, Game.Clock.RealNow);
        }
        output.WriteLine($"{fault}: {visits - stranded.Count} of {visits} visits finish, {told} by way of a message; the longest takes {longest:0} s.");
        Assert.True(stranded.Count == 0, string.Join("\n", stranded));
        Assert.NotEqual(0, visits);
    }

    /// <summary>From the first start: a login, a new character, another map, another channel, the list of characters, and home again.</summary>
    sealed class Visit(TestGame game)
    {
        const double LONGEST = 200, REPEAT = 15;

        int _stage;
        double _nextCommand;

        public bool Run()
        {
            game.UseArtAtHand();
            var account = game.Realm.Accounts.Add("corva", "low tide");
            // Neither hints nor gifts come between.
            account.IsTaught = account.Kept<WelcomeAnswers.Welcome>().IsGiven = true;
            ConnectServerService.LauncherUrl = game.Realm.Web.LauncherUrl;
            Scenes.Begin();
            (string Command, Func<bool> IsDone)[] stages =
            [
                ("warp 2", static () => IsPlaying && WorldManager.World == World.HUNTING_GROUND),
                ("move 2", () => IsPlaying && game.Realm.GameServers[1].Sessions.Any(static player => player.Character is not null)),
                ("logout 1", static () => SceneLoader.IsCharacterSelect),
                ("warp 1", static () => IsPlaying && WorldManager.World == World.TOWN),
            ];
            for (; _stage < stages.Length && Game.Clock.RealNow < LONGEST; game.Step(0.3))
            {
                if (!stages[_stage].IsDone())
                {
                    Act(stages[_stage].Command);
                    continue;
                }
                _stage++;
                _nextCommand = 0;
            }
            return _stage == stages.Length;
        }

        static bool IsPlaying => SceneLoader.IsGameplay && ViewportManager.Me is not null && !WorldManager.IsLoading && !UserManager.IsLoadingWorld
            && NetworkManager.IsConnected && Screen.Find<Element>("WorldLoading/_canvas") is { IsOn: false }
            && Screen.Find<Element>("UIReconnect/_window") is { IsOn: false };

        void Act(string command)
        {
            if (UIPopUpManager.IsActiveInstance()) Press("UIPopUpManager/_accept");
            else if (SceneLoader.IsLogin) LogIn();
            else if (SceneLoader.IsCharacterCreate) _ = Fill("Qel_CharacterCreate/_nameInput", "Corva") && Press("Qel_CharacterCreate/_createButton");
            else if (SceneLoader.IsCharacterSelect) Press("Qel_CharacterSelect/_playButton");
            else if (IsPlaying && Game.Clock.RealNow >= _nextCommand)
            {
                _nextCommand = Game.Clock.RealNow + REPEAT;
                game.Command(command);
            }
        }

        void LogIn()
        {
            if (Game.Scene!.GetBelow<LoginHandler>()?.CurrentState == LoginHandler.State.CONNECT_TO_SERVER) return;
            _ = Fill("LoginScreen/_usernameInput", "corva") && Fill("LoginScreen/_passwordInput", "low tide") && Press("LoginScreen/_loginButton")
                || Press("LoginScreen/_channelStoredPlayButton") || Press("UIChannel/_selectButton");
        }

        static bool Press(string path) => Screen.Find<Element>(path) is { IsOn: true } control && Pointer.Click(control);

        bool Fill(string path, string text)
        {
            if (!Press(path)) return false;
            game.Step();
            if (Screen.Find<TextField>(path)?.Text == "") Game.Input.Type(text);
            game.Step();
            return true;
        }
    }
}
