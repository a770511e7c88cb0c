using System.Collections.Concurrent;

namespace Talveria.Client.Assets;

/// <summary>The bundles that are loaded, and what ships with the program.</summary>
public static class AssetManager
{
    static readonly ConcurrentDictionary<string, Bundle?> s_assetBundles = [];

    static AssetManager()
    {
        SpriteAtlas.Register();
        Game.OnRestart(s_assetBundles.Clear);
    }

    /// <summary>Enters a loaded bundle; one without content counts as loaded, too.</summary>
    public static void AddAssetBundle(string bundleId, Bundle? bundle)
    {
        UnloadAssetBundle(bundleId);
        s_assetBundles[bundleId] = bundle;
    }

    public static Bundle? GetAssetBundle(string bundleId) =>
        bundleId == AssetBundleID.BUILT_IN ? Engine.Assets.BuiltIn : s_assetBundles.GetValueOrDefault(bundleId);

    public static bool HasAssetBundle(string bundleId) => s_assetBundles.ContainsKey(bundleId);

    /// <summary>Lets a bundle go. Assets that were made of it stay as long as somebody uses them.</summary>
    public static void UnloadAssetBundle(string bundleId)
    {
        s_assetBundles.TryRemove(bundleId, out _);
        AssetLoader.Forget(bundleId);
    }

    /// <summary>A whole table; nothing when the bundle or the table is missing.</summary>
    public static string? LoadText(string bundleId, string asset) => GetAssetBundle(bundleId)?.Find(asset, AssetKind.Table)?.ReadText();

    /// <summary>A new instance of a template that ships with the program, or none.</summary>
    public static Node? LoadTemplate(string name) => LoadBuiltIn<Func<Node>>(name)?.Invoke();

    /// <summary>An asset that ships with the program, or none; it never stops the game.</summary>
    public static T? LoadBuiltIn<T>(string name) where T : class
    {
        try
        {
            return Engine.Assets.BuiltIn is { } builtIn ? Engine.Assets.Get<T>(builtIn, name) : null;
        }
        catch (InvalidDataException e)
        {
            Log.Write($"The built-in \"{name}\" is damaged: {e.Message}");
            return null;
        }
    }
}
