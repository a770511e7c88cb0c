using System.Globalization;

namespace Talveria.Client.Map;

/// <summary>A subtitle of a film, with its start and end in seconds.</summary>
public readonly record struct SubtitleData(double StartTime, double EndTime, int TextId)
{
    /// <summary>Reads the subtitles of a film. Invalid lines are skipped.</summary>
    public static List<SubtitleData> Read(string table)
    {
        var subtitles = new List<SubtitleData>();
        foreach (var line in Table.Lines(table))
        {
            if (ReadLine(line) is { } subtitle) subtitles.Add(subtitle);
            else Log.Write($"A subtitle can't be read: {TextBlock.Truncate(string.Join(' ', line), 80)}");
        }
        return subtitles;
    }

    static SubtitleData? ReadLine(string[] line)
    {
        if (line is not [var from, var to, var text, ..]) return null;
        if (Seconds(from) is not { } start || Seconds(to) is not { } end) return null;
        if (!int.TryParse(text, CultureInfo.InvariantCulture, out var id)) return null;
        return new(start, end, id);

        static double? Seconds(string text) => TimeSpan.TryParse(text, CultureInfo.InvariantCulture, out var time) ? time.TotalSeconds : null;
    }
}
