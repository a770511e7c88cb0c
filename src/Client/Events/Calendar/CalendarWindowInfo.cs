/*
 * Lists what is planned for a clicked day, and lets the player pin or unpin it. CalendarDay calls
 * Open with the date, its pin and its events. A click on the pin button only sends the date; the
 * new state comes with the server's answer, which reaches UpdatePin through
 * Calendar.UpdatePinEvent and starts the cooldown.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The events of one day, and the button that pins it.</summary>
public sealed class CalendarWindowInfo(UIWindow window) : Panel
{
    /// <summary>By the rules of the game, seconds for which the pin button stays disabled after an answer.</summary>
    const double PIN_COOLDOWN = 5;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Calendar"), static window => new CalendarWindowInfo(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        var days = driver.Open<Calendar>().Node;
        // Index 13 is the last cell of the second row. It lies inside the month whatever the first
        // weekday is: day 14 if the month begins on a Sunday, day 8 if on a Saturday.
        driver.Step(1).Click(days.All<CalendarDay>().ElementAt(13));
        return driver.Step(1).Locate<CalendarWindowInfo>();
    }

    Rows<CalendarInfo.Event> _events = null!;
    Button _buttonPin = null!;
    /// <summary>
    /// The day on show. It is sent with the pin request and compared with the answers.
    /// </summary>
    CalendarDate _date;

    protected override void OnCreate() => Listen(Calendar.UpdatePinEvent, UpdatePin);

    public void Open(CalendarDate date, bool isPinned, List<CalendarInfo.Event> events)
    {
        // Ends a cooldown left from the day shown before. That routine can then no longer enable
        // the button, so it is done here.
        StopRoutines();
        _date = date;
        _buttonPin.Interactable = true;
        window.Title = T(2391, "Events of {0}", $"{date.Day}-{date.Month}-{date.Year}");
        _events.Fill(events);
        ShowPin(isPinned);
    }

    void OnClickPin() => Request.Send(_buttonPin, OutPacket.Create(PacketCode.CALENDAR_PIN, _date.Write));

    void UpdatePin(Calendar.UpdatePinData pin)
    {
        // The signal is raised for all pin answers, so those for another day, or for a closed
        // window, must not change the button.
        if (pin.Date != _date || !window.IsOpen) return;
        ShowPin(pin.Pinned);
        Run(CooldownC());
    }

    IEnumerator<Wait> CooldownC()
    {
        _buttonPin.Interactable = false;
        yield return Wait.RealSeconds(PIN_COOLDOWN);
        _buttonPin.Interactable = true;
    }

    void ShowPin(bool isPinned)
    {
        _buttonPin.IsActive = isPinned;
        // The caption names what a click will do, not the present state.
        _buttonPin.Caption = isPinned ? T("Unpin") : T("Pin this day");
    }

    static Card CardOf(CalendarInfo.Event planned)
    {
        // Stays hidden until a sprite arrives, so an event without a picture shows only its text.
        var picture = new Picture { Size = (42, 42), Visible = false };
        if (planned.UrlImage != "") WebPictures.Load(planned.UrlImage, ShowPicture);
        var heading = new Row { Gap = Theme.WideGap, Children = [picture, new Label(planned.Title) { Look = Look.Name, Grow = 1 }] };
        return new(heading, new Label(planned.Desc));

        void ShowPicture(Sprite? sprite)
        {
            // The list may have been filled for another day before the picture arrived.
            if (picture.IsDestroyed) return;
            picture.Sprite = sprite;
            picture.Visible = sprite is not null;
        }
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new ScrollView { MaxHeight = 420, Children = [_events = new(CardOf) { Gap = Theme.Gap }] },
            new Footer(new Button(Phrase.Close) { Clicked = window.Hide }, _buttonPin = new Button(Icon.Pin, T("Pin this day")) { Clicked = OnClickPin })
            {
                HasEqualWidths = true,
            },
        ],
    };
}
