using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

// Where strokes land: on the sheet itself, or during a fade on a second one over it.
partial class Painter
{
    readonly SKPaint _fade = new();
    byte[]? _sheet;
    int _rowLength, _fades;

    /// <summary>Draws on a canvas whose own pixels are known, so that stamps can go straight there.</summary>
    internal void Begin(SKCanvas canvas, float scale, byte[] pixels, int rowLength) =>
        (Canvas, Scale, _sheet, _rowLength, _fades) = (canvas, scale, pixels, rowLength, 0);

    /// <summary>Where stamps come to lie until the canvas is moved or cut anew. To ask that for each takes as long as to put it down.</summary>
    public StampPad Pad => _sheet is not null && _fades == 0 && Canvas.IsClipRect && Canvas.TotalMatrix is { ScaleX: 1, ScaleY: 1, SkewX: 0, SkewY: 0 } shift
        ? new(Canvas, MemoryMarshal.Cast<byte, uint>(_sheet.AsSpan()), _rowLength, new((int)shift.TransX, (int)shift.TransY), Canvas.DeviceClipBounds)
        : new(Canvas, default, 0, default, default);

    internal void BeginFade(float alpha)
    {
        _fade.Color = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255));
        Canvas.SaveLayer(_fade);
        _fades++;
    }

    /// <summary>Ends a fade, and lets what was drawn in it run out towards the upper and the lower edge of a box.</summary>
    internal void EndFade(SKRect box, float top, float bottom)
    {
        _fill.BlendMode = SKBlendMode.DstOut;
        Fill(box with { Bottom = box.Top + top }, Color.White, Color.White.Transparent());
        Fill(box with { Top = box.Bottom - bottom }, Color.White.Transparent(), Color.White);
        _fill.BlendMode = SKBlendMode.SrcOver;
        EndFade();
    }

    internal void EndFade()
    {
        Canvas.Restore();
        _fades--;
    }
}
