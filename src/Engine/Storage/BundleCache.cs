using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Talveria.Engine;

/// <summary>Downloaded archives on disk, by name and version.</summary>
public static class BundleCache
{
    static BundleCache() => Game.OnRestart(static () => FindOpenBundle = null);

    /// <summary>Finds bundles that are already open in this process, so that they are neither downloaded nor cached.</summary>
    public static Func<string, Bundle?>? FindOpenBundle { get; set; }

    /// <summary>Loads this version of a bundle from the cache, or else downloads and caches it.</summary>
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
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Write($"The old copies of bundle {name} cannot be deleted: {e.Message}"); }
    }

    /// <summary>Opens a cached bundle. A damaged one is deleted, so that it is downloaded again.</summary>
    internal static Bundle? Open(string name, UInt128 version)
    {
        if (FileOf(name, version) is not { } file || !File.Exists(file)) return null;
        try
        {
            return Bundle.OpenVerified(name, File.ReadAllBytes(file));
        }
        catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            Log.Write($"The cached bundle {name} cannot be read: {e.Message}");
            Remove(file);
            return null;
        }
    }

    internal static void Add(string name, UInt128 version, byte[] archive)
    {
        if (FileOf(name, version) is not { } file) return;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            DataFolder.WriteAtomically(file, archive);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"Bundle {name} cannot be cached: {e.Message}");
        }
    }

    static void Remove(string file)
    {
        try { File.Delete(file); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Log.Write(e.Message); }
    }

    static string? FileOf(string name, UInt128 version) =>
        FolderOf(name) is { } folder ? Path.Combine(folder, version.ToString("x32", CultureInfo.InvariantCulture) + ".zip") : null;

    // Names come from servers, so only their hash is used in a path.
    static string? FolderOf(string name) => DataFolder.Path is null ? null
        : Path.Combine(DataFolder.Path, "bundles", Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(name)).AsSpan(0, 16)));
}

/// <summary>A bundle that is being loaded from the disk or the network.</summary>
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
        _cached = Background.Run(() => BundleCache.FindOpenBundle?.Invoke(name) ?? BundleCache.Open(name, version));
    }

    public string Url { get; }
    public float Progress => IsDone ? 1 : _get?.Progress ?? 0;

    /// <summary>Whether the download is over. Reading this also starts its next step, so it must be polled every frame.</summary>
    public bool IsDone
    {
        get
        {
            if (!_cached.IsCompleted) return false;
            if (_cached.Result is not null) return true;
            _get ??= Http.Get(Url, maxBytes: Bundle.MaxBytes);
            if (!_get.IsDone) return false;
            if (_get.Error is not null) return true;
            _opening ??= Background.Run(OpenAndCache);
            return _opening.IsCompleted;
        }
    }

    /// <summary>Why the request failed, if it did.</summary>
    public string? Error => _get?.Error;

    /// <summary>The bundle, or null if the download failed or was damaged.</summary>
    public Bundle? Bundle => !IsDone ? null : _cached.Result ?? _opening?.Result;

    public void Cancel() => _get?.Cancel();

    Bundle? OpenAndCache()
    {
        var archive = _get!.Bytes;
        try
        {
            var bundle = Bundle.OpenVerified(_name, archive);
            // If another data folder is open by now, the game that requested the bundle has ended.
            if (DataFolder.Path == _folder) BundleCache.Add(_name, _version, archive);
            return bundle;
        }
        catch (InvalidDataException e)
        {
            Log.Write($"The downloaded bundle {_name} is damaged: {e.Message}");
            return null;
        }
    }
}
