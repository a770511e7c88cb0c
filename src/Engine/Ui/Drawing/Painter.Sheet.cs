using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

// The sheet on which strokes land. During a fade they land on a second one over it.
partial class Painter
{
    readonly SKPaint _fade = new();
    byte[]? _sheet;
    int _rowLength, _fades;

    /// <summary>Draws on a canvas whose own pixels are known, so that stamps can go straight there.</summary>
    internal void Begin(SKCanvas canvas, float scale, byte[] pixels, int rowLength)
    {
        Canvas = canvas;
        Scale = scale;
        _sheet = pixels;
        _rowLength = rowLength;
        _fades = 0;
    }

    /// <summary>
    /// Takes stamps until the canvas is moved or cut anew. Ask for it once, not for each stamp: asking takes as long as putting one down.
    /// </summary>
    public StampPad Pad
    {
        get
        {
            var onCanvas = new StampPad(Canvas, default, 0, default, default);
            if (_sheet is null || _fades != 0 || !Canvas.IsClipRect) return onCanvas;
            var matrix = Canvas.TotalMatrix;
            var isOnlyShifted = matrix is { ScaleX: 1, ScaleY: 1, SkewX: 0, SkewY: 0 };
            if (!isOnlyShifted) return onCanvas;
            var pixels = MemoryMarshal.Cast<byte, uint>(_sheet.AsSpan());
            return new(Canvas, pixels, _rowLength, new((int)matrix.TransX, (int)matrix.TransY), Canvas.DeviceClipBounds);
        }
    }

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
