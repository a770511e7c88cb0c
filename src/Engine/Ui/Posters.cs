using System.Numerics;
using System.Text.RegularExpressions;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>The colours of a poster's sky and land.</summary>
public sealed record Mood(Color Top, Color Horizon, Color Sun, Color Dark)
{
    Mood(uint top, uint horizon, uint sun, uint dark) : this(Theme.Hex(top), Theme.Hex(horizon), Theme.Hex(sun), Theme.Hex(dark)) { }

    public static readonly Mood
        Dusk = new(0x2B3457, 0xE2AC94, 0xFFD9A0, 0x241F38),
        Ember = new(0x3A1626, 0xE0704A, 0xFFC98A, 0x1F1018),
        Gold = new(0x4B2A1A, 0xF0A23A, 0xFFE9B8, 0x24150E),
        Storm = new(0x1D1733, 0x9479D6, 0xE6DAFB, 0x151028),
        Tide = new(0x0F2A3A, 0x4FB0A6, 0xD6FFF4, 0x0B1C26),
        Noon = new(0x2F6A86, 0xEAD9B2, 0xFFF4D6, 0x1B3438),
        Frost = new(0x20365A, 0xA9C4F4, 0xF2F6FF, 0x16213C);

    internal static readonly Mood[] All = [Dusk, Ember, Gold, Storm, Tide, Noon, Frost];
}

/// <summary>The silhouette on a poster's horizon.</summary>
public enum Skyline : byte { None, Hull, Ribs, Gate, Stacks, Masts }

/// <summary>A poster's background. The name seeds the shape of the ridges, and the mood and skyline if these are null.</summary>
public readonly record struct Scenery(string? Name, Mood? Mood = null, Skyline? Skyline = null);

/// <summary>Draws posters (landscapes with items) in the game's windows and for the generated art.</summary>
public static partial class Posters
{
    /// <summary>Lower posters have no skyline.</summary>
    const float MinForSkyline = 100;

    // The size of each SVG file in Skylines
    const float SkylineWidth = 120, SkylineHeight = 72;

    /// <param name="items">Up to three; the first is the large one.</param>
    /// <param name="isPortrait">The first item is a portrait, which is as high as the poster.</param>
    /// <param name="textWidth">The width of the caller's text at the left, if any. That side is darker, and the skyline begins after it.</param>
    public static void Draw(Painter painter, SKRect box, Scenery scenery, ReadOnlySpan<Sprite?> items, float textWidth, bool isPortrait = false)
    {
        // string.GetHashCode differs from run to run.
        var seed = (scenery.Name ?? "").Aggregate(17, static (hash, letter) => hash * 31 + letter & 0xFFFFFF);
        var mood = scenery.Mood ?? Mood.All[seed % Mood.All.Length];
        // The seed's remainder has picked the mood; its quotient picks a skyline from Hull to Masts.
        var skyline = scenery.Skyline ?? (Skyline)(1 + seed / Mood.All.Length % (int)Skyline.Masts);
        var h = box.Height;
        var random = new Random(seed);
        var focus = new Vector2(box.Right - Math.Max(.2f * box.Width, Math.Min(.55f * h, .3f * box.Width)), box.MidY);
        var saved = painter.Canvas.Save();
        painter.ClipTo(box, Theme.Corner);

        painter.Fill(box, mood.Horizon);
        painter.Polygon([new(box.Left, box.Top), new(box.Right, box.Top), new(box.Right, At(.8f)), new(box.Left, At(.8f))], mood.Top, mood.Horizon);
        painter.Rays(focus, 1.1f * h, mood.Sun);
        painter.Disc(focus, (items.IsEmpty ? .2f : .33f) * h, mood.Sun.Fade(items.IsEmpty ? .9f : .5f));
        Ridge(.78f, .35f);
        if (skyline != Skyline.None && h >= MinForSkyline)
        {
            var reachOfItems = items.Length switch { 0 => -.1f, 1 => .3f, _ => .62f };
            var right = focus.X - reachOfItems * h;
            var room = right - box.Left - textWidth;
            var height = Math.Clamp(Math.Min(.28f * box.Width, room * SkylineHeight / SkylineWidth), .55f * h, .8f * h);
            var left = Math.Max(right - height * SkylineWidth / SkylineHeight, box.Left + textWidth);
            var place = new SKRect(left, At(.88f) - height, left + height * SkylineWidth / SkylineHeight, At(.88f));
            DrawSkyline(painter, skyline, place, Land(.66f), Land(.80f));
        }
        Ridge(.88f, .66f);
        Ridge(.99f, .90f);
        if (textWidth > 0) Darken(painter, new(box.Left, box.Top, box.Left + .6f * box.Width, box.Bottom), mood.Dark);
        painter.Showpiece(items, focus, isPortrait ? h : .66f * h);
        painter.Canvas.RestoreToCount(saved);

        float At(float part) => box.Top + part * h;
        Color Land(float part) => Color.Mix(mood.Horizon, mood.Dark, part);

        void Ridge(float foot, float darkness)
        {
            List<Vector2> points = [new(box.Right + h, box.Bottom), new(box.Left, box.Bottom)];
            for (var x = box.Left; x < box.Right + h / 4; x += h / 4) points.Add(new(x, At(foot - .09f * random.NextSingle())));
            painter.Polygon([.. points], Land(darkness));
        }
    }

    /// <summary>Draws a poster as a PNG file. May be called on any thread.</summary>
    /// <param name="over">Draws the text over the left side.</param>
    public static byte[] Png(int width, int height, Scenery scenery, ReadOnlySpan<Sprite?> items, Action<SKCanvas>? over = null)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        var painter = new Painter();
        painter.Begin(surface.Canvas, 1);
        Draw(painter, SKRect.Create(width, height), scenery, items, over is null ? 0 : .46f * width);
        over?.Invoke(surface.Canvas);
        using var picture = surface.Snapshot();
        using var file = picture.Encode(SKEncodedImageFormat.Png, 100);
        return file.ToArray();
    }

    static void Darken(Painter painter, SKRect box, Color dark)
    {
        var pixels = painter.Pixels(box);
        using var shader = SKShader.CreateLinearGradient(
            new(pixels.Left, 0), new(pixels.Right, 0), [dark.Fade(.85f), dark.Transparent()], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        painter.Canvas.DrawRect(pixels, paint);
    }

    /// <summary>Draws a skyline from its SVG file, which has three paths: body, beams, lamps.</summary>
    /// <param name="tints">The colours of the paths; amber for those without one.</param>
    public static void DrawSkyline(Painter painter, Skyline skyline, SKRect box, params ReadOnlySpan<Color> tints)
    {
        using var reader = new StreamReader(typeof(Posters).Assembly.GetManifestResourceStream($"skyline/{skyline}".ToLowerInvariant())!);
        var saved = painter.Canvas.Save();
        painter.Canvas.Translate(box.Left * painter.Scale, box.Top * painter.Scale);
        painter.Canvas.Scale(box.Height / SkylineHeight * painter.Scale);
        foreach (var (i, outline) in PathData().Matches(reader.ReadToEnd()).Index())
        {
            using var path = SKPath.ParseSvgPathData(outline.Groups[1].Value);
            var color = i < tints.Length ? tints[i] : Theme.Amber;
            painter.FillShape(path, color, color);
        }
        painter.Canvas.RestoreToCount(saved);
    }

    [GeneratedRegex(" d=\"([^\"]+)\"")]
    private static partial Regex PathData();
}
