using SkiaSharp;

namespace Talveria.Engine;

partial class Posters
{
    // Each point of the star has a bright and a dark side, as if lit from the left.
    static readonly Color[] s_sides =
    [
        Theme.AmberLow, Theme.Hex(0xB9761F), Theme.AmberLow, Theme.Hex(0xB9761F),
        Theme.AmberHigh, Theme.AmberEdge, Theme.AmberHigh, Theme.AmberEdge,
    ];

    /// <summary>The game's logo: a star with four points in a lozenge.</summary>
    /// <param name="size">The star's size, from 0 to 1.</param>
    /// <param name="turn">The star's rotation in radians.</param>
    public static void DrawLogo(Painter painter, SKRect box, float size = 1, float turn = 0)
    {
        var half = Math.Min(box.Width, box.Height) / 2;
        painter.Lozenge(new(box.MidX, box.MidY), 2 * half - 3, Theme.Hex(0x1F2A36), Theme.Hex(0x1F2A36), Theme.Bone, 2);
        for (var i = 0; i < 8; i++)
        {
            // A triangle between the centre, a tip and the notch beside it, clockwise from the top.
            using var builder = new SKPathBuilder();
            builder.AddPoly([Point(0, 0), Corner(i), Corner(i + 1)], true);
            using var side = builder.Detach();
            painter.FillShape(side, s_sides[i], s_sides[i]);
        }

        SKPoint Corner(int eighth)
        {
            var isTip = eighth % 2 == 0;
            var length = size * (isTip ? .69f : .283f);
            var (sin, cos) = MathF.SinCos(eighth * MathF.PI / 4 + turn);
            return Point(sin * length, -cos * length);
        }

        SKPoint Point(float x, float y) => new((box.MidX + x * half) * painter.Scale, (box.MidY + y * half) * painter.Scale);
    }
}
