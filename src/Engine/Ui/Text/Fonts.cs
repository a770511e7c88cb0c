using HarfBuzzSharp;
using SkiaSharp;
using SkiaSharp.HarfBuzz;

namespace Talveria.Engine;

/// <summary>A typeface and its text shaper. Shaped words are cached, once for all font sizes.</summary>
sealed class FontFace(SKTypeface typeface)
{
    /// <summary>The font size for the shaper. It is large because the shaper measures in whole numbers.</summary>
    const int Em = 1 << 14;

    const int MaxWords = 20000;

    static readonly Feature[] s_withoutLigatures = [new(Tag.Parse("liga"), 0, 0, uint.MaxValue), new(Tag.Parse("clig"), 0, 0, uint.MaxValue)];

    readonly Dictionary<string, ShapedWord> _words = [];
    readonly Dictionary<float, SKFont> _sizes = [];
    readonly HarfBuzzSharp.Buffer _buffer = new();
    HarfBuzzSharp.Font? _shaper;

    /// <summary>The font at a size in pixels.</summary>
    public SKFont At(float pixels)
    {
        if (_sizes.TryGetValue(pixels, out var font)) return font;
        return _sizes[pixels] = new(typeface, pixels)
        {
            Subpixel = true,
            LinearMetrics = true,
            Hinting = SKFontHinting.None,
            Edging = SKFontEdging.Antialias,
        };
    }

    public ShapedWord Shape(ReadOnlySpan<char> text)
    {
        if (_words.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(text, out var word)) return word;
        if (_words.Count >= MaxWords) _words.Clear();
        word = ShapeUncached(text.ToString());
        return _words[word.Text] = word;
    }

    ShapedWord ShapeUncached(string text)
    {
        _buffer.ClearContents();
        _buffer.AddUtf16(text);
        _buffer.GuessSegmentProperties();
        (_shaper ??= MakeShaper()).Shape(_buffer, s_withoutLigatures);

        var infos = _buffer.GetGlyphInfoSpan();
        var positions = _buffer.GetGlyphPositionSpan();
        var glyphs = new ushort[infos.Length];
        var places = new SKPoint[infos.Length];
        var pen = 0;
        for (var i = 0; i < infos.Length; i++)
        {
            glyphs[i] = (ushort)infos[i].Codepoint;
            places[i] = new((pen + positions[i].XOffset) / (float)Em, -positions[i].YOffset / (float)Em);
            pen += positions[i].XAdvance;
        }
        return new(text, glyphs, places, pen / (float)Em, At(1).ContainsGlyphs(text));
    }

    HarfBuzzSharp.Font MakeShaper()
    {
        var stream = typeface.OpenStream(out var index);
        using var blob = stream.ToHarfBuzzBlob();
        using var face = new HarfBuzzSharp.Face(blob, index) { UnitsPerEm = typeface.UnitsPerEm };
        var font = new HarfBuzzSharp.Font(face);
        font.SetScale(Em, Em);
        font.SetFunctionsOpenType();
        return font;
    }
}

/// <summary>Glyphs with their positions and total width, at font size 1.</summary>
/// <param name="HasAllGlyphs">Whether the font has all characters of the text.</param>
sealed record ShapedWord(string Text, ushort[] Glyphs, SKPoint[] Places, float Width, bool HasAllGlyphs);

/// <summary>Finds the theme's fonts in the program's folder or the system, and fallback fonts for characters that they lack.</summary>
public static class Fonts
{
    static readonly FontFace?[] s_faces = new FontFace?[6];

    // Fallback fonts; null for characters that no font has
    static readonly Dictionary<int, FontFace?> s_byCharacter = [];
    static readonly Dictionary<nint, FontFace> s_byTypeface = [];

    internal static FontFace Get(Face face, bool italic = false) => s_faces[(int)face * 2 + (italic ? 1 : 0)] ??= new(Load(face, italic));

    /// <summary>Loads a typeface that is not shared, for example to draw text on another thread.</summary>
    public static SKTypeface Load(Face face, bool italic = false)
    {
        if (Shipped(face, italic) is { } shipped) return shipped;
        string[] families = face == Face.Serif
            ? ["EB Garamond 12", "EB Garamond", "Garamond", "Georgia", "Times New Roman", "DejaVu Serif"]
            : ["Lato", "Segoe UI", "Helvetica Neue", "Arial", "DejaVu Sans"];
        var style = new SKFontStyle(face == Face.Bold ? SKFontStyleWeight.Bold : SKFontStyleWeight.Normal,
            SKFontStyleWidth.Normal, italic ? SKFontStyleSlant.Italic : SKFontStyleSlant.Upright);
        foreach (var family in families)
        {
            var found = SKFontManager.Default.MatchFamily(family, style);
            // The system may return any other font, and may name "EB Garamond 12" without its size.
            if (found is null || !found.FamilyName.StartsWith(family.Replace(" 12", ""), StringComparison.OrdinalIgnoreCase)) continue;
            var isOfTheme = family == "Lato" || family.StartsWith("EB Garamond");
            if (!isOfTheme) ReportMissing(face, italic, found.FamilyName);
            return found;
        }
        var last = SKFontManager.Default.MatchFamily(null, style) ?? SKTypeface.Default;
        ReportMissing(face, italic, last.FamilyName);
        return last;
    }

    /// <summary>The font file that comes with a published game, if any.</summary>
    static SKTypeface? Shipped(Face face, bool italic)
    {
        var cut = (face == Face.Bold, italic) switch
        {
            (true, true) => "BoldItalic",
            (true, false) => "Bold",
            (false, true) => "Italic",
            _ => "Regular",
        };
        var path = Path.Combine(AppContext.BaseDirectory, "fonts", face == Face.Serif ? $"EBGaramond12-{cut}.otf" : $"Lato-{cut}.ttf");
        return File.Exists(path) ? SKTypeface.FromFile(path) : null;
    }

    /// <summary>Logs that a font is missing. Its bold and italic styles are not reported again.</summary>
    static void ReportMissing(Face face, bool italic, string instead)
    {
        if (italic || face == Face.Bold) return;
        var missing = face == Face.Serif ? "EB Garamond" : "Lato";
        if (instead == "") instead = "another one";
        Log.Write($"The font {missing} is not installed, so {instead} takes its place (on Debian: apt install fonts-lato fonts-ebgaramond).");
    }

    /// <summary>A font on the system that has this character, or null.</summary>
    internal static FontFace? FallbackFor(int character)
    {
        if (s_byCharacter.TryGetValue(character, out var face)) return face;
        var typeface = SKFontManager.Default.MatchCharacter(character);
        if (typeface is not null && !s_byTypeface.TryGetValue(typeface.Handle, out face)) s_byTypeface[typeface.Handle] = face = new(typeface);
        return s_byCharacter[character] = face;
    }
}
