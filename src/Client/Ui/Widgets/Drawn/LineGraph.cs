using System.Numerics;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>Values over a row of numbered steps, such as the days of a month. Steps without a value yet stay empty.</summary>
public sealed class LineGraph : Card
{
    const int LINES = 4;

    long[] _values = [];
    int _steps;

    public LineGraph() => Height = 198;

    /// <summary>How the values at the side read.</summary>
    public Func<long, string> Describe { get; init; } = static value => value switch
    {
        // With a fraction, for a line may lie at two and a half.
        >= 1_000_000_000 => $"{value / 1e9:0.##}B",
        >= 1_000_000 => $"{value / 1e6:0.##}M",
        >= 1000 => $"{value / 1e3:0.##}K",
        _ => $"{value}",
    };

    /// <summary>The number under the first step.</summary>
    public int First { get; init; } = 1;

    public LineGraph Show(IEnumerable<long> values, int steps = 0)
    {
        _values = [.. values];
        _steps = Math.Max(steps, _values.Length);
        Redraw();
        return this;
    }

    /// <summary>A round distance between two lines, so that the largest value lies under the topmost.</summary>
    static long Interval(long most)
    {
        for (var unit = 1L; ; unit *= 10)
            foreach (var step in (ReadOnlySpan<long>)[unit, 2 * unit, 5 * unit / 2, 5 * unit])
                if (step >= most / (double)LINES) return step;
    }

    protected override void Draw(Painter painter)
    {
        base.Draw(painter);
        var area = new SKRect(Box.Left + 63, Box.Top + 15, Box.Right - 12, Box.Bottom - 33);
        var interval = Interval(_values.DefaultIfEmpty().Max());
        for (var line = 0; line <= LINES; line++)
        {
            var y = area.Bottom - area.Height * line / LINES;
            if (line == 0) painter.LineAcross(area.Left, area.Right, y, Theme.LineHigh);
            else painter.Dashes(new(area.Left, y, area.Right, y), Theme.SlotSign);
            painter.Text(Describe(long.CreateSaturating((Int128)interval * line)), Look.Hint, new(Box.Left, y - 10, area.Left - 9, y + 10), Align.End);
        }
        if (_steps == 0) return;
        var pitch = area.Width / _steps;
        for (var i = 0; i < _steps; i += (int)MathF.Ceiling(24 / pitch))
            painter.Text($"{First + i}", i < _values.Length ? Look.Quiet : Look.Hint, SKRect.Create(X(i) - 18, area.Bottom + 7, 36, 21));
        if (_values.Length == 0) return;
        Vector2[] points = [.. _values.Select((value, i) => new Vector2(X(i), area.Bottom - area.Height * Math.Max(0, value) / interval / LINES))];
        painter.Polygon(
            [points[0] with { Y = area.Bottom }, .. points, points[^1] with { Y = area.Bottom }],
            Theme.AmberLow.Fade(.22f),
            Theme.AmberLow.Fade(.06f));
        for (var i = 1; i < points.Length; i++) painter.Line(points[i - 1], points[i], Theme.Amber, 2);
        foreach (var point in points) painter.Lozenge(point, 10, Theme.Amber);

        float X(int step) => area.Left + (step + .5f) * area.Width / _steps;
    }
}
