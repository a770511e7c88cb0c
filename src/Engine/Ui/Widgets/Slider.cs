using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A slider for a number from <see cref="Min"/> to <see cref="Max"/>.</summary>
public class Slider : Control, IPointerDrag
{
    /// <summary>The smallest distance from the thumb's centre to an end of the track.</summary>
    const float Margin = 7;

    float _value;

    public float Min { get; set; }
    public float Max { get; set; } = 1;

    /// <summary>The step between values; 0 allows any value.</summary>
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

    /// <summary>The x coordinate of the thumb at a value.</summary>
    public float PlaceOf(float value) => Box.Left + Margin + (Box.Width - 2 * Margin) * (Max > Min ? Math.Clamp((value - Min) / (Max - Min), 0, 1) : 0);

    private protected float ValueAt(PointerEvent e) =>
        Min + (Max - Min) * Math.Clamp((FromScreen(e.Position).X - Margin) / Math.Max(1, Box.Width - 2 * Margin), 0, 1);

    protected override void OnPress(PointerEvent e) => MoveThumb(e);

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => IsPressed;
    void IPointerDrag.OnDrag(PointerEvent e) => MoveThumb(e);
    void IPointerDrag.OnEndDrag(PointerEvent e) { }

    private protected virtual void MoveThumb(PointerEvent e) => Value = ValueAt(e);

    protected override float DrawOverflow => 4;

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
        // A square on its tip, with a dark edge that separates it from the track.
        var size = (14 + 2 * hover) * MathF.Sqrt(2);
        var centre = new Vector2(x, Box.MidY);
        painter.Lozenge(centre, size + 5, Theme.Ink);
        if (IsUsable) painter.Lozenge(centre, size, Theme.AmberEdge, Theme.AmberLow);
        else painter.Lozenge(centre, size, Theme.Hex(0x5C4A32));
    }
}

/// <summary>A slider with two thumbs, for a range.</summary>
public class RangeSlider : Slider
{
    float _low;

    /// <summary>The value of the thumb that was not pressed. The other one can be dragged past it.</summary>
    float _resting;

    /// <summary>The lower number; <see cref="Slider.Value"/> is the higher one, which <see cref="Slider.Changed"/> always passes.</summary>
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
        _resting = isNearerToLow ? Value : _low;
        MoveThumb(e);
    }

    private protected override void MoveThumb(PointerEvent e)
    {
        var value = ValueAt(e);
        Value = Math.Max(value, _resting);
        Low = Math.Min(value, _resting);
    }

    protected override void Draw(Painter painter)
    {
        DrawTrack(painter, PlaceOf(_low), PlaceOf(Value));
        var movesLow = Value == _resting;
        DrawThumb(painter, PlaceOf(_low), movesLow ? Hover : 0);
        DrawThumb(painter, PlaceOf(Value), movesLow ? 0 : Hover);
    }
}
