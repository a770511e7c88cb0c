using Talveria.Client.Events;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class LeaderboardTests
{
    /// <summary>The boards of tournaments and of the first battle, by their places in the list.</summary>
    const int TOURNAMENTS = 3, FIRST_BATTLE = 4;

    static List<string> Names(Sight board) => [.. board.Find<Rows<LeaderboardTableRowData>>("_rows").Models.Select(static row => row.ValuesData[0])];

    static (uint Board, uint FilterA, uint FilterB, int Page) LastAsked(TestGame game)
    {
        var packet = game.LastSent(PacketCode.LEADERBOARD_TABLE_DATA);
        return (packet.GetUInt32(), packet.GetUInt32(), packet.GetUInt32(), packet.GetInt32());
    }

    [Fact]
    public void The_player_is_ranked_among_the_town_by_level_and_by_what_was_won()
    {
        const int PLAYERS = 1;

        using var game = TestGame.InTown();
        var name = game.Player.Character.Name;
        // As a companion, Vedra fights at the player's level. The ranking still goes by Vedra's own, which is higher.
        game.Realm.Get<Companions>().Join(game.Realm.World.Townsfolk.Single(static person => person.Name == "Vedra"), game.Player);
        var board = game.Open<UiLeaderboard>();
        game.Step(0.5);
        Assert.Equal("Vedra", Names(board)[0]);
        // The player comes after the fourteen people of the town.
        Assert.StartsWith($"15 {name}", board.Text("_playerExtraRow"));

        // The second page names the player with the new level, so the line below the table takes that over.
        game.Command("level 15");
        board.Find<Pager>("_page").Wanted!(2);
        game.Step(0.3);
        Assert.Equal(name, Names(board)[^1]);
        Assert.EndsWith(" 15", board.Text("_playerExtraRow"));

        board.Find<UiFilter>("_filterB").Selected = PLAYERS;
        game.Step(0.3);
        Assert.Equal((Board: 0u, FilterA: 0u, FilterB: (uint)PLAYERS, Page: 1), LastAsked(game));
        Assert.Equal([name], Names(board));

        // Anwen is in the world only while the Keelwardens fight, but the ranking of tournaments lists such people at any time.
        Tally.Of(game.Realm, null, "Anwen").Cups = 1;
        var tournaments = board.Node.All<ListRow>()[TOURNAMENTS];
        game.Click(tournaments);
        game.Step(0.3);
        Assert.Equal(["Anwen"], Names(board));

        // The boards of the battles find their records by the events' names.
        foreach (var battle in game.Realm.All<EventAnswers>().Where(static one => one.Listing?.Tab == EventListing.BATTLES))
            game.Player.Character.Kept<EventRecord>().Of(battle.Name).Points = 1200;
        var battles = board.Node.All<ListRow>().Skip(FIRST_BATTLE).ToList();
        foreach (var row in battles)
        {
            game.Click(row);
            game.Step(0.3);
            Assert.Equal([name], Names(board));
            Assert.Equal(0, board.Find<UiFilter>("_filterB").Selected);
        }
    }

    [Fact]
    public void The_first_of_the_list_is_asked_for_once_and_odd_tables_do_no_harm()
    {
        using var game = TestGame.InTown();
        game.Unanswered.UnionWith([PacketCode.LEADERBOARD_OPEN, PacketCode.LEADERBOARD_SELECT, PacketCode.LEADERBOARD_TABLE_DATA]);
        var board = game.Open<UiLeaderboard>();
        game.Receive(PacketCode.LEADERBOARD_OPEN, static packet => packet.AddUInt32(7).AddString("Seven").AddUInt32(3).AddString("Three"));
        game.Step(0.3);
        Assert.Equal(1, game.CountSent(PacketCode.LEADERBOARD_SELECT));
        Assert.Equal(7u, game.LastSent(PacketCode.LEADERBOARD_SELECT).GetUInt32());

        // Two columns, a first filter without entries, no second filter, no line of the player's own, and a note.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(2).AddString("#").AddString("Who")
            .AddBool(true).AddUInt32(0).AddBool(false).AddBool(false).AddString("Small print"));
        // The only page has two rows: the fourth place has two cells too many, and the fifth is as it should be.
        game.Receive(PacketCode.LEADERBOARD_TABLE_DATA, static packet => packet.AddInt32(1).AddInt32(1).AddUInt8(2)
            .AddInt32(4).AddBool(true).AddUInt8(3).AddString("Ann").AddString("too").AddString("many").AddInt32(5).AddBool(false).AddUInt8(1).AddString("Bob"));
        Assert.Equal("4 Ann 5 Bob", board.Text("_rows"));

        // With no entry for everyone the filter shows no choice, and its first entry can be chosen.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(2).AddString("#").AddString("Who")
            .AddBool(true).AddUInt32(2).AddUInt32(8).AddString("Elves").AddUInt32(9).AddString("Knights").AddBool(false).AddBool(false).AddString(""));
        var filter = board.Find<UiFilter>("_filterA");
        Assert.Equal(-1, filter.Selected);
        filter.Selected = 0;
        Assert.Equal((Board: 7u, FilterA: 8u, FilterB: 0u, Page: 1), LastAsked(game));

        // A table of forty columns is not shown.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(40));
        Assert.DoesNotContain("Small print", board.Texts);
        game.Receive(PacketCode.LEADERBOARD_OPEN, static _ => { });
        Assert.Contains("No leaderboards right now", board.Texts);
    }
}
