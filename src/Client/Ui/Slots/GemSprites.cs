/*
 * Sets Sprite.ForText at start, so that a number in a text yields a gem. A gem is drawn with Skia
 * when first requested, then kept in s_drawn. DrawGem fills the whole outline first and darker
 * facets over its rim, which leaves the middle as the top.
 */
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>Draws the gem icons that texts refer to by number. Blue, green and red ones have 4 to 7 corners.</summary>
static class GemSprites
{
    const int SIZE = 48;

    static readonly Dictionary<(int, Color), Sprite> s_drawn = [];

    /// <summary>
    /// The subtractions bring each range back to 4 to 7 corners: 10 is green with 6, 14 is red with
    /// 5.
    /// </summary>
    [RunAtStart]
    static void Init() => Sprite.ForText = static number => number switch
    {
        >= 4 and <= 7 => DrawGem(corners: number, new(96, 160, 245)),
        >= 8 and <= 11 => DrawGem(corners: number - 4, new(110, 205, 110)),
        12 => DrawGem(corners: 4, Theme.Amber),
        >= 13 and <= 16 => DrawGem(corners: number - 9, new(235, 85, 80)),
        _ => null,
    };

    /// <summary>A flat top with a facet at each side, lit from the upper left.</summary>
    static Sprite DrawGem(int corners, Color color)
    {
        if (s_drawn.TryGetValue((corners, color), out var drawn)) return drawn;
        using var surface = SKSurface.Create(new SKImageInfo(SIZE, SIZE));
        using var paint = new SKPaint { IsAntialias = true };
        Fill(1.15f, [.. Enumerable.Range(0, corners).Select(corner => Corner(corner, 1))]);
        // For 4 corners the light is .8, .55, .8 and 1.05, clockwise from the upper right.
        for (var corner = 0; corner < corners; corner++)
            Fill(.8f + .25f * MathF.Cos(MathF.Tau * (corner + 1) / corners),
                Corner(corner, 1), Corner(corner + 1, 1), Corner(corner + 1, .5f), Corner(corner, .5f));
        return s_drawn[(corners, color)] = new(surface.Snapshot());

        // Corners run clockwise from the top: corner 1 of 4 at reach .5 is (36, 24).
        SKPoint Corner(int corner, float reach)
        {
            var (sin, cos) = MathF.SinCos(MathF.Tau * corner / corners);
            return new(SIZE / 2 * (1 + reach * sin), SIZE / 2 * (1 - reach * cos));
        }

        void Fill(float light, params SKPoint[] points)
        {
            using var outline = new SKPathBuilder();
            outline.AddPoly(points);
            using var path = outline.Detach();
            // Saturating stops bright channels from wrapping: 245 * 1.15 becomes 255.
            paint.Color = new(byte.CreateSaturating(color.R * light), byte.CreateSaturating(color.G * light), byte.CreateSaturating(color.B * light));
            surface.Canvas.DrawPath(path, paint);
        }
    }
}
