namespace Talveria.Engine;

/// <summary>The folder for this player's files. While none is open, nothing is saved.</summary>
public static class DataFolder
{
    /// <summary>The buffer size that disables buffering, because each file is written by a single call.</summary>
    const int NoBuffer = 1;

    /// <summary>How often a refused renaming is repeated, and the pause before each in milliseconds. The game may stand still meanwhile.</summary>
    const int MoveRetries = 20, MovePause = 10;

    public static string? Path { get; private set; }

    /// <summary>Raised after a folder was opened, to reload data that is cached in memory.</summary>
    public static Signal OnOpen { get; } = new();

    /// <summary>Opens a folder, and creates it if needed. A folder that is not writable throws <see cref="MissingException"/>.</summary>
    public static void Open(string? path)
    {
        if (path is not null) CheckWritable(path);
        Path = path;
        OnOpen.Invoke();
    }

    static void CheckWritable(string path)
    {
        try
        {
            // Only this user may read the folder, because it contains saved logins. On Windows, it inherits its parent's rights.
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

    /// <param name="isFlushed">Whether to wait for the disk, so that the old or the new file survives even a power cut.</param>
    public static void Write(string file, ReadOnlySpan<byte> content, bool isFlushed = false)
    {
        if (Path is not null) WriteAtomically(System.IO.Path.Combine(Path, file), content, isFlushed);
    }

    /// <summary>Creates a file. Returns false if another running game has already created it, and keeps that one.</summary>
    public static bool TryAdd(string file, ReadOnlySpan<byte> content)
    {
        if (Path is null) return true;
        var path = System.IO.Path.Combine(Path, file);
        try { WriteAtomically(path, content, replaces: false); }
        catch (IOException) when (File.Exists(path)) { return false; }
        return true;
    }

    /// <summary>Replaces a file atomically, so that neither a reader nor a crash ever finds half of it.</summary>
    internal static void WriteAtomically(string path, ReadOnlySpan<byte> content, bool isFlushed = false, bool replaces = true)
    {
        var unfinished = $"{path}.{Guid.NewGuid():N}.tmp";
        try
        {
            using (var file = File.Create(unfinished, NoBuffer))
            {
                file.Write(content);
                file.Flush(isFlushed);
            }
            Move(unfinished, path, replaces);
            // Deletes temporary files that a killed game has left. Another game may still be writing a newer one.
            foreach (var leftover in Directory.EnumerateFiles(System.IO.Path.GetDirectoryName(path)!, $"{System.IO.Path.GetFileName(path)}.*.tmp"))
            {
                if (File.GetLastWriteTimeUtc(leftover) < DateTime.UtcNow.AddMinutes(-1)) File.Delete(leftover);
            }
        }
        catch (Exception e)
        {
            File.Delete(unfinished);
            // Thrown at the system's limit on file sizes. Callers expect an IOException, as for a full disk.
            if (e is ArgumentOutOfRangeException) throw new IOException(e.Message, e);
            throw;
        }
    }

    /// <summary>Renames a file. Windows refuses that while another program, such as a virus scanner, has either file open, so it is repeated.</summary>
    static void Move(string from, string to, bool replaces)
    {
        for (var retries = OperatingSystem.IsWindows() ? MoveRetries : 0; ; retries--)
        {
            try
            {
                File.Move(from, to, replaces);
                return;
            }
            catch (Exception e) when (retries > 0 && e is IOException or UnauthorizedAccessException) { Thread.Sleep(MovePause); }
        }
    }
}
