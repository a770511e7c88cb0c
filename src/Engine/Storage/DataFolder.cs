namespace Talveria.Engine;

/// <summary>The one folder on disk that belongs to this player. While none is open, nothing outlives the run.</summary>
public static class DataFolder
{
    /// <summary>The size of buffer that means none. What is saved is written in one piece.</summary>
    const int NoBuffer = 1;

    public static string? Path { get; private set; }

    /// <summary>Raised when another folder was opened, for those who keep parts of it in memory.</summary>
    public static Signal OnOpen { get; } = new();

    /// <summary>Opens a folder, if need be a new one. A folder in which nothing can be saved throws <see cref="MissingException"/>.</summary>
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
            // Only the player may open the folder, for its files let others log in as this player.
            if (OperatingSystem.IsWindows()) Directory.CreateDirectory(path);
            else Directory.CreateDirectory(path, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
            File.Create(System.IO.Path.Combine(path, $"{Guid.NewGuid():N}.tmp"), NoBuffer, FileOptions.DeleteOnClose).Dispose();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            throw new MissingException($"Nothing can be saved in the folder {path}; allow writing there, or name another one with --data.");
        }
    }

    public static string? Find(string file) =>
        Path is not null && System.IO.Path.Combine(Path, file) is var path && File.Exists(path) ? path : null;

    /// <param name="isFlushed">Waits for the disk, so that not even a power cut leaves less than the old file or the new one.</param>
    public static void Write(string file, ReadOnlySpan<byte> content, bool isFlushed = false)
    {
        if (Path is not null) WriteWhole(System.IO.Path.Combine(Path, file), content, isFlushed);
    }

    /// <summary>Writes a file that isn't there yet. False if another game has been faster; its file stays.</summary>
    public static bool TryAdd(string file, ReadOnlySpan<byte> content)
    {
        if (Path is null) return true;
        var path = System.IO.Path.Combine(Path, file);
        try { WriteWhole(path, content, replaces: false); }
        catch (IOException) when (File.Exists(path)) { return false; }
        return true;
    }

    /// <summary>Replaces a file in one step, so that a reader or a crash meets the old one or the new one.</summary>
    internal static void WriteWhole(string path, ReadOnlySpan<byte> content, bool isFlushed = false, bool replaces = true)
    {
        var unfinished = $"{path}.{Guid.NewGuid():N}.tmp";
        try
        {
            using (var file = File.Create(unfinished, NoBuffer))
            {
                file.Write(content);
                file.Flush(isFlushed);
            }
            File.Move(unfinished, path, replaces);
            // Deletes the pieces that a killed game has left. A newer piece is just being written by another game.
            foreach (var piece in Directory.EnumerateFiles(System.IO.Path.GetDirectoryName(path)!, $"{System.IO.Path.GetFileName(path)}.*.tmp"))
            {
                if (File.GetLastWriteTimeUtc(piece) < DateTime.UtcNow.AddMinutes(-1)) File.Delete(piece);
            }
        }
        catch (Exception e)
        {
            File.Delete(unfinished);
            // The system's limit on the size of files throws this; a full disk, which callers expect, throws an IOException.
            if (e is ArgumentOutOfRangeException) throw new IOException(e.Message, e);
            throw;
        }
    }
}
