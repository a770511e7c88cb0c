namespace Talveria.Client.Foundation;

/// <summary>The chosen language in the stored JSON.</summary>
public sealed class LanguageRegistry
{
    public string Language = "";
}

/// <summary>
/// The servers' texts, by file and id. The English ones are loaded first, as a fallback for all other languages,
/// so a missing translation is shown in English. A missing text is empty.
/// </summary>
public static class LanguageManager
{
    static readonly LanguageFile[] s_files = Enum.GetValues<LanguageFile>();
    static readonly Dictionary<int, LanguageText>?[] s_texts = new Dictionary<int, LanguageText>?[s_files.Length];
    static readonly OrderedDictionary<string, string> s_languages = [];
    static readonly HashSet<(LanguageFile File, int Id)> s_missing = [];
    static string? s_current;

    static LanguageManager()
    {
        OnChangeLanguage.AddPermanentListener(Screen.Refresh);
        Game.OnRestart(() =>
        {
            Array.Clear(s_texts);
            s_languages.Clear();
            s_missing.Clear();
            s_current = null;
        });
    }

    /// <summary>Raised after every change of the language, so that visible texts are refreshed.</summary>
    public static Signal OnChangeLanguage { get; } = new();

    /// <summary>The key of the current language: initially the stored one, otherwise that of the device.</summary>
    public static string CurrentSystemLanguage
    {
        get
        {
            if (s_current is not null) return s_current;
            s_current = Choose();
            SaveRegistry();
            return s_current;
        }
        private set => s_current = value;
    }

    /// <summary>The current language if it is among <see cref="Languages"/>, otherwise English.</summary>
    public static string EffectiveLanguage => s_current is not null && s_languages.ContainsKey(s_current) ? s_current : SystemLanguage.English;

    /// <summary>The available languages: key and display name.</summary>
    public static IReadOnlyList<KeyValuePair<string, string>> Languages => s_languages;

    /// <summary>The index of the current language in <see cref="Languages"/>.</summary>
    public static int CurrentLanguageID => Math.Max(0, s_languages.IndexOf(CurrentSystemLanguage));

    // Texts

    /// <summary>The texts that were requested but do not exist, and have no default.</summary>
    public static IReadOnlyCollection<(LanguageFile File, int Id)> Missing => s_missing;

    public static string GetText(LanguageFile file, int id) => GetLanguageText(file, id)?.Value ?? ReportMissing(file, id);
    public static string GetText(LanguageFile file, uint id) => GetText(file, (int)id);
    public static string GetText(LanguageFile file, uint id, string defaultValue) => GetText(file, (int)id, defaultValue);
    public static string GetText(LanguageFile file, int id, string defaultValue) => GetLanguageText(file, id)?.Value ?? defaultValue;

    public static LanguageText? GetLanguageText(LanguageFile file, int id) => s_texts[(int)file]?.GetValueOrDefault(id);

    public static IReadOnlyDictionary<int, LanguageText>? GetTexts(LanguageFile file) => s_texts[(int)file];

    /// <summary>A random text of a file; null if it has none.</summary>
    public static string? GetRandomText(LanguageFile file) =>
        GetTexts(file) is { Count: > 0 } texts ? texts.ElementAt(Game.Random.Next(texts.Count)).Value.Value : null;

    internal static string ReportMissing(LanguageFile file, int id)
    {
        s_missing.Add((file, id));
        return "";
    }

    // Languages

    /// <summary>A bundle "database_german" makes German available.</summary>
    public static void AddLanguageFromBundle(string bundle)
    {
        if (bundle.StartsWith("database_", StringComparison.Ordinal) && bundle.Split('_')[1] is { Length: > 0 } language) AddLanguage(language);
    }

    public static void AddLanguage(string language)
    {
        var key = char.ToUpperInvariant(language[0]) + language[1..];
        s_languages.TryAdd(key, key);
    }

    /// <summary>Reads the display names of the available languages.</summary>
    public static void LoadLanguageName()
    {
        try
        {
            foreach (var line in new FileReader(AssetManager.LoadText(AssetBundleID.DB, "Languages")).Lines)
            {
                var key = line.GetString();
                var name = line.GetString();
                if (s_languages.ContainsKey(key)) s_languages[key] = name;
            }
        }
        catch (InvalidDataException e)
        {
            AssetBundleManager.CorruptedFile(e, "Languages", AssetBundleID.DB);
        }
    }

    /// <param name="setting">The language is given by its display name, not by its key.</param>
    public static void ChangeLanguage(string language, bool setting)
    {
        if (setting)
            language = s_languages.FirstOrDefault(one => one.Value == language, new(language, language)).Key;
        if (language != CurrentSystemLanguage) Sender.SendLanguage(language);
        CurrentSystemLanguage = language;
        SaveRegistry();
        LoadDatabase(init: false);
        OnChangeLanguage.Invoke();
    }

    /// <summary>Called when all bundles are known. Falls back to English if the current language is not available.</summary>
    public static void FinishLoading()
    {
        if (!s_languages.ContainsKey(CurrentSystemLanguage)) CurrentSystemLanguage = SystemLanguage.English;
        ChangeLanguage(CurrentSystemLanguage, setting: false);
    }

    public static void SaveRegistry() =>
        DataStorage.Save(DataStorageKey.Language, new LanguageRegistry { Language = CurrentSystemLanguage }, flush: true);

    static string Choose()
    {
        var stored = DataStorage.Read<LanguageRegistry>(DataStorageKey.Language)?.Language ?? "";
        if (stored is "ChineseSimplified" or "ChineseTraditional") return SystemLanguage.Chinese;
        if (SystemLanguage.IsKey(stored)) return stored;
        // This edition starts in Chinese on every device.
        return Edition.ProductName == "Vorn Ascendant" ? SystemLanguage.Chinese : SystemLanguage.Device;
    }

    // Loading

    /// <summary>Loads all text files.</summary>
    /// <param name="init">Loads the English files, which define the ids, instead of those of the current language.</param>
    public static void LoadDatabase(bool init)
    {
        foreach (var file in s_files) LoadLanguageFile(file, init);
    }

    public static void LoadLanguageFile(LanguageFile file, bool init)
    {
        if (init) s_texts[(int)file] ??= [];
        foreach (var text in s_texts[(int)file]?.Values ?? Enumerable.Empty<LanguageText>()) text.SetDefaultValue();
        LoadLanguageFile($"{file}", file, init);
        if (Edition.Name != "") LoadLanguageFile($"{file}_{Edition.Name}", file, init);
    }

    static void LoadLanguageFile(string filename, LanguageFile file, bool init)
    {
        var bundle = init ? AssetBundleID.DB : AssetBundleID.DB_LANG;
        if (s_texts[(int)file] is not { } texts) return;
        try
        {
            if (AssetManager.GetAssetBundle(bundle)?.Find(filename, AssetKind.Texts) is not { } asset) return;
            foreach (var (id, text) in XMLParser.Read(asset.ReadText()))
                if (texts.TryGetValue(id, out var known)) known.SetTranslation(text);
                else if (init) texts.Add(id, new LanguageText(text));
        }
        catch (Exception e)
        {
            AssetBundleManager.CorruptedFile(e, filename, bundle);
        }
    }
}
