using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>A whole map with its marks. The wheel zooms towards the pointer, and a drag moves it.</summary>
public sealed class WorldMapPicture : MapPicture, IPointerClick, IPointerWheel, IPointerDrag
{
    const float SIDE = 531;

    /// <summary>The zoom at which the turned map shows all its corners.</summary>
    static readonly float s_whole = SIDE / MapEditor.MAP_SIZE / MathF.Sqrt(2);

    /// <summary>The zoom at which the map fills the picture.</summary>
    static readonly float s_filling = 2 * s_whole;

    /// <summary>The zoom with which the map opens in a town.</summary>
    static readonly float s_town = 2 * s_filling;

    const float MOST_ZOOM = 12, WIDEST_NAME = 360;

    /// <summary>Seconds after the opening in which the server's marks still change what the map shows.</summary>
    const double SETTLING = 1;

    readonly List<UIMiniMapObject> _markers;

    /// <summary>Lies on the mark that is being explained, for a tooltip stands beside an element.</summary>
    readonly Stack _anchor = new() { Size = (18, 18), Place = Place.At(0, 0), BlocksPointer = false };

    UIMiniMapObject? _explained;
    TextBlock? _you;

    /// <summary>The place of the map that stays under the pointer while it is dragged or zoomed.</summary>
    Vector2 _held;

    /// <summary>From this time on, marks that come late leave the map where it is.</summary>
    double _settledAt;

    public WorldMapPicture(List<UIMiniMapObject> markers)
    {
        _markers = markers;
        Size = (SIDE, SIDE);
        Add(_anchor);
    }

    /// <summary>The quest that comes first is the one that the player follows.</summary>
    UIMiniMapObject? Followed => _markers.Find(static marker => marker.Type == MarkerType.Quest);

    /// <summary>Called with the place of the map that was clicked.</summary>
    public Action<Vector2>? Clicked { get; set; }

    protected override bool IsMarked(WorldUnit unit) => unit.IsMe || unit.Type == WorldObjectType.Creature;

    /// <summary>
    /// Chooses the part of the map to show: as much as fills the picture, or less in a town, where signs crowd, and always the own character and
    /// the quest. Where guilds fight, the map opens alike each time, with all obelisks, so that a place is found again at a glance. Marks that
    /// come late move nothing under the player's hand.
    /// </summary>
    public void Frame(bool isOpening)
    {
        if (isOpening) _settledAt = Game.Clock.RealNow + SETTLING;
        if (Game.Clock.RealNow > _settledAt) return;
        Zoom = s_filling;
        Middle = new(MapEditor.MAP_SIZE / 2);
        if (ViewportManager.Me is not { } me) return;
        var here = CellOf(me.Position);
        var obelisks = _markers.FindAll(static marker => marker.Look == MarkerLook.Obelisk);
        if (!obelisks.TrueForAll(marker => IsInSight(marker.Position))) Zoom = s_whole;
        else if (me.IsSafe() && obelisks.Count == 0 && WorldManager.World != WorldLocation.CastleSiege)
        {
            Zoom = s_town;
            Middle = here;
        }
        MoveTo(IsInSight(here) ? Middle : here);
        if (Followed?.Position is not { } sought) return;
        while (Zoom > s_whole && !(IsInSight(sought) && IsInSight(here)))
        {
            Zoom = Math.Max(s_whole, Zoom / 1.1f);
            MoveTo((sought + here) / 2);
        }
    }

    /// <summary>Whether a place is seen, with room for a name under it. The answer holds before the window has its place on the screen, too.</summary>
    bool IsInSight(Vector2 cell)
    {
        var way = Vector2.Abs(PlaceOf(cell) - PlaceOf(Middle));
        return Math.Max(way.X, way.Y) <= SIDE / 2 - 2 * Theme.Margin;
    }

    /// <summary>Each of two quick clicks counts, for the second one leads to another place.</summary>
    bool IPointerClick.TakesSecond(PointerEvent e) => true;

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        // A sign is larger than the place that it marks, and a click anywhere on it means that place.
        var cell = FindExplained(FromScreen(e.Position))?.Position ?? CellUnder(e.Position);
        var isOnMap = cell is { X: >= 0 and < MapEditor.MAP_SIZE, Y: >= 0 and < MapEditor.MAP_SIZE };
        if (e.Button == MouseButton.Left && isOnMap) Clicked?.Invoke(cell);
    }

    void IPointerWheel.OnWheel(PointerEvent e)
    {
        _held = CellUnder(e.Position);
        Zoom = Math.Clamp(Zoom * MathF.Pow(1.2f, e.Wheel), s_whole, MOST_ZOOM);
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
        MoveTo(Middle + _held - CellUnder(pixels));
    }

    /// <summary>Moves the map. The farther it is zoomed out, the less it can be moved; shown whole, it lies in the middle.</summary>
    void MoveTo(Vector2 middle)
    {
        var half = new Vector2(MapEditor.MAP_SIZE / 2);
        var play = 1 - s_whole / Zoom;
        Middle = Vector2.Clamp(middle, half - half * play, half + half * play);
        Redraw();
    }

    protected override void OnUpdate()
    {
        var marker = Pointer.Over == this ? FindExplained(FromScreen(Game.Input.Pointer)) : null;
        if (marker == _explained) return;
        _explained = marker;
        UIToolTipManager.Hide(_anchor);
        if (marker is null) return;
        _anchor.Offset = PlaceOf(marker.Position) - new Vector2(_anchor.Box.MidX, _anchor.Box.MidY);
        UIToolTipManager.Display(_anchor, () => _explained?.ToolTip ?? default, isMiniMap: true);
    }

    UIMiniMapObject? FindExplained(Vector2 place)
    {
        var nearest = default(UIMiniMapObject);
        // From the middle of a sign to its corners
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

    protected override void OnEnable() => ForgetNames();

    protected override void OnScale()
    {
        base.OnScale();
        ForgetNames();
    }

    /// <summary>Has all names shaped anew, for the language or the scale may be another by now.</summary>
    void ForgetNames()
    {
        _you = null;
        foreach (var marker in _markers) marker.Shaped = null;
    }

    protected override int Watch()
    {
        var seen = (int)(ViewportManager.Me?.Direction ?? 0);
        foreach (var unit in Units) seen = HashCode.Combine(seen, PixelOf(CellOf(unit.Position)));
        foreach (var marker in _markers) seen = HashCode.Combine(seen, marker, PixelOf(marker.Position));
        return seen;
    }

    protected override void Draw(Painter painter)
    {
        var saved = painter.Canvas.Save();
        painter.ClipTo(Box, Theme.Corner);
        DrawGround(painter);
        var pad = painter.Pad;
        foreach (var unit in Units)
            if (!unit.IsMe) DrawMark(painter, pad, PlaceOf(CellOf(unit.Position)), MarkerLook.Monster.Size, MarkerLook.Monster.Color);
        foreach (var marker in _markers) DrawMark(painter, pad, PlaceOf(marker.Position), marker.Look.Size, marker.Look.Color, marker.Look.Icon);
        if (ViewportManager.Me is { } me && Units.Contains(me))
        {
            var place = PlaceOf(CellOf(me.Position));
            DrawArrow(painter, place, me.Direction);
            DrawName(painter, _you ??= Shape(UIMap.You), place, 21, Theme.Bright, isAbove: true);
        }
        var followed = Followed;
        foreach (var marker in _markers)
            if (marker.Text != "") WriteName(marker, marker.Text, marker.Look.Color, isWanted: marker == followed);
        // People are named only at a closer zoom than a town's, for there is room then. Obelisks always are, as they look all alike.
        foreach (var marker in _markers)
        {
            var isObelisk = marker.Look == MarkerLook.Obelisk;
            if (marker.Type == MarkerType.Data && !marker.ToolTip.IsEmpty && (isObelisk || Zoom > s_town))
                WriteName(marker, marker.ToolTip, Theme.Bone, isObelisk);
        }
        painter.Canvas.RestoreToCount(saved);
        painter.Border(Box, Theme.Line, Theme.Corner);

        void WriteName(UIMiniMapObject marker, Caption name, Color color, bool isWanted = false) => DrawName(
            painter, marker.Shaped ??= Shape(name.ToString(), WIDEST_NAME), PlaceOf(marker.Position), marker.Look.Size, color, isWanted: isWanted);
    }
}
