using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

partial class Element
{
    float _width = float.NaN, _height = float.NaN;
    float _minWidth, _minHeight;
    float _maxWidth = float.PositiveInfinity, _maxHeight = float.PositiveInfinity;
    float _grow;
    Align _align;
    Place? _place;

    /// <summary>Whether the children must be arranged again.</summary>
    bool _stale = true;

    /// <summary>Whether <see cref="_wanted"/> is still the result for the available space <see cref="_room"/>.</summary>
    bool _measured;
    Vector2 _room, _wanted;

    /// <summary>The size of the screen when the element was last arranged on it.</summary>
    Vector2 _screen;

    bool HasWidth => !float.IsNaN(_width);
    bool HasHeight => !float.IsNaN(_height);

    /// <summary>A fixed width, or NaN to fit the content.</summary>
    public float Width { get => _width; set => Set(ref _width, value); }
    public float Height { get => _height; set => Set(ref _height, value); }
    public (float Width, float Height) Size { set => (Width, Height) = value; }
    public float MinWidth { get => _minWidth; set => Set(ref _minWidth, value); }
    public float MinHeight { get => _minHeight; set => Set(ref _minHeight, value); }
    public float MaxWidth { get => _maxWidth; set => Set(ref _maxWidth, value); }
    public float MaxHeight { get => _maxHeight; set => Set(ref _maxHeight, value); }

    /// <summary>The element's share of the space left in its row or column.</summary>
    public float Grow { get => _grow; set => Set(ref _grow, value); }

    /// <summary>The alignment across the row or column, whose <see cref="LineLayout.AlignChildren"/> is the default.</summary>
    public Align Align { get => _align; set => Set(ref _align, value); }

    /// <summary>The position in a <see cref="Stack"/> or on the screen.</summary>
    public Place Place { get => _place ?? default; set => Set(ref _place, value); }

    /// <summary>Whether <see cref="Place"/> was set.</summary>
    public bool HasPlace => _place is not null;

    /// <summary>Sets a property that may affect the layout.</summary>
    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        Change(ref field, value);
        Relayout();
    }

    /// <summary>Sets a property that only affects the appearance.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        // The old value may have covered a larger area, as with a shadow.
        Redraw();
        field = value;
        Redraw();
    }

    /// <summary>The element's rectangle, in units from the top left of its layer.</summary>
    public SKRect Box { get; private set; }

    /// <summary>The width and height from the last layout.</summary>
    public Vector2 Extent => new(Box.Width, Box.Height);

    /// <summary>Raised when a layout has changed the size.</summary>
    public Action? Resized { get; set; }

    /// <summary>Returns the size that the element wants in the available space, which may be infinite.</summary>
    public Vector2 Measure(Vector2 room)
    {
        if (_measured && room == _room) return _wanted;
        _measured = true;
        _room = room;
        var inner = new Vector2(
            Limit(HasWidth ? _width : room.X, _minWidth, _maxWidth),
            Limit(HasHeight ? _height : room.Y, _minHeight, _maxHeight));
        var wanted = HasWidth && HasHeight ? inner : MeasureContent(inner);
        return _wanted = new(
            HasWidth ? inner.X : Limit(wanted.X, _minWidth, _maxWidth),
            HasHeight ? inner.Y : Limit(wanted.Y, _minHeight, _maxHeight));
    }

    static float Limit(float value, float min, float max) => Math.Max(min, Math.Min(max, value));

    /// <summary>Returns the size of the content in the available space.</summary>
    protected virtual Vector2 MeasureContent(Vector2 room) => Vector2.Zero;

    /// <summary>Positions the children with <see cref="Arrange"/>.</summary>
    protected virtual void ArrangeContent(SKRect box)
    {
        foreach (var child in VisibleChildren) child.ArrangeIn(box);
    }

    /// <summary>Sets the element's rectangle in the layer around it.</summary>
    protected internal void Arrange(SKRect box)
    {
        var inside = box;
        if (IsLayer)
        {
            _spot = new(box.Left, box.Top);
            inside = SKRect.Create(box.Width, box.Height);
        }
        if (inside == Box && !_stale) return;
        _stale = false;
        if (inside == Box)
        {
            ArrangeContent(inside);
            return;
        }
        var resized = inside.Width != Box.Width || inside.Height != Box.Height;
        MarkDirty();
        Box = inside;
        MarkDirty();
        ArrangeContent(inside);
        if (resized) OnResize();
    }

    protected virtual void OnResize() => Resized?.Invoke();

    /// <summary>Arranges an element without a parent, if its layout or the screen's size has changed.</summary>
    internal void ArrangeOn(Vector2 screen)
    {
        if (!_stale && _measured && screen == _screen) return;
        _screen = screen;
        ArrangeIn(SKRect.Create(screen.X, screen.Y));
    }

    /// <summary>Positions the element in an area, according to its <see cref="Place"/>.</summary>
    internal void ArrangeIn(SKRect area)
    {
        var place = _place ?? Place.Fill();
        var room = new Vector2(
            place.Min.X == place.Max.X ? area.Width : (place.Max.X - place.Min.X) * area.Width - place.Inset.Width,
            place.Min.Y == place.Max.Y ? area.Height : (place.Max.Y - place.Min.Y) * area.Height - place.Inset.Height);
        var wanted = Measure(Vector2.Max(room, Vector2.Zero));
        var fillsWidth = !HasWidth && room.X <= _maxWidth;
        var fillsHeight = !HasHeight && room.Y <= _maxHeight;
        Arrange(place.Apply(area, wanted, fillsWidth, fillsHeight));
    }

    /// <summary>Call this when the element's size or its children's positions may have to change.</summary>
    protected internal void Relayout()
    {
        for (var element = this; element is not null; element = element.Parent)
        {
            // The elements around this one are already marked.
            if (element._stale && !element._measured) break;
            element._stale = true;
            element._measured = false;
        }
        Screen.LayoutIsStale = true;
    }

    /// <summary>Discards the measured size, as after a change of scale or language.</summary>
    internal void DiscardMeasure()
    {
        _stale = true;
        _measured = false;
        OnScale();
    }

    /// <summary>Runs after the scale or the texts have changed, to discard what was cached for the old ones.</summary>
    protected virtual void OnScale() { }
}
