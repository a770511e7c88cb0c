using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

public enum Shadow : byte { Small, Medium, Large }

/// <summary>Draws the theme's shapes. It takes units and rounds edges to whole pixels. Lines are at least one pixel thick.</summary>
public sealed partial class Painter
{
    // Without dithering, wide gradients between similar colours would show bands.
    readonly SKPaint _fill = new() { IsAntialias = true, IsDither = true };
    readonly SKPaint _stroke = new() { IsAntialias = true, Style = SKPaintStyle.Stroke };
    readonly SKPaint _image = new() { IsAntialias = true };

    /// <summary>The colour of the shadow under a box, and of the shade in a well.</summary>
    static readonly Color s_shade = Theme.Hex(0x090F13);

    public SKCanvas Canvas { get; private set; } = null!;

    /// <summary>Pixels per unit.</summary>
    public float Scale { get; private set; } = 1;

    /// <summary>Starts drawing on a canvas with this many pixels per unit.</summary>
    public void Begin(SKCanvas canvas, float scale)
    {
        Canvas = canvas;
        Scale = scale;
        _pixels = null;
    }

    internal bool IsOutsideClip(SKRect box) =>
        Canvas.QuickReject(new SKRect(box.Left * Scale - 1, box.Top * Scale - 1, box.Right * Scale + 1, box.Bottom * Scale + 1));

    // Measures

    /// <summary>The nearest whole pixel. Halves are always rounded up, so that equal elements look alike.</summary>
    public float Round(float units) => MathF.Floor(units * Scale + 0.5f);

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

    /// <summary>Fills a box with a gradient from top to bottom, or from left to right.</summary>
    public void Fill(SKRect box, Color first, Color last, float corner = 0, bool across = false)
    {
        if (first == last)
        {
            Fill(box, first, corner);
            return;
        }
        FillGradient(Pixels(box), first, last, across, corner * Scale);
    }

    const int MaxGradients = 500;

    // One cache per thread, because some images are painted on other threads.
    [ThreadStatic] static Dictionary<(Color, Color, bool), SKShader>? t_gradients;

    /// <summary>
    /// Fills a box with a gradient. Gradients are cached for a box of size 1, so that a box that moves or grows needs no new one.
    /// </summary>
    void FillGradient(SKRect pixels, Color first, Color last, bool across, float radius = 0)
    {
        if (pixels.Width <= 0 || pixels.Height <= 0) return;
        var gradients = t_gradients ??= [];
        if (!gradients.TryGetValue((first, last, across), out var shader))
        {
            if (gradients.Count >= MaxGradients)
            {
                foreach (var old in gradients.Values) old.Dispose();
                gradients.Clear();
            }
            shader = gradients[(first, last, across)] =
                SKShader.CreateLinearGradient(default, across ? new(1, 0) : new(0, 1), [first, last], SKShaderTileMode.Clamp);
        }
        var saved = Canvas.Save();
        Canvas.Translate(pixels.Left, pixels.Top);
        Canvas.Scale(pixels.Width, pixels.Height);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Canvas.DrawRoundRect(new SKRect(0, 0, 1, 1), radius / pixels.Width, radius / pixels.Height, _fill);
        _fill.Shader = null;
        Canvas.RestoreToCount(saved);
    }

    /// <summary>Draws a border inside the box.</summary>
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

    [ThreadStatic] static Dictionary<float, SKMaskFilter>? t_blurs;

    /// <summary>A blur of this strength. All are cached, because each scale has only a few strengths.</summary>
    internal static SKMaskFilter Blur(float pixels)
    {
        var blurs = t_blurs ??= [];
        if (blurs.TryGetValue(pixels, out var blur)) return blur;
        return blurs[pixels] = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, pixels);
    }

    static (float Down, float Blur, float Alpha) ShapeOf(Shadow shadow) => shadow switch
    {
        Shadow.Large => (12, 18, .60f),
        Shadow.Medium => (6, 9, .50f),
        _ => (3, 3, .45f),
    };

    /// <summary>How far a shadow reaches beyond its box. A blur is hardly visible beyond twice its strength.</summary>
    public static float OverflowOf(Shadow shadow)
    {
        var (down, blur, _) = ShapeOf(shadow);
        return down + 2 * blur;
    }

    /// <summary>The shadow and the dark ring around a raised box.</summary>
    /// <param name="isSolid">Whether the box is opaque. Then nothing is drawn beneath it.</param>
    public void DrawShadow(SKRect box, Shadow shadow, float corner, float ringAlpha = .70f, bool isSolid = false)
    {
        var saved = Canvas.Save();
        if (isSolid) Canvas.ClipRect(Pixels(Grow(box, -corner)), SKClipOperation.Difference);
        if (!Canvas.IsClipEmpty) DrawShadowAndRing(box, shadow, corner, ringAlpha);
        Canvas.RestoreToCount(saved);
    }

    void DrawShadowAndRing(SKRect box, Shadow shadow, float corner, float ringAlpha)
    {
        var (down, blur, alpha) = ShapeOf(shadow);
        var pixels = Pixels(box);
        pixels.Offset(0, Round(down));
        _fill.MaskFilter = Blur(blur * Scale);
        _fill.Color = s_shade.Fade(alpha);
        Canvas.DrawRoundRect(pixels, corner * Scale, corner * Scale, _fill);
        _fill.MaskFilter = null;
        var line = Thickness(1);
        pixels = Pixels(box);
        pixels.Inflate(line, line);
        _fill.Color = Theme.Void.Fade(ringAlpha);
        Rounded(pixels, corner * Scale + line, _fill);
    }

    /// <summary>A sunken field: a fill, a shadow along the inner top edge, and a border.</summary>
    public void Well(SKRect box, Color fill, Color border, float corner = Theme.Corner)
    {
        Fill(box, fill, corner);
        var shade = new SKRect(box.Left + 1, box.Top + 1, box.Right - 1, box.Top + 4);
        Fill(shade, s_shade.Fade(.55f), s_shade.Transparent());
        Border(box, border, corner);
    }

    /// <summary>The border of a focused element, and a paler ring around it.</summary>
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
        FillGradient(pixels, first, last, across: true);
    }

    public void LineDown(float x, float top, float bottom, Color color, float width = 1)
    {
        var left = Round(x);
        _fill.Color = color;
        Canvas.DrawRect(new(left, Round(top), left + Thickness(width), Round(bottom)), _fill);
    }

    /// <summary>A square on its tip. The size is its width and height.</summary>
    public void Lozenge(Vector2 centre, float size, Color color) => Lozenge(centre, size, color, color);

    public void Lozenge(Vector2 centre, float size, Color top, Color bottom, Color edge = default, float edgeWidth = 1)
    {
        var pixels = size * Scale;
        var saved = Canvas.Save();
        Canvas.Translate(centre.X * Scale - pixels / 2, centre.Y * Scale - pixels / 2);
        Canvas.Scale(pixels);
        FillShape(s_lozenge, top, bottom);
        Canvas.RestoreToCount(saved);
        if (edge.A == 0) return;
        var half = size / 2;
        Span<Vector2> tips = [centre - new Vector2(0, half), centre + new Vector2(half, 0), centre + new Vector2(0, half), centre - new Vector2(half, 0)];
        for (var i = 0; i < 4; i++) Line(tips[i], tips[(i + 1) % 4], edge, edgeWidth);
    }

    static readonly SKPath s_lozenge = MakeLozenge();

    static SKPath MakeLozenge()
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly([new(0.5f, 0), new(1, 0.5f), new(0.5f, 1), new(0, 0.5f)], true);
        return builder.Detach();
    }

    /// <summary>Fills a path, given in pixels, with a gradient from top to bottom.</summary>
    public void FillShape(SKPath path, Color top, Color bottom)
    {
        _fill.Color = top;
        using var shader = top == bottom
            ? null
            : SKShader.CreateLinearGradient(new(0, path.Bounds.Top), new(0, path.Bounds.Bottom), [top, bottom], SKShaderTileMode.Clamp);
        if (shader is not null)
        {
            _fill.Shader = shader;
            _fill.Color = SKColors.White;
        }
        Canvas.DrawPath(path, _fill);
        _fill.Shader = null;
    }

    public void StrokeShape(SKPath path, Color color, float width)
    {
        _stroke.Color = color;
        _stroke.StrokeWidth = Math.Max(1, width * Scale);
        Canvas.DrawPath(path, _stroke);
    }

    public void Line(Vector2 from, Vector2 to, Color color, float width)
    {
        _stroke.Color = color;
        _stroke.StrokeWidth = Math.Max(1, width * Scale);
        Canvas.DrawLine(from.X * Scale, from.Y * Scale, to.X * Scale, to.Y * Scale, _stroke);
    }

    /// <summary>A radial glow that fades out towards the box's sides.</summary>
    public void Glow(SKRect box, Color color)
    {
        var pixels = Pixels(box);
        using var shader = SKShader.CreateRadialGradient(new(pixels.MidX, pixels.MidY), pixels.Width / 2,
            [color, color.Fade(.5f), color.Transparent()], [0, .5f, 1], SKShaderTileMode.Clamp);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Canvas.DrawRect(pixels, _fill);
        _fill.Shader = null;
    }

    /// <summary>The theme's divider: two lines that fade outwards, and a lozenge between them.</summary>
    public void DrawDivider(float left, float right, float y, Color lozenge)
    {
        var middle = (left + right) / 2;
        var line = Thickness(1);
        var top = MathF.Floor(y * Scale - line / 2) / Scale;
        LineAcross(left, middle - 12.5f, top, Theme.LineHigh.Transparent(), Theme.LineHigh);
        LineAcross(middle + 12.5f, right, top, Theme.LineHigh, Theme.LineHigh.Transparent());
        Lozenge(new((Round(middle) + 0.5f) / Scale, top + line / 2 / Scale), 10, lozenge);
    }

    // Icons and images

    /// <summary>Draws an icon in the middle of a box, as large as fits.</summary>
    public void DrawIcon(Icon icon, SKRect box, Color color)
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

    static readonly SKSamplingOptions s_smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear), s_hard = new(SKFilterMode.Nearest);

    static readonly SKColorFilter s_grey =
        SKColorFilter.CreateColorMatrix([.21f, .72f, .07f, 0, 0, .21f, .72f, .07f, 0, 0, .21f, .72f, .07f, 0, 0, 0, 0, 0, 1, 0]);

    /// <summary>Draws a sprite into a box, multiplied by a colour. Grey sprites take only its opacity.</summary>
    public void Sprite(Sprite sprite, SKRect box, Color color, bool keepsShape = true, bool flipX = false, bool isPixelArt = false, bool isGrey = false)
    {
        if (color.A == 0 || box.Width <= 0 || box.Height <= 0) return;
        var place = Pixels(box);
        if (keepsShape)
        {
            var fit = Math.Min(place.Width / sprite.Width, place.Height / sprite.Height);
            var width = sprite.Width * fit;
            var height = sprite.Height * fit;
            place = SKRect.Create(MathF.Round(place.MidX - width / 2), MathF.Round(place.MidY - height / 2), MathF.Round(width), MathF.Round(height));
        }
        var saved = Canvas.Save();
        if (flipX) Canvas.Scale(-1, 1, place.MidX, place.MidY);
        var isTinted = color.R != 255 || color.G != 255 || color.B != 255;
        using var tint = isTinted ? SKColorFilter.CreateBlendMode(color with { A = 255 }, SKBlendMode.Modulate) : null;
        _image.Color = SKColors.White.WithAlpha(color.A);
        _image.ColorFilter = isGrey ? s_grey : tint;
        Canvas.DrawImage(sprite.Image, sprite.Part, place, isPixelArt ? s_hard : s_smooth, _image);
        _image.ColorFilter = null;
        Canvas.RestoreToCount(saved);
    }

    // Clipping

    readonly SKRoundRect _rounded = new();

    public void ClipTo(SKRect box, float corner)
    {
        _rounded.SetRect(Pixels(box), corner * Scale, corner * Scale);
        Canvas.ClipRoundRect(_rounded, antialias: true);
    }

    /// <summary>Clips to the left part of a box: to an amount of its width, from 0 to 1.</summary>
    public void ClipToPart(SKRect box, float amount)
    {
        if (amount < 1) Canvas.ClipRect(Pixels(box with { Right = box.Left + box.Width * amount }));
    }

    /// <summary>Shades the part of a box that a clock's hand has yet to pass, as for a cooldown. The caller clips to the box.</summary>
    /// <param name="passed">The hand's progress, from 0 to 1.</param>
    public void ClockShade(SKRect box, float passed, Color color)
    {
        var pixels = Pixels(box);
        var radius = pixels.Width + pixels.Height;
        _fill.Color = color;
        Canvas.DrawArc(new SKRect(pixels.MidX - radius, pixels.MidY - radius, pixels.MidX + radius, pixels.MidY + radius),
            passed * 360 - 90, (1 - passed) * 360, true, _fill);
    }

    // Text

    public void Text(TextBlock text, float x, float y, Color color, Color bottom = default) => text.Draw(this, x, y, color, bottom);

    /// <summary>One line of text in the middle of a box, or at its left or right side.</summary>
    public void Text(string text, Look look, SKRect box, Align align = Align.Centre)
    {
        var block = TextBlock.Of(text, look, box.Width, 1, align, plain: true);
        block.Draw(this, box.Left + align.LeadingSpace(box.Width - block.Width), box.MidY - block.Height / 2, look.Color);
    }
}
