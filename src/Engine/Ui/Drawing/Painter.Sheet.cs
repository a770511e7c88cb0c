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

    /// <summary>Puts a stamp down at a place in pixels. Setting the canvas to work would take ten times as long as mixing its few pixels.</summary>
    public void Stamp(Stamp stamp, int x, int y)
    {
        if (_sheet is not null && _fades == 0 && Canvas.IsClipRect && Canvas.TotalMatrix is { ScaleX: 1, ScaleY: 1, SkewX: 0, SkewY: 0 } shift)
            stamp.Press(MemoryMarshal.Cast<byte, uint>(_sheet.AsSpan()), _rowLength,
                x + (int)shift.TransX, y + (int)shift.TransY, Canvas.DeviceClipBounds);
        else Canvas.DrawImage(stamp.Image, x + stamp.Area.Left, y + stamp.Area.Top, SKSamplingOptions.Default);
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
        Fill(box with { Bottom = box.Top + top }, Color.White, Color.White.Clear());
        Fill(box with { Top = box.Bottom - bottom }, Color.White.Clear(), Color.White);
        _fill.BlendMode = SKBlendMode.SrcOver;
        EndFade();
    }

    internal void EndFade()
    {
        Canvas.Restore();
        _fades--;
    }
}
