using System.Collections.Concurrent;
using System.Diagnostics;

namespace Talveria.Client.Assets;

/// <summary>
/// Loads assets from bundles. Unknown bundles are requested from the connect server, requests for the same bundle share a download,
/// and assets are cached. Callbacks get null if their asset is unavailable.
/// </summary>
public static class AssetLoader
{
    /// <summary>The time per frame for callbacks with finished assets. The rest follow in later frames.</summary>
    const int CALLBACK_MILLISECONDS = 2;

    /// <summary>After this time without an answer, a bundle counts as unknown if <see cref="s_omitsRefusals"/> is set.</summary>
    const double ANSWER_SECONDS = 10;

    /// <summary>A bundle that is being requested or downloaded, and the callbacks for it.</summary>
    sealed class Fetch(string bundleId)
    {
        public readonly string BundleId = bundleId;
        public BundleDownload? Download;
        public double RequestedAt;
        public int Requests;
        public readonly List<Action<Bundle?>> Callbacks = [];

        public bool HasTimedOut => Download is null && Game.Clock.RealNow > RequestedAt + ANSWER_SECONDS;
    }

    static readonly List<Fetch> s_fetches = [];
    static readonly Dictionary<(string Bundle, string Asset, Type Type), Task<object>> s_assets = [];
    static readonly List<(Task Made, Action Deliver)> s_deliveries = [];

    /// <summary>Bundles needed by assets that background threads are creating.</summary>
    static readonly ConcurrentQueue<(string BundleId, TaskCompletionSource<Bundle?> Found)> s_dependencies = [];

    static readonly HashSet<string> s_missing = [];

    /// <summary>The server doesn't say which bundles it lacks, so a missing answer does not mean a dead connection.</summary>
    static bool s_omitsRefusals;

    static CancellationTokenSource s_cancellation = new();

    /// <summary>Whether this thread is creating an asset.</summary>
    [ThreadStatic]
    static bool s_isCreating;

    static AssetLoader()
    {
        Engine.Assets.FindBundle = FindDependency;
        Game.OnPackets.AddPermanentListener(Update);
        Game.OnRestart(Reset);
        NetworkManagerCSS.Listen(PacketCodeCSS.BUNDLE_DATA, HandleBundleData);
        NetworkManagerCSS.OnConnectHandShake.AddPermanentListener(RequestAgain);
        NetworkManagerCSS.OnDisconnect.AddPermanentListener(static () => { if (HasOpenRequests()) NetworkManagerCSS.StartConnection(); });
        NetworkManagerCSS.CloseIfSilentWhile(static () => !s_omitsRefusals && HasOpenRequests());
    }

    /// <summary>Raised once for each missing bundle or asset.</summary>
    public static Signal<string> OnMissing { get; } = new();

    /// <summary>Loads an asset. The callback runs at once if the asset is cached, otherwise in a later frame.</summary>
    public static void Load<T>(string bundleId, string asset, Action<T?> arrived) where T : class
    {
        if (bundleId == "" || asset == "") arrived(null);
        else if (s_assets.TryGetValue((bundleId, asset, typeof(T)), out var made)) Deliver(made, arrived);
        else
            LoadBundle(bundleId, bundle =>
            {
                if (bundle is null) arrived(null);
                else Deliver(Make<T>(bundle, asset), arrived);
            });
    }

    /// <summary>Loads a bundle. The callback gets null if it is unavailable.</summary>
    public static void LoadBundle(string bundleId, Action<Bundle?> arrived)
    {
        if (AssetManager.GetAssetBundle(bundleId) is { } bundle)
        {
            arrived(bundle);
            return;
        }
        var fetch = s_fetches.Find(fetch => fetch.BundleId == bundleId);
        if (fetch is null)
        {
            fetch = new(bundleId);
            s_fetches.Add(fetch);
            Begin(fetch);
        }
        fetch.Callbacks.Add(arrived);
    }

    /// <summary>Removes a bundle's assets from the cache. Assets in use stay valid.</summary>
    internal static void Forget(string bundleId)
    {
        foreach (var key in s_assets.Keys)
            if (key.Bundle == bundleId) s_assets.Remove(key);
    }

    // Bundles

    static void Begin(Fetch fetch)
    {
        if (AssetBundleManager.GetAssetBundleData(fetch.BundleId) is { } record)
        {
            fetch.Download = BundleCache.Load(record.URL, record.Name, record.Hash);
            return;
        }
        if (NetworkManagerCSS.IsHandshakeDone)
        {
            // Two connections in a row ended without an answer to this request, so the server is ignoring it.
            if (fetch.Requests >= 2) s_omitsRefusals = true;
            fetch.Requests++;
        }
        fetch.RequestedAt = Game.Clock.RealNow;
        OutPacket.Create(PacketCodeCSS.BUNDLE_DATA).AddString(fetch.BundleId).SendCSS();
    }

    static bool HasOpenRequests() => s_fetches.Exists(static fetch => fetch.Download is null);

    /// <summary>
    /// Repeats all open requests on a new connection. Those of the last connection are lost, and the queue keeps only the newest
    /// packet of each code.
    /// </summary>
    static void RequestAgain()
    {
        foreach (var fetch in s_fetches)
            if (fetch.Download is null) Begin(fetch);
    }

    static void HandleBundleData(InPacket packet)
    {
        var isKnown = packet.GetSuccess();
        var url = packet.GetString();
        var bundleId = packet.GetString();
        // Some servers refuse without naming the bundle.
        if (bundleId == "")
        {
            s_omitsRefusals |= !isKnown;
            return;
        }
        if (isKnown) AssetBundleManager.AddData(url, new BundleData(bundleId, Size: packet.GetUInt32(), Hash: packet.GetString()));
        if (s_fetches.Find(fetch => fetch.BundleId == bundleId) is not { Download: null } fetch) return;
        if (isKnown) Begin(fetch);
        else Refuse(fetch);
    }

    static void Refuse(Fetch fetch)
    {
        ReportMissing($"The server does not know bundle {fetch.BundleId}.");
        s_fetches.Remove(fetch);
        Complete(fetch, null);
    }

    static void Complete(Fetch fetch, Bundle? bundle)
    {
        foreach (var arrived in fetch.Callbacks) Guard(() => arrived(bundle));
    }

    /// <summary>Finds a bundle that an asset of another bundle refers to. Background threads block until it is loaded.</summary>
    static Bundle? FindDependency(string bundleId)
    {
        if (AssetManager.GetAssetBundle(bundleId) is { } bundle) return bundle;
        // Only background threads may block.
        if (!s_isCreating) return null;
        // This is the main thread, which would wait for itself forever.
        if (Background.RunsOnMainThread) return BundleCache.FindOpenBundle?.Invoke(bundleId);
        var found = new TaskCompletionSource<Bundle?>();
        s_dependencies.Enqueue((bundleId, found));
        found.Task.Wait(s_cancellation.Token);
        return found.Task.Result;
    }

    // Assets

    static Task<object> Make<T>(Bundle bundle, string asset) where T : class
    {
        var key = (bundle.Name, asset, typeof(T));
        if (s_assets.TryGetValue(key, out var made)) return made;
        return s_assets[key] = Background.Run<object>(() =>
        {
            s_isCreating = true;
            try
            {
                return Engine.Assets.Get<T>(bundle, asset)
                    ?? throw new FileNotFoundException($"There is no \"{asset}\" in bundle {bundle.Name}.");
            }
            finally
            {
                s_isCreating = false;
            }
        });
    }

    static void Deliver<T>(Task<object> made, Action<T?> arrived) where T : class
    {
        if (made.IsCompletedSuccessfully) arrived((T)made.Result);
        else s_deliveries.Add((made, () => arrived(made.IsCompletedSuccessfully ? (T)made.Result : null)));
    }

    static void Update()
    {
        while (s_dependencies.TryDequeue(out var dependency)) LoadBundle(dependency.BundleId, dependency.Found.SetResult);
        while (s_omitsRefusals && NetworkManagerCSS.IsHandshakeDone && s_fetches.Find(static fetch => fetch.HasTimedOut) is { } unanswered) Refuse(unanswered);
        for (var i = 0; i < s_fetches.Count; i++)
        {
            var fetch = s_fetches[i];
            if (fetch.Download is not { IsDone: true } download) continue;
            s_fetches.RemoveAt(i--);
            if (download.Bundle is { } bundle) AssetManager.AddAssetBundle(fetch.BundleId, bundle);
            else ReportMissing($"Bundle {fetch.BundleId} is unavailable: {download.Error ?? "it is damaged"}");
            Complete(fetch, download.Bundle);
        }

        var start = Stopwatch.GetTimestamp();
        for (var i = 0; i < s_deliveries.Count && (Background.RunsOnMainThread || Stopwatch.GetElapsedTime(start).TotalMilliseconds <= CALLBACK_MILLISECONDS); i++)
        {
            var (made, deliver) = s_deliveries[i];
            if (!made.IsCompleted) continue;
            s_deliveries.RemoveAt(i--);
            if (made.Exception is { } failure) ForgetFailure(made, failure.InnerException!);
            Guard(deliver);
        }
    }

    /// <summary>Reports an asset that could not be created, and removes it from the cache so that the next request tries again.</summary>
    static void ForgetFailure(Task made, Exception failure)
    {
        foreach (var (key, task) in s_assets)
        {
            if (task != made) continue;
            s_assets.Remove(key);
            if (failure is not InvalidDataException) ReportMissing(failure.Message);
            else if (s_missing.Add($"{key.Bundle}/{key.Asset}")) AssetBundleManager.CorruptedFile(failure, key.Asset, key.Bundle);
        }
    }

    /// <summary>Reports something missing, once per message.</summary>
    internal static void ReportMissing(string line)
    {
        if (!s_missing.Add(line)) return;
        Log.Write(line);
        OnMissing.Invoke(line);
    }

    static void Guard(Action arrived)
    {
        try { arrived(); }
        catch (Exception e) { Game.ErrorSink(e, "asset"); }
    }

    static void Reset()
    {
        s_cancellation.Cancel();
        s_cancellation = new();
        s_omitsRefusals = false;
        foreach (var fetch in s_fetches) fetch.Download?.Cancel();
        s_dependencies.Clear();
        s_fetches.Clear();
        s_assets.Clear();
        s_deliveries.Clear();
        s_missing.Clear();
    }
}
