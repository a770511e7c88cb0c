using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Talveria.Bench;

/// <summary>The CPU time and the allocated memory of a piece of work.</summary>
readonly record struct Cost(double Milliseconds, long Bytes)
{
    /// <summary>CLOCK_THREAD_CPUTIME_ID of Linux.</summary>
    const int THREAD_CPU_TIME = 3;

    public static Cost Of(Action work)
    {
        var bytes = GC.GetAllocatedBytesForCurrentThread();
        var began = Now();
        work();
        return new(Now() - began, GC.GetAllocatedBytesForCurrentThread() - bytes);
    }

    /// <summary>A percentile of the milliseconds; a part of 0.5 gives the median.</summary>
    public static double Time(IEnumerable<Cost> costs, double part) => At(costs.Select(static cost => cost.Milliseconds), part);

    public static double Memory(IEnumerable<Cost> costs, double part) => At(costs.Select(static cost => (double)cost.Bytes), part);

    static double At(IEnumerable<double> values, double part)
    {
        double[] sorted = [.. values.Order()];
        return sorted[(int)(part * (sorted.Length - 1))];
    }

    /// <summary>The thread's CPU time in milliseconds on Linux, and the wall-clock time elsewhere.</summary>
    static double Now() => OperatingSystem.IsLinux() && ReadClock(THREAD_CPU_TIME, out var time) == 0
        ? time.Seconds * 1e3 + time.Nanoseconds / 1e6
        : Stopwatch.GetElapsedTime(0).TotalMilliseconds;

    readonly record struct TimeSpec(long Seconds, long Nanoseconds);

    [DllImport("libc", EntryPoint = "clock_gettime")]
    static extern int ReadClock(int clock, out TimeSpec time);
}
