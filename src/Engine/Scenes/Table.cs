using System.Globalization;

namespace Talveria.Engine;

/// <summary>Reads the tab-separated tables of bundles.</summary>
public static class Table
{
    /// <summary>The fields of each line that holds something; lines beginning with "//" or "#" are remarks.</summary>
    public static IEnumerable<string[]> Lines(string text)
    {
        foreach (var line in text.Split('\n'))
        {
            var trimmed = line.TrimEnd('\r');
            if (trimmed.Length == 0 || trimmed[0] == '#' || trimmed.StartsWith("//", StringComparison.Ordinal)) continue;
            yield return trimmed.Split('\t');
        }
    }

    /// <summary>Reads a number with a point, whatever the language of the system. A text that is no number gives 0.</summary>
    public static float Number(string? text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : 0;
}
