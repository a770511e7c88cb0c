using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;

namespace Talveria.Client.Assets;

/// <summary>A bundle as announced by the connect server.</summary>
public readonly record struct BundleData(string Name, uint Size, string Hash);

/// <summary>The version and download address of a bundle.</summary>
public sealed class AssetBundleData(string name)
{
    public string Name { get; } = name;
    public UInt128 Hash { get; internal set; }
    public ulong Size { get; internal set; }
    public string URL { get; internal set; } = "";
}

/// <summary>All bundles that the connect server has announced.</summary>
public static class AssetBundleManager
{
    static readonly OrderedDictionary<string, AssetBundleData> s_currentBundles = [];

    static AssetBundleManager() => Game.OnRestart(s_currentBundles.Clear);

    public static bool IsData(string bundleId) => s_currentBundles.ContainsKey(bundleId);
    public static AssetBundleData? GetAssetBundleData(string bundle) => s_currentBundles.GetValueOrDefault(bundle);

    /// <summary>All records, in the order in which they were first announced.</summary>
    public static IReadOnlyList<KeyValuePair<string, AssetBundleData>> GetAssetBundleList() => s_currentBundles;

    /// <summary>Adds a bundle or updates its version. Cached and loaded copies of other versions are removed.</summary>
    public static void AddData(string url, BundleData data)
    {
        var hash = HashOf(data.Hash);
        var isNewVersion = !s_currentBundles.TryGetValue(data.Name, out var record) || record.Hash != hash;
        if (record is null) s_currentBundles[data.Name] = record = new(data.Name);
        record.URL = url + data.Name;
        record.Size = data.Size;
        record.Hash = hash;
        // An earlier run may have cached this version already.
        if (isNewVersion && !BundleCache.Versions(data.Name).Contains(hash))
        {
            BundleCache.Delete(data.Name);
            AssetManager.UnloadAssetBundle(data.Name);
        }
        LanguageManager.AddLanguageFromBundle(data.Name);
    }

    /// <summary>Removes a bundle and its cached copies, so that the next start downloads it again. It stays loaded until then.</summary>
    public static void RemoveAssetBundleData(string bundle)
    {
        s_currentBundles.Remove(bundle);
        BundleCache.Delete(bundle);
    }

    /// <summary>Deletes and unloads a bundle but keeps its record, so that it can be downloaded again.</summary>
    internal static void DeleteCachedBundle(AssetBundleData record)
    {
        // CorruptedFile may have removed the record.
        s_currentBundles.TryAdd(record.Name, record);
        BundleCache.Delete(record.Name);
        AssetManager.UnloadAssetBundle(record.Name);
    }

    /// <summary>Reports a damaged file, and removes its bundle.</summary>
    public static void CorruptedFile(Exception e, string file, string bundle)
    {
        Log.Write($"\"{file}\" of bundle {bundle} is damaged: {e.Message}");
        Logger.LogException(e, sendPacket: true, file);
        RemoveAssetBundleData(bundle);
    }

    static UInt128 HashOf(string version) => BinaryPrimitives.ReadUInt128BigEndian(MD5.HashData(Encoding.UTF8.GetBytes(version)));
}
