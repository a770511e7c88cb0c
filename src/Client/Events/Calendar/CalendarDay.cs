/*
 * Shows one day of the month grid and cycles through its events. Calendar calls SetDay or
 * ResetData whenever it draws a page, so a cell changes its date many times. Pictures load from
 * the web and may arrive late, so Load checks that the cell still shows the same day. With two or
 * more events, Rotate starts the AnimEventC routine, which fades from one to the next.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>A cell of the calendar, which shows the events of its day in turn.</summary>
public sealed class CalendarDay : Tile
{
    const double FADE = 0.5, HOLD = 5;

    readonly Picture _bannerImage = new() { KeepsAspectRatio = false, Corner = Theme.Corner, Place = Place.Fill() };
    readonly Picture _eventImage = new() { Size = (48, 48), Place = Place.On(Corner.TopRight, 9, 6) };
    readonly Label _dayText = new() { Look = Look.Strong.OnScene, Lines = 1 };
    readonly Label _eventText = new() { Look = Look.Text.OnScene, Lines = 1, Place = Place.Along(Corner.Bottom, (9, 0, 3, 3)) };
    readonly Glyph _pinnedImage = new(Icon.Pin, 15) { Color = Theme.Amber };
    readonly Stack _event;
    /// <summary>
    /// Also identifies the content for which a picture was requested, see Load.
    /// </summary>
    CalendarInfo.Day? _day;
    /// <summary>
    /// One slot for each event of the day, null until its picture arrives. The length decides
    /// whether the events rotate.
    /// </summary>
    Sprite?[] _pictures = [];
    int _currentEvent;

    public CalendarDay()
    {
        Padding = 0;
        Add(_bannerImage);
        _event = Add(new Stack { Children = [_eventImage, _eventText] });
        Add(new Row { Gap = Theme.Gap, Place = Place.At(9, 3), Children = [_dayText, _pinnedImage] });
    }

    /// <summary>Null for a cell outside the month.</summary>
    public CalendarDate? Date { get; private set; }
    public bool IsPinned => _pinnedImage.Visible;

    /// <summary>Today's cell has the highlight of a card with something to claim.</summary>
    public bool IsToday => IsClaimable;

    protected override void OnCreate() => Listen(Calendar.UpdatePinEvent, pin => { if (pin.Date == Date) _pinnedImage.Visible = pin.Pinned; });

    /// <summary>Restarts the rotation of events, which stops when the cell is hidden.</summary>
    protected override void OnEnable()
    {
        base.OnEnable();
        Rotate();
    }

    public void ResetData()
    {
        // The rotation must stop before _pictures is emptied, because AnimEventC takes a remainder
        // by its length.
        StopRoutines();
        Date = null;
        _day = null;
        _pictures = [];
        _currentEvent = 0;
        Clicked = null;
        IsClaimable = false;
        Alpha = .5f;
        _dayText.Text = "";
        _eventText.Text = "";
        _bannerImage.Sprite = null;
        _eventImage.Sprite = null;
        _pinnedImage.Visible = false;
        Redraw();
    }

    public void SetDay(CalendarDate date, bool isToday, bool isPinned, CalendarInfo.Day? day)
    {
        // Clears what the former date left behind, since the early returns below skip the banner,
        // the events and the click for days that lack them.
        ResetData();
        Date = date;
        _day = day;
        IsClaimable = isToday;
        Alpha = 1;
        _dayText.Text = $"{date.Day}";
        var color = day is null ? Theme.Smoke : Theme.Bone;
        _dayText.Color = isToday ? Theme.Amber : color;
        if (day is null) return;

        _pinnedImage.Visible = isPinned;
        Load(day, day.UrlDecoration, banner => _bannerImage.Sprite = banner);
        if (day.Events.Count == 0) return;

        // Allocated before the loads start, because their callbacks write into it by index.
        _pictures = new Sprite?[day.Events.Count];
        foreach (var (id, one) in day.Events.Index()) Load(day, one.UrlImage, picture => SetEventTexture(id, picture));
        // IsPinned is read at the click, so the dialog gets a pin that was changed after the cell
        // was drawn.
        Clicked = () => UIWindow.Open<CalendarWindowInfo>(this)?.Open(date, IsPinned, day.Events);
        ShowEvent(0);
        Rotate();
    }

    void Load(CalendarInfo.Day day, string url, Action<Sprite?> arrived)
    {
        // Drops a picture if the cell was destroyed or given another day in the meantime. A newly
        // read calendar has new Day objects, so pictures requested for the old one are dropped
        // too.
        if (url != "") WebPictures.Load(url, sprite => { if (!IsDestroyed && ReferenceEquals(day, _day)) arrived(sprite); });
    }

    void SetEventTexture(int id, Sprite? picture)
    {
        _pictures[id] = picture;
        // A picture for an event that is not on show waits in its slot until ShowEvent reaches it.
        if (id == _currentEvent) _eventImage.Sprite = picture;
    }

    void ShowEvent(int id)
    {
        _currentEvent = id;
        _eventText.Text = _day!.Events[id].Title;
        _eventImage.Sprite = _pictures[id];
    }

    void Rotate()
    {
        StopRoutines();
        // The former rotation may have been stopped in the middle of a fade, which would leave the
        // event half transparent.
        _event.Alpha = 1;
        // On a layer of its own, an event fades without redrawing the whole window.
        _event.OwnLayer = _pictures.Length > 1;
        if (_pictures.Length > 1) Run(AnimEventC());
    }

    IEnumerator<Wait> AnimEventC()
    {
        // Runs until StopRoutines ends it. The text and picture change while the event is
        // invisible. Each turn takes 0.5 + 5 + 0.5 = 6 seconds, and with three events the indices
        // go 0, 1, 2, 0.
        while (true)
        {
            yield return Wait.Seconds(HOLD);
            yield return Wait.End(Tween(FADE, t => _event.Alpha = 1 - t));
            ShowEvent((_currentEvent + 1) % _pictures.Length);
            yield return Wait.End(Tween(FADE, t => _event.Alpha = t));
        }
    }

    protected override void Draw(Painter painter)
    {
        // Days without data from the server are drawn flat, not raised.
        if (_day is null) DrawBackground(painter);
        else base.Draw(painter);
    }
}
