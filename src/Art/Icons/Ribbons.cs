using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Icons;

/// <summary>The shop's ribbons from Ribbons.txt. Ribbon and text are separate sprites, numbered by row.</summary>
public static class Ribbons
{
    // Size of a sprite, and the space between two.
    const int Width = 180, Height = 48, Gap = 4;

    // Depth of the notch at the end of a ribbon.
    const int Tail = 18;

    public static void AddTo(ArtBook book) => book.Add("shop_ribbon", bundle =>
    {
        var rows = Source.Rows("Icons/Ribbons.txt").ToList();
        using var sheet = new SKBitmap(2 * (Width + Gap), rows.Count * (Height + Gap));
        using var canvas = new SKCanvas(sheet);
        using var font = new SKFont(Fonts.Load(Face.Bold), 30) { Subpixel = true };
        using var paint = new SKPaint { IsAntialias = true };
        var table = "";
        foreach (var (i, row) in rows.Index())
        {
            var top = i * (Height + Gap);
            var end = font.MeasureText(row[0]) + 3 * Tail;
            using var band = new SKPathBuilder();
            band.AddPoly([new(0, top), new(end, top), new(end - Tail, top + Height / 2), new(end, top + Height), new(0, top + Height)], true);
            using var path = band.Detach();
            paint.Color = SKColor.Parse(row[1]);
            canvas.DrawPath(path, paint);
            paint.Color = SKColors.White;
            canvas.DrawText(row[0], Width + Gap + Tail, top + 35, SKTextAlign.Left, font, paint);
            table += $"r_bg_{i}\t0\t{top}\t{Width}\t{Height}\nribbon_{i}\t{Width + Gap}\t{top}\t{Width}\t{Height}\n";
        }
        bundle.Add("Ribbons.png", sheet);
        bundle.Add("Ribbons.atlas.tsv", table);
    });
}
