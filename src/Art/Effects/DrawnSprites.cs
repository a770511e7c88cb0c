/*
 * Draws sprites with a Skia canvas: shaded polygons, a sheet of lightning bolts and grey versions
 * of icons. All collects them under their names, and each picture passes through Draw, which
 * supplies the canvas and converts the result for use as a texture. Icon sprites are named sign_
 * plus the icon, the form in which EffectMaker asks for them.
 */
using SkiaSharp;
using Talveria.Art.Icons;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>Particle sprites that are made of polygons or taken from icons.</summary>
static class DrawnSprites
{
    const int Size = 120;

    static readonly string[] s_itemIconsInRecipes = ["anchor", "bell", "lantern", "wolf"];

    // Polygons in a square of 100 units, each with its shade of grey.
    static readonly (string Name, (byte Grey, string Path)[] Polygons)[] s_polygons =
    [
        ("spike", [(255, "M52 1 22 66 36 98 50 99Z"), (215, "M52 1 46 70 50 99 66 98Z"),
            (165, "M52 1 80 70 66 98 58 72Z"), (235, "M52 1 46 70 50 99 42 68Z")]),
        ("rock", [(170, "M30 8 72 12 96 48 78 90 32 94 4 56Z"), (255, "M30 8 72 12 60 46 24 52 4 56Z"), (210, "M72 12 96 48 78 90 60 46Z")]),
        ("cloud", [(205, "M34 10 58 4 76 20 92 32 96 58 82 80 60 95 36 90 14 80 3 54 12 28Z"),
            (255, "M34 10 58 4 76 20 80 44 62 64 34 68 10 52 12 28Z"), (232, "M76 20 92 32 96 58 74 72 62 64 80 44Z")]),
        ("arrow", [(220, "M43 18H57V96H43Z"), (255, "M50 0 88 24 50 19 12 24Z"), (255, "M50 72 90 84V99L50 90 10 99V84Z")]),
    ];

    /// <summary>
    /// Skill icons come from their folder, while item icons must be listed above. The folder isn't
    /// part of the sprite's name, so an item and a skill with the same name would collide.
    /// </summary>
    public static IEnumerable<(string Name, SKBitmap Picture)> All() =>
    [
        .. s_polygons.Select(shape => (shape.Name, Draw(Size, canvas => DrawPolygons(canvas, shape.Polygons)))),
        ("zap", Draw(256, Bolts)),
        .. Source.In("Icons/skill").Select(Path.GetFileNameWithoutExtension).Select(name => FromIcon("skill", name!, cutMargin: Size / 10)),
        .. s_itemIconsInRecipes.Select(name => FromIcon("item", name)),
        FromIcon("buff", "sleep"),
    ];

    static (string, SKBitmap) FromIcon(string folder, string name, int cutMargin = 0)
    {
        // A margin of 12 draws the icon 144 wide on a canvas of 120, so a twelfth of it is cut off
        // on each side.
        var place = new SKRect(-cutMargin, -cutMargin, Size + cutMargin, Size + cutMargin);
        return ($"sign_{name}", Draw(Size, canvas => Drawing.Grey(canvas, place, $"{folder}/{name}")));
    }

    static void DrawPolygons(SKCanvas canvas, (byte Grey, string Path)[] polygons)
    {
        canvas.Scale(Size / 100f);
        // Later polygons cover earlier ones. The rock and the cloud begin with their whole
        // outline, which then shows only where no other face lies.
        foreach (var (grey, outline) in polygons)
        {
            using var path = SKPath.ParseSvgPathData(outline);
            using var paint = new SKPaint { Color = new(grey, grey, grey), IsAntialias = true };
            canvas.DrawPath(path, paint);
        }
    }

    // A sprite sheet of four lightning bolts.
    static void Bolts(SKCanvas canvas)
    {
        const int Bends = 9;
        using var paint = new SKPaint { IsAntialias = true, StrokeCap = SKStrokeCap.Round };
        for (var bolt = 0; bolt < 4; bolt++)
        {
            var points = new SKPoint[Bends + 1];
            for (var i = 0; i <= Bends; i++)
            {
                var side = (i + bolt) % 2 * 2 - 1;
                // The ends stay in the middle of the column, the bends swing to alternate sides by
                // 3 to 20 pixels. With half the wide stroke that is 27.5, less than the 32 to the
                // next column.
                var off = i is 0 or Bends ? 0 : side * (3 + 17 * Noise.Hash(bolt, i, 16));
                points[i] = new(bolt * 64 + 32 + off, 8 + 240f * i / Bends);
            }
            // The wide, faint glow comes first so that the bright core lies on top.
            foreach (var (width, alpha) in new[] { (15f, (byte)50), (5.5f, (byte)255) })
            {
                paint.StrokeWidth = width;
                paint.Color = SKColors.White.WithAlpha(alpha);
                canvas.DrawPoints(SKPointMode.Polygon, points, paint);
            }
        }
    }

    /// <summary>
    /// The canvas draws on a temporary bitmap. The result is unpremultiplied, because premultiplied
    /// pixels can't keep a colour at alpha 0. The caller owns it.
    /// </summary>
    static SKBitmap Draw(int size, Action<SKCanvas> draw)
    {
        using var drawn = new SKBitmap(size, size);
        using var canvas = new SKCanvas(drawn);
        canvas.Clear();
        draw(canvas);
        // Transparent pixels are white, or texture filtering would darken the edges.
        return new SKBitmap(size, size, SKColorType.Rgba8888, SKAlphaType.Unpremul)
        {
            Pixels = [.. drawn.Pixels.Select(pixel => pixel.Alpha == 0 ? SKColors.White.WithAlpha(0) : pixel)],
        };
    }
}
