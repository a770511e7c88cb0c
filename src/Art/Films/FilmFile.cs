using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Films;

/// <summary>Writes an animated WebP. Every frame is complete, so that a slow player can skip some.</summary>
public static class FilmFile
{
    /// <summary>Flags of the VP8X chunk.</summary>
    const byte Animated = 2, WithAlpha = 16;

    /// <summary>A flag of the ANMF chunk: the frame replaces the last one instead of blending with it.</summary>
    const byte Replaces = 2;

    /// <param name="frameTime">Milliseconds per frame.</param>
    /// <param name="draw">Draws the frame at a time in seconds. Several threads call it at once.</param>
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

    /// <summary>Removes the chunks before the pixels from a WebP with a single image.</summary>
    static byte[] Pixels(byte[] still)
    {
        const int FileHeader = 12, ChunkHeader = 8;
        var at = FileHeader;
        while (!still.AsSpan(at).StartsWith("ALPH"u8) && !still.AsSpan(at).StartsWith("VP8 "u8))
        {
            var size = BitConverter.ToInt32(still, at + 4);
            // Chunks are padded to an even length.
            at += ChunkHeader + size + size % 2;
        }
        return still[at..];
    }

    static byte[] Chunk(ReadOnlySpan<byte> name, byte[] body) => [.. name, .. BitConverter.GetBytes(body.Length), .. body, .. new byte[body.Length % 2]];
    static byte[] ThreeBytes(int number) => [(byte)number, (byte)(number >> 8), (byte)(number >> 16)];
}
