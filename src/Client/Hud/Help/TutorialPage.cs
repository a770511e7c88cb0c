using System.Globalization;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>A page of the help.</summary>
/// <param name="Topic">One of <see cref="HelpTopic"/>.</param>
/// <param name="ImageFile">The URL of the page's picture, or up to three names of <see cref="ItemArt"/>, separated by commas.</param>
public sealed record TutorialPage(int Topic, Caption Title, string ImageFile, string Link)
{
    public List<Caption> Paragraphs { get; } = [];

    /// <summary>Reads the pages that ship with the program.</summary>
    public static List<TutorialPage> Load()
    {
        using var reader = new StreamReader(typeof(TutorialPage).Assembly.GetManifestResourceStream("HelpPages")!);
        return Parse(reader.ReadToEnd());
    }

    /// <summary>Parses pages. A line with tabs begins a page, and the lines after it are its paragraphs.</summary>
    public static List<TutorialPage> Parse(string text)
    {
        List<TutorialPage> pages = [];
        foreach (var line in text.ReplaceLineEndings("\n").Split('\n'))
        {
            if (line == "" || line.StartsWith("//", StringComparison.Ordinal)) continue;
            if (line.Split('\t') is [var topic, var title, var picture, .. var link])
                pages.Add(new(int.Parse(topic, CultureInfo.InvariantCulture), T(title), picture, link.FirstOrDefault("")));
            else pages[^1].Paragraphs.Add(T(line));
        }
        return pages;
    }
}
