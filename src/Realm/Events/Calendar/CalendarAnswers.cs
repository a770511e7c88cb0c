/*
 * Lets players pin feast days and mails them the gift when they do the feast's task on a pinned
 * day. A feast recurs by weekday and week of the month, and FeastsOf finds those that fall on a
 * date. Each character's saved Diary holds the pins and the last gift dates. Due combines both,
 * and serves the reminder on entering as well as SendGifts. The client sees this month and the
 * next, sent on request and again at midnight, when today and perhaps the range have moved.
 */
using Talveria.Client.Events;

namespace Talveria.Realm;

/// <summary>The event calendar. A player who pins the day of a feast, and completes its task on that day, gets a gift by mail.</summary>
sealed class CalendarAnswers : Answers
{
    /// <param name="Weeks">The weeks of the month in which the feast is held.</param>
    /// <param name="Id">The <see cref="Deed.Id"/> that counts, or a negative number for any.</param>
    sealed record Feast(Caption Title, DayOfWeek Weekday, int[] Weeks, string Deed, int Id, Thing Gift, string Picture, string Banner, Caption Text);

    public sealed class Diary
    {
        public HashSet<DateOnly> Pins { get; set; } = [];

        /// <summary>The day on which each feast's gift was last sent, by its title.</summary>
        public Dictionary<string, DateOnly> Gifts { get; set; } = [];
    }

    static readonly List<Feast> s_feasts = Catalogue.Read<Feast>("Calendar");
    static readonly Caption s_dayIsOver = T("This day is over. Pin one that is still to come.");

    public CalendarAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.CALENDAR_DATA, (player, _) => SendDays(player));
        OnMidnight(SendDays);
        On(PacketCode.CALENDAR_PIN, (player, packet) => Pin(player, CalendarDate.Read(packet)));
        OnFirstEntered(player => { foreach (var feast in Due(player)) player.Tell(T("You have pinned today in the calendar: {0}.", feast.Title)); });
        OnDeed(SendGifts);
    }

    /// <summary>The days of this month and the next.</summary>
    List<DateOnly> Days()
    {
        var today = RealTime.Date;
        // On the 17th this goes back 16 days, to the 1st. The range then ends before the 1st of
        // the month after next: from 1 May it has 31 + 30 = 61 days.
        var first = today.AddDays(1 - today.Day);
        return [.. Enumerable.Range(0, first.AddMonths(2).DayNumber - first.DayNumber).Select(first.AddDays)];
    }

    static List<Feast> FeastsOf(DateOnly day)
    {
        // Days 1 to 7 give 1, days 8 to 14 give 2, and days 29 to 31 give 5. The result thus
        // counts how often the weekday has occurred in the month, not the rows of a calendar
        // sheet.
        var weekOfMonth = (day.Day + 6) / 7;
        return s_feasts.FindAll(feast => feast.Weekday == day.DayOfWeek && feast.Weeks.Contains(weekOfMonth));
    }

    /// <summary>Today's feasts whose gift the player can still get. Empty if today is not pinned.</summary>
    static List<Feast> Due(Session player)
    {
        var diary = player.Character.GetSaved<Diary>();
        var today = RealTime.Date;
        // A feast that has never sent a gift yields the default date, which is not today, and so
        // counts as due. Only the last date is kept, so the feast can pay again on a later pinned
        // day.
        return diary.Pins.Contains(today) ? FeastsOf(today).FindAll(feast => diary.Gifts.GetValueOrDefault(feast.Title.SourceText!) != today) : [];
    }

    void SendGifts(Session player, Deed deed)
    {
        foreach (var feast in Due(player).Where(feast => feast.Deed == deed.Kind && (feast.Id < 0 || feast.Id == deed.Id)))
        {
            // Due returns a finished list, so this write does not disturb the loop. It keeps a
            // second matching deed today from earning the gift again.
            player.Character.GetSaved<Diary>().Gifts[feast.Title.SourceText!] = RealTime.Date;
            Realm.Get<MailAnswers>().Post(player.Character,
                () => new(T("Harbour master"), feast.Title, T("You said that you would come today, and you did. Well fought.")), feast.Gift);
        }
    }

    void Pin(Session player, CalendarDate date)
    {
        // Comparing with the shown days also rejects impossible dates such as 31 June, on which
        // the DateOnly constructor would throw.
        var isShown = Days().Exists(day => CalendarDate.Of(day) == date);
        var isPinned = isShown && TogglePin(player, new(date.Year, date.Month, date.Day));
        player.Send(PacketCode.CALENDAR_PIN, packet => date.Write(packet.AddBool(isPinned)));
    }

    /// <summary>
    /// Returns whether the day is pinned afterwards. A past day can still be unpinned, but not
    /// pinned.
    /// </summary>
    static bool TogglePin(Session player, DateOnly day)
    {
        var pins = player.Character.GetSaved<Diary>().Pins;
        if (pins.Remove(day)) return false;
        if (day >= RealTime.Date) return pins.Add(day);
        player.Tell(s_dayIsOver);
        return false;
    }

    void SendDays(Session player) => player.Send(PacketCode.CALENDAR_DATA, packet => Write(packet, player.Character.GetSaved<Diary>()));

    void Write(OutPacket packet, Diary diary)
    {
        var days = Days();
        // Drops pins outside the two shown months from the saved diary itself, not just from the
        // packet.
        diary.Pins.IntersectWith(days);
        CalendarDate.Of(RealTime.Date).Write(packet);
        var years = days.Where(static day => FeastsOf(day).Count > 0).GroupBy(static day => day.Year);
        packet.AddList(years, year => WriteYear(packet, year));
        packet.AddList(diary.Pins, pin => CalendarDate.Of(pin).Write(packet));
    }

    void WriteYear(OutPacket packet, IGrouping<int, DateOnly> year) => packet.AddUInt16((ushort)year.Key)
        .AddList(year.GroupBy(static day => day.Month), month => packet.AddUInt8((byte)month.Key).AddList(month, day => WriteDay(packet, day)));

    void WriteDay(OutPacket packet, DateOnly day)
    {
        // Never empty here, because Write keeps only days with a feast. The banner of the first
        // feast stands for the whole day.
        var feasts = FeastsOf(day);
        var isOver = day < RealTime.Date;
        packet.AddUInt8((byte)day.Day)
            .AddList(feasts, feast => packet.AddString(feast.Title).AddString(isOver ? s_dayIsOver : feast.Text).AddString(Url(feast.Picture)))
            .AddString(Url(feasts[0].Banner));
    }

    string Url(string picture) => picture == "" ? "" : Realm.Web.PictureUrl(picture);
}
