using System.Text.RegularExpressions;
using SkiaSharp;
using Svg.Skia;

namespace Talveria.Art.Icons;

/// <summary>The colours of a group of skill and buff icons: two tints, and the gradient behind them.</summary>
public sealed record School(string[] Tints, SKColor Top, SKColor Bottom);

/// <summary>Draws the SVG files of src/Art/Icons, with tints in place of their placeholder colours.</summary>
public static partial class Drawing
{
    // The brass of buckles, hems and hilts in all item drawings.
    const string LightBrass = "#EFC878", DarkBrass = "#BD8A3F";

    static readonly Dictionary<string, string[]> s_rows = Source.Rows("Icons/Tints.txt").ToDictionary(row => row[0], row => row[1..]);

    public static readonly Dictionary<string, School> Schools = s_rows.Where(row => row.Key.StartsWith("school ")).ToDictionary(
        row => row.Key["school ".Length..],
        row => new School(row.Value[..2], SKColor.Parse(row.Value[2]), SKColor.Parse(row.Value[3])));

    /// <summary>Draws an item on a transparent background. See <see cref="Look"/> for the tint; an empty one counts as "-".</summary>
    /// <param name="tier">The gear tier. A path with data-tier="23" is drawn at tiers 2 and 3 only.</param>
    public static void Item(SKCanvas canvas, SKRect place, string name, string tint, int tier = 2)
    {
        var drawing = PathOfTiers().Replace(Source.Read($"Icons/item/{name}.svg"), path => path.Groups[1].Value.Contains($"{tier}") ? path.Value : "");
        if (tint.Split('/') is [var body, var fittings])
        {
            var brass = Shades(fittings);
            Draw(canvas, place, drawing.Replace(LightBrass, "#" + brass[0]).Replace(DarkBrass, "#" + brass[1]), Shades(body));
        }
        else Draw(canvas, place, drawing, tint is "" or "-" ? Own(drawing) : s_rows[tint]);
    }

    /// <summary>Four shades of a colour, from light to dark. Dark colours are lightened, so that they show on a dark slot.</summary>
    static string[] Shades(string color)
    {
        SKColor.Parse(color).ToHsl(out var hue, out var saturation, out var light);
        light = Math.Clamp(light, 40, 74);
        return [.. new[] { light + 11, light - 6, light * .64f, light * .45f }
            .Select(shade => SKColor.FromHsl(hue, saturation * .9f, shade).ToString()[3..])];
    }

    /// <summary>Draws a skill or buff on the gradient of its school.</summary>
    public static void Tile(SKCanvas canvas, SKRect place, string path, string school)
    {
        var look = Schools[school];
        using var ground = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(
                new(place.Left, place.Top), new(place.Left, place.Bottom), [look.Top, look.Bottom], SKShaderTileMode.Clamp),
        };
        canvas.DrawRect(place, ground);
        SkillIcon(canvas, place, path, school);
    }

    /// <summary>Draws a skill or buff in the tints of its school, on a transparent background.</summary>
    public static void SkillIcon(SKCanvas canvas, SKRect place, string path, string school) =>
        Draw(canvas, place, Source.Read($"Icons/{path}.svg"), Schools[school].Tints);

    /// <summary>Draws a white icon, which the game can tint.</summary>
    public static void Untinted(SKCanvas canvas, SKRect place, string path) => Draw(canvas, place, Source.Read($"Icons/{path}.svg"), []);

    /// <summary>Draws an icon in white and grey, for sprites that the game tints.</summary>
    public static void Grey(SKCanvas canvas, SKRect place, string path) =>
        Draw(canvas, place, Source.Read($"Icons/{path}.svg"), ["FFFFFF", "C0C0C0", "909090"]);

    static void Draw(SKCanvas canvas, SKRect place, string drawing, string[] tints)
    {
        for (var i = 0; i < tints.Length; i++)
            drawing = drawing.Replace($"#00F00{i + 1}", "#" + tints[i]);

        using var svg = new SKSvg();
        var picture = svg.FromSvg(drawing) ?? throw new InvalidDataException("the SVG cannot be parsed");
        canvas.Save();
        canvas.Translate(place.Left, place.Top);
        canvas.Scale(place.Width / picture.CullRect.Width, place.Height / picture.CullRect.Height);
        canvas.DrawPicture(picture);
        canvas.Restore();
    }

    static string[] Own(string drawing) => OwnTint().Match(drawing) is { Success: true } tint ? s_rows[tint.Groups[1].Value] : [];

    [GeneratedRegex("<path data-tier=\"(\\d+)\"[^>]*>")]
    private static partial Regex PathOfTiers();

    [GeneratedRegex("data-tint=\"(\\w+)\"")]
    private static partial Regex OwnTint();
}
