using System.Diagnostics;
using System.Globalization;

namespace Talveria.Bench;

/// <summary>
/// Measures our code and a reference in the same run, so that a slow machine affects both. Their ratio must stay within
/// a limit.
/// </summary>
/// <param name="Measure">Returns both values. With more seconds, it measures more often.</param>
sealed record Comparison(string Name, string Unit, Func<double, (double Ours, double Reference)> Measure)
{
    public double AtLeast { get; init; }
    public double AtMost { get; init; } = double.PositiveInfinity;

    /// <summary>Ratios between <see cref="AtMost"/> and this are printed but don't fail the run, because a busy machine can cause them.</summary>
    public double Tolerated { get; init; }

    /// <summary>Prints the result as one line. Returns false if the run must fail.</summary>
    public bool Run(double seconds)
    {
        var (ours, reference) = Measure(seconds);
        var ratio = ours / reference;
        var isGood = ratio >= AtLeast && ratio <= AtMost;
        var isTolerated = !isGood && ratio <= Tolerated;
        var verdict = (isGood, isTolerated) switch
        {
            (true, _) => "",
            (_, true) => $"  MISSED, fails beyond {Tolerated:0.##}",
            _ => "  TOO SLOW",
        };
        var limit = AtLeast > 0 ? $"at least {AtLeast:0.##}" : $"at most {AtMost:0.##}";
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture,
            $"{Name}: {ours:0.###} / {reference:0.###} {Unit} = {ratio:0.##} ({limit}){verdict}"));
        return isGood || isTolerated;
    }

    /// <summary>How many times a second an action runs: the best of ten measurements, which other processes disturb least.</summary>
    public static double Rate(double seconds, Action action)
    {
        action();
        var best = 0.0;
        for (var turn = 0; turn < 10; turn++)
        {
            var count = 0;
            var clock = Stopwatch.StartNew();
            do
            {
                action();
                count++;
            }
            while (clock.Elapsed.TotalSeconds < seconds / 10);
            best = Math.Max(best, count / clock.Elapsed.TotalSeconds);
        }
        return best;
    }
}
