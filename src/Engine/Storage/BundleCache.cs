using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Talveria.Engine;

/// <summary>Downloaded archives on disk, by name and version.</summary>
public static class BundleCache
{
    static BundleCache() => Game.OnRestart(static () => FindAtHand = null);

    /// <summary>Finds bundles that this process has open already, so that they are neither fetched nor kept. A restart of the game forgets it.</summary>
    public static Func<string, Bundle?>? FindAtHand { get; set; }

    /// <summary>Brings a bundle: the copy of this version if there is one, else the one at the address, which is then kept.</summary>
    public static BundleDownload Load(string url, string name, UInt128 version) => new(url, name, version);

    public static List<UInt128> Versions(string name)
    {
        var versions = new List<UInt128>();
        if (FolderOf(name) is not { } folder || !Directory.Exists(folder)) return versions;
        foreach (var file in Directory.EnumerateFiles(folder, "*.zip"))
            if (UInt128.TryParse(Path.GetFileNameWithoutExtension(file), NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var version))
                versions.Add(version);
        return versions;
    }

    /// <summary>Deletes every version of a bundle.</summary>
    public static void Delete(string name)
    {
        if (FolderOf(name) is not { } folder || !Directory.Exists(folder)) return;
        try { Directory.Delete(folder, recursive: true); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Write($"The old copies of bundle {name} stay: {e.Message}"); }
    }

    /// <summary>Opens the kept copy. One that is damaged is deleted, so that the next request fetches it again.</summary>
    internal static Bundle? Open(string name, UInt128 version)
    {
        if (FileOf(name, version) is not { } file || !File.Exists(file)) return null;
        try
        {
            return Bundle.Checked(name, File.ReadAllBytes(file));
        }
        catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            Log.Write($"The copy of bundle {name} is damaged: {e.Message}");
            Remove(file);
            return null;
        }
    }

    internal static void Keep(string name, UInt128 version, byte[] archive)
    {
        if (FileOf(name, version) is not { } file) return;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            DataFolder.WriteWhole(file, archive);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"Bundle {name} cannot be kept: {e.Message}");
        }
    }

    static void Remove(string file)
    {
        try { File.Delete(file); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Write(e.Message); }
    }

    static string? FileOf(string name, UInt128 version) =>
        FolderOf(name) is { } folder ? Path.Combine(folder, version.ToString("x32", CultureInfo.InvariantCulture) + ".zip") : null;

    // Names come from servers; only their digest ever becomes a path.
    static string? FolderOf(string name) => DataFolder.Path is null ? null
        : Path.Combine(DataFolder.Path, "bundles", Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(name)).AsSpan(0, 16)));
}

/// <summary>A bundle on its way from the disk or the network.</summary>
public sealed class BundleDownload
{
    readonly string _name;
    readonly UInt128 _version;
    readonly string? _folder = DataFolder.Path;
    readonly Task<Bundle?> _cached;
    Task<Bundle?>? _opening;
    HttpGet? _get;

    internal BundleDownload(string url, string name, UInt128 version)
    {
        Url = url;
        _name = name;
        _version = version;
        _cached = Background.Run(() => BundleCache.FindAtHand?.Invoke(name) ?? BundleCache.Open(name, version));
    }

    public string Url { get; }
    public float Progress => IsDone ? 1 : _get?.Progress ?? 0;

    /// <summary>Looks how far the download is; ask once a frame.</summary>
    public bool IsDone
    {
        get
        {
            if (!_cached.IsCompleted) return false;
            if (_cached.Result is not null) return true;
            _get ??= Http.Get(Url, mostBytes: Bundle.MostBytes);
            if (!_get.IsDone) return false;
            if (_get.Error is not null) return true;
            _opening ??= Background.Run(OpenAndKeep);
            return _opening.IsCompleted;
        }
    }

    /// <summary>Why the network gave nothing.</summary>
    public string? Error => _get?.Error;

    /// <summary>The bundle; null also when what arrived is no bundle.</summary>
    public Bundle? Bundle => !IsDone ? null : _cached.Result ?? _opening?.Result;

    public void Cancel() => _get?.Cancel();

    Bundle? OpenAndKeep()
    {
        var archive = _get!.Bytes;
        try
        {
            var bundle = Bundle.Checked(_name, archive);
            // The player's folder may be another one by now; then the bundle was fetched for a game that has ended.
            if (DataFolder.Path == _folder) BundleCache.Keep(_name, _version, archive);
            return bundle;
        }
        catch (InvalidDataException e)
        {
            Log.Write($"What arrived as bundle {_name} is damaged: {e.Message}");
            return null;
        }
    }
}
