using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Films;

/// <summary>Writes an animated WebP. Every picture stands alone, so that a slow player can leave some out.</summary>
public static class FilmFile
{
    /// <summary>What the head says of the whole film.</summary>
    const byte Animated = 2, WithAlpha = 16;

    /// <summary>A picture takes the place of the last one, and is not laid over it.</summary>
    const byte Replaces = 2;

    /// <param name="seconds">How long the film lasts.</param>
    /// <param name="frameTime">How many milliseconds each picture stays.</param>
    /// <param name="draw">Draws the picture of a moment, which is given in seconds from the start. Several threads call it at once.</param>
    public static byte[] Webp(int width, int height, double seconds, int frameTime, int quality, Action<Painter, float> draw)
    {
        var frames = new byte[(int)(seconds * 1000 / frameTime)][];
        Parallel.For(0, frames.Length, i =>
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height));
            var painter = new Painter();
            painter.Begin(surface.Canvas, 1);
            draw(painter, i * frameTime / 1000f);
            using var pixels = surface.PeekPixels();
            using var still = pixels.Encode(new SKWebpEncoderOptions(SKWebpEncoderCompression.Lossy, quality))!;
            frames[i] = Chunk("ANMF"u8,
            [
                .. ThreeBytes(0), .. ThreeBytes(0), .. ThreeBytes(width - 1), .. ThreeBytes(height - 1),
                .. ThreeBytes(frameTime), Replaces, .. Pixels(still.ToArray()),
            ]);
        });
        var head = Chunk("VP8X"u8, [Animated | WithAlpha, .. ThreeBytes(0), .. ThreeBytes(width - 1), .. ThreeBytes(height - 1)]);
        byte[] background = [0, 0, 0, 0], timesPlayed = [1, 0];
        return Chunk("RIFF"u8, [.. "WEBP"u8, .. head, .. Chunk("ANIM"u8, [.. background, .. timesPlayed]), .. frames.SelectMany(static frame => frame)]);
    }

    /// <summary>Cuts off what stands before the pixels in the file of a single picture.</summary>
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
    static byte[] ThreeBytes(int number) => [(byte)number, (byte)(number >> 8), (byte)(number >> 16)];
}
