namespace Talveria.Client.Foundation;

/// <summary>The data lines of a table file.</summary>
public sealed class FileReader
{
    /// <param name="text">Tab-separated lines; nothing, or a missing file, has none.</param>
    public FileReader(string? text)
    {
        foreach (var entries in Table.Lines(text ?? "")) Lines.Add(new LineReader(entries));
    }

    public List<LineReader> Lines { get; } = [];
}
