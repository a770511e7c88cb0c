using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Distances on the four sides: <c>12</c> for all, or <c>(18, 9)</c> for 18 at the sides, 9 above and below.</summary>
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

/// <summary>An element's alignment across its row or column.</summary>
public enum Align : byte { Default, Start, Centre, End, Stretch }

static class Aligning
{
    /// <summary>The part of the spare space that comes before an aligned element.</summary>
    public static float LeadingSpace(this Align align, float room) => align switch { Align.Centre => room / 2, Align.End => room, _ => 0 };
}

/// <summary>How a row or column distributes the space that its children leave.</summary>
public enum Spread : byte { Start, Centre, End, Between }

/// <summary>The nine anchor points of a rectangle.</summary>
public enum Corner : byte { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight }

/// <summary>
/// An element's position in a <see cref="Stack"/> or on the screen. An element without a place fills the whole area, or is centred
/// if it has a fixed size.
/// </summary>
public readonly record struct Place
{
    /// <summary>
    /// The top left of the anchor, as fractions of the area. On an axis where it equals <see cref="Max"/>, the element is positioned
    /// from that point. Otherwise it fills the range between them.
    /// </summary>
    public Vector2 Min { get; init; }

    /// <summary>The bottom right of the anchor, as fractions of the area.</summary>
    public Vector2 Max { get; init; }

    /// <summary>The point of the element, as fractions of its size, that is at <see cref="Position"/>.</summary>
    public Vector2 Pivot { get; init; }

    /// <summary>The offset from the anchor, in units.</summary>
    public Vector2 Position { get; init; }

    /// <summary>Distances to the edges of the range that the element fills.</summary>
    public Edges Inset { get; init; }

    /// <summary>From the top left corner.</summary>
    public static Place At(float x, float y) => new() { Position = new(x, y) };

    /// <summary>
    /// Aligns a corner, edge or centre of the element with that of the area. x and y move it inwards (from the centre: right and down).
    /// </summary>
    public static Place On(Corner corner, float x = 0, float y = 0)
    {
        var point = PointOf(corner);
        return new() { Min = point, Max = point, Pivot = point, Position = new(point.X == 1 ? -x : x, point.Y == 1 ? -y : y) };
    }

    /// <summary>Aligns a point of the element with a point of the area, then moves it right and down.</summary>
    public static Place On(Corner area, Corner element, float x = 0, float y = 0)
    {
        var point = PointOf(area);
        return new() { Min = point, Max = point, Pivot = PointOf(element), Position = new(x, y) };
    }

    /// <summary>At x, y on a screen of 1920 × 1080. On other screens, the distance to the given corner or edge is the same.</summary>
    public static Place OnScreen(Corner keepsTo, float x, float y)
    {
        var point = PointOf(keepsTo);
        return new() { Min = point, Max = point, Position = new Vector2(x, y) - point * new Vector2(1920, 1080) };
    }

    public static Place Fill(Edges inset = default) => new() { Max = Vector2.One, Inset = inset };

    /// <summary>Along one side, with the element's own height or width.</summary>
    public static Place Along(Corner side, Edges inset = default) => side switch
    {
        Corner.Top => new() { Max = Vector2.UnitX, Inset = inset, Position = new(0, inset.Top) },
        Corner.Bottom => new() { Min = Vector2.UnitY, Max = Vector2.One, Pivot = Vector2.UnitY, Inset = inset, Position = new(0, -inset.Bottom) },
        Corner.Left => new() { Max = Vector2.UnitY, Inset = inset, Position = new(inset.Left, 0) },
        Corner.Right => new() { Min = Vector2.UnitX, Max = Vector2.One, Pivot = Vector2.UnitX, Inset = inset, Position = new(-inset.Right, 0) },
        _ => throw new ArgumentException("The side must be Top, Bottom, Left or Right.", nameof(side)),
    };

    public static Vector2 PointOf(Corner corner) => new((int)corner % 3 / 2f, (int)corner / 3 / 2f);

    /// <summary>Returns the rectangle of an element in an area. An element that doesn't fill its range is centred in it.</summary>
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
