using System.Collections.Concurrent;
using System.IO.Compression;
using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;
using SkiaSharp;

namespace Talveria.Art;

/// <summary>What a generator fills: the files of one bundle.</summary>
public sealed class Bundle(string id)
{
    readonly ConcurrentDictionary<string, byte[]> _files = new(StringComparer.Ordinal);

    public string Id => id;

    public void Add(string file, byte[] bytes)
    {
        if (!_files.TryAdd(file, bytes))
            throw new InvalidOperationException($"{file} stands twice in the bundle {id}");
    }

    public void Add(string file, string text) => Add(file, Encoding.UTF8.GetBytes(text.ReplaceLineEndings("\n")));

    /// <summary>The bundle as a zip whose bytes depend on nothing but its files.</summary>
    internal byte[] Pack()
    {
        using var bytes = new MemoryStream();
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create, leaveOpen: true))
        {
            foreach (var (file, content) in _files.OrderBy(file => file.Key, StringComparer.Ordinal))
            {
                // Pictures and compressed sound don't shrink a second time.
                var packed = file.EndsWith(".png") || file.EndsWith(".ogg");
                var entry = zip.CreateEntry(file, packed ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
                entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
                using var stream = entry.Open();
                stream.Write(content);
            }
        }
        return bytes.ToArray();
    }
}

/// <summary>Remembers from which state of their source bundles were made.</summary>
sealed class Stamps(string path)
{
    readonly HashSet<string> _lines = File.Exists(path) ? [.. File.ReadAllLines(path)] : [];

    public bool Holds(string bundle, string stamp) =>
        stamp != "" && _lines.Contains($"{bundle}\t{stamp}") && File.Exists(Path.Combine(Path.GetDirectoryName(path)!, bundle + ".zip"));

    public void Write(IEnumerable<KeyValuePair<string, string>> stamps) =>
        File.WriteAllLines(path, stamps.Select(stamp => $"{stamp.Key}\t{stamp.Value}"));
}

/// <summary>Everything that can be generated. Generators enter what they make; nothing runs before the book is written.</summary>
public sealed class ArtBook
{
    readonly List<(string Bundle, string Stamp, Action<Bundle> Fill)> _pages = [];
    readonly List<(string Name, Func<SKBitmap> Draw)> _sheets = [];

    string _stamp = "";

    /// <summary>Enters what a generator makes, to be made again only when one of these files or folders of the source has changed.</summary>
    public void Keep(Action<ArtBook> generator, params string[] sources)
    {
        // Where the source is not at hand, everything is made.
        if (File.Exists(Path.Combine(SourceFolder(), "ArtBook.cs")))
        {
            var files = sources.Append("ArtBook.cs").Select(source => Path.Combine(SourceFolder(), source))
                .SelectMany(path => File.Exists(path) ? [path] : Directory.GetFiles(path, "*", SearchOption.AllDirectories)).Order(StringComparer.Ordinal);
            _stamp = Convert.ToHexStringLower(SHA256.HashData([.. files.SelectMany(file => SHA256.HashData(File.ReadAllBytes(file)))]))[..32];
        }
        generator(this);
        _stamp = "";
    }

    static string SourceFolder([CallerFilePath] string path = "") => Path.GetDirectoryName(path)!;

    /// <summary>Enters files of a bundle. Pages run in parallel; several may fill the same bundle, with files of different names.</summary>
    public void Add(string bundle, Action<Bundle> fill) => _pages.Add((bundle, _stamp, fill));

    /// <summary>Enters a picture to look at; it belongs to no bundle.</summary>
    public void AddSheet(string name, Func<SKBitmap> draw) => _sheets.Add((name, draw));

    public (int Bundles, long Bytes, bool Failed) Write(string folder, string? only)
    {
        Directory.CreateDirectory(folder);
        var kept = new Stamps(Path.Combine(folder, "made.tsv"));
        var stamps = _pages.GroupBy(page => page.Bundle).ToDictionary(pages => pages.Key, pages => pages.Any(page => page.Stamp == "") ? "" : string.Concat(pages.Select(page => page.Stamp).Distinct()));
        var pages = _pages.Where(page => only is null ? !kept.Holds(page.Bundle, stamps[page.Bundle]) : page.Bundle.Contains(only)).ToList();
        var bundles = pages.Select(page => page.Bundle).Distinct().ToDictionary(id => id, id => new Bundle(id));

        var complete = InParallel(pages, page => page.Bundle, page => page.Fill(bundles[page.Bundle]));
        if (!complete)
            return (0, 0, true);

        if (!InParallel(bundles.Values, bundle => bundle.Id, bundle => Replace(Path.Combine(folder, bundle.Id + ".zip"), bundle.Pack())))
            return (0, 0, true);

        var known = _pages.Select(page => page.Bundle + ".zip").ToHashSet();
        foreach (var stale in Directory.GetFiles(folder, "*.zip").Where(file => !known.Contains(Path.GetFileName(file))))
            File.Delete(stale);

        kept.Write(stamps.Where(stamp => stamp.Value != "" && (bundles.ContainsKey(stamp.Key) || kept.Holds(stamp.Key, stamp.Value))).ToList());
        return WriteIndex(folder);
    }

    public bool Draw(string folder, string? only)
    {
        Directory.CreateDirectory(folder);
        return InParallel(_sheets.Where(sheet => only is null || sheet.Name.Contains(only)).ToList(), sheet => sheet.Name, sheet =>
        {
            using var picture = sheet.Draw();
            using var file = File.Create(Path.Combine(folder, sheet.Name + ".png"));
            picture.Encode(file, SKEncodedImageFormat.Png, 100);
        });
    }

    static (int, long, bool) WriteIndex(string folder)
    {
        var files = Directory.GetFiles(folder, "*.zip").Order(StringComparer.Ordinal).ToArray();
        var lines = new string[files.Length];
        var total = 0L;
        Parallel.For(0, files.Length, i =>
        {
            var bytes = File.ReadAllBytes(files[i]);
            Interlocked.Add(ref total, bytes.Length);
            lines[i] = $"{Path.GetFileNameWithoutExtension(files[i])}\t{bytes.Length}\t{Convert.ToHexStringLower(SHA256.HashData(bytes))[..32]}\n";
        });
        Replace(Path.Combine(folder, "index.tsv"), Encoding.UTF8.GetBytes(string.Concat(lines)));
        return (files.Length, total, false);
    }

    // A reader never meets half a file.
    static void Replace(string path, byte[] bytes)
    {
        File.WriteAllBytes(path + ".new", bytes);
        File.Move(path + ".new", path, overwrite: true);
    }

    static bool InParallel<T>(IEnumerable<T> items, Func<T, string> name, Action<T> work)
    {
        var complete = true;
        Parallel.ForEach(Partitioner.Create(items, EnumerablePartitionerOptions.NoBuffering), item =>
        {
            try
            {
                work(item);
            }
            catch (Exception e)
            {
                complete = false;
                Console.Error.WriteLine($"art: error in {name(item)}: {e}");
            }
        });
        return complete;
    }
}
