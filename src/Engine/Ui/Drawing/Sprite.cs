using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A picture for elements and texts: an image, or a part of one that holds many.</summary>
public sealed record Sprite(SKImage Image, SKRect Part)
{
    public Sprite(SKImage image) : this(image, SKRect.Create(image.Width, image.Height)) { }

    public float Width => Part.Width;
    public float Height => Part.Height;

    /// <summary>Finds the pictures that texts name by number.</summary>
    public static Func<int, Sprite?> ForText { get; set; } = static _ => null;

    /// <summary>Takes straight RGBA, the top row first.</summary>
    public static Sprite FromPixels(int width, int height, ReadOnlySpan<byte> pixels)
    {
        if (pixels.Length != width * height * 4) throw new ArgumentException("The pixels don't fill the picture.", nameof(pixels));
        using var data = SKData.CreateCopy(pixels);
        return new(SKImage.FromPixels(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul), data, width * 4));
    }
}
