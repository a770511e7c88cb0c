namespace Talveria.Engine;

/// <summary>Time as of this frame, in seconds since the start.</summary>
public sealed class Clock
{
    /// <summary>The game's own time, which follows <see cref="Scale"/>.</summary>
    public double Now { get; private set; }
    public double Delta { get; private set; }

    /// <summary>
    /// Time that never slows down or stands still with the game. Requests wait for their answers by it, for the server goes on all the same.
    /// </summary>
    public double RealNow { get; private set; }
    public double RealDelta { get; private set; }
    public double Scale { get; set; } = 1;
    public long Frame { get; private set; }

    /// <summary>Real time since the start in milliseconds.</summary>
    public long Milliseconds => (long)(RealNow * 1000);

    internal void Advance(double seconds)
    {
        RealDelta = seconds;
        RealNow += seconds;
        Delta = seconds * Scale;
        Now += Delta;
        Frame++;
    }
}
