using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Distances on the four sides: <c>12</c> for all, <c>(18, 9)</c> for the sides and for top and bottom.</summary>
public readonly record struct Edges(float Left, float Top, float Right, float Bottom)
{
    public float Width => Left + Right;
    public float Height => Top + Bottom;

    public static implicit operator Edges(float all) => new(all, all, all, all);
    public static implicit operator Edges((float X, float Y) sides) => new(sides.X, sides.Y, sides.X, sides.Y);
    public static implicit operator Edges((float Left, float Top, float Right, float Bottom) sides) => new(sides.Left, sides.Top, sides.Right, sides.Bottom);

    public SKRect Within(SKRect box) =>
        new(box.Left + Left, box.Top + Top, Math.Max(box.Left + Left, box.Right - Right), Math.Max(box.Top + Top, box.Bottom - Bottom));
}

/// <summary>How an element uses the room across its row or column.</summary>
public enum Align : byte { Default, Start, Centre, End, Stretch }

static class Aligning
{
    /// <summary>How much of the spare room lies before something that is aligned in this way.</summary>
    public static float Lead(this Align align, float room) => align switch { Align.Centre => room / 2, Align.End => room, _ => 0 };
}

/// <summary>How a row or column uses the room that its children leave.</summary>
public enum Spread : byte { Start, Centre, End, Between }

/// <summary>The nine points of a rectangle that things hang on.</summary>
public enum Corner : byte { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight }

/// <summary>
/// Where an element lies in a <see cref="Stack"/> or on the screen. An element without a place fills the whole area, or stands in
/// its middle when it has a size.
/// </summary>
public readonly record struct Place
{
    /// <summary>
    /// The top left of the part of the area to which the element is bound, from 0 to 1. Where it equals <see cref="Max"/>, the element
    /// hangs on that point; otherwise it fills the stretch between.
    /// </summary>
    public Vector2 Min { get; init; }

    /// <summary>The bottom right of that part.</summary>
    public Vector2 Max { get; init; }

    /// <summary>The point of the element, from 0 to 1, that lies at <see cref="Position"/>.</summary>
    public Vector2 Pivot { get; init; }

    /// <summary>Units from the point on which the element hangs.</summary>
    public Vector2 Position { get; init; }

    /// <summary>Distances to the edges of the stretch that the element fills.</summary>
    public Edges Inset { get; init; }

    /// <summary>From the top left corner.</summary>
    public static Place At(float x, float y) => new() { Position = new(x, y) };

    /// <summary>
    /// The element's own corner, edge or middle lies on the same one of the area, moved inwards by x and y (from the middle: right and down).
    /// </summary>
    public static Place On(Corner corner, float x = 0, float y = 0)
    {
        var point = PointOf(corner);
        return new() { Min = point, Max = point, Pivot = point, Position = new(point.X == 1 ? -x : x, point.Y == 1 ? -y : y) };
    }

    /// <summary>A point of the element on a point of the area, moved right and down.</summary>
    public static Place On(Corner area, Corner element, float x = 0, float y = 0)
    {
        var point = PointOf(area);
        return new() { Min = point, Max = point, Pivot = PointOf(element), Position = new(x, y) };
    }

    /// <summary>At x, y of a screen of 1920 × 1080, keeping its distance to a corner or edge on screens of another shape.</summary>
    public static Place OnScreen(Corner keepsTo, float x, float y)
    {
        var point = PointOf(keepsTo);
        return new() { Min = point, Max = point, Position = new Vector2(x, y) - point * new Vector2(1920, 1080) };
    }

    public static Place Fill(Edges inset = default) => new() { Max = Vector2.One, Inset = inset };

    /// <summary>Along one side with the element's own height or width.</summary>
    public static Place Along(Corner side, Edges inset = default) => side switch
    {
        Corner.Top => new() { Max = Vector2.UnitX, Inset = inset, Position = new(0, inset.Top) },
        Corner.Bottom => new() { Min = Vector2.UnitY, Max = Vector2.One, Pivot = Vector2.UnitY, Inset = inset, Position = new(0, -inset.Bottom) },
        Corner.Left => new() { Max = Vector2.UnitY, Inset = inset, Position = new(inset.Left, 0) },
        Corner.Right => new() { Min = Vector2.UnitX, Max = Vector2.One, Pivot = Vector2.UnitX, Inset = inset, Position = new(-inset.Right, 0) },
        _ => throw new ArgumentException("Only the four sides can be followed.", nameof(side)),
    };

    public static Vector2 PointOf(Corner corner) => new((int)corner % 3 / 2f, (int)corner / 3 / 2f);

    /// <summary>Lays an element that wants a size into an area. An element that doesn't fill its stretch stands in the middle.</summary>
    internal SKRect Apply(SKRect area, Vector2 wanted, bool fillsWidth, bool fillsHeight)
    {
        var (left, right) = Axis(area.Left, area.Width, Min.X, Max.X, Pivot.X, Position.X, Inset.Left, Inset.Right, wanted.X, fillsWidth);
        var (top, bottom) = Axis(area.Top, area.Height, Min.Y, Max.Y, Pivot.Y, Position.Y, Inset.Top, Inset.Bottom, wanted.Y, fillsHeight);
        return new(left, top, right, bottom);
    }

    static (float, float) Axis(float start, float length, float min, float max, float pivot, float position,
        float before, float after, float wanted, bool fills)
    {
        var low = start + min * length;
        if (min == max) return (low + position - pivot * wanted, low + position + (1 - pivot) * wanted);
        low += before;
        var high = start + max * length - after;
        if (fills) return (low, Math.Max(low, high));
        var middle = (low + high) / 2;
        return (middle - wanted / 2, middle + wanted / 2);
    }
}
