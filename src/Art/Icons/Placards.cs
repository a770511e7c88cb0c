/*
 * Renders each row of Placards.txt to a PNG, either in front of a scenery or, if the mood is "-",
 * as bare items without words. Draw reads the columns and picks the way. SceneryOf, Item,
 * DrawTitle and DrawText also serve Notices, so a change to them alters the announcements too.
 */
using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Icons;

/// <summary>The posters of Placards.txt with their texts. The realm serves them by URL or in a bundle.</summary>
public static class Placards
{
    /// <summary>
    /// The left edge of title and text.
    /// </summary>
    const float Margin = 60;

    static readonly SKTypeface s_titleFont = Fonts.Load(Face.Serif), s_textFont = Fonts.Load(Face.Regular);

    public static void AddTo(ArtBook book)
    {
        // Column 0 is the bundle and column 1 the file name. Several rows may go to one bundle.
        foreach (var row in Source.Rows("Icons/Placards.txt")) book.Add(row[0], bundle => bundle.Add($"{row[1]}.png", Draw(row)));
    }

    static byte[] Draw(string[] row)
    {
        var width = int.Parse(row[2]);
        var height = int.Parse(row[3]);
        var mood = row[4];
        // Title and text are optional: a row that ends early gives null here.
        var title = row.ElementAtOrDefault(7);
        var text = row.ElementAtOrDefault(8);
        // Commas separate items, and a space separates a drawing from its tint. A lone "-" leaves
        // the list empty. At a height of 810 a sprite measures 540.
        Sprite?[] items = [.. row[6].Split(',').Where(item => item != "-").Select(item => Item(item.Split(' '), height * 2 / 3))];
        if (mood == "-") return Bare(width, height, items);
        var scenery = SceneryOf(name: row[1], mood, skyline: row[5]);
        // Without a title column no callback is passed at all. A title of "-" still passes one,
        // which then draws only the text.
        return Posters.Png(width, height, scenery, items, title is null ? null : canvas =>
        {
            // Low pictures pull the words up: at a height of 306 the title's baseline is 153 and
            // the text's 219.
            var y = Math.Min(170, height / 2);
            if (title != "-") DrawTitle(canvas, title, y);
            if (text is not null) DrawText(canvas, text, y + 66);
        });
    }

    /// <summary>
    /// Nothing is painted behind the items, so the background stays transparent.
    /// </summary>
    static byte[] Bare(int width, int height, Sprite?[] items)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        var painter = new Painter();
        painter.Begin(surface.Canvas, 1);
        painter.Showpiece(items, new(width / 2f, height / 2f), height * .84f);
        using var picture = surface.Snapshot();
        using var file = picture.Encode(SKEncodedImageFormat.Png, 100);
        return file.ToArray();
    }

    /// <summary>
    /// Mood is found by reflection, so the name must match a public static field exactly, including
    /// case. An unknown mood or skyline throws.
    /// </summary>
    internal static Scenery SceneryOf(string name, string mood, string skyline) =>
        new(name, (Mood)typeof(Mood).GetField(mood)!.GetValue(null)!, Enum.Parse<Skyline>(skyline));

    /// <summary>
    /// The snapshot outlives the surface, which is disposed on return. A missing tint becomes "",
    /// which Drawing.Item takes as the drawing's own.
    /// </summary>
    internal static Sprite Item(string[] look, int size)
    {
        using var surface = SKSurface.Create(new SKImageInfo(size, size));
        Drawing.Item(surface.Canvas, SKRect.Create(size, size), look[0], look.ElementAtOrDefault(1) ?? "");
        return new(surface.Snapshot());
    }

    internal static void DrawTitle(SKCanvas canvas, string title, float y) => Draw(canvas, title, s_titleFont, 96, y);

    internal static void DrawText(SKCanvas canvas, string text, float y) => Draw(canvas, text, s_textFont, 33, y);

    /// <summary>
    /// The y is the baseline. Text is not wrapped, so a long line runs on past the edge.
    /// </summary>
    static void Draw(SKCanvas canvas, string text, SKTypeface typeface, float size, float y)
    {
        using var font = new SKFont(typeface, size) { Subpixel = true };
        using var paint = new SKPaint { IsAntialias = true, Color = SKColor.Parse("F1EADD") };
        canvas.DrawText(text, Margin, y, SKTextAlign.Left, font, paint);
    }
}
