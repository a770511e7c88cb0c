namespace Talveria.Engine;

/// <summary>Plain lines for whoever looks after the program. Never give it passwords, tokens or packet bodies.</summary>
public static class Log
{
    /// <summary>How long the file grows before it is put aside. One older file is kept.</summary>
    const int MostBytes = 1 << 20;

    const int MostTold = 1000;

    static readonly Lock s_lock = new();
    static readonly HashSet<string> s_told = [];
    static int s_faults;

    static Log() => Game.OnRestart(static () => { lock (s_told) s_told.Clear(); });

    /// <summary>The file that keeps the lines, once the program names one.</summary>
    public static string? File { get; set; }

    /// <summary>Where lines go besides the file.</summary>
    public static TextWriter Writer { get; set; } = Console.Error;

    /// <summary>Blots out secrets that an exception may quote. It is set before the game holds the first.</summary>
    public static Func<string, string> HideSecrets { get; set; } = static text => text;

    /// <summary>How many exceptions this run has had, repeated ones included.</summary>
    public static int Faults => s_faults;

    public static void Write(string line)
    {
        line = $"{DateTime.Now:yyyy-MM-dd HH:mm:ss} {HideSecrets(line)}";
        lock (s_lock)
        {
            Try(Keep, line);
            Try(Print, line);
        }
    }

    public static void Error(Exception e, string where)
    {
        Interlocked.Increment(ref s_faults);
        var text = $"{where}: {e}";
        // Each fault is written once. A fault that comes in every frame would push its own beginning out of the file.
        lock (s_told)
            if (s_told.Count >= MostTold || !s_told.Add(text)) return;
        Write(text);
    }

    /// <summary>A full disk or a closed terminal ends no game, whatever it throws.</summary>
    static void Try(Action<string> write, string line)
    {
        try { write(line); }
        catch (Exception) { }
    }

    static void Keep(string line)
    {
        if (File is null) return;
        var isFull = new FileInfo(File) is { Exists: true, Length: > MostBytes };
        if (isFull) System.IO.File.Move(File, Path.ChangeExtension(File, ".old.txt"), overwrite: true);
        System.IO.File.AppendAllText(File, line + Environment.NewLine);
    }

    static void Print(string line)
    {
        Writer.WriteLine(line);
        Writer.Flush();
    }
}
