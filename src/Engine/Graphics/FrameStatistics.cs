using System.Diagnostics;

namespace Talveria.Engine;

/// <summary>Duration and allocations of the last frames, without the wait between frames.</summary>
public sealed class FrameStatistics
{
    readonly double[] _milliseconds = new double[4096];
    readonly long[] _bytes = new long[4096];
    long _began, _allocated;

    public int Count { get; private set; }

    internal void BeginFrame()
    {
        _began = Stopwatch.GetTimestamp();
        _allocated = GC.GetAllocatedBytesForCurrentThread();
    }

    internal void EndFrame()
    {
        var index = Count++ % _bytes.Length;
        _bytes[index] = GC.GetAllocatedBytesForCurrentThread() - _allocated;
        _milliseconds[index] = Stopwatch.GetElapsedTime(_began).TotalMilliseconds;
    }

    /// <summary>A percentile of the frame times in milliseconds: 0.5 is the median.</summary>
    public double Time(double part) => At(_milliseconds, part);

    /// <summary>The same for the allocated bytes.</summary>
    public long Allocated(double part) => At(_bytes, part);

    T? At<T>(T[] values, double part)
    {
        var sorted = values[..Math.Min(Count, values.Length)];
        Array.Sort(sorted);
        return sorted.Length == 0 ? default : sorted[(int)(part * (sorted.Length - 1))];
    }

    public override string ToString() =>
        FormattableString.Invariant(
            $"frame time: median {Time(0.5):0.00} ms, 99th percentile {Time(0.99):0.00} ms; {Allocated(0.5)} bytes allocated per frame");
}
