using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The world map. While it is open, the server sends markers and decides whether a click walks there.</summary>
public sealed partial class UIMap(UIWindow window) : Panel
{
    /// <summary>After a click on the marker of an NPC or landmark, the character stops this many cells before it.</summary>
    const float STOP_DISTANCE = 2;

    readonly List<UIMiniMapObject> _objectList = [];

    public static Caption You => T(1582, "You");

    public IReadOnlyList<UIMiniMapObject> Markers => _objectList;

    /// <summary>Whether the loaded spots are of the current map. The warp window requests those of other maps too.</summary>
    static bool AreSpotsOfThisMap => CharacterManager.WorldSpot == WorldManager.World;

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(WorldManager.OnMapName, name => window.Title = name == "" ? MenuEntry.Map.Text : name);
        Listen(UserManager.OnChangeMap, _ => window.Hide());
        // A window that was opened while the map was loading still shows the previous map.
        Listen(WorldManager.OnLoadMapFinished, _ => { if (window.IsOpen) HandleWindowState(true); });
        Listen(CharacterManager.UpdateWorldSpotEvent, () => { if (AreSpotsOfThisMap) ShowSpots(); });
        Listen(PartyManager.OnLeaveEvent, () => RemoveType(MarkerType.Party));
        Listen(PartyManager.OnRemoveMember, _ => RemoveFormerMembers());
        Listen(MiniMapManager.AddGateEvent, gate => _objectList.Add(new(MarkerType.Gate, gate.X, gate.Y, MarkerLook.Gate) { Text = gate.Name }));
        Listen(MiniMapManager.RemoveGatesEvent, () => RemoveType(MarkerType.Gate));
        Listen(MiniMapManager.AddDataEvent, data =>
        {
            AddData(data);
            _mapImage.Frame(isOpening: false);
        });
        Listen(MiniMapManager.AddMiningAreaEvent, area =>
            Put(new(MarkerType.Mining, area.X, area.Y, MarkerLook.OfMining(area.ID)) { Index = area.Index }));
        Listen(MiniMapManager.RemoveMiningAreaEvent, index => Remove(MarkerType.Mining, index));
        On(PacketCode.MINIMAP, packet =>
        {
            RemoveType(MarkerType.Data);
            packet.ReadToEnd(MiniMapData.Read).ForEach(AddData);
            _mapImage.Frame(isOpening: false);
        });
        On(PacketCode.MINIMAP_PARTY, packet => packet.ReadToEnd(static member => ReadNamed(member, MarkerType.Party, MarkerLook.Party)).ForEach(Put));
        On(PacketCode.QUEST_MINI_MAP, packet =>
        {
            RemoveType(MarkerType.Quest);
            _objectList.AddRange(packet.List(packet.GetUInt8(), static quest => ReadNamed(quest, MarkerType.Quest, MarkerLook.Quest)));
            _mapImage.Frame(isOpening: false);
        });
        On(PacketCode.MINI_MAP_NAVIGATE, packet => Navigate(packet.GetBool()));
    }

    protected override void OnUpdate()
    {
        foreach (var (icon, row) in _legend) row.Visible = HasMarker(icon);
    }

    bool HasMarker(Icon icon)
    {
        foreach (var marker in _objectList)
            if (marker.Look.Icon == icon) return true;
        return false;
    }

    void HandleWindowState(bool isOpen)
    {
        if (!isOpen)
        {
            SendShown(false);
            return;
        }
        _mapImage.Frame(isOpening: true);
        _mapImage.LoadMap(WorldManager.GetDisplayWorld(), HandlePicture);
    }

    void HandlePicture()
    {
        _noPicture.Visible = _mapImage.Sprite is null;
        if (_noPicture.Visible || !window.IsOpen) return;
        // The server sends the party's markers again once the map is shown.
        RemoveType(MarkerType.Party);
        ShowSpots();
        if (!AreSpotsOfThisMap) CharacterManager.SendWorldSpot(WorldManager.World);
        SendShown(true);
    }

    /// <summary>Enables or disables walking by a click on the map.</summary>
    void Navigate(bool isAllowed)
    {
        _mapImage.Clicked = isAllowed ? WalkTo : null;
        _walkHint.Visible = isAllowed;
    }

    static void SendShown(bool isShown) => OutPacket.Create(PacketCode.MINIMAP).AddBool(isShown).Send();

    /// <summary>Walks to the clicked cell, or to a reachable one near it: at this scale a click easily hits a tree or a wall.</summary>
    void WalkTo(Vector2 clicked)
    {
        if (ViewportManager.Me is not { } me) return;
        var cell = TargetOf(clicked);
        var ownDistance = Vector2.Distance(new(me.Position.X, me.Position.Z), cell);
        var isFirst = true;
        foreach (var near in WalkableAround(cell))
        {
            // A cell no nearer to the target than the character is useless. Only the first is tried anyway: it may be the character's own.
            if (!isFirst && Vector2.Distance(near, cell) >= ownDistance) break;
            isFirst = false;
            var place = WorldManager.GetHeight(near.X, near.Y);
            // The character's own cell needs no path.
            if (WorldData.DistanceFloor(me.Position, place) != 0 && !me.HasPathTo(place)) continue;
            Channels.TerrainClick.Invoke(place);
            AutoAttackProc.BeingFollowPlace(place);
            return;
        }
        Channels.ShowError(T("No way leads there."));
    }

    /// <summary>Returns some of the walkable cells along a spiral, but not all, because the caller searches a path to each.</summary>
    static IEnumerable<Vector2> WalkableAround(Vector2 middle)
    {
        const int STEPS = 200;
        // One in this many walkable cells is returned.
        const int SAMPLING = 25;
        // The golden angle in radians, which spaces the points of the spiral evenly.
        const float TURN = 2.4f;

        var walkable = 0;
        for (var step = 0; step < STEPS; step++)
        {
            var place = middle + MathF.Sqrt(step) / 2 * new Vector2(MathF.Sin(step * TURN), MathF.Cos(step * TURN));
            if (!WorldManager.IsWalkZone(place.X, place.Y, WorldManager.NO_CLEARANCE)) continue;
            if (walkable % SAMPLING == 0) yield return place;
            walkable++;
        }
    }

    /// <summary>Returns the cell to walk to for a click. For an NPC or landmark, this is a cell in front of it.</summary>
    Vector2 TargetOf(Vector2 cell)
    {
        var mark = _objectList.Where(static mark => mark.Type == MarkerType.Data).MinBy(mark => Vector2.Distance(mark.Position, cell));
        if (mark is null || Vector2.Distance(mark.Position, cell) >= STOP_DISTANCE || ViewportManager.Me is not { } me) return cell;
        var way = new Vector2(me.Position.X, me.Position.Z) - mark.Position;
        return mark.Position + way * (STOP_DISTANCE / Math.Max(STOP_DISTANCE, way.Length()));
    }

    void ShowSpots()
    {
        RemoveType(MarkerType.Spot);
        if (!AreSpotsOfThisMap) return;
        // If markers share a cell, the tooltip is that of the last one. Spots go first, because they only know their kind.
        _objectList.InsertRange(0, CharacterManager.WorldSpotList.Select(static spot =>
            new UIMiniMapObject(MarkerType.Spot, spot.X, spot.Y, MarkerLook.OfSpot(spot.Type)) { ToolTip = UIWorldSpot.Describe(spot) }));
    }

    void AddData(MiniMapData data) => _objectList.Add(new(MarkerType.Data, data.X, data.Y, MarkerLook.OfData(data.Type)) { ToolTip = data.Name });

    static UIMiniMapObject ReadNamed(InPacket packet, MarkerType type, MarkerLook look)
    {
        var index = packet.GetUInt32();
        var name = packet.GetString();
        // A quest's tooltip shows its name even if the map has no space for the label.
        return new(type, packet.GetFloat(), packet.GetFloat(), look)
        {
            Index = index, Text = name, ToolTip = type == MarkerType.Quest ? name : default(Caption),
        };
    }

    void Put(UIMiniMapObject marker)
    {
        Remove(marker.Type, marker.Index);
        _objectList.Add(marker);
    }

    void RemoveFormerMembers() => _objectList.RemoveAll(static marker => marker.Type == MarkerType.Party && PartyManager.FindMember(marker.Index) is null);
    void Remove(MarkerType type, uint index) => _objectList.RemoveAll(marker => marker.Type == type && marker.Index == index);
    void RemoveType(MarkerType type) => _objectList.RemoveAll(marker => marker.Type == type);
}
