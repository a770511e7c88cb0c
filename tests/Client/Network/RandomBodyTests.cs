using System.Reflection;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>
/// Sends empty, truncated and random bodies for every packet code. No handler may throw or report an error. New codes are included
/// automatically.
/// </summary>
public class RandomBodyTests
{
    /// <summary>The number of codes to test in one game. Some packets end it sooner, as they should.</summary>
    const int CODES_PER_GAME = 100;

    /// <summary>The longest tests are split into this many cases.</summary>
    const int PARTS = 4;

    /// <summary>Parts of the expected errors, which report an invalid title format and a subscription token with an unknown tier.</summary>
    const string INVALID_TITLE = "Name3D.WithTitle", UNKNOWN_TIER = "no icon for a subscription token";

    [Fact]
    public void Random_bodies_cause_no_errors() => TryAllCodes(SceneID.Gameplay, areWindowsOpen: true, bodies: 20);

    [Theory, Long]
    [InlineData(SceneID.Gameplay, false, 200)]
    [InlineData(SceneID.Gameplay, true, 200)]
    [InlineData(SceneID.CharacterSelect, false, 30)]
    [InlineData(SceneID.CharacterCreate, false, 30)]
    [InlineData(SceneID.Login, false, 30)]
    public void More_random_bodies_cause_no_errors_in_any_scene(SceneID scene, bool areWindowsOpen, int bodies) => TryAllCodes(scene, areWindowsOpen, bodies);

    /// <summary>
    /// Reopens all windows before each body, because random packets close them, and often switches tabs, because some create their
    /// content only when they are first shown.
    /// </summary>
    [Theory, Long, InlineData(0), InlineData(1), InlineData(2), InlineData(3)]
    public void Random_bodies_cause_no_errors_in_open_windows_on_any_tab(int part)
    {
        const int BODIES = 16, BODIES_PER_TAB = 3;
        var random = new Random(part);
        var codes = AllCodes().Where((_, index) => index % PARTS == part);
        TryCodes(codes, codesPerGame: 25, random, static () => Enter(SceneID.Gameplay, areWindowsOpen: true), game =>
        {
            var initialState = State();
            var turn = 0;
            // Some windows close the inventory when they open, so the inventory opens last.
            var kinds = Game.Scene!.All<UIWindow>().OrderBy(static window => window.WindowId == WindowId.Inventory)
                .ToLookup(static window => window.Kind);
            game.Step(0.5);
            return ChangeWindowsBetweenBodies();

            IEnumerable<byte[]> ChangeWindowsBetweenBodies()
            {
                var tabs = Game.Scene!.All<Tabs>();
                foreach (var body in Bodies(random, BODIES).TakeWhile(_ => State() == initialState))
                {
                    OpenAll(kinds, turn);
                    if (turn++ % BODIES_PER_TAB == 0)
                        foreach (var row in tabs.Where(static row => row is { IsDestroyed: false, IsOn: true }))
                            row.Selected = random.Next(row.Children.Count);
                    yield return body;
                }
            }
        });
    }

    /// <summary>Fills windows with the gallery samples, then sends truncated and damaged copies of the packets that filled them.</summary>
    [Theory, Long, InlineData(0), InlineData(1), InlineData(2), InlineData(3)]
    public void Damaged_copies_of_the_packets_that_filled_a_window_cause_no_errors(int part)
    {
        var faults = new Faults();
        foreach (var sample in Sample.All().Where(static sample => !sample.ShowsWorld).Where((_, index) => index % PARTS == part))
            SendDamaged(faults, sample.Name, static game => game.EnterTown(), game => sample.Make(game));
        faults.AssertNone();
    }

    [Fact, Long]
    public void Damaged_copies_of_the_packets_on_entering_the_world_cause_no_errors()
    {
        var faults = new Faults();
        SendDamaged(faults, "entry", null, static game =>
        {
            game.EnterTown();
            foreach (var window in Game.Scene!.All<UIWindow>()) window.Show();
            game.Step(0.5);
        });
        faults.AssertNone();
    }

    /// <summary>Sends damaged copies of the last packet of each code that the game server sent during <paramref name="fill"/>.</summary>
    static void SendDamaged(Faults faults, string name, Action<TestGame>? before, Action<TestGame> fill)
    {
        var random = new Random(1);
        var tried = new HashSet<ushort>();
        var isComplete = false;
        // Some packets end the game, as they should. The remaining codes are then tested in another one.
        while (!isComplete)
        {
            using var game = new TestGame(ArtFolder.Path) { AllowsMissingTexts = true };
            var server = game.Realm.GameServers[0];
            var sent = new Dictionary<ushort, byte[]>();
            before?.Invoke(game);
            server.OnSend = packet => sent[packet.Code] = packet.GetBuffer().ToArray();
            fill(game);
            server.OnSend = null;
            var initialState = State();
            var openWindows = Game.Scene!.All<UIWindow>().FindAll(static window => window.IsOpen);
            foreach (var (code, original) in sent.TakeWhile(_ => State() == initialState).Where(one => tried.Add(one.Key)))
                foreach (var body in Damage(original, random).TakeWhile(_ => State() == initialState))
                {
                    foreach (var window in openWindows)
                        if (window is { IsOpen: false, IsDestroyed: false }) window.Show();
                    PacketReceiver.ReceivePacket(new(code, body));
                    if (random.Next(4) == 0) game.Step();
                    faults.Collect(game, $"{name}: {code} {Convert.ToHexString(body)}");
                }
            game.Step(0.2);
            faults.Collect(game, $"after {name}");
            isComplete = tried.IsSupersetOf(sent.Keys);
        }
    }

    /// <summary>An empty body, then copies that are truncated or have a few changed bytes, and finally the original.</summary>
    static IEnumerable<byte[]> Damage(byte[] original, Random random)
    {
        const int COPIES = 12;
        yield return [];
        for (var i = 0; i < Math.Min(COPIES, 2 * original.Length); i++)
        {
            yield return original[..random.Next(original.Length)];
            var body = original.ToArray();
            for (var left = 1 + random.Next(3); left > 0; left--)
                body[random.Next(body.Length)] = (byte)(random.Next(3) switch { 0 => random.Next(4), 1 => byte.MaxValue, _ => random.Next(256) });
            yield return body;
        }
        yield return original;
    }

    /// <summary>Opens all closed windows. Only one item card and one picker can be open at a time, so they take turns.</summary>
    static void OpenAll(ILookup<WindowKind, UIWindow> kinds, int turn)
    {
        foreach (var kind in kinds.OrderBy(static kind => kind.Key))
            foreach (var window in kind.Key is WindowKind.ItemCard or WindowKind.Picker ? kind.Skip(turn % kind.Count()).Take(1) : kind)
                if (window is { IsOpen: false, IsDestroyed: false }) window.Show();
    }

    static void TryAllCodes(SceneID scene, bool areWindowsOpen, int bodies)
    {
        var random = new Random(bodies + (areWindowsOpen ? 1 : 0));
        TryCodes(AllCodes(), CODES_PER_GAME, random, () => Enter(scene, areWindowsOpen), _ => Bodies(random, bodies));
    }

    /// <param name="getBodies">Called once per game. Every code gets all bodies.</param>
    static void TryCodes(
        IEnumerable<(FieldInfo, bool)> codes, int codesPerGame, Random random, Func<TestGame> enter, Func<TestGame, IEnumerable<byte[]>> getBodies)
    {
        var faults = new Faults();
        var queue = new Queue<(FieldInfo Code, bool IsGame)>(codes);
        while (queue.Count > 0)
        {
            using var game = enter();
            var initialState = State();
            var bodies = getBodies(game);
            for (var tried = 0; tried < codesPerGame && State() == initialState && queue.TryDequeue(out var next); tried++)
            {
                var code = Convert.ToUInt16(next.Code.GetValue(null));
                if (next.IsGame && !PacketReceiver.HasHandler(code)) continue;
                foreach (var body in bodies)
                {
                    if (next.IsGame) PacketReceiver.ReceivePacket(new(code, body));
                    else NetworkManagerCSS.ReceivePacket(new(code, body));
                    // Stored data may also cause an error in a later frame, or when it is drawn.
                    if (random.Next(16) == 0) game.Step();
                    faults.Collect(game, $"{next.Code.Name} {Convert.ToHexString(body)}");
                }
                game.Step(0.2);
                faults.Collect(game, $"after {next.Code.Name}");
            }
            if (State() == initialState) game.Draw().Dispose();
            faults.Collect(game, "drawing");
        }
        faults.AssertNone();
    }

    /// <summary>The current scene and connection. They change when a packet ends the game, for example by a logout.</summary>
    static (Node?, bool, bool) State() => (Game.Scene, ViewportManager.Me is null, NetworkManager.IsConnected);

    static TestGame Enter(SceneID scene, bool areWindowsOpen)
    {
        var game = TestGame.InTown();
        game.AllowsMissingTexts = true;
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

    /// <summary>An empty body, then random ones, each followed by a truncated copy.</summary>
    internal static IEnumerable<byte[]> Bodies(Random random, int count)
    {
        yield return [];
        for (var i = 0; i < count; i++)
        {
            var body = new byte[random.Next(120)];
            random.NextBytes(body);
            // Handlers accept small numbers and the ids of visible units more often than random numbers.
            var smallInFour = random.Next(5);
            for (var j = 0; j < body.Length; j++)
                if (random.Next(4) < smallInFour) body[j] = (byte)(random.Next(2) * random.Next(4));
            if (random.Next(2) == 0 && ViewportManager.UnitList is { Count: > 0 } units)
                BitConverter.TryWriteBytes(body, random.Next(3) == 0 ? UserManager.Index : units[random.Next(units.Count)].ID);
            yield return body;
            yield return body[..random.Next(body.Length + 1)];
        }
    }

    /// <summary>Collects errors, one for each line of code that causes them.</summary>
    sealed class Faults
    {
        readonly Dictionary<string, string> _byLocation = [];

        public void Collect(TestGame game, string cause)
        {
            foreach (var error in game.TakeErrors().Where(static error => !error.Contains(INVALID_TITLE) && !error.Contains(UNKNOWN_TIER)))
                _byLocation.TryAdd(error.Split('\n').FirstOrDefault(static line => line.Contains("at Talveria")) ?? error, $"{cause}\n{error}");
        }

        public void AssertNone()
        {
            if (_byLocation.Count > 0) Assert.Fail(string.Join("\n\n", _byLocation.Values));
        }
    }
}
