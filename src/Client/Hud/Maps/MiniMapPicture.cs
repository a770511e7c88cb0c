using System.Numerics;
using SkiaSharp;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>
/// The ground from above, turned as the camera sees it, with the own character in the middle and a mark for everybody in
/// view. It asks the world each time, so no mark can outlive its unit, and is drawn only when something moved by a pixel.
/// </summary>
sealed class MiniMapPicture : Picture
{
    /// <summary>Units to a cell.</summary>
    const float ZOOM = 6;

    /// <summary>The camera looks from one corner of the map to the other.</summary>
    const float TURN = 45;

    const float MARK = 12, BOSS = 17, CORNER = Theme.WindowCorner - 1;
    const double PACE = 1 / 30.0;

    static readonly SKSamplingOptions s_smooth = new(SKFilterMode.Linear);
    static readonly SKPaint s_paint = new();
    static readonly SKPath s_arrow = MakeArrow();

    readonly List<(GateData Gate, TextBlock Name)> _gates = [];
    readonly Dictionary<(float Size, Color Color), SKImage> _marks = [];
    readonly SKRoundRect _outline = new();
    int _drawn;
    double _next;

    public MiniMapPicture() => OwnLayer = true;

    protected override void OnCreate()
    {
        Listen(GateManager.OnUpdateGates, ReadGates);
        ReadGates();
    }

    protected override void OnScale()
    {
        _marks.Clear();
        ReadGates();
    }

    void ReadGates()
    {
        _gates.Clear();
        foreach (var gate in GateManager.Gates) _gates.Add((gate, TextBlock.Of(gate.Name, Look.Value.OnScene, lines: 1, plain: true)));
        Redraw();
    }

    protected override void OnLateUpdate()
    {
        if (Game.Clock.RealNow < _next || ViewportManager.Me is not { } me) return;
        var seen = HashCode.Combine(Pixel(me.Position.X), Pixel(me.Position.Z), (int)me.Direction);
        var units = ViewportManager.UnitList;
        for (var i = 0; i < units.Count; i++)
            if (ColorOf(units[i]) is { } color) seen = HashCode.Combine(seen, color, Pixel(units[i].Position.X), Pixel(units[i].Position.Z));
        if (seen == _drawn) return;
        (_drawn, _next) = (seen, Game.Clock.RealNow + PACE);
        Redraw();
    }

    static int Pixel(float cells) => (int)(cells * ZOOM * Screen.Scale);

    /// <summary>Players and living monsters are marked; merchants and the own character are not.</summary>
    static Color? ColorOf(WorldUnit unit) => unit switch
    {
        { IsMe: true } or { IsLive: false } => null,
        { Type: WorldObjectType.Creature } => Theme.Threat,
        { Type: WorldObjectType.Player } => WorldQuestions.IsPartyMember(unit.ID) ? Theme.PartyName : Theme.Bone,
        _ => null,
    };

    protected override void Draw(Painter painter)
    {
        if (Sprite is null || ViewportManager.Me is not { } me) return;
        var canvas = painter.Canvas;
        var saved = canvas.Save();
        // Only the upper corners are round; the foot follows below.
        _outline.SetRect(painter.Pixels(Box with { Bottom = Box.Bottom + CORNER }), CORNER * painter.Scale, CORNER * painter.Scale);
        canvas.ClipRoundRect(_outline, antialias: true);
        painter.Fill(Box, Theme.Well);
        DrawGround(painter, me.Position);

        foreach (var (gate, name) in _gates)
        {
            var place = PlaceOf(new(gate.X, 0, gate.Y), me.Position);
            DrawMark(painter, place, MARK, Theme.Amber);
            // Outwards, away from the own arrow.
            painter.Text(name, place.X - name.Width / 2, place.Y < Box.MidY ? place.Y - MARK / 2 - name.Height : place.Y + MARK / 2, Theme.Bone);
        }
        var units = ViewportManager.UnitList;
        for (var i = 0; i < units.Count; i++)
            if (ColorOf(units[i]) is { } color)
                DrawMark(painter, PlaceOf(units[i].Position, me.Position), units[i] is WorldCreature { IsElite: true } ? BOSS : MARK, color);
        DrawArrow(painter, me.Direction);
        canvas.RestoreToCount(saved);
    }

    void DrawGround(Painter painter, Vector3 middle)
    {
        var canvas = painter.Canvas;
        var saved = canvas.Save();
        canvas.Translate(Box.MidX * painter.Scale, Box.MidY * painter.Scale);
        canvas.RotateDegrees(TURN);
        canvas.Scale(ZOOM * painter.Scale);
        canvas.DrawImage(Sprite!.Image, Sprite.Part, SKRect.Create(-middle.X, middle.Z - MapEditor.MAP_SIZE, MapEditor.MAP_SIZE, MapEditor.MAP_SIZE), s_smooth, s_paint);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Each kind of mark is drawn once and then stamped; a crowd drawn line by line would cost more than its figures.</summary>
    void DrawMark(Painter painter, Vector2 place, float size, Color color)
    {
        if (!Painter.Grow(Box, size).Contains(place.X, place.Y)) return;
        var reach = (int)MathF.Ceiling(size / 2 * painter.Scale) + 1;
        if (!_marks.TryGetValue((size, color), out var mark))
        {
            using var sheet = SKSurface.Create(new SKImageInfo(2 * reach, 2 * reach, SKColorType.Rgba8888, SKAlphaType.Premul));
            var own = new Painter();
            own.Begin(sheet.Canvas, painter.Scale);
            own.Lozenge(new(reach / painter.Scale), size, color, color, Theme.Void);
            mark = _marks[(size, color)] = sheet.Snapshot();
        }
        painter.Canvas.DrawImage(mark, painter.Round(place.X) - reach, painter.Round(place.Y) - reach, SKSamplingOptions.Default, s_paint);
    }

    Vector2 PlaceOf(Vector3 place, Vector3 middle)
    {
        var (right, up) = (place.X - middle.X, place.Z - middle.Z);
        return new Vector2(Box.MidX, Box.MidY) + new Vector2(right + up, right - up) * (ZOOM / MathF.Sqrt(2));
    }

    void DrawArrow(Painter painter, float heading)
    {
        var canvas = painter.Canvas;
        var saved = canvas.Save();
        canvas.Translate(Box.MidX * painter.Scale, Box.MidY * painter.Scale);
        canvas.RotateDegrees(heading + TURN);
        canvas.Scale(painter.Scale);
        painter.FillShape(s_arrow, Theme.Bone, Theme.Bone);
        painter.StrokeShape(s_arrow, Theme.Void, 1 / painter.Scale);
        canvas.RestoreToCount(saved);
    }

    static SKPath MakeArrow()
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly([new(0, -9), new(7, 8), new(0, 4.5f), new(-7, 8)], true);
        return builder.Detach();
    }
}
