/*
 * Requests the calendar each time its window opens, and draws one of two months from the reply.
 * Open stores the reply as a CalendarInfo and fills the month selector, and UpdateCalendar then
 * maps the days of the chosen page onto a fixed grid of cells, which is reused for both months.
 * Pin answers arrive separately: UpdatePin changes the stored set, then raises the static
 * UpdatePinEvent, to which the cells and the day's dialog listen.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The calendar window: this month and the next, with the server's events.</summary>
public sealed class Calendar(UIWindow window) : Panel
{
    /// <summary>
    /// Six rows are the worst case: 31 days that begin on a Saturday need 6 + 31 = 37 cells, more
    /// than the 35 of five rows.
    /// </summary>
    const int WEEK = 7, MAX_WEEKS = 6;

    public readonly record struct UpdatePinData(bool Pinned, CalendarDate Date);

    static readonly IndexedTexts s_months =
        new(2379, "January", "February", "March", "April", "May", "June", "July", "August", "September", "October", "November", "December");

    /// <summary>
    /// Sunday comes first to match DayOfWeek, where Sunday is 0. UpdateCalendar compares these
    /// indices with that enum.
    /// </summary>
    static readonly Caption[] s_weekdays = [T("Sunday"), T("Monday"), T("Tuesday"), T("Wednesday"), T("Thursday"), T("Friday"), T("Saturday")];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Calendar"), static window => new Calendar(window))
    {
        Size = WindowSize.WideAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Calendar)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        var calendar = driver.Open<Calendar>();
        driver.Step(1.5);
        return calendar;
    }

    /// <summary>
    /// The cells in reading order, seven to a row. UpdateCalendar derives the day from the index,
    /// so the order must not change.
    /// </summary>
    readonly List<CalendarDay> _days = [];
    UISwitchSelect _selectField = null!;
    Label[] _dayNames = null!;
    Column _weeks = null!;
    Element _noData = null!;
    /// <summary>
    /// Null until a valid calendar has been read. Later replies that cannot be used leave the
    /// former one in place.
    /// </summary>
    CalendarInfo? _calendarInfo;

    public static Signal<UpdatePinData> UpdatePinEvent { get; } = new();

    /// <summary>The number of rows for a month whose weeks begin on Sunday.</summary>
    public static int GetWeekNumberOfMonth(DateOnly first) => (DateTime.DaysInMonth(first.Year, first.Month) + (int)first.DayOfWeek + WEEK - 1) / WEEK;

    protected override void OnCreate()
    {
        On(PacketCode.CALENDAR_DATA, Open);
        On(PacketCode.CALENDAR_PIN, UpdatePin);
        Listen(window.OnStateChangeEvent, HandleWindowState);
    }

    void HandleWindowState(bool open)
    {
        if (open) SendRequest(PacketCode.CALENDAR_DATA);
        // The month names may be outdated when the window opens again.
        else _selectField.Options = [];
    }

    void Open(InPacket packet)
    {
        // The reply may arrive after the player has closed the window. Filling the selector then
        // would undo the clearing in HandleWindowState.
        if (!window.IsOpen) return;
        if (CalendarInfo.Read(packet) is { } info)
        {
            _calendarInfo = info;
            _selectField.Options = [NameOf(FirstOf(0)), NameOf(FirstOf(1))];
            _selectField.SetSilently(0);
            UpdateCalendar(0);
        }
        _noData.Visible = _calendarInfo is null;
    }

    static Caption NameOf(DateOnly month) => $"{s_months[month.Month - 1]} {month.Year}";

    /// <summary>
    /// Page 0 is the month of today, page 1 the next. AddMonths carries the year: for a today in
    /// December 2030, page 1 is 1 January 2031. Needs _calendarInfo, whose valid date keeps the
    /// year below 9999, so the addition cannot overflow.
    /// </summary>
    DateOnly FirstOf(int page) => new DateOnly(_calendarInfo!.Today.Year, _calendarInfo.Today.Month, 1).AddMonths(page);

    void UpdateCalendar(int page)
    {
        if (_days.Count == 0) AddCells();
        var info = _calendarInfo!;
        var first = FirstOf(page);
        // On the next month's page, -1 matches no column, so no weekday name is highlighted.
        var weekdayOfToday = page == 0 ? (int)first.AddDays(info.Today.Day - 1).DayOfWeek : -1;
        foreach (var (index, cell) in _days.Index())
        {
            // For a month that begins on a Wednesday (3), index 3 gives day 1, while index 0 gives
            // -2 and is cleared as a cell outside the month.
            var day = index - (int)first.DayOfWeek + 1;
            if (day < 1 || day > DateTime.DaysInMonth(first.Year, first.Month))
            {
                cell.ResetData();
                continue;
            }
            var date = CalendarDate.Of(first) with { Day = (byte)day };
            cell.SetDay(date, date == info.Today, info.Pinned.Contains(date), info.GetDayFromData(date));
        }
        foreach (var (index, name) in _dayNames.Index()) name.Color = index == weekdayOfToday ? Theme.Amber : Theme.Ash;
        // Hides the rows that the month does not reach. For 30 days from a Monday, (30 + 1 + 6) /
        // 7 gives 5, so the sixth row is hidden. The rows must be the only children of _weeks.
        foreach (var (index, week) in _weeks.Node.Children.Index()) week.Active = index < GetWeekNumberOfMonth(first);
    }

    void UpdatePin(InPacket packet)
    {
        var pin = new UpdatePinData(packet.GetBool(), CalendarDate.Read(packet));
        // The set is changed even if the date is on the other page, because its cell reads the pin
        // from here when that page is drawn. An answer may also come before any calendar is
        // stored.
        if (pin.Pinned) _calendarInfo?.Pinned.Add(pin.Date);
        else _calendarInfo?.Pinned.Remove(pin.Date);
        UpdatePinEvent.Invoke(pin);
    }

    void AddCells()
    {
        for (var index = 0; index < WEEK * MAX_WEEKS; index++) _days.Add(new() { Name = $"{index}", Grow = 1 });
        foreach (var week in _days.Chunk(WEEK)) _weeks.Add(new Row { Grow = 1, Gap = Theme.Gap, AlignChildren = Align.Stretch, Children = week });
    }

    protected override Element Layout()
    {
        _dayNames = [.. s_weekdays.Select(static name => new Label(name) { Look = Look.Value.In(Theme.Ash), Grow = 1, Lines = 1, TextAlign = Align.Centre })];
        return new Column
        {
            Gap = Theme.Gap,
            Children =
            [
                new Stack
                {
                    Children =
                    [
                        _selectField = new UISwitchSelect { Width = 264, Place = Place.On(Corner.Centre), Loops = false, Changed = UpdateCalendar },
                        new Remark(Icon.Mouse, T("Click a day to read what it brings.")) { Place = Place.On(Corner.Right) },
                    ],
                },
                new Row { Gap = Theme.Gap, Height = 27, Children = _dayNames },
                new Stack
                {
                    Grow = 1,
                    Children = [_weeks = new Column { Gap = Theme.Gap }, _noData = new EmptyState(Icon.Calendar, T("Nothing is planned")) { Visible = false }],
                },
            ],
        };
    }
}
