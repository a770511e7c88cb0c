namespace Talveria.Client.Events;

/// <summary>A date from the server, which may be invalid.</summary>
public readonly record struct CalendarDate(ushort Year, byte Month, byte Day)
{
    /// <summary>Whether the date is valid. The calendar also shows the next month, so the last year of DateOnly is excluded.</summary>
    public bool Exists => Year is >= 1 and < 9999 && Month is >= 1 and <= 12 && Day >= 1 && Day <= DateTime.DaysInMonth(Year, Month);

    public static CalendarDate Of(DateOnly date) => new((ushort)date.Year, (byte)date.Month, (byte)date.Day);
    public static CalendarDate Read(InPacket packet) => new(packet.GetUInt16(), Month: packet.GetUInt8(), Day: packet.GetUInt8());

    public void Write(OutPacket packet) => packet.AddUInt16(Year).AddUInt8(Month).AddUInt8(Day);
}

/// <summary>The server's events by date, and the dates that the player has pinned.</summary>
public sealed class CalendarInfo
{
    public sealed record Event(string Title, string Desc, string UrlImage);
    public sealed record Day(List<Event> Events, string UrlDecoration);

    readonly Dictionary<CalendarDate, Day> _days = [];

    public CalendarDate Today { get; private init; }
    public HashSet<CalendarDate> Pinned { get; } = [];

    public Day? GetDayFromData(CalendarDate date) => _days.GetValueOrDefault(date);

    /// <summary>Reads the whole calendar. Returns null when it has no years or today's date is invalid.</summary>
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
