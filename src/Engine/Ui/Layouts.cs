using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Arranges its children independently of each other, each at its <see cref="Element.Place"/>.</summary>
public class Stack : Element
{
    Edges _padding;

    public Edges Padding { get => _padding; set => Set(ref _padding, value); }

    public bool ClipsChildren { get; init; }

    protected override bool Clips => ClipsChildren;

    protected override Vector2 MeasureContent(Vector2 room) => Measure(VisibleChildren, room, _padding);

    internal static Vector2 Measure(Element[] children, Vector2 room, Edges padding)
    {
        var inner = Vector2.Max(room - new Vector2(padding.Width, padding.Height), Vector2.Zero);
        var size = Vector2.Zero;
        foreach (var child in children)
        {
            var place = child.Place;
            size = Vector2.Max(size, child.Measure(inner) + Vector2.Abs(place.Position) + new Vector2(place.Inset.Width, place.Inset.Height));
        }
        return size + new Vector2(padding.Width, padding.Height);
    }

    protected override void ArrangeContent(SKRect box)
    {
        var inner = _padding.Within(box);
        foreach (var child in VisibleChildren) child.ArrangeIn(inner);
    }
}

/// <summary>A stack with its own layer: moving or fading it repaints nothing, and a change in it repaints nothing else.</summary>
public class Canvas : Stack
{
    public Canvas() => OwnLayer = true;
}

/// <summary>Arranges children one after another. Those with <see cref="Element.Grow"/> share the remaining space.</summary>
public abstract class LineLayout : Element
{
    float _gap;
    Edges _padding;
    Align _alignChildren;
    Spread _spread;

    public float Gap { get => _gap; set => Set(ref _gap, value); }
    public Edges Padding { get => _padding; set => Set(ref _padding, value); }

    /// <summary>
    /// The alignment across the line of children that do not set their own. By default, a row centres them and a column stretches
    /// them to its width.
    /// </summary>
    public Align AlignChildren { get => _alignChildren; set => Set(ref _alignChildren, value); }

    /// <summary>The use of remaining space along the line, if no child grows.</summary>
    public Spread Spread { get => _spread; set => Set(ref _spread, value); }

    /// <summary>Whether children of length 0 count as hidden, so that no gap follows them.</summary>
    public bool ClosesGaps { get; init; }

    private protected abstract bool IsRow { get; }

    /// <summary>Converts width and height to lengths along and across the line, or back.</summary>
    Vector2 Turned(Vector2 size) => IsRow ? size : new(size.Y, size.X);

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var padding = Turned(new(_padding.Width, _padding.Height));
        var inner = Vector2.Max(Turned(room) - padding, Vector2.Zero);
        var (along, across, _) = MeasureChildren(inner);
        return Turned(new Vector2(along, across) + padding);
    }

    /// <summary>Measures all children. Those that grow come last, with their share of the remaining space.</summary>
    (float Along, float Across, float Spare) MeasureChildren(Vector2 room)
    {
        var children = VisibleChildren;
        var along = Math.Max(0, children.Length - 1) * _gap;
        var across = 0f;
        var grow = 0f;
        foreach (var child in children)
        {
            grow += child.Grow;
            if (child.Grow > 0) continue;
            var wanted = Turned(child.Measure(Turned(new(Math.Max(0, room.X - along), room.Y))));
            // The initial length includes the gaps of all children.
            var closesGap = ClosesGaps && wanted.X == 0;
            along += closesGap ? -Math.Min(_gap, along) : wanted.X;
            across = Math.Max(across, wanted.Y);
        }
        var rest = Math.Max(0, room.X - along);
        if (grow == 0) return (along, across, rest);
        foreach (var child in children)
        {
            if (child.Grow <= 0) continue;
            var wanted = Turned(child.Measure(Turned(new(rest * child.Grow / grow, room.Y))));
            along += wanted.X;
            across = Math.Max(across, wanted.Y);
        }
        return (along, across, rest);
    }

    protected override void ArrangeContent(SKRect box)
    {
        var inner = _padding.Within(box);
        var room = Turned(new(inner.Width, inner.Height));
        var children = VisibleChildren;
        var (_, _, rest) = MeasureChildren(room);
        var grow = 0f;
        foreach (var child in children) grow += child.Grow;

        var gap = _gap;
        var pen = 0f;
        if (grow == 0)
        {
            if (_spread == Spread.Centre) pen = rest / 2;
            else if (_spread == Spread.End) pen = rest;
            else if (_spread == Spread.Between && children.Length > 1) gap += rest / (children.Length - 1);
        }
        foreach (var child in children)
        {
            var offered = child.Grow > 0 ? rest * child.Grow / grow : Math.Max(0, room.X - pen);
            var wanted = Turned(child.Measure(Turned(new(offered, room.Y))));
            var length = child.Grow > 0 ? offered : wanted.X;
            var align = AlignOf(child);
            var hasSize = !float.IsNaN(IsRow ? child.Height : child.Width);
            var size = Math.Min(wanted.Y, room.Y);
            if (hasSize) size = wanted.Y;
            else if (align == Align.Stretch) size = Math.Min(room.Y, IsRow ? child.MaxHeight : child.MaxWidth);
            var start = align.LeadingSpace(room.Y - size);
            child.Arrange(IsRow
                ? SKRect.Create(inner.Left + pen, inner.Top + start, length, size)
                : SKRect.Create(inner.Left + start, inner.Top + pen, size, length));
            if (length > 0 || !ClosesGaps) pen += length + gap;
        }
    }

    Align AlignOf(Element child)
    {
        if (child.Align != Align.Default) return child.Align;
        if (_alignChildren != Align.Default) return _alignChildren;
        return IsRow ? Align.Centre : Align.Stretch;
    }
}

/// <summary>Arranges children side by side.</summary>
public class Row : LineLayout
{
    private protected override bool IsRow => true;
}

/// <summary>Arranges children below one another.</summary>
public class Column : LineLayout
{
    private protected override bool IsRow => false;
}

/// <summary>Arranges children in rows of equal cells, in a given number of columns or as many as fit.</summary>
public class Grid : Element
{
    int _columns;
    (float Width, float Height) _cell;
    (float X, float Y) _gap;
    Edges _padding;

    public int Columns { get => _columns; set => Set(ref _columns, value); }

    /// <summary>The size of a cell. A width of 0 divides the space among the columns; a height of 0 fits each row's tallest child.</summary>
    public (float Width, float Height) Cell { get => _cell; set => Set(ref _cell, value); }
    public float Gap { set => Set(ref _gap, (value, value)); }
    public (float X, float Y) Gaps { get => _gap; set => Set(ref _gap, value); }
    public Edges Padding { get => _padding; set => Set(ref _padding, value); }

    (int Columns, float Width) Split(float room)
    {
        var columns = _columns;
        if (columns <= 0)
            columns = _cell.Width > 0 && !float.IsInfinity(room)
                ? Math.Max(1, (int)((room + _gap.X) / (_cell.Width + _gap.X)))
                : Math.Max(1, VisibleChildren.Length);
        if (_cell.Width > 0) return (columns, _cell.Width);
        if (!float.IsInfinity(room)) return (columns, Math.Max(0, (room - (columns - 1) * _gap.X) / columns));
        var widest = 0f;
        foreach (var child in VisibleChildren) widest = Math.Max(widest, child.Measure(new(room, float.PositiveInfinity)).X);
        return (columns, widest);
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var (columns, width) = Split(room.X - _padding.Width);
        var used = Math.Min(columns, VisibleChildren.Length);
        return new(used * width + Math.Max(0, used - 1) * _gap.X + _padding.Width, ArrangeCells(VisibleChildren, columns, (width, _cell.Height), _gap, null) + _padding.Height);
    }

    protected override void ArrangeContent(SKRect box)
    {
        var inner = _padding.Within(box);
        var (columns, width) = Split(inner.Width);
        ArrangeCells(VisibleChildren, columns, (width, _cell.Height), _gap, inner);
    }

    /// <summary>Returns the height of all rows. Also arranges the children if there is an area to put them <paramref name="into"/>.</summary>
    internal static float ArrangeCells(Element[] children, int columns, (float Width, float Height) cell, (float X, float Y) gap, SKRect? into)
    {
        var width = cell.Width;
        var y = 0f;
        for (var first = 0; first < children.Length; first += columns)
        {
            var row = children.AsSpan(first, Math.Min(columns, children.Length - first));
            var height = cell.Height;
            if (height <= 0)
                foreach (var child in row) height = Math.Max(height, child.Measure(new(width, float.PositiveInfinity)).Y);
            if (into is { } box)
            {
                for (var i = 0; i < row.Length; i++) row[i].Arrange(SKRect.Create(box.Left + i * (width + gap.X), box.Top + y, width, height));
            }
            y += height + (first + columns < children.Length ? gap.Y : 0);
        }
        return y;
    }
}

/// <summary>Empty space that grows, or has a fixed size.</summary>
public sealed class Spacer : Element
{
    public Spacer(float size = 0) => (Width, Height, Grow) = (size, size, size > 0 ? 0 : 1);
}
