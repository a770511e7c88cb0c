/*
 * Paints two announcements in code and adds them as PNG files to the "pictures" bundle. Draw works
 * from back to front, with sky, sun, three ridges, item and words, each covering what lies
 * beneath. Fill and Ridge borrow the paint that Draw owns, while Words makes its own.
 */
using SkiaSharp;

namespace Talveria.Art.Icons;

/// <summary>The realm's announcements, which the game fetches by address: a thing in front of the dry sea at dusk, and a few words.</summary>
public static class Posters
{
    const int Width = 1440, Height = 810;

    /// <summary>
    /// Name becomes the file name, and Item is a drawing in Icons/item.
    /// </summary>
    static readonly (string Name, string Item, string Title, string Text)[] All =
    [
        ("Tide", "lantern", "The Ghost Tide", "Light the road lamps before it rises."),
        ("Games", "trophy", "Harbour Games", "Meet in the old dry dock, every evening."),
    ];

    public static void AddTo(ArtBook book)
    {
        foreach (var (name, item, title, text) in All)
            book.Add("pictures", bundle =>
            {
                using var picture = new SKBitmap(Width, Height);
                // The inner using closes the canvas before the bitmap is encoded.
                using (var canvas = new SKCanvas(picture))
                    Draw(canvas, item, title, text);
                bundle.Add($"{name}.png", picture.Encode(SKEncodedImageFormat.Png, 100).ToArray());
            });
    }

    static void Draw(SKCanvas canvas, string item, string title, string text)
    {
        // One paint for sky, sun and ridges, so each step has to set its own colour.
        using var paint = new SKPaint { IsAntialias = true };
        Fill(canvas, paint, SKRect.Create(Width, Height), "2B3457", "E2AC94");
        paint.Color = SKColor.Parse("FFD9A0");
        // The disc reaches down to y = 610. The first ridge stands at about 538 there and hides
        // its foot, so the sun has to come before the ridges.
        canvas.DrawCircle(1250, 520, 90, paint);

        // Three ranges of wrecks and dunes, each darker than the one behind it.
        Ridge(canvas, paint, "B9837B", 560, [0, 30, 12, 74, 40, 96, 58, 22, 48, 10, 36]);
        Ridge(canvas, paint, "7A5B68", 640, [44, 18, 60, 26, 8, 30, 70, 110, 34, 52, 20]);
        Ridge(canvas, paint, "3A3550", 730, [20, 46, 30, 12, 40, 26, 10, 34, 58, 30, 48]);

        // The empty tint selects the drawing's own colours. The item fills x from 830 to 1190.
        Drawing.Item(canvas, SKRect.Create(830, 200, 360, 360), item, "");
        Words(canvas, title, "EB Garamond", 96, 330);
        Words(canvas, text, "Lato", 33, 400);
    }

    static void Fill(SKCanvas canvas, SKPaint paint, SKRect place, string top, string bottom)
    {
        using var shader = SKShader.CreateLinearGradient(new(0, place.Top), new(0, place.Bottom), [SKColor.Parse(top), SKColor.Parse(bottom)], SKShaderTileMode.Clamp);
        paint.Shader = shader;
        canvas.DrawRect(place, paint);
        // The shader must go, because a paint with a shader ignores its colour: the sun and the
        // ridges would get the sky's gradient.
        paint.Shader = null;
    }

    /// <summary>
    /// The heights are measured upwards from the foot, and y grows downwards: a height of 96 over
    /// the foot 560 peaks at y = 464.
    /// </summary>
    static void Ridge(SKCanvas canvas, SKPaint paint, string color, int foot, int[] heights)
    {
        using var builder = new SKPathBuilder();
        // Eleven heights leave ten steps of 144 pixels, so the last point meets the right edge. At
        // least two heights are needed.
        var step = Width / (heights.Length - 1f);
        // The two bottom corners close the outline, so the ridge is filled down to the lower edge.
        builder.AddPoly([new(0, Height), .. heights.Select((height, i) => new SKPoint(i * step, foot - height)), new(Width, Height)], true);
        using var ridge = builder.Detach();
        paint.Color = SKColor.Parse(color);
        canvas.DrawPath(ridge, paint);
    }

    /// <summary>
    /// The family is looked up among the fonts of the machine that draws, so the look of the words
    /// depends on what is installed there.
    /// </summary>
    static void Words(SKCanvas canvas, string text, string family, float size, float y)
    {
        using var font = new SKFont(SKTypeface.FromFamilyName(family), size) { Subpixel = true };
        using var paint = new SKPaint { IsAntialias = true, Color = SKColor.Parse("F1EADD") };
        canvas.DrawText(text, 96, y, SKTextAlign.Left, font, paint);
    }
}
