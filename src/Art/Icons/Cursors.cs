using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Icons;

/// <summary>Mouse pointers. All are the same arrow, whose tip is the upper left corner; a sign beside it tells what a click will do.</summary>
public static class Cursors
{
    // Drawn for 2160 lines; at 1080 they are half as large.
    const int Size = 80;

    static readonly SKColor Bone = SKColor.Parse("ECE6DA"), Amber = SKColor.Parse("FFB347"), Threat = SKColor.Parse("FF5238"), Quiet = SKColor.Parse("84949D");

    static readonly (string Name, Icon Sign, SKColor Color)[] All =
    [
        ("Idle", Icon.None, Bone), ("Press", Icon.None, Amber), ("Npc", Icon.Chat, Amber), ("Attack01", Icon.Sword, Threat), ("Attack02", Icon.Daggers, Threat),
        ("Loot", Icon.Bag, Amber), ("Error", Icon.Close, Threat), ("Repair", Icon.Hammer, Amber),
        ("Disassemble", Icon.Split, Amber), ("NoDisassemble", Icon.Split, Quiet),
        ("SitDown", Icon.Down, Amber), ("LeanAgainst", Icon.Right, Amber), ("AddIn", Icon.Plus, Amber),
        ("Pandora", Icon.Pickaxe, Amber), ("Null", Icon.None, Quiet),
    ];

    public static void AddTo(ArtBook book) => book.Add("built_in", bundle =>
    {
        foreach (var (name, sign, color) in All)
        {
            using var picture = new SKBitmap(Size, Size);
            using (var canvas = new SKCanvas(picture))
                Draw(canvas, sign, color);
            bundle.Add($"Cursor/{name}.png", picture.Encode(SKEncodedImageFormat.Png, 100).ToArray());
        }
    });

    // A dart of two facets, lit from the left, with a dark rim for bright ground.
    static void Draw(SKCanvas canvas, Icon sign, SKColor color)
    {
        var arrow = sign == Icon.None ? color : Bone;
        using var rim = new SKPaint
        {
            IsAntialias = true, Color = SKColor.Parse("0B1217"), Style = SKPaintStyle.Stroke, StrokeWidth = 7, StrokeJoin = SKStrokeJoin.Round,
        };
        using var fill = new SKPaint { IsAntialias = true };

        using var whole = SKPath.ParseSvgPathData("M4 4L44 24L25 29L17 47Z");
        canvas.DrawPath(whole, rim);
        fill.Color = Shade(arrow, .72f);
        canvas.DrawPath(whole, fill);
        using var light = SKPath.ParseSvgPathData("M4 4L25 29L17 47Z");
        fill.Color = arrow;
        canvas.DrawPath(light, fill);

        if (sign == Icon.None)
            return;
        canvas.Translate(38, 38);
        canvas.Scale(1.6f);
        rim.StrokeWidth = 3.4f;
        canvas.DrawPath(Engine.Icons.PathOf(sign), rim);
        fill.Color = color;
        canvas.DrawPath(Engine.Icons.PathOf(sign), fill);
    }

    static SKColor Shade(SKColor color, float part) => new((byte)(color.Red * part), (byte)(color.Green * part), (byte)(color.Blue * part));
}
