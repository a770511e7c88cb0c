namespace Talveria.Client.Foundation;

/// <summary>Spans of time in seconds. They are known everywhere.</summary>
public static class Spans
{
    public const int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, WEEK = 7 * DAY;
}
