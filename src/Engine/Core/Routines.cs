namespace Talveria.Engine;

/// <summary>Yielded by a routine to wait for a time, a condition or another routine.</summary>
public readonly struct Wait
{
    internal enum Kind : byte { Frame, Seconds, RealSeconds, EndOfFrame, Routine, Until }

    internal Kind For { get; private init; }
    internal double Time { get; private init; }
    internal object? Awaited { get; private init; }

    public static Wait Frame => default;
    public static Wait EndOfFrame => new() { For = Kind.EndOfFrame };
    public static Wait Seconds(double seconds) => new() { For = Kind.Seconds, Time = seconds };
    public static Wait RealSeconds(double seconds) => new() { For = Kind.RealSeconds, Time = seconds };
    public static Wait Until(Func<bool> condition) => new() { For = Kind.Until, Awaited = condition };

    /// <summary>Waits until another routine has finished, was stopped or has failed.</summary>
    public static Wait End(Routine routine) => new() { For = Kind.Routine, Awaited = routine };
}

/// <summary>A method that runs over several frames, on the main thread.</summary>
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

/// <summary>Runs all routines.</summary>
static class Routines
{
    static readonly List<Routine> s_running = [];

    public static Routine Start(Component? owner, IEnumerator<Wait> steps, bool evenHidden = false)
    {
        var routine = new Routine { Owner = owner, Steps = steps, EvenHidden = evenHidden };
        if (IsOrphan()) return routine;
        routine.IsRunning = true;
        Advance(routine);
        // The first step may have destroyed or hidden the owner. StopAll did not find the routine then, as it is not in the list yet.
        if (IsOrphan()) routine.Stop();
        if (routine.IsRunning) s_running.Add(routine);
        return routine;

        bool IsOrphan() => owner is not null && (owner.IsDestroyed || !evenHidden && !owner.Node.ActiveInTree);
    }

    /// <param name="evenHidden">Also stops the routines that continue while their owner is hidden.</param>
    public static void StopAll(Component owner, bool evenHidden = false)
    {
        foreach (var routine in s_running)
            if (routine.Owner == owner && (evenHidden || !routine.EvenHidden)) routine.Stop();
    }

    public static void Run(bool endOfFrame)
    {
        // Routines that start during this loop have already run their first step, so they wait for the next call.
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
            Wait.Kind.Routine => !((Routine)routine.Waiting.Awaited!).IsRunning,
            Wait.Kind.Until => IsConditionMet(routine),
            _ => false,
        };
    }

    /// <summary>Evaluates the condition of <see cref="Wait.Until"/>. An exception ends the routine, as it does in a step.</summary>
    static bool IsConditionMet(Routine routine)
    {
        try { return ((Func<bool>)routine.Waiting.Awaited!)(); }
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
