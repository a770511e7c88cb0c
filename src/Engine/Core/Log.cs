namespace Talveria.Engine;

/// <summary>The program's log. Never write passwords, tokens or packet bodies to it.</summary>
public static class Log
{
    /// <summary>A log file of this size is renamed and a new one started. One old file is kept.</summary>
    const int MaxBytes = 1 << 20;

    const int MaxErrors = 1000;

    static readonly Lock s_lock = new();
    static readonly HashSet<string> s_writtenErrors = [];
    static int s_errorCount;

    static Log() => Game.OnRestart(static () => { lock (s_writtenErrors) s_writtenErrors.Clear(); });

    /// <summary>The path of the log file; null until the program sets it.</summary>
    public static string? File { get; set; }

    /// <summary>Also receives every line.</summary>
    public static TextWriter Writer { get; set; } = Console.Error;

    /// <summary>Masks secrets that an exception may quote. The client sets it before it holds any.</summary>
    public static Func<string, string> HideSecrets { get; set; } = static text => text;

    /// <summary>The number of exceptions since the start, including repeated ones.</summary>
    public static int ErrorCount => s_errorCount;

    public static void Write(string line)
    {
        line = $"{DateTime.Now:yyyy-MM-dd HH:mm:ss} {HideSecrets(line)}";
        lock (s_lock)
        {
            Try(AppendToFile, line);
            Try(Print, line);
        }
    }

    public static void Error(Exception e, string where)
    {
        Interlocked.Increment(ref s_errorCount);
        var text = $"{where}: {e}";
        // Each exception is written once. One that repeats every frame would otherwise push older lines out of the log.
        lock (s_writtenErrors)
            if (s_writtenErrors.Count >= MaxErrors || !s_writtenErrors.Add(text)) return;
        Write(text);
    }

    /// <summary>Ignores all exceptions, because a full disk or a closed terminal must not stop the game.</summary>
    static void Try(Action<string> write, string line)
    {
        try { write(line); }
        catch (Exception) { }
    }

    static void AppendToFile(string line)
    {
        if (File is null) return;
        var isFull = new FileInfo(File) is { Exists: true, Length: > MaxBytes };
        if (isFull) System.IO.File.Move(File, Path.ChangeExtension(File, ".old.txt"), overwrite: true);
        System.IO.File.AppendAllText(File, line + Environment.NewLine);
    }

    static void Print(string line)
    {
        Writer.WriteLine(line);
        Writer.Flush();
    }
}
