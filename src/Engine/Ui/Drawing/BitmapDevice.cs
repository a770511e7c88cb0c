using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Shows the layers in a picture instead of a window.</summary>
public sealed class BitmapDevice : ILayerDevice, IDisposable
{
    readonly Dictionary<int, SKBitmap> _textures = [];
    readonly SKSurface _surface;
    int _last;

    public BitmapDevice(int width, int height) => _surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

    public bool IsLive { get; set; }

    public int Create(int width, int height)
    {
        var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        bitmap.Erase(SKColors.Transparent);
        _textures[++_last] = bitmap;
        return _last;
    }

    public void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength)
    {
        var bitmap = _textures[texture];
        var target = bitmap.GetPixelSpan();
        for (var y = 0; y < area.Height; y++)
            pixels.Slice(y * rowLength * 4, area.Width * 4).CopyTo(target[((area.Top + y) * bitmap.RowBytes + area.Left * 4)..]);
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
        canvas.ClipRect(clip);
        var place = matrix.ToSkia();
        canvas.Concat(in place);
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255)) };
        using var image = SKImage.FromBitmap(_textures[texture]);
        canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Linear), paint);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Draws all layers over a ground of one colour.</summary>
    public SKImage Take(Color ground)
    {
        _surface.Canvas.Clear(ground);
        Screen.Draw();
        return _surface.Snapshot();
    }

    public void Save(string path, Color ground)
    {
        using var image = Take(ground);
        Save(image, path);
    }

    /// <summary>Writes a PNG file, packed quickly rather than tightly.</summary>
    public static void Save(SKImage image, string path)
    {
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
