using System.Globalization;
using System.Text.Json;

namespace Talveria.Engine;

/// <summary>Small values that the program remembers between runs.</summary>
public static class Prefs
{
    const string FileName = "prefs.json";

    static Dictionary<string, string> s_values = [];
    static bool s_isChanged;
    static bool s_isDue;

    static Prefs()
    {
        Read();
        DataFolder.OnOpen.AddListener(Read);
        Game.OnRestart(Read);
        Game.OnLayout.AddListener(() => { if (s_isDue) Write(); });
        Game.OnQuit.AddListener(Write);
    }

    public static bool Has(string key) => s_values.ContainsKey(key);

    public static string GetText(string key, string standard = "") => s_values.GetValueOrDefault(key) ?? standard;

    public static int GetInt(string key, int standard = 0) =>
        int.TryParse(GetText(key), NumberStyles.Integer, CultureInfo.InvariantCulture, out var value) ? value : standard;

    public static float GetFloat(string key, float standard = 0) =>
        float.TryParse(GetText(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var value) ? value : standard;

    public static void Set(string key, string value)
    {
        if (s_values.TryGetValue(key, out var old) && old == value) return;
        s_values[key] = value;
        s_isChanged = true;
    }

    public static void Set(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));
    public static void Set(string key, float value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public static void Delete(string key) => s_isChanged |= s_values.Remove(key);

    /// <summary>Writes the changes at the end of this frame, however often it is asked.</summary>
    public static void Save() => s_isDue = s_isChanged;

    static void Read()
    {
        s_values = [];
        s_isChanged = false;
        s_isDue = false;
        if (DataFolder.Find(FileName) is not { } path) return;
        try
        {
            // The preferences are read without the serialiser: it takes long to wake, and every start waits for them.
            using var file = JsonDocument.Parse(File.ReadAllBytes(path));
            var values = new Dictionary<string, string>();
            foreach (var entry in file.RootElement.EnumerateObject()) values[entry.Name] = entry.Value.ToString();
            s_values = values;
        }
        catch (Exception e) when (e is IOException or JsonException or InvalidOperationException or UnauthorizedAccessException)
        {
            Log.Write($"The preferences cannot be read and start anew: {e.Message}");
        }
    }

    static void Write()
    {
        s_isDue = false;
        if (!s_isChanged) return;
        s_isChanged = false;
        try
        {
            DataFolder.Write(FileName, JsonSerializer.SerializeToUtf8Bytes(s_values));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            s_isChanged = true;
            Log.Write($"The preferences cannot be written: {e.Message}");
        }
    }
}
