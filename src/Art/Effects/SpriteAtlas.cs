using System.Text;
using SkiaSharp;

namespace Talveria.Art.Effects;

/// <summary>Packs sprites into a texture atlas without premultiplied alpha.</summary>
static class SpriteAtlas
{
    const int MaxWidth = 1024;

    /// <summary>Width and height are multiples of this, so that the image can be halved six times without a remainder.</summary>
    const int Step = 64;

    public static void Add(Bundle bundle, string name, int gap, IReadOnlyList<(string Name, SKBitmap Picture)> sprites)
    {
        var places = new (int X, int Y)[sprites.Count];
        var x = gap;
        var y = gap;
        var row = 0;
        var width = 0;
        foreach (var i in Enumerable.Range(0, sprites.Count).OrderByDescending(i => sprites[i].Picture.Height))
        {
            var picture = sprites[i].Picture;
            if (x + picture.Width + gap > MaxWidth)
            {
                x = gap;
                y = y + row + gap;
                row = 0;
            }
            places[i] = (x, y);
            x += picture.Width + gap;
            row = Math.Max(row, picture.Height);
            width = Math.Max(width, x);
        }
        var size = (Width: RoundUp(width), Height: RoundUp(y + row + gap));

        // Transparent pixels are white, or texture filtering would darken the edges of sprites.
        var pixels = new SKColor[size.Width * size.Height];
        Array.Fill(pixels, new SKColor(255, 255, 255, 0));
        var table = new StringBuilder();
        for (var i = 0; i < sprites.Count; i++)
        {
            var (sprite, picture) = sprites[i];
            var at = places[i];
            var source = picture.Pixels;
            for (var line = 0; line < picture.Height; line++)
                Array.Copy(source, line * picture.Width, pixels, (at.Y + line) * size.Width + at.X, picture.Width);
            table.Append($"{sprite}\t{at.X}\t{at.Y}\t{picture.Width}\t{picture.Height}\n");
            picture.Dispose();
        }

        using var atlas = new SKBitmap(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul) { Pixels = pixels };
        bundle.Add(name + ".png", atlas);
        bundle.Add(name + ".atlas.tsv", table.ToString());
    }

    /// <summary>Draws a square image from a function of u (to the right) and v (up), both -1 to 1.</summary>
    public static SKBitmap Paint(int size, Func<float, float, SKColor> color)
    {
        var pixels = new SKColor[size * size];
        Parallel.For(0, size, y =>
        {
            for (var x = 0; x < size; x++)
                pixels[y * size + x] = color((x + .5f) / size * 2 - 1, 1 - (y + .5f) / size * 2);
        });
        return new SKBitmap(size, size, SKColorType.Rgba8888, SKAlphaType.Unpremul) { Pixels = pixels };
    }

    static int RoundUp(int size) => (size + Step - 1) / Step * Step;
}
