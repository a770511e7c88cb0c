namespace Talveria.Client.Foundation;

// Durations in words
partial class MyUtil
{
    const int LESS_THAN_A_MINUTE = 801;

    public static string SecToString(long time, bool seconds) => SecToString(time, true, true, true, seconds);

    /// <summary>The wanted parts of a duration that are not 0: "1 day 2 hours".</summary>
    public static string SecToString(long time, bool days, bool hours, bool minutes, bool seconds)
    {
        if (time < 60 && !seconds) return TextManager.GetText(LESS_THAN_A_MINUTE);
        return string.Join(' ', new[]
        {
            Part(days, time / 86400, 802, 1281),
            Part(hours, time / 3600 % 24, 803, 1282),
            Part(minutes, time / 60 % 60, 804, 1283),
            Part(seconds, time % 60, 805, 1284),
        }.Where(part => part != ""));
    }

    /// <summary>The largest part of a duration only.</summary>
    public static string SecToStringSimple(long time) => time switch
    {
        >= 86400 => SecToString(time, true, false, false, false),
        >= 3600 => SecToString(time, false, true, false, false),
        _ => SecToString(time, false, false, true, false),
    };

    /// <summary>Whole hours with a blank behind them, or nothing.</summary>
    public static string SecToHour(long time) => Part(true, time / 3600, 803, 1282) is { Length: > 0 } hours ? hours + " " : "";

    static string Part(bool wanted, long number, int one, int several) =>
        wanted && number > 0 ? BuildString(TextManager.GetText(number == 1 ? one : several), number) : "";
}
