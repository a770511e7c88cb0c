using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Talveria.Client.Foundation;

/// <summary>Small conversions that every subject needs.</summary>
public static partial class MyUtil
{
    const CompareOptions LETTERS_ALONE = CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace;

    static readonly CompareInfo s_letters = CultureInfo.InvariantCulture.CompareInfo;

    /// <summary>Fills a format that came as text; a broken one shows as it stands.</summary>
    public static string BuildString(string format, params ReadOnlySpan<object?> args)
    {
        TryFormat(format, out var text, args);
        return text;
    }

    /// <summary>Fills a format that came as text. False when it is broken or lacks values; the text is then the format itself.</summary>
    public static bool TryFormat(string format, out string text, params ReadOnlySpan<object?> args)
    {
        try
        {
            text = Format(CurrencyConverter.Style, format, args);
            return true;
        }
        catch (FormatException)
        {
            text = format;
            return false;
        }
    }

    /// <summary>Fills a format alike for every language. A broken one throws, such as one that asks for a hundred blanks or digits.</summary>
    public static string Format(string format, params ReadOnlySpan<object?> args) => Format(CultureInfo.InvariantCulture, format, args);

    static string Format(IFormatProvider style, string format, ReadOnlySpan<object?> args) =>
        WideField().IsMatch(format) ? throw new FormatException("A field is too wide.") : string.Format(style, format, args);

    // A width or a precision of three digits or more, such as {0,100} or {0:D100}.
    [GeneratedRegex(@"\{\d+ *(, *-?|(, *-?\d+ *)?:[A-Za-z])0*[1-9]\d\d")]
    private static partial Regex WideField();

    /// <summary>Seconds as a clock shows them, without leading zero fields.</summary>
    public static string SecToStringNoText(long time) => time switch
    {
        <= 0 => "00:00",
        < MINUTE => $"{time:00}",
        < HOUR => $"{time / MINUTE:00}:{time % 60:00}",
        < DAY => $"{time / HOUR:00}:{time / MINUTE % 60:00}:{time % 60:00}",
        _ => $"{time / DAY:00}:{time / HOUR % 24:00}:{time / MINUTE % 60:00}:{time % 60:00}",
    };

    /// <summary>A day as the player reads it: 07/03/2026.</summary>
    public static string DateToString(int day, int month, int year) => $"{day:00}/{month:00}/{year}";

    public static string DateToString(DateTime date) => DateToString(date.Day, date.Month, date.Year);

    /// <summary>Reads a colour with red in the lowest byte, then green and blue; 0 means white.</summary>
    public static Color ToColor(uint color) =>
        color == 0 ? Color.White : new((byte)color, (byte)(color >> 8), (byte)(color >> 16));

    /// <param name="loop">How many times the text is encoded, one upon the other.</param>
    public static string ToBase64(string text, int loop = 1)
    {
        for (; loop > 0; loop--) text = Convert.ToBase64String(Encoding.UTF8.GetBytes(text));
        return text;
    }

    public static string FromBase64(string text, int loop = 1)
    {
        for (; loop > 0; loop--) text = Encoding.UTF8.GetString(Convert.FromBase64String(text));
        return text;
    }

    /// <summary>Whether a search for a part of a name finds it, in any case and also when typed without accents.</summary>
    public static bool IsFound(string name, string part) => s_letters.IndexOf(name, part, LETTERS_ALONE) >= 0;

    /// <summary>Whether a name begins like this, in any case and also when typed without accents.</summary>
    public static bool IsBegun(string name, string start) => s_letters.IsPrefix(name, start, LETTERS_ALONE);

    /// <summary>How many digits a positive number has; 0 for others.</summary>
    public static int CheckNumberDigit(long value)
    {
        var digits = 0;
        for (; value > 0; value /= 10) digits++;
        return digits;
    }
}
