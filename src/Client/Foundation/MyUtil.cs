using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Talveria.Client.Foundation;

/// <summary>Small conversions for all features.</summary>
public static partial class MyUtil
{
    const CompareOptions IGNORE_CASE_AND_ACCENTS = CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace;

    static readonly CompareInfo s_compareInfo = CultureInfo.InvariantCulture.CompareInfo;

    /// <summary>Formats with a string from data or a server. An invalid one is returned unchanged.</summary>
    public static string BuildString(string format, params ReadOnlySpan<object?> args)
    {
        TryFormat(format, out var text, args);
        return text;
    }

    /// <summary>Like <see cref="BuildString"/>, but returns false for an invalid format.</summary>
    public static bool TryFormat(string format, out string text, params ReadOnlySpan<object?> args)
    {
        try
        {
            text = Format(CurrencyConverter.NumberFormat, format, args);
            return true;
        }
        catch (FormatException)
        {
            text = format;
            return false;
        }
    }

    /// <summary>Formats independently of the language. Throws if the format is invalid or has a field of 100 characters or more.</summary>
    public static string Format(string format, params ReadOnlySpan<object?> args) => Format(CultureInfo.InvariantCulture, format, args);

    static string Format(IFormatProvider style, string format, ReadOnlySpan<object?> args) =>
        WideField().IsMatch(format) ? throw new FormatException("A field of the format is too wide.") : string.Format(style, format, args);

    // Matches a width or precision of 100 or more, such as {0,100}. Texts from a server could otherwise request gigabytes of padding.
    [GeneratedRegex(@"\{\d+ *(, *-?|(, *-?\d+ *)?:[A-Za-z])0*[1-9]\d\d")]
    private static partial Regex WideField();

    /// <summary>Seconds as a clock time, without leading zero fields; 0 gives 00:00.</summary>
    public static string SecToStringNoText(long time) => time switch
    {
        <= 0 => "00:00",
        < MINUTE => $"{time:00}",
        < HOUR => $"{time / MINUTE:00}:{time % 60:00}",
        < DAY => $"{time / HOUR:00}:{time / MINUTE % 60:00}:{time % 60:00}",
        _ => $"{time / DAY:00}:{time / HOUR % 24:00}:{time / MINUTE % 60:00}:{time % 60:00}",
    };

    /// <summary>Day, month and year: 07/03/2026.</summary>
    public static string DateToString(int day, int month, int year) => $"{day:00}/{month:00}/{year}";

    public static string DateToString(DateTime date) => DateToString(date.Day, date.Month, date.Year);

    /// <summary>Converts a packed colour: red in the lowest byte, then green and blue. 0 means white.</summary>
    public static Color ToColor(uint color) =>
        color == 0 ? Color.White : new((byte)color, (byte)(color >> 8), (byte)(color >> 16));

    /// <param name="loop">How many times the text is encoded.</param>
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

    /// <summary>Whether a name contains a text, ignoring case and accents.</summary>
    public static bool ContainsIgnoringAccents(string name, string part) => s_compareInfo.IndexOf(name, part, IGNORE_CASE_AND_ACCENTS) >= 0;

    /// <summary>Whether a name starts with a text, ignoring case and accents.</summary>
    public static bool StartsWithIgnoringAccents(string name, string start) => s_compareInfo.IsPrefix(name, start, IGNORE_CASE_AND_ACCENTS);

    /// <summary>The number of digits of a positive number; 0 for any other.</summary>
    public static int CheckNumberDigit(long value)
    {
        var digits = 0;
        for (; value > 0; value /= 10) digits++;
        return digits;
    }
}
