namespace Talveria.Client.Foundation;

/// <summary>
/// The translations that ship with the program, by English words. A file "Portuguese.txt" may stand in any folder of the client;
/// each line holds the English, a tab and the translation.
/// </summary>
public static class Translations
{
    static readonly Dictionary<string, Dictionary<string, string>> s_languages = [];

    /// <summary>The words in a language; English where it has none.</summary>
    public static string Of(string english, string language)
    {
        if (language == SystemLanguage.English) return english;
        if (!s_languages.TryGetValue(language, out var known)) s_languages[language] = known = Load(language);
        return known.GetValueOrDefault(english, english);
    }

    public static IEnumerable<(string English, string Translated)> Read(string file) => file.Split('\n')
        .Select(static line => line.TrimEnd('\r').Replace("\\n", "\n").Split('\t'))
        .Where(static row => row.Length == 2)
        .Select(static row => (row[0], row[1]));

    static Dictionary<string, string> Load(string language)
    {
        var (program, known) = (typeof(Translations).Assembly, new Dictionary<string, string>());
        foreach (var name in program.GetManifestResourceNames().Where(name => name.StartsWith($"{language}/", StringComparison.Ordinal)))
        {
            using var reader = new StreamReader(program.GetManifestResourceStream(name)!);
            foreach (var (english, translated) in Read(reader.ReadToEnd())) known.TryAdd(english, translated);
        }
        return known;
    }
}
