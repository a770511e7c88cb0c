using SkiaSharp;

namespace Talveria.Client.Startup;

/// <summary>What the screens before the game share: the evening's shades, and the mark over the title.</summary>
public sealed class StartFrame : Composite
{
    protected override Element Layout() => new Canvas
    {
        BlocksPointer = false,
        Children =
        [
            new Shade(Theme.Dusk.Fade(.84f), Theme.Dusk.Clear(), across: true) { Width = 960, Place = Place.Along(Corner.Left) },
            new Shade(Theme.Dusk.Clear(), Theme.Dusk.Fade(.50f)) { Height = 210, Place = Place.Along(Corner.Bottom) },
            new GameLogo { Size = (78, 78), Place = Place.OnScreen(Corner.Left, 150, 144) },
            new GameTitle(Edition.ProductName) { Place = Place.OnScreen(Corner.Left, 147, 237) },
        ],
    };
}

/// <summary>A colour that fades away, so that what lies over the world stays legible.</summary>
public sealed class Shade(Color first, Color last, bool across = false) : Element
{
    protected override void Draw(Painter painter) => painter.Fill(Box, first, last, across: across);
}

/// <summary>The name of the game, large and with a soft shadow.</summary>
public sealed class GameTitle : Label
{
    public GameTitle(string name) : base(name) => Look = Look.GameTitle;

    protected override float Reach => 36;

    protected override void Draw(Painter painter)
    {
        var scale = painter.Scale;
        using var shadow = SKImageFilter.CreateDropShadow(0, 3 * scale, 8 * scale, 8 * scale, Theme.Void.Fade(.75f));
        using var paint = new SKPaint { ImageFilter = shadow };
        var saved = painter.Canvas.SaveLayer(paint);
        base.Draw(painter);
        painter.Canvas.RestoreToCount(saved);
    }
}

/// <summary>The mark of the game: a star of four points in a lozenge.</summary>
public sealed class GameLogo : Element
{
    // Each point has a bright and a dark side, as if lit from the left.
    static readonly Color[] s_sides =
    [
        Theme.AmberLow, Theme.Hex(0xB9761F), Theme.AmberLow, Theme.Hex(0xB9761F),
        Theme.AmberHigh, Theme.AmberEdge, Theme.AmberHigh, Theme.AmberEdge,
    ];

    protected override void Draw(Painter painter) => Paint(painter, Box);

    public static void Paint(Painter painter, SKRect box)
    {
        var half = Math.Min(box.Width, box.Height) / 2;
        painter.Lozenge(new(box.MidX, box.MidY), 2 * half - 3, Theme.Hex(0x1F2A36), Theme.Hex(0x1F2A36), Theme.Bone, 2);
        for (var i = 0; i < 8; i++)
        {
            // Clockwise from the top: a tip, the notch beside it, and the middle.
            using var builder = new SKPathBuilder();
            builder.AddPoly([Point(0, 0), Corner(i), Corner(i + 1)], true);
            using var side = builder.Detach();
            painter.FillShape(side, s_sides[i], s_sides[i]);
        }

        SKPoint Corner(int eighth)
        {
            var length = eighth % 2 == 0 ? .69f : .283f;
            var (sin, cos) = MathF.SinCos(eighth * MathF.PI / 4);
            return Point(sin * length, -cos * length);
        }

        SKPoint Point(float x, float y) => new((box.MidX + x * half) * painter.Scale, (box.MidY + y * half) * painter.Scale);
    }
}
