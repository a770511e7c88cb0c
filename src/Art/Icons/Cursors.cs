using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Art.Icons;

/// <summary>
/// The cursors of the client's CursorType: an arrow with its tip in the upper left corner, and an icon for what a click does.
/// Only AssetManager.GetCursor uses them; the game shows the system's cursors.
/// </summary>
public static class Cursors
{
    const int Size = 80;

    static readonly SKColor s_bone = SKColor.Parse("ECE6DA"), s_amber = SKColor.Parse("FFB347"),
        s_threat = SKColor.Parse("FF5238"), s_quiet = SKColor.Parse("84949D");

    static readonly (string Name, Icon Icon, SKColor Color)[] s_all =
    [
        ("Idle", Icon.None, s_bone), ("Press", Icon.None, s_amber), ("Npc", Icon.Chat, s_amber),
        ("Attack01", Icon.Sword, s_threat), ("Attack02", Icon.Daggers, s_threat),
        ("Loot", Icon.Bag, s_amber), ("Error", Icon.Close, s_threat), ("Repair", Icon.Hammer, s_amber),
        ("Disassemble", Icon.Split, s_amber), ("NoDisassemble", Icon.Split, s_quiet),
        ("SitDown", Icon.Down, s_amber), ("LeanAgainst", Icon.Right, s_amber), ("AddIn", Icon.Plus, s_amber),
        ("Pandora", Icon.Pickaxe, s_amber), ("Null", Icon.None, s_quiet),
    ];

    public static void AddTo(ArtBook book) => book.Add("built_in", bundle =>
    {
        foreach (var (name, icon, color) in s_all)
        {
            using var picture = new SKBitmap(Size, Size);
            using (var canvas = new SKCanvas(picture))
                Draw(canvas, icon, color);
            bundle.Add($"Cursor/{name}.png", picture);
        }
    });

    // The left half of the arrow is lighter. The dark outline shows on bright ground.
    static void Draw(SKCanvas canvas, Icon icon, SKColor color)
    {
        var arrow = icon == Icon.None ? color : s_bone;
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

        if (icon == Icon.None)
            return;
        canvas.Translate(38, 38);
        canvas.Scale(1.6f);
        rim.StrokeWidth = 3.4f;
        canvas.DrawPath(Engine.Icons.PathOf(icon), rim);
        fill.Color = color;
        canvas.DrawPath(Engine.Icons.PathOf(icon), fill);
    }

    static SKColor Shade(SKColor color, float part) => new((byte)(color.Red * part), (byte)(color.Green * part), (byte)(color.Blue * part));
}
