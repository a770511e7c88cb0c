using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

// Direct access to the canvas' pixels for stamps, and fades, which draw to a temporary canvas instead.
partial class Painter
{
    readonly SKPaint _fade = new();
    byte[]? _pixels;
    int _rowLength, _fades;

    /// <summary>Starts drawing on a canvas with known pixels, so that stamps can be written to them directly.</summary>
    internal void Begin(SKCanvas canvas, float scale, byte[] pixels, int rowLength)
    {
        Canvas = canvas;
        Scale = scale;
        _pixels = pixels;
        _rowLength = rowLength;
        _fades = 0;
    }

    /// <summary>Valid until the canvas' matrix or clip changes. Get it once, not for each stamp: that takes as long as drawing one.</summary>
    public StampPad StampPad
    {
        get
        {
            var onCanvas = new StampPad(Canvas, default, 0, default, default);
            if (_pixels is null || _fades != 0 || !Canvas.IsClipRect) return onCanvas;
            var matrix = Canvas.TotalMatrix;
            var isOnlyShifted = matrix is { ScaleX: 1, ScaleY: 1, SkewX: 0, SkewY: 0 };
            if (!isOnlyShifted) return onCanvas;
            var pixels = MemoryMarshal.Cast<byte, uint>(_pixels.AsSpan());
            return new(Canvas, pixels, _rowLength, new((int)matrix.TransX, (int)matrix.TransY), Canvas.DeviceClipBounds);
        }
    }

    internal void BeginFade(float alpha)
    {
        _fade.Color = SKColors.White.WithAlpha((byte)MathF.Round(alpha * 255));
        Canvas.SaveLayer(_fade);
        _fades++;
    }

    /// <summary>Ends a fade whose content also fades out towards the top and bottom edges of a box.</summary>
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
