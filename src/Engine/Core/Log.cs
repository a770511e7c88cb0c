namespace Talveria.Engine;

/// <summary>Plain lines for whoever looks after the program. Never give it passwords, tokens or packet bodies.</summary>
public static class Log
{
    static readonly Lock s_lock = new();

    /// <summary>Where lines go: standard error until the program names a file.</summary>
    public static TextWriter Writer { get; set; } = Console.Error;

    public static void Write(string line)
    {
        lock (s_lock)
        {
            Writer.WriteLine($"{DateTime.Now:HH:mm:ss} {line}");
            Writer.Flush();
        }
    }

    public static void Error(Exception e, string where) => Write($"{where}: {e}");
}
