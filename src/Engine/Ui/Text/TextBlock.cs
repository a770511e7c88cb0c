using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A text broken into lines and shaped for one width and scale, ready to draw.</summary>
public sealed partial class TextBlock
{
    internal readonly record struct Run(SKTextBlob? Blob, Sprite? Sprite, float X, float Baseline, float Size, Color? Color, Letters? Letters = null);

    /// <summary>
    /// The longest text that is shaped, about ten pages. A shaped letter takes hundreds of bytes, and players can send any text.
    /// </summary>
    public const int MaxLetters = 20_000;

    readonly Run[] _runs;
    readonly Look _look;

    /// <summary>The width of the longest line, in units like the height.</summary>
    public float Width { get; }
    public float Height { get; }
    public int Lines { get; }

    /// <summary>Whether the text did not fit and was cut off.</summary>
    public bool IsTruncated { get; }

    internal TextBlock(Look look, Run[] runs, float width, float height, int lines, bool isCut)
    {
        _look = look;
        _runs = runs;
        Width = width;
        Height = height;
        Lines = lines;
        IsTruncated = isCut;
    }

    /// <summary>Shapes a text. <paramref name="lines"/> 0 means no limit; <paramref name="plain"/> shows tags as text.</summary>
    public static TextBlock Of(string text, Look look, float width = float.PositiveInfinity, int lines = 0, Align align = Align.Start, bool plain = false) =>
        new TextBreaker(look, width * Screen.Scale, lines, align, plain).Break(Truncate(text, MaxLetters));

    /// <summary>Shortens a text to a number of characters at most. An ellipsis replaces the end.</summary>
    public static string Truncate(string text, int most)
    {
        if (text.Length <= most) return text;
        var wouldSplitPair = char.IsLowSurrogate(text[most - 1]);
        return text[..(wouldSplitPair ? most - 2 : most - 1)] + "…";
    }

    static readonly SKPaint s_paint = new() { IsAntialias = true };
    static readonly SKPaint s_halo = new() { IsAntialias = true, Style = SKPaintStyle.StrokeAndFill, StrokeJoin = SKStrokeJoin.Round };

    /// <summary>Draws at a position in units, in one colour or with a gradient from top to bottom. Colours from tags stay.</summary>
    internal void Draw(Painter painter, float x, float y, Color color, Color bottom = default)
    {
        var canvas = painter.Canvas;
        var left = painter.Round(x);
        var top = painter.Round(y);
        if (_look.IsStamped) StampLetters(painter, left, top, color);
        else if (_look.Halo > 0) DrawHalo(canvas, left, top, painter.Scale, color.A / 255f);
        // Of a stamped text, this draws only the sprites.
        DrawInk(canvas, left, top, color, bottom);
    }

    void DrawInk(SKCanvas canvas, float left, float top, Color color, Color bottom)
    {
        foreach (var run in _runs)
        {
            if (run.Sprite is { } sprite)
            {
                var place = SKRect.Create(left + run.X, top + run.Baseline - run.Size * 0.82f, run.Size * sprite.Width / sprite.Height, run.Size);
                s_paint.Color = SKColors.White.WithAlpha(color.A);
                canvas.DrawImage(sprite.Image, sprite.Part, place, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), s_paint);
                continue;
            }
            if (run.Blob is null) continue;
            s_paint.Color = InkOf(run, color);
            if (bottom.A > 0 && bottom != color && run.Color is null)
            {
                var baseline = top + run.Baseline;
                using var shader =
                    SKShader.CreateLinearGradient(new(0, baseline - run.Size * 0.72f), new(0, baseline), [color, bottom], SKShaderTileMode.Clamp);
                s_paint.Shader = shader;
                canvas.DrawText(run.Blob, left + run.X, baseline, s_paint);
                s_paint.Shader = null;
            }
            else
            {
                canvas.DrawText(run.Blob, left + run.X, top + run.Baseline, s_paint);
                // Dark letters look too thin on a light background. A second, weaker pass makes up for that.
                if (!IsDark(s_paint.Color)) continue;
                s_paint.Color = s_paint.Color.WithAlpha((byte)(s_paint.Color.Alpha * 0.45f));
                canvas.DrawText(run.Blob, left + run.X, top + run.Baseline, s_paint);
            }
        }
    }

    static Color InkOf(in Run run, Color color) => run.Color is { } own ? own.Fade(color.A / 255f) : color;

    static bool IsDark(SKColor color) => color.Red + color.Green + color.Blue < 200;

    void DrawHalo(SKCanvas canvas, float left, float top, float scale, float alpha)
    {
        s_halo.StrokeWidth = _look.Halo * 2 * scale;
        Pass(blur: 2, down: scale, strength: .80f);
        Pass(blur: .5f, down: 0, strength: .90f);

        void Pass(float blur, float down, float strength)
        {
            s_halo.MaskFilter = Painter.Blur(blur * scale);
            s_halo.Color = Theme.Void.Fade(strength * alpha);
            foreach (var run in _runs)
                if (run.Blob is not null) canvas.DrawText(run.Blob, left + run.X, top + run.Baseline + down, s_halo);
            s_halo.MaskFilter = null;
        }
    }
}
