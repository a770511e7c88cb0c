using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Talveria.Art;

/// <summary>Finds the source files that a generator depends on. It may find too many, which only costs time.</summary>
public sealed partial class Dependencies
{
    static readonly string[] s_always = ["ArtBook.cs", "Source.cs", "Talveria.Art.csproj", "../../Directory.Packages.props"];

    readonly string _folder;
    readonly string[] _data;
    readonly Dictionary<string, Code> _code;

    /// <summary>A code file.</summary>
    /// <param name="Types">The types that it declares.</param>
    /// <param name="Words">All words in it that may be names of types.</param>
    /// <param name="Folders">The folders below src/Art whose types it can use.</param>
    /// <param name="DataFiles">The data files that it names.</param>
    sealed record Code(HashSet<string> Types, HashSet<string> Words, HashSet<string> Folders, string[] DataFiles);

    public Dependencies(string folder)
    {
        _folder = folder;
        var folders = Directory.GetDirectories(folder).Where(inner => Path.GetFileName(inner) is not ("bin" or "obj"));
        var files = folders.SelectMany(inner => Directory.GetFiles(inner, "*", SearchOption.AllDirectories))
            .Select(file => Path.GetRelativePath(folder, file).Replace('\\', '/')).ToLookup(file => file.EndsWith(".cs"));
        _data = [.. files[false]];
        _code = files[true].ToDictionary(file => file, Read);
    }

    /// <summary>Reads the source of this program. Returns null if it isn't on this machine.</summary>
    public static Dependencies? Find() => Path.GetDirectoryName(ThisFile()) is { } folder && Directory.Exists(folder) ? new(folder) : null;

    /// <summary>
    /// The files that a type depends on: its code, the code of the types used there, and so on, and the data files that this code names.
    /// A data file that no code names counts if it is a recipe or in a folder of that code.
    /// </summary>
    public IEnumerable<string> Of(string type)
    {
        var reached = _code.Keys.Where(file => _code[file].Types.Contains(type)).ToList();
        for (var i = 0; i < reached.Count; i++)
        {
            var user = _code[reached[i]];
            reached.AddRange([.. _code.Keys.Except(reached).Where(file => Reaches(user, file))]);
        }
        var folders = reached.Select(FolderOf).Append("Recipes").ToHashSet();
        return reached.Concat(_data.Where(file => IsNamed(file, reached) || folders.Contains(FolderOf(file)) && !IsNamed(file, _code.Keys)));
    }

    bool Reaches(Code user, string file) => user.Folders.Contains(FolderOf(file)) && user.Words.Overlaps(_code[file].Types);

    /// <summary>The files whose paths begin with one of the starts. A start without a match is itself the path of a file outside src/Art.</summary>
    public IEnumerable<string> In(IEnumerable<string> starts) =>
        starts.SelectMany(start =>
            _data.Concat(_code.Keys).Where(file => Source.MainFileOf(file).StartsWith(start, StringComparison.Ordinal)).DefaultIfEmpty(start));

    /// <summary>A hash of the names and contents of the files.</summary>
    public string HashOf(IEnumerable<string> files)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var file in files.Union(s_always).Order(StringComparer.Ordinal))
        {
            hash.AppendData(Encoding.UTF8.GetBytes(file));
            hash.AppendData(SHA256.HashData(File.ReadAllBytes(Path.Combine(_folder, file))));
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset())[..32];
    }

    bool IsNamed(string file, IEnumerable<string> code)
    {
        var path = $"/{Source.MainFileOf(file)}";
        return code.SelectMany(user => _code[user].DataFiles).Any(name => path.EndsWith("/" + name, StringComparison.Ordinal));
    }

    Code Read(string file)
    {
        var text = Comment().Replace(File.ReadAllText(Path.Combine(_folder, file)), "");
        return new([.. All(Declaration())], [.. All(Word())], [FolderOf(file), .. All(FolderName())], [.. All(FileName())]);

        IEnumerable<string> All(Regex pattern) => pattern.Matches(text).Select(match => match.Groups[1].Value);
    }

    /// <summary>The folder of a file below src/Art, which is also the namespace of its code.</summary>
    static string FolderOf(string file) => file[..file.IndexOf('/')];

    static string ThisFile([CallerFilePath] string path = "") => path;

    [GeneratedRegex(@"^ *//.*", RegexOptions.Multiline)] private static partial Regex Comment();
    [GeneratedRegex(@"^(?:\w+ )*(?:class|struct|record|enum|interface) ([A-Z]\w*)", RegexOptions.Multiline)] private static partial Regex Declaration();
    [GeneratedRegex(@"\b([A-Z]\w*)")] private static partial Regex Word();

    // The folder in "using Talveria.Art.Icons", or in "Icons.Drawing".
    [GeneratedRegex(@"(?:Talveria\.Art\.|(?<![\w.])(?=\w+\.[A-Z]))(\w+)")] private static partial Regex FolderName();

    [GeneratedRegex(@"""([\w/.]+\.[a-z]+)""")] private static partial Regex FileName();
}
