namespace Talveria.Realm;

/// <summary>The local date and time. Unlike <see cref="PracticeRealm.Now"/>, it also passes while the realm is not running.</summary>
static class RealTime
{
    static Func<DateTime>? s_clock;

    /// <summary>The time of this machine, or of the clock set by <see cref="ReplaceClock"/>.</summary>
    public static DateTime Clock => s_clock?.Invoke() ?? DateTime.Now;

    public static DateOnly Date => DateOnly.FromDateTime(Clock);

    /// <summary>Seconds since 1970 in local time.</summary>
    public static long Now => (Clock - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerSecond;

    /// <summary>Days since 1970.</summary>
    public static long DayNumber => Now / DAY;

    /// <summary>Seconds until the current period ends, such as a DAY. A WEEK starts on Thursday, as 1970 did.</summary>
    public static int SecondsLeft(int period) => (int)(period - Now % period);

    /// <summary>Replaces the clock, for tests.</summary>
    /// <param name="clock">Null for this machine's clock.</param>
    public static void ReplaceClock(Func<DateTime>? clock) => s_clock = clock;
}
