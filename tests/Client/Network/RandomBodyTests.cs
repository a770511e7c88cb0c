using System.Reflection;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>
/// A server that talks nonsense, in every code that there is: whatever hears a packet is tried here without being named, and may
/// neither throw nor report.
/// </summary>
public class RandomBodyTests
{
    /// <summary>Codes that share one game; some packets rightly end it sooner.</summary>
    const int CODES_A_GAME = 100;

    /// <summary>The longest runs are shared among so many cases.</summary>
    const int SHARES = 4;

    /// <summary>The complaints that are meant: the server hears of a title that it wrote wrongly, and of a tier that no token has.</summary>
    const string BROKEN_TITLE = "Name3D.WithTitle", UNKNOWN_TIER = "no picture for a token";

    [Fact]
    public void Random_bodies_harm_nobody() => TryAllCodes(SceneID.Gameplay, areWindowsOpen: true, bodies: 20);

    [Theory, Long]
    [InlineData(SceneID.Gameplay, false, 200)]
    [InlineData(SceneID.Gameplay, true, 200)]
    [InlineData(SceneID.CharacterSelect, false, 30)]
    [InlineData(SceneID.CharacterCreate, false, 30)]
    [InlineData(SceneID.Login, false, 30)]
    public void More_random_bodies_harm_nobody_in_any_scene(SceneID scene, bool areWindowsOpen, int bodies) => TryAllCodes(scene, areWindowsOpen, bodies);

    /// <summary>
    /// Opens every window anew before each body and turns its pages now and then: nonsense closes windows, cards close each other,
    /// and some pages are only made when they first show.
    /// </summary>
    [Theory, Long, InlineData(0), InlineData(1), InlineData(2), InlineData(3)]
    public void Random_bodies_harm_no_window_that_is_kept_open_while_its_pages_are_turned(int share)
    {
        const int BODIES = 16, BODIES_A_PAGE = 3;
        var random = new Random(share);
        var codes = AllCodes().Where((_, place) => place % SHARES == share);
        TryCodes(codes, CODES_A_GAME / SHARES, random, static () => Enter(SceneID.Gameplay, areWindowsOpen: true), game =>
        {
            var began = State();
            var turn = 0;
            // Windows that hold the bag close the inventory, so the inventory opens last.
            var kinds = Game.Scene!.All<UIWindow>().OrderBy(static window => window.WindowId == WindowId.Inventory)
                .ToLookup(static window => window.Kind);
            game.Step(0.5);
            return BetweenTurns();

            IEnumerable<byte[]> BetweenTurns()
            {
                var tabs = Game.Scene!.All<Tabs>();
                foreach (var body in Bodies(random, BODIES).TakeWhile(_ => State() == began))
                {
                    OpenAll(kinds, turn);
                    if (turn++ % BODIES_A_PAGE == 0)
                        foreach (var row in tabs.Where(static row => row is { IsDestroyed: false, IsOn: true }))
                            row.Selected = random.Next(row.Children.Count);
                    yield return body;
                }
            }
        });
    }

    /// <summary>A sample shows a filled window, as players have it. The packets that filled it come again, cut and spoilt.</summary>
    [Theory, Long, InlineData(0), InlineData(1), InlineData(2), InlineData(3)]
    public void Spoilt_copies_of_what_has_filled_a_window_harm_nobody(int share)
    {
        var faults = new Faults();
        foreach (var sample in Sample.All().Where(static sample => !sample.ShowsWorld).Where((_, place) => place % SHARES == share))
            SendSpoilt(faults, sample.Name, static game => game.EnterTown(), game => sample.Make(game));
        faults.AssertNone();
    }

    [Fact, Long]
    public void Spoilt_copies_of_what_comes_on_the_way_into_the_world_harm_nobody()
    {
        var faults = new Faults();
        SendSpoilt(faults, "entry", null, static game =>
        {
            game.EnterTown();
            foreach (var window in Game.Scene!.All<UIWindow>()) window.Show();
            game.Step(0.5);
        });
        faults.AssertNone();
    }

    /// <summary>Spoils the last body of each code that the game server sends during <paramref name="fill"/>, and keeps its windows open.</summary>
    static void SendSpoilt(Faults faults, string name, Action<TestGame>? before, Action<TestGame> fill)
    {
        var random = new Random(1);
        var tried = new HashSet<ushort>();
        var isComplete = false;
        // A packet may rightly end a game before all codes have had their turn. The rest is tried in another one.
        while (!isComplete)
        {
            using var game = new TestGame(ArtFolder.Path) { MayMissTexts = true };
            var server = game.Realm.GameServers[0];
            var heard = new Dictionary<ushort, byte[]>();
            before?.Invoke(game);
            server.OnSend = packet => heard[packet.Code] = packet.GetBuffer().ToArray();
            fill(game);
            server.OnSend = null;
            var began = State();
            var open = Game.Scene!.All<UIWindow>().FindAll(static window => window.IsOpen);
            foreach (var (code, sound) in heard.TakeWhile(_ => State() == began).Where(one => tried.Add(one.Key)))
                foreach (var body in Spoilt(sound, random).TakeWhile(_ => State() == began))
                {
                    foreach (var window in open)
                        if (window is { IsOpen: false, IsDestroyed: false }) window.Show();
                    PacketReceiver.ReceivePacket(new(code, body));
                    if (random.Next(4) == 0) game.Step();
                    faults.Note(game, $"{name}: {code} {Convert.ToHexString(body)}");
                }
            game.Step(0.2);
            faults.Note(game, $"after {name}");
            isComplete = tried.IsSupersetOf(heard.Keys);
        }
    }

    /// <summary>An empty body, then a sound one cut somewhere and with a few bytes changed, and at last as it was.</summary>
    static IEnumerable<byte[]> Spoilt(byte[] sound, Random random)
    {
        const int COPIES = 12;
        yield return [];
        for (var i = 0; i < Math.Min(COPIES, 2 * sound.Length); i++)
        {
            yield return sound[..random.Next(sound.Length)];
            var body = sound.ToArray();
            for (var left = 1 + random.Next(3); left > 0; left--)
                body[random.Next(body.Length)] = (byte)(random.Next(3) switch { 0 => random.Next(4), 1 => byte.MaxValue, _ => random.Next(256) });
            yield return body;
        }
        yield return sound;
    }

    /// <summary>Opens all closed windows. Cards replace one another, and so do pickers, so only one of each kind has its turn.</summary>
    static void OpenAll(ILookup<WindowKind, UIWindow> kinds, int turn)
    {
        foreach (var kind in kinds.OrderBy(static kind => kind.Key))
            foreach (var window in kind.Key is WindowKind.ItemCard or WindowKind.Picker ? kind.Skip(turn % kind.Count()).Take(1) : kind)
                if (window is { IsOpen: false, IsDestroyed: false }) window.Show();
    }

    static void TryAllCodes(SceneID scene, bool areWindowsOpen, int bodies)
    {
        var random = new Random(bodies + (areWindowsOpen ? 1 : 0));
        TryCodes(AllCodes(), CODES_A_GAME, random, () => Enter(scene, areWindowsOpen), _ => Bodies(random, bodies));
    }

    /// <param name="bodiesIn">Called once in each game. Every code then gets all the bodies.</param>
    static void TryCodes(
        IEnumerable<(FieldInfo, bool)> codes, int codesAGame, Random random, Func<TestGame> enter, Func<TestGame, IEnumerable<byte[]>> bodiesIn)
    {
        var faults = new Faults();
        var queue = new Queue<(FieldInfo Code, bool IsGame)>(codes);
        while (queue.Count > 0)
        {
            using var game = enter();
            var began = State();
            var bodies = bodiesIn(game);
            for (var tried = 0; tried < codesAGame && State() == began && queue.TryDequeue(out var next); tried++)
            {
                var code = Convert.ToUInt16(next.Code.GetValue(null));
                if (next.IsGame && !PacketReceiver.IsHeard(code)) continue;
                foreach (var body in bodies)
                {
                    if (next.IsGame) PacketReceiver.ReceivePacket(new(code, body));
                    else NetworkManagerCSS.ReceivePacket(new(code, body));
                    // What a handler has kept may do its harm in a later frame, or when it is drawn.
                    if (random.Next(16) == 0) game.Step();
                    faults.Note(game, $"{next.Code.Name} {Convert.ToHexString(body)}");
                }
                game.Step(0.2);
                faults.Note(game, $"after {next.Code.Name}");
            }
            if (State() == began) game.Draw().Dispose();
            faults.Note(game, "drawing");
        }
        faults.AssertNone();
    }

    /// <summary>Where the player is. It changes when a packet rightly leads out of the scene that is to be tried.</summary>
    static (Node?, bool, bool) State() => (Game.Scene, ViewportManager.Me is null, NetworkManager.IsConnected);

    static TestGame Enter(SceneID scene, bool areWindowsOpen)
    {
        var game = TestGame.InTown();
        game.MayMissTexts = true;
        SceneLoader.LoadScene(scene);
        game.Step(0.5);
        Assert.Equal(scene, SceneLoader.CurrentScene);
        if (areWindowsOpen)
            foreach (var window in Game.Scene!.All<UIWindow>()) window.Show();
        return game;
    }

    static IEnumerable<(FieldInfo, bool)> AllCodes() => [.. CodesOf(typeof(PacketCode), true), .. CodesOf(typeof(PacketCodeCSS), false)];

    static IEnumerable<(FieldInfo, bool)> CodesOf(Type codes, bool isGame) =>
        from code in codes.GetFields(BindingFlags.Public | BindingFlags.Static) where code.IsLiteral select (code, isGame);

    /// <summary>An empty body, then random ones, each whole and cut somewhere.</summary>
    internal static IEnumerable<byte[]> Bodies(Random random, int count)
    {
        yield return [];
        for (var i = 0; i < count; i++)
        {
            var body = new byte[random.Next(120)];
            random.NextBytes(body);
            // Small numbers get further than random ones, and so do the numbers of those who are in view.
            var smallInFour = random.Next(5);
            for (var j = 0; j < body.Length; j++)
                if (random.Next(4) < smallInFour) body[j] = (byte)(random.Next(2) * random.Next(4));
            if (random.Next(2) == 0 && ViewportManager.UnitList is { Count: > 0 } units)
                BitConverter.TryWriteBytes(body, random.Next(3) == 0 ? UserManager.Index : units[random.Next(units.Count)].ID);
            yield return body;
            yield return body[..random.Next(body.Length + 1)];
        }
    }

    /// <summary>One entry for each place that throws.</summary>
    sealed class Faults
    {
        readonly Dictionary<string, string> _byPlace = [];

        public void Note(TestGame game, string cause)
        {
            foreach (var error in game.TakeErrors().Where(static error => !error.Contains(BROKEN_TITLE) && !error.Contains(UNKNOWN_TIER)))
                _byPlace.TryAdd(error.Split('\n').FirstOrDefault(static line => line.Contains("at Talveria")) ?? error, $"{cause}\n{error}");
        }

        public void AssertNone()
        {
            if (_byPlace.Count > 0) Assert.Fail(string.Join("\n\n", _byPlace.Values));
        }
    }
}
