using System.Globalization;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Quests;

/// <summary>A player's hunting results on one map, for each day of a month. The server decides whose log may be seen.</summary>
public sealed partial class UIHuntingLog(UIWindow window) : Panel
{
    const byte SHOWN = 0, CLOSED = 1;
    const int UNSORTED = -1;

    /// <summary>Column indexes of the table. From the fourth on, there is one column per <see cref="GraphTypeData"/>.</summary>
    const int DATE = 0, LEVEL = 1, TIME = 2, FIRST_TOTAL = 3, COLUMNS = 8;

    /// <summary>The hunting results of one day.</summary>
    /// <param name="Totals">One per <see cref="GraphTypeData"/>.</param>
    /// <param name="IsNull">True for a day without hunting.</param>
    public readonly record struct EntryData(int Year, int Month, int Day, uint Level, int TimeInSec, long[] Totals, bool IsNull = false)
    {
        public float Rate(GraphTypeData type) => TimeInSec == 0 ? 0 : (float)Totals[(int)type] / TimeInSec;

        public string Text(GraphTypeData type, bool isTotal) =>
            isTotal ? Totals[(int)type].ToString("#,0", CurrencyConverter.TableNumberFormat) : Rate(type).ToString("#,0.00", CurrencyConverter.TableNumberFormat);
    }

    readonly bool[] _isDescending = new bool[COLUMNS];

    /// <summary>Requests for the player's own log from the menu. Their answers don't reopen the window if the player has closed it.</summary>
    readonly AwaitedAnswers _ownLogs = new(patience: 60);
    List<(ushort Id, string Name)> _maps = [];

    /// <summary>One entry per day of the month, for the selected map.</summary>
    EntryData[] _days = [];
    uint _userID;
    ushort? _lastMapID;

    /// <summary>The last day of the line in the graph.</summary>
    int _daysLastMap;

    /// <summary>The column by which the table is sorted.</summary>
    int _sortTableID = UNSORTED;

    protected override void OnCreate()
    {
        On(PacketCode.HUNTING_LOG, HandleInitialize);
        On(PacketCode.HUNTING_LOG_MAPS, HandleMaps);
        On(PacketCode.HUNTING_LOG_GET_MAP, HandleGetMapData);
        Listen(CharacterManager.OnUpdateLevel, _ => UpdateOwnMap());
    }

    void UpdateOwnMap()
    {
        if (!window.IsOpen || _userID != UserManager.Index) return;
        // Not the last map received: the player may have selected another one whose data has not arrived yet.
        var place = _selectField.Selected;
        if (place >= 0) RequestInBackground(() => RequestMap(_maps[place].Id));
    }

    void AskForOwn()
    {
        _ownLogs.Add();
        UIHuntingLogButtonStart.SendHunting();
    }

    void HandleInitialize(InPacket packet)
    {
        var result = packet.GetUInt8();
        if (result == CLOSED) Block(true);
        if (result == SHOWN)
        {
            var index = packet.GetUInt32();
            var isAwaited = index == UserManager.Index && _ownLogs.Take();
            if (isAwaited && !window.IsOpen) return;
            ShowOwner(index, isOpen: packet.GetBool());
        }
        window.Show();
    }

    void ShowOwner(uint index, bool isOpen)
    {
        if (_maps.Count == 0) OutPacket.SendSimple(PacketCode.HUNTING_LOG_MAPS);
        if (index != _userID)
        {
            ShowDays([]);
            _playerName.Text = _playerClass.Text = "";
            _portrait.Show(null);
        }
        _userID = index;
        // Names are only known for players in view.
        if (ViewportManager.FindPlayer(index) is { } player)
        {
            _playerName.Text = player.Name;
            _playerClass.Text = DatabaseManager.GetCharacterName(player.ClassData);
            _portrait.Show(player.ClassData);
        }
        var isOwn = _huntingPrivacyToggle.Visible = index == UserManager.Index;
        if (isOwn) _huntingPrivacyToggle.Value = isOpen;
        Block(!isOwn && !isOpen);
        if ((isOwn || isOpen) && _lastMapID is { } map) RequestMap(map);
    }

    void Block(bool value)
    {
        _panelBlock.Visible = value;
        _content.Visible = !value;
    }

    void RequestMap(ushort map) => SendRequest(PacketCode.HUNTING_LOG_GET_MAP, packet => packet.AddUInt32(_userID).AddUInt16(map));

    void HandleMaps(InPacket packet)
    {
        _maps = packet.List(packet.GetInt32(), static packet => (packet.GetUInt16(), packet.GetString()));
        _selectField.Options = [.. _maps.Select(static map => (Caption)map.Name)];
        ShowMapName();
    }

    void ShowMapName() => _selectField.SetSilently(_maps.FindIndex(map => map.Id == _lastMapID));

    void HandleGetMapData(InPacket packet)
    {
        var result = packet.GetUInt8();
        if (result == CLOSED) Block(true);
        if (result != SHOWN) return;
        var owner = packet.GetUInt32();
        // The server may choose the map before it opens another player's log.
        _lastMapID = packet.GetUInt16();
        if (owner != _userID) return;
        var count = packet.GetUInt8();
        var year = packet.GetUInt16();
        var month = packet.GetUInt8();
        var today = packet.GetUInt8();
        var days = Enumerable.Range(1, count).Select(EmptyDay).ToArray();
        foreach (var entry in packet.ReadToEnd(ReadDay))
            if (entry.Day >= 1 && entry.Day <= count) days[entry.Day - 1] = entry;
        _daysLastMap = days.Where(static day => !day.IsNull).Select(static day => day.Day).LastOrDefault(today);
        ShowMapName();
        ShowDays(days);
        Block(false);

        EntryData EmptyDay(int day) => new(year, month, day, Level: 0, TimeInSec: 0, new long[COLUMNS - FIRST_TOTAL], IsNull: true);

        EntryData ReadDay(InPacket packet) => new(year, month, Day: packet.GetUInt8(), Level: packet.GetUInt32(), TimeInSec: packet.GetInt32(),
            Totals: [packet.GetInt64(), packet.GetInt64(), packet.GetInt64(), packet.GetInt32(), packet.GetInt64()]);
    }

    void ShowDays(EntryData[] days)
    {
        _days = days;
        UpdateTableData();
        UpdateGraphData();
    }

    void OnClickTableHeader(int id)
    {
        _sortTableID = id;
        _isDescending[id] = !_isDescending[id];
        _head.SetOrder(id, _isDescending[id]);
        UpdateTableData();
    }

    void UpdateTableData()
    {
        var days = _days.Where(static day => !day.IsNull);
        if (_sortTableID != UNSORTED) days = _isDescending[_sortTableID] ? days.OrderByDescending(SortKey) : days.OrderBy(SortKey);
        _tableRows.Fill(days);
    }

    long SortKey(EntryData day) => _sortTableID switch
    {
        DATE => day.Day,
        LEVEL => day.Level,
        TIME => day.TimeInSec,
        _ => day.Totals[_sortTableID - FIRST_TOTAL],
    };

    Element RowOf(EntryData day) => _head.Row(
    [
        MyUtil.DateToString(day.Day, day.Month, day.Year),
        day.Level,
        TimeSpan.FromSeconds(day.TimeInSec).ToString(@"hh\:mm\:ss", CultureInfo.InvariantCulture),
        .. Enum.GetValues<GraphTypeData>().Select(type => day.Text(type, _huntingShowAccumulatedToggle.Value)),
    ]);
}

/// <summary>The hunting log button beside those of auto hunt.</summary>
public sealed class UIHuntingLogButtonStart() : HudButton(MenuEntry.HuntingLog, Icon.Bars)
{
    [InGameplayScene(Dock.HuntButtons, HudOrder.HuntingLog)] static UIHuntingLogButtonStart Button() => new();

    public static void SendHunting() => OutPacket.Create(PacketCode.HUNTING_LOG).AddUInt32(UserManager.Index).Send();
}
