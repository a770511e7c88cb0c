using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A bar's gradient: from top to bottom, or from left to right.</summary>
public readonly record struct BarFill(Color First, Color Last, bool IsHorizontal = false)
{
    public static readonly BarFill
        Health = new(Theme.Hex(0xDE6457), Theme.Hex(0xA93831)),
        Mana = new(Theme.Hex(0x6A9BE2), Theme.Hex(0x3363AD)),
        Shield = new(Theme.Hex(0xDCE4E7), Theme.Hex(0xA3B1B8)),
        Stamina = new(Theme.Hex(0xAECB72), Theme.Hex(0x75943F)),
        Progress = new(Theme.Hex(0x8F5A1C), Theme.Amber, true),
        Done = new(Theme.Hex(0x47723A), Theme.Good, true),
        Experience = new(Theme.Hex(0x6E4516), Theme.Hex(0xF0A23A), true);
}

/// <summary>A progress bar, for example for health. The part that was just lost stays visible for a moment, then shrinks.</summary>
public class Bar : Element
{
    /// <summary>Seconds for which a lost part stays before it shrinks.</summary>
    const double LostStays = 0.3;

    /// <summary>Seconds in which a lost part shrinks.</summary>
    const double LostShrinks = 0.4;

    /// <summary>Seconds in which the bar grows to a higher value. It drops to a lower one at once, and shows the lost part.</summary>
    const double Grows = 0.2;

    const float HaloReach = 9;

    AnimatedFloat _shown, _lost;
    float _value;

    /// <summary>The two edges as they were last drawn.</summary>
    (float Shown, float Lost) _drawn;

    TextBlock? _block;

    public Bar(BarFill fill, float height = 12)
    {
        Fill = fill;
        Height = height;
    }

    public BarFill Fill { get; set => Change(ref field, value); }

    /// <summary>The text in the middle, such as "48,210 / 61,400".</summary>
    public string Text
    {
        get;
        set
        {
            _block = null;
            Change(ref field, value);
        }
    } = "";

    /// <summary>The number of equal parts into which marks divide the bar.</summary>
    public int Notches { get; set => Change(ref field, value); }

    /// <summary>From 0 to 1.</summary>
    public float Value
    {
        get => _value;
        set
        {
            value = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
            if (value == _value) return;
            var lost = Math.Max(_lost.Value, _value);
            _value = value;
            _shown.AnimateTo(this, value, value > _shown.Value && IsOn ? Grows : 0);
            _shrinking?.Stop();
            var showsLoss = value < lost && IsOn;
            _lost.Set(showsLoss ? lost : 0);
            if (showsLoss) _shrinking = Later(LostStays, () => _lost.AnimateTo(this, _value, LostShrinks));
            RedrawWhole();
        }
    }

    Routine? _shrinking;

    /// <summary>Ends all animation when the bar is hidden. Otherwise a lost part would still be visible when it shows again.</summary>
    internal override void HandleOnChange()
    {
        base.HandleOnChange();
        if (!IsOn) SetAtOnce(_value);
    }

    public void SetAtOnce(float value)
    {
        _value = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
        _shown.Set(_value);
        _lost.Set(_value);
        RedrawWhole();
    }

    protected override void OnScale() => _block = null;

    protected override Vector2 MeasureContent(Vector2 room) => new(float.IsInfinity(room.X) ? 180 : room.X, 12);

    protected override float DrawOverflow => 2;

    /// <summary>Redraws only the slices that the two moving edges have crossed.</summary>
    protected internal override void Advance()
    {
        // A gradient from left to right stretches with the bar, and the lost part is drawn under all of it.
        var hasStretched = Fill.IsHorizontal && _shown.Value != _drawn.Shown;
        var showsLoss = _lost.Value > _shown.Value;
        var showedLoss = _drawn.Lost > _drawn.Shown;
        if (hasStretched || showsLoss != showedLoss) Redraw();
        RedrawBetween(_drawn.Shown, _shown.Value);
        RedrawBetween(_drawn.Lost, _lost.Value);
        _drawn = (_shown.Value, _lost.Value);
    }

    void RedrawBetween(float part, float other)
    {
        var left = Box.Left + Box.Width * Math.Min(part, other);
        var right = Box.Left + Box.Width * Math.Max(part, other);
        if (MathF.Floor(left * Screen.Scale + 0.5f) == MathF.Floor(right * Screen.Scale + 0.5f)) return;
        // A rounded corner would look different if it were drawn in slices.
        if (left < Box.Left + 2 * Theme.Corner || right > Box.Right - 2 * Theme.Corner) Redraw();
        else Redraw(Box with { Left = left, Right = right });
    }

    void RedrawWhole()
    {
        _drawn = (_shown.Value, _lost.Value);
        Redraw();
    }

    protected override void Draw(Painter painter)
    {
        // Rounded shapes take several times as long to draw, even in a slice without corners.
        var isSlice = painter.IsOutsideClip(Box with { Right = Box.Left + Theme.Corner }) && painter.IsOutsideClip(Box with { Left = Box.Right - Theme.Corner });
        var corner = isSlice ? 0 : Theme.Corner;
        painter.Border(Painter.Grow(Box, 1), Theme.Void.Fade(.85f), isSlice ? 0 : corner + 1);
        painter.Fill(Box, Theme.Void.Fade(.78f), corner);
        var canvas = painter.Canvas;
        var saved = canvas.Save();
        painter.ClipToPart(Box, Math.Max(_shown.Value, _lost.Value));
        if (_lost.Value > _shown.Value) painter.Fill(Box, Theme.Bone.Fade(.60f), corner);
        painter.ClipToPart(Box, _shown.Value);
        var filled = Box;
        // The rounded corners at the right end are drawn beyond the value and clipped.
        if (Fill.IsHorizontal) filled.Right = Box.Left + Math.Min(Box.Width, Box.Width * _shown.Value + 6);
        painter.Fill(filled, Fill.First, Fill.Last, Fill.IsHorizontal ? Theme.Corner : corner, Fill.IsHorizontal);
        canvas.RestoreToCount(saved);
        for (var i = 1; i < Notches; i++)
            painter.LineDown(Box.Left + Box.Width * i / Notches - 1, Box.Top, Box.Bottom, Theme.Void.Fade(.80f), Notches > 4 ? 1 : 2);
        if (Text == "") return;
        _block ??= TextBlock.Of(Text, Look.Value.OnScene, lines: 1, plain: true);
        var place = SKRect.Create(Box.MidX - _block.Width / 2, Box.MidY - _block.Height / 2, _block.Width, _block.Height);
        if (!painter.IsOutsideClip(Painter.Grow(place, HaloReach))) painter.Text(_block, place.Left, place.Top, Theme.Bone);
    }
}

/// <summary>Spins while something is loading.</summary>
public class Spinner : Element
{
    static readonly float[] s_strengths = [1, .62f, .34f, .14f];

    public Spinner(float size = 36) => Size = (size, size);

    internal override void HandleOnChange()
    {
        base.HandleOnChange();
        if (IsOn) Motion.RedrawFor(this, double.PositiveInfinity);
    }

    protected override void Draw(Painter painter)
    {
        var turn = Game.Clock.RealNow / 0.9 * 4;
        var centre = new Vector2(Box.MidX, Box.MidY);
        var half = Box.Width / 2 - 1.5f;
        Span<Vector2> tips = [new(0, -half), new(half, 0), new(0, half), new(-half, 0)];
        for (var side = 0; side < 4; side++)
        {
            // The brightest side moves clockwise, and the ones behind it are fainter.
            var behind = (float)((turn - side) % 4 + 4) % 4;
            var index = (int)behind;
            var strength = s_strengths[index] + (s_strengths[(index + 1) % 4] - s_strengths[index]) * (behind - index);
            painter.Line(centre + tips[side], centre + tips[(side + 1) % 4], Theme.Amber.Fade(strength), Box.Width < 30 ? 2 : 3);
        }
    }
}
