using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>One setting in the stored JSON.</summary>
public sealed class SettingsData
{
    public string key = "";
    public string value = "";
}

/// <summary>All settings in the stored JSON.</summary>
public sealed class SettingsRoot
{
    public SettingsData[] data = [];
}

/// <summary>The settings of the player. Callers pass the default for a setting that is not stored.</summary>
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

    /// <summary>Stores a value that the player chose in a control, then notifies the listeners of the setting.</summary>
    public static void Change(SettingId key, int value)
    {
        UpdateSetting(key, value, save: true);
        Channels.Setting(key).Invoke(value);
    }

    public static void Change(SettingId key, bool value)
    {
        UpdateSetting(key, value, save: true);
        Channels.Setting(key).Invoke(value ? 1 : 0);
    }

    public static void Save() =>
        DataStorage.Save(DataStorageKey.Settings,
            new SettingsRoot { data = [.. Settings.Select(static one => new SettingsData { key = one.Key, value = one.Value })] }, flush: true);

    /// <summary>The resolution factor for an option of <see cref="SettingId.DPI"/>.</summary>
    public static float GetDPI(int value) => value switch { 0 => 0.1875f, 1 => 0.25f, 2 => 0.375f, 3 => 0.5f, 4 => 0.75f, _ => 1 };

    /// <summary>Applies a setting now and on every change, until the component is destroyed.</summary>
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
            // Skips damaged entries, so that the other settings survive.
            foreach (var one in DataStorage.Read<SettingsRoot>(DataStorageKey.Settings)?.data ?? [])
                if (one is { key: { } key, value: { } value }) s_settings[key] = value;
            return s_settings;
        }
    }
}
