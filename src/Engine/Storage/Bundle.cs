using System.IO.Compression;
using System.IO.Hashing;
using System.Text;

namespace Talveria.Engine;

/// <summary>The type of a file in a bundle, derived from its extension.</summary>
public enum AssetKind : byte { Model, States, Template, Ground, Atlas, Picture, Sound, Table, Texts, Data, Film }

/// <summary>One file of a bundle.</summary>
public sealed class BundleFile
{
    readonly ZipArchiveEntry _entry;

    internal BundleFile(ZipArchiveEntry entry, string name, AssetKind kind) => (_entry, Name, Kind) = (entry, name, kind);

    public string Name { get; }
    public AssetKind Kind { get; }

    /// <summary>Unpacks the content. Thread-safe. A damaged file throws <see cref="InvalidDataException"/>.</summary>
    public byte[] Read()
    {
        lock (_entry.Archive)
        {
            try
            {
                var content = new byte[_entry.Length];
                using var stream = _entry.Open();
                stream.ReadExactly(content);
                return content;
            }
            catch (EndOfStreamException e)
            {
                throw new InvalidDataException($"\"{_entry.Name}\" is cut short.", e);
            }
        }
    }

    /// <summary>Whether the content matches its checksum. Not thread-safe, so it is only for a bundle that is being opened.</summary>
    internal bool IsIntact(byte[] buffer)
    {
        var sum = new Crc32();
        var length = 0L;
        using var stream = _entry.Open();
        while (length <= _entry.Length && stream.Read(buffer) is > 0 and var count)
        {
            sum.Append(buffer.AsSpan(0, count));
            length += count;
        }
        return length == _entry.Length && sum.GetCurrentHashAsUInt32() == _entry.Crc32;
    }

    public string ReadText()
    {
        var content = Read();
        return Encoding.UTF8.GetString(content.AsSpan(content.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? 3 : 0));
    }
}

/// <summary>A zip archive of assets, kept compressed in memory. Files are found by name and kind, in whatever folder they are.</summary>
public sealed class Bundle : IDisposable
{
    /// <summary>Bytes of a compressed archive.</summary>
    public const int MaxBytes = 256 << 20;

    /// <summary>Bytes of one unpacked file.</summary>
    public const int MaxFileBytes = 96 << 20;

    /// <summary>Bytes of all unpacked files together.</summary>
    public const int MaxContentBytes = 1 << 30;

    /// <summary>Bytes of all unpacked texts together. A parsed text takes up to seventy times its size in memory.</summary>
    public const int MaxTextBytes = 16 << 20;

    static readonly (string Ending, AssetKind Kind)[] s_endings =
    [
        (".states.tsv", AssetKind.States), (".atlas.tsv", AssetKind.Atlas), (".glb", AssetKind.Model), (".json", AssetKind.Template),
        (".ground", AssetKind.Ground), (".png", AssetKind.Picture), (".wav", AssetKind.Sound), (".ogg", AssetKind.Sound),
        (".txt", AssetKind.Table), (".xml", AssetKind.Texts), (".bytes", AssetKind.Data), (".webp", AssetKind.Film),
    ];

    readonly ZipArchive _archive;
    readonly Dictionary<(string, AssetKind), BundleFile> _files = [];

    /// <summary>Opens an archive. One that is damaged or unpacks to too much throws <see cref="InvalidDataException"/>.</summary>
    public Bundle(string name, byte[] archive)
    {
        Name = name;
        _archive = new ZipArchive(new MemoryStream(archive, writable: false));
        if (_archive.Entries.Any(static entry => entry.Length is < 0 or > MaxFileBytes)
            || _archive.Entries.Sum(static entry => entry.Length) > MaxContentBytes)
            throw new InvalidDataException("It unpacks to more than a bundle may hold.");
        var textBytes = 0L;
        foreach (var entry in _archive.Entries)
            foreach (var (ending, kind) in s_endings)
            {
                if (!entry.Name.EndsWith(ending, StringComparison.OrdinalIgnoreCase)) continue;
                if (IsText(kind)) textBytes += entry.Length;
                if (textBytes > MaxTextBytes) throw new InvalidDataException("Its texts are too long.");
                var asset = entry.Name[..^ending.Length];
                _files.TryAdd((asset, kind), new BundleFile(entry, asset, kind));
                break;
            }
    }

    static bool IsText(AssetKind kind) => kind is AssetKind.States or AssetKind.Template or AssetKind.Atlas or AssetKind.Table or AssetKind.Texts;

    /// <summary>Opens an archive from the network or the disk, and checks the checksum of every file.</summary>
    public static Bundle OpenVerified(string name, byte[] archive)
    {
        try
        {
            var bundle = new Bundle(name, archive);
            var buffer = new byte[1 << 16];
            var damaged = bundle.Files.FirstOrDefault(file => !file.IsIntact(buffer));
            if (damaged is not null) throw new InvalidDataException($"\"{damaged.Name}\" has a wrong checksum.");
            return bundle;
        }
        catch (Exception e) when (e is IOException or ArgumentException or NotSupportedException)
        {
            throw new InvalidDataException(e.Message, e);
        }
    }

    public string Name { get; }
    public IEnumerable<BundleFile> Files => _files.Values;

    public BundleFile? Find(string asset, AssetKind kind) => _files.GetValueOrDefault((asset, kind));

    public void Dispose() => _archive.Dispose();
}
