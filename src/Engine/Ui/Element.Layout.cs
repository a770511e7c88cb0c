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
    Place _place;
    bool _hasPlace;

    /// <summary>The children have to be placed again.</summary>
    bool _stale = true;

    /// <summary>The element still wants <see cref="_wanted"/> in a <see cref="_room"/> of that size.</summary>
    bool _measured;
    Vector2 _room, _wanted;

    /// <summary>The size of the screen when the element was last placed on it.</summary>
    Vector2 _screen;

    bool HasWidth => !float.IsNaN(_width);
    bool HasHeight => !float.IsNaN(_height);

    /// <summary>A fixed width; without one the content decides.</summary>
    public float Width { get => _width; set => Set(ref _width, value); }
    public float Height { get => _height; set => Set(ref _height, value); }
    public (float Width, float Height) Size { set => (Width, Height) = value; }
    public float MinWidth { get => _minWidth; set => Set(ref _minWidth, value); }
    public float MinHeight { get => _minHeight; set => Set(ref _minHeight, value); }
    public float MaxWidth { get => _maxWidth; set => Set(ref _maxWidth, value); }
    public float MaxHeight { get => _maxHeight; set => Set(ref _maxHeight, value); }

    /// <summary>The element's share of the room that its row or column has left.</summary>
    public float Grow { get => _grow; set => Set(ref _grow, value); }

    /// <summary>How the element lies across its row or column, which decides by default.</summary>
    public Align Align { get => _align; set => Set(ref _align, value); }

    /// <summary>Where the element lies in a <see cref="Stack"/> or on the screen.</summary>
    public Place Place
    {
        get => _place;
        set
        {
            _hasPlace = true;
            Set(ref _place, value);
        }
    }

    /// <summary>Whether the element was given a place.</summary>
    public bool HasPlace => _hasPlace;

    /// <summary>Sets a property that may change sizes.</summary>
    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        Change(ref field, value);
        Relayout();
    }

    /// <summary>Sets a property that only changes the look.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        // With the old value the element may have drawn over a larger area, as with a shadow.
        Redraw();
        field = value;
        Redraw();
    }

    /// <summary>The place of the element, in units from the top left of its layer.</summary>
    public SKRect Box { get; private set; }

    /// <summary>The width and height that the last layout gave.</summary>
    public Vector2 Extent => new(Box.Width, Box.Height);

    /// <summary>Raised when the last layout gave another size.</summary>
    public Action? Resized { get; set; }

    /// <summary>The size that the element wants when this much room is offered; infinite where there is no limit.</summary>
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

    /// <summary>The size of the content in a room.</summary>
    protected virtual Vector2 MeasureContent(Vector2 room) => Vector2.Zero;

    /// <summary>Places the children, each through <see cref="Arrange"/>.</summary>
    protected virtual void ArrangeContent(SKRect box)
    {
        foreach (var child in Shown) child.ArrangeIn(box);
    }

    /// <summary>Gives the element its place in the layer around it.</summary>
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

    /// <summary>Arranges an element that stands directly on the screen, if anything has changed: of hundreds, few have.</summary>
    internal void ArrangeOn(Vector2 screen)
    {
        if (!_stale && _measured && screen == _screen) return;
        _screen = screen;
        ArrangeIn(SKRect.Create(screen.X, screen.Y));
    }

    /// <summary>Lets the element take its <see cref="Place"/> in an area.</summary>
    internal void ArrangeIn(SKRect area)
    {
        var place = _hasPlace ? _place : Place.Fill();
        var room = new Vector2(
            place.Min.X == place.Max.X ? area.Width : (place.Max.X - place.Min.X) * area.Width - place.Inset.Width,
            place.Min.Y == place.Max.Y ? area.Height : (place.Max.Y - place.Min.Y) * area.Height - place.Inset.Height);
        var wanted = Measure(Vector2.Max(room, Vector2.Zero));
        var fillsWidth = !HasWidth && room.X <= _maxWidth;
        var fillsHeight = !HasHeight && room.Y <= _maxHeight;
        Arrange(place.Apply(area, wanted, fillsWidth, fillsHeight));
    }

    /// <summary>Says that the element may want another size, or its children other places.</summary>
    protected internal void Relayout()
    {
        for (var element = this; element is not null; element = element.Parent)
        {
            // Such an element has already told those around it.
            if (element._stale && !element._measured) break;
            element._stale = true;
            element._measured = false;
        }
        Screen.LayoutIsStale = true;
    }

    /// <summary>Drops what was measured, as after a change of scale or language.</summary>
    internal void Forget()
    {
        _stale = true;
        _measured = false;
        OnScale();
    }

    /// <summary>The scale or the texts changed: drop what was made for the old ones.</summary>
    protected virtual void OnScale() { }
}
