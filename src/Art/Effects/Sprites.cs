using SkiaSharp;
using static System.MathF;

namespace Talveria.Art.Effects;

/// <summary>The seven shapes that all particles are made of, white with their shape in alpha.</summary>
static class Sprites
{
    const int Size = 128, Gap = 4;

    static readonly (string Name, Func<float, float, float> Alpha)[] Shapes =
    [
        ("dot", (u, v) => Square(1 - Length(u, v))),
        ("flame", Flame),
        ("puff", (u, v) => Soft(1 - .10f * Sin(5 * Atan2(v, u)) - .1f, .2f, Length(u, v))),
        ("star", (u, v) => Soft(.75f, .25f, Pow(Abs(u), .55f) + Pow(Abs(v), .55f))),
        ("shard", (u, v) => Soft(.92f, .08f, 1.6f * Abs(u) + Abs(v))),
        ("plus", (u, v) => Soft(.27f, .05f, Max(Min(Abs(u), Abs(v)), Max(Abs(u), Abs(v)) - .65f))),
        ("streak", (u, v) => Math.Max(0, 1 - Abs(u)) * Soft(.6f, .4f, Abs(v))),
    ];

    public static void AddTo(Bundle bundle) => Atlas.Add(bundle, "Sprites", Gap, [.. Shapes.Select(shape => (shape.Name, Draw(shape.Alpha)))]);

    public static SKBitmap? Find(string name) => Shapes.FirstOrDefault(shape => shape.Name == name).Alpha is { } alpha ? Draw(alpha) : null;

    public static SKBitmap Draw(Func<float, float, float> alpha, int size = Size) =>
        Atlas.Paint(size, (u, v) => new SKColor(255, 255, 255, (byte)Math.Clamp(255 * alpha(u, v), 0, 255)));

    /// <summary>1 up to an edge, 0 when it is passed by "width".</summary>
    public static float Soft(float edge, float width, float at) => Math.Clamp(1 - (at - edge) / width, 0, 1);

    public static float Length(float u, float v) => Sqrt(u * u + v * v);

    static float Square(float x) => x > 0 ? x * x : 0;

    // A leaf that stands on its round end.
    static float Flame(float u, float v)
    {
        var y = (v + 1) / 2;
        var half = 1.55f * Sqrt(Math.Max(0, y)) * Pow(Math.Max(0, 1 - y), 1.15f);
        return half <= 0 ? 0 : Soft(.7f, .3f, Abs(u) / half);
    }
}
