using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Bench;

/// <summary>
/// Runs the real game with a crowd of players and times its frames. Calls that fill pixels are stubbed out, and only the CPU
/// time of the game's thread counts, so that a software rasteriser and other processes don't distort the result.
/// </summary>
sealed unsafe class Arena : IDisposable
{
    public const int CROWD = 200;
    public const double FRAME = 1 / 60.0;

    const int CLASSES = 14;

    /// <summary>Players per row of the crowd.</summary>
    const int COLUMNS = 20;

    /// <summary>The index of the crowd's first player. The realm's own indexes count up from 1 and stay below it.</summary>
    const uint FIRST_INDEX = 50_000;

    readonly Element[] _hud;

    public Arena()
    {
        if (!Window.IsOpen)
        {
            Window.Open("Bench", 1280, 720);
            Gl.DrawElements = &NoRasteriser.DrawElements;
            Gl.DrawArrays = &NoRasteriser.DrawArrays;
            Gl.Clear = &NoRasteriser.Clear;
            Gl.BlitFramebuffer = &NoRasteriser.Blit;
            Workers.RunOnOneThread = true;
        }
        Town.EnterTown(size: (1280, 720));
        Town.Command("peace");
        Town.Warp(World.HUNTING_GROUND, 68, 130);
        Town.Step(6);
        Screen.Device = new NoTextures();
        Middle = ViewportManager.Me!.Position;
        _hud = [.. Game.Scene!.All<Element>().Where(static element => element is { Parent: null, IsOn: true } and not WorldLabel)];
        Run(10);
    }

    public SimulatedGame Town { get; } = new(ArtFolder.Path);

    /// <summary>The position of the player's character, in the middle of the crowd.</summary>
    public Vector3 Middle { get; }

    /// <summary>The indexes of the crowd's players.</summary>
    public static IEnumerable<uint> Players => Enumerable.Range((int)FIRST_INDEX, CROWD).Select(static index => (uint)index);

    public void ShowHud(bool isShown)
    {
        foreach (var part in _hud) part.Visible = isShown;
    }

    /// <summary>Runs frames and returns the cost of each. The realm and file loading don't count, because the game runs them on other threads.</summary>
    /// <param name="before">Sends the packets of the next frame.</param>
    public List<Cost> Run(int frames, Action? before = null)
    {
        var costs = new List<Cost>(frames);
        for (var i = 0; i < frames; i++)
        {
            before?.Invoke();
            Town.Realm.Step(FRAME);
            Background.RunQueued();
            costs.Add(Cost.Of(static () =>
            {
                Game.Step(FRAME);
                Window.OnDrawWorld.Invoke();
                Screen.Draw();
            }));
        }
        return costs;
    }

    /// <summary>Sends the whole crowd at once: players of all classes, with names and gear.</summary>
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
                .AddString($"Walker {index - FIRST_INDEX}").AddFloat(SPEED));
            Send(PacketCode.EQUIPMENT_ITEMS, packet =>
            {
                const bool HAS_ANCIENT_SET = false;
                const byte NO_FLAGS = 0;
                packet.AddUInt32(index).AddBool(HAS_ANCIENT_SET);
                // Armour groups have the order of the slots, and all pieces of a set have the same index in their groups.
                for (byte slot = EquipmentType.HELM; slot <= EquipmentType.BOOTS; slot++)
                    packet.AddUInt8(slot).AddUInt16(Item.Get((byte)(slot + 5), (ushort)(classId * 3 + tier))).AddUInt8(NO_FLAGS);
            });
        }
    }

    /// <summary>Adds the crowd. Returns the costs of all frames until everybody wears their gear, and of 20 more.</summary>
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

    /// <summary>The position of a player of the crowd. Rows run across the camera's view, so that everybody is visible.</summary>
    public Vector3 PlaceOf(uint index)
    {
        var across = Camera.Main!.Node.Right;
        var number = index - FIRST_INDEX;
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

    /// <summary>Discards what the interface draws.</summary>
    sealed class NoTextures : ILayerDevice
    {
        int _last;

        public bool IsLive => true;

        public int Create(int width, int height) => ++_last;
        public void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength) { }
        public void Free(int texture) { }
        public void Draw(int texture, int width, int height, in Matrix3x2 matrix, float alpha, SKRect clip) { }
    }
}

/// <summary>Empty replacements for the OpenGL calls that fill pixels.</summary>
static unsafe class NoRasteriser
{
    [UnmanagedCallersOnly] public static void DrawElements(uint mode, int count, uint type, void* first) { }
    [UnmanagedCallersOnly] public static void DrawArrays(uint mode, int first, int count) { }
    [UnmanagedCallersOnly] public static void Clear(uint what) { }
    [UnmanagedCallersOnly] public static void Blit(int x0, int y0, int x1, int y1, int toX0, int toY0, int toX1, int toY1, uint what, uint filter) { }
}
