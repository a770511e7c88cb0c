namespace Talveria.Client.Foundation;

/// <summary>The data lines of a table file.</summary>
public sealed class FileReader
{
    /// <param name="text">Tab-separated lines; nothing, or a missing file, has none.</param>
    public FileReader(string? text)
    {
        // A file made on Windows ends its lines with two signs.
        foreach (var line in (text ?? "").Split('\n').Select(static line => line.TrimEnd('\r')))
            if (line != "" && !line.StartsWith('#') && !line.StartsWith("//", StringComparison.Ordinal)) Lines.Add(new LineReader(line));
    }

    public List<LineReader> Lines { get; } = [];
}
