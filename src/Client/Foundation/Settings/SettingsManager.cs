using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>One setting, as the store keeps it.</summary>
public sealed class SettingsData
{
    public string key = "";
    public string value = "";
}

/// <summary>All settings, as the store keeps them.</summary>
public sealed class SettingsRoot
{
    public SettingsData[] data = [];
}

/// <summary>What the player has set. Whoever reads a setting brings the value that holds while nothing is set.</summary>
public static class SettingsManager
{
    static readonly OrderedDictionary<string, string> s_settings = [];
    static bool s_isLoaded;

    static SettingsManager() => Game.OnRestart(() => s_isLoaded = false);

    public static string GetString(SettingId key, string defaultValue) => Settings.TryGetValue(key.ToString(), out var value) ? value : defaultValue;

    public static int GetInt(SettingId key, int defaultValue) =>
        int.TryParse(GetString(key, ""), NumberStyles.Integer, CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public static bool GetBool(SettingId key, bool defaultValue) =>
        bool.TryParse(GetString(key, ""), out var value) ? value : defaultValue;

    public static void UpdateSetting<T>(SettingId key, T value, bool save) where T : IConvertible
    {
        Settings[key.ToString()] = value.ToString(CultureInfo.InvariantCulture);
        if (save) Save();
    }

    /// <summary>What a control does when the player moves it: store the value, then tell everyone.</summary>
    public static void Change(SettingId key, int value)
    {
        if (key != SettingId.None) UpdateSetting(key, value, save: true);
        Channels.Setting(key).Invoke(value);
    }

    public static void Change(SettingId key, bool value)
    {
        if (key != SettingId.None) UpdateSetting(key, value, save: true);
        Channels.Setting(key).Invoke(value ? 1 : 0);
    }

    public static void Save() =>
        DataStorage.Save(DataStorageKey.Settings,
            new SettingsRoot { data = [.. Settings.Select(static one => new SettingsData { key = one.Key, value = one.Value })] }, flush: true);

    /// <summary>The share of a dense screen's resolution in which the world is drawn.</summary>
    public static float GetDPI(int value) => value switch { 0 => 0.1875f, 1 => 0.25f, 2 => 0.375f, 3 => 0.5f, 4 => 0.75f, _ => 1 };

    /// <summary>Applies a setting now and at every change, as long as the component lives.</summary>
    public static void Follow(this Component component, SettingId key, int standard, Action<int> apply)
    {
        component.Listen(Channels.Setting(key), apply);
        apply(GetInt(key, standard));
    }

    public static void Follow(this Component component, SettingId key, bool standard, Action<bool> apply)
    {
        component.Listen(Channels.Setting(key), value => apply(value != 0));
        apply(GetBool(key, standard));
    }

    static OrderedDictionary<string, string> Settings
    {
        get
        {
            if (s_isLoaded) return s_settings;
            s_isLoaded = true;
            s_settings.Clear();
            // A damaged entry costs that setting only.
            foreach (var one in DataStorage.Read<SettingsRoot>(DataStorageKey.Settings)?.data ?? [])
                if (one is { key: { } key, value: { } value }) s_settings[key] = value;
            return s_settings;
        }
    }
}
