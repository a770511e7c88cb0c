/*
 * Draws the ten images of PvpUI, one for each row of s_all. Each is built from back to front: rays
 * for a victory, then the item, then the ribbon over the item's lower edge. Coordinates are in UI
 * units, and one scale at the start doubles them. Mirror flips the canvas in place, so it has to
 * run an even number of times before the next step.
 */
using SkiaSharp;

namespace Talveria.Art.Icons;

/// <summary>The result banners of fights between players: an item behind a folded ribbon, on which the game writes the result.</summary>
public static class ResultBanners
{
    // Size in the UI. The images are twice as large.
    const int Width = 540, Height = 204, Scale = 2;

    /// <summary>
    /// The victory colour is also the sign for rays: AddTo compares the band with it, so another
    /// result with this same colour would get rays too.
    /// </summary>
    static readonly SKColor s_victory = SKColor.Parse("B8442F"), s_defeat = SKColor.Parse("33404F"), s_draw = SKColor.Parse("2F6A86");

    // Banners 1 to 3 are for wars, 4 to 6 for duels and 7 to 10 for matches.
    static readonly (string Item, SKColor Band, bool IsCrossed)[] s_all =
    [
        ("crown", s_victory, false), ("skull", s_defeat, false), ("round-shield", s_draw, false),
        ("sword", s_victory, true), ("skull", s_defeat, false), ("round-shield", s_draw, false),
        ("trophy", s_victory, false), ("skull", s_defeat, false), ("ball", s_draw, false), ("hourglass", s_defeat, false),
    ];

    public static void AddTo(ArtBook book) => book.Add("pvp_ui", bundle =>
    {
        // The file name is the position plus one, so the order of s_all must stay as it is.
        foreach (var (place, (item, band, isCrossed)) in s_all.Index())
        {
            using var picture = new SKBitmap(Width * Scale, Height * Scale);
            using var canvas = new SKCanvas(picture);
            canvas.Clear();
            // From here on, 540 by 204 units fill the 1080 by 408 pixels.
            canvas.Scale(Scale);
            if (band == s_victory) Rays(canvas);
            for (var i = 0; i < (isCrossed ? 2 : 1); i++)
            {
                // A crossed item is drawn flipped first, then upright, since the second flip
                // undoes the first. That leaves the canvas unflipped for the ribbon.
                if (isCrossed) Mirror(canvas);
                // The item ends at y = 129, and the ribbon's front starts at 117, so it covers the
                // last 12 units.
                Drawing.Item(canvas, SKRect.Create(Width / 2 - 57, 15, 114, 114), item, "");
            }
            Band(canvas, band);
            bundle.Add($"PvpUI/{place + 1}.png", picture);
        }
    });

    /// <summary>
    /// Maps x to 540 - x, so 66 becomes 474.
    /// </summary>
    static void Mirror(SKCanvas canvas) => canvas.Scale(-1, 1, Width / 2, 0);

    static void Rays(SKCanvas canvas)
    {
        var middle = new SKPoint(Width / 2, 84);
        var light = SKColor.Parse("FFC25E");
        using var paint = new SKPaint
        {
            IsAntialias = true, Shader = SKShader.CreateRadialGradient(middle, 84, [light.WithAlpha(150), light.WithAlpha(0)], SKShaderTileMode.Clamp),
        };
        canvas.DrawCircle(middle, 84, paint);
        // Twelve wedges of 12 degrees with gaps of 18. The start at 9 puts their middles at 15,
        // 45, 75 and so on, which makes the rays symmetrical.
        for (var degrees = 9; degrees < 360; degrees += 30) canvas.DrawArc(SKRect.Create(middle.X - 84, 0, 168, 168), degrees, 12, true, paint);
    }

    /// <summary>Draws the left half, then the right half as a darker mirror image.</summary>
    static void Band(SKCanvas canvas, SKColor color)
    {
        // Each pass ends with a flip: the first moves on to the right half, the second restores
        // the canvas.
        foreach (var light in (float[])[1, .88f])
        {
            // The tail goes first, then the fold, then the front that overlaps both. The notch at
            // y = 169.5 is halfway between 135 and 204.
            Shape(Shade(.6f), new(0, 135), new(96, 135), new(96, 204), new(0, 204), new(27, 169.5f));
            Shape(Shade(.3f), new(66, 186), new(96, 186), new(96, 204));
            // Reaches half a unit past the middle, so the halves overlap and smoothed edges leave
            // no seam.
            Shape(Shade(light), new(66, 117), new(270.5f, 117), new(270.5f, 186), new(66, 186));
            // The lines stop exactly at the middle, because they are translucent and an overlap
            // would show as a brighter spot.
            foreach (var y in (float[])[121, 181]) Shape(new(0xEC, 0xE6, 0xDA, 170), new(66, y), new(270, y), new(270, y + 1), new(66, y + 1));
            Mirror(canvas);
        }

        // The factor must not exceed 1, or a channel may not fit a byte. The cast cuts off
        // fractions: 184 * .88 = 161.92 becomes 161.
        SKColor Shade(float light) => new((byte)(color.Red * light), (byte)(color.Green * light), (byte)(color.Blue * light));

        void Shape(SKColor fill, params SKPoint[] corners)
        {
            using var outline = new SKPathBuilder();
            using var paint = new SKPaint { IsAntialias = true, Color = fill };
            outline.AddPoly(corners, true);
            using var path = outline.Detach();
            canvas.DrawPath(path, paint);
        }
    }
}
