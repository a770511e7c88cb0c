using System.Collections.Concurrent;
using System.Diagnostics;

namespace Talveria.Client.Assets;

/// <summary>
/// Brings assets out of bundles, however far away those are: it asks the server for a bundle that nobody announced,
/// fetches it once for all who wait, and makes each asset once. Every request is answered exactly once, if need be with none.
/// </summary>
public static class AssetLoader
{
    /// <summary>How many milliseconds of a frame deliveries may take; the rest comes with the next frames.</summary>
    const int SHARE = 2;

    /// <summary>Seconds of silence that count as a refusal, from a server that does not say which bundles it lacks.</summary>
    const double PATIENCE = 10;

    /// <summary>A bundle that is under way, and who waits for it.</summary>
    sealed class Fetch(string bundleId)
    {
        public readonly string BundleId = bundleId;
        public BundleDownload? Download;
        public double AskedAt;
        public int Questions;
        public readonly List<Action<Bundle?>> Waiting = [];

        public bool IsUnanswered => Download is null && Game.Clock.RealNow > AskedAt + PATIENCE;
    }

    static readonly List<Fetch> s_fetches = [];
    static readonly Dictionary<(string Bundle, string Asset, Type Type), Task<object>> s_assets = [];
    static readonly List<(Task Made, Action Deliver)> s_deliveries = [];

    /// <summary>Bundles that are needed by assets that are being made in the background.</summary>
    static readonly ConcurrentQueue<(string BundleId, TaskCompletionSource<Bundle?> Found)> s_named = [];

    static readonly HashSet<string> s_missing = [];

    /// <summary>The server doesn't say which bundles it lacks, so its silence is no sign that the link is dead.</summary>
    static bool s_isTerse;

    static CancellationTokenSource s_end = new();

    /// <summary>Whether this thread is making an asset.</summary>
    [ThreadStatic]
    static bool s_isMaking;

    static AssetLoader()
    {
        Engine.Assets.FindBundle = FindNamed;
        Game.OnPackets.Bind(Update);
        Game.OnRestart(Reset);
        NetworkManagerCSS.Listen(PacketCodeCSS.BUNDLE_DATA, HandleBundleData);
        NetworkManagerCSS.OnConnectHandShake.Bind(AskAgain);
        NetworkManagerCSS.OnDisconnect.Bind(static () => { if (IsAsking()) NetworkManagerCSS.StartConnection(); });
        NetworkManagerCSS.ExpectWhile(static () => !s_isTerse && IsAsking());
    }

    /// <summary>Says once of each thing that it is missing.</summary>
    public static Signal<string> OnMiss { get; } = new();

    /// <summary>Brings an asset: at once when it was made before, else on a later frame.</summary>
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

    /// <summary>Brings a whole bundle, or none when it cannot be had.</summary>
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
        fetch.Waiting.Add(arrived);
    }

    /// <summary>Forgets what was made of a bundle's files; who holds it may go on using it.</summary>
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
        if (NetworkManagerCSS.IsGreeted)
        {
            // When two links in a row fell silent over the same question, it was the server that did not answer, not the link.
            if (fetch.Questions >= 2) s_isTerse = true;
            fetch.Questions++;
        }
        fetch.AskedAt = Game.Clock.RealNow;
        OutPacket.Create(PacketCodeCSS.BUNDLE_DATA).AddString(fetch.BundleId).SendCSS();
    }

    static bool IsAsking() => s_fetches.Exists(static fetch => fetch.Download is null);

    /// <summary>
    /// Asks for every bundle again on a new link. The last link took its questions with it, and of those that waited for this one
    /// only the newest was sent.
    /// </summary>
    static void AskAgain()
    {
        foreach (var fetch in s_fetches)
            if (fetch.Download is null) Begin(fetch);
    }

    static void HandleBundleData(InPacket packet)
    {
        var isKnown = packet.Succeeded();
        var url = packet.GetString();
        var bundleId = packet.GetString();
        // Some servers refuse without naming the bundle.
        if (bundleId == "")
        {
            s_isTerse |= !isKnown;
            return;
        }
        if (isKnown) AssetBundleManager.AddData(url, new BundleData(bundleId, Size: packet.GetUInt32(), Hash: packet.GetString()));
        if (s_fetches.Find(fetch => fetch.BundleId == bundleId) is not { Download: null } fetch) return;
        if (isKnown) Begin(fetch);
        else Refuse(fetch);
    }

    static void Refuse(Fetch fetch)
    {
        Miss($"The server knows no bundle {fetch.BundleId}.");
        s_fetches.Remove(fetch);
        End(fetch, null);
    }

    static void End(Fetch fetch, Bundle? bundle)
    {
        foreach (var arrived in fetch.Waiting) Guard(() => arrived(bundle));
    }

    /// <summary>Finds a bundle that the content of another one names. Assets made in the background wait until that bundle is here.</summary>
    static Bundle? FindNamed(string bundleId)
    {
        if (AssetManager.GetAssetBundle(bundleId) is { } bundle) return bundle;
        // Only work in the background can wait.
        if (!s_isMaking) return null;
        // In step, that work is done on the game's own thread, which can't wait for itself.
        if (Background.IsInStep) return BundleCache.FindAtHand?.Invoke(bundleId);
        var found = new TaskCompletionSource<Bundle?>();
        s_named.Enqueue((bundleId, found));
        found.Task.Wait(s_end.Token);
        return found.Task.Result;
    }

    // Assets

    static Task<object> Make<T>(Bundle bundle, string asset) where T : class
    {
        var key = (bundle.Name, asset, typeof(T));
        if (s_assets.TryGetValue(key, out var made)) return made;
        return s_assets[key] = Background.Run<object>(() =>
        {
            s_isMaking = true;
            try
            {
                return Engine.Assets.Get<T>(bundle, asset)
                    ?? throw new FileNotFoundException($"There is no \"{asset}\" in bundle {bundle.Name}.");
            }
            finally
            {
                s_isMaking = false;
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
        while (s_named.TryDequeue(out var named)) LoadBundle(named.BundleId, named.Found.SetResult);
        while (s_isTerse && NetworkManagerCSS.IsGreeted && s_fetches.Find(static one => one.IsUnanswered) is { } refused) Refuse(refused);
        for (var i = 0; i < s_fetches.Count; i++)
        {
            var fetch = s_fetches[i];
            if (fetch.Download is not { IsDone: true } download) continue;
            s_fetches.RemoveAt(i--);
            if (download.Bundle is { } bundle) AssetManager.AddAssetBundle(fetch.BundleId, bundle);
            else Miss($"Bundle {fetch.BundleId} cannot be had: {download.Error ?? "it is damaged"}");
            End(fetch, download.Bundle);
        }

        var start = Stopwatch.GetTimestamp();
        for (var i = 0; i < s_deliveries.Count && (Background.IsInStep || Stopwatch.GetElapsedTime(start).TotalMilliseconds <= SHARE); i++)
        {
            var (made, deliver) = s_deliveries[i];
            if (!made.IsCompleted) continue;
            s_deliveries.RemoveAt(i--);
            if (made.Exception is { } failure) ForgetFailure(made, failure.InnerException!);
            Guard(deliver);
        }
    }

    /// <summary>Forgets an asset that could not be made, so that the next request tries again.</summary>
    static void ForgetFailure(Task made, Exception failure)
    {
        foreach (var (key, task) in s_assets)
        {
            if (task != made) continue;
            s_assets.Remove(key);
            if (failure is not InvalidDataException) Miss(failure.Message);
            else if (s_missing.Add($"{key.Bundle}/{key.Asset}")) AssetBundleManager.CorruptedFile(failure, key.Asset, key.Bundle);
        }
    }

    /// <summary>Notes that something is missing, once however often it is asked for.</summary>
    internal static void Miss(string line)
    {
        if (!s_missing.Add(line)) return;
        Log.Write(line);
        OnMiss.Invoke(line);
    }

    static void Guard(Action arrived)
    {
        try { arrived(); }
        catch (Exception e) { Game.ErrorSink(e, "asset"); }
    }

    static void Reset()
    {
        s_end.Cancel();
        s_end = new();
        s_isTerse = false;
        foreach (var fetch in s_fetches) fetch.Download?.Cancel();
        s_named.Clear();
        s_fetches.Clear();
        s_assets.Clear();
        s_deliveries.Clear();
        s_missing.Clear();
    }
}
