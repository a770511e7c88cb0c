using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A number between two others, set with the mouse.</summary>
public class Slider : Control, IPointerDrag
{
    /// <summary>How near the thumb's middle comes to the ends of the track.</summary>
    const float Margin = 7;

    float _value;

    public float Min { get; set; }
    public float Max { get; set; } = 1;

    /// <summary>The distance between two values; 0 for any value.</summary>
    public float Interval { get; set; }

    public float Value
    {
        get => _value;
        set
        {
            value = Fit(value);
            if (_value == value) return;
            _value = value;
            Redraw();
            Changed?.Invoke(value);
        }
    }

    public Action<float>? Changed { get; set; }

    public void SetSilently(float value)
    {
        _value = Fit(value);
        Redraw();
    }

    private protected float Fit(float value)
    {
        if (Interval > 0) value = Min + MathF.Round((value - Min) / Interval) * Interval;
        return Math.Clamp(value, Min, Math.Max(Min, Max));
    }

    /// <summary>Where the thumb stands at a value.</summary>
    public float PlaceOf(float value) => Box.Left + Margin + (Box.Width - 2 * Margin) * (Max > Min ? Math.Clamp((value - Min) / (Max - Min), 0, 1) : 0);

    private protected float ValueAt(PointerEvent e) =>
        Min + (Max - Min) * Math.Clamp((FromScreen(e.Position).X - Margin) / Math.Max(1, Box.Width - 2 * Margin), 0, 1);

    protected override void OnPress(PointerEvent e) => Value = ValueAt(e);

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => IsPressed;
    void IPointerDrag.OnDrag(PointerEvent e) => Take(e);
    void IPointerDrag.OnEndDrag(PointerEvent e) { }

    /// <summary>Moves the thumb to the pointer.</summary>
    private protected virtual void Take(PointerEvent e) => Value = ValueAt(e);

    protected override float Reach => 4;

    protected override Vector2 MeasureContent(Vector2 room) => new(float.IsInfinity(room.X) ? 180 : room.X, 24);

    protected override void Draw(Painter painter)
    {
        DrawTrack(painter, Box.Left, PlaceOf(_value));
        DrawThumb(painter, PlaceOf(_value), Hover);
    }

    private protected void DrawTrack(Painter painter, float from, float to)
    {
        var alpha = IsUsable ? 1 : 0.45f;
        var track = new SKRect(Box.Left, Box.MidY - 3, Box.Right, Box.MidY + 3);
        painter.Fill(track, Theme.Well.Fade(alpha), 3);
        painter.Border(track, Theme.Line.Fade(alpha), 3);
        painter.Fill(new(from, track.Top, to, track.Bottom), Theme.Amber.Fade(alpha), 3);
    }

    private protected void DrawThumb(Painter painter, float x, float hover)
    {
        // A square of 14 on its tip, inside a ring that parts it from the track.
        var size = (14 + 2 * hover) * MathF.Sqrt(2);
        var centre = new Vector2(x, Box.MidY);
        painter.Lozenge(centre, size + 5, Theme.Ink);
        if (IsUsable) painter.Lozenge(centre, size, Theme.AmberEdge, Theme.AmberLow);
        else painter.Lozenge(centre, size, Theme.Hex(0x5C4A32));
    }
}

/// <summary>Two numbers between two others.</summary>
public class RangeSlider : Slider
{
    float _low;

    /// <summary>Whether the player moves the lower number.</summary>
    bool _movesLow;

    /// <summary>The lower number; <see cref="Slider.Value"/> is the higher one.</summary>
    public float Low
    {
        get => _low;
        set
        {
            value = Math.Min(Fit(value), Value);
            if (_low == value) return;
            _low = value;
            Redraw();
            Changed?.Invoke(Value);
        }
    }

    public void SetSilently(float low, float high)
    {
        SetSilently(high);
        _low = Math.Min(Fit(low), Value);
    }

    protected override void OnPress(PointerEvent e)
    {
        var value = ValueAt(e);
        var isNearerToLow = Math.Abs(value - _low) < Math.Abs(value - Value);
        var isBelowBoth = _low == Value && value < _low;
        _movesLow = isNearerToLow || isBelowBoth;
        Take(e);
    }

    private protected override void Take(PointerEvent e)
    {
        if (_movesLow) Low = ValueAt(e);
        else Value = Math.Max(ValueAt(e), _low);
    }

    protected override void Draw(Painter painter)
    {
        DrawTrack(painter, PlaceOf(_low), PlaceOf(Value));
        DrawThumb(painter, PlaceOf(_low), _movesLow ? Hover : 0);
        DrawThumb(painter, PlaceOf(Value), _movesLow ? 0 : Hover);
    }
}
