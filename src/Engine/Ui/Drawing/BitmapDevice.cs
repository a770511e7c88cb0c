/*
 * Holds textures as bitmaps in main memory and uses one surface as the screen. Layers create and
 * fill numbered textures, then draw them onto that surface. Take clears it, lets Screen draw the
 * layers and returns a snapshot, which Save can write to a file.
 */
using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Draws the layers into a bitmap instead of the window.</summary>
public sealed class BitmapDevice : ILayerDevice, IDisposable
{
    readonly Dictionary<int, SKBitmap> _textures = [];
    readonly SKSurface _surface;
    /// <summary>
    /// Raised before use, so the first texture is 1; Layer takes 0 to mean no texture.
    /// </summary>
    int _lastTexture;

    public BitmapDevice(int width, int height) => _surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

    /// <summary>
    /// While this is false, Layer paints large changes at once instead of in the background.
    /// </summary>
    public bool IsLive { get; set; }

    public int Create(int width, int height)
    {
        var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        bitmap.Erase(SKColors.Transparent);
        _textures[++_lastTexture] = bitmap;
        return _lastTexture;
    }

    public void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength)
    {
        var bitmap = _textures[texture];
        var target = bitmap.GetPixelSpan();
        // Rows are copied singly because the two sides differ in row length. With 400 bytes per
        // bitmap row, an area at left 10 and top 2 has its second row start at byte 3 * 400 + 40 =
        // 1240.
        for (var y = 0; y < area.Height; y++)
            pixels.Slice(y * rowLength * 4, area.Width * 4).CopyTo(target[((area.Top + y) * bitmap.RowBytes + area.Left * 4)..]);
        // Writing through the span bypasses Skia, which must be told that the content has changed.
        bitmap.NotifyPixelsChanged();
    }

    public void Free(int texture)
    {
        if (_textures.Remove(texture, out var bitmap)) bitmap.Dispose();
    }

    public void Draw(int texture, int width, int height, in Matrix3x2 matrix, float alpha, SKRect clip)
    {
        var canvas = _surface.Canvas;
        var saved = canvas.Save();
        // The clip is in screen pixels, so it is set before the matrix applies.
        canvas.ClipRect(clip);
        var toScreen = matrix.ToSkia();
        canvas.Concat(in toScreen);
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255)) };
        using var image = SKImage.FromBitmap(_textures[texture]);
        canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Linear), paint);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Draws all layers over a background colour. This must be <see cref="Screen.Device"/>.</summary>
    public SKImage Take(Color background)
    {
        _surface.Canvas.Clear(background);
        Screen.Draw();
        return _surface.Snapshot();
    }

    public void Save(string path, Color background)
    {
        using var image = Take(background);
        Save(image, path);
    }

    /// <summary>Writes a PNG file, with fast rather than strong compression.</summary>
    public static void Save(SKImage image, string path)
    {
        // This views the image's own memory without a copy, so the image must stay alive until the
        // encoding is done.
        using var pixels = image.PeekPixels();
        using var data = pixels.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 2))!;
        using var file = File.Create(path);
        data.SaveTo(file);
    }

    public void Dispose()
    {
        foreach (var bitmap in _textures.Values) bitmap.Dispose();
        _surface.Dispose();
    }
}
