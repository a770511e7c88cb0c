namespace Talveria.Engine;

/// <summary>What a routine waits for before it goes on.</summary>
public readonly struct Wait
{
    internal enum Kind : byte { Frame, Seconds, RealSeconds, EndOfFrame, Routine, Until }

    internal Kind For { get; private init; }
    internal double Time { get; private init; }
    internal object? What { get; private init; }

    public static Wait Frame => default;
    public static Wait EndOfFrame => new() { For = Kind.EndOfFrame };
    public static Wait Seconds(double seconds) => new() { For = Kind.Seconds, Time = seconds };
    public static Wait RealSeconds(double seconds) => new() { For = Kind.RealSeconds, Time = seconds };
    public static Wait Until(Func<bool> condition) => new() { For = Kind.Until, What = condition };

    /// <summary>Waits for the end of another routine, however it ends.</summary>
    public static Wait End(Routine routine) => new() { For = Kind.Routine, What = routine };
}

/// <summary>A running routine.</summary>
public sealed class Routine : IDisposable
{
    internal Component? Owner { get; init; }
    internal IEnumerator<Wait> Steps { get; init; } = null!;
    internal bool EvenHidden { get; init; }
    internal Wait Waiting { get; set; }
    internal double Due { get; set; }
    internal long SinceFrame { get; set; }

    public bool IsRunning { get; internal set; }

    public void Stop() => IsRunning = false;

    void IDisposable.Dispose() => Stop();
}

/// <summary>Runs the routines of all components.</summary>
static class Routines
{
    static readonly List<Routine> s_running = [];

    public static Routine Start(Component? owner, IEnumerator<Wait> steps, bool evenHidden = false)
    {
        var routine = new Routine { Owner = owner, Steps = steps, EvenHidden = evenHidden };
        if (IsOrphan()) return routine;
        routine.IsRunning = true;
        Advance(routine);
        // The first step may have ended the owner, which could not stop the routine yet.
        if (IsOrphan()) routine.Stop();
        if (routine.IsRunning) s_running.Add(routine);
        return routine;

        bool IsOrphan() => owner is not null && (owner.IsDestroyed || !evenHidden && !owner.Node.ActiveInTree);
    }

    /// <param name="evenHidden">Also ends the routines that go on while their owner is hidden.</param>
    public static void StopAll(Component owner, bool evenHidden = false)
    {
        foreach (var routine in s_running)
            if (routine.Owner == owner && (evenHidden || !routine.EvenHidden)) routine.Stop();
    }

    public static void Run(bool endOfFrame)
    {
        // A routine that begins meanwhile has just taken its first step, and waits for the next run.
        var count = s_running.Count;
        var kept = 0;
        for (var i = 0; i < s_running.Count; i++)
        {
            var routine = s_running[i];
            if (i < count && routine.IsRunning && IsDue(routine, endOfFrame)) Advance(routine);
            if (routine.IsRunning) s_running[kept++] = routine;
        }
        s_running.RemoveRange(kept, s_running.Count - kept);
    }

    static bool IsDue(Routine routine, bool endOfFrame)
    {
        if (endOfFrame) return routine.Waiting.For == Wait.Kind.EndOfFrame;
        var clock = Game.Clock;
        return routine.Waiting.For switch
        {
            Wait.Kind.Frame => routine.SinceFrame < clock.Frame,
            Wait.Kind.Seconds => clock.Now >= routine.Due,
            Wait.Kind.RealSeconds => clock.RealNow >= routine.Due,
            Wait.Kind.Routine => !((Routine)routine.Waiting.What!).IsRunning,
            Wait.Kind.Until => Holds(routine),
            _ => false,
        };
    }

    /// <summary>
    /// Whether the condition holds for which a routine waits. A condition that throws ends the routine, as a step does that throws.
    /// </summary>
    static bool Holds(Routine routine)
    {
        try { return ((Func<bool>)routine.Waiting.What!)(); }
        catch (Exception e)
        {
            routine.IsRunning = false;
            Game.Report(e, routine.Owner?.GetType().Name ?? "routine");
            return false;
        }
    }

    static void Advance(Routine routine)
    {
        try
        {
            if (!routine.Steps.MoveNext())
            {
                routine.IsRunning = false;
                return;
            }
        }
        catch (Exception e)
        {
            routine.IsRunning = false;
            Game.Report(e, routine.Owner?.GetType().Name ?? "routine");
            return;
        }
        var wait = routine.Steps.Current;
        routine.Waiting = wait;
        routine.SinceFrame = Game.Clock.Frame;
        routine.Due = wait.Time + (wait.For == Wait.Kind.RealSeconds ? Game.Clock.RealNow : Game.Clock.Now);
    }

    public static void Reset()
    {
        foreach (var routine in s_running) routine.Stop();
        s_running.Clear();
    }
}
