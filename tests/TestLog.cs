namespace Talveria.Tests;

/// <summary>Takes what is written to the log for the time of a test.</summary>
sealed class TestLog : IDisposable
{
    readonly TextWriter _usual = Log.Writer;
    readonly StringWriter _lines = new();

    public TestLog() => Log.Writer = _lines;

    public override string ToString() => $"{_lines}";

    public void Dispose() => Log.Writer = _usual;
}
