/*
 * Draws a radar chart from an array of values, one axis for each. Draw lays down the grid of rings
 * and spokes first, then the filled shape, its outline and a lozenge at each corner. PointAt
 * places all of these, so grid and values stay aligned for any number of axes.
 */
using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A radar chart, whose first axis points up.</summary>
public class Radar : Element
{
    /// <summary>Until values are set, the chart is an empty pentagon.</summary>
    float[] _values = new float[5];

    public Radar(float size = 240) => Size = (size, size);

    /// <summary>The values in clockwise order, each from 0 to 1.</summary>
    public IReadOnlyList<float> Values
    {
        get => _values;
        set
        {
            // Copies the values, so later changes to the caller's list do not show until it is set
            // again.
            _values = [.. value];
            Redraw();
        }
    }

    protected override float DrawOverflow => 9;

    protected override void Draw(Painter painter)
    {
        // Fewer than three axes enclose no area.
        if (_values.Length < 3) return;
        for (var ring = 1; ring <= 4; ring++) Outline(painter, ring / 4f, ring == 4 ? Theme.LineHigh : Theme.SlotLine);
        for (var i = 0; i < _values.Length; i++) painter.Line(PointAt(i, 0), PointAt(i, 1), Theme.SlotLine, 1);

        using var builder = new SKPathBuilder();
        for (var i = 0; i < _values.Length; i++)
        {
            // The path is built in scaled coordinates, unlike the points handed to Line and
            // Lozenge.
            var point = PointAt(i, Math.Clamp(_values[i], 0, 1)) * painter.Scale;
            if (i == 0) builder.MoveTo(point.X, point.Y);
            else builder.LineTo(point.X, point.Y);
        }
        builder.Close();
        using var shape = builder.Detach();
        painter.FillShape(shape, Theme.AmberLow.Fade(.30f), Theme.AmberLow.Fade(.30f));
        painter.StrokeShape(shape, Theme.Amber, 2);
        for (var i = 0; i < _values.Length; i++) painter.Lozenge(PointAt(i, Math.Clamp(_values[i], 0, 1)), 12, Theme.Amber);
    }

    void Outline(Painter painter, float part, Color color)
    {
        // The remainder joins the last axis to the first and closes the ring.
        for (var i = 0; i < _values.Length; i++) painter.Line(PointAt(i, part), PointAt((i + 1) % _values.Length, part), color, 1);
    }

    Vector2 PointAt(int axis, float part)
    {
        // Of five axes, axis 1 is at 72 degrees: sin .95, cos .31, so right of the centre and
        // slightly above it, as y grows downwards.
        var (sin, cos) = MathF.SinCos(MathF.Tau * axis / _values.Length);
        return new(Box.MidX + sin * part * Box.Width / 2, Box.MidY - cos * part * Box.Height / 2);
    }
}
