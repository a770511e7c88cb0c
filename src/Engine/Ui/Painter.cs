using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

public enum Shadow : byte { Small, Medium, Large }

/// <summary>Draws the shapes of the theme. It takes units and puts edges on whole pixels; a line is never thinner than one.</summary>
public sealed class Painter
{
    readonly SKPaint _fill = new() { IsAntialias = true };
    readonly SKPaint _stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke };
    readonly SKPaint _fade = new();

    public SKCanvas Canvas { get; private set; } = null!;

    /// <summary>Pixels to a unit.</summary>
    public float Scale { get; private set; } = 1;

    internal void Begin(SKCanvas canvas, float scale) => (Canvas, Scale) = (canvas, scale);

    internal bool Misses(SKRect box) => Canvas.QuickReject(new SKRect(box.Left * Scale - 1, box.Top * Scale - 1, box.Right * Scale + 1, box.Bottom * Scale + 1));

    internal void BeginFade(float alpha)
    {
        _fade.Color = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255));
        Canvas.SaveLayer(_fade);
    }

    // Measures

    public float Round(float units) => MathF.Round(units * Scale);

    /// <summary>The thickness of a line in pixels.</summary>
    public float Thickness(float units) => Math.Max(1, MathF.Round(units * Scale));

    public SKRect Pixels(SKRect box) => new(Round(box.Left), Round(box.Top), Round(box.Right), Round(box.Bottom));

    public static SKRect Grow(SKRect box, float by) => SKRect.Inflate(box, by, by);

    // Boxes

    public void Fill(SKRect box, Color color, float corner = 0)
    {
        if (color.A == 0) return;
        _fill.Color = color;
        Rounded(Pixels(box), corner * Scale, _fill);
    }

    /// <summary>Filled from top to bottom, or from left to right.</summary>
    public void Fill(SKRect box, Color first, Color last, float corner = 0, bool across = false)
    {
        if (first == last)
        {
            Fill(box, first, corner);
            return;
        }
        var pixels = Pixels(box);
        var end = across ? new SKPoint(pixels.Right, pixels.Top) : new SKPoint(pixels.Left, pixels.Bottom);
        using var shader = SKShader.CreateLinearGradient(new(pixels.Left, pixels.Top), end, [first, last], SKShaderTileMode.Clamp);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Rounded(pixels, corner * Scale, _fill);
        _fill.Shader = null;
    }

    /// <summary>A border inside the box.</summary>
    public void Border(SKRect box, Color color, float corner = 0, float width = 1)
    {
        if (color.A == 0) return;
        var line = Thickness(width);
        var pixels = Pixels(box);
        pixels.Inflate(-line / 2, -line / 2);
        _stroke.Color = color;
        _stroke.StrokeWidth = line;
        Rounded(pixels, Math.Max(0, corner * Scale - line / 2), _stroke);
    }

    void Rounded(SKRect pixels, float radius, SKPaint paint)
    {
        if (pixels.Width <= 0 || pixels.Height <= 0) return;
        if (radius <= 0) Canvas.DrawRect(pixels, paint);
        else Canvas.DrawRoundRect(pixels, radius, radius, paint);
    }

    /// <summary>How far a shadow reaches beyond its box.</summary>
    public static float ReachOf(Shadow shadow) => shadow switch { Shadow.Large => 48, Shadow.Medium => 24, _ => 9 };

    /// <summary>The shadow and the dark ring under a box that stands over something else.</summary>
    public void Raise(SKRect box, Shadow shadow, float corner, float ring = .70f)
    {
        var (down, blur, alpha) = shadow switch { Shadow.Large => (12, 18f, .60f), Shadow.Medium => (6, 9f, .50f), _ => (3, 3f, .45f) };
        var pixels = Pixels(box);
        pixels.Offset(0, Round(down));
        using (var filter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur * Scale))
        {
            _fill.MaskFilter = filter;
            _fill.Color = Theme.Hex(0x090F13, alpha);
            Canvas.DrawRoundRect(pixels, corner * Scale, corner * Scale, _fill);
            _fill.MaskFilter = null;
        }
        var line = Thickness(1);
        pixels = Pixels(box);
        pixels.Inflate(line, line);
        _fill.Color = Theme.Void.Fade(ring);
        Rounded(pixels, corner * Scale + line, _fill);
    }

    /// <summary>A sunken field: well, shade under its upper edge, border.</summary>
    public void Well(SKRect box, Color fill, Color border, float corner = Theme.Corner)
    {
        Fill(box, fill, corner);
        var shade = new SKRect(box.Left + 1, box.Top + 1, box.Right - 1, box.Top + 4);
        Fill(shade, Theme.Hex(0x090F13, .55f), Theme.Hex(0x090F13, 0));
        Border(box, border, corner);
    }

    /// <summary>The ring around what has the focus, outside the box.</summary>
    public void FocusRing(SKRect box, float alpha = 1)
    {
        Border(Grow(box, 2), Theme.AmberLow.Fade(.22f * alpha), 5, 2);
        Border(box, Theme.Amber.Fade(alpha), Theme.Corner);
    }

    // Lines and small shapes

    public void LineAcross(float left, float right, float y, Color color, float width = 1) =>
        LineAcross(left, right, y, color, color, width);

    public void LineAcross(float left, float right, float y, Color first, Color last, float width = 1)
    {
        var top = Round(y);
        var pixels = new SKRect(Round(left), top, Round(right), top + Thickness(width));
        if (first == last)
        {
            _fill.Color = first;
            Canvas.DrawRect(pixels, _fill);
            return;
        }
        using var shader = SKShader.CreateLinearGradient(new(pixels.Left, 0), new(pixels.Right, 0), [first, last], SKShaderTileMode.Clamp);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Canvas.DrawRect(pixels, _fill);
        _fill.Shader = null;
    }

    public void LineDown(float x, float top, float bottom, Color color, float width = 1)
    {
        var left = Round(x);
        _fill.Color = color;
        Canvas.DrawRect(new(left, Round(top), left + Thickness(width), Round(bottom)), _fill);
    }

    /// <summary>A square on its tip; the size is its width and height.</summary>
    public void Lozenge(Vector2 centre, float size, Color color) => Lozenge(centre, size, color, color);

    public void Lozenge(Vector2 centre, float size, Color top, Color bottom, Color edge = default, float edgeWidth = 1)
    {
        var half = size * Scale / 2;
        // On the middle of a line one pixel wide, so that both halves are alike.
        var (x, y) = (centre.X * Scale, centre.Y * Scale);
        using var builder = new SKPathBuilder();
        builder.AddPoly([new(x, y - half), new(x + half, y), new(x, y + half), new(x - half, y)], true);
        using var path = builder.Detach();
        Fill(path, top, bottom);
        if (edge.A > 0) Stroke(path, edge, edgeWidth);
    }

    /// <summary>A shape in pixels, filled from top to bottom.</summary>
    public void Fill(SKPath path, Color top, Color bottom)
    {
        _fill.Color = top;
        using var shader = top == bottom ? null : SKShader.CreateLinearGradient(new(0, path.Bounds.Top), new(0, path.Bounds.Bottom), [top, bottom], SKShaderTileMode.Clamp);
        if (shader is not null) (_fill.Shader, _fill.Color) = (shader, SKColors.White);
        Canvas.DrawPath(path, _fill);
        _fill.Shader = null;
    }

    public void Stroke(SKPath path, Color color, float width)
    {
        _stroke.Color = color;
        _stroke.StrokeWidth = Math.Max(1, width * Scale);
        Canvas.DrawPath(path, _stroke);
    }

    /// <summary>The one ornament: two lines that fade outwards, and a lozenge between them.</summary>
    public void Rule(float left, float right, float y, Color lozenge)
    {
        var middle = (left + right) / 2;
        LineAcross(left, middle - 9, y, Theme.LineHigh.Clear(), Theme.LineHigh);
        LineAcross(middle + 9, right, y, Theme.LineHigh, Theme.LineHigh.Clear());
        var line = Thickness(1);
        Lozenge(new(middle, (Round(y) + line / 2) / Scale), 10, lozenge);
    }

    // Signs and pictures

    /// <summary>Draws a sign in the middle of a box, as large as fits.</summary>
    public void Sign(Icon icon, SKRect box, Color color)
    {
        if (icon == Icon.None || color.A == 0) return;
        var size = Round(Math.Min(box.Width, box.Height));
        var saved = Canvas.Save();
        Canvas.Translate(MathF.Round(box.MidX * Scale - size / 2), MathF.Round(box.MidY * Scale - size / 2));
        Canvas.Scale(size / 24);
        _fill.Color = color;
        Canvas.DrawPath(Icons.PathOf(icon), _fill);
        Canvas.RestoreToCount(saved);
    }

    public void Text(TextBlock text, float x, float y, Color color, Color bottom = default) => text.Draw(this, x, y, color, bottom);

    /// <summary>One line of text in the middle of a box, or at its left or right side.</summary>
    public void Text(string text, Look look, SKRect box, Align align = Align.Centre)
    {
        var block = TextBlock.Of(text, look, box.Width, 1, align, plain: true);
        block.Draw(this, box.Left, box.MidY - block.Height / 2, look.Color);
    }
}
