using System.Collections.Concurrent;
using System.Reflection;

namespace Talveria.Client.Foundation;

/// <summary>
/// The translations that ship with the program, by English words. A file "Portuguese.txt" may stand in any folder of the client
/// and of the practice realm; each line holds the English, a tab and the translation.
/// </summary>
public static class Translations
{
    static readonly ConcurrentDictionary<string, Dictionary<string, string>> s_languages = [];
    static Assembly[] s_programs = [typeof(Translations).Assembly];

    /// <summary>The words in a language; English where it has none.</summary>
    public static string Of(string english, string language) =>
        language == SystemLanguage.English ? english : s_languages.GetOrAdd(language, Load).GetValueOrDefault(english, english);

    /// <summary>Takes up the translations of another part of the program.</summary>
    public static void Add(Assembly program)
    {
        s_programs = [.. s_programs, program];
        s_languages.Clear();
    }

    public static IEnumerable<(string English, string Translated)> Read(string file) => file.Split('\n')
        .Select(static line => line.TrimEnd('\r').Replace("\\n", "\n").Split('\t'))
        .Where(static row => row.Length == 2)
        .Select(static row => (row[0], row[1]));

    static Dictionary<string, string> Load(string language)
    {
        var known = new Dictionary<string, string>();
        foreach (var (program, name) in from program in s_programs from name in program.GetManifestResourceNames() select (program, name))
        {
            // The project files name the embedded translations so.
            if (!name.StartsWith($"{language}/", StringComparison.Ordinal)) continue;
            using var reader = new StreamReader(program.GetManifestResourceStream(name)!);
            foreach (var (english, translated) in Read(reader.ReadToEnd())) known.TryAdd(english, translated);
        }
        return known;
    }
}
