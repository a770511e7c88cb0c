using System.Diagnostics;
using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.World;

namespace Talveria.Bench;

/// <summary>What the game adds to the bare drawing of a crowd: 200 players of all classes who walk, with name plates, under a full HUD.</summary>
static class Frames
{
    const int COUNT = 200, CLASSES = 14;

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
        var start = Stopwatch.GetTimestamp();
        for (var turn = 0; turn < 40 || Stopwatch.GetElapsedTime(start).TotalSeconds < seconds; turn++)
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
        Quality.Chosen = Quality.Medium;
        Game.ChangeScene(static () => new Node("Crowd", new Light()));
        var camera = new Camera { Position = new(9, 13.3f, -9), Target = new(0, 0.6f, 0) };
        Game.Scene!.Add(new Node("Eye", camera));
        foreach (var file in Directory.GetFiles(ArtFolder.Path ?? throw new MissingException("The art is missing; ./play makes it."), "*.zip"))
        {
            var name = Path.GetFileNameWithoutExtension(file);
            AssetManager.AddAssetBundle(name, new Bundle(name, File.ReadAllBytes(file)));
        }
        Boot.Init();
        for (var i = 1u; i <= COUNT; i++) AddWalker(i);
        AddHud();
        // Models are read in the background.
        while (ViewportManager.UnitList.Any(static unit => unit.GetEquipment(EquipmentType.BOOTS) is null)) Time(static () => Game.Step(1 / 60.0));
        for (var i = 0; i < 30; i++) Time(static () => Game.Step(1 / 60.0));
    }

    /// <summary>A player in the gear of a class, who walks so slowly that he stays in view.</summary>
    static void AddWalker(uint number)
    {
        var (classId, tier) = ((byte)(number % CLASSES), number / CLASSES % 3);
        Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(number)
            .AddFloat(number % 20 * 0.9f - 9).AddFloat(number / 20 * 1.3f - 6).AddFloat(number * 37).AddUInt8(100).AddInt16(1).AddUInt8(0)
            .AddUInt8(classId).AddUInt8(0).AddUInt8(0).AddUInt8(1).AddUInt8(0).AddUInt8(3).AddString($"Walker {number}").AddFloat(0.001f));
        Receive(PacketCode.EQUIPMENT_ITEMS, packet =>
        {
            packet.AddUInt32(number).AddBool(false);
            // A set of armour has the same index in each of its groups.
            for (byte slot = EquipmentType.HELM; slot <= EquipmentType.BOOTS; slot++)
                packet.AddUInt8(slot).AddUInt16(Item.Get((byte)(slot + 5), (ushort)(classId * 3 + tier))).AddUInt8(0);
        });
        Receive(PacketCode.WALK, packet => packet.AddUInt32(number).AddUInt8(1).AddFloat(100).AddFloat(100));
        ViewportManager.FindPlayer(number)!.SetTeam(Color.White, "Saltgate Watch", new byte[64]);
        ViewportManager.FindPlayer(number)!.SetDisplayHP(true);
    }

    static void Receive(ushort code, Action<OutPacket> fill)
    {
        var packet = OutPacket.Create(code);
        fill(packet);
        PacketReceiver.ReceivePacket(new InPacket(code, packet.GetBuffer().ToArray()));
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
