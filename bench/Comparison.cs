using System.Diagnostics;
using System.Globalization;

namespace Talveria.Bench;

/// <summary>
/// Something of ours beside its reference, measured in one run so that a slow machine changes both. The ratio of the two
/// must keep to a limit.
/// </summary>
/// <param name="Measure">Gives ours and the reference in one unit, spending about so many seconds.</param>
sealed record Comparison(string Name, string Unit, Func<double, (double Ours, double Reference)> Measure)
{
    public double AtLeast { get; init; }
    public double AtMost { get; init; } = double.PositiveInfinity;

    /// <summary>A busy machine may push the ratio over its limit. Up to this one, that is only printed and doesn't fail the run.</summary>
    public double Tolerated { get; init; }

    /// <summary>Prints the result as one line and says whether it keeps to the limit.</summary>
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

    /// <summary>How often a second an action runs: the best of several turns, which a busy machine disturbs least.</summary>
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
