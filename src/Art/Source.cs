using System.Reflection;

namespace Talveria.Art;

/// <summary>The data files below src/Art that are built into the program.</summary>
public static class Source
{
    static readonly Assembly Program = Assembly.GetExecutingAssembly();

    // Windows writes the folders of a resource's name with the other slash.
    static readonly Dictionary<string, string> Names = Program.GetManifestResourceNames().ToDictionary(name => name.Replace('\\', '/'));

    /// <summary>The paths of all files below a folder, in order.</summary>
    public static IEnumerable<string> In(string folder) => Names.Keys.Where(path => path.StartsWith(folder + "/")).Order(StringComparer.Ordinal);

    public static string Read(string path)
    {
        using var reader = new StreamReader(Program.GetManifestResourceStream(Names[path])!);
        return reader.ReadToEnd();
    }

    /// <summary>The rows of a tab-separated file; lines that begin with // say what stands there.</summary>
    public static IEnumerable<string[]> Rows(string path) => Read(path).Split('\n')
        .Where(line => line.Length > 0 && !line.StartsWith("//"))
        .Select(line => line.Split('\t'));
}
