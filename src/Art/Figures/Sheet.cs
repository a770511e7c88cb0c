using SkiaSharp;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>A contact sheet: models side by side, each as large as its tile allows.</summary>
public static class Sheet
{
    public static SKBitmap Draw(IEnumerable<(string Name, Model Model)> models, int size, int columns)
    {
        var shown = models.ToList();
        var sheet = new SKBitmap(columns * size, (shown.Count + columns - 1) / columns * size);
        using var canvas = new SKCanvas(sheet);
        using var font = new SKFont(SKTypeface.Default, 15);
        using var ink = new SKPaint { Color = new SKColor(0x40, 0x34, 0x3f), IsAntialias = true };
        canvas.Clear(new SKColor(0xb6, 0xa9, 0x8f));
        for (var i = 0; i < shown.Count; i++)
        {
            var (x, y) = (i % columns * size, i / columns * size);
            using var portrait = Portraits.Render(shown[i].Model, size - 24);
            canvas.DrawBitmap(portrait, x + 12, y + 4, SKSamplingOptions.Default);
            canvas.DrawText($"{shown[i].Name}, {shown[i].Model.Triangles}", x + 8, y + size - 6, SKTextAlign.Left, font, ink);
        }
        return sheet;
    }
}
