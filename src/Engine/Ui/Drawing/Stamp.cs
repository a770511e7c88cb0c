using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A small image, such as a letter, that is painted once and then copied hundreds of times, to whole pixels.</summary>
public sealed class Stamp
{
    /// <summary>The number of pixels blended at once. Rows are padded to a multiple of it.</summary>
    const int BlockSize = 4;

    readonly uint[] _pixels;
    readonly int _rowLength;

    /// <param name="area">The pixels that the stamp covers, relative to the position at which it is drawn.</param>
    public Stamp(SKRectI area, Action<SKCanvas> draw)
    {
        _rowLength = (area.Width + BlockSize - 1) / BlockSize * BlockSize;
        using var bitmap = new SKBitmap(_rowLength, area.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear();
        canvas.Translate(-area.Left, -area.Top);
        draw(canvas);
        _pixels = MemoryMarshal.Cast<byte, uint>(bitmap.GetPixelSpan()).ToArray();
        Image = SKImage.FromBitmap(bitmap);
        Area = area with { Right = area.Left + _rowLength };
    }

    internal SKRectI Area { get; }
    internal SKImage Image { get; }

    /// <summary>Blends the stamp over the pixels of an image, inside a clip.</summary>
    internal void BlendOver(Span<uint> image, int rowLength, int x, int y, SKRectI clip)
    {
        x += Area.Left;
        y += Area.Top;
        var left = Math.Max(x, clip.Left);
        var right = Math.Min(x + _rowLength, clip.Right);
        if (left >= right) return;
        var top = Math.Max(y, clip.Top);
        var bottom = Math.Min(y + Area.Height, clip.Bottom);
        for (var row = top; row < bottom; row++)
        {
            var from = _pixels.AsSpan((row - y) * _rowLength + left - x, right - left);
            var onto = image.Slice(row * rowLength + left, from.Length);
            var i = 0;
            for (; i <= from.Length - BlockSize; i += BlockSize)
                Blend(Vector128.Create<uint>(from[i..]), Vector128.Create<uint>(onto[i..])).CopyTo(onto[i..]);
            for (; i < from.Length; i++) onto[i] = Blend(Vector128.Create(from[i]), Vector128.Create(onto[i])).ToScalar();
        }
    }

    /// <summary>Blends premultiplied pixels over others. Each multiplication handles two channels: red and blue, or green and alpha.</summary>
    static Vector128<uint> Blend(Vector128<uint> over, Vector128<uint> under)
    {
        var redAndBlue = Vector128.Create(0x00FF00FFu);
        // Out of 256, so that a shift can divide.
        var transparency = Vector128.Create(256u) - (over >> 24);
        return over + (((under & redAndBlue) * transparency >> 8) & redAndBlue | (under >> 8 & redAndBlue) * transparency & ~redAndBlue);
    }
}

/// <summary>Draws stamps, directly to the pixels where possible. The canvas takes ten times as long.</summary>
public readonly ref struct StampPad
{
    readonly SKCanvas _canvas;
    readonly Span<uint> _pixels;
    readonly int _rowLength;
    readonly SKPointI _shift;
    readonly SKRectI _clip;

    internal StampPad(SKCanvas canvas, Span<uint> pixels, int rowLength, SKPointI shift, SKRectI clip)
    {
        _canvas = canvas;
        _rowLength = rowLength;
        _shift = shift;
        _clip = clip;
        _pixels = pixels;
    }

    /// <summary>Draws a stamp at a position in pixels.</summary>
    public void Put(Stamp stamp, int x, int y)
    {
        if (_pixels.IsEmpty) _canvas.DrawImage(stamp.Image, x + stamp.Area.Left, y + stamp.Area.Top, SKSamplingOptions.Default);
        else stamp.BlendOver(_pixels, _rowLength, x + _shift.X, y + _shift.Y, _clip);
    }
}
