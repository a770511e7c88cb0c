using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>Amounts as the player reads them.</summary>
public static class CurrencyConverter
{
    static readonly NumberFormatInfo s_dots = new() { NumberGroupSeparator = "." };

    /// <summary>1.234.567</summary>
    public static string ConvertToString(long value) => value.ToString("N0", s_dots);

    /// <summary>For a product of two amounts.</summary>
    public static string ConvertToString(Int128 value) => value.ToString("N0", s_dots);

    /// <summary>1.200 / 5.000</summary>
    public static string OutOf(long amount, long most) => $"{ConvertToString(amount)} / {ConvertToString(most)}";

    /// <summary>Fills a text that the player reads: its whole numbers are written like all amounts, unless it says how.</summary>
    public static string Fill(string text, params ReadOnlySpan<object?> values)
    {
        var shown = values.ToArray();
        for (var i = 0; i < shown.Length; i++)
            if (WholeOf(shown[i]) is { } number) shown[i] = new Number(number);
        return MyUtil.BuildString(text, shown);
    }

    static long? WholeOf(object? value) => value switch
    {
        long number => number,
        int number => number,
        uint number => number,
        ushort number => number,
        float number when MathF.Abs(number) < 1e9f && MathF.Truncate(number) == number => (long)number,
        _ => null,
    };

    readonly record struct Number(long Value) : IFormattable
    {
        public string ToString(string? format, IFormatProvider? provider) =>
            string.IsNullOrEmpty(format) ? ConvertToString(Value) : Value.ToString(format, provider);
    }

    /// <summary>For where room is short: 128.406.012 becomes 128M, and the whole number belongs under the pointer.</summary>
    public static string Brief(long value) => value < 100_000_000 ? ConvertToString(value) : ConvertToFormat(value);

    /// <summary>999, 1K, 2M, 3MM</summary>
    public static string ConvertToFormat(long value) => value switch
    {
        >= 1_000_000_000_000 => ConvertToString(value / 1_000_000_000_000) + "MM",
        >= 1_000_000 => ConvertToString(value / 1_000_000) + "M",
        >= 1000 => ConvertToString(value / 1000) + "K",
        _ => value.ToString(CultureInfo.InvariantCulture),
    };
}
