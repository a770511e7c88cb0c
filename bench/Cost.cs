using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Talveria.Bench;

/// <summary>What one piece of work took of its thread.</summary>
readonly record struct Cost(double Milliseconds, long Bytes)
{
    const int THREAD_CLOCK = 3;

    public static Cost Of(Action work)
    {
        var (bytes, began) = (GC.GetAllocatedBytesForCurrentThread(), Now());
        work();
        return new(Now() - began, GC.GetAllocatedBytesForCurrentThread() - bytes);
    }

    /// <summary>The time that so great a part of them stay within: 0.5 is the median.</summary>
    public static double Time(IEnumerable<Cost> costs, double part) => At(costs.Select(static cost => cost.Milliseconds), part);

    public static double Memory(IEnumerable<Cost> costs, double part) => At(costs.Select(static cost => (double)cost.Bytes), part);

    static double At(IEnumerable<double> values, double part)
    {
        double[] sorted = [.. values.Order()];
        return sorted[(int)(part * (sorted.Length - 1))];
    }

    /// <summary>Where the system tells it, only the time in which the thread ran.</summary>
    static double Now() => OperatingSystem.IsLinux() && ReadClock(THREAD_CLOCK, out var time) == 0
        ? time.Seconds * 1e3 + time.Nanoseconds / 1e6
        : Stopwatch.GetElapsedTime(0).TotalMilliseconds;

    readonly record struct Moment(long Seconds, long Nanoseconds);

    [DllImport("libc", EntryPoint = "clock_gettime")]
    static extern int ReadClock(int clock, out Moment time);
}
