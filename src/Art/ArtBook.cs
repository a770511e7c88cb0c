using System.Collections.Concurrent;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using SkiaSharp;

namespace Talveria.Art;

/// <summary>The files of one bundle. Several generators can add to it.</summary>
public sealed class Bundle(string id)
{
    readonly ConcurrentDictionary<string, byte[]> _files = new(StringComparer.Ordinal);

    public string Id => id;

    public void Add(string file, byte[] bytes)
    {
        if (!_files.TryAdd(file, bytes))
            throw new InvalidOperationException($"the bundle {id} already contains {file}");
    }

    public void Add(string file, string text) => Add(file, Encoding.UTF8.GetBytes(text.ReplaceLineEndings("\n")));

    public void Add(string file, SKBitmap picture)
    {
        using var png = picture.Encode(SKEncodedImageFormat.Png, 100);
        Add(file, png.ToArray());
    }

    internal IReadOnlyDictionary<string, byte[]> Files => _files;

    /// <summary>Copies files from the zip of an earlier run.</summary>
    internal void AddFrom(string path, IEnumerable<string> files)
    {
        using var zip = ZipFile.OpenRead(path);
        foreach (var file in files)
        {
            var entry = zip.GetEntry(file) ?? throw new InvalidDataException($"{file} is missing from the bundle {id}");
            var bytes = new byte[entry.Length];
            using var stream = entry.Open();
            stream.ReadExactly(bytes);
            Add(file, bytes);
        }
    }

    /// <summary>Packs the bundle into a zip. The same files always give the same bytes.</summary>
    internal byte[] Pack()
    {
        using var bytes = new MemoryStream();
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create, leaveOpen: true))
        {
            foreach (var (file, content) in _files.OrderBy(file => file.Key, StringComparer.Ordinal))
            {
                // These formats are compressed already.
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

/// <summary>Runs the generators of all art, to write bundles or to draw contact sheets.</summary>
public sealed class ArtBook
{
    /// <param name="SourceHash">A hash of the generator's source files. Without them it is empty, and the generator always runs.</param>
    sealed record Generator(string Name, string SourceHash, Action<ArtBook> Run);

    /// <summary>A line of made.tsv: a file, and the generator and source hash with which it was made.</summary>
    sealed record MadeFile(string Generator, string SourceHash, string Bundle, string File);

    readonly Dependencies? _dependencies = Dependencies.Find();
    readonly List<Generator> _generators = [];
    readonly List<(Generator Generator, string Bundle, Action<Bundle> Fill)> _jobs = [];
    readonly List<(string Name, Func<SKBitmap> Draw)> _sheets = [];

    Generator _running = null!;

    /// <summary>The generators that ran for the last <see cref="Write"/>.</summary>
    public IEnumerable<string> GeneratorsRun => _jobs.Select(job => job.Generator.Name).Distinct();

    /// <summary>Registers a generator that runs only if its <see cref="Dependencies"/> have changed.</summary>
    /// <param name="further">Path prefixes of more files on which the generator depends.</param>
    public void AddGenerator(Action<ArtBook> generator, params string[] further) =>
        Register(generator, _dependencies?.Of(NameOf(generator)).Concat(_dependencies.In(further)));

    /// <param name="sources">Path prefixes of the generator's source files.</param>
    public void AddGeneratorWithSources(Action<ArtBook> generator, params string[] sources) => Register(generator, _dependencies?.In(sources));

    /// <summary>Adds files to a bundle. All "fill" actions run in parallel.</summary>
    public void Add(string bundle, Action<Bundle> fill) => _jobs.Add((_running, bundle, fill));

    /// <summary>Adds a contact sheet, which is not part of any bundle.</summary>
    public void AddSheet(string name, Func<SKBitmap> draw) => _sheets.Add((name, draw));

    public (int Bundles, long Bytes, bool Failed) Write(string folder, string? only)
    {
        Directory.CreateDirectory(folder);
        var record = Path.Combine(folder, "made.tsv");
        var before = ReadRecord(record);
        var kept = new List<MadeFile>();
        foreach (var generator in _generators)
        {
            var files = before.Where(made => made.Generator == generator.Name && made.SourceHash == generator.SourceHash).ToList();
            if (files.All(made => made.SourceHash != "" && File.Exists(Zip(made.Bundle)))) kept.AddRange(files);
        }
        // "only" rebuilds the chosen bundles completely, so every generator has to run.
        Run(_generators.Where(generator => only is not null || !kept.Exists(made => made.Generator == generator.Name)));

        var jobs = _jobs.Where(job => only is null || job.Bundle.Contains(only)).ToList();
        var parts = jobs.Select(job => (job.Generator, job.Bundle)).Distinct().ToDictionary(part => part, part => new Bundle(part.Bundle));
        if (!InParallel(jobs, job => job.Bundle, job => job.Fill(parts[(job.Generator, job.Bundle)])))
            return (0, 0, true);

        // A shared bundle is also repacked if a generator no longer adds files to it.
        var known = _jobs.Select(job => job.Bundle).Concat(kept.Select(made => made.Bundle)).ToHashSet();
        var abandoned = only is null ? before.Except(kept).Select(made => made.Bundle).Where(known.Contains) : [];
        var changed = jobs.Select(job => job.Bundle).Union(abandoned);

        // If this run is interrupted from here on, the next one rebuilds everything.
        File.Delete(record);
        if (!InParallel(changed.ToList(), id => id, id => Replace(Zip(id), Gather(id).Pack())))
            return (0, 0, true);

        foreach (var stale in Directory.GetFiles(folder, "*.zip").Where(file => !known.Contains(Path.GetFileNameWithoutExtension(file))))
            File.Delete(stale);

        // After a run with "only", changed generators are still outdated. Their old files are recorded without a hash,
        // so that the next full run removes them from shared bundles.
        var fresh =
            from part in parts
            from file in part.Value.Files.Keys
            select new MadeFile(part.Key.Generator.Name, part.Key.Generator.SourceHash, part.Key.Bundle, file);
        var outdated = before.Except(kept).Select(made => made with { SourceHash = "" });
        var lines = kept.Concat(only is null ? fresh : outdated).Select(made => $"{made.Generator}\t{made.SourceHash}\t{made.Bundle}\t{made.File}\n");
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
        Run(_generators);
        return InParallel(_sheets.Where(sheet => only is null || sheet.Name.Contains(only)).ToList(), sheet => sheet.Name, sheet =>
        {
            using var picture = sheet.Draw();
            using var file = File.Create(Path.Combine(folder, sheet.Name + ".png"));
            picture.Encode(file, SKEncodedImageFormat.Png, 100);
        });
    }

    static string NameOf(Action<ArtBook> generator) => generator.Method.DeclaringType!.Name;

    void Register(Action<ArtBook> generator, IEnumerable<string>? files) =>
        _generators.Add(new(NameOf(generator), files is null ? "" : _dependencies!.HashOf(files), generator));

    void Run(IEnumerable<Generator> generators)
    {
        foreach (var generator in generators)
        {
            _running = generator;
            generator.Run(this);
        }
    }

    static List<MadeFile> ReadRecord(string path)
    {
        if (!File.Exists(path)) return [];
        var rows = File.ReadLines(path).Select(line => line.Split('\t')).Where(row => row.Length == 4);
        return [.. rows.Select(row => new MadeFile(row[0], row[1], row[2], row[3]))];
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

    // Replaces a file in one step, so that it can never be read half-written.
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
