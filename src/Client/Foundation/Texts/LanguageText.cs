using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Talveria.Client.Foundation;

/// <summary>A text in the current language, with the first loaded one behind it.</summary>
public sealed class LanguageText(string value)
{
    public string DefaultValue { get; private set; } = value;
    public string TranslatedValue { get; private set; } = value;
    public string Value => TranslatedValue;

    public void SetTranslation(string value)
    {
        TranslatedValue = value;
        if (DefaultValue == "") DefaultValue = value;
    }

    public void SetDefaultValue() => TranslatedValue = DefaultValue;
}

/// <summary>Reads text files: each element below the root is a text, and its first attribute the id.</summary>
public static class XMLParser
{
    const int MOST_DEPTH = 8;

    public static IEnumerable<(int Id, string Text)> Read(string file)
    {
        // The time to build and walk the tree grows with the square of its depth.
        using (var scout = XmlReader.Create(new StringReader(file)))
            while (scout.Read())
                if (scout.Depth > MOST_DEPTH) throw new InvalidDataException("The texts lie too deep within one another.");
        using var reader = XmlReader.Create(new StringReader(file));
        // The texts of one parent come together: where an id stands twice, this order decides which text counts.
        foreach (var parent in XDocument.Load(reader).Descendants())
            foreach (var entry in parent.Elements())
            {
                var id = entry.FirstAttribute is { } first ? int.Parse(first.Value, CultureInfo.InvariantCulture) : int.MinValue;
                yield return (id, entry.Value.Replace("\\'", "'"));
            }
    }
}
