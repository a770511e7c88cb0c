/*
 * Lets the player pick a leaderboard and hands the server's answer to the table beside the list.
 * Each opening of the window requests the list of boards anew. Choosing a board stores its id and
 * requests its layout, and the answer goes to UiLeaderboardTable.SetTable, which then requests the
 * rows by itself. If the server has no boards, a notice takes the place of both list and table.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The window of the server's leaderboards: a list on the left, and the table of the selected one.</summary>
public sealed class UiLeaderboard(UIWindow window) : Panel
{
    sealed record LeaderboardData(uint Id, string Name);

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Leaderboards"), static window => new UiLeaderboard(window))
    {
        Size = WindowSize.WideAndHalf, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.Leaderboards), new FeatureElement(FeatureId.Leaderboard)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("found").Open<UiLeaderboard>();

    SideList<LeaderboardData> _leaderboards = null!;
    UiLeaderboardTable _table = null!;
    Element _content = null!, _leaderboardNoData = null!;
    /// <summary>
    /// SetTable reads no id from the LEADERBOARD_SELECT answer, so the id of the latest request is
    /// kept here and passed along with it.
    /// </summary>
    uint _lastSelectedLeaderboardId = uint.MaxValue;

    protected override void OnCreate()
    {
        On(PacketCode.LEADERBOARD_OPEN, HandleLeaderboardOpen);
        On(PacketCode.LEADERBOARD_SELECT, packet => _table.SetTable(_lastSelectedLeaderboardId, packet));
        WhenOpened(window, HandleOpened);
    }

    void HandleOpened()
    {
        // Hidden until the answer comes, so that a notice from the previous opening is not shown
        // while the new list is pending.
        _leaderboardNoData.Visible = false;
        SendRequest(PacketCode.LEADERBOARD_OPEN);
    }

    void HandleLeaderboardOpen(InPacket packet)
    {
        var boards = packet.ReadToEnd(static board => new LeaderboardData(board.GetUInt32(), board.GetString()));
        // Rows are keyed by id, so a repeated id keeps its first entry: 4, 7, 4 gives the rows 4
        // and 7.
        _leaderboards.Fill(boards.DistinctBy(static board => board.Id));
        _content.Visible = boards.Count > 0;
        _leaderboardNoData.Visible = boards.Count == 0;
        // With an empty list the id passed is null, so no board is named for selection.
        _leaderboards.Select(boards.FirstOrDefault()?.Id);
    }

    void HandleSelectLeaderboard(LeaderboardData board)
    {
        _lastSelectedLeaderboardId = board.Id;
        SendRequest(PacketCode.LEADERBOARD_SELECT, packet => packet.AddUInt32(board.Id));
    }

    protected override Element Layout()
    {
        _leaderboards = new(static board => new ListRow(board.Name) { Icon = Icon.Podium })
        {
            Grow = 1, Key = static board => board.Id, Chosen = HandleSelectLeaderboard,
        };
        return new Stack
        {
            Children =
            [
                _content = new Row
                {
                    Gap = Theme.WideGap, AlignChildren = Align.Stretch,
                    Children = [new ScrollView { Children = [_leaderboards] }, _table = new UiLeaderboardTable { Grow = 1, Visible = false }],
                },
                _leaderboardNoData = new EmptyState(Icon.Podium, T("No leaderboards right now")) { Visible = false },
            ],
        };
    }
}
