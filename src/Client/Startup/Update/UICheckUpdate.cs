namespace Talveria.Client.Startup;

/// <summary>
/// The first screen with a purpose: it hears which bundles there are, downloads texts and tables, and wakes the game.
/// A server that wants a newer program ends the way here.
/// </summary>
public sealed class UICheckUpdate : GameComponent
{
    /// <summary>What the server may say in place of the list of bundles.</summary>
    const byte TOO_OLD = 1, NOT_READY = 2;

    /// <summary>A server's demand for a newer program.</summary>
    public sealed record Demand(string Message, string Button, string Url);

    float _loadedCount;
    float _totalLoadCount;
    bool _isLoading;
    bool _isAnswered;

    /// <summary>Something that is shown has changed.</summary>
    public Signal OnChange { get; } = new();

    public string Status { get; private set; } = "";

    /// <summary>How much has been loaded, from 0 to 1; null while nothing is being loaded.</summary>
    public float? Progress { get; private set; }

    public Demand? Required { get; private set; }

    /// <summary>Why the download does not get on; empty while it does.</summary>
    public Caption Trouble { get; private set; }

    /// <summary>The server has said that it is being updated itself.</summary>
    public bool IsPutOff => _isAnswered && NetworkManagerCSS.IsUpdate;

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.UPDATE_BUNDLES, HandleUpdates);
        Own(NetworkManagerCSS.ExpectWhile(() => !_isAnswered, NetworkManagerCSS.LONG_PATIENCE));
        Listen(NetworkManagerCSS.OnDisconnect, () =>
        {
            _isAnswered = false;
            NetworkManagerCSS.StartConnection();
        });
        Listen(AssetBundleDownloader.OnTrouble, trouble =>
        {
            Trouble = trouble;
            OnChange.Invoke();
        });
        // Bundles announce the other languages.
        LanguageManager.AddLanguage(SystemLanguage.English);
        // The player only waits here, so the next frame comes as soon as there is news.
        Window.IsEager = true;
        Status = T(1931, "Fetching updates");
    }

    protected override void OnDestroy() => Window.IsEager = false;

    /// <summary>The way out when a newer program is demanded.</summary>
    public void FollowDemand()
    {
        if (Required is { } demand) AppHelper.OpenURL(demand.Url);
        AppHelper.Quit();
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
        // After a lost connection the list comes again; the loading under way takes in what is new.
        if (!_isLoading) Run(LoadBundles());
        OnChange.Invoke();
    }

    IEnumerator<Wait> LoadBundles()
    {
        _isLoading = true;
        var damaged = 0;
        while (FindMissing() is { } bundleId)
        {
            var wanted = AssetBundleManager.GetAssetBundleList().Count(static bundle => AssetBundleID.KeepInMemory(bundle.Key));
            _totalLoadCount = Math.Max(_totalLoadCount, wanted);
            // The steps of the download are taken here: to wait for another routine costs a frame more.
            var loading = AssetBundleDownloader.LoadAssetBundle(bundleId, UpdateProgress, isNeeded: bundleId == AssetBundleID.DB);
            while (loading.MoveNext()) yield return loading.Current;
            if (bundleId == AssetBundleID.DB && AssetBundleManager.GetAssetBundleData(bundleId) is { } record && !AreTextsSound())
            {
                yield return AssetBundleDownloader.AfterDamage(record, damaged++);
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

    /// <summary>Whether the servers' texts can be read. The game can do without a single table, but not without them.</summary>
    static bool AreTextsSound()
    {
        // A bundle with a file that cannot be read is struck off the list.
        LanguageManager.LoadLanguageFile(LanguageFile.Text, init: true);
        return AssetBundleManager.IsData(AssetBundleID.DB);
    }

    /// <summary>A bundle that the game needs from the start and does not have yet.</summary>
    static string? FindMissing() => AssetBundleManager.GetAssetBundleList()
        .FirstOrDefault(static bundle => AssetBundleID.KeepInMemory(bundle.Key) && !AssetManager.HasAssetBundle(bundle.Key)).Key;

    void UpdateProgress(float value)
    {
        Progress = Math.Min(1, (_loadedCount + value) / _totalLoadCount);
        OnChange.Invoke();
    }

    /// <summary>Reads texts and tables out of their bundles, and wakes the game.</summary>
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
