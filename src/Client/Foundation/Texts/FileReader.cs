namespace Talveria.Client.Foundation;

/// <summary>Splits a table file into its data lines.</summary>
public sealed class FileReader
{
    /// <param name="text">Tab-separated lines; null for a missing file.</param>
    public FileReader(string? text)
    {
        foreach (var entries in Table.Lines(text ?? "")) Lines.Add(new LineReader(entries));
    }

    public List<LineReader> Lines { get; } = [];
}
