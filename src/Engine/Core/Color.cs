/*
 * Holds a colour as four bytes and converts it to and from hex text, red first and alpha last. The
 * hex properties omit the "#" by which TryParse tells digits from a name.
 */
using System.Globalization;

namespace Talveria.Engine;

/// <summary>An sRGB colour with one byte per channel. Alpha is not premultiplied.</summary>
public readonly partial record struct Color(byte R, byte G, byte B, byte A = 255)
{
    public static Color White { get; } = new(255, 255, 255);
    public static Color Black { get; } = new(0, 0, 0);

    /// <summary>RRGGBB</summary>
    public string RgbHex => $"{R:X2}{G:X2}{B:X2}";

    /// <summary>RRGGBBAA</summary>
    public string RgbaHex => $"{RgbHex}{A:X2}";

    /// <summary>Reads "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" or one of HTML's colour names.</summary>
    public static bool TryParse(string? text, out Color color)
    {
        // Every failure below leaves white in the result.
        color = White;
        if (string.IsNullOrEmpty(text)) return false;
        if (text[0] != '#')
        {
            var named = System.Drawing.Color.FromName(text);
            // System colours are refused because their values depend on the desktop's theme.
            if (!named.IsKnownColor || named.IsSystemColor) return false;
            color = new(named.R, named.G, named.B);
            return true;
        }

        var digits = text[1..];
        // Doubles each digit, so "f80" becomes "ff8800" and then gets its opaque alpha below.
        if (digits.Length is 3 or 4) digits = string.Concat(digits.Select(digit => $"{digit}{digit}"));
        if (digits.Length == 6) digits += "FF";
        if (digits.Length != 8 || !uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value)) return false;
        // For FF8800FF, shifting by 16 leaves FF88, and the cast keeps 88 as green.
        color = new((byte)(value >> 24), (byte)(value >> 16), (byte)(value >> 8), (byte)value);
        return true;
    }
}
