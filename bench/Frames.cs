using System.Diagnostics;
using System.Numerics;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Bench;

/// <summary>What the engine adds to the bare drawing of a crowd: 200 figures that walk, with name plates, under a full HUD.</summary>
static class Frames
{
    const int COUNT = 200;

    static readonly string[] s_sets = ["0_4", "1_2", "4_5", "0_0", "10_4", "9_1", "1_1", "0_2"];
    static readonly string[] s_pieces = ["Armor", "Boots", "Gloves", "Helm", "Pants"];

    static bool s_isFighting;

    public static Comparison[] All { get; } =
    [
        new("frame", "ms", Frame) { AtMost = 1.3 },
        new("frame-memory", "bytes", _ => (Allocated(), 1)) { AtMost = 0 },
    ];

    /// <summary>Whole frames and bare ones take turns; of each the fastest counts, which a busy machine disturbs least.</summary>
    static (double, double) Frame(double seconds)
    {
        Open();
        s_isFighting = true;
        var (whole, bare) = (double.MaxValue, double.MaxValue);
        for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start).TotalSeconds < seconds;)
        {
            whole = Math.Min(whole, Time(static () => Game.Step(1 / 60.0)));
            Renderer.Repeats = true;
            bare = Math.Min(bare, Time(null));
            Renderer.Repeats = false;
        }
        return (whole, bare);
    }

    static unsafe double Time(Action? step)
    {
        var before = Stopwatch.GetTimestamp();
        step?.Invoke();
        Window.OnDrawWorld.Invoke();
        Window.OnDrawUi.Invoke();
        Gl.Finish();
        return Stopwatch.GetElapsedTime(before).TotalMilliseconds;
    }

    /// <summary>The median of many frames: now and then the system itself keeps a few bytes.</summary>
    static long Allocated()
    {
        Open();
        // A control that changes is drawn anew by the library for flat things, which makes objects of its own.
        s_isFighting = false;
        for (var i = 0; i < 60; i++) Time(static () => Game.Step(1 / 60.0));
        var bytes = new long[60];
        for (var i = 0; i < bytes.Length; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            Time(static () => Game.Step(1 / 60.0));
            bytes[i] = GC.GetAllocatedBytesForCurrentThread() - before;
        }
        Array.Sort(bytes);
        return bytes[bytes.Length / 2];
    }

    static void Open()
    {
        if (Window.IsOpen) return;
        Game.Restart();
        Window.Open("Bench", 1280, 720);
        Quality.Adapts = false;
        Game.ChangeScene(static () => new Node("Crowd", new Light()));
        var camera = new Camera { Position = new(9, 13.3f, -9), Target = new(0, 0.6f, 0) };
        Game.Scene!.Add(new Node("Eye", camera));
        var player = Model("player", "player");
        for (var i = 0; i < COUNT; i++) AddWalker(i, player);
        AddHud();
        for (var i = 0; i < 30; i++) Time(static () => Game.Step(1 / 60.0));
    }

    static ModelAsset Model(string bundle, string name)
    {
        var file = Path.Combine(ArtFolder.Path ?? throw new MissingException("The art is missing; ./play makes it."), bundle + ".zip");
        return Assets.Get<ModelAsset>(new Bundle(bundle, File.ReadAllBytes(file)), name)!;
    }

    static void AddWalker(int number, ModelAsset player)
    {
        var set = s_sets[number % s_sets.Length];
        var body = new Model { Asset = player };
        var node = Game.Scene!.Add(new Node($"Walker{number}", body));
        node.LocalPosition = new(number % 20 * 0.9f - 9, 0, number / 20 * 1.3f - 6);
        node.Yaw = number * 37;
        foreach (var piece in s_pieces) node.Add(new Model { Asset = Model("c1" + set.Replace("_", ""), $"{piece}_{set}_0"), Skeleton = body });
        var animator = node.Get<Animator>()!;
        animator.Play("Unk28", number * 0.13);
        animator.Speed = 0.25f;
        var plate = new Name3D();
        plate.SetName($"Walker {number}");
        plate.SetDisplayName(true);
        plate.SetTeam(Color.White, "Saltgate Watch", new byte[64]);
        plate.SetDisplayHP(true);
        Game.Scene.Add(new NamePlate(plate) { Follows = () => node.Position + new Vector3(0, 2.1f, 0) });
    }

    static void AddHud()
    {
        Bar health = null!;
        for (var i = 0; i < 8; i++)
            Game.Scene!.Add(new WindowFrame($"Window {i}") { Place = Place.At(i % 4 * 460 + 40, i / 4 * 700 + 40), Children = [new Column { Children = [.. Enumerable.Range(0, 6).Select(line => new Label($"Line {line}"))] }] });
        Game.Scene!.Add(new Canvas { Place = Place.At(800, 500), Children = [health = new Bar(BarFill.Health) { Width = 300 }] });
        Game.OnPackets.AddListener(() =>
        {
            if (s_isFighting) health.Value = 0.5f + 0.4f * MathF.Sin((float)Game.Clock.Now);
        });
    }
}
