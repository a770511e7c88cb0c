using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;

namespace Talveria.Client.Assets;

/// <summary>A bundle as a server announces it.</summary>
public readonly record struct BundleData(string Name, uint Size, string Hash);

/// <summary>Where a bundle is to be had, and in which version.</summary>
public sealed class AssetBundleData(string name)
{
    public string Name { get; } = name;
    public UInt128 Hash { get; internal set; }
    public ulong Size { get; internal set; }
    public string URL { get; internal set; } = "";
}

/// <summary>All bundles that the servers have announced.</summary>
public static class AssetBundleManager
{
    static readonly OrderedDictionary<string, AssetBundleData> s_currentBundles = [];

    static AssetBundleManager() => Game.OnRestart(s_currentBundles.Clear);

    public static bool IsData(string bundleId) => s_currentBundles.ContainsKey(bundleId);
    public static AssetBundleData? GetAssetBundleData(string bundle) => s_currentBundles.GetValueOrDefault(bundle);

    /// <summary>All records, in the order in which they were first announced.</summary>
    public static IReadOnlyList<KeyValuePair<string, AssetBundleData>> GetAssetBundleList() => s_currentBundles;

    /// <summary>Enters a bundle or its new version. Copies of other versions go, and so does what is loaded of them.</summary>
    public static void AddData(string url, BundleData data)
    {
        var hash = HashOf(data.Hash);
        var isNews = !s_currentBundles.TryGetValue(data.Name, out var record) || record.Hash != hash;
        if (record is null) s_currentBundles[data.Name] = record = new(data.Name);
        record.URL = url + data.Name;
        record.Size = data.Size;
        record.Hash = hash;
        // The copy on disk may be of this version already, from an earlier run.
        if (isNews && !BundleCache.Versions(data.Name).Contains(hash))
        {
            BundleCache.Delete(data.Name);
            AssetManager.UnloadAssetBundle(data.Name);
        }
        LanguageManager.AddLanguageFromBundle(data.Name);
    }

    /// <summary>Forgets a bundle and its copies, so that the next start fetches it anew. Assets that are loaded already stay until then.</summary>
    public static void RemoveAssetBundleData(string bundle)
    {
        s_currentBundles.Remove(bundle);
        BundleCache.Delete(bundle);
    }

    /// <summary>Throws away a bundle, but not its record, so that it can be fetched anew.</summary>
    internal static void FetchAnew(AssetBundleData record)
    {
        // A damaged file may have removed the record.
        s_currentBundles.TryAdd(record.Name, record);
        BundleCache.Delete(record.Name);
        AssetManager.UnloadAssetBundle(record.Name);
    }

    /// <summary>Reports a damaged file, and forgets its bundle.</summary>
    public static void CorruptedFile(Exception e, string file, string bundle)
    {
        Log.Write($"\"{file}\" of bundle {bundle} is damaged: {e.Message}");
        Logger.LogException(e, sendPacket: true, file);
        RemoveAssetBundleData(bundle);
    }

    static UInt128 HashOf(string version) => BinaryPrimitives.ReadUInt128BigEndian(MD5.HashData(Encoding.UTF8.GetBytes(version)));
}
