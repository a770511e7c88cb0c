using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>A marker on the world map.</summary>
/// <param name="Y">The world's z.</param>
/// <param name="Type">One of the constants below, which selects the icon.</param>
/// <param name="Name">The tooltip of the marker.</param>
public readonly record struct MiniMapData(float X, float Y, byte Type, string Name)
{
    // The practice realm sends these. Other servers may use 8 to 11 for icons of their own, so new types start at 17.
    public const byte NPC = 0, MERCHANT = 1, SMITH = 2, WAREHOUSE = 3, TRAINER = 4, GUILD = 5, BOSS = 6, HUNTING = 7,
        OBELISK = 12, PEDESTAL = 13, STATUE = 14, LEVER = 15, GATE = 16;

    public static MiniMapData Read(InPacket packet) => new(X: packet.GetFloat(), Y: packet.GetFloat(), Type: packet.GetUInt8(), Name: packet.GetString());
}

/// <summary>The data of a mining area that the maps need. PandoraManager.Area adds more.</summary>
/// <param name="ID">The type of the area.</param>
public record PandoraData(ushort Index, byte ID, float X, float Y);

/// <summary>Notifies the minimap and the world map of units, gates and other markers. They store these themselves.</summary>
public static class MiniMapManager
{
    public static Signal<WorldUnit> AddUnitEvent { get; } = new();
    public static Signal<uint> RemoveUnitEvent { get; } = new();
    public static Signal<GateData> AddGateEvent { get; } = new();
    public static Signal RemoveGatesEvent { get; } = new();
    public static Signal<MiniMapData> AddDataEvent { get; } = new();
    public static Signal<PandoraData> AddMiningAreaEvent { get; } = new();
    public static Signal<ushort> RemoveMiningAreaEvent { get; } = new();

    [RunAtStart]
    static void Init()
    {
        ViewportManager.OnAddUnit.AddPermanentListener(AddUnit);
        ViewportManager.OnRemoveUnit.AddPermanentListener(RemoveUnit);
    }

    public static void AddUnit(WorldUnit unit) => AddUnitEvent.Invoke(unit);
    public static void RemoveUnit(uint index) => RemoveUnitEvent.Invoke(index);
    public static void AddGate(GateData gate) => AddGateEvent.Invoke(gate);
    public static void RemoveGates() => RemoveGatesEvent.Invoke();
    public static void AddData(MiniMapData data) => AddDataEvent.Invoke(data);
    public static void AddMiningArea(PandoraData area) => AddMiningAreaEvent.Invoke(area);
    public static void RemoveMiningArea(ushort index) => RemoveMiningAreaEvent.Invoke(index);
}
