using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A small picture that is drawn once and then put down by the hundred, on whole pixels.</summary>
public sealed class Stamp
{
    /// <summary>Pixels that are mixed at once. Each row is filled up to a multiple of that.</summary>
    const int Together = 4;

    readonly uint[] _pixels;
    readonly int _rowLength;

    /// <param name="area">The pixels that the stamp covers, around the place at which it is put down.</param>
    public Stamp(SKRectI area, Action<SKCanvas> draw)
    {
        _rowLength = (area.Width + Together - 1) / Together * Together;
        using var sheet = new SKBitmap(_rowLength, area.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var canvas = new SKCanvas(sheet);
        canvas.Clear();
        canvas.Translate(-area.Left, -area.Top);
        draw(canvas);
        _pixels = MemoryMarshal.Cast<byte, uint>(sheet.GetPixelSpan()).ToArray();
        Image = SKImage.FromBitmap(sheet);
        Area = area with { Right = area.Left + _rowLength };
    }

    internal SKRectI Area { get; }
    internal SKImage Image { get; }

    /// <summary>Lays the stamp over the pixels of a sheet, inside a clip.</summary>
    internal void Press(Span<uint> sheet, int rowLength, int x, int y, SKRectI clip)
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
            var onto = sheet.Slice(row * rowLength + left, from.Length);
            var i = 0;
            for (; i <= from.Length - Together; i += Together)
                Mix(Vector128.Create<uint>(from[i..]), Vector128.Create<uint>(onto[i..])).CopyTo(onto[i..]);
            for (; i < from.Length; i++) onto[i] = Mix(Vector128.Create(from[i]), Vector128.Create(onto[i])).ToScalar();
        }
    }

    /// <summary>Lays premultiplied pixels over others. Two channels share one product: red and blue, green and alpha.</summary>
    static Vector128<uint> Mix(Vector128<uint> over, Vector128<uint> under)
    {
        var redAndBlue = Vector128.Create(0x00FF00FFu);
        var transparency = Vector128.Create(256u) - (over >> 24);
        return over + (((under & redAndBlue) * transparency >> 8) & redAndBlue | (under >> 8 & redAndBlue) * transparency & ~redAndBlue);
    }
}

/// <summary>Puts stamps down, straight into the pixels where possible. The canvas takes ten times as long.</summary>
public readonly ref struct StampPad
{
    readonly SKCanvas _canvas;
    readonly Span<uint> _sheet;
    readonly int _rowLength;
    readonly SKPointI _shift;
    readonly SKRectI _clip;

    internal StampPad(SKCanvas canvas, Span<uint> sheet, int rowLength, SKPointI shift, SKRectI clip)
    {
        _canvas = canvas;
        _rowLength = rowLength;
        _shift = shift;
        _clip = clip;
        _sheet = sheet;
    }

    /// <summary>Puts a stamp down at a place in pixels.</summary>
    public void Put(Stamp stamp, int x, int y)
    {
        if (_sheet.IsEmpty) _canvas.DrawImage(stamp.Image, x + stamp.Area.Left, y + stamp.Area.Top, SKSamplingOptions.Default);
        else stamp.Press(_sheet, _rowLength, x + _shift.X, y + _shift.Y, _clip);
    }
}
