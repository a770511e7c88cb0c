namespace Talveria.Engine;

/// <summary>The one folder on disk that belongs to this player. While none is open, nothing outlives the run.</summary>
public static class DataFolder
{
    public static string? Path { get; private set; }

    /// <summary>Raised when another folder was opened, for those who keep parts of it in memory.</summary>
    public static Signal OnOpen { get; } = new();

    /// <summary>Opens a folder, if need be a new one. One in which nothing could be kept throws <see cref="MissingException"/>.</summary>
    public static void Open(string? path)
    {
        if (path is not null) TryOut(path);
        Path = path;
        OnOpen.Invoke();
    }

    static void TryOut(string path)
    {
        try
        {
            Directory.CreateDirectory(path);
            File.Create(System.IO.Path.Combine(path, $"{Guid.NewGuid():N}.tmp"), 1, FileOptions.DeleteOnClose).Dispose();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            throw new MissingException($"Nothing can be saved in the folder {path}; allow writing there, or name another one with --data.");
        }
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
        catch (Exception e)
        {
            File.Delete(unfinished);
            // A limit on the size of files is told otherwise than a full disk.
            if (e is ArgumentOutOfRangeException) throw new IOException(e.Message, e);
            throw;
        }
    }
}
