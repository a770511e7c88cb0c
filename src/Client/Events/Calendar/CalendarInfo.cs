namespace Talveria.Client.Events;

/// <summary>A day as the server names it, which need not be one that exists.</summary>
public readonly record struct CalendarDate(ushort Year, byte Month, byte Day)
{
    /// <summary>Whether there is such a day. The last year that can be counted is left out, for its December has no next month.</summary>
    public bool Exists => Year is >= 1 and < 9999 && Month is >= 1 and <= 12 && Day >= 1 && Day <= DateTime.DaysInMonth(Year, Month);

    public static CalendarDate Of(DateOnly date) => new((ushort)date.Year, (byte)date.Month, (byte)date.Day);
    public static CalendarDate Read(InPacket packet) => new(packet.GetUInt16(), Month: packet.GetUInt8(), Day: packet.GetUInt8());

    public void Write(OutPacket packet) => packet.AddUInt16(Year).AddUInt8(Month).AddUInt8(Day);
}

/// <summary>What the server has planned, day by day, and which days the player has pinned.</summary>
public sealed class CalendarInfo
{
    public sealed record Event(string Title, string Desc, string UrlImage);
    public sealed record Day(List<Event> Events, string UrlDecoration);

    readonly Dictionary<CalendarDate, Day> _days = [];

    public CalendarDate Today { get; private init; }
    public HashSet<CalendarDate> Pinned { get; } = [];

    public Day? GetDayFromData(CalendarDate date) => _days.GetValueOrDefault(date);

    /// <summary>Reads the whole calendar. It is none when it holds no year, or when the server's date of today does not exist.</summary>
    public static CalendarInfo? Read(InPacket packet)
    {
        var info = new CalendarInfo { Today = CalendarDate.Read(packet) };
        var years = packet.GetUInt8();
        if (years == 0 || !info.Today.Exists) return null;
        for (; years > 0; years--)
        {
            var year = packet.GetUInt16();
            for (var months = packet.GetUInt8(); months > 0; months--) info.ReadMonth(year, packet);
        }
        info.Pinned.UnionWith(packet.List(packet.GetUInt8(), CalendarDate.Read));
        return info;
    }

    void ReadMonth(ushort year, InPacket packet)
    {
        var month = packet.GetUInt8();
        for (var days = packet.GetUInt8(); days > 0; days--)
        {
            var date = new CalendarDate(year, month, packet.GetUInt8());
            var events = packet.List(packet.GetUInt8(), static one => new Event(Title: one.GetString(), Desc: one.GetString(), UrlImage: one.GetString()));
            _days.TryAdd(date, new(events.FindAll(static one => one.Title != ""), packet.GetString()));
        }
    }
}
