/*
 * Paints the ground sprites from formulas and passes them to SpriteAtlas as named pictures. Each
 * table entry pairs a name with a painter, which works out one point at a time from u and v, with
 * 0 at the centre and edges at -1 and 1. Mosaic and Rug return a colour with alpha, the other
 * painters a single strength. Fold repeats a shape around the centre, and Band and SoftEdge give
 * it soft borders. No state passes from one point to the next.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Art.Models;
using Talveria.Art.Places;
using static System.MathF;
using static Talveria.Art.Effects.Sprites;

namespace Talveria.Art.Effects;

/// <summary>Draws the sprites of decals, which lie on the ground.</summary>
static class Decals
{
    /// <summary>
    /// The sizes 252 and 508 below are 256 and 512 less twice this gap, so they must change
    /// together with it.
    /// </summary>
    const int Gap = 2;

    // With their gaps, four decals of 252 pixels or two of 508 fill a row of the atlas.
    static readonly (string Name, Func<SKBitmap> Draw)[] s_all =
    [
        ("mosaic", () => SpriteAtlas.Paint(508, Mosaic)),
        ("rug", () => SpriteAtlas.Paint(128, Rug)),
        ("dart", () => Draw(Dart, 64)),
        ("foot", () => Draw(Foot, 64)),
        ("frost", () => Draw(Frost, 252)),
        ("blob", () => Draw((u, v) => Pow(Math.Max(0, 1 - Length(u, v)), 1.3f), 64)),
        ("pool", () => Draw((u, v) => Pow(Math.Max(0, 1 - Length(u, v)), 2), 128)),
        ("ring", () => Draw(TargetRing, 252)),
        ("circle", () => Draw((u, v) => Band(Length(u, v), .9f, .03f) + .12f * SoftEdge(.88f, .02f, Length(u, v)) * Length(u, v), 252)),
        ("rune", () => Draw(Rune, 508)),
        ("shock", () => Draw(Sprites.Ring, 252)),
        ("crack", () => Draw(Crack, 252)),
        ("whirl", () => Draw(Whirl, 252)),
        ("compass", () => Draw(Compass, 252)),
    ];

    public static void AddTo(Bundle bundle) => SpriteAtlas.Add(bundle, "Decals", Gap, All());

    public static (string Name, SKBitmap Picture)[] All() => [.. s_all.Select(decal => (decal.Name, decal.Draw()))];

    /// <summary>
    /// Full strength within half of the middle, then a soft fall to 0. Band(r, .86f, .045f) is a
    /// ring from radius .815 to .905.
    /// </summary>
    static float Band(float at, float middle, float half) => SoftEdge(half, .014f, Abs(at - middle));

    // A ring with four gaps, and four darts that point to its centre.
    static float TargetRing(float u, float v)
    {
        var r = Length(u, v);
        var a = Atan2(v, u);
        var quarter = Abs(Fold(a, PI / 2));
        // Both arguments are negated to turn the edge round: the ring shows only where quarter
        // exceeds .14, which leaves gaps of about 16 degrees.
        var band = Band(r, .86f, .045f) * SoftEdge(-.14f, .03f, -quarter);
        // Multiplying by r turns the angle into a length. The half width grows from .01 at radius
        // .56 to .226 at .8, so the tip points inwards.
        var dart = r is > .56f and < .8f ? SoftEdge(.01f + .9f * (r - .56f), .02f, quarter * r) : 0;
        return Math.Clamp(band + dart + .16f * SoftEdge(.06f, .2f, Abs(r - .72f)), 0, 1);
    }

    static float Rune(float u, float v)
    {
        var r = Length(u, v);
        var a = Atan2(v, u);
        // The last ring is a wavy line of 18 waves that swings between radius .835 and .905,
        // inside the two outer circles.
        var rings = Band(r, .95f, .012f) + Band(r, .79f, .010f) + Band(r, .30f, .010f) + Band(r, .87f + .035f * Sin(18 * a), .010f);
        // Eight spokes, widest at radius .54 and almost closed at .32 and .77. Subtracting an
        // angle that grows with r bends them.
        var spoke = r is > .32f and < .77f ? SoftEdge(.045f * (1 - Abs(r - .54f) / .23f), .014f, Abs(Fold(a - 1.9f * (r - .3f), PI / 4)) * r) : 0;
        return Math.Clamp(rings + spoke + .16f * Math.Max(0, 1 - r), 0, 1);
    }

    // Nine cracks that zigzag outwards and become thinner.
    static float Crack(float u, float v)
    {
        var r = Length(u, v);
        // Runs from 4.5 to 13.5, so the cast and the remainders below never see a negative number.
        // Both ends fall in the middle of crack 4, so no seam shows.
        var a = (Atan2(v, u) / Tau + 1) * 9;
        var split = (int)a % 9;
        var step = r * 6;
        // The sideways shift is interpolated between random values at every sixth of the radius,
        // which makes the straight pieces of the zigzag.
        var bend = .5f * (float.Lerp(Noise.Hash(split, (int)step, 14), Noise.Hash(split, (int)step + 1, 14), step % 1) - .5f);
        // Reaches 0 at the crack's own length, between .7 and .98 for hashes from 0 to 1. Beyond
        // it the soft edge must be skipped, or a blurred line would go on.
        var half = .055f * (1 - r / (.7f + .28f * Noise.Hash(split, 0, 15)));
        return Math.Max(half <= 0 ? 0 : SoftEdge(half, .012f, Abs(a % 1 - .5f - bend) * Tau / 9 * r), SoftEdge(.1f, .1f, r));
    }

    static float Whirl(float u, float v)
    {
        const float Rim = .96f;
        var r = Length(u, v);
        // Four arms, twisted by 4.2 radians per unit of radius. Their half width is an angle,
        // greatest midway at .27 and below 0 at the centre and rim.
        return r < Rim ? SoftEdge(.3f * Sin(PI * r / Rim) - .03f, .08f, Abs(Fold(Atan2(v, u) + 4.2f * r, PI / 2))) : 0;
    }

    static float Compass(float u, float v)
    {
        var r = Length(u, v);
        var a = Atan2(v, u);
        // Four long points, four short ones turned by 45 degrees, and 32 tick marks. They overlap
        // near the centre, hence the clamp.
        return Math.Clamp(Band(r, .93f, .018f) + Band(r, .62f, .008f) + Point(a, .9f) + Point(a + PI / 4, .6f)
            + Band(r, .85f, .035f) * SoftEdge(.008f, .01f, Abs(Fold(a, PI / 16))), 0, 1);

        // One half of each point is paler.
        float Point(float angle, float reach)
        {
            var side = Fold(angle, PI / 2);
            // The width shrinks with the distance along the point's axis, not with r, which keeps
            // the sides straight.
            return SoftEdge(.16f * (reach - r * Cos(side)) - .01f, .012f, r * Abs(Sin(side))) * (side > 0 ? 1 : .5f);
        }
    }

    static float Frost(float u, float v)
    {
        var r = Length(u, v);
        // Runs from 6 to 18, so it stays positive. The whole part picks one of twelve spikes, the
        // fraction the place across it.
        var a = Atan2(v, u) / (2 * PI) * 12 + 12;
        var spike = (int)Floor(a) % 12;
        var length = .6f + .38f * Noise.Hash(spike, 0, 11);
        var across = Abs(a - Floor(a) - .5f) * 2;
        // Spikes touch at the centre and narrow to .08 of their sector at the tip. The centre is
        // faint, because opacity rises from .15 with r.
        return r > length ? 0 : SoftEdge(1 - r / length * .92f, .12f, across) * Math.Clamp(r * 1.4f + .15f, 0, 1) * .9f;
    }

    // A direction arrow for streets.
    static float Dart(float u, float v) => Band(v + Abs(u) * .9f, .5f, .24f) * SoftEdge(.8f, .03f, Abs(u));

    static float Foot(float u, float v) => Math.Max(Sole(u + .3f, v - .42f), Sole(u - .3f, v + .42f));

    static float Sole(float u, float v) => .8f * SoftEdge(1, .35f, Length(u / .2f, v / .38f));

    static SKColor Mosaic(float u, float v)
    {
        var r = Length(u, v);
        var a = Atan2(v, u);
        var color = Palette.Linear("#d4c2a6");

        // A star with eight points, which end at radius 0.84. Each point has a light and a dark half.
        var side = Fold(a, PI / 4);
        // Folding and Abs map all sixteen half points onto one, so a single edge from tip to
        // valley decides what is inside.
        var tip = new Vector2(.84f, 0);
        var valley = new Vector2(.42f * Cos(PI / 8), .42f * Sin(PI / 8));
        var at = new Vector2(r * Cos(side), r * Abs(Sin(side)));
        var inside = (valley.X - tip.X) * (at.Y - tip.Y) - (valley.Y - tip.Y) * (at.X - tip.X) > 0;
        if (r > .42f && inside)
            color = Palette.Linear(side > 0 ? "#8ca1a3" : "#a8b3ab");

        // Twelve rings of stones, each offset from the next.
        var ring = (int)(r * 12);
        // More stones in outer rings keep their widths similar: ring 5 has 22, ring 10 has 44. The
        // count must be whole for the pattern to close around the circle.
        var stones = Math.Max(5, (int)(ring * 4.4f));
        var along = (a / (2 * PI) + 1 + .37f * ring) * stones % 1;
        // The distance to the nearest joint, radial or sideways, both measured in units of the
        // radius so that joints are equally wide.
        var joint = Math.Min(Math.Min(r * 12 % 1, 1 - r * 12 % 1) / 12, Math.Min(along, 1 - along) * 2 * PI * r / stones);
        var shade = .97f + .06f * Noise.Hash(ring, (int)((a / (2 * PI) + 1 + .37f * ring) * stones), 12);

        // The rim replaces colour, joint and shade from above, so it must come after them. It has
        // 32 bricks, every fourth one darker.
        if (r > .9f)
        {
            var brick = (a / (2 * PI) + 1) * 32;
            color = Palette.Linear((int)brick % 4 == 0 ? "#998f85" : "#bd9975");
            joint = Math.Min(Math.Min(brick % 1, 1 - brick % 1) * 2 * PI * r / 32, r - .9f);
            shade = 1;
        }
        color *= shade * (1 - .14f * SoftEdge(.004f, .004f, joint));
        return Color(color, SoftEdge(.97f, .02f, r));
    }

    // Grey, to be tinted with the merchant's colour: a bright hem, a dark frame and a diamond.
    static SKColor Rug(float u, float v)
    {
        var edge = Math.Max(Abs(u), Abs(v));
        var diamond = Abs(u) + Abs(v);
        // Adding 24 keeps the cell numbers positive. A cast of negative values would round towards
        // 0 and double the middle cells.
        var grain = .96f + .08f * Noise.Hash((int)(u * 24 + 24), (int)(v * 24 + 24), 13);
        return Color(new Vector3(Grey() * grain), edge > .98f ? 0 : 1);

        float Grey()
        {
            // The first match wins, so the limits must stay in this order, from the hem inwards
            // and from the inner diamond outwards.
            if (edge > .93f) return 1;
            if (edge > .80f) return .42f;
            if (diamond < .34f) return .95f;
            return diamond < .5f ? .5f : .74f;
        }
    }

    static SKColor Color(Vector3 linear, float alpha) => Palette.ToPixel(linear).WithAlpha((byte)(255 * alpha));

    // The signed distance from an angle to the nearest multiple of a step.
    static float Fold(float angle, float step) => angle - step * Round(angle / step);
}
