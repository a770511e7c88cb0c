namespace Talveria.Client.Assets;

/// <summary>Downloads bundles that a scene needs before it can start. Failed downloads are retried without limit.</summary>
public static class AssetBundleDownloader
{
    const double RETRY_SECONDS = 2, MAX_RETRY_SECONDS = 30;

    const int DAMAGED_RETRIES = 2;

    /// <summary>Raised before a download is retried, with a message for the player.</summary>
    public static Signal<Caption> OnRetry { get; } = new();

    /// <summary>
    /// Downloads a bundle and loads it. Maps other than the current one are only cached on disk.
    /// </summary>
    /// <param name="updateProgress">Called each frame with a value from 0 to 1.</param>
    /// <param name="isNeeded">
    /// Whether to retry until the bundle is intact. Otherwise it counts as loaded without content after three damaged downloads.
    /// </param>
    public static IEnumerator<Wait> LoadAssetBundle(string bundleId, Action<float>? updateProgress = null, bool isNeeded = false)
    {
        if (AssetBundleManager.GetAssetBundleData(bundleId) is not { URL: not "" } record) yield break;
        // Frees the memory of the old copy first.
        AssetManager.UnloadAssetBundle(bundleId);
        var damaged = 0;
        while (true)
        {
            var download = BundleCache.Load(record.URL, bundleId, record.Hash);
            while (!download.IsDone)
            {
                updateProgress?.Invoke(download.Progress);
                yield return Wait.Frame;
            }
            if (download.Error is not null)
            {
                Log.Write($"Bundle {bundleId} cannot be downloaded yet: {download.Error}");
                OnRetry.Invoke(T("The download from {0} has failed. The game keeps trying.", HostOf(record)));
                yield return Wait.Seconds(RETRY_SECONDS);
            }
            else if (download.Bundle is null && (isNeeded || damaged < DAMAGED_RETRIES)) yield return DeleteDamaged(record, damaged++);
            else
            {
                if (StaysLoaded(bundleId)) AssetManager.AddAssetBundle(bundleId, download.Bundle);
                yield break;
            }
        }
    }

    /// <summary>
    /// Deletes a damaged bundle, and returns the delay before the caller downloads it again. The delay grows, because a server with a damaged
    /// file sends all of it every time.
    /// </summary>
    public static Wait DeleteDamaged(AssetBundleData record, int previousTimes)
    {
        AssetBundleManager.DeleteCachedBundle(record);
        OnRetry.Invoke(T("The files from {0} are damaged. The game keeps trying.", HostOf(record)));
        return Wait.Seconds(Math.Clamp(RETRY_SECONDS * previousTimes, RETRY_SECONDS, MAX_RETRY_SECONDS));
    }

    static string HostOf(AssetBundleData record) => Uri.TryCreate(record.URL, UriKind.Absolute, out var uri) ? uri.Authority : record.URL;

    static bool StaysLoaded(string bundleId) =>
        !AssetBundleID.IsMap(bundleId) || bundleId == AssetBundleID.CURRENT_WORLD || bundleId == AssetBundleID.CURRENT_CLASSIC_WORLD;
}
