/*
 * Checks the event calendar: its layout by month, the pinning of days, the gifts for deeds on
 * pinned days, and its handling of bad data or missing images. The tests set RealTime to a fixed
 * date, mostly through Open, because both the marked day and the right to a gift depend on it.
 * Pins and gifts are read from the character's saved diary and mailbox, so they are checked apart
 * from what the window shows.
 */
using Talveria.Client.Events;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class CalendarTests
{
    /// <summary>The cells of 25 and 26 December 2026. The month begins in the third cell.</summary>
    const string THE_25TH = "_weeks/26", THE_26TH = "_weeks/27";

    /// <summary>
    /// The clock is replaced before the window opens, because the calendar starts with the current
    /// month. The new clock stands still: it gives the same date however long the game runs.
    /// </summary>
    static Locator Open(TestGame game, int year, int month, int day)
    {
        RealTime.ReplaceClock(() => new(year, month, day));
        var calendar = game.Open<Calendar>();
        game.Step(0.5);
        return calendar;
    }

    static List<CalendarDay> Cells(Locator calendar) => calendar.Shown<CalendarDay>();

    /// <summary>
    /// Weeks begin on Sunday. February 2026 starts in cell 0 and its 28 days fill 4 rows. August
    /// starts in cell 6, and 6 + 31 = 37 cells need 6 rows. December starts in cell 2, needs 33
    /// cells and so 5 rows, and its next month lies in another year.
    /// </summary>
    [Theory]
    [InlineData(2026, 2, 0, 4, "March 2026")]
    [InlineData(2026, 8, 6, 6, "September 2026")]
    [InlineData(2026, 12, 2, 5, "January 2027")]
    public void Months_have_the_right_rows_and_only_the_current_one_marks_today(int year, int month, int firstCell, int rows, string next)
    {
        using var game = TestGame.InTown();
        var calendar = Open(game, year, month, 10);
        var cells = Cells(calendar);
        Assert.Equal((7 * rows, firstCell), (cells.Count, cells.FindIndex(static cell => cell.Date is not null)));
        Assert.Equal(10, Assert.Single(cells, static cell => cell.IsToday).Date!.Value.Day);

        calendar.Click("_selectField/_next");
        Assert.Equal(next, calendar.Text("_selectField"));
        Assert.DoesNotContain(Cells(calendar), static cell => cell.IsToday);
    }

    [Fact]
    public void A_pinned_day_is_saved_and_its_gift_is_sent_once()
    {
        using var game = TestGame.InTown();
        var calendar = Open(game, 2026, 12, 26).Click(THE_26TH);
        var pin = game.Step(0.5).Locate<CalendarWindowInfo>().Find<Button>("_buttonPin");
        // The day is not pinned yet, so this duel earns no gift.
        game.Player.Report(Deed.DUEL);
        game.Click(pin);
        game.Step(4);
        Assert.True(calendar.Find<CalendarDay>(THE_26TH).IsPinned);
        // The button is disabled for five seconds after each use.
        Assert.False(pin.Interactable);
        // Six seconds have now passed since the click, one more than the button stays disabled.
        game.Step(2);
        Assert.True(pin.Interactable);
        // Pinning the day does not reward the duel that was reported before.
        Assert.Equal(0, Gifts());

        // Past days cannot be pinned.
        game.PressKey(Key.Escape);
        calendar.Click(THE_25TH);
        var past = game.Step(0.5).Locate<CalendarWindowInfo>();
        Assert.Contains("This day is over. Pin one that is still to come.", past.Texts);
        past.Click("_buttonPin").Driver.Step(0.5);
        // The click on the past day has changed nothing: the 26th is still the only pin.
        Assert.Equal(new DateOnly(2026, 12, 26), Assert.Single(game.Player.Character.GetSaved<CalendarAnswers.Diary>().Pins));

        // After the restart the pin can only come from saved data. Two duels follow, and the
        // second must not earn another gift.
        game.Restart();
        Assert.True(Open(game, 2026, 12, 26).Find<CalendarDay>(THE_26TH).IsPinned);
        game.Player.Report(Deed.DUEL);
        game.Player.Report(Deed.DUEL);
        Assert.Equal(1, Gifts());

        int Gifts() => game.Player.Character.GetSaved<MailAnswers.Mailbox>().Mails.Count(static mail => mail.Letter.Subject == "Duels");
    }

    [Theory]
    [InlineData(27, "siege", "Crown Feast")]
    [InlineData(23, "beacons", "Beacon Feast")]
    public void A_guild_war_that_is_won_on_its_pinned_day_earns_a_gift(int day, string name, string title)
    {
        using var game = TestGame.InTown();
        // The clock must be set before the pin is added, as the pin takes its date from it. The
        // pin goes straight into the diary, because the window is tested elsewhere.
        RealTime.ReplaceClock(() => new(2026, 12, day));
        game.Player.Character.GetSaved<CalendarAnswers.Diary>().Pins.Add(RealTime.Date);
        game.Command($"event {name}").Step(4).Command("verdict won").Step(1);
        Assert.Single(game.Player.Character.GetSaved<MailAnswers.Mailbox>().Mails, mail => mail.Letter.Subject == title);
    }

    [Fact]
    public void A_day_shows_its_events_in_turn_even_if_their_images_fail_to_load()
    {
        using var game = TestGame.InTown();
        // Enough failures to cover the images requested here. The change from one event to the
        // next and the end of the spinners must not depend on a successful download.
        game.Realm.Web.RequestsToFail = 100;
        var calendar = Open(game, 2026, 12, 26);
        Assert.Equal("Games 26", calendar.Text(THE_26TH));
        game.Step(6);
        Assert.Equal("Duels 26", calendar.Text(THE_26TH));
        Assert.DoesNotContain(calendar.Node.All<Spinner>(), static spinner => spinner.IsOn);
        // Five days share this image.
        Assert.Single(game.Realm.Web.Requests, static path => path.EndsWith("CalendarTide"));
    }

    /// <summary>
    /// The first two rows hold dates that don't exist, month 13 and 30 February. The third has a
    /// valid date but announces zero years.
    /// </summary>
    [Theory]
    [InlineData(13, 1, 1)]
    [InlineData(2, 30, 1)]
    [InlineData(2, 1, 0)]
    public void An_invalid_date_or_a_calendar_without_years_counts_as_no_data(byte month, byte day, byte years)
    {
        using var game = TestGame.InTown();
        game.IgnoredCodes.Add(PacketCode.CALENDAR_DATA);
        var calendar = game.Open<Calendar>();
        game.Receive(PacketCode.CALENDAR_DATA, packet => packet.AddUInt16(2026).AddUInt8(month).AddUInt8(day).AddUInt8(years).AddUInt16(2026).AddUInt8(0));
        Assert.Contains("Nothing is planned", calendar.Texts);
    }
}
