using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The Chaos Hold: a free-for-all on a deck whose rings collapse one after another, from the outside in.</summary>
public sealed class ChaosCastle : Singleton<ChaosCastle>
{
    public const int TrapSteps = 3, ObjectZones = 4;

    /// <summary>What the server does to the cells of a step.</summary>
    public const byte WARNING = 0, COLLAPSE = 1;

    enum ZoneState { Waiting, Active, Collapsed }

    /// <summary>The cells that collapse in each step.</summary>
    public static readonly ChaosCastleZone[][] TrapZones =
    [
        [new(23, 75, 44, 76), new(43, 77, 44, 108), new(23, 107, 42, 108), new(23, 77, 24, 106)],
        [new(25, 77, 42, 78), new(41, 79, 42, 106), new(25, 105, 40, 106), new(25, 79, 26, 104)],
        [new(27, 79, 40, 80), new(39, 81, 40, 104), new(27, 103, 38, 104), new(27, 81, 28, 102)],
    ];

    /// <summary>The cells of the deck's edge before the first step, and after each one.</summary>
    static readonly ChaosCastleZone[][] s_objectZones =
    [
        [new(23, 74, 44, 76), new(44, 75, 45, 108), new(23, 108, 44, 109), new(23, 75, 24, 108)],
        [new(25, 77, 42, 78), new(42, 77, 43, 106), new(25, 106, 42, 107), new(25, 77, 26, 106)],
        [new(27, 79, 40, 80), new(40, 79, 41, 104), new(27, 104, 40, 105), new(27, 79, 28, 104)],
        [new(29, 81, 38, 82), new(38, 81, 39, 102), new(29, 102, 38, 103), new(29, 81, 30, 102)],
    ];

    /// <summary>Raised when the cells of a step have collapsed.</summary>
    public static Signal<int> OnDestroyZone { get; } = new();

    /// <summary>Raised when all rings are restored.</summary>
    public static Signal OnResetZones { get; } = new();

    readonly ZoneState[] _zoneState = new ZoneState[ObjectZones];
    readonly List<SpawnedObject>[] _smoke = [[], [], []];

    public byte State { get; private set; }
    public bool IsLightning { get; private set; }

    /// <summary>The smoke on the cells that are about to collapse.</summary>
    public IEnumerable<Node> Smoke => _smoke.SelectMany(static step => step).Select(static smoke => smoke.Node).OfType<Node>();

    /// <summary>Whether the map of the event is loaded.</summary>
    public bool IsOnMap { get; private set; }

    [RunAtStart]
    static void Init()
    {
        Template.Register<ChaosCastleProp>();
        PacketReceiver.RegisterHandler(PacketCode.EVENT_CHAOS_CASTLE_KILLS, HandleKills);
        PacketReceiver.RegisterHandler(PacketCode.EVENT_CHAOS_CASTLE_ZONE, static packet => Instance.HandleZone(packet));
        WorldCallbacks.IsChaosCastleRunning = static () => Instance.State == EventState.PLAYING;
        // Loading the map restores the collapsed rings. A teleport within the map does not.
        WorldManager.OnLoadNewMapFinished.Listen(static map => { if (map == WorldLocation.ChaosCastle) Instance.InitObjects(); });
        WorldManager.OnLoadMapFinished.Listen(static map => { if (map == WorldLocation.ChaosCastle) Instance.Load(); });
    }

    protected override void OnCreate()
    {
        Listen(WorldManager.OnUnloadMap, map => { if (map == WorldLocation.ChaosCastle) Leave(); });
        Listen(SceneLoader.OnLoadScene, _ => Leave());
        Listen(ViewportManager.OnUnitDeath, Explode);
    }

    public bool IsZoneAvailable(int zone) => zone is >= 0 and < ObjectZones && _zoneState[zone] == ZoneState.Active;

    /// <summary>Whether an object on this cell is visible: false on an edge of the deck that is not the current one. Nothing calls this yet.</summary>
    public bool IsObjectVisible(int x, int y)
    {
        var edge = Array.FindIndex(s_objectZones, cells => cells.Any(zone => zone.Contains(x, y)));
        return edge < 0 || IsZoneAvailable(edge);
    }

    public void InitObjects()
    {
        Array.Clear(_zoneState);
        _zoneState[0] = ZoneState.Active;
        IsLightning = true;
        OnResetZones.Invoke();
    }

    public void Load()
    {
        if (IsOnMap) return;
        IsOnMap = true;
        WorldManager.PlayBackground(EventTrack.USUAL, loop: true);
        // During the fight, the smoke may belong to a warning that came while the map was loading.
        if (State != EventState.PLAYING) ClearSmoke();
        Every(1, () =>
        {
            if (IsLightning) AudioManager.PlayClip(Random.Shared.Next(2) == 0 ? "eLightning01" : "eLightning02");
            return true;
        });
    }

    public void Leave()
    {
        StopRoutines();
        ClearSmoke();
        IsOnMap = false;
    }

    public void StateChange(byte state)
    {
        if (state == State) return;
        State = state;
        if (state == EventState.PLAYEND)
        {
            WorldManager.PlayBackground(EventTrack.END, loop: false);
            ClearSmoke();
        }
        else if (state == EventState.PLAYING)
        {
            ShowKills(0, 0);
            ChatManager.AddEventMessage(T(1130, "Fight! Only the last one standing leaves the hold."));
            WorldManager.PlayBackground(EventTrack.PLAYING, loop: true);
        }
    }

    /// <summary>Spawns an explosion where a unit dies.</summary>
    void Explode(WorldUnit unit)
    {
        if (IsOnMap) this.Spawn(AssetBundleID.EFFECT, "ChaosCastleExplosion", new() { Position = unit.Position });
    }

    static void HandleKills(InPacket packet)
    {
        if (EventManager.IsIn(EventID.CHAOS_CASTLE)) ShowKills(packet.GetInt32(), packet.GetInt32());
    }

    static void ShowKills(int count, int total) => UIUpperTimer.UpdateText(T(1129, "Fallen: {0} / {1}", count, total));

    void HandleZone(InPacket packet)
    {
        var step = packet.GetUInt8();
        var action = packet.GetUInt8();
        if (step >= TrapSteps) return;
        if (action is WARNING or COLLAPSE) ClearSmoke(step);
        // Servers send only WARNING and COLLAPSE. Any other action would open the holes, but not move the edge.
        foreach (var (x, y) in TrapZones[step].SelectMany(static zone => zone.Cells))
        {
            if (action != WARNING) WorldManager.UpdateAttribute(x, y, TileType.Hole, true);
            else if (_zoneState[step] != ZoneState.Collapsed) _smoke[step].Add(SmokeAt(x, y));
        }
        if (action != COLLAPSE)
        {
            AudioManager.PlayClip(new AudioEventData("ChaosCastleWall", Force: true));
            return;
        }
        _zoneState[step] = ZoneState.Collapsed;
        _zoneState[step + 1] = ZoneState.Active;
        IsLightning = false;
        OnDestroyZone.Invoke(step);
    }

    static SpawnedObject SmokeAt(int x, int y)
    {
        var smoke = new SpawnedObject();
        smoke.Load(AssetBundleID.EFFECT, "ChaosCastleSmoke", new() { Position = WorldManager.GetHeight(x, y) });
        return smoke;
    }

    public void ClearSmoke()
    {
        for (var step = 0; step < TrapSteps; step++) ClearSmoke(step);
    }

    void ClearSmoke(int step)
    {
        foreach (var smoke in _smoke[step]) smoke.Clear();
        _smoke[step].Clear();
    }
}

/// <summary>A rectangle of cells, which includes both corners.</summary>
public readonly record struct ChaosCastleZone(int X1, int Y1, int X2, int Y2)
{
    public IEnumerable<(int X, int Y)> Cells
    {
        get
        {
            for (var x = X1; x <= X2; x++)
                for (var y = Y1; y <= Y2; y++) yield return (x, y);
        }
    }

    public bool Contains(int x, int y) => x >= X1 && x <= X2 && y >= Y1 && y <= Y2;
}

/// <summary>A map object on the edge of a ring. Its children are visible while that ring is the outermost.</summary>
public sealed class ChaosCastleProp : Component, IEventObject
{
    public int Zone { get; set; }

    protected override void OnCreate()
    {
        Listen(ChaosCastle.OnDestroyZone, _ => Apply());
        Listen(ChaosCastle.OnResetZones, Apply);
        Apply();
    }

    void Apply()
    {
        foreach (var child in Node.Children) child.Active = ChaosCastle.Instance.IsZoneAvailable(Zone);
    }
}
