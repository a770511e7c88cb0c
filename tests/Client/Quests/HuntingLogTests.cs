/*
 * Tests the window of the hunting log: its table, the choice of map, private logs and late
 * answers. Some tests let the realm record a hunt, others use ReceiveMonth to send the client a
 * month with known numbers. Rows turns the texts of the table into rows, and the constants name
 * the columns. Log only looks for the window, so a test must first open it with the H key, a click
 * or a command, and then step the game until the answers are there.
 */
using Talveria.Client.Quests;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class HuntingLogTests : IDisposable
{
    /// <summary>Columns of the table.</summary>
    const int TIME = 2, DAMAGE = 3, KILLS = 6, EXPERIENCE = 7;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Locator Log => _game.Locate<UIHuntingLog>();

    /// <summary>The texts of the table, row by row.</summary>
    string[][] Rows
    {
        get
        {
            const int COLUMNS = 8;

            // The copy of the locator points at the table alone, so headings and buttons are not
            // counted. Chunk relies on one text per cell: a missing one would shift all cells
            // after it.
            var table = Log with { Node = Log.Find<Element>("_tableRows").Node };
            return [.. table.Texts.Chunk(COLUMNS)];
        }
    }

    /// <summary>Sends a log for April, which has 30 days.</summary>
    void ReceiveMonth(uint owner, params (byte Day, int Level, int Seconds, long Damage)[] days) =>
        _game.Receive(PacketCode.HUNTING_LOG_GET_MAP, packet =>
        {
            packet.AddUInt8(0).AddUInt32(owner).AddUInt16(TestGame.SNOW).AddUInt8(30).AddUInt16(2031).AddUInt8(4).AddUInt8(20);
            // Only these four values differ from day to day. The last four columns are the same in
            // each row: 2, 3, 4 kills and 5,000 experience.
            foreach (var (day, level, seconds, damage) in days)
                packet.AddUInt8(day).AddInt32(level).AddInt32(seconds).AddInt64(damage).AddInt64(2).AddInt64(3).AddInt32(4).AddInt64(5000);
        });

    [Fact]
    public void The_log_records_the_hunt_and_survives_a_restart()
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 72, 126);
        var burr = _game.Attack();
        var life = _game.Realm.World.Find(burr.ID)!.MaxLife;
        _game.WaitUntil(() => !burr.IsLive, 40);
        // Read before "gain 5", so the log must show exactly this number and not the later
        // experience.
        var experience = _game.Player.Character.Experience;
        // The hunt ends ten seconds after the last hit. Later experience is not logged.
        _game.Step(11);
        _game.Command("gain 5");

        _game.Restart();
        _game.Click("HuntButtonsDock/HuntingLog");
        var day = Assert.Single(Rows);
        Assert.NotEqual("00:00:00", day[TIME]);
        // The damage need not equal the creature's life exactly, so anything up to twice the life
        // is accepted.
        Assert.InRange(int.Parse(day[DAMAGE]), life, 2 * life);
        Assert.Equal("1", day[KILLS]);
        Assert.Equal($"{experience}", day[EXPERIENCE]);

        // The log opens on the map of the last hunt.
        _game.PressKey(Key.H);
        _game.Command("peace").Warp(TestGame.SNOW, 52, 118);
        // Books seven kills on this map without a fight. The first map has one kill, so a 7 in the
        // table proves that the log has changed maps.
        _game.Realm.Get<HuntingLogAnswers>().RecordManagerHunt(_game.Player.Person!, 1, 7, 70);
        _game.PressKey(Key.H);
        _game.Step(0.5);
        Assert.Equal("7", Assert.Single(Rows)[KILLS]);

        // Gaining a level does not change the selected map.
        var maps = Log.Find<DropDown>("_selectField");
        maps.Selected = 0;
        _game.Step(0.5);
        _game.Command("level 9").Step(0.5);
        Assert.Equal(0, maps.Selected);

        Log.Click("_huntingPrivacyToggle");
        // The click was made in the client, but the check reads the realm's saved book.
        Assert.False(_game.Player.Character.GetSaved<HuntingLogAnswers.Book>().IsOpen);
    }

    [Fact]
    public void A_log_that_is_closed_before_the_answer_arrives_stays_closed()
    {
        _game.IgnoredCodes.Add(PacketCode.HUNTING_LOG);
        _game.PressKey(Key.H);
        _game.PressKey(Key.H);
        _game.Step(Request.TIMEOUT + 1);
        // Both packets are the same, so the client has to remember the request that was cancelled.
        // The first packet is taken as its late answer, the second as the server's own wish.
        ReceiveOwnLog();
        Assert.False(TestGame.IsOpen<UIHuntingLog>());

        // The server can also open the log without a request.
        ReceiveOwnLog();
        Assert.True(TestGame.IsOpen<UIHuntingLog>());

        void ReceiveOwnLog() =>
            _game.Receive(PacketCode.HUNTING_LOG, static packet => packet.AddUInt8(0).AddUInt32(UserManager.Index).AddBool(true));
    }

    [Fact]
    public void Days_are_sorted_stably_and_show_totals_or_values_per_second()
    {
        _game.PressKey(Key.H);
        _game.Step(0.3);
        // 90,061 seconds are a day, an hour, a minute and a second. The time column omits whole days.
        ReceiveMonth(UserManager.Index, (17, 9, 90_061, 1_234_567), (3, 9, 100, 250), (31, 1, 1, 1), (8, 12, 0, 7));
        Assert.Equal(["17/04/2031", "9", "01:01:01", "1,234,567", "2", "3", "4", "5,000"], Rows[2]);
        // A click on the current column reverses the order, while a click on another column keeps
        // the direction. The 3rd and the 17th both have level 9 and stay in date order either way.
        foreach (var (column, order) in ((int, string)[])[(0, "17 08 03"), (1, "08 03 17"), (1, "03 17 08"), (0, "03 08 17")])
        {
            Log.Click($"_head/{column}");
            Assert.Equal(order, string.Join(' ', Rows.Select(static row => row[0][..2])));
        }
        Log.Click("_huntingShowAccumulatedToggle");
        // 250 damage in 100 seconds are 2.50 per second. The next row has 7 damage in zero seconds
        // and must show 0.00 instead of an infinite value.
        Assert.Equal("2.50", Rows[0][DAMAGE]);
        Assert.Equal("0.00", Rows[1][DAMAGE]);
    }

    [Fact]
    public void The_log_ignores_data_of_other_players_and_hides_private_logs()
    {
        _game.Command("log Maedra");
        var shown = Rows;
        // The window shows another player's log now, so a month that belongs to the player must
        // not replace it.
        ReceiveMonth(UserManager.Index, (1, 1, 1, 1));
        Assert.Equal(shown, Rows);
        Assert.False(Log.Find<CheckBox>("_huntingPrivacyToggle").Visible);

        _game.Sent.Clear();
        Assert.Contains("This log is closed", _game.Command("log Corrin").Locate<UIHuntingLog>().Texts);
        Assert.Equal(0, _game.CountSent(PacketCode.HUNTING_LOG_GET_MAP));

        _game.IgnoredCodes.Add(PacketCode.HUNTING_LOG_GET_MAP);
        _game.Receive(PacketCode.HUNTING_LOG, static packet => packet.AddUInt8(0).AddUInt32(UserManager.Index).AddBool(true));
        // The player's own log follows a closed one, and its month never arrives. The table must
        // not keep the message of the closed log.
        Assert.Equal("Nothing was hunted on this map this month", Log.Text("_tableRows"));
    }

    [Fact]
    public void The_log_of_another_player_opens_on_the_map_of_their_last_hunt()
    {
        var maedra = _game.Realm.World.Find("Maedra")!;
        _game.Warp(maedra.Map.Number, maedra.Place.X, maedra.Place.Y);
        _game.PressKey(Key.H);
        _game.Step(0.5);
        // Loads the player's own month first, so the next log has to replace both the owner and
        // the selected map.
        ReceiveMonth(UserManager.Index, (1, 1, 1, 1));
        _game.Command("log Maedra").Step(0.5);
        Assert.Equal("Maedra", Log.Text("_playerName"));
        var maps = Log.Find<DropDown>("_selectField");
        Assert.Equal($"{_game.Realm.World.NameOf(TestGame.HUNTING_GROUND)}", $"{maps.Options[maps.Selected]}");

        // The names of players out of view are unknown.
        _game.Warp(TestGame.SNOW, 52, 118);
        _game.Command("log Odrec").Step(0.5);
        Assert.Equal("", Log.Text("_playerName"));
    }

    [Fact]
    public void The_players_own_log_is_still_accessible_after_a_reconnect()
    {
        _game.PressKey(Key.H);
        _game.Step(0.3);
        _game.CutConnection();
        _game.AwaitReconnect();
        _game.PressKey(Key.H);
        _game.Step(0.5);
        var maps = Log.Find<DropDown>("_selectField");
        // Picks whichever entry is not selected, so the selection really changes and the log has
        // to load another map.
        maps.Selected = maps.Selected == 0 ? 1 : 0;
        _game.Step(0.5);
        Assert.DoesNotContain("This log is closed", Log.Texts);
    }

    /// <summary>
    /// The results are not only powers of ten: 101 gives 250 and 500 gives 750. The limits 100 and
    /// 1000 stay as they are, but 750 goes up to 1000. A negative value gives -1.
    /// </summary>
    [Fact]
    public void The_graphs_scale_ends_at_a_round_number() => Assert.Equal(
        [-1, 100, 100, 250, 750, 1000, 1000, 7500], ((float[])[-3, 0, 100, 101, 500, 750, 1000, 7499]).Select(UIHuntingLog.ClosestPowerOfTen));
}
