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
    public void Nor_do_more_of_them_in_any_scene(SceneID scene, bool areWindowsOpen, int bodies) => TryAllCodes(scene, areWindowsOpen, bodies);

    static void TryAllCodes(SceneID scene, bool areWindowsOpen, int bodies)
    {
        var faults = new Dictionary<string, string>();
        var random = new Random(bodies + (areWindowsOpen ? 1 : 0));
        var queue = new Queue<(FieldInfo Code, bool IsGame)>([.. CodesOf(typeof(PacketCode), true), .. CodesOf(typeof(PacketCodeCSS), false)]);
        while (queue.Count > 0)
        {
            using var game = Enter(scene, areWindowsOpen);
            var began = State();
            for (var tried = 0; tried < CODES_A_GAME && State() == began && queue.TryDequeue(out var next); tried++)
            {
                var code = Convert.ToUInt16(next.Code.GetValue(null));
                if (next.IsGame && !PacketReceiver.IsHeard(code)) continue;
                foreach (var body in Bodies(random, bodies))
                {
                    if (next.IsGame) PacketReceiver.ReceivePacket(new(code, body));
                    else NetworkManagerCSS.ReceivePacket(new(code, body));
                    // What a handler has kept may do its harm in a later frame, or when it is drawn.
                    if (random.Next(16) == 0) game.Step();
                    Note($"{next.Code.Name} {Convert.ToHexString(body)}");
                }
                game.Step(0.2);
                Note($"after {next.Code.Name}");
            }
            if (State() == began) game.Draw().Dispose();
            Note("drawing");

            // One line for each place that throws.
            void Note(string cause)
            {
                foreach (var error in game.TakeErrors().Where(static error => !error.Contains(BROKEN_TITLE) && !error.Contains(UNKNOWN_TIER)))
                    faults.TryAdd(error.Split('\n').FirstOrDefault(static line => line.Contains("at Talveria")) ?? error, $"{cause}\n{error}");
            }
        }
        if (faults.Count > 0) Assert.Fail(string.Join("\n\n", faults.Values));

        static (Node?, bool, bool) State() => (Game.Scene, ViewportManager.Me is null, NetworkManager.IsConnected);
    }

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
            var small = random.Next(5);
            for (var j = 0; j < body.Length; j++)
                if (random.Next(4) < small) body[j] = (byte)(random.Next(2) * random.Next(4));
            if (random.Next(2) == 0 && ViewportManager.UnitList is { Count: > 0 } units)
                BitConverter.TryWriteBytes(body, random.Next(3) == 0 ? UserManager.Index : units[random.Next(units.Count)].ID);
            yield return body;
            yield return body[..random.Next(body.Length + 1)];
        }
    }
}
