using System.Numerics;
using SkiaSharp;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The map around the player's character, with markers for gates, other players and monsters in view.</summary>
public sealed class MiniMapPicture : MapPicture, IPointerWheel, IPointerClick
{
    const float MARKER_SIZE = 12, ELITE_MARKER_SIZE = 17;

    /// <summary>The corner radius inside the border of the minimap, which is 1 unit wide.</summary>
    const float CORNER = Theme.WindowCorner - 1;

    /// <summary>The zoom at a scale of 1.</summary>
    const float UNIT = 1.5f;

    const float MIN_SCALE = 1, DEFAULT_SCALE = 4, MAX_SCALE = 8;

    readonly List<(GateData Gate, TextBlock Name)> _gates = [];
    readonly SKRoundRect _outline = new();
    readonly Markers _markers;

    /// <summary>A hash of what the ground layer shows: the character's position and the number of gates.</summary>
    int _shownGround;

    public MiniMapPicture()
    {
        _markers = Add(new Markers(this) { OwnLayer = true });
        UpdateScale(DEFAULT_SCALE);
    }

    public GateData? FindGate(ushort id)
    {
        foreach (var (gate, _) in _gates)
            if (gate.Id == id) return gate;
        return null;
    }

    public void UpdateScale(float scale) => Zoom = UNIT * Math.Clamp(scale, MIN_SCALE, MAX_SCALE);

    void IPointerWheel.OnWheel(PointerEvent e) => UpdateScale(Zoom / UNIT * MathF.Pow(1.2f, e.Wheel));

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button == MouseButton.Left) MenuTile.Of(MenuEntry.Map)?.Toggle();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(MiniMapManager.AddGateEvent, AddGate);
        Listen(MiniMapManager.RemoveGatesEvent, _gates.Clear);
    }

    protected override void OnScale()
    {
        base.OnScale();
        for (var i = 0; i < _gates.Count; i++) _gates[i] = (_gates[i].Gate, LayOutLabel(_gates[i].Gate.Name));
    }

    protected override bool IsMarked(WorldUnit unit) => unit is { IsMe: false, Type: WorldObjectType.Player or WorldObjectType.Creature };

    void AddGate(GateData gate)
    {
        if (FindGate(gate.Id) is null) _gates.Add((gate, LayOutLabel(gate.Name)));
        Redraw();
    }

    protected override int HashMarkers()
    {
        if (ViewportManager.Me is not { } me) return 0;
        var seen = HashCode.Combine(PixelHash(CellOf(me.Position)), (int)me.Direction, _gates.Count);
        foreach (var unit in Units) seen = HashCode.Combine(seen, ColorOf(unit), PixelHash(CellOf(unit.Position)));
        return seen;
    }

    protected override void RedrawMarkers()
    {
        _markers.Redraw();
        var seen = ViewportManager.Me is { } me ? HashCode.Combine(PixelHash(CellOf(me.Position)), _gates.Count) : 0;
        if (seen != _shownGround) Redraw();
        _shownGround = seen;
    }

    static Color ColorOf(WorldUnit unit)
    {
        if (unit.Type == WorldObjectType.Creature) return Theme.Threat;
        return WorldCallbacks.IsPartyMember(unit.ID) ? MarkerLook.Party.Color : Theme.Bone;
    }

    protected override void Draw(Painter painter)
    {
        // The markers of units move with the ground.
        _markers.Redraw();
        if (Sprite is null || ViewportManager.Me is not { } me) return;
        CentreCell = CellOf(me.Position);
        var saved = painter.Canvas.Save();
        painter.Canvas.ClipRoundRect(OutlineFor(painter), antialias: true);
        DrawGround(painter);
        foreach (var (gate, name) in _gates)
        {
            var place = PlaceOf(new Vector2(gate.X, gate.Y));
            DrawMarker(painter, painter.StampPad, place, MARKER_SIZE, Theme.Amber);
            // Names go on the outer side of gates, away from the player's arrow in the centre.
            DrawName(painter, name, place, MARKER_SIZE, Theme.Bone, isAbove: place.Y < Box.MidY);
        }
        painter.Canvas.RestoreToCount(saved);
    }

    void DrawUnits(Painter painter)
    {
        if (Sprite is null || ViewportManager.Me is not { } me) return;
        var saved = painter.Canvas.Save();
        painter.Canvas.ClipRect(painter.Pixels(Box));
        var pad = painter.StampPad;
        foreach (var unit in Units)
        {
            var size = unit is WorldCreature { IsElite: true } ? ELITE_MARKER_SIZE : MARKER_SIZE;
            DrawMarker(painter, pad, PlaceOf(CellOf(unit.Position)), size, ColorOf(unit));
        }
        DrawArrow(painter, PlaceOf(CentreCell), me.Direction);
        // Clearing the corners afterwards is many times faster than drawing each marker with a rounded clip.
        painter.Canvas.ClipRect(painter.Pixels(Box with { Bottom = Box.Top + CORNER }));
        painter.Canvas.ClipRoundRect(OutlineFor(painter), SKClipOperation.Difference);
        painter.Canvas.Clear();
        painter.Canvas.RestoreToCount(saved);
    }

    /// <summary>The outline of the map. Only the upper corners are rounded, because the footer adjoins below.</summary>
    SKRoundRect OutlineFor(Painter painter)
    {
        _outline.SetRect(painter.Pixels(Box with { Bottom = Box.Bottom + CORNER }), CORNER * painter.Scale, CORNER * painter.Scale);
        return _outline;
    }

    /// <summary>Draws the markers of units on a separate layer, so that the ground isn't redrawn while the player's character stands still.</summary>
    sealed class Markers(MiniMapPicture map) : Element
    {
        protected override void Draw(Painter painter) => map.DrawUnits(painter);
    }
}
