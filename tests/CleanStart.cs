namespace Talveria.Tests;

/// <summary>Base class of tests that need only the engine. Resets it before and after each test.</summary>
public abstract class CleanStart : IDisposable
{
    protected CleanStart()
    {
        Game.Restart();
        Game.ErrorSink = static (e, where) => throw new InvalidOperationException(where, e);
    }

    public virtual void Dispose()
    {
        Game.Restart();
        GC.SuppressFinalize(this);
    }
}
