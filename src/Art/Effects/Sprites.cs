/*
 * Each particle shape is a function from a point (u, v) to an opacity. The formulas put 0 at the
 * centre, the edges at -1 and 1, and v = 1 at the top. Draw turns such a function into a white
 * bitmap through SpriteAtlas.Paint, and All joins these bitmaps with those of DrawnSprites for
 * AddTo to pack.
 */
using SkiaSharp;
using static System.MathF;

namespace Talveria.Art.Effects;

/// <summary>Draws the sprites of particles, in white or grey so that they can be tinted.</summary>
static class Sprites
{
    const int Size = 128, Gap = 4;

    /// <summary>
    /// In "plus", for example, the arms are .27 wide to each side and reach .65 + .27 = .92.
    /// </summary>
    static readonly (string Name, Func<float, float, float> Alpha)[] s_shapes =
    [
        ("dot", (u, v) => Square(1 - Length(u, v))),
        ("flame", Flame),
        ("puff", (u, v) => SoftEdge(.76f - .08f * Sin(5 * Atan2(v, u)), .16f, Length(u, v))),
        ("star", (u, v) => SoftEdge(.75f, .25f, Pow(Abs(u), .55f) + Pow(Abs(v), .55f))),
        ("shard", (u, v) => SoftEdge(.92f, .08f, 1.6f * Abs(u) + Abs(v))),
        ("plus", (u, v) => SoftEdge(.27f, .05f, Max(Min(Abs(u), Abs(v)), Max(Abs(u), Abs(v)) - .65f))),
        ("streak", (u, v) => Math.Max(0, 1 - Abs(u)) * SoftEdge(.6f, .4f, Abs(v))),
        ("ring", Ring),
        ("arc", Arc),
        ("burst", Burst),
        ("drop", (u, v) => Flame(u, -v)),
        ("lance", (u, v) => SoftEdge(.55f, .45f, Abs(u) / Math.Max(.001f, v > .35f ? (1 - v) / .65f : (1 + v) / 1.35f))),
        ("beam", (u, v) => SoftEdge(.35f, .65f, Abs(u)) * SoftEdge(-.3f, 1.3f, v) * SoftEdge(.86f, .14f, -v + .1f * u * u)),
        ("bubble", Bubble),
    ];

    public static void AddTo(Bundle bundle) => SpriteAtlas.Add(bundle, "Sprites", Gap, All());

    public static (string Name, SKBitmap Picture)[] All() => [.. s_shapes.Select(shape => (shape.Name, Draw(shape.Alpha))), .. DrawnSprites.All()];

    /// <summary>
    /// Shapes may return values outside 0 to 1, because the clamp here limits them.
    /// </summary>
    public static SKBitmap Draw(Func<float, float, float> alpha, int size = Size) =>
        SpriteAtlas.Paint(size, (u, v) => new SKColor(255, 255, 255, (byte)Math.Clamp(255 * alpha(u, v), 0, 255)));

    /// <summary>1 up to the edge, then falling to 0 within "width".</summary>
    public static float SoftEdge(float edge, float width, float at) => Math.Clamp(1 - (at - edge) / width, 0, 1);

    public static float Length(float u, float v) => Sqrt(u * u + v * v);

    /// <summary>
    /// Negative input gives 0, or "dot" would grow opaque again beyond radius 1.
    /// </summary>
    static float Square(float x) => x > 0 ? x * x : 0;

    // A ring that is sharp outside and fades inwards.
    public static float Ring(float u, float v)
    {
        var r = Length(u, v);
        // A thin line at radius .91, or a glow that rises from 0 at .6 to .6 at .9, whichever is
        // stronger.
        return SoftEdge(.94f, .04f, r) * Math.Max(SoftEdge(.04f, .03f, Abs(r - .91f)), .6f * Square((r - .6f) / .3f));
    }

    // The trail of a sword swing: a crescent that is brightest at its outer edge.
    static float Arc(float u, float v)
    {
        // Thickest (.46) at the top, and 0 from 1.9 radians to either side.
        var thick = .46f * Square(1 - Square(Abs(Atan2(u, v)) / 1.9f));
        var depth = .96f - Length(u, v);
        // The check avoids a division by zero, and the last factor fades the thin tips.
        return thick <= 0 ? 0 : SoftEdge(0, .025f, -depth) * SoftEdge(.4f, .6f, depth / thick) * Math.Min(1, thick * 14);
    }

    static float Burst(float u, float v)
    {
        // Runs from 5 to 15, so it stays positive for % and gives ten spikes, long and short in
        // turn.
        var turn = (Atan2(v, u) / Tau + 1) * 10;
        var reach = (int)turn % 2 == 0 ? .96f : .66f;
        return SoftEdge(.26f + (reach - .26f) * Pow(1 - Abs(turn % 1 - .5f) * 2, 1.7f), .04f, Length(u, v));
    }

    static float Bubble(float u, float v) =>
        SoftEdge(.93f, .04f, Length(u, v)) * (.12f + .88f * Pow(Length(u, v) / .93f, 6) + .8f * SoftEdge(.1f, .08f, Length(u + .4f, v - .45f)));

    // A leaf shape, round at the bottom and pointed at the top.
    static float Flame(float u, float v)
    {
        var y = (v + 1) / 2;
        // Max keeps Sqrt and Pow from returning NaN when v lies outside -1 to 1.
        var half = 1.55f * Sqrt(Math.Max(0, y)) * Pow(Math.Max(0, 1 - y), 1.15f);
        return half <= 0 ? 0 : SoftEdge(.7f, .3f, Abs(u) / half);
    }
}
