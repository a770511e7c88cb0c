using System.Numerics;
using SkiaSharp;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The ground around the own character, with a mark for the gates and for every other player and monster in view.</summary>
public sealed class MiniMapPicture : MapPicture, IPointerWheel, IPointerClick
{
    /// <summary>The size of a mark, and that of an elite monster's.</summary>
    const float MARK = 12, ELITE_MARK = 17;

    /// <summary>The picture lies within a border of 1, so the radius of its corners is smaller by that.</summary>
    const float CORNER = Theme.WindowCorner - 1;

    /// <summary>The zoom at the scale of 1.</summary>
    const float UNIT = 1.5f;

    const float LEAST_SCALE = 1, USUAL_SCALE = 4, MOST_SCALE = 8;

    readonly List<(GateData Gate, TextBlock Name)> _gates = [];
    readonly SKRoundRect _outline = new();
    readonly Marks _marks;

    /// <summary>Stands for the own character's place and the number of gates at the last drawing of the ground.</summary>
    int _groundSeen;

    public MiniMapPicture()
    {
        _marks = Add(new Marks(this) { OwnLayer = true });
        UpdateScale(USUAL_SCALE);
    }

    public GateData? FindGate(ushort id)
    {
        foreach (var (gate, _) in _gates)
            if (gate.Id == id) return gate;
        return null;
    }

    public void UpdateScale(float scale) => Zoom = UNIT * Math.Clamp(scale, LEAST_SCALE, MOST_SCALE);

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
        for (var i = 0; i < _gates.Count; i++) _gates[i] = (_gates[i].Gate, Shape(_gates[i].Gate.Name));
    }

    protected override bool IsMarked(WorldUnit unit) => unit is { IsMe: false, Type: WorldObjectType.Player or WorldObjectType.Creature };

    void AddGate(GateData gate)
    {
        if (FindGate(gate.Id) is null) _gates.Add((gate, Shape(gate.Name)));
        Redraw();
    }

    protected override int Watch()
    {
        if (ViewportManager.Me is not { } me) return 0;
        var seen = HashCode.Combine(PixelOf(CellOf(me.Position)), (int)me.Direction, _gates.Count);
        foreach (var unit in Units) seen = HashCode.Combine(seen, ColorOf(unit), PixelOf(CellOf(unit.Position)));
        return seen;
    }

    protected override void ShowMoves()
    {
        _marks.Redraw();
        var seen = ViewportManager.Me is { } me ? HashCode.Combine(PixelOf(CellOf(me.Position)), _gates.Count) : 0;
        if (seen != _groundSeen) Redraw();
        _groundSeen = seen;
    }

    static Color ColorOf(WorldUnit unit)
    {
        if (unit.Type == WorldObjectType.Creature) return Theme.Threat;
        return WorldQuestions.IsPartyMember(unit.ID) ? MarkerLook.Party.Color : Theme.Bone;
    }

    protected override void Draw(Painter painter)
    {
        // The marks lie on the ground and move with it.
        _marks.Redraw();
        if (Sprite is null || ViewportManager.Me is not { } me) return;
        Middle = CellOf(me.Position);
        var saved = painter.Canvas.Save();
        painter.Canvas.ClipRoundRect(OutlineFor(painter), antialias: true);
        DrawGround(painter);
        foreach (var (gate, name) in _gates)
        {
            var place = PlaceOf(new Vector2(gate.X, gate.Y));
            DrawMark(painter, painter.Pad, place, MARK, Theme.Amber);
            // The name stands on the outer side of its gate, away from the own arrow in the middle.
            DrawName(painter, name, place, MARK, Theme.Bone, isAbove: place.Y < Box.MidY);
        }
        painter.Canvas.RestoreToCount(saved);
    }

    void DrawUnits(Painter painter)
    {
        if (Sprite is null || ViewportManager.Me is not { } me) return;
        var saved = painter.Canvas.Save();
        painter.Canvas.ClipRect(painter.Pixels(Box));
        var pad = painter.Pad;
        foreach (var unit in Units)
            DrawMark(painter, pad, PlaceOf(CellOf(unit.Position)), unit is WorldCreature { IsElite: true } ? ELITE_MARK : MARK, ColorOf(unit));
        DrawArrow(painter, PlaceOf(Middle), me.Direction);
        // The corners are cut afterwards: within a round edge every mark would cost many times as much.
        painter.Canvas.ClipRect(painter.Pixels(Box with { Bottom = Box.Top + CORNER }));
        painter.Canvas.ClipRoundRect(OutlineFor(painter), SKClipOperation.Difference);
        painter.Canvas.Clear();
        painter.Canvas.RestoreToCount(saved);
    }

    /// <summary>The outline of the picture. Only the upper corners are round, because the foot follows below.</summary>
    SKRoundRect OutlineFor(Painter painter)
    {
        _outline.SetRect(painter.Pixels(Box with { Bottom = Box.Bottom + CORNER }), CORNER * painter.Scale, CORNER * painter.Scale);
        return _outline;
    }

    /// <summary>The marks of units. They have a layer of their own, so that the ground is not drawn again while the own character stands.</summary>
    sealed class Marks(MiniMapPicture map) : Element
    {
        protected override void Draw(Painter painter) => map.DrawUnits(painter);
    }
}
