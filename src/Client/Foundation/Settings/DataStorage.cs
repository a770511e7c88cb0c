using System.Text.Json;

namespace Talveria.Client.Foundation;

public enum DataStorageKey { Language, Settings, StoredServer }

/// <summary>Stores records as JSON in <see cref="Prefs"/>. They are cached after the first read and written by <see cref="Flush"/>.</summary>
public static class DataStorage
{
    sealed class StoredData
    {
        public string Json = "";
        public bool Modified;
    }

    static readonly JsonSerializerOptions s_format = new() { IncludeFields = true };
    static readonly Dictionary<string, StoredData> s_data = [];

    static DataStorage() => Game.OnRestart(s_data.Clear);

    public static T? Read<T>(DataStorageKey key) where T : class => Read<T>(key.ToString());
    public static void Save(DataStorageKey key, object? data, bool flush) => Save(key.ToString(), data, flush);

    /// <summary>The stored record; null if it is missing or damaged.</summary>
    public static T? Read<T>(string key) where T : class
    {
        var json = Find(key).Json;
        if (json == "") return null;
        try
        {
            return JsonSerializer.Deserialize<T>(json, s_format);
        }
        catch (JsonException e)
        {
            Log.Write($"The stored record \"{key}\" cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>Stores a record, or deletes it if <paramref name="data"/> is null.</summary>
    public static void Save(string key, object? data, bool flush)
    {
        var json = data is null ? "" : JsonSerializer.Serialize(data, s_format);
        var stored = Find(key);
        stored.Modified |= stored.Json != json;
        stored.Json = json;
        if (flush) Flush();
    }

    public static void Flush()
    {
        foreach (var (key, stored) in s_data)
        {
            if (!stored.Modified) continue;
            stored.Modified = false;
            if (stored.Json == "") Prefs.Delete(key);
            else Prefs.Set(key, stored.Json);
        }
        Prefs.Save();
    }

    static StoredData Find(string key)
    {
        if (!s_data.TryGetValue(key, out var stored)) s_data[key] = stored = new() { Json = Prefs.GetText(key) };
        return stored;
    }
}
