/*
 * Shows the outcome of a fight when the server's ranking packet arrives. HandleRanking reads the
 * packet front to back, fills the scrolling list and the single row below it, words the result and
 * then opens the window itself. Both lists build their rows with Row, which takes its columns from
 * the shared _head, so the cells line up under the headings. Layout assigns the fields that
 * HandleRanking fills, so it has to run before the first packet.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The ranking after the Devil's Deck. The player's row is highlighted, and repeated below the list unless it is among the first ten.</summary>
public sealed class UIDevilSquare(UIWindow window) : Panel
{
    const int ROWS = 10, ROW_HEIGHT = 51;

    sealed record Ranking(int Place, string Name, int Score, long Experience, long Zen)
    {
        public bool IsOwn { get; init; }

        /// <param name="index">The place, counted from 0.</param>
        public static Ranking Read(int index, InPacket packet) =>
            new(index + 1, packet.GetString(), Score: packet.GetInt32(), Experience: packet.GetInt64(), Zen: packet.GetInt64());
    }

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T(1288, "Devil's Deck"), static window => new UIDevilSquare(window))
    {
        Kind = WindowKind.Dialog, IsResult = true, Width = WindowSize.Wide.Width, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event deck").Step(40).Command("verdict won").Step(1).Locate<UIDevilSquare>();

    readonly TableHead _head = new(
        new(T("Place"), 54), new(T("Name")), new(T("Score"), 96, IsNumber: true), new(T("Experience"), 144, IsNumber: true),
        new(T("Coins"), 144, IsNumber: true))
    {
        Padding = (Theme.WideGap, 0),
    };
    Rows<Ranking> _content = null!, _myRanking = null!;
    Element _ownPlace = null!;
    Label _resultText = null!;

    protected override void OnCreate() => On(PacketCode.EVENT_DEVIL_SQUARE_RANKING, HandleRanking);

    void HandleRanking(InPacket packet)
    {
        // Has to be read before the list, because ReadNext compares it with the index of each row.
        var ownIndex = packet.GetUInt8();
        var index = 0;
        _content.Fill(packet.List(packet.GetUInt8(), ReadNext));
        // The player's own figures follow the list without a place, so ownIndex supplies it. IsOwn
        // stays false here, as the tile around this row already highlights it.
        _myRanking.Fill([Ranking.Read(ownIndex, packet)]);
        // With 10 rows listed, index 9 (place 10) hides the repeated row and index 10 shows it.
        // With 4 rows listed, index 4 or higher shows it.
        _ownPlace.Visible = ownIndex >= Math.Min(ROWS, _content.Count);
        _resultText.Caption = T("The fight is over. You came in at place {0}.", ownIndex + 1);
        window.Show();

        Ranking ReadNext(InPacket row)
        {
            var ranking = Ranking.Read(index, row) with { IsOwn = index == ownIndex };
            index++;
            return ranking;
        }
    }

    Pickable Row(Ranking ranking)
    {
        var name = new Label(ranking.Name) { Look = Look.Strong, IsPlainText = true, Lines = 1 };
        var row = _head.Row(new Badge { Rank = ranking.Place }, name, $"{ranking.Score}", $"{ranking.Experience}", $"{ranking.Zen}");
        row.Height = ROW_HEIGHT;
        row.Value = ranking.IsOwn;
        return row;
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Children =
        [
            _resultText = new Label { Look = Look.Strong.In(Theme.Amber), TextAlign = Align.Centre },
            _head,
            new ScrollView
            {
                MaxHeight = ROWS * ROW_HEIGHT,
                Children = [_content = new(Row) { IsStriped = true, Empty = new EmptyState(Icon.Podium, T("Nobody has scored")) }],
            },
            _ownPlace = new Tile(_myRanking = new(Row)) { Value = true, Padding = 0 },
            Footer.WithCloseButton(window),
        ],
    };
}
