using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>Amounts as the player reads them.</summary>
public static class CurrencyConverter
{
    static readonly NumberFormatInfo s_dots = new() { NumberGroupSeparator = "." };
    static readonly NumberFormatInfo s_commas = new() { NumberGroupSeparator = ".", NumberDecimalSeparator = "," };

    /// <summary>How broken numbers read in the language: 3.5, or 3,5.</summary>
    public static NumberFormatInfo Style => UsesCommas ? s_commas : s_dots;

    /// <summary>For a table with whole and broken numbers: 1,234.5, or 1.234,5.</summary>
    public static NumberFormatInfo TableStyle => UsesCommas ? s_commas : NumberFormatInfo.InvariantInfo;

    /// <summary>The translations of a language say what it puts before decimals.</summary>
    static bool UsesCommas => T(".").ToString() == ",";

    /// <summary>1.234.567</summary>
    public static string ConvertToString(long value) => value.ToString("N0", s_dots);

    /// <summary>1.234.567, also for a product of two amounts, which may be too large for a long.</summary>
    public static string ConvertToString(Int128 value) => value.ToString("N0", s_dots);

    /// <summary>1.200 / 5.000</summary>
    public static string OutOf(long amount, long most) => $"{ConvertToString(amount)} / {ConvertToString(most)}";

    /// <summary>Fills a text that the player reads: its numbers have dots and a real minus, unless it gives them a format.</summary>
    public static string Fill(string text, params ReadOnlySpan<object?> values)
    {
        var shown = values.ToArray();
        // Numbers of other types are bytes, which need no dots, or come with a format of their own.
        for (var i = 0; i < shown.Length; i++)
            if (shown[i] is int or uint or ushort or long or float) shown[i] = new Number((IFormattable)shown[i]!);
        return MyUtil.BuildString(text, shown);
    }

    readonly record struct Number(IFormattable Value) : IFormattable
    {
        public string ToString(string? format, IFormatProvider? provider)
        {
            if (!string.IsNullOrEmpty(format)) return Value.ToString(format, provider);
            var isBroken = Value is float number && MathF.Truncate(number) != number;
            return (isBroken ? Value.ToString("0.##", provider) : Value.ToString("N0", s_dots)).Replace('-', '−');
        }
    }

    /// <summary>999, 1K, 2M, 3MM</summary>
    public static string ConvertToFormat(long value) => value switch
    {
        >= 1_000_000_000_000 => ConvertToString(value / 1_000_000_000_000) + "MM",
        >= 1_000_000 => ConvertToString(value / 1_000_000) + "M",
        >= 1000 => ConvertToString(value / 1000) + "K",
        _ => value.ToString(CultureInfo.InvariantCulture),
    };
}
