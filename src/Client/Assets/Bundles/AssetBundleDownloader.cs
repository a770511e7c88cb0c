namespace Talveria.Client.Assets;

/// <summary>Downloads bundles one by one before a scene can go on, and does not give up.</summary>
public static class AssetBundleDownloader
{
    // Seconds before a download is tried again
    const double PAUSE = 2, LONGEST_PAUSE = 30;

    const int DAMAGED_RETRIES = 2;

    /// <summary>A download is being tried again; the text tells the player why.</summary>
    public static Signal<Caption> OnTrouble { get; } = new();

    /// <summary>
    /// A routine that ends when the bundle is there, however often the network fails. A map that is not on show is only kept on disk, and not
    /// loaded.
    /// </summary>
    /// <param name="updateProgress">Called each frame with a value from 0 to 1.</param>
    /// <param name="isNeeded">
    /// A damaged bundle is downloaded until it is whole. One that is not needed counts as loaded without content when its third download is
    /// damaged, too.
    /// </param>
    public static IEnumerator<Wait> LoadAssetBundle(string bundleId, Action<float>? updateProgress = null, bool isNeeded = false)
    {
        if (AssetBundleManager.GetAssetBundleData(bundleId) is not { URL: not "" } record) yield break;
        // What is loaded of the bundle makes room for the new copy.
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
                OnTrouble.Invoke(T("The download from {0} has failed. The game keeps trying.", HostOf(record)));
                yield return Wait.Seconds(PAUSE);
            }
            else if (download.Bundle is null && (isNeeded || damaged < DAMAGED_RETRIES)) yield return AfterDamage(record, damaged++);
            else
            {
                if (IsKept(bundleId)) AssetManager.AddAssetBundle(bundleId, download.Bundle);
                yield break;
            }
        }
    }

    /// <summary>
    /// Throws away a damaged bundle, and returns the pause after which the caller fetches it anew. The pauses grow, because a server that
    /// holds a damaged file sends all of it every time.
    /// </summary>
    public static Wait AfterDamage(AssetBundleData record, int timesBefore)
    {
        AssetBundleManager.FetchAnew(record);
        OnTrouble.Invoke(T("The files from {0} are damaged. The game keeps trying.", HostOf(record)));
        return Wait.Seconds(Math.Clamp(PAUSE * timesBefore, PAUSE, LONGEST_PAUSE));
    }

    static string HostOf(AssetBundleData record) => Uri.TryCreate(record.URL, UriKind.Absolute, out var address) ? address.Authority : record.URL;

    static bool IsKept(string bundleId) =>
        !AssetBundleID.IsMap(bundleId) || bundleId == AssetBundleID.CURRENT_WORLD || bundleId == AssetBundleID.CURRENT_CLASSIC_WORLD;
}
