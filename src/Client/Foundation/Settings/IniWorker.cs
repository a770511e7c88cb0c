/*
 * Keeps the sections of Settings.ini in memory, where lookups are answered without touching the
 * disk. Init fills them from the file, and a write changes one value there and then rebuilds the
 * file from memory. Init therefore has to run before the first write, also after a restart, or the
 * entries already in the file are lost.
 */
using System.Text;

namespace Talveria.Client.Foundation;

/// <summary>Window settings in a file that players can edit.</summary>
public static class IniWorker
{
    public enum Sections { Game }
    /// <summary>
    /// The member names are the literal key texts in the file, matched by case, so renaming one
    /// orphans the values that players have stored.
    /// </summary>
    public enum Keys { WindowMode, ResolutionWidth, ResolutionHeight, Fps }

    const string FileName = "Settings.ini";

    /// <summary>
    /// Ordered, so that rewriting the file keeps sections and keys in the sequence in which they
    /// were first read or added.
    /// </summary>
    static OrderedDictionary<string, OrderedDictionary<string, string>> s_sections = [];

    static IniWorker()
    {
        Game.OnRestart(() => s_sections = []);
    }

    /// <summary>Reads the file from the data folder. Invalid lines are skipped.</summary>
    public static void Init()
    {
        s_sections = [];
        if (DataFolder.Find(FileName) is not { } path) return;
        try
        {
            var section = "";
            foreach (var line in File.ReadLines(path))
            {
                var text = line.Trim();
                if (text.StartsWith('[') && text.EndsWith(']'))
                {
                    // An empty header, "[]", gives "", so the entries below it are skipped until
                    // the next named section.
                    section = text[1..^1];
                    continue;
                }
                // Only the first equals sign separates: "A = b=c" gives the key "A" and the value
                // "b=c".
                var equals = text.IndexOf('=');
                if (equals < 0) continue;
                var key = text[..equals].Trim();
                var value = text[(equals + 1)..].Trim();
                if (section != "" && key != "" && value != "") Store(section, key, value);
            }
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"{FileName} cannot be read: {e.Message}");
        }
    }

    public static string IniReadValue(Sections section, Keys key, string defaultValue) => IniReadValue(section.ToString(), key.ToString(), defaultValue);

    public static string IniReadValue(string section, string key, string defaultValue) =>
        s_sections.TryGetValue(section, out var keys) && keys.TryGetValue(key, out var value) ? value : defaultValue;

    public static void IniWriteValue(Sections section, Keys key, string value) => IniWriteValue(section.ToString(), key.ToString(), value);

    /// <summary>Rewrites the whole file, without its comments.</summary>
    public static void IniWriteValue(string section, string key, string value)
    {
        // Comes before the file access, so the new value applies in this run even if writing
        // fails.
        Store(section, key, value);
        var text = new StringBuilder();
        foreach (var (name, keys) in s_sections)
        {
            text.AppendLine($"[{name}]");
            // A line break inside a value would otherwise be read back as a separate entry or
            // header.
            foreach (var one in keys) text.AppendLine($"{one.Key} = {one.Value.ReplaceLineEndings(" ")}");
        }
        try
        {
            DataFolder.Write(FileName, Encoding.UTF8.GetBytes(text.ToString()));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"{FileName} cannot be written: {e.Message}");
        }
    }

    static void Store(string section, string key, string value)
    {
        if (!s_sections.TryGetValue(section, out var keys)) s_sections[section] = keys = [];
        // With duplicates, the last value wins but keeps the first one's position.
        keys[key] = value;
    }
}
