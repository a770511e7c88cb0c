namespace Talveria.Client.Foundation;

/// <summary>Lengths of time in seconds, imported in every file.</summary>
public static class TimeUnits
{
    public const int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, WEEK = 7 * DAY;
}
