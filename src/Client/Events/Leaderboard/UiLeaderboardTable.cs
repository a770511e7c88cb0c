/*
 * Shows one leaderboard page by page, with a layout that the server decides. SetTable takes the
 * description of a board (columns, filters, own row, disclaimer) and requests page 1; the rows
 * come later in a LEADERBOARD_TABLE_DATA packet, which SetTableData shows. Changing a filter or
 * the page sends the same request with the stored id and filter values. RowOf builds each
 * UiLeaderboardTableRow on the current heading, so the heading has to be filled before any row.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>A row of a leaderboard, with a text for each column after the first.</summary>
public sealed record LeaderboardTableRowData(int PositionInTable, bool IsPlayer, List<string> ValuesData)
{
    /// <summary>
    /// The byte after the flag is the number of texts that follow. It is not checked against the
    /// table's columns; the row copes with a difference when it builds its cells.
    /// </summary>
    public static LeaderboardTableRowData Read(InPacket packet) =>
        new(packet.GetInt32(), packet.GetBool(), packet.List(packet.GetUInt8(), static value => value.GetString()));
}

/// <summary>One leaderboard, with columns and filters from the server. The player's own row is shown below the table.</summary>
public sealed class UiLeaderboardTable : Panel
{
    const int MIN_COLUMNS = 2, MAX_COLUMNS = 7;

    Rows<TableHead> _headers = null!;
    Rows<LeaderboardTableRowData> _rows = null!, _playerExtraRow = null!;
    UiFilter _filterA = null!, _filterB = null!;
    Element _filterArea = null!, _ownPlace = null!, _leaderboardNoData = null!;
    ScrollView _view = null!;
    Label _disclaimerText = null!;
    Pager _page = null!;
    /// <summary>
    /// Sent with each page request. A filter value of 0 means unfiltered.
    /// </summary>
    uint _id = uint.MaxValue, _filterAValue, _filterBValue;

    public int TableHeadersCount { get; private set; } = MIN_COLUMNS;

    protected override void OnCreate() => On(PacketCode.LEADERBOARD_TABLE_DATA, SetTableData);

    /// <summary>Rebuilds the table and requests its first page. A table with too few or too many columns is hidden.</summary>
    public void SetTable(uint id, InPacket packet)
    {
        _id = id;
        _filterAValue = 0;
        _filterBValue = 0;
        // Stored before the columns are built, because ColumnAt compares each index with it to
        // find the last column.
        TableHeadersCount = packet.GetUInt8();
        // Cleared before the early return too, so that a hidden table keeps no rows of the
        // previous board.
        _rows.Clear();
        Visible = TableHeadersCount is >= MIN_COLUMNS and <= MAX_COLUMNS;
        if (!Visible) return;

        // This query is lazy: the names are read from the packet when the next line spreads it. It
        // has to be spread exactly once, and before the filters are read, or the later fields
        // would be read from the wrong place.
        var columns = Enumerable.Range(0, TableHeadersCount).Select(index => ColumnAt(index, packet.GetString()));
        _headers.Fill([new TableHead([.. columns])]);
        // Both filters are read into variables first. Calling ReadFilter inside the || would skip
        // the second one's data whenever the first is present.
        var hasFilterA = ReadFilter(_filterA, packet);
        var hasFilterB = ReadFilter(_filterB, packet);
        _filterArea.Visible = hasFilterA || hasFilterB;
        _ownPlace.Visible = packet.GetBool();
        // The packet holds the player's row only if the flag before it is true. RowOf uses the
        // heading filled above.
        _playerExtraRow.Fill(_ownPlace.Visible ? [LeaderboardTableRowData.Read(packet)] : []);
        _disclaimerText.Text = packet.GetString();
        _leaderboardNoData.Visible = false;
        SendSearchListPage(1);
    }

    /// <summary>The first column holds positions and the second names. If there are more, the last one holds numbers.</summary>
    TableColumn ColumnAt(int index, string name) => index == 0 ? new(name, 48) : new(name, IsNumber: index > 1 && index == TableHeadersCount - 1);

    static bool ReadFilter(UiFilter filter, InPacket packet)
    {
        var isPresent = packet.GetBool();
        // An absent filter takes up just its flag in the packet. A present one without entries is
        // hidden as well, but still counts as present for the filter area.
        var entries = isPresent ? packet.List(packet.GetUInt32(), static entry => new FilterData(entry.GetUInt32(), entry.GetString())) : [];
        filter.SetFilterData(entries);
        // The first page is requested with filter 0, so that entry is preselected.
        filter.SetSilently(entries.FindIndex(static entry => entry.ID == 0));
        filter.Visible = entries.Count > 0;
        return isPresent;
    }

    /// <summary>
    /// Takes both values, so that changing one filter keeps the other. It goes back to page 1,
    /// since the filtered list may have fewer pages than the one on display.
    /// </summary>
    void Filter(uint a, uint b)
    {
        _filterAValue = a;
        _filterBValue = b;
        SendSearchListPage(1);
    }

    void SendSearchListPage(int page) =>
        SendRequest(PacketCode.LEADERBOARD_TABLE_DATA, packet => packet.AddUInt32(_id).AddUInt32(_filterAValue).AddUInt32(_filterBValue).AddInt32(page));

    void SetTableData(InPacket packet)
    {
        // A page that arrives while the table is hidden is dropped, as there may be no heading to
        // build its rows on.
        if (!Visible) return;
        _page.SetPages(packet.GetInt32(), packet.GetInt32());
        _rows.Fill(packet.List(packet.GetUInt8(), LeaderboardTableRowData.Read));
        _leaderboardNoData.Visible = _rows.Count == 0;
        // If an unfiltered page has the player's row, it is newer than the one below the table.
        var isUnfiltered = _filterAValue == 0 && _filterBValue == 0;
        if (isUnfiltered && _rows.Models.FirstOrDefault(static row => row.IsPlayer) is { } own) _playerExtraRow.Fill([own]);
        _view.ScrollToTop();
    }

    /// <summary>
    /// Needs a filled heading: Models[0] fails on an empty list. SetTable fills it before the
    /// player's row and before it requests a page.
    /// </summary>
    UiLeaderboardTableRow RowOf(LeaderboardTableRowData data) => new(_headers.Models[0], TableHeadersCount, data);

    static UiFilter FilterOf(Action<uint> chosen) => new() { Width = 198, Placeholder = T("Everyone"), Chosen = chosen };

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Children =
        [
            _filterArea = new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _filterA = FilterOf(id => Filter(id, _filterBValue)),
                    _filterB = FilterOf(id => Filter(_filterAValue, id)),
                ],
            },
            _headers = new(static head => head),
            new Stack
            {
                Grow = 1,
                Children =
                [
                    _view = new ScrollView { ScrollBarSpace = 0, Children = [_rows = new(RowOf) { IsStriped = true }] },
                    _leaderboardNoData = new EmptyState(Icon.Podium, T("Nobody has a place here yet")),
                ],
            },
            // The tile already highlights the player's row.
            _ownPlace = new Tile(_playerExtraRow = new(data => RowOf(data with { IsPlayer = false }))) { Value = true, Padding = 0 },
            new Row
            {
                Gap = Theme.WideGap,
                Children = [_disclaimerText = new Label { Look = Look.Hint, Grow = 1, Lines = 2 }, _page = new Pager { PageRequested = SendSearchListPage }],
            },
        ],
    };
}

/// <summary>A row of the table. Positions 1 to 3 have a gold, silver or bronze background. Further down, the player's row has a border.</summary>
public sealed class UiLeaderboardTableRow : Stack
{
    /// <summary>
    /// An alpha of 0 stands for no medal. The constructor and Draw both test for that.
    /// </summary>
    readonly Color _metal;
    readonly bool _isMarked;

    public UiLeaderboardTableRow(TableHead head, int columns, LeaderboardTableRowData data)
    {
        _metal = Badge.MedalColorOf(data.PositionInTable);
        var hasMedal = _metal.A > 0;
        // A medal takes precedence over the mark: the player's row at position 2 gets the medal
        // background and no border, at position 12 only the border.
        _isMarked = data.IsPlayer && !hasMedal;
        Height = hasMedal ? 51 : 39;
        Padding = (0, 0, Theme.WideGap, 0);
        Element position = hasMedal
            ? new Badge { Rank = data.PositionInTable }
            : new Label($"{data.PositionInTable}") { Look = Look.Value.In(Theme.Ash), Lines = 1, MinWidth = 36, TextAlign = Align.Centre };
        // The position fills the first column, so columns - 1 cells follow. With 4 columns these
        // are Cell(0) to Cell(2).
        Add(head.Row([position, .. Enumerable.Range(0, columns - 1).Select(Cell)])).Height = Height;

        // A row with too few texts gets empty cells, and surplus texts are ignored, so the number
        // of cells matches the heading.
        Label Cell(int index) => new(data.ValuesData.ElementAtOrDefault(index) ?? "")
        {
            Lines = 1, ShrinksToFit = true, IsPlainText = true, Look = LookOf(index),
        };

        Look LookOf(int index)
        {
            // The name is tested first because with 2 columns index 0 is also the last cell, and
            // it should look like a name.
            if (index == 0) return Look.Value.In(hasMedal ? _metal : Theme.Bone);
            // Cell indexes leave out the position column, hence - 2: with 4 columns the last cell
            // is index 2, and index 1 gets the quiet look.
            var isLast = index == columns - 2;
            return isLast ? Look.Strong : Look.Quiet;
        }
    }

    protected override void Draw(Painter painter)
    {
        // The background is 1 shorter at the top and 3 at the bottom, which keeps neighbouring
        // medal rows apart. The border uses the full box.
        var ground = Box with { Bottom = Box.Bottom - 3, Top = Box.Top + 1 };
        if (_metal.A > 0) painter.Fill(ground, _metal.Fade(.19f), _metal.Transparent(), Theme.Corner, across: true);
        if (_isMarked) painter.Border(Box, Theme.Amber.Fade(.5f), Theme.Corner);
    }
}
