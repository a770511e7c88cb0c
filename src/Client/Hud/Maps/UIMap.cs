using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The whole map and what is on it. The server tells more of it while it is open, and says whether a click walks there.</summary>
public sealed partial class UIMap(UIWindow window) : Panel
{
    /// <summary>A walk to somebody's mark ends this many cells before them.</summary>
    const float BERTH = 2;

    readonly List<UIMiniMapObject> _objectList = [];

    public static Caption You => T(1582, "You");

    public IReadOnlyList<UIMiniMapObject> Markers => _objectList;

    /// <summary>Whether the known spots belong to this map. The warp window asks for those of other maps too.</summary>
    static bool AreSpotsOfHere => CharacterManager.WorldSpot == WorldManager.World;

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(WorldManager.OnMapName, name => window.Title = name == "" ? MenuEntry.Map.Text : name);
        Listen(UserManager.OnChangeMap, _ => window.Hide());
        // A window that was opened during the journey still shows the land that was left.
        Listen(WorldManager.OnLoadMapFinished, _ => { if (window.IsOpen) HandleWindowState(true); });
        Listen(CharacterManager.UpdateWorldSpotEvent, () => { if (AreSpotsOfHere) ShowSpots(); });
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
            packet.Rest(MiniMapData.Read).ForEach(AddData);
            _mapImage.Frame(isOpening: false);
        });
        On(PacketCode.MINIMAP_PARTY, packet => packet.Rest(static member => ReadNamed(member, MarkerType.Party, MarkerLook.Party)).ForEach(Put));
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
        foreach (var (sign, row) in _legend) row.Visible = Has(sign);
    }

    bool Has(Icon sign)
    {
        foreach (var marker in _objectList)
            if (marker.Look.Icon == sign) return true;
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
        // The server marks the party anew on a map that is shown.
        RemoveType(MarkerType.Party);
        ShowSpots();
        if (!AreSpotsOfHere) CharacterManager.SendWorldSpot(WorldManager.World);
        SendShown(true);
    }

    void Navigate(bool isAllowed)
    {
        _mapImage.Clicked = isAllowed ? WalkTo : null;
        _walkHint.Visible = isAllowed;
    }

    static void SendShown(bool isShown) => OutPacket.Create(PacketCode.MINIMAP).AddBool(isShown).Send();

    /// <summary>Walks to the clicked place, or to a reachable one near it. On so small a picture a click easily meets a tree or a wall.</summary>
    void WalkTo(Vector2 clicked)
    {
        if (ViewportManager.Me is not { } me) return;
        var cell = BeforeSomebody(clicked);
        var ownDistance = Vector2.Distance(new(me.Position.X, me.Position.Z), cell);
        var isFirst = true;
        foreach (var near in WalkableAround(cell))
        {
            // Before a closed gate the character is already as near as can be. The first place is always tried, for it may be the character's own.
            if (!isFirst && Vector2.Distance(near, cell) >= ownDistance) break;
            isFirst = false;
            var place = WorldManager.GetHeight(near.X, near.Y);
            // The cell where the character stands already needs no way.
            if (WorldData.DistanceFloor(me.Position, place) != 0 && !me.HasWayTo(place)) continue;
            Channels.TerrainClick.Invoke(place);
            AutoAttackProc.BeingFollowPlace(place);
            return;
        }
        Channels.Complain(T("No way leads there."));
    }

    /// <summary>Returns places to walk to, along a spiral from the middle, but only some of them, for each costs a search for a way.</summary>
    static IEnumerable<Vector2> WalkableAround(Vector2 middle)
    {
        const int STEPS = 200;
        // Of so many places that can be walked on, one is returned.
        const int WALKABLE_TO_EACH = 25;
        // In radians. With this turn at each step, the golden angle, the places of the spiral lie equally close everywhere.
        const float TURN = 2.4f;

        var walkable = 0;
        for (var step = 0; step < STEPS; step++)
        {
            var place = middle + MathF.Sqrt(step) / 2 * new Vector2(MathF.Sin(step * TURN), MathF.Cos(step * TURN));
            if (!WorldManager.IsWalkZone(place.X, place.Y, WorldManager.POINT)) continue;
            if (walkable % WALKABLE_TO_EACH == 0) yield return place;
            walkable++;
        }
    }

    /// <summary>Returns where to walk for a click: before somebody whose mark was clicked, and not into them.</summary>
    Vector2 BeforeSomebody(Vector2 cell)
    {
        var mark = _objectList.Where(static mark => mark.Type == MarkerType.Data).MinBy(mark => Vector2.Distance(mark.Position, cell));
        if (mark is null || Vector2.Distance(mark.Position, cell) >= BERTH || ViewportManager.Me is not { } me) return cell;
        var way = new Vector2(me.Position.X, me.Position.Z) - mark.Position;
        return mark.Position + way * (BERTH / Math.Max(BERTH, way.Length()));
    }

    void ShowSpots()
    {
        RemoveType(MarkerType.Spot);
        if (!AreSpotsOfHere) return;
        // Of two marks in one place the last explains it. A spot only knows its kind, so all others come after it.
        _objectList.InsertRange(0, CharacterManager.WorldSpotList.Select(static spot =>
            new UIMiniMapObject(MarkerType.Spot, spot.X, spot.Y, MarkerLook.OfSpot(spot.Type)) { ToolTip = UIWorldSpot.Describe(spot) }));
    }

    void AddData(MiniMapData data) => _objectList.Add(new(MarkerType.Data, data.X, data.Y, MarkerLook.OfData(data.Type)) { ToolTip = data.Name });

    static UIMiniMapObject ReadNamed(InPacket packet, MarkerType type, MarkerLook look)
    {
        var index = packet.GetUInt32();
        var name = packet.GetString();
        // Where the name of a quest finds no room, the tooltip of its sign tells it.
        return new(type, packet.GetFloat(), packet.GetFloat(), look)
        {
            Index = index, Text = name, ToolTip = type == MarkerType.Quest ? name : default(Caption),
        };
    }

    /// <summary>Adds a mark, in place of an earlier one with its number.</summary>
    void Put(UIMiniMapObject marker)
    {
        Remove(marker.Type, marker.Index);
        _objectList.Add(marker);
    }

    void RemoveFormerMembers() => _objectList.RemoveAll(static marker => marker.Type == MarkerType.Party && PartyManager.FindMember(marker.Index) is null);
    void Remove(MarkerType type, uint index) => _objectList.RemoveAll(marker => marker.Type == type && marker.Index == index);
    void RemoveType(MarkerType type) => _objectList.RemoveAll(marker => marker.Type == type);
}
