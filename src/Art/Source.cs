using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Talveria.Art;

/// <summary>The data files below src/Art that are built into the program.</summary>
public static class Source
{
    static readonly Assembly Program = Assembly.GetExecutingAssembly();

    static readonly ILookup<string, string> Pieces = Program.GetManifestResourceNames().ToLookup(name => Whole(Path(name)));

    /// <summary>The paths of all files below a folder, in order.</summary>
    public static IEnumerable<string> In(string folder) =>
        Pieces.Select(file => file.Key).Where(path => path.StartsWith(folder + "/")).Order(StringComparer.Ordinal);

    /// <summary>The file that a piece belongs to: features add "ItemName.Wings.xml" to "ItemName.xml".</summary>
    public static string Whole(string piece) => Regex.Replace(piece, @"\.[^./]+(?=\.\w+$)", "");

    /// <summary>A file, followed by its pieces.</summary>
    public static string Read(string path)
    {
        var pieces = Pieces[path].OrderBy(name => Path(name) != path).ThenBy(Path, StringComparer.Ordinal).Select(ReadPiece).ToList();
        return pieces.Count switch
        {
            0 => throw new FileNotFoundException($"There is no {path}"),
            1 => pieces[0],
            _ when path.EndsWith(".xml") => JoinTexts(path, pieces),
            _ => string.Concat(pieces.Select(piece => piece.TrimEnd('\r', '\n') + "\n")),
        };
    }

    /// <summary>The rows of a tab-separated file; lines that begin with // say what stands there.</summary>
    public static IEnumerable<string[]> Rows(string path) => Read(path).Split('\n')
        .Where(line => line.Length > 0 && !line.StartsWith("//"))
        .Select(line => line.Split('\t'));

    // Windows writes the folders of a resource's name with the other slash.
    static string Path(string name) => name.Replace('\\', '/');

    static string ReadPiece(string name)
    {
        using var reader = new StreamReader(Program.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    }

    static string JoinTexts(string path, List<string> pieces)
    {
        var texts = pieces.SelectMany(piece => XDocument.Parse(piece).Root!.Elements()).GroupBy(text => text.FirstAttribute?.Value).ToList();
        if (texts.Find(same => same.Any(text => text.Value != same.First().Value)) is { } torn)
            throw new FormatException($"{path}: the text {torn.Key} has two wordings");
        return new XElement("texts", texts.Select(same => same.First())).ToString();
    }
}
