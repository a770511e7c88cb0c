using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Talveria.Client.Foundation;

/// <summary>A text in the current language, with the first loaded one as its fallback.</summary>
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

/// <summary>Reads text files. Each element below the root is a text; its first attribute is the id.</summary>
public static class XMLParser
{
    const int MAX_DEPTH = 8;

    public static IEnumerable<(int Id, string Text)> Read(string file)
    {
        // Loading takes quadratic time in the depth of the tree, so a damaged file could freeze the game.
        using (var depthCheck = XmlReader.Create(new StringReader(file)))
            while (depthCheck.Read())
                if (depthCheck.Depth > MAX_DEPTH) throw new InvalidDataException("The text file is nested too deeply.");
        using var reader = XmlReader.Create(new StringReader(file));
        // Returns all children of one parent before those of the next. The order matters because the last text wins if an id occurs twice.
        foreach (var parent in XDocument.Load(reader).Descendants())
            foreach (var entry in parent.Elements())
            {
                var id = entry.FirstAttribute is { } first ? int.Parse(first.Value, CultureInfo.InvariantCulture) : int.MinValue;
                yield return (id, entry.Value.Replace("\\'", "'"));
            }
    }
}
