using System.Globalization;

namespace Talveria.Engine;

/// <summary>Reads the tab-separated tables of bundles.</summary>
public static class Table
{
    /// <summary>Returns the fields of each line. Empty lines and comments, which begin with "//" or "#", are skipped.</summary>
    public static IEnumerable<string[]> Lines(string text)
    {
        foreach (var line in text.Split('\n'))
        {
            var trimmed = line.TrimEnd('\r');
            if (trimmed.Length == 0 || trimmed[0] == '#' || trimmed.StartsWith("//", StringComparison.Ordinal)) continue;
            yield return trimmed.Split('\t');
        }
    }

    /// <summary>Reads a number with a decimal point, whatever the system's language. Returns 0 for invalid text.</summary>
    public static float Number(string? text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : 0;
}
