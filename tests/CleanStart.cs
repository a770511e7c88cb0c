namespace Talveria.Tests;

/// <summary>Tests of pieces that need no whole game; each begins and ends as the program starts.</summary>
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
