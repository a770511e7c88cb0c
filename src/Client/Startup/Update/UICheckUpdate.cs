namespace Talveria.Client.Startup;

/// <summary>
/// Receives the list of bundles, downloads texts and tables, and initialises the game. If the server demands a newer
/// program, the start ends here.
/// </summary>
public sealed class UICheckUpdate : GameComponent
{
    /// <summary>Answers without a list of bundles.</summary>
    const byte TOO_OLD = 1, NOT_READY = 2;

    /// <summary>A server's demand for a newer program.</summary>
    public sealed record Demand(string Message, string Button, string Url);

    float _loadedCount;
    float _totalLoadCount;
    bool _isLoading;
    bool _isAnswered;

    /// <summary>Raised when something that is shown has changed.</summary>
    public Signal OnChange { get; } = new();

    public string Status { get; private set; } = "";

    /// <summary>How much has been loaded, from 0 to 1; null while nothing is being loaded.</summary>
    public float? Progress { get; private set; }

    public Demand? Required { get; private set; }

    /// <summary>Why the download has stopped; empty while it is running.</summary>
    public Caption Trouble { get; private set; }

    /// <summary>Whether the server is being updated itself, and will send the list later.</summary>
    public bool IsServerUpdating => _isAnswered && NetworkManagerCSS.IsUpdate;

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.UPDATE_BUNDLES, HandleUpdates);
        Own(NetworkManagerCSS.CloseIfSilentWhile(() => !_isAnswered, NetworkManagerCSS.LONG_TIMEOUT));
        Listen(NetworkManagerCSS.OnDisconnect, () =>
        {
            _isAnswered = false;
            NetworkManagerCSS.StartConnection();
        });
        Listen(AssetBundleDownloader.OnRetry, trouble =>
        {
            Trouble = trouble;
            OnChange.Invoke();
        });
        // Other languages are added with their bundles.
        LanguageManager.AddLanguage(SystemLanguage.English);
        // A loading screen needs no steady frame rate.
        Window.WakesOnData = true;
        Status = T(1931, "Fetching updates");
    }

    protected override void OnDestroy() => Window.WakesOnData = false;

    /// <summary>Opens the download page of the newer program, if there is one, and quits.</summary>
    public void OpenDownloadPage()
    {
        if (Required is { Url: not "" } demand) AppHelper.OpenURL(demand.Url, opened: AppHelper.Quit);
        else AppHelper.Quit();
    }

    void HandleUpdates(InPacket packet)
    {
        _isAnswered = true;
        var kind = packet.GetUInt8();
        NetworkManagerCSS.IsUpdate = kind == NOT_READY;
        if (kind == NOT_READY) return;
        if (kind == TOO_OLD)
        {
            // The first text is not shown.
            packet.GetString();
            Required = new Demand(Message: packet.GetString(), Button: packet.GetString(), Url: packet.GetString());
            OnChange.Invoke();
            return;
        }

        var url = packet.GetString();
        foreach (var bundle in packet.List(packet.GetInt32(), static p => new BundleData(p.GetString(), Size: p.GetUInt32(), Hash: p.GetString())))
            if (bundle.Name != "") AssetBundleManager.AddData(url, bundle);
        LoginData.IsAppleTest = packet.GetBool();
        LoginData.ReadTenantData(packet);
        if (packet.GetString() is { Length: > 0 } status) Status = status;
        LoginData.ServerSelectEnabled = packet.GetBool();
        LoginData.ServerSelectTenant = packet.GetString();
        LoginData.LicenseText = packet.GetString();
        // After a reconnect, the list comes again. A running download includes its new bundles.
        if (!_isLoading) Run(LoadBundles());
        OnChange.Invoke();
    }

    IEnumerator<Wait> LoadBundles()
    {
        _isLoading = true;
        var damaged = 0;
        while (FindMissing() is { } bundleId)
        {
            _totalLoadCount = AssetBundleManager.GetAssetBundleList().Count(static bundle => AssetBundleID.KeepInMemory(bundle.Key));
            // The download's steps run here, because waiting for a separate routine costs an extra frame.
            var loading = AssetBundleDownloader.LoadAssetBundle(bundleId, UpdateProgress, isNeeded: bundleId == AssetBundleID.DB);
            while (loading.MoveNext()) yield return loading.Current;
            if (bundleId == AssetBundleID.DB && AssetBundleManager.GetAssetBundleData(bundleId) is { } record && !AreTextsValid())
            {
                yield return AssetBundleDownloader.DeleteDamaged(record, damaged++);
                continue;
            }
            _loadedCount++;
            Trouble = default;
            UpdateProgress(0);
        }
        LoadDatabase();
        if (LoginData.ServerSelectEnabled) SceneLoader.LoadScene(SceneID.ServerSelect);
        else SceneLoader.LoadLogin();
    }

    /// <summary>Whether the text file can be read. The game can run without a table, but not without texts.</summary>
    static bool AreTextsValid()
    {
        // If the file is damaged, this removes its bundle from the list.
        LanguageManager.LoadLanguageFile(LanguageFile.Text, init: true);
        return AssetBundleManager.IsData(AssetBundleID.DB);
    }

    /// <summary>Returns a bundle that must be loaded at the start and is not loaded yet, or null.</summary>
    static string? FindMissing() => AssetBundleManager.GetAssetBundleList()
        .FirstOrDefault(static bundle => AssetBundleID.KeepInMemory(bundle.Key) && !AssetManager.HasAssetBundle(bundle.Key)).Key;

    void UpdateProgress(float value)
    {
        Progress = Math.Min(1, (_loadedCount + value) / _totalLoadCount);
        OnChange.Invoke();
    }

    /// <summary>Loads texts and tables from their bundles, and initialises the game.</summary>
    public static void LoadDatabase()
    {
        LanguageManager.LoadDatabase(init: true);
        LanguageManager.LoadLanguageName();
        LanguageManager.FinishLoading();
        DatabaseManager.Load(static table => AssetManager.LoadText(AssetBundleID.DB, table),
            static (e, table) => AssetBundleManager.CorruptedFile(e, table, AssetBundleID.DB));
        Boot.Init();
    }
}
