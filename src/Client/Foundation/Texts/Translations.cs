using System.Collections.Concurrent;
using System.Reflection;

namespace Talveria.Client.Foundation;

/// <summary>
/// The translations that ship with the program, by English text. Any folder of the client and of the practice realm may have a
/// file "Portuguese.txt"; each line holds the English text, a tab and the translation.
/// </summary>
public static class Translations
{
    static readonly ConcurrentDictionary<string, Dictionary<string, string>> s_languages = [];
    static Assembly[] s_assemblies = [typeof(Translations).Assembly];

    /// <summary>Translates a text; returns the English one if there is no translation.</summary>
    public static string Of(string english, string language) =>
        language == SystemLanguage.English ? english : s_languages.GetOrAdd(language, Load).GetValueOrDefault(english, english);

    public static void Add(Assembly assembly)
    {
        s_assemblies = [.. s_assemblies, assembly];
        s_languages.Clear();
    }

    public static IEnumerable<(string English, string Translated)> Read(string file) => file.Split('\n')
        .Select(static line => line.TrimEnd('\r').Replace("\\n", "\n").Split('\t'))
        .Where(static row => row.Length == 2)
        .Select(static row => (row[0], row[1]));

    static Dictionary<string, string> Load(string language)
    {
        var known = new Dictionary<string, string>();
        foreach (var (assembly, name) in from assembly in s_assemblies from name in assembly.GetManifestResourceNames() select (assembly, name))
        {
            // This prefix is set by LogicalName in the project files.
            if (!name.StartsWith($"{language}/", StringComparison.Ordinal)) continue;
            using var reader = new StreamReader(assembly.GetManifestResourceStream(name)!);
            foreach (var (english, translated) in Read(reader.ReadToEnd())) known.TryAdd(english, translated);
        }
        return known;
    }
}
