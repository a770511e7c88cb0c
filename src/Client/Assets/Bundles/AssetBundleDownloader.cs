namespace Talveria.Client.Assets;

/// <summary>Downloads bundles one by one before a scene can go on, and does not give up.</summary>
public static class AssetBundleDownloader
{
    const double Pause = 2;
    const int DamagedRetries = 2;

    /// <summary>
    /// A routine that ends when the bundle is there. Network errors are tried again for ever, damaged downloads twice;
    /// after those the bundle counts as loaded without content. Maps that are not on show are only kept on disk.
    /// </summary>
    /// <param name="updateProgress">Called each frame with a value from 0 to 1.</param>
    public static IEnumerator<Wait> LoadAssetBundle(string bundleId, Action<float>? updateProgress = null)
    {
        if (AssetBundleManager.GetAssetBundleData(bundleId) is not { URL: not "" } record) yield break;
        AssetManager.UnloadAssetBundle(bundleId);
        for (var damaged = 0; ;)
        {
            var download = BundleCache.Load(record.URL, bundleId, record.Hash);
            while (!download.IsDone)
            {
                updateProgress?.Invoke(download.Progress);
                yield return Wait.Frame;
            }
            if (download.Error is null && (download.Bundle is not null || damaged++ == DamagedRetries))
            {
                if (IsKept(bundleId)) AssetManager.AddAssetBundle(bundleId, download.Bundle);
                yield break;
            }
            if (download.Error is not null) Log.Write($"Bundle {bundleId} cannot be downloaded yet: {download.Error}");
            yield return Wait.Seconds(Pause);
        }
    }

    static bool IsKept(string bundleId) =>
        !AssetBundleID.IsMap(bundleId) || bundleId == AssetBundleID.CURRENT_WORLD || bundleId == AssetBundleID.CURRENT_CLASSIC_WORLD;
}
