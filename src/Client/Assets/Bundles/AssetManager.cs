using System.Collections.Concurrent;

namespace Talveria.Client.Assets;

/// <summary>The mouse cursors that ship with the program, by what a click does.</summary>
public enum CursorType : byte
{
    Idle, Press, Npc, Attack01, Attack02, Loot, Error, Repair, Disassemble, NoDisassemble, SitDown, LeanAgainst, AddIn, Pandora, Null,
}

/// <summary>The loaded bundles, and the assets that ship with the program.</summary>
public static class AssetManager
{
    static readonly ConcurrentDictionary<string, Bundle?> s_assetBundles = [];

    static AssetManager()
    {
        SpriteAtlas.Register();
        Game.OnRestart(s_assetBundles.Clear);
    }

    /// <summary>Adds a loaded bundle. Null marks a bundle without content as loaded.</summary>
    public static void AddAssetBundle(string bundleId, Bundle? bundle)
    {
        UnloadAssetBundle(bundleId);
        s_assetBundles[bundleId] = bundle;
    }

    public static Bundle? GetAssetBundle(string bundleId) =>
        bundleId == AssetBundleID.BUILT_IN ? Engine.Assets.BuiltIn : s_assetBundles.GetValueOrDefault(bundleId);

    public static bool HasAssetBundle(string bundleId) => s_assetBundles.ContainsKey(bundleId);

    /// <summary>Unloads a bundle. Its assets stay in memory while they are in use.</summary>
    public static void UnloadAssetBundle(string bundleId)
    {
        s_assetBundles.TryRemove(bundleId, out _);
        AssetLoader.Forget(bundleId);
    }

    /// <summary>The text of a table; null if the bundle or the table is missing.</summary>
    public static string? LoadText(string bundleId, string asset) => GetAssetBundle(bundleId)?.Find(asset, AssetKind.Table)?.ReadText();

    /// <summary>A new instance of a template that ships with the program, or null.</summary>
    public static Node? LoadTemplate(string name) => LoadBuiltIn<Func<Node>>(name)?.Invoke();

    /// <summary>The image of a mouse cursor, or the idle one if it is missing. The game itself uses the system's cursors.</summary>
    public static Texture? GetCursor(CursorType type) => LoadBuiltIn<Texture>($"{type}") ?? LoadBuiltIn<Texture>(nameof(CursorType.Idle));

    /// <summary>An asset that ships with the program; null if it is missing or damaged.</summary>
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
