namespace Talveria.Engine;

/// <summary>The one folder on disk that belongs to this player. While none is open, nothing outlives the run.</summary>
public static class DataFolder
{
    public static string? Path { get; private set; }

    /// <summary>Raised when another folder was opened, for those who keep parts of it in memory.</summary>
    public static Signal OnOpen { get; } = new();

    public static void Open(string? path)
    {
        if (path is not null) Directory.CreateDirectory(path);
        Path = path;
        OnOpen.Invoke();
    }

    public static string? Find(string file) =>
        Path is not null && System.IO.Path.Combine(Path, file) is var path && File.Exists(path) ? path : null;

    public static void Write(string file, ReadOnlySpan<byte> content)
    {
        if (Path is not null) WriteWhole(System.IO.Path.Combine(Path, file), content);
    }

    /// <summary>Replaces a file in one step: whoever reads it, or a crash, meets the old one or the new one.</summary>
    internal static void WriteWhole(string path, ReadOnlySpan<byte> content)
    {
        var unfinished = $"{path}.{Guid.NewGuid():N}.tmp";
        try
        {
            File.WriteAllBytes(unfinished, content);
            File.Move(unfinished, path, overwrite: true);
        }
        catch
        {
            File.Delete(unfinished);
            throw;
        }
    }
}
