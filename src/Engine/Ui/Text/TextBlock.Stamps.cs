using SkiaSharp;

namespace Talveria.Engine;

// Text whose look has IsStamped: cached letters are copied one by one.
partial class TextBlock
{
    internal sealed record Letters(SKFont Font, ushort[] Glyphs, SKPoint[] Places);

    /// <summary>The number of positions within a pixel at which a letter may begin, as in text drawn by Skia.</summary>
    const int StepsPerPixel = 4;

    const int MaxStamps = 2000;

    /// <summary>Units that a halo's blur and shadow reach beyond its edge.</summary>
    const float BlurReach = 7;

    static readonly Dictionary<(SKFont Font, ushort Glyph, int Step, Color Color, float Halo), Stamp> s_stamps = [];

    /// <summary>Draws all halos before the letters, so that no halo covers the previous letter.</summary>
    void StampLetters(Painter painter, float left, float top, Color color)
    {
        var pad = painter.StampPad;
        if (_look.Halo > 0) Pass(pad, isHalo: true);
        Pass(pad, isHalo: false);

        void Pass(in StampPad pad, bool isHalo)
        {
            foreach (var run in _runs)
            {
                if (run.Letters is not { } letters) continue;
                var ink = isHalo ? Theme.Void with { A = color.A } : InkOf(run, color);
                for (var i = 0; i < letters.Glyphs.Length; i++)
                {
                    var steps = (int)MathF.Floor((left + run.X + letters.Places[i].X) * StepsPerPixel + 0.5f);
                    var stamp = StampOf(letters.Font, letters.Glyphs[i], steps & (StepsPerPixel - 1), ink, isHalo ? _look.Halo : 0, painter.Scale);
                    pad.Put(stamp, (int)MathF.Floor((float)steps / StepsPerPixel), (int)MathF.Round(top + run.Baseline + letters.Places[i].Y));
                }
            }
        }
    }

    Stamp StampOf(SKFont font, ushort glyph, int step, Color color, float halo, float scale)
    {
        var key = (font, glyph, step, color, halo * scale);
        if (s_stamps.TryGetValue(key, out var stamp)) return stamp;
        if (s_stamps.Count >= MaxStamps) s_stamps.Clear();
        return s_stamps[key] = MakeStamp(font, glyph, (float)step / StepsPerPixel, color, halo, scale);
    }

    Stamp MakeStamp(SKFont font, ushort glyph, float x, Color color, float halo, float scale)
    {
        using var blob = TextBreaker.MakeBlob(font, [glyph], [default]);
        var letter = new TextBlock(_look, [new(blob, null, x, 0, font.Size, null)], width: 0, height: 0, lines: 1, isCut: false);
        font.MeasureText([glyph], out var bounds);
        var reach = halo > 0 ? (halo + BlurReach) * scale : 1;
        return new(SKRectI.Ceiling(SKRect.Inflate(bounds, reach, reach), outwards: true), canvas =>
        {
            if (halo > 0) letter.DrawHalo(canvas, 0, 0, scale, color.A / 255f);
            else letter.DrawInk(canvas, 0, 0, color, default);
        });
    }
}
