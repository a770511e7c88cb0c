using System.Numerics;
using SkiaSharp;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The ground from above, turned as the camera sees it. Marks on it keep their size, and are drawn only when one moved by a pixel.</summary>
public abstract class MapPicture : Picture
{
    /// <summary>The camera looks from one corner of the map to the other.</summary>
    const float TURN = 45;

    /// <summary>Seconds between two drawings at least.</summary>
    const double PACE = 1 / 30.0;

    static readonly SKSamplingOptions s_smooth = new(SKFilterMode.Linear);
    static readonly SKPaint s_paint = new();
    static readonly SKPath s_arrow = MakeArrow();

    readonly Dictionary<(Icon Icon, float Size, Color Color), Stamp> _stamps = [];

    /// <summary>The room that the names and signs of this drawing have taken.</summary>
    readonly List<SKRect> _taken = [];

    /// <summary>What <see cref="Watch"/> returned for the last drawing.</summary>
    int _drawn;

    /// <summary>The time until which no other drawing is due.</summary>
    double _nextDrawing;

    protected MapPicture() => OwnLayer = TakesPointer = true;

    /// <summary>The length of a cell, in units of the interface.</summary>
    public float Zoom { get; set => Change(ref field, value); } = 1;

    /// <summary>The place of the map that lies in the middle.</summary>
    protected Vector2 Middle { get; set; }

    /// <summary>The units in view that have a mark.</summary>
    protected List<WorldUnit> Units { get; } = [];

    Vector2 Centre => new(Box.MidX, Box.MidY);

    public WorldUnit? FindUnit(uint index)
    {
        foreach (var unit in Units)
            if (unit.ID == index) return unit;
        return null;
    }

    protected abstract bool IsMarked(WorldUnit unit);

    protected override void OnCreate()
    {
        Listen(MiniMapManager.AddUnitEvent, unit => { if (IsMarked(unit) && !Units.Contains(unit)) Units.Add(unit); });
        Listen(MiniMapManager.RemoveUnitEvent, index => { if (FindUnit(index) is { } unit) Units.Remove(unit); });
    }

    /// <summary>Where a place of the map lies in the picture.</summary>
    public Vector2 PlaceOf(Vector2 cell) => Centre + Flip(cell - Middle) * Zoom;

    public Vector2 CellAt(Vector2 place) => Middle + Flip(place - Centre) / Zoom;

    /// <summary>The map's z runs up and the screen's y down, so turning there and back is the same step.</summary>
    static Vector2 Flip(Vector2 way) => new Vector2(way.X + way.Y, way.X - way.Y) / MathF.Sqrt(2);

    protected static Vector2 CellOf(Vector3 position) => new(position.X, position.Z);

    /// <summary>A number that changes when something that moves would be drawn elsewhere.</summary>
    protected abstract int Watch();

    protected int PixelOf(Vector2 cell) => HashCode.Combine((int)(cell.X * Zoom * Screen.Scale), (int)(cell.Y * Zoom * Screen.Scale));

    protected override void OnScale() => _stamps.Clear();

    protected override void OnLateUpdate()
    {
        if (Game.Clock.RealNow < _nextDrawing) return;
        var seen = Watch();
        if (seen == _drawn) return;
        _drawn = seen;
        _nextDrawing = Game.Clock.RealNow + PACE;
        ShowMoves();
    }

    protected virtual void ShowMoves() => Redraw();

    /// <summary>Draws the ground, with which each drawing begins.</summary>
    protected void DrawGround(Painter painter)
    {
        _taken.Clear();
        painter.Fill(Box, Theme.Well);
        if (Sprite is null) return;
        var saved = DrawAround(painter, Centre, TURN, Zoom);
        var ground = SKRect.Create(-Middle.X, Middle.Y - MapEditor.MAP_SIZE, MapEditor.MAP_SIZE, MapEditor.MAP_SIZE);
        painter.Canvas.DrawImage(Sprite.Image, Sprite.Part, ground, s_smooth, s_paint);
        painter.Canvas.RestoreToCount(saved);
    }

    /// <summary>
    /// Draws a sign, or without one a lozenge. Each kind is drawn once and then stamped, for otherwise the marks of a crowd would cost more than
    /// its figures.
    /// </summary>
    protected void DrawMark(Painter painter, in StampPad pad, Vector2 place, float size, Color color, Icon icon = Icon.None)
    {
        if (!Painter.Grow(Box, size).Contains(place.X, place.Y)) return;
        if (!_stamps.TryGetValue((icon, size, color), out var stamp))
            stamp = _stamps[(icon, size, color)] = MakeStamp(painter.Scale, size, color, icon);
        pad.Put(stamp, (int)painter.Round(place.X), (int)painter.Round(place.Y));
        if (icon != Icon.None) _taken.Add(SKRect.Create(place.X - size / 2, place.Y - size / 2, size, size));
    }

    /// <summary>
    /// Writes the name of a mark that is in the picture: under or over it, or else beside it, where it covers no earlier sign or name. At the
    /// edge it is moved inwards, so that nothing is cut off. In a crowd it moves away until it finds room, but not so far that it would seem to
    /// be another's.
    /// </summary>
    /// <param name="isWanted">Where there is no room, the name covers signs rather than being left out.</param>
    protected void DrawName(Painter painter, TextBlock name, Vector2 place, float markSize, Color color, bool isAbove = false, bool isWanted = false)
    {
        if (!Box.Contains(place.X, place.Y)) return;
        var middle = new Vector2(name.Width, name.Height) / 2;
        var far = (markSize + name.Height) / 2;
        var aside = new Vector2(markSize / 2 + middle.X + 3, 0);
        Vector2 first = new(0, isAbove ? -far : far);
        var box = Inside(place + first);
        foreach (var way in (ReadOnlySpan<Vector2>)[first, -first, aside, -aside])
        {
            if (Covers(Inside(place + way))) continue;
            box = Inside(place + way);
            break;
        }
        while (Box.IntersectsWith(box) && Covers(box)) box.Offset(0, isAbove ? -3 : 3);
        if (Math.Abs(box.MidY - place.Y) > far + (isWanted ? 2 : 1) * name.Height)
        {
            if (!isWanted) return;
            box = Inside(place + first);
        }
        _taken.Add(LettersOf(box));
        painter.Text(name, box.Left, box.Top, color);

        SKRect Inside(Vector2 at)
        {
            var room = Painter.Grow(Box, -Theme.Gap);
            var left = Math.Max(room.Left, Math.Min(at.X - middle.X, room.Right - name.Width));
            return SKRect.Create(left, Math.Clamp(at.Y - middle.Y, room.Top, room.Bottom - name.Height), name.Width, name.Height);
        }
    }

    /// <summary>The room that a name needs. Its line has air above and below the letters, and needs some at the sides.</summary>
    static SKRect LettersOf(SKRect line) => SKRect.Inflate(line, 3, -4);

    bool Covers(SKRect name)
    {
        foreach (var room in _taken)
            if (room.IntersectsWith(LettersOf(name))) return true;
        return false;
    }

    protected static TextBlock Shape(string name, float width = 210) => TextBlock.Of(name, Look.Value.OnScene, width, lines: 1, plain: true);

    protected static void DrawArrow(Painter painter, Vector2 place, float heading)
    {
        var saved = DrawAround(painter, place, heading + TURN, 1);
        painter.FillShape(s_arrow, Theme.Bone, Theme.Bone);
        painter.StrokeShape(s_arrow, Theme.Void, 1 / painter.Scale);
        painter.Canvas.RestoreToCount(saved);
    }

    /// <summary>Lets the canvas draw around a place, turned and scaled. Gives the state to which it is restored afterwards.</summary>
    static int DrawAround(Painter painter, Vector2 place, float turn, float scale)
    {
        var saved = painter.Canvas.Save();
        painter.Canvas.Translate(place.X * painter.Scale, place.Y * painter.Scale);
        painter.Canvas.RotateDegrees(turn);
        painter.Canvas.Scale(scale * painter.Scale);
        return saved;
    }

    static Stamp MakeStamp(float scale, float size, Color color, Icon icon)
    {
        var painter = new Painter();
        var reach = (int)MathF.Ceiling((size / 2 + 2) * scale);
        return new(new(-reach, -reach, reach, reach), canvas =>
        {
            painter.Begin(canvas, scale);
            if (icon == Icon.None) painter.Lozenge(default, size, color, color, Theme.Void);
            else
            {
                // A dark rim lifts the sign from any ground.
                for (var i = 0; i < 9; i++) Sign((i % 3 - 1) * 1.5f, (i / 3 - 1) * 1.5f, Theme.Void);
                Sign(0, 0, color);
            }
        });

        void Sign(float x, float y, Color ink) => painter.Sign(icon, SKRect.Create(x - size / 2, y - size / 2, size, size), ink);
    }

    static SKPath MakeArrow()
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly([new(0, -9), new(7, 8), new(0, 4.5f), new(-7, 8)], true);
        return builder.Detach();
    }
}
