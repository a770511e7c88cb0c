/*
 * Redirects the static Log.Writer into memory until Dispose, so nested captures must be disposed
 * in reverse order.
 */
namespace Talveria.Tests;

/// <summary>Captures the log during a test.</summary>
sealed class TestLog : IDisposable
{
    /// <summary>
    /// Initializers run before the constructor body, so this still reads the previous writer.
    /// </summary>
    readonly TextWriter _original = Log.Writer;
    readonly StringWriter _lines = new();

    public TestLog() => Log.Writer = _lines;

    public override string ToString() => $"{_lines}";

    public void Dispose() => Log.Writer = _original;
}
