using System.Collections.Concurrent;
using System.IO.Compression;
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

    public void Add(string file, SKBitmap picture)
    {
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        Add(file, png.ToArray());
    }

    internal IReadOnlyDictionary<string, byte[]> Files => _files;

    /// <summary>Takes over files that an earlier run has packed.</summary>
    internal void AddFrom(string path, IEnumerable<string> files)
    {
        using var zip = ZipFile.OpenRead(path);
        foreach (var file in files)
        {
            var entry = zip.GetEntry(file) ?? throw new InvalidDataException($"{file} has gone from the bundle {id}");
            var bytes = new byte[entry.Length];
            using var stream = entry.Open();
            stream.ReadExactly(bytes);
            Add(file, bytes);
        }
    }

    /// <summary>The bundle as a zip whose bytes depend on nothing but its files.</summary>
    internal byte[] Pack()
    {
        using var bytes = new MemoryStream();
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create, leaveOpen: true))
        {
            foreach (var (file, content) in _files.OrderBy(file => file.Key, StringComparer.Ordinal))
            {
                // Pictures and compressed sound don't shrink a second time.
                var packed = file.EndsWith(".png") || file.EndsWith(".ogg") || file.EndsWith(".webp");
                var entry = zip.CreateEntry(file, packed ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
                entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
                using var stream = entry.Open();
                stream.Write(content);
            }
        }
        return bytes.ToArray();
    }
}

/// <summary>Everything that can be generated. Generators run when the book is written or its sheets are drawn.</summary>
public sealed class ArtBook
{
    /// <summary>What one generator makes. Without a stamp it is made every time.</summary>
    sealed record Chapter(string Name, string Stamp, Action<ArtBook> Generator);

    /// <summary>A line of made.tsv: who made a file, and from which state of its source.</summary>
    sealed record Made(string Chapter, string Stamp, string Bundle, string File);

    readonly Ingredients? _ingredients = Ingredients.Find();
    readonly List<Chapter> _chapters = [];
    readonly List<(Chapter Chapter, string Bundle, Action<Bundle> Fill)> _pages = [];
    readonly List<(string Name, Func<SKBitmap> Draw)> _sheets = [];

    Chapter _open = null!;

    /// <summary>The generators that ran for the last <see cref="Write"/>.</summary>
    public IEnumerable<string> Fresh => _pages.Select(page => page.Chapter.Name).Distinct();

    /// <summary>Enters a generator, to run again only when its <see cref="Ingredients"/> have changed.</summary>
    /// <param name="further">Beginnings of the paths of other files that count.</param>
    public void Keep(Action<ArtBook> generator, params string[] further) =>
        Enter(generator, _ingredients?.Of(NameOf(generator)).Concat(_ingredients.In(further)));

    /// <summary>Enters a generator whose code names more than it depends on.</summary>
    /// <param name="sources">Beginnings of the paths of the only files that count.</param>
    public void KeepBy(Action<ArtBook> generator, params string[] sources) => Enter(generator, _ingredients?.In(sources));

    /// <summary>Enters files of a bundle. Pages run in parallel; several may fill the same bundle, with files of different names.</summary>
    public void Add(string bundle, Action<Bundle> fill) => _pages.Add((_open, bundle, fill));

    /// <summary>Enters a picture to look at; it belongs to no bundle.</summary>
    public void AddSheet(string name, Func<SKBitmap> draw) => _sheets.Add((name, draw));

    public (int Bundles, long Bytes, bool Failed) Write(string folder, string? only)
    {
        Directory.CreateDirectory(folder);
        var record = Path.Combine(folder, "made.tsv");
        var before = ReadRecord(record);
        var kept = new List<Made>();
        foreach (var chapter in _chapters)
        {
            var files = before.Where(made => made.Chapter == chapter.Name && made.Stamp == chapter.Stamp).ToList();
            if (files.All(made => made.Stamp != "" && File.Exists(Zip(made.Bundle)))) kept.AddRange(files);
        }
        // The bundles that "only" chooses are made anew as a whole, so every generator has to enter its part of them.
        Open(_chapters.Where(chapter => only is not null || !kept.Exists(made => made.Chapter == chapter.Name)));

        var pages = _pages.Where(page => only is null || page.Bundle.Contains(only)).ToList();
        var parts = pages.Select(page => (page.Chapter, page.Bundle)).Distinct().ToDictionary(part => part, part => new Bundle(part.Bundle));
        if (!InParallel(pages, page => page.Bundle, page => page.Fill(parts[(page.Chapter, page.Bundle)])))
            return (0, 0, true);

        // Several generators share a bundle: it is packed anew when one of them adds to it or has left it.
        var known = _pages.Select(page => page.Bundle).Concat(kept.Select(made => made.Bundle)).ToHashSet();
        var abandoned = only is null ? before.Except(kept).Select(made => made.Bundle).Where(known.Contains) : [];
        var changed = pages.Select(page => page.Bundle).Union(abandoned);

        // Whatever is cut short from here on is made again by the next run.
        File.Delete(record);
        if (!InParallel(changed.ToList(), id => id, id => Replace(Zip(id), Gather(id).Pack())))
            return (0, 0, true);

        foreach (var stale in Directory.GetFiles(folder, "*.zip").Where(file => !known.Contains(Path.GetFileNameWithoutExtension(file))))
            File.Delete(stale);

        // What was made with "only" is not recorded, or the next run would take its chapters for complete.
        var fresh =
            from part in parts
            from file in part.Value.Files.Keys
            select new Made(part.Key.Chapter.Name, part.Key.Chapter.Stamp, part.Key.Bundle, file);
        var lines = (only is null ? kept.Concat(fresh) : kept).Select(made => $"{made.Chapter}\t{made.Stamp}\t{made.Bundle}\t{made.File}\n");
        Replace(record, Encoding.UTF8.GetBytes(string.Concat(lines)));
        return WriteIndex(folder);

        string Zip(string bundle) => Path.Combine(folder, bundle + ".zip");

        Bundle Gather(string id)
        {
            var bundle = new Bundle(id);
            foreach (var (file, bytes) in parts.Values.Where(part => part.Id == id).SelectMany(part => part.Files))
                bundle.Add(file, bytes);
            if (only is null && kept.Where(made => made.Bundle == id).Select(made => made.File).ToList() is { Count: > 0 } files)
                bundle.AddFrom(Zip(id), files);
            return bundle;
        }
    }

    public bool Draw(string folder, string? only)
    {
        Directory.CreateDirectory(folder);
        Open(_chapters);
        return InParallel(_sheets.Where(sheet => only is null || sheet.Name.Contains(only)).ToList(), sheet => sheet.Name, sheet =>
        {
            using var picture = sheet.Draw();
            using var file = File.Create(Path.Combine(folder, sheet.Name + ".png"));
            picture.Encode(file, SKEncodedImageFormat.Png, 100);
        });
    }

    static string NameOf(Action<ArtBook> generator) => generator.Method.DeclaringType!.Name;

    void Enter(Action<ArtBook> generator, IEnumerable<string>? files) =>
        _chapters.Add(new(NameOf(generator), files is null ? "" : _ingredients!.Stamp(files), generator));

    void Open(IEnumerable<Chapter> chapters)
    {
        foreach (var chapter in chapters)
        {
            _open = chapter;
            chapter.Generator(this);
        }
    }

    static List<Made> ReadRecord(string path)
    {
        if (!File.Exists(path)) return [];
        var rows = File.ReadLines(path).Select(line => line.Split('\t')).Where(row => row.Length == 4);
        return [.. rows.Select(row => new Made(row[0], row[1], row[2], row[3]))];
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

    // Writes a file in one step, so that a reader never meets half of it.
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
