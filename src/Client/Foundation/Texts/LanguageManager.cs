namespace Talveria.Client.Foundation;

/// <summary>The chosen language, as the store keeps it.</summary>
public sealed class LanguageRegistry
{
    public string Language = "";
}

/// <summary>
/// All texts that players see, by file and id. The English ones are loaded first and stand behind every other language,
/// so a missing translation shows English and a missing text shows nothing.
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
        OnChangeLanguage.Bind(Screen.Refresh);
        Game.OnRestart(() =>
        {
            Array.Clear(s_texts);
            s_languages.Clear();
            s_missing.Clear();
            s_current = null;
        });
    }

    /// <summary>Raised after every switch; whatever shows texts draws them anew.</summary>
    public static Signal OnChangeLanguage { get; } = new();

    /// <summary>The key of the language on show: the stored one, else that of the device.</summary>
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

    /// <summary>The current language once it is known to be offered; English until then.</summary>
    public static string Offered => s_current is not null && s_languages.ContainsKey(s_current) ? s_current : SystemLanguage.English;

    /// <summary>The offered languages: key and display name.</summary>
    public static IReadOnlyList<KeyValuePair<string, string>> Languages => s_languages;

    /// <summary>The place of the current language among those offered.</summary>
    public static int CurrentLanguageID => Math.Max(0, s_languages.IndexOf(CurrentSystemLanguage));

    // Texts

    /// <summary>The texts that were wanted since the start and are not there, with nothing to stand in for them.</summary>
    public static IReadOnlyCollection<(LanguageFile File, int Id)> Missing => s_missing;

    public static string GetText(LanguageFile file, int id) => GetLanguageText(file, id)?.Value ?? Miss(file, id);
    public static string GetText(LanguageFile file, uint id) => GetText(file, (int)id);
    public static string GetText(LanguageFile file, uint id, string defaultValue) => GetText(file, (int)id, defaultValue);
    public static string GetText(LanguageFile file, int id, string defaultValue) => GetLanguageText(file, id)?.Value ?? defaultValue;

    public static LanguageText? GetLanguageText(LanguageFile file, int id) => s_texts[(int)file]?.GetValueOrDefault(id);

    public static IReadOnlyDictionary<int, LanguageText>? GetTexts(LanguageFile file) => s_texts[(int)file];

    /// <summary>Any text of a file; nothing when it has none.</summary>
    public static string? GetRandomText(LanguageFile file) =>
        GetTexts(file) is { Count: > 0 } texts ? texts.ElementAt(Game.Random.Next(texts.Count)).Value.Value : null;

    internal static string Miss(LanguageFile file, int id)
    {
        s_missing.Add((file, id));
        return "";
    }

    // Languages

    /// <summary>A bundle "database_german" offers German.</summary>
    public static void AddLanguageFromBundle(string bundle)
    {
        if (bundle.StartsWith("database_", StringComparison.Ordinal) && bundle.Split('_')[1] is { Length: > 0 } language) AddLanguage(language);
    }

    public static void AddLanguage(string language)
    {
        var key = char.ToUpperInvariant(language[0]) + language[1..];
        s_languages.TryAdd(key, key);
    }

    /// <summary>Gives the offered languages their own names.</summary>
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

    /// <summary>Switches the language by key, or by display name when the player chose it on a screen.</summary>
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

    /// <summary>Settles the language once all bundles are known: one that nobody offers gives way to English.</summary>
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
        // That edition speaks Chinese on every device, until the player chooses another language.
        return Edition.ProductName == "Vorn Ascendant" ? SystemLanguage.Chinese : SystemLanguage.Device;
    }

    // Loading

    /// <summary>Loads every text file: first the English ones, which name all ids, later those of the current language.</summary>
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
