using System.Globalization;

namespace Talveria.Engine;

/// <summary>A part of a text with one style. Size is relative to the font size, and Indent to the width.</summary>
public readonly record struct TextSpan(string Text, Color? Color, float Size, bool Bold, bool Italic, float Indent, int Sprite = -1)
{
    internal static readonly TextSpan Plain = new("", null, 1, false, false, 0);
}

/// <summary>
/// Parses the tags in texts: color, size, i, b, br, sprite, indent. Players write texts too, so invalid tags are shown as plain text.
/// </summary>
public static class Markup
{
    const int MaxOpen = 32;

    static readonly string[] s_layoutTags = ["<size", "<indent", "<br", "<sprite"];

    static readonly Stack<(string Tag, TextSpan Before)> s_open = [];

    /// <summary>
    /// Escapes the tags in another player's text that would change its size or layout. Colours, bold and italics still work.
    /// </summary>
    public static string EscapeLayoutTags(string text)
    {
        foreach (var tag in s_layoutTags)
            if (text.Contains(tag, StringComparison.Ordinal)) text = text.Replace(tag, Escape(tag), StringComparison.Ordinal);
        return text;
    }

    /// <summary>
    /// Escapes all tags in a player's text, so that it can be part of a text with tags. An empty pair of tags follows each bracket.
    /// </summary>
    public static string Escape(string text) => text.Replace("<", "<<b></b>");

    public static void Read(string text, List<TextSpan> into)
    {
        if (!text.Contains('<'))
        {
            into.Add(TextSpan.Plain with { Text = text });
            return;
        }
        s_open.Clear();
        var style = TextSpan.Plain;
        var from = 0;
        for (var at = text.IndexOf('<'); at >= 0; at = text.IndexOf('<', at))
        {
            var end = text.IndexOf('>', at);
            if (end < 0) break;
            var tag = text.AsSpan(at + 1, end - at - 1);
            // In a text like "a < b <i>c</i>", the tag begins at the last opening bracket.
            var inner = tag.LastIndexOf('<');
            if (inner >= 0)
            {
                at += inner + 1;
                tag = tag[(inner + 1)..];
            }
            var before = style;
            var piece = Apply(tag, ref style);
            if (piece is null)
            {
                at = end + 1;
                continue;
            }
            if (at > from) into.Add(before with { Text = text[from..at] });
            if (piece.Value.Text != "" || piece.Value.Sprite >= 0) into.Add(piece.Value);
            at = end + 1;
            from = at;
        }
        if (from < text.Length) into.Add(style with { Text = text[from..] });
    }

    /// <summary>Applies a tag to the style. Returns a line break, a sprite or an empty span, or null if the tag is invalid.</summary>
    static TextSpan? Apply(ReadOnlySpan<char> tag, ref TextSpan style)
    {
        if (tag is "br" or "br/" or "br /") return style with { Text = "\n" };
        if (tag.StartsWith("/")) return Close(tag[1..], ref style);

        var equals = tag.IndexOf('=');
        var name = equals < 0 ? tag : tag[..equals];
        var value = equals < 0 ? default : tag[(equals + 1)..].Trim('"');
        if (name is "sprite")
            return int.TryParse(value, NumberStyles.None, CultureInfo.InvariantCulture, out var sprite)
                ? style with { Text = "", Sprite = sprite }
                : null;

        TextSpan? next = name switch
        {
            "i" when equals < 0 => style with { Italic = true },
            "b" when equals < 0 => style with { Bold = true },
            "color" => ReadColor(value) is { } color ? style with { Color = color } : null,
            "size" => ReadPercent(value) is { } size and > 0 and <= 10 ? style with { Size = size } : null,
            "indent" => ReadPercent(value) is { } indent and >= 0 and < 1 ? style with { Indent = indent } : null,
            _ => null,
        };
        if (next is null || s_open.Count >= MaxOpen) return null;
        s_open.Push((name.ToString(), style));
        style = next.Value;
        return TextSpan.Plain;
    }

    static TextSpan? Close(ReadOnlySpan<char> name, ref TextSpan style)
    {
        if (s_open.Count == 0 || !name.SequenceEqual(s_open.Peek().Tag)) return null;
        style = s_open.Pop().Before;
        return TextSpan.Plain;
    }

    static Color? ReadColor(ReadOnlySpan<char> value)
    {
        if (value.Length is not (7 or 9) || value[0] != '#') return null;
        if (!uint.TryParse(value[1..], NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var number)) return null;
        return value.Length == 7 ? Theme.Hex(number) : Theme.Hex(number >> 8) with { A = (byte)number };
    }

    static float? ReadPercent(ReadOnlySpan<char> value) =>
        value.EndsWith("%") && float.TryParse(value[..^1], NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var number) ? number / 100 : null;
}
