using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Talveria.Bench;

/// <summary>What one piece of work took of its thread.</summary>
readonly record struct Cost(double Milliseconds, long Bytes)
{
    const int THREAD_CLOCK = 3;

    public static Cost Of(Action work)
    {
        var bytes = GC.GetAllocatedBytesForCurrentThread();
        var began = Now();
        work();
        return new(Now() - began, GC.GetAllocatedBytesForCurrentThread() - bytes);
    }

    /// <summary>The milliseconds within which the given part of the costs stays: 0.5 asks for the median.</summary>
    public static double Time(IEnumerable<Cost> costs, double part) => At(costs.Select(static cost => cost.Milliseconds), part);

    public static double Memory(IEnumerable<Cost> costs, double part) => At(costs.Select(static cost => (double)cost.Bytes), part);

    static double At(IEnumerable<double> values, double part)
    {
        double[] sorted = [.. values.Order()];
        return sorted[(int)(part * (sorted.Length - 1))];
    }

    /// <summary>Milliseconds on a clock that stands while the thread waits, where the system has such a clock.</summary>
    static double Now() => OperatingSystem.IsLinux() && ReadClock(THREAD_CLOCK, out var time) == 0
        ? time.Seconds * 1e3 + time.Nanoseconds / 1e6
        : Stopwatch.GetElapsedTime(0).TotalMilliseconds;

    readonly record struct Moment(long Seconds, long Nanoseconds);

    [DllImport("libc", EntryPoint = "clock_gettime")]
    static extern int ReadClock(int clock, out Moment time);
}
