using System.Globalization;
using System.Security.Cryptography;

namespace Talveria.Realm;

/// <summary>The description of a bundle that clients receive.</summary>
public sealed record BundleInfo(string Id, uint Size, string Version);

/// <summary>The bundles that the realm serves: the archives of a folder, and those added with <see cref="Put"/>.</summary>
public sealed class Bundles(string? folder)
{
    readonly Dictionary<string, byte[]> _added = [];
    Dictionary<string, BundleInfo>? _infos;

    public IReadOnlyCollection<BundleInfo> All => Infos.Values;

    Dictionary<string, BundleInfo> Infos => _infos ??= ReadFolder();

    public BundleInfo? Find(string id) => Infos.GetValueOrDefault(id);

    /// <summary>Adds or replaces a bundle.</summary>
    public void Put(string id, byte[] archive)
    {
        _added[id] = archive;
        // Half of the hash is enough to distinguish versions.
        Infos[id] = new(id, (uint)archive.Length, Convert.ToHexStringLower(SHA256.HashData(archive))[..32]);
    }

    /// <summary>The archive; null if there is none. Only ids from the index are used in a path, so a request cannot reach other files.</summary>
    public byte[]? Read(string id)
    {
        if (_added.TryGetValue(id, out var archive)) return archive;
        if (folder is null || !Infos.ContainsKey(id)) return null;
        return File.ReadAllBytes(Path.Combine(folder, id + ".zip"));
    }

    Dictionary<string, BundleInfo> ReadFolder()
    {
        var infos = new Dictionary<string, BundleInfo>();
        if (folder is null) return infos;
        var index = Path.Combine(folder, "index.tsv");
        if (!File.Exists(index)) return infos;
        foreach (var line in File.ReadLines(index))
            if (line.Split('\t') is [var id, var size, var version])
                infos[id] = new(id, uint.Parse(size, CultureInfo.InvariantCulture), version);
        return infos;
    }
}
