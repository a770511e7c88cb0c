using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Icons;

/// <summary>The posters of Placards.txt with their texts. The realm serves them by URL or in a bundle.</summary>
public static class Placards
{
    const float Margin = 60;

    public static void AddTo(ArtBook book)
    {
        foreach (var row in Source.Rows("Icons/Placards.txt")) book.Add(row[0], bundle => bundle.Add($"{row[1]}.png", Draw(row)));
    }

    static byte[] Draw(string[] row)
    {
        var width = int.Parse(row[2]);
        var height = int.Parse(row[3]);
        var mood = row[4];
        var title = row.ElementAtOrDefault(7);
        var text = row.ElementAtOrDefault(8);
        Sprite?[] items = [.. row[6].Split(',').Where(item => item != "-").Select(item => Item(item.Split(' '), height * 2 / 3))];
        if (mood == "-") return Bare(width, height, items);
        var scenery = SceneryOf(name: row[1], mood, skyline: row[5]);
        return Posters.Png(width, height, scenery, items, title is null ? null : canvas =>
        {
            var y = Math.Min(170, height / 2);
            if (title != "-") DrawText(canvas, title, "EB Garamond", 96, y);
            if (text is not null) DrawText(canvas, text, "Lato", 33, y + 66);
        });
    }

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

    internal static Scenery SceneryOf(string name, string mood, string skyline) =>
        new(name, (Mood)typeof(Mood).GetField(mood)!.GetValue(null)!, Enum.Parse<Skyline>(skyline));

    internal static Sprite Item(string[] look, int size)
    {
        using var surface = SKSurface.Create(new SKImageInfo(size, size));
        Drawing.Item(surface.Canvas, SKRect.Create(size, size), look[0], look.ElementAtOrDefault(1) ?? "");
        return new(surface.Snapshot());
    }

    internal static void DrawText(SKCanvas canvas, string text, string family, float size, float y)
    {
        using var font = new SKFont(SKTypeface.FromFamilyName(family), size) { Subpixel = true };
        using var paint = new SKPaint { IsAntialias = true, Color = SKColor.Parse("F1EADD") };
        canvas.DrawText(text, Margin, y, SKTextAlign.Left, font, paint);
    }
}
