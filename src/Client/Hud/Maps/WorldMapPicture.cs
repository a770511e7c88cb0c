using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The whole map with its markers. The wheel zooms at the pointer, and a drag moves the map.</summary>
public sealed class WorldMapPicture : MapPicture, IPointerClick, IPointerWheel, IPointerDrag
{
    const float SIDE = 531;

    /// <summary>The zoom at which all corners of the rotated map are visible.</summary>
    static readonly float s_whole = SIDE / MapEditor.MAP_SIZE / MathF.Sqrt(2);

    /// <summary>The zoom at which the map fills this element.</summary>
    static readonly float s_filling = 2 * s_whole;

    /// <summary>The initial zoom in a town.</summary>
    static readonly float s_town = 2 * s_filling;

    const float MAX_ZOOM = 12, MAX_NAME_WIDTH = 360;

    /// <summary>Seconds after opening in which the server's markers may still change the view.</summary>
    const double SETTLING_TIME = 1;

    readonly List<UIMiniMapObject> _markers;

    /// <summary>Placed on the marker under the pointer, because a tooltip needs an element to attach to.</summary>
    readonly Stack _anchor = new() { Size = (18, 18), Place = Place.At(0, 0), BlocksPointer = false };

    UIMiniMapObject? _hovered;
    TextBlock? _you;

    /// <summary>The cell that stays under the pointer while the map is dragged or zoomed.</summary>
    Vector2 _held;

    /// <summary>After this time, new markers no longer change the view.</summary>
    double _settledAt;

    public WorldMapPicture(List<UIMiniMapObject> markers)
    {
        _markers = markers;
        Size = (SIDE, SIDE);
        Add(_anchor);
    }

    /// <summary>The player's current quest, which the server sends first.</summary>
    UIMiniMapObject? Followed => _markers.Find(static marker => marker.Type == MarkerType.Quest);

    /// <summary>Called with the clicked cell.</summary>
    public Action<Vector2>? Clicked { get; set; }

    protected override bool IsMarked(WorldUnit unit) => unit.IsMe || unit.Type == WorldObjectType.Creature;

    /// <summary>
    /// Chooses the visible part of the map, which always includes the player's character and current quest. A town is zoomed in, because its
    /// markers crowd. The maps of guild wars are not, so that players see the whole battlefield. Late markers don't move a map that the player
    /// may be using.
    /// </summary>
    public void Frame(bool isOpening)
    {
        if (isOpening) _settledAt = Game.Clock.RealNow + SETTLING_TIME;
        if (Game.Clock.RealNow > _settledAt) return;
        Zoom = s_filling;
        CentreCell = new(MapEditor.MAP_SIZE / 2);
        if (ViewportManager.Me is not { } me) return;
        var here = CellOf(me.Position);
        var obelisks = _markers.FindAll(static marker => marker.Look == MarkerLook.Obelisk);
        if (!obelisks.TrueForAll(marker => IsInSight(marker.Position))) Zoom = s_whole;
        else if (me.IsSafe() && obelisks.Count == 0 && WorldManager.World != WorldLocation.CastleSiege)
        {
            Zoom = s_town;
            CentreCell = here;
        }
        MoveTo(IsInSight(here) ? CentreCell : here);
        if (Followed?.Position is not { } sought) return;
        while (Zoom > s_whole && !(IsInSight(sought) && IsInSight(here)))
        {
            Zoom = Math.Max(s_whole, Zoom / 1.1f);
            MoveTo((sought + here) / 2);
        }
    }

    /// <summary>Whether a cell is visible, with space for a label. Compares distances only, so it also works before the first layout.</summary>
    bool IsInSight(Vector2 cell)
    {
        var way = Vector2.Abs(PlaceOf(cell) - PlaceOf(CentreCell));
        return Math.Max(way.X, way.Y) <= SIDE / 2 - 2 * Theme.Margin;
    }

    /// <summary>Accepts the second of two quick clicks, because it may be on another cell.</summary>
    bool IPointerClick.HandlesSecondClick(PointerEvent e) => true;

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        // An icon is larger than the cell that it marks. A click anywhere on it means that cell.
        var cell = FindMarker(FromScreen(e.Position))?.Position ?? CellUnder(e.Position);
        var isOnMap = cell is { X: >= 0 and < MapEditor.MAP_SIZE, Y: >= 0 and < MapEditor.MAP_SIZE };
        if (e.Button == MouseButton.Left && isOnMap) Clicked?.Invoke(cell);
    }

    void IPointerWheel.OnWheel(PointerEvent e)
    {
        _held = CellUnder(e.Position);
        Zoom = Math.Clamp(Zoom * MathF.Pow(1.2f, e.Wheel), s_whole, MAX_ZOOM);
        KeepUnder(e.Position);
    }

    bool IPointerDrag.OnBeginDrag(PointerEvent e)
    {
        _held = CellUnder(e.PressPosition);
        return true;
    }

    void IPointerDrag.OnDrag(PointerEvent e) => KeepUnder(e.Position);
    void IPointerDrag.OnEndDrag(PointerEvent e) => KeepUnder(e.Position);

    Vector2 CellUnder(Vector2 pixels) => CellAt(FromScreen(pixels));

    void KeepUnder(Vector2 pixels)
    {
        _settledAt = 0;
        MoveTo(CentreCell + _held - CellUnder(pixels));
    }

    /// <summary>Moves the map within limits, which shrink as it is zoomed out. At the smallest zoom it is centred.</summary>
    void MoveTo(Vector2 middle)
    {
        var half = new Vector2(MapEditor.MAP_SIZE / 2);
        var range = 1 - s_whole / Zoom;
        CentreCell = Vector2.Clamp(middle, half - half * range, half + half * range);
        Redraw();
    }

    protected override void OnUpdate()
    {
        var marker = Pointer.Over == this ? FindMarker(FromScreen(Game.Input.Pointer)) : null;
        if (marker == _hovered) return;
        _hovered = marker;
        UIToolTipManager.Hide(_anchor);
        if (marker is null) return;
        _anchor.Offset = PlaceOf(marker.Position) - new Vector2(_anchor.Box.MidX, _anchor.Box.MidY);
        UIToolTipManager.Display(_anchor, () => _hovered?.ToolTip ?? default, isMiniMap: true);
    }

    UIMiniMapObject? FindMarker(Vector2 place)
    {
        var nearest = default(UIMiniMapObject);
        // From an icon's centre to its corners
        var least = _anchor.Width * 0.7f;
        foreach (var marker in _markers)
        {
            if (marker.ToolTip.IsEmpty) continue;
            var distance = Vector2.Distance(PlaceOf(marker.Position), place);
            if (distance <= least)
            {
                nearest = marker;
                least = distance;
            }
        }
        return nearest;
    }

    protected override void OnEnable() => ClearLabels();

    protected override void OnScale()
    {
        base.OnScale();
        ClearLabels();
    }

    /// <summary>Clears the cached labels, because the language or the scale may have changed.</summary>
    void ClearLabels()
    {
        _you = null;
        foreach (var marker in _markers) marker.LabelLayout = null;
    }

    protected override int HashMarkers()
    {
        var seen = (int)(ViewportManager.Me?.Direction ?? 0);
        foreach (var unit in Units) seen = HashCode.Combine(seen, PixelHash(CellOf(unit.Position)));
        foreach (var marker in _markers) seen = HashCode.Combine(seen, marker, PixelHash(marker.Position));
        return seen;
    }

    protected override void Draw(Painter painter)
    {
        var saved = painter.Canvas.Save();
        painter.ClipTo(Box, Theme.Corner);
        DrawGround(painter);
        var pad = painter.StampPad;
        foreach (var unit in Units)
            if (!unit.IsMe) DrawMarker(painter, pad, PlaceOf(CellOf(unit.Position)), MarkerLook.Monster.Size, MarkerLook.Monster.Color);
        foreach (var marker in _markers) DrawMarker(painter, pad, PlaceOf(marker.Position), marker.Look.Size, marker.Look.Color, marker.Look.Icon);
        // A dead character has no arrow.
        if (ViewportManager.Me is { } me && Units.Contains(me))
        {
            var place = PlaceOf(CellOf(me.Position));
            DrawArrow(painter, place, me.Direction);
            DrawName(painter, _you ??= LayOutLabel(UIMap.You), place, 21, Theme.Bright, isAbove: true);
        }
        var followed = Followed;
        foreach (var marker in _markers)
            if (marker.Text != "") WriteName(marker, marker.Text, marker.Look.Color, isWanted: marker == followed);
        // NPCs have labels only when zoomed in further than a town, where there is space. Obelisks always do, because they look alike.
        foreach (var marker in _markers)
        {
            var isObelisk = marker.Look == MarkerLook.Obelisk;
            if (marker.Type == MarkerType.Data && !marker.ToolTip.IsEmpty && (isObelisk || Zoom > s_town))
                WriteName(marker, marker.ToolTip, Theme.Bone, isObelisk);
        }
        painter.Canvas.RestoreToCount(saved);
        painter.Border(Box, Theme.Line, Theme.Corner);

        void WriteName(UIMiniMapObject marker, Caption name, Color color, bool isWanted = false) => DrawName(
            painter, marker.LabelLayout ??= LayOutLabel(name.ToString(), MAX_NAME_WIDTH), PlaceOf(marker.Position), marker.Look.Size, color, mayCoverIcons: isWanted);
    }
}
