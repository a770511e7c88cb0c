namespace Talveria.Client.Foundation;

/// <summary>The data lines of a table file.</summary>
public sealed class FileReader
{
    /// <param name="text">Tab-separated lines; nothing, or a missing file, has none.</param>
    public FileReader(string? text)
    {
        foreach (var line in (text ?? "").Split('\n'))
            if (line is not ("" or "\r") && !line.StartsWith('#') && !line.StartsWith("//", StringComparison.Ordinal)) Lines.Add(new LineReader(line));
    }

    public List<LineReader> Lines { get; } = [];
}
