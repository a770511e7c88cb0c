namespace Talveria.Client.Foundation;

/// <summary>Times that need not be exact.</summary>
public static class Durations
{
    /// <summary>Minutes below an hour; else days and hours, up to the next whole hour.</summary>
    public static string Coarse(long seconds) => seconds < HOUR ? MyUtil.SecToString(seconds, false, false, true, false)
        : MyUtil.SecToString(Math.Min((seconds - 1) / HOUR + 1, long.MaxValue / HOUR) * HOUR, false);
}
