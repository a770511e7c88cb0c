using System.Diagnostics;

namespace Talveria.Engine;

/// <summary>How long the last frames took, waiting aside, and what they allocated.</summary>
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
        var place = Count++ % _bytes.Length;
        _bytes[place] = GC.GetAllocatedBytesForCurrentThread() - _allocated;
        _milliseconds[place] = Stopwatch.GetElapsedTime(_began).TotalMilliseconds;
    }

    /// <summary>The milliseconds within which the given part of the frames stays: 0.5 asks for the median.</summary>
    public double Time(double part) => At(_milliseconds, part);

    /// <summary>The same for the bytes that the frames allocated.</summary>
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
