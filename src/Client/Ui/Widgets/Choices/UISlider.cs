using System.Globalization;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>A slider with its name and its value above it.</summary>
public class UISlider(Caption text, Slider? slider = null) : Composite
{
    readonly Label _value = new() { Look = Look.Value };

    protected Slider Slider { get; } = slider ?? new Slider { Max = 100, Interval = 1 };

    /// <summary>Formats a value; by default as a plain number.</summary>
    public Func<float, string> Describe { get; init; } = static value => value.ToString(CultureInfo.InvariantCulture);

    /// <summary>Gives the slider a step for each name, and shows the names as values.</summary>
    public IReadOnlyList<Caption> Names
    {
        init
        {
            Describe = step => value[(int)step].ToString();
            Slider.Max = value.Count - 1;
            Slider.Interval = 1;
        }
    }

    public float Min { get => Slider.Min; set => Slider.Min = value; }
    public float Max { get => Slider.Max; set => Slider.Max = value; }

    public float Value { get => Slider.Value; set => Slider.Value = value; }
    public Action<float>? Changed { get; set; }

    public void SetSilently(float value)
    {
        Slider.SetSilently(value);
        Refresh();
    }

    protected override Element Layout()
    {
        Slider.Changed = value =>
        {
            Refresh();
            Changed?.Invoke(value);
        };
        return new Column { Children = [new Row { Spread = Spread.Between, Children = [new Label(text) { Look = Look.Quiet }, _value] }, Slider] };
    }

    protected override void OnCreate()
    {
        Listen(LanguageManager.OnChangeLanguage, Refresh);
        Refresh();
    }

    protected virtual void Refresh() => _value.Text = GetText();
    protected virtual string GetText() => Describe(Slider.Value);
}

/// <summary>A slider with two thumbs, for a lower and a higher value.</summary>
public class UISliderRange(Caption text) : UISlider(text, new RangeSlider { Max = 100, Interval = 1 })
{
    Element _options = null!;

    RangeSlider Range => (RangeSlider)Slider;

    public float MinValue => Range.Low;
    public float MaxValue => Range.Value;

    public void SetValues(float minValue, float maxValue)
    {
        Range.SetSilently(minValue, maxValue);
        Refresh();
    }

    /// <summary>Sets the range from 0 to a maximum, and shows its numbers below the slider.</summary>
    /// <param name="minValue">Ignored, because the range always starts at 0.</param>
    /// <param name="maxValue">0 hides the numbers.</param>
    public void SetValueRange(int minValue, int maxValue)
    {
        Min = 0;
        Max = Math.Max(0, maxValue);
        _options.Visible = maxValue > 0;
        SetValues(MinValue, MaxValue);
    }

    protected override string GetText() => T("{0} to {1}", Describe(MinValue), Describe(MaxValue));

    protected override Element Layout() => new Column { Children = [base.Layout(), _options = new Numbers(Range) { Height = 21, Visible = false }] };

    protected override void Refresh()
    {
        base.Refresh();
        _options.Redraw();
    }

    /// <summary>The numbers below the steps, as many as fit. Those between the thumbs are bright.</summary>
    sealed class Numbers(RangeSlider range) : Element
    {
        protected override float DrawOverflow => 12;

        protected override void Draw(Painter painter)
        {
            var widthOfNumber = range.Max < 100 ? 19 : 36;
            var step = (long)Math.Max(1, MathF.Ceiling(range.Max * widthOfNumber / Math.Max(widthOfNumber, Box.Width - 14)));
            for (var value = 0L; value <= range.Max; value += step)
            {
                var box = SKRect.Create(range.PlaceOf(value) - range.Box.Left + Box.Left - 30, Box.Top, 60, Box.Height);
                painter.Text($"{value}", value >= range.Low && value <= range.Value ? Look.Value : Look.Hint, box);
            }
        }
    }
}
