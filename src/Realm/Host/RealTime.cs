namespace Talveria.Realm;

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
