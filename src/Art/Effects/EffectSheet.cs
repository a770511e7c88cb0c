/*
 * Computes where the particles of effect templates are at one chosen moment, without stepping
 * through time, and paints them with Skia. The public Draw lays out the grid and moves the canvas
 * origin to a ground point in the tile; the private Draw handles one component of an effect, and
 * Color and Sprite tint and paint its pictures. The input is the JSON that EffectBook makes, so a
 * property renamed there must be renamed here too.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;

namespace Talveria.Art.Effects;

/// <summary>Draws a contact sheet of Effects.txt. Each effect is shown a moment after its start, roughly as in the game.</summary>
static class EffectSheet
{
    const int TileSize = 240;
    const int Columns = 8;

    // Pixels per cell of the world, and the factor by which the tilted view shortens depth and height.
    const float PixelsPerCell = 52, Tilt = .7071f;

    static readonly Dictionary<string, SKBitmap> s_sprites = Sprites.All().ToDictionary(), s_decals = Decals.All().ToDictionary();

    public static SKBitmap Draw()
    {
        // DistinctBy keeps the first entry of a family, so that entry's colour is the one shown.
        var families = EffectBook.Names.DistinctBy(effect => effect.Family).ToArray();
        // The division rounds up to whole rows: 17 families give (17 + 7) / 8 = 3 rows, a sheet of
        // 1920 by 720 pixels.
        var sheet = new SKBitmap(TileSize * Columns, TileSize * ((families.Length + Columns - 1) / Columns));
        using var canvas = new SKCanvas(sheet);
        canvas.Clear(new SKColor(0x6b, 0x7d, 0x55));
        using var font = new SKFont(SKTypeface.Default, 13);
        using var ink = new SKPaint { Color = SKColors.White };
        for (var i = 0; i < families.Length; i++)
        {
            var corner = new SKPoint(i % Columns * TileSize, i / Columns * TileSize);
            canvas.Save();
            // Clipping comes before Translate because the rectangle is in sheet coordinates. It
            // keeps wide effects out of neighbouring tiles.
            canvas.ClipRect(SKRect.Create(corner.X, corner.Y, TileSize, TileSize));
            canvas.Translate(corner.X + TileSize / 2, corner.Y + TileSize * .78f);
            foreach (var child in EffectBook.Make(families[i].Family, "", families[i].Color)["children"]!.AsArray())
            {
                foreach (var component in child!["components"]?.AsArray() ?? [])
                    Draw(canvas, component!.AsObject(), child["position"] is JsonArray at ? Number(at[1]) : 0);
            }
            canvas.DrawText(families[i].Family, -TileSize / 2 + 8, TileSize * .2f, SKTextAlign.Left, font, ink);
            canvas.Restore();
        }
        return sheet;
    }

    static void Draw(SKCanvas canvas, JsonObject component, float up)
    {
        if ((string?)component["type"] == "Decal")
        {
            var half = Number(component["width"]) / 2 * PixelsPerCell;
            Sprite(canvas, s_decals, component, SKRect.Create(-half, -half * Tilt, half * 2, half * 2 * Tilt),
                0, SKColor.Parse(AlphaFirst((string)component["color"]!)));
        }
        // Invisible emitters only keep an effect alive until its decals have faded.
        if ((string?)component["type"] != "Emitter" || component["shows"] is not null)
            return;

        // The fixed seed repeats the same random values on each call, so a change in the picture
        // comes from a change in the effect.
        var random = new Random(5);
        var count = (int)Number(component["count"]);
        var birth = Number(component["birth"]);
        var delay = Number(component["delay"]);
        var loops = component["loop"] is not null;
        var life = Pair(component["life"]);
        var size = Pair(component["size"]);
        var start = Pair(component["start"]);
        var speed = Pair(component["speed"]);
        var pull = Number(component["pull"]);
        var tall = Number(component["long"]);
        // After 20 seconds, a looping emitter has spawned all its particles.
        var now = loops ? 20 : delay + birth * .7f + .12f;
        for (var i = 0; i < count; i++)
        {
            var span = life.X + (life.Y - life.X) * random.NextSingle();
            // Births are spread evenly over the birth time. With delay 0, birth 1 and 10
            // particles, now is .82: particle 8 has age .02, and particle 9 has age -.08 and is
            // skipped below.
            var age = now - delay - birth * i / count;
            age = loops ? age % span : age;
            var angle = random.NextSingle() * MathF.Tau;
            var outward = .6f + .8f * random.NextSingle();
            var rise = .6f + .8f * random.NextSingle();
            // The square root spreads the starting points evenly over the disc; without it they
            // would crowd at the centre.
            var far = MathF.Sqrt(random.NextSingle());
            // The skip stands after the last random draw, so a hidden particle does not shift the
            // values of those that follow.
            if (age < 0 || age > span)
                continue;
            var t = age / span;
            var flat = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * (start.X * far + speed.X * outward * age)
                + new Vector2(Number(component["wind"]) * age, 0);
            var height = up + start.Y + speed.Y * rise * age + pull * age * age / 2;
            // Screen y grows downwards, so height is subtracted: one cell up is 52 * .7071, about
            // 37 pixels.
            var at = new SKPoint(flat.X * PixelsPerCell, (flat.Y * Tilt - height * Tilt) * PixelsPerCell);
            var wide = (size.X + (size.Y - size.X) * t) * PixelsPerCell;
            var flight = new Vector2(MathF.Cos(angle) * speed.X * outward, MathF.Sin(angle) * speed.X * outward * Tilt - (speed.Y * rise + pull * age) * Tilt);
            // Long sprites turn to point along their flight on the screen, clockwise from up:
            // flight to the right gives 90. Near standstill there is no direction to follow.
            var turn = tall > 1.2f && component["upright"] is null && flight.Length() > .01f ? MathF.Atan2(flight.X, -flight.Y) * 180 / MathF.PI : 0;
            canvas.Save();
            canvas.Translate(at.X, at.Y);
            Sprite(canvas, s_sprites, component, SKRect.Create(-wide / 2, -wide * tall / 2, wide, wide * tall), turn, Color(component, t));
            canvas.Restore();
        }
    }

    /// <summary>
    /// Blends three keys, at t = 0, .5 and 1, so both arrays need at least three entries. At t =
    /// .75, from is 1 and part is .5, halfway between the last two. Opacity comes from "alphas"
    /// alone.
    /// </summary>
    static SKColor Color(JsonObject emitter, float t)
    {
        var colors = emitter["colors"]!.AsArray();
        var alphas = emitter["alphas"]!.AsArray();
        var (from, part) = t < .5f ? (0, t * 2) : (1, t * 2 - 1);
        var a = SKColor.Parse((string)colors[from]!);
        var b = SKColor.Parse((string)colors[from + 1]!);
        var alpha = Number(alphas[from]) + (Number(alphas[from + 1]) - Number(alphas[from])) * part;
        return new SKColor(Mix(a.Red, b.Red), Mix(a.Green, b.Green), Mix(a.Blue, b.Blue), (byte)(255 * alpha));

        byte Mix(byte x, byte y) => (byte)(x + (y - x) * part);
    }

    static void Sprite(SKCanvas canvas, Dictionary<string, SKBitmap> pictures, JsonObject component, SKRect place, float turn, SKColor color)
    {
        using var paint = new SKPaint
        {
            ColorFilter = SKColorFilter.CreateBlendMode(color, SKBlendMode.Modulate),
            BlendMode = (string?)component["blend"] == "add" ? SKBlendMode.Plus : SKBlendMode.SrcOver,
        };
        // This changes the caller's canvas. Particles are drawn between Save and Restore, and
        // decals pass a turn of 0.
        canvas.RotateDegrees(turn);
        using var image = SKImage.FromBitmap(pictures[(string)component["sprite"]!]);
        canvas.DrawImage(image, place, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
    }

    // Templates use #rrggbbaa, Skia #aarrggbb.
    static string AlphaFirst(string color) => color.Length == 9 ? $"#{color[7..]}{color[1..7]}" : color;

    static float Number(JsonNode? node) => node is null ? 0 : (float)node.GetValue<double>();

    /// <summary>
    /// Unlike Number, this fails on a missing node, so emitters must have life, size, start and
    /// speed.
    /// </summary>
    static Vector2 Pair(JsonNode? node) => new(Number(node![0]), Number(node[1]));
}
