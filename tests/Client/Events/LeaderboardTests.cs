using Talveria.Client.Events;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class LeaderboardTests
{
    static List<string> Places(Sight board) => [.. board.Find<Rows<LeaderboardTableRowData>>("_rows").Models.Select(static row => row.ValuesData[0])];

    static (uint, uint, uint, int) LastAsked(TestGame game) => game.LastSent(PacketCode.LEADERBOARD_TABLE_DATA) is var packet
        ? (packet.GetUInt32(), packet.GetUInt32(), packet.GetUInt32(), packet.GetInt32()) : default;

    [Fact]
    public void The_player_is_ranked_among_the_town_by_level_and_by_what_was_won()
    {
        using var game = TestGame.InTown();
        var name = game.Player.Character.Name;
        // A companion fights at the player's level, but keeps the own place in the ranking.
        game.Realm.Get<Companions>().Join(game.Realm.World.Townsfolk.Single(static person => person.Name == "Vedra"), game.Player);
        var board = game.Open<UiLeaderboard>();
        game.Step(0.5);
        Assert.Equal("Vedra", Places(board)[0]);
        Assert.StartsWith($"15 {name}", board.Text("_playerExtraRow"));

        // The player has gained levels since the first page came. The second page brings the own line up to date, too.
        game.Command("level 15");
        board.Find<Pager>("_page").Wanted!(2);
        game.Step(0.3);
        Assert.Equal(name, Places(board)[^1]);
        Assert.EndsWith(" 15", board.Text("_playerExtraRow"));

        board.Find<UiFilter>("_filterB").Selected = 1;
        game.Step(0.3);
        Assert.Equal((0u, 0u, 1u, 1), LastAsked(game));
        Assert.Equal([name], Places(board));

        // Some of the champions only come for their guild's matches.
        Tally.Of(game.Realm, null, "Anwen").Cups = 1;
        game.Click(board.Node.All<ListRow>()[3]);
        game.Step(0.3);
        Assert.Equal(["Anwen"], Places(board));

        // The boards of the battles find their records by the events' names.
        foreach (var battle in game.Realm.All<EventAnswers>().Where(static one => one.Listing?.Tab == EventListing.BATTLES))
            game.Player.Character.Kept<EventRecord>().Of(battle.Name).Points = 1200;
        foreach (var row in board.Node.All<ListRow>().Skip(4).ToList())
        {
            game.Click(row);
            game.Step(0.3);
            Assert.Equal([name], Places(board));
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

        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(2).AddString("#").AddString("Who")
            .AddBool(true).AddUInt32(0).AddBool(false).AddBool(false).AddString("Small print"));
        game.Receive(PacketCode.LEADERBOARD_TABLE_DATA, static packet => packet.AddInt32(1).AddInt32(1).AddUInt8(2)
            .AddInt32(4).AddBool(true).AddUInt8(3).AddString("Ann").AddString("too").AddString("many").AddInt32(5).AddBool(false).AddUInt8(1).AddString("Bob"));
        Assert.Equal("4 Ann 5 Bob", board.Text("_rows"));

        // With no entry for everyone the filter shows no choice, and its first entry can be chosen.
        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(2).AddString("#").AddString("Who")
            .AddBool(true).AddUInt32(2).AddUInt32(8).AddString("Elves").AddUInt32(9).AddString("Knights").AddBool(false).AddBool(false).AddString(""));
        var filter = board.Find<UiFilter>("_filterA");
        Assert.Equal(-1, filter.Selected);
        filter.Selected = 0;
        Assert.Equal((7u, 8u, 0u, 1), LastAsked(game));

        game.Receive(PacketCode.LEADERBOARD_SELECT, static packet => packet.AddUInt8(40));
        Assert.DoesNotContain("Small print", board.Texts);
        game.Receive(PacketCode.LEADERBOARD_OPEN, static _ => { });
        Assert.Contains("No leaderboards right now", board.Texts);
    }
}
