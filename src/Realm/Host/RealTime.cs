global using static Talveria.Realm.Spans;

namespace Talveria.Realm;

/// <summary>Spans of time in seconds.</summary>
static class Spans
{
    public const int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, WEEK = 7 * DAY;
}

/// <summary>The time that also passes while nobody plays, unlike <see cref="PracticeRealm.Now"/>.</summary>
static class RealTime
{
    /// <summary>Seconds since 1970.</summary>
    public static long Now => DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    /// <summary>The number of the day.</summary>
    public static long Today => Now / DAY;

    /// <summary>Seconds until the next day begins, or the next of another period.</summary>
    public static int Rest(int period) => (int)(period - Now % period);
}
