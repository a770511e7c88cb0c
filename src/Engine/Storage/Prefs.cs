/*
 * Keeps preferences in memory as text and stores them as one JSON object in the data folder. They
 * are read on first use of the class, and again when the data folder opens or the game restarts.
 * Set and Delete change only the memory; Save requests a write, which the next layout event
 * carries out. Quitting writes pending changes even without Save.
 */
using System.Globalization;
using System.Text.Json;

namespace Talveria.Engine;

/// <summary>Small values that are saved between runs.</summary>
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

    public static string GetText(string key, string fallback = "") => s_values.GetValueOrDefault(key) ?? fallback;

    /// <summary>
    /// A missing key and text that isn't a whole number both give the fallback, so a stored "2.5"
    /// does too.
    /// </summary>
    public static int GetInt(string key, int fallback = 0) =>
        int.TryParse(GetText(key), NumberStyles.Integer, CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public static float GetFloat(string key, float fallback = 0) =>
        float.TryParse(GetText(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public static void Set(string key, string value)
    {
        // Setting an equal value marks no change, so it causes no write.
        if (s_values.TryGetValue(key, out var old) && old == value) return;
        s_values[key] = value;
        s_isChanged = true;
    }

    public static void Set(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));
    public static void Set(string key, float value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public static void Delete(string key) => s_isChanged |= s_values.Remove(key);

    /// <summary>Saves all changes once, at the end of this frame.</summary>
    public static void Save() => s_isDue = s_isChanged;

    static void Read()
    {
        // Changes not yet written are lost here, even if the file then can't be read.
        s_values = [];
        s_isChanged = false;
        s_isDue = false;
        if (DataFolder.Find(FileName) is not { } path) return;
        try
        {
            // JsonSerializer takes longer to initialise, and every start of the game waits for this.
            using var file = JsonDocument.Parse(File.ReadAllBytes(path));
            // Filled apart from s_values, so that a failure halfway leaves no partial set. A
            // repeated name keeps its last value.
            var values = new Dictionary<string, string>();
            foreach (var entry in file.RootElement.EnumerateObject()) values[entry.Name] = entry.Value.ToString();
            s_values = values;
        }
        catch (Exception e) when (e is IOException or JsonException or InvalidOperationException or UnauthorizedAccessException)
        {
            Log.Write($"The preferences cannot be read and are reset: {e.Message}");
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
            // The changes stay marked, but s_isDue stays false, so the next attempt waits for
            // another Save or for quitting.
            s_isChanged = true;
            Log.Write($"The preferences cannot be written: {e.Message}");
        }
    }
}
