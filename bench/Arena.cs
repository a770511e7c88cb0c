using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Bench;

/// <summary>
/// The real game on the hunting ground, with frames that do all but fill pixels: the step, the figures, the interface. They are
/// timed on one thread and by its own clock, so that neither a software rasteriser nor the machine's other work hides our share.
/// </summary>
sealed unsafe class Arena : IDisposable
{
    public const int CROWD = 200;
    public const double FRAME = 1 / 60.0;

    const int CLASSES = 14;

    /// <summary>How many players of the crowd stand side by side.</summary>
    const int COLUMNS = 20;

    /// <summary>The number of the crowd's first player, far from those that the realm gives.</summary>
    const uint FIRST = 50_000;

    readonly Element[] _hud;

    public Arena()
    {
        if (!Window.IsOpen)
        {
            Window.Open("Bench", 1280, 720);
            Gl.DrawElements = &Rasteriser.DrawElements;
            Gl.DrawArrays = &Rasteriser.DrawArrays;
            Gl.Clear = &Rasteriser.Clear;
            Gl.BlitFramebuffer = &Rasteriser.Blit;
            Workers.AreResting = true;
        }
        Town.EnterTown(size: (1280, 720));
        Town.Command("peace");
        Town.Warp(World.HUNTING_GROUND, 68, 130);
        Town.Step(6);
        Screen.Device = new Textures();
        Middle = ViewportManager.Me!.Position;
        _hud = [.. Game.Scene!.All<Element>().Where(static element => element is { Parent: null, IsOn: true } and not WorldLabel)];
        Run(10);
    }

    public Rehearsal Town { get; } = new(ArtFolder.Path);

    /// <summary>Where the own character stands, amid the crowd.</summary>
    public Vector3 Middle { get; }

    /// <summary>The numbers of the crowd's players.</summary>
    public static IEnumerable<uint> Players => Enumerable.Range((int)FIRST, CROWD).Select(static index => (uint)index);

    public void ShowHud(bool isShown)
    {
        foreach (var part in _hud) part.Visible = isShown;
    }

    /// <summary>Runs frames and says what each cost. The realm and the reading of files have threads of their own in the game, and do not count.</summary>
    /// <param name="before">Sends what arrives in a frame.</param>
    public List<Cost> Run(int frames, Action? before = null)
    {
        var costs = new List<Cost>(frames);
        for (var i = 0; i < frames; i++)
        {
            before?.Invoke();
            Town.Realm.Step(FRAME);
            Background.CatchUp();
            costs.Add(Cost.Of(static () =>
            {
                Game.Step(FRAME);
                Window.OnDrawWorld.Invoke();
                Screen.Draw();
            }));
        }
        return costs;
    }

    /// <summary>The server shows the whole crowd at once: all classes, each in its gear, with its name.</summary>
    void SendCrowd()
    {
        foreach (var index in Players)
        {
            var classId = (byte)(index % CLASSES);
            var tier = index / CLASSES % 3;
            var place = PlaceOf(index);
            var direction = index * 37 % 360;
            const byte HEALTH = 100, STATE = 0, PK_LEVEL = 3;
            const short LEVEL = 1;
            const float SPEED = 1;
            Send(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(index)
                .AddFloat(place.X).AddFloat(place.Z).AddFloat(direction).AddUInt8(HEALTH).AddInt16(LEVEL).AddUInt8(STATE)
                .AddClass(new(classId, ChangeUp: 0, Gender: 0, Version: 1, ModelChangeUp: 0)).AddUInt8(PK_LEVEL)
                .AddString($"Walker {index - FIRST}").AddFloat(SPEED));
            Send(PacketCode.EQUIPMENT_ITEMS, packet =>
            {
                const bool HAS_ANCIENT_SET = false;
                const byte NO_FLAGS = 0;
                packet.AddUInt32(index).AddBool(HAS_ANCIENT_SET);
                // The groups of armour follow the order of the slots, and a set has the same index in each of them.
                for (byte slot = EquipmentType.HELM; slot <= EquipmentType.BOOTS; slot++)
                    packet.AddUInt8(slot).AddUInt16(Item.Get((byte)(slot + 5), (ushort)(classId * 3 + tier))).AddUInt8(NO_FLAGS);
            });
        }
    }

    /// <summary>Brings the crowd, and says what the frames cost until all of it stands there dressed, and a few more.</summary>
    public List<Cost> Gather()
    {
        SendCrowd();
        var costs = new List<Cost>();
        while (!Players.All(static index => ViewportManager.FindPlayer(index)?.GetEquipment(EquipmentType.BOOTS) is not null))
        {
            if (costs.Count > 1 / FRAME) throw new InvalidOperationException("The crowd has not arrived within a second.");
            costs.AddRange(Run(1));
        }
        return [.. costs, .. Run(20)];
    }

    /// <summary>Where a player of the crowd stands. The rows lie across the camera's view, so that all of them are in it.</summary>
    public Vector3 PlaceOf(uint index)
    {
        var across = Camera.Main!.Node.Right;
        var number = index - FIRST;
        var ahead = Vector3.Cross(across, Vector3.UnitY);
        return Middle + across * (number % COLUMNS - (COLUMNS - 1) / 2f) * 0.8f + ahead * (number / COLUMNS - 4f);
    }

    public void Send(ushort code, Action<OutPacket> body) => Town.Player.Send(code, body);

    public void Dispose()
    {
        Screen.Device = null;
        Town.Dispose();
        if (Town.TakeErrors() is [var error, ..]) throw new InvalidOperationException(error);
    }

    /// <summary>Takes what the interface draws, and shows it nowhere.</summary>
    sealed class Textures : ILayerDevice
    {
        int _last;

        public bool IsLive => true;

        public int Create(int width, int height) => ++_last;
        public void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength) { }
        public void Free(int texture) { }
        public void Draw(int texture, int width, int height, in Matrix3x2 matrix, float alpha, SKRect clip) { }
    }
}

/// <summary>Stands in for the calls of the device that fill pixels.</summary>
static unsafe class Rasteriser
{
    [UnmanagedCallersOnly] public static void DrawElements(uint mode, int count, uint type, void* first) { }
    [UnmanagedCallersOnly] public static void DrawArrays(uint mode, int first, int count) { }
    [UnmanagedCallersOnly] public static void Clear(uint what) { }
    [UnmanagedCallersOnly] public static void Blit(int x0, int y0, int x1, int y1, int toX0, int toY0, int toX1, int toY1, uint what, uint filter) { }
}
