using SkiaSharp;

namespace Talveria.Engine;

/// <summary>An image for elements and texts: a whole one, or a part of an atlas.</summary>
public sealed record Sprite(SKImage Image, SKRect Part)
{
    public Sprite(SKImage image) : this(image, SKRect.Create(image.Width, image.Height)) { }

    public float Width => Part.Width;
    public float Height => Part.Height;

    /// <summary>Returns the sprite that a text refers to by number.</summary>
    public static Func<int, Sprite?> ForText { get; set; } = static _ => null;

    /// <summary>Takes RGBA pixels without premultiplied alpha, the top row first.</summary>
    public static Sprite FromPixels(int width, int height, ReadOnlySpan<byte> pixels)
    {
        if (pixels.Length != width * height * 4) throw new ArgumentException("The number of pixels doesn't match the size.", nameof(pixels));
        using var data = SKData.CreateCopy(pixels);
        return new(SKImage.FromPixels(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul), data, width * 4));
    }
}
