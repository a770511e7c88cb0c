using System.Numerics;
using SkiaSharp;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The base of both maps: the ground from above, turned like the camera's view, with markers that keep their size at any zoom.</summary>
public abstract class MapPicture : Picture
{
    /// <summary>The rotation in degrees. The camera looks along the diagonal of the map.</summary>
    const float TURN = 45;

    /// <summary>The minimum time between two redraws, in seconds.</summary>
    const double REDRAW_INTERVAL = 1 / 30.0;

    static readonly SKSamplingOptions s_smooth = new(SKFilterMode.Linear);
    static readonly SKPaint s_paint = new();
    static readonly SKPath s_arrow = MakeArrow();

    readonly Dictionary<(Icon Icon, float Size, Color Color), Stamp> _stamps = [];

    /// <summary>The areas covered by the icons and names drawn so far.</summary>
    readonly List<SKRect> _covered = [];

    /// <summary>The result of <see cref="HashMarkers"/> at the last redraw.</summary>
    int _drawn;

    /// <summary>The earliest time of the next redraw.</summary>
    double _nextRedraw;

    protected MapPicture() => OwnLayer = TakesPointer = true;

    /// <summary>The length of a cell, in UI units.</summary>
    public float Zoom { get; set => Change(ref field, value); } = 1;

    /// <summary>The map position in the centre of the picture.</summary>
    protected Vector2 CentreCell { get; set; }

    /// <summary>The units in view that have a marker.</summary>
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

    /// <summary>Converts a map position to a position in the picture.</summary>
    public Vector2 PlaceOf(Vector2 cell) => Centre + Flip(cell - CentreCell) * Zoom;

    public Vector2 CellAt(Vector2 place) => CentreCell + Flip(place - Centre) / Zoom;

    /// <summary>Converts an offset on the map to one on the screen, or back. One formula does both, because it also mirrors the y axis.</summary>
    static Vector2 Flip(Vector2 offset) => new Vector2(offset.X + offset.Y, offset.X - offset.Y) / MathF.Sqrt(2);

    protected static Vector2 CellOf(Vector3 position) => new(position.X, position.Z);

    /// <summary>Returns a hash of the markers, with positions in whole pixels. They are redrawn when it changes.</summary>
    protected abstract int HashMarkers();

    protected int PixelHash(Vector2 cell) => HashCode.Combine((int)(cell.X * Zoom * Screen.Scale), (int)(cell.Y * Zoom * Screen.Scale));

    protected override void OnScale() => _stamps.Clear();

    protected override void OnLateUpdate()
    {
        if (Game.Clock.RealNow < _nextRedraw) return;
        var seen = HashMarkers();
        if (seen == _drawn) return;
        _drawn = seen;
        _nextRedraw = Game.Clock.RealNow + REDRAW_INTERVAL;
        RedrawMarkers();
    }

    protected virtual void RedrawMarkers() => Redraw();

    /// <summary>Draws the ground and forgets the covered areas, so every redraw begins with it.</summary>
    protected void DrawGround(Painter painter)
    {
        _covered.Clear();
        painter.Fill(Box, Theme.Well);
        if (Sprite is null) return;
        var saved = DrawAround(painter, Centre, TURN, Zoom);
        var ground = SKRect.Create(-CentreCell.X, CentreCell.Y - MapEditor.MAP_SIZE, MapEditor.MAP_SIZE, MapEditor.MAP_SIZE);
        painter.Canvas.DrawImage(Sprite.Image, Sprite.Part, ground, s_smooth, s_paint);
        painter.Canvas.RestoreToCount(saved);
    }

    /// <summary>Draws an icon, or a lozenge without one. Each kind of marker is drawn once and then copied, which is faster in a crowd.</summary>
    protected void DrawMarker(Painter painter, in StampPad pad, Vector2 place, float size, Color color, Icon icon = Icon.None)
    {
        if (!Painter.Grow(Box, size).Contains(place.X, place.Y)) return;
        if (!_stamps.TryGetValue((icon, size, color), out var stamp))
            stamp = _stamps[(icon, size, color)] = MakeStamp(painter.Scale, size, color, icon);
        pad.Put(stamp, (int)painter.Round(place.X), (int)painter.Round(place.Y));
        if (icon != Icon.None) _covered.Add(SKRect.Create(place.X - size / 2, place.Y - size / 2, size, size));
    }

    /// <summary>
    /// Draws the name of a marker inside the picture: below, above or beside it, wherever it covers no earlier icon or name. At the edge it is
    /// moved inwards, so that nothing is cut off. In a crowd it is moved up or down until it fits, but not so far that it would seem to belong
    /// to another marker.
    /// </summary>
    /// <param name="mayCoverIcons">Whether a name that does not fit covers icons instead of being left out.</param>
    protected void DrawName(Painter painter, TextBlock name, Vector2 place, float markSize, Color color, bool isAbove = false, bool mayCoverIcons = false)
    {
        if (!Box.Contains(place.X, place.Y)) return;
        var middle = new Vector2(name.Width, name.Height) / 2;
        var far = (markSize + name.Height) / 2;
        var aside = new Vector2(markSize / 2 + middle.X + 3, 0);
        Vector2 first = new(0, isAbove ? -far : far);
        var box = Inside(place + first);
        foreach (var offset in (ReadOnlySpan<Vector2>)[first, -first, aside, -aside])
        {
            if (Covers(Inside(place + offset))) continue;
            box = Inside(place + offset);
            break;
        }
        while (Box.IntersectsWith(box) && Covers(box)) box.Offset(0, isAbove ? -3 : 3);
        if (Math.Abs(box.MidY - place.Y) > far + (mayCoverIcons ? 2 : 1) * name.Height)
        {
            if (!mayCoverIcons) return;
            box = Inside(place + first);
        }
        _covered.Add(LettersOf(box));
        painter.Text(name, box.Left, box.Top, color);

        SKRect Inside(Vector2 at)
        {
            var area = Painter.Grow(Box, -Theme.Gap);
            var left = Math.Clamp(at.X - middle.X, area.Left, area.Right - name.Width);
            var top = Math.Clamp(at.Y - middle.Y, area.Top, area.Bottom - name.Height);
            return SKRect.Create(left, top, name.Width, name.Height);
        }
    }

    /// <summary>The area that a name covers: its line without the space above and below the letters, but with a margin at the sides.</summary>
    static SKRect LettersOf(SKRect line) => SKRect.Inflate(line, 3, -4);

    bool Covers(SKRect name)
    {
        foreach (var area in _covered)
            if (area.IntersectsWith(LettersOf(name))) return true;
        return false;
    }

    protected static TextBlock LayOutLabel(string name, float width = 210) => TextBlock.Of(name, Look.Value.OnScene, width, lines: 1, plain: true);

    protected static void DrawArrow(Painter painter, Vector2 place, float heading)
    {
        var saved = DrawAround(painter, place, heading + TURN, 1);
        painter.FillShape(s_arrow, Theme.Bone, Theme.Bone);
        painter.StrokeShape(s_arrow, Theme.Void, 1 / painter.Scale);
        painter.Canvas.RestoreToCount(saved);
    }

    /// <summary>Moves the origin of the canvas, rotates and scales it. Returns the state to restore afterwards.</summary>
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
                // A dark outline makes the icon visible on any background.
                for (var i = 0; i < 9; i++) Sign((i % 3 - 1) * 1.5f, (i / 3 - 1) * 1.5f, Theme.Void);
                Sign(0, 0, color);
            }
        });

        void Sign(float x, float y, Color ink) => painter.DrawIcon(icon, SKRect.Create(x - size / 2, y - size / 2, size, size), ink);
    }

    static SKPath MakeArrow()
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly([new(0, -9), new(7, 8), new(0, 4.5f), new(-7, 8)], true);
        return builder.Detach();
    }
}
