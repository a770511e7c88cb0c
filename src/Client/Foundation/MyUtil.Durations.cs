namespace Talveria.Client.Foundation;

// Durations in words
partial class MyUtil
{
    public static string SecToString(long time, bool seconds) => SecToString(time, days: true, hours: true, minutes: true, seconds);

    /// <summary>The requested parts of a duration, without those that are 0: "1 day 2 hours".</summary>
    public static string SecToString(long time, bool days, bool hours, bool minutes, bool seconds)
    {
        if (time < MINUTE && !seconds) return T(801, "less than a minute");
        return string.Join(' ', new[]
        {
            Part(days, time / DAY, T(802, "{0} day"), T(1281, "{0} days")),
            Hours(hours, time / HOUR % 24),
            Part(minutes, time / MINUTE % 60, T(804, "{0} minute"), T(1283, "{0} minutes")),
            Part(seconds, time % 60, T(805, "{0} second"), T(1284, "{0} seconds")),
        }.Where(part => part != ""));
    }

    /// <summary>Only the largest part of a duration.</summary>
    public static string SecToStringSimple(long time) => time switch
    {
        >= DAY => SecToString(time, days: true, hours: false, minutes: false, seconds: false),
        >= HOUR => SecToString(time, days: false, hours: true, minutes: false, seconds: false),
        _ => SecToString(time, days: false, hours: false, minutes: true, seconds: false),
    };

    /// <summary>Whole hours and a trailing space, or an empty string below one hour.</summary>
    public static string SecToHour(long time) => Hours(true, time / HOUR) is { Length: > 0 } hours ? hours + " " : "";

    static string Hours(bool wanted, long number) => Part(wanted, number, T(803, "{0} hour"), T(1282, "{0} hours"));

    static string Part(bool wanted, long number, Caption one, Caption several) =>
        wanted && number > 0 ? (number == 1 ? one : several).With(number) : "";
}
