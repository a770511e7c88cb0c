using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Talveria.Art;

/// <summary>Reads the data files of src/Art, which are embedded in the program.</summary>
public static class Source
{
    static readonly Assembly s_program = Assembly.GetExecutingAssembly();

    static readonly ILookup<string, string> s_pieces = s_program.GetManifestResourceNames().ToLookup(name => MainFileOf(Path(name)));

    /// <summary>The paths of all main files below a folder, in order.</summary>
    public static IEnumerable<string> In(string folder) =>
        s_pieces.Select(file => file.Key).Where(path => path.StartsWith(folder + "/")).Order(StringComparer.Ordinal);

    /// <summary>The file that a feature's file belongs to: "ItemName.Wings.xml" continues "ItemName.xml".</summary>
    public static string MainFileOf(string piece) => Regex.Replace(piece, @"\.[^./]+(?=\.\w+$)", "");

    /// <summary>The text of a file, followed by those that continue it.</summary>
    public static string Read(string path)
    {
        var pieces = s_pieces[path].OrderBy(name => Path(name) != path).ThenBy(Path, StringComparer.Ordinal).Select(ReadPiece).ToList();
        return pieces.Count switch
        {
            0 => throw new FileNotFoundException($"{path} does not exist"),
            1 => pieces[0],
            _ when path.EndsWith(".xml") => JoinTexts(path, pieces),
            _ => string.Concat(pieces.Select(piece => piece.TrimEnd('\r', '\n') + "\n")),
        };
    }

    /// <summary>The lines of a file, without blank lines and // comments.</summary>
    public static IEnumerable<string> Lines(string path) => Read(path).Split('\n').Where(line => line.Trim() is not ([] or ['/', '/', ..]));

    /// <summary>The rows of a tab-separated file.</summary>
    public static IEnumerable<string[]> Rows(string path) => Lines(path).Select(line => line.Split('\t'));

    /// <summary>The lines of a file, each as its words.</summary>
    public static IEnumerable<string[]> Words(string path) =>
        Lines(path).Select(line => line.Split([' ', '\t', '\r'], StringSplitOptions.RemoveEmptyEntries));

    /// <summary>The words of a file in sections, each of which begins with "# name".</summary>
    public static Dictionary<string, List<string[]>> Sections(string path)
    {
        var sections = new Dictionary<string, List<string[]>>();
        List<string[]>? lines = null;
        foreach (var words in Words(path))
        {
            if (words[0] == "#")
                sections.Add(string.Join(' ', words[1..]), lines = []);
            else
                (lines ?? throw new FormatException($"{path}: a line before the first name")).Add(words);
        }
        return sections;
    }

    // Names of resources built on Windows have backslashes.
    static string Path(string name) => name.Replace('\\', '/');

    static string ReadPiece(string name)
    {
        using var reader = new StreamReader(s_program.GetManifestResourceStream(name)!);
        return reader.ReadToEnd();
    }

    // Several features may define the same text, but only with the same wording.
    static string JoinTexts(string path, List<string> pieces)
    {
        var texts = pieces.SelectMany(piece => XDocument.Parse(piece).Root!.Elements()).GroupBy(text => text.FirstAttribute?.Value).ToList();
        if (texts.Find(same => same.Any(text => text.Value != same.First().Value)) is { } differing)
            throw new FormatException($"{path}: the text {differing.Key} has two wordings");
        return new XElement("texts", texts.Select(same => same.First())).ToString();
    }
}
