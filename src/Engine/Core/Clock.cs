namespace Talveria.Engine;

/// <summary>The time of the current frame, in seconds since the start.</summary>
public sealed class Clock
{
    /// <summary>Game time, which runs at the speed of <see cref="Scale"/>.</summary>
    public double Now { get; private set; }
    public double Delta { get; private set; }

    /// <summary>Time that ignores <see cref="Scale"/>. Timeouts of requests use it, because the server does not slow down with the game.</summary>
    public double RealNow { get; private set; }
    public double RealDelta { get; private set; }
    public double Scale { get; set; } = 1;
    public long Frame { get; private set; }

    /// <summary><see cref="RealNow"/> in milliseconds.</summary>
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
