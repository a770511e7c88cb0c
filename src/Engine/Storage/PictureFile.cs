using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Decodes PNG, JPEG and WebP files. The size is checked first, because a small file can contain a huge image.</summary>
public static class PictureFile
{
    public const int LongestSide = 8192;
    public const int MaxPixels = LongestSide * 4096;

    /// <summary>Reads only the header. An image that is damaged or too large throws <see cref="InvalidDataException"/>.</summary>
    public static SKCodec Open(byte[] file, int maxPixels = MaxPixels)
    {
        using var data = SKData.CreateCopy(file);
        var codec = SKCodec.Create(data) ?? throw Damaged();
        var width = codec.Info.Width;
        var height = codec.Info.Height;
        if (width <= LongestSide && height <= LongestSide && width * height <= maxPixels) return codec;
        codec.Dispose();
        throw new InvalidDataException($"The picture is too large: {width} x {height}.");
    }

    /// <summary>Decodes an image at once instead of when it is first drawn. Thread-safe.</summary>
    public static SKImage Decode(byte[] file, int maxPixels = MaxPixels)
    {
        using var codec = Open(file, maxPixels);
        using var bitmap = SKBitmap.Decode(codec) ?? throw Damaged();
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    internal static InvalidDataException Damaged() => new("The picture is damaged.");
}
