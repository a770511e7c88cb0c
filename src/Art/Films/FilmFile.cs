using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Films;

/// <summary>Writes an animated WebP. Every picture stands alone, so that a slow player can leave some out.</summary>
public static class FilmFile
{
    const byte Animated = 2, WithAlpha = 16, Replaces = 2;

    /// <param name="draw">Is given the second; it is called on several threads.</param>
    public static byte[] Webp(int width, int height, double seconds, int milliseconds, int quality, Action<Painter, float> draw)
    {
        var frames = new byte[(int)(seconds * 1000 / milliseconds)][];
        Parallel.For(0, frames.Length, i =>
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height));
            var painter = new Painter();
            painter.Begin(surface.Canvas, 1);
            draw(painter, i * milliseconds / 1000f);
            using var pixels = surface.PeekPixels();
            using var still = pixels.Encode(new SKWebpEncoderOptions(SKWebpEncoderCompression.Lossy, quality))!;
            frames[i] = Chunk("ANMF"u8,
                [.. Three(0), .. Three(0), .. Three(width - 1), .. Three(height - 1), .. Three(milliseconds), Replaces, .. Pixels(still.ToArray())]);
        });
        var head = Chunk("VP8X"u8, [Animated | WithAlpha, .. Three(0), .. Three(width - 1), .. Three(height - 1)]);
        return Chunk("RIFF"u8, [.. "WEBP"u8, .. head, .. Chunk("ANIM"u8, [0, 0, 0, 0, 1, 0]), .. frames.SelectMany(static frame => frame)]);
    }

    /// <summary>A still from its first pixels on, without the parts before them.</summary>
    static byte[] Pixels(byte[] still)
    {
        const int FirstPart = 12, Head = 8;
        var at = FirstPart;
        while (!still.AsSpan(at).StartsWith("ALPH"u8) && !still.AsSpan(at).StartsWith("VP8 "u8))
        {
            var size = BitConverter.ToInt32(still, at + 4);
            // Each part begins at an even place.
            at += Head + size + size % 2;
        }
        return still[at..];
    }

    static byte[] Chunk(ReadOnlySpan<byte> name, byte[] body) => [.. name, .. BitConverter.GetBytes(body.Length), .. body, .. new byte[body.Length % 2]];
    static byte[] Three(int number) => [(byte)number, (byte)(number >> 8), (byte)(number >> 16)];
}
