using System.Globalization;

namespace Talveria.Client.Map;

/// <summary>A line under a film, and the seconds between which it shows.</summary>
public readonly record struct SubtitleData(double StartTime, double EndTime, int TextId)
{
    /// <summary>A line that can't be read costs no other.</summary>
    public static List<SubtitleData> Read(string table)
    {
        var subtitles = new List<SubtitleData>();
        foreach (var line in Table.Lines(table))
        {
            if (line is [var from, var to, var text, ..] && Seconds(from) is { } start && Seconds(to) is { } end
                && int.TryParse(text, CultureInfo.InvariantCulture, out var id)) subtitles.Add(new(start, end, id));
            else Log.Write($"A subtitle can't be read: {TextBlock.Cut(string.Join(' ', line), 80)}");
        }
        return subtitles;

        static double? Seconds(string text) => TimeSpan.TryParse(text, CultureInfo.InvariantCulture, out var time) ? time.TotalSeconds : null;
    }
}
