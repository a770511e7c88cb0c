using System.Reflection;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>
/// A server that talks nonsense to a player in town, in every code that there is: whatever hears a packet is tried here
/// without being named, and may neither throw nor report.
/// </summary>
public class RandomBodyTests
{
    [Theory, InlineData(false), InlineData(true)]
    public void Random_bodies_harm_nobody(bool areWindowsOpen) => TryAllCodes(areWindowsOpen, bodies: 12);

    [Theory, InlineData(false), InlineData(true), Long]
    public void Nor_do_many_more_of_them(bool areWindowsOpen) => TryAllCodes(areWindowsOpen, bodies: 400);

    static void TryAllCodes(bool areWindowsOpen, int bodies)
    {
        var faults = new Dictionary<string, string>();
        var random = new Random(bodies + (areWindowsOpen ? 1 : 0));
        var queue = new Queue<(FieldInfo Code, bool IsGame)>([.. CodesOf(typeof(PacketCode), true), .. CodesOf(typeof(PacketCodeCSS), false)]);
        // Some packets rightly end the visit; the next code finds a new town.
        while (queue.Count > 0)
        {
            using var game = TestGame.InTown();
            game.MayMissTexts = true;
            if (areWindowsOpen)
                foreach (var window in Game.Scene!.All<UIWindow>()) window.Show();
            var (scene, player) = (Game.Scene, game.Player);
            for (var tried = 0; tried < 20 && IsInTown() && queue.TryDequeue(out var next); tried++)
            {
                var code = Convert.ToUInt16(next.Code.GetValue(null));
                foreach (var body in Bodies(random, bodies))
                {
                    if (next.IsGame) PacketReceiver.ReceivePacket(new(code, body));
                    else NetworkManagerCSS.ReceivePacket(new(code, body));
                    // What a handler has kept may do its harm in a later frame, or when it is drawn.
                    if (random.Next(8) == 0) game.Step();
                    Note($"{next.Code.Name} {Convert.ToHexString(body)}");
                }
                game.Step(0.2);
                Note($"after {next.Code.Name}");
            }
            game.Draw().Dispose();
            Note("drawing");

            bool IsInTown() => Game.Scene == scene && ViewportManager.Me is not null && NetworkManager.IsConnected && game.Realm.Players.Contains(player);

            void Note(string cause)
            {
                foreach (var error in game.TakeErrors()) faults.TryAdd(string.Join("\n", error.Split('\n').Skip(1).Take(3)), $"{cause}\n{error}");
            }
        }
        if (faults.Count > 0) Assert.Fail(string.Join("\n\n", faults.Values));
    }

    static IEnumerable<(FieldInfo, bool)> CodesOf(Type codes, bool isGame) =>
        from code in codes.GetFields(BindingFlags.Public | BindingFlags.Static) where code.IsLiteral select (code, isGame);

    /// <summary>An empty body, then random ones, each whole and cut somewhere.</summary>
    static IEnumerable<byte[]> Bodies(Random random, int count)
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
