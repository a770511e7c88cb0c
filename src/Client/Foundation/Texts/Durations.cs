namespace Talveria.Client.Foundation;

/// <summary>Times in words, as exact as they matter.</summary>
public static class Durations
{
    /// <summary>Time that runs out: the seconds count only at the very end.</summary>
    public static string Left(long seconds) => MyUtil.SecToString(seconds, seconds: seconds is > 0 and < MINUTE);

    /// <summary>Minutes below an hour; else days and hours, up to the next whole hour.</summary>
    public static string Coarse(long seconds)
    {
        if (seconds < HOUR) return MyUtil.SecToString(seconds, days: false, hours: false, minutes: true, seconds: false);
        var hours = (seconds - 1) / HOUR + 1;
        // The longest time that a server can name would overflow when it is rounded up.
        return MyUtil.SecToString(Math.Min(hours, long.MaxValue / HOUR) * HOUR, seconds: false);
    }
}
