using System.Runtime.CompilerServices;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Talveria.Art;

/// <summary>Tells from the source what a generator depends on. In doubt a file counts: too much only costs time.</summary>
public sealed partial class Ingredients
{
    static readonly string[] s_always = ["ArtBook.cs", "Source.cs", "Talveria.Art.csproj", "../../Directory.Packages.props"];

    readonly string _folder;
    readonly string[] _data;
    readonly Dictionary<string, Code> _code;

    /// <summary>What a file of code says.</summary>
    /// <param name="Declares">Its types.</param>
    /// <param name="Words">Everything in it that may name a type.</param>
    /// <param name="Sees">The folders below src/Art whose types it can name.</param>
    /// <param name="Names">The data files that it names.</param>
    sealed record Code(HashSet<string> Declares, HashSet<string> Words, HashSet<string> Sees, string[] Names);

    public Ingredients(string folder)
    {
        _folder = folder;
        var rooms = Directory.GetDirectories(folder).Where(inner => Path.GetFileName(inner) is not ("bin" or "obj"));
        var files = rooms.SelectMany(room => Directory.GetFiles(room, "*", SearchOption.AllDirectories))
            .Select(file => Path.GetRelativePath(folder, file).Replace('\\', '/')).ToLookup(file => file.EndsWith(".cs"));
        _data = [.. files[false]];
        _code = files[true].ToDictionary(file => file, Read);
    }

    /// <summary>The ingredients of this program; null where its source is not at hand.</summary>
    public static Ingredients? Find() => Path.GetDirectoryName(ThisFile()) is { } folder && Directory.Exists(folder) ? new(folder) : null;

    /// <summary>
    /// The files that a type depends on: the code that it reaches by the names of other types, and the data files that this code names.
    /// A data file that no code names counts if it is a recipe or lies in a folder of that code.
    /// </summary>
    public IEnumerable<string> Of(string type)
    {
        var reached = _code.Keys.Where(file => _code[file].Declares.Contains(type)).ToList();
        for (var i = 0; i < reached.Count; i++)
        {
            var user = _code[reached[i]];
            reached.AddRange([.. _code.Keys.Except(reached).Where(file => Reaches(user, file))]);
        }
        var rooms = reached.Select(Room).Append("Recipes").ToHashSet();
        return reached.Concat(_data.Where(file => IsNamed(file, reached) || rooms.Contains(Room(file)) && !IsNamed(file, _code.Keys)));
    }

    bool Reaches(Code user, string file) => user.Sees.Contains(Room(file)) && user.Words.Overlaps(_code[file].Declares);

    /// <summary>The files whose paths begin with one of the starts. A start that fits none is itself the path of a file outside src/Art.</summary>
    public IEnumerable<string> In(IEnumerable<string> starts) =>
        starts.SelectMany(start =>
            _data.Concat(_code.Keys).Where(file => Source.Whole(file).StartsWith(start, StringComparison.Ordinal)).DefaultIfEmpty(start));

    /// <summary>Changes with the name or the content of any of the files.</summary>
    public string Stamp(IEnumerable<string> files)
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
        var path = $"/{Source.Whole(file)}";
        return code.SelectMany(user => _code[user].Names).Any(name => path.EndsWith("/" + name, StringComparison.Ordinal));
    }

    Code Read(string file)
    {
        var text = Remark().Replace(File.ReadAllText(Path.Combine(_folder, file)), "");
        return new([.. All(Declaration())], [.. All(Word())], [Room(file), .. All(OtherRoom())], [.. All(FileName())]);

        IEnumerable<string> All(Regex pattern) => pattern.Matches(text).Select(match => match.Groups[1].Value);
    }

    /// <summary>The folder below src/Art in which a file lies; its code has a namespace of the same name.</summary>
    static string Room(string file) => file[..file.IndexOf('/')];

    static string ThisFile([CallerFilePath] string path = "") => path;

    [GeneratedRegex(@"^ *//.*", RegexOptions.Multiline)] private static partial Regex Remark();
    [GeneratedRegex(@"^(?:\w+ )*(?:class|struct|record|enum|interface) ([A-Z]\w*)", RegexOptions.Multiline)] private static partial Regex Declaration();
    [GeneratedRegex(@"\b([A-Z]\w*)")] private static partial Regex Word();

    // The folder in "using Talveria.Art.Icons", or in "Icons.Drawing".
    [GeneratedRegex(@"(?:Talveria\.Art\.|(?<![\w.])(?=\w+\.[A-Z]))(\w+)")] private static partial Regex OtherRoom();

    [GeneratedRegex(@"""([\w/.]+\.[a-z]+)""")] private static partial Regex FileName();
}
