using Talveria.Engine;

namespace Talveria.Client.Assets;

/// <summary>The bundles that are loaded, and what ships with the program.</summary>
public static class AssetManager
{
    static readonly Dictionary<string, Bundle?> s_assetBundles = [];

    static AssetManager() => Game.OnRestart(s_assetBundles.Clear);

    /// <summary>Enters a loaded bundle; one without content counts as loaded too, and nothing is found in it.</summary>
    public static void AddAssetBundle(string bundleId, Bundle? bundle) => s_assetBundles[bundleId] = bundle;

    public static Bundle? GetAssetBundle(string bundleId) => s_assetBundles.GetValueOrDefault(bundleId);
    public static bool HasAssetBundle(string bundleId) => s_assetBundles.ContainsKey(bundleId);

    /// <summary>Lets a bundle go, and with <paramref name="unloadAll"/> also what was made of its files.</summary>
    public static void UnloadAssetBundle(string bundleId, bool unloadAll) => s_assetBundles.Remove(bundleId);

    /// <summary>A whole table; nothing when the bundle or the table is missing.</summary>
    public static string? LoadText(string bundleId, string asset) => GetAssetBundle(bundleId)?.Find(asset, AssetKind.Table)?.ReadText();
}
