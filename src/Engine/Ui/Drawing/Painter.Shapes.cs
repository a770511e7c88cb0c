using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

// Radial gradients, round shapes, and backgrounds that several controls share.
partial class Painter
{
    /// <summary>Units between a count and what precedes it.</summary>
    public const float CountGap = 9;

    static readonly SKSamplingOptions s_enlarged = new(SKCubicResampler.CatmullRom);

    SKPoint PointOf(Vector2 units) => new(units.X * Scale, units.Y * Scale);

    /// <summary>A box with a radial gradient that reaches the rim's colour just before the corners.</summary>
    /// <param name="spread">The gradient's radii instead, as fractions of the width and the height.</param>
    public void RadialFill(SKRect box, Color middle, Color rim, Vector2? spread = null)
    {
        var pixels = Pixels(box);
        var reach = spread ?? new(.62f, .72f);
        var shape = SKMatrix.CreateScaleTranslation(pixels.Width * reach.X, pixels.Height * reach.Y, pixels.MidX, pixels.MidY);
        using var shader = SKShader.CreateRadialGradient(default, 1, [middle, rim], null, SKShaderTileMode.Clamp, shape);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Rounded(pixels, Theme.Corner * Scale, _fill);
        _fill.Shader = null;
    }

    /// <summary>A glow and twelve wedges that fade outwards.</summary>
    public void Rays(Vector2 centre, float radius, Color color)
    {
        var middle = PointOf(centre);
        var reach = radius * Scale;
        using var shader = SKShader.CreateRadialGradient(middle, reach, [color.Fade(.30f), color.Transparent()], SKShaderTileMode.Clamp);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Canvas.DrawCircle(middle, reach, _fill);
        var around = new SKRect(middle.X - reach, middle.Y - reach, middle.X + reach, middle.Y + reach);
        for (var wedge = 0; wedge < 12; wedge++) Canvas.DrawArc(around, wedge * 30 - 6, 12, true, _fill);
        _fill.Shader = null;
    }

    public void Disc(Vector2 centre, float radius, Color color)
    {
        _fill.Color = color;
        Canvas.DrawCircle(PointOf(centre), radius * Scale, _fill);
    }

    public void Ring(Vector2 centre, float radius, Color color, float width = 1)
    {
        _stroke.Color = color;
        _stroke.StrokeWidth = Math.Max(1, width * Scale);
        Canvas.DrawCircle(PointOf(centre), radius * Scale, _stroke);
    }

    /// <summary>A slice of a disc with a radial gradient. Degrees are clockwise from 12 o'clock.</summary>
    public void Slice(Vector2 centre, float radius, float from, float degrees, Color inner, Color outer)
    {
        var middle = PointOf(centre);
        var reach = radius * Scale;
        using var shader = SKShader.CreateRadialGradient(middle, reach, [inner, outer], [.2f, .9f], SKShaderTileMode.Clamp);
        _fill.Shader = shader;
        _fill.Color = SKColors.White;
        Canvas.DrawArc(new(middle.X - reach, middle.Y - reach, middle.X + reach, middle.Y + reach), from - 90, degrees, true, _fill);
        _fill.Shader = null;
    }

    /// <summary>A polygon with a gradient from top to bottom.</summary>
    public void Polygon(ReadOnlySpan<Vector2> corners, Color top, Color? bottom = null)
    {
        if (corners.Length < 3) return;
        using var builder = new SKPathBuilder();
        builder.MoveTo(PointOf(corners[0]));
        foreach (var corner in corners[1..]) builder.LineTo(PointOf(corner));
        builder.Close();
        using var shape = builder.Detach();
        FillShape(shape, top, bottom ?? top);
    }

    /// <summary>A dashed border, or a single dashed line if the box has no height.</summary>
    public void Dashes(SKRect box, Color color, float corner = 0)
    {
        using var dashes = SKPathEffect.CreateDash([4 * Scale, 4 * Scale], 0);
        _stroke.PathEffect = dashes;
        if (box.Height > 0) Border(box, color, corner);
        else Line(new(box.Left, (Round(box.Top) + .5f) / Scale), new(box.Right, (Round(box.Top) + .5f) / Scale), color, 1);
        _stroke.PathEffect = null;
    }

    /// <summary>Up to three sprites with soft shadows. The second and the third are smaller and behind the first.</summary>
    public void Showpiece(ReadOnlySpan<Sprite?> sprites, Vector2 centre, float size)
    {
        for (var i = Math.Min(3, sprites.Length) - 1; i >= 0; i--)
        {
            if (sprites[i] is not { } sprite) continue;
            // Each sprite needs its own shadow filter. With a shared one, a sprite that occurs twice would be drawn only once.
            using var shadow = SKImageFilter.CreateDropShadow(0, size * Scale / 30, size * Scale / 30, size * Scale / 30, Theme.Void.Fade(.45f));
            using var paint = new SKPaint { IsAntialias = true, ImageFilter = shadow };
            var (middle, side) = i switch
            {
                0 => (centre, size),
                1 => (centre + new Vector2(-.56f, .18f) * size, size * .6f),
                _ => (centre + new Vector2(.56f, .18f) * size, size * .6f),
            };
            var place = Pixels(SKRect.Create(middle.X - side / 2, middle.Y - side / 2, side, side));
            Canvas.DrawImage(sprite.Image, sprite.Part, place, place.Width > sprite.Width ? s_enlarged : s_smooth, paint);
        }
    }

    /// <summary>The background of a selected or hovered list row.</summary>
    public void RowBackground(SKRect box, bool isChosen, float hover)
    {
        if (isChosen) Fill(box, Theme.AmberLow.Fade(.24f), Theme.AmberLow.Fade(.04f), Theme.Corner, across: true);
        else Fill(box, Theme.Bone.Fade(.07f * hover), Theme.Corner);
    }

    /// <summary>The width that a count adds to its control.</summary>
    public static float WidthOfCount(int count) => count switch
    {
        <= 0 => 0,
        < 10 => CountGap + 21,
        < 100 => CountGap + 30,
        _ => CountGap + 39,
    };

    /// <summary>A number on an amber background, or on slate if it isn't urgent. Draws nothing for 0.</summary>
    public void Count(int count, float left, float middle, bool isUrgent = true)
    {
        if (count <= 0) return;
        var box = SKRect.Create(left, middle - 9, WidthOfCount(count) - CountGap, 18);
        Fill(box, isUrgent ? Theme.Amber : Theme.Line, Theme.Corner);
        Text(count < 100 ? count.ToString(CultureInfo.InvariantCulture) : "99+", Look.Value.In(isUrgent ? Theme.OnAmber : Theme.Bone), box);
    }
}
