namespace Talveria.Engine;

/// <summary>Plain lines for whoever looks after the program. Never give it passwords, tokens or packet bodies.</summary>
public static class Log
{
    static readonly Lock s_lock = new();

    /// <summary>Where lines go: standard error until the program names a file.</summary>
    public static TextWriter Writer { get; set; } = Console.Error;

    /// <summary>Blots out what an exception may quote. Set by whoever keeps secrets, before it holds the first.</summary>
    public static Func<string, string> HideSecrets { get; set; } = static text => text;

    public static void Write(string line)
    {
        lock (s_lock)
        {
            Writer.WriteLine($"{DateTime.Now:HH:mm:ss} {line}");
            Writer.Flush();
        }
    }

    public static void Error(Exception e, string where) => Write(HideSecrets($"{where}: {e}"));
}
