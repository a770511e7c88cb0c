using System.Numerics;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>Draws values over numbered steps, such as the days of a month. Steps without a value stay empty.</summary>
public sealed class LineGraph : Card
{
    const int LINES = 4;

    long[] _values = [];
    int _steps;
    double _interval = 1;
    Row? _hints;

    public LineGraph() => (Height, Padding) = (198, (63, 15, 12, 33));

    public Color Color { get; set => Change(ref field, value); } = Theme.Amber;

    /// <summary>Formats the values at the left edge.</summary>
    public Func<long, string> Describe { get; init; } = static value => value switch
    {
        // Decimals, because a line can be at 2.5K.
        >= 1_000_000_000 => MyUtil.BuildString("{0:0.##}B", value / 1e9),
        >= 1_000_000 => MyUtil.BuildString("{0:0.##}M", value / 1e6),
        >= 1000 => MyUtil.BuildString("{0:0.##}K", value / 1e3),
        _ => $"{value}",
    };

    /// <summary>The text below a step, from its number, counted from 1, and whether it has a value.</summary>
    public Func<int, bool, string> NameStep { get; init; } = static (step, _) => $"{step}";

    /// <param name="top">The value of the topmost line; by default a round number that no value exceeds.</param>
    public LineGraph Show(IEnumerable<long> values, int steps = 0, double top = 0)
    {
        _values = [.. values];
        _steps = Math.Max(steps, _values.Length);
        _interval = top > 0 ? top / LINES : Interval(_values.DefaultIfEmpty().Max());
        Padding = Padding with { Left = Math.Max(63, TextBlock.Of(NameLine(LINES), Look.Hint, lines: 1).Width + 21) };
        _hints.NullIfDestroyed()?.Destroy();
        Redraw();
        return this;
    }

    /// <summary>Sets the tooltips of the steps, until the next <see cref="Show"/>. An empty text means none.</summary>
    public void SetToolTips(IEnumerable<string> texts)
    {
        _hints = Add(new Row { AlignChildren = Align.Stretch });
        foreach (var text in texts.Concat(Enumerable.Repeat("", _steps)).Take(_steps))
            _hints.Add(new Stack { Grow = 1, TakesPointer = true, With = text == "" ? [] : [new UIToolTip(text)] });
    }

    string NameLine(int line) => Describe(long.CreateSaturating(Math.Round(_interval * line, MidpointRounding.AwayFromZero)));

    /// <summary>A round interval between two lines, so that the topmost line is not below the highest value.</summary>
    static long Interval(long highest)
    {
        for (var unit = 1L; ; unit *= 10)
            foreach (var step in (ReadOnlySpan<long>)[unit, 2 * unit, 5 * unit / 2, 5 * unit])
                if (step >= highest / (double)LINES) return step;
    }

    protected override void Draw(Painter painter)
    {
        base.Draw(painter);
        var area = Padding.Within(Box);
        for (var line = 0; line <= LINES; line++)
        {
            var y = area.Bottom - area.Height * line / LINES;
            if (line == 0) painter.LineAcross(area.Left, area.Right, y, Theme.LineHigh);
            else painter.Dashes(new(area.Left, y, area.Right, y), Theme.SlotIcon);
            painter.Text(NameLine(line), Look.Hint, new(Box.Left, y - 10, area.Left - 9, y + 10), Align.End);
        }
        if (_steps == 0) return;
        var pitch = area.Width / _steps;
        // Skips steps whose names would overlap.
        for (var i = 0; i < _steps; i += (int)MathF.Ceiling(24 / pitch))
        {
            var hasValue = i < _values.Length;
            painter.Text(NameStep(i + 1, hasValue), hasValue ? Look.Quiet : Look.Hint, SKRect.Create(X(i) - 18, area.Bottom + 7, 36, 21));
        }
        if (_values.Length == 0) return;
        Vector2[] points = [.. _values.Select((value, i) => new Vector2(X(i), Y(value)))];
        painter.Polygon(
            [points[0] with { Y = area.Bottom }, .. points, points[^1] with { Y = area.Bottom }],
            Color.Fade(.2f),
            Color.Fade(.05f));
        for (var i = 1; i < points.Length; i++) painter.Line(points[i - 1], points[i], Color, 2);
        foreach (var point in points) painter.Lozenge(point, 10, Color);

        float X(int step) => area.Left + (step + .5f) * area.Width / _steps;
        float Y(long value) => area.Bottom - area.Height * (float)(Math.Max(0, value) / _interval / LINES);
    }
}
