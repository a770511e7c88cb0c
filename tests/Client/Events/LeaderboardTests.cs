using Talveria.Client.Events;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class LeaderboardTests
{
    /// <summary>Indexes in the list of leaderboards.</summary>
    const int TOURNAMENTS = 3, FIRST_BATTLE = 4;

    static List<string> Names(Locator board) => [.. board.Find<Rows<LeaderboardTableRowData>>("_rows").Models.Select(static row => row.ValuesData[0])];

    static (uint Board, uint FilterA, uint FilterB, int Page) LastRequest(TestGame game)
    {
        var packet = game.LastSent(PacketCode.LEADERBOARD_TABLE_DATA);
        return (packet.GetUInt32(), packet.GetUInt32(), packet.GetUInt32(), packet.GetInt32());
    }

    [Fact]
    public void Players_are_ranked_by_level_tournaments_and_battles()
    {
        const int PLAYERS = 1;

        using var game = TestGame.InTown();
        var name = game.Player.Character.Name;
        // Companions fight at the player's level, but are ranked by their own.
        game.Realm.Get<Companions>().Join(game.Realm.World.SimulatedPlayersInTown.Single(static person => person.Name == "Vedra"), game.Player);
        var board = game.Open<UiLeaderboard>();
        game.Step(0.5);
        Assert.Equal("Vedra", Names(board)[0]);
        // All fourteen simulated players rank higher.
        Assert.StartsWith($"15 {name}", board.Text("_playerExtraRow"));

        // The second page has the player's row with the new level, which also replaces the row below the table.
        game.Command("level 15");
        board.Find<Pager>("_page").PageRequested!(2);
        game.Step(0.3);
        Assert.Equal(name, Names(board)[^1]);
        Assert.EndsWith(" 15", board.Text("_playerExtraRow"));

        board.Find<UiFilter>("_filterB").Selected = PLAYERS;
        game.Step(0.3);
        Assert.Equal((Board: 0u, FilterA: 0u, FilterB: (uint)PLAYERS, Page: 1), LastRequest(game));
        Assert.Equal([name], Names(board));

        // Anwen spawns only for fights of the Keelwardens guild, but is always ranked.
        Tally.Of(game.Realm, null, "Anwen").Cups = 1;
        var tournaments = board.Node.All<ListRow>()[TOURNAMENTS];
        game.Click(tournaments);
        game.Step(0.3);
        Assert.Equal(["Anwen"], Names(board));

        // The battle leaderboards look up their records by event name.
        foreach (var battle in game.Realm.All<EventAnswers>().Where(static one => one.Listing?.Tab == EventListing.BATTLES))
            game.Player.Character.GetSaved<EventRecord>().Of(battle.Name).Points = 1200;
        var battleRows = board.Node.All<ListRow>().Skip(FIRST_BATTLE).ToList();
        foreach (var row in battleRows)
        {
            game.Click(row);
            game.Step(0.3);
            Assert.Equal([name], Names(board));
            Assert.Equal(0, board.Find<UiFilter>("_filterB").Selected);
        }
    }

    [Fact]
    public void The_first_leaderboard_is_requested_once_and_malformed_tables_are_handled()
    {
        using var game = TestGame.InTown();
        game.IgnoredCodes.UnionWith([PacketCode.LEADERBOARD_OPEN, PacketCode.LEADERBOARD_SELECT, PacketCode.LEADERBOARD_TABLE_DATA]);
        var board = game.Open<UiLeaderboard>();
        game.Receive(PacketCode.LEADERBOARD_OPEN, static packet => packet.AddUInt32(7).AddString("Seven").AddUInt32(3).AddString("Three"));
        game.Step(0.3);
        Assert.Equal(1, game.CountSent(PacketCode.LEADERBOARD_SELECT));
        Assert.Equal(7u, game.LastSent(PacketCode.LEADERBOARD_SELECT).GetUInt32());

        // Two columns, an empty first filter, no second filter, no row for the player, and a note.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(2).AddString("#").AddString("Who")
            .AddBool(true).AddUInt32(0).AddBool(false).AddBool(false).AddString("Small print"));
        // Page 1 of 1 with two rows: place 4 has two cells too many, place 5 has the right number.
        game.Receive(PacketCode.LEADERBOARD_TABLE_DATA, static packet => packet.AddInt32(1).AddInt32(1).AddUInt8(2)
            .AddInt32(4).AddBool(true).AddUInt8(3).AddString("Ann").AddString("too").AddString("many").AddInt32(5).AddBool(false).AddUInt8(1).AddString("Bob"));
        Assert.Equal("4 Ann 5 Bob", board.Text("_rows"));

        // Without an entry for everyone (ID 0), nothing is preselected, and the first entry can be selected.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(2).AddString("#").AddString("Who")
            .AddBool(true).AddUInt32(2).AddUInt32(8).AddString("Elves").AddUInt32(9).AddString("Knights").AddBool(false).AddBool(false).AddString(""));
        var filter = board.Find<UiFilter>("_filterA");
        Assert.Equal(-1, filter.Selected);
        filter.Selected = 0;
        Assert.Equal((Board: 7u, FilterA: 8u, FilterB: 0u, Page: 1), LastRequest(game));

        // A table with forty columns is hidden.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(40));
        Assert.DoesNotContain("Small print", board.Texts);
        game.Receive(PacketCode.LEADERBOARD_OPEN, static _ => { });
        Assert.Contains("No leaderboards right now", board.Texts);
    }
}
