using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>Formats amounts for display.</summary>
public static class CurrencyConverter
{
    static readonly NumberFormatInfo s_dots = new() { NumberGroupSeparator = "." };
    static readonly NumberFormatInfo s_commas = new() { NumberGroupSeparator = ".", NumberDecimalSeparator = "," };

    /// <summary>The format of decimals in the current language: 3.5 or 3,5. Thousands always have dots.</summary>
    public static NumberFormatInfo NumberFormat => UsesCommas ? s_commas : s_dots;

    /// <summary>For tables that mix integers and decimals: 1,234.5 or 1.234,5.</summary>
    public static NumberFormatInfo TableNumberFormat => UsesCommas ? s_commas : NumberFormatInfo.InvariantInfo;

    /// <summary>The decimal separator is a translated text.</summary>
    static bool UsesCommas => T(".").ToString() == ",";

    /// <summary>1.234.567</summary>
    public static string ConvertToString(long value) => value.ToString("N0", s_dots);

    /// <summary>For a product of two amounts, which may overflow a long.</summary>
    public static string ConvertToString(Int128 value) => value.ToString("N0", s_dots);

    /// <summary>1.200 / 5.000</summary>
    public static string OutOf(long amount, long max) => $"{ConvertToString(amount)} / {ConvertToString(max)}";

    /// <summary>Formats a text for display. Numbers without a format of their own get dots between thousands and a typographic minus.</summary>
    public static string Fill(string text, params ReadOnlySpan<object?> values)
    {
        var arguments = values.ToArray();
        // Bytes have no thousands, and doubles and decimals always come with a format.
        for (var i = 0; i < arguments.Length; i++)
            if (arguments[i] is int or uint or ushort or long or float) arguments[i] = new Number((IFormattable)arguments[i]!);
        return MyUtil.BuildString(text, arguments);
    }

    readonly record struct Number(IFormattable Value) : IFormattable
    {
        public string ToString(string? format, IFormatProvider? provider)
        {
            if (!string.IsNullOrEmpty(format)) return Value.ToString(format, provider);
            var hasDecimals = Value is float number && MathF.Truncate(number) != number;
            return (hasDecimals ? Value.ToString("0.##", provider) : Value.ToString("N0", s_dots)).Replace('-', '−');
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
