namespace Talveria.Client.Foundation;

/// <summary>Durations in words, without needless precision.</summary>
public static class Durations
{
    /// <summary>A remaining time. Seconds are shown only in the last minute.</summary>
    public static string Left(long seconds) => MyUtil.SecToString(seconds, seconds: seconds is > 0 and < MINUTE);

    /// <summary>Minutes if less than an hour, otherwise days and hours, rounded up.</summary>
    public static string Coarse(long seconds)
    {
        if (seconds < HOUR) return MyUtil.SecToString(seconds, days: false, hours: false, minutes: true, seconds: false);
        var hours = (seconds - 1) / HOUR + 1;
        // Rounding up long.MaxValue, which a server may send, would overflow.
        return MyUtil.SecToString(Math.Min(hours, long.MaxValue / HOUR) * HOUR, seconds: false);
    }
}
