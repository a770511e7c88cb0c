/*
 * Builds square ground textures by packing four grey patterns into the channels of a PNG. Each
 * pattern is an array of Size * Size floats, row by row, made by Fill from a function of the pixel
 * or by painting strokes and pebbles over such a base. Patterns must repeat after Size pixels in
 * both directions, so noise, distances and painted shapes all wrap around the edges. Random
 * numbers come from fixed seeds, so the order in which they are drawn is part of the result.
 */
using System.Numerics;
using SkiaSharp;
using static Talveria.Art.Places.Noise;

namespace Talveria.Art.Places;

/// <summary>Draws the tiling textures of the ground. Each channel is the pattern of one material, and decides how it blends with the others.</summary>
static class Patterns
{
    const int Size = 256;

    /// <summary>
    /// The order of the arguments is the order of the channels: here grass is red, earth green,
    /// paving blue and sand alpha.
    /// </summary>
    public static byte[] Town() => Pack(Grass(), Earth(), Paving(), Sand());

    public static byte[] Field() => Pack(Grass(), Earth(), Rock(), Sand());

    public static byte[] Snow() => Pack(Drifts(), Earth(), Rock(), Ice());

    public static byte[] Salt() => Pack(Sand(), Earth(), Paving(), Drifts());

    public static byte[] Seabed() => Pack(Sand(), Earth(), Rock(), Drifts());

    public static byte[] Deck() => Pack(Sand(), Earth(), Boards(), Drifts());

    // The alpha channel holds the fourth pattern, so the colours must not be premultiplied.
    static byte[] Pack(params float[][] patterns)
    {
        var bytes = new byte[Size * Size * 4];
        // Byte i belongs to channel i % 4 of pixel i / 4: byte 1030 is the blue of pixel 257, at x
        // 1 and y 1. Values outside 0 to 1 are clamped, so patterns may overshoot.
        for (var i = 0; i < bytes.Length; i++)
            bytes[i] = (byte)Math.Clamp(MathF.Round(patterns[i % 4][i / 4] * 255), 0, 255);
        var info = new SKImageInfo(Size, Size, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using var data = SKData.CreateCopy(bytes);
        using var image = SKImage.FromPixels(info, data);
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    /// <summary>
    /// Rows run in parallel, so the function must not change shared state. Patterns that need a
    /// Random draw from it before or after Fill, not inside.
    /// </summary>
    static float[] Fill(Func<int, int, float> value)
    {
        var pixels = new float[Size * Size];
        Parallel.For(0, Size, y =>
        {
            for (var x = 0; x < Size; x++)
                pixels[y * Size + x] = value(x, y);
        });
        return pixels;
    }

    // Tiling noise with the given number of bumps across the texture.
    static float Waves(float x, float y, int waves, int seed) => At(x, y, (float)Size / waves, seed, waves);

    // Short strokes in roughly the same direction.
    static float[] Grass()
    {
        var pixels = Fill((_, _) => .42f);
        var random = new Random(1);
        for (var stroke = 0; stroke < 2600; stroke++)
        {
            var x = random.NextSingle() * Size;
            var y = random.NextSingle() * Size;
            var length = 9 + 12 * random.NextSingle();
            // Between 50 and 90 degrees.
            var angle = (70 + 40 * (random.NextSingle() - .5f)) * MathF.PI / 180;
            var value = .28f + .55f * random.NextSingle();
            // Steps shorter than a pixel leave no gaps in a slanted stroke. They also hit some
            // pixels repeatedly, and each hit moves the pixel 45% closer to the stroke's value, so
            // two hits cover about 70%.
            for (var along = 0f; along < length; along += .7f)
            {
                // The stroke tapers from 3 pixels wide to 1.
                var half = Lerp(1.5f, .5f, along / length);
                for (var across = -half; across <= half; across += .8f)
                {
                    var px = Wrap(x + MathF.Cos(angle) * along - MathF.Sin(angle) * across);
                    var py = Wrap(y + MathF.Sin(angle) * along + MathF.Cos(angle) * across);
                    ref var pixel = ref pixels[py * Size + px];
                    pixel = Lerp(pixel, value, .45f);
                }
            }
        }
        return pixels;
    }

    static float[] Earth()
    {
        var pixels = Fill((x, y) => .5f + .22f * Waves(x, y, 8, 2) + .18f * Waves(x, y, 24, 3));
        var random = new Random(2);
        for (var pebble = 0; pebble < 90; pebble++)
        {
            var x = random.NextSingle() * Size;
            var y = random.NextSingle() * Size;
            var radius = 2 + 4 * random.NextSingle();
            var value = .62f + .25f * random.NextSingle();
            // The margin of 2 makes room for the shadow, which is the pebble's circle moved 1.5
            // pixels along y.
            for (var dy = -radius - 2; dy <= radius + 2; dy++)
            {
                for (var dx = -radius - 2; dx <= radius + 2; dx++)
                {
                    var distance = MathF.Sqrt(dx * dx + dy * dy);
                    var shadowDistance = MathF.Sqrt(dx * dx + (dy - 1.5f) * (dy - 1.5f));
                    ref var pixel = ref pixels[Wrap(y + dy) * Size + Wrap(x + dx)];
                    // The pebble is tested first, so that its shadow shows only where it sticks
                    // out. With radius 4, the pixel 5 below the middle is outside the pebble, but
                    // 3.5 from the shadow's middle, and turns dark.
                    if (distance < radius)
                        pixel = value;
                    else if (shadowDistance < radius)
                        pixel = .32f;
                }
            }
        }
        return pixels;
    }

    static float[] Paving()
    {
        const int Rows = 8;
        const float High = (float)Size / Rows;
        var random = new Random(3);
        // The arrays must be made here: a lazy query would draw new random numbers for every
        // pixel, and from several threads.
        var rows = Enumerable.Range(0, Rows).Select(_ =>
        {
            // The upper bound is exclusive, so a row has 6 or 7 stones.
            var count = random.Next(6, 8);
            var shift = random.NextSingle() * Size;
            return Enumerable.Range(0, count).Select(i =>
                (Start: shift + (i + .24f * (random.NextSingle() - .5f)) * Size / count, Value: .42f + .36f * random.NextSingle())).ToArray();
        }).ToArray();
        return Fill((x, y) =>
        {
            var row = rows[(int)(y / High)];
            // A stone reaches from its Start to the next one, so the pixel belongs to the stone
            // whose Start is the shortest way back, around the edge if need be.
            var stone = row.MinBy(stone => DistanceRight(stone.Start, x));
            var side = MathF.Min(DistanceRight(stone.Start, x), row.Min(next => DistanceRight(x, next.Start)));
            var joint = MathF.Min(side, MathF.Min(y % High, High - y % High));
            // Up to 1.3 pixels from an edge is pure joint, and from 3.3 pixels pure stone.
            return Lerp(.08f, stone.Value + .1f * Waves(x, y, 24, 4), SmoothStep((joint - 1.3f) / 2));
        });

        // The way from one position to another in the direction of growing x, across the edge:
        // from 250 to 10 it is 16. Starts beyond Size work too.
        static float DistanceRight(float from, float to) => ((to - from) % Size + Size) % Size;
    }

    // Boards half a cell wide and as long as the texture, with staggered joints.
    static float[] Boards() => Fill((x, y) =>
    {
        const int Wide = Size / 8;
        var board = x / Wide;
        // Each board's hash moves its end joint to another place along y.
        var along = Wrap(y + Hash(board, 0, 10) * Size);
        var joint = Math.Min(Math.Min(x % Wide, Wide - x % Wide), Math.Min(along, Size - along));
        // Multiplying x by 8 squeezes the noise across the board, which leaves streaks along it.
        // Eight whole repeats fit the width, so it still tiles.
        return Lerp(.05f, .42f + .3f * Hash(board, 1, 10) + .16f * Waves(x * 8, y, 6, 11), SmoothStep((joint - .8f) / 2));
    });

    /// <summary>
    /// Ten whole ripples fit along y, which keeps the sine seamless. The noise bends them by up to
    /// 13 pixels.
    /// </summary>
    static float[] Sand() => Fill((x, y) =>
        .5f + .13f * MathF.Sin((y + 26 * Waves(x, y, 3, 5)) * 10 * 2 * MathF.PI / Size) + .12f * Waves(x, y, 64, 6));

    /// <summary>
    /// About one pixel in 300 is a bright speck.
    /// </summary>
    static float[] Drifts() => Fill((x, y) =>
        .5f + .34f * Waves(x, y, 4, 7) + .2f * Waves(x, y, 12, 8) + (Hash(x, y, 9) < 1 / 300f ? .35f : 0));

    static float[] Rock() => Cracks(34, low: .40f, high: .72f, border: .15f, seed: 5);

    static float[] Ice() => Cracks(34, low: .41f, high: .49f, border: .78f, seed: 6);

    // Voronoi cells in random greys from low to high, with borders of another grey.
    static float[] Cracks(int cells, float low, float high, float border, int seed)
    {
        var random = new Random(seed);
        var points = Enumerable.Range(0, cells)
            .Select(_ => (At: new Vector2(random.NextSingle(), random.NextSingle()) * Size, Value: Lerp(low, high, random.NextSingle()))).ToArray();
        return Fill((x, y) =>
        {
            var first = float.MaxValue;
            var second = float.MaxValue;
            var value = 0f;
            foreach (var point in points)
            {
                var dx = MathF.Abs(point.At.X - x);
                var dy = MathF.Abs(point.At.Y - y);
                // Measures the shorter way around the texture on each axis: 10 and 250 are 16
                // apart, not 240.
                var distance = new Vector2(MathF.Min(dx, Size - dx), MathF.Min(dy, Size - dy)).Length();
                if (distance < first)
                {
                    // The former nearest point becomes the second, so this must come before first
                    // is overwritten.
                    second = first;
                    first = distance;
                    value = point.Value;
                }
                else if (distance < second)
                    second = distance;
            }
            // The two distances are equal on the line between two cells. A difference up to 1
            // gives the border, from 3 on the cell's own grey.
            return Lerp(border, value, SmoothStep((second - first - 1) / 2));
        });
    }

    /// <summary>
    /// Floor and the added Size handle negative positions: -0.5 becomes -1 and then 255, where a
    /// plain cast would give 0.
    /// </summary>
    static int Wrap(float at) => ((int)MathF.Floor(at) % Size + Size) % Size;
}
