namespace Talveria.Realm;

/// <summary>The time that also passes while nobody plays, unlike <see cref="PracticeRealm.Now"/>. Its days are those on the player's wall.</summary>
static class RealTime
{
    static Func<DateTime>? s_clock;

    /// <summary>The time on this machine's clock, or on the one that <see cref="Use"/> has put in its place.</summary>
    public static DateTime Clock => s_clock?.Invoke() ?? DateTime.Now;

    public static DateOnly Date => DateOnly.FromDateTime(Clock);

    /// <summary>Seconds since 1970 in local time.</summary>
    public static long Now => (Clock - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerSecond;

    /// <summary>The number of the day, counted from 1970.</summary>
    public static long Today => Now / DAY;

    /// <summary>Seconds until the next period begins, such as a DAY. A WEEK counted like this begins on a Thursday.</summary>
    public static int Rest(int period) => (int)(period - Now % period);

    /// <summary>Lets the realm go by another clock, as for a test.</summary>
    /// <param name="clock">Null for the clock of this machine.</param>
    public static void Use(Func<DateTime>? clock) => s_clock = clock;
}
