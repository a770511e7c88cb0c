namespace Talveria.Client.Foundation;

/// <summary>The data lines of a table file.</summary>
public sealed class FileReader
{
    /// <param name="text">Tab-separated lines; null for a missing file.</param>
    public FileReader(string? text)
    {
        foreach (var entries in Table.Lines(text ?? "")) Lines.Add(new LineReader(entries));
    }

    public List<LineReader> Lines { get; } = [];
}
