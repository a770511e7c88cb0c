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

    /// <summary>999, 1K, 2M, 3MM</summary>
    public static string ConvertToFormat(long value) => value switch
    {
        >= 1_000_000_000_000 => ConvertToString(value / 1_000_000_000_000) + "MM",
        >= 1_000_000 => ConvertToString(value / 1_000_000) + "M",
        >= 1000 => ConvertToString(value / 1000) + "K",
        _ => value.ToString(CultureInfo.InvariantCulture),
    };
}
