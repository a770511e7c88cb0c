using System.Globalization;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Quests;

/// <summary>What one player has hunted on one map, day by day of a month. The server says whose log may be seen.</summary>
public sealed partial class UIHuntingLog(UIWindow window) : Panel
{
    const byte SHOWN = 0, CLOSED = 1;
    const int UNSORTED = -1;

    /// <summary>The columns of the table. From the fourth on, there is one for each <see cref="GraphTypeData"/>.</summary>
    const int DATE = 0, LEVEL = 1, TIME = 2, FIRST_TOTAL = 3, COLUMNS = 8;

    /// <summary>What was hunted on one day.</summary>
    /// <param name="Totals">One for each <see cref="GraphTypeData"/>.</param>
    /// <param name="IsNull">Nothing was hunted on this day.</param>
    public readonly record struct EntryData(int Year, int Month, int Day, uint Level, int TimeInSec, long[] Totals, bool IsNull = false)
    {
        public float Rate(GraphTypeData type) => TimeInSec == 0 ? 0 : (float)Totals[(int)type] / TimeInSec;

        public string Text(GraphTypeData type, bool isTotal) =>
            isTotal ? Totals[(int)type].ToString("#,0", CurrencyConverter.TableStyle) : Rate(type).ToString("#,0.00", CurrencyConverter.TableStyle);
    }

    readonly bool[] _isDescending = new bool[COLUMNS];

    /// <summary>The own logs that the menu's tile has asked for. They don't open the window again if the player has closed it meanwhile.</summary>
    readonly AwaitedAnswers _ownLogs = new(patience: 60);
    List<(ushort Id, string Name)> _maps = [];

    /// <summary>Every day of the month on the map that shows.</summary>
    EntryData[] _days = [];
    uint _userID;
    ushort? _lastMapID;

    /// <summary>The day at which the line of the graph ends.</summary>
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
        // The selected map, and not the last one that came: the player may have chosen another one that is still on its way.
        var place = _selectField.Selected;
        if (place >= 0) AskAside(() => RequestMap(_maps[place].Id));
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
            var answersTile = index == UserManager.Index && _ownLogs.Take();
            if (answersTile && !window.IsOpen) return;
            ShowOwner(index, isOpen: packet.GetBool());
        }
        window.Show();
    }

    void ShowOwner(uint index, bool isOpen)
    {
        if (_maps.Count == 0) OutPacket.SendSimple(PacketCode.HUNTING_LOG_MAPS);
        if (index != _userID) ShowDays([]);
        _userID = index;
        // Only players in view have a known name.
        if (ViewportManager.FindPlayer(index) is not { } player) return;
        _playerName.Text = player.Name;
        _playerClass.Text = DatabaseManager.GetCharacterName(player.ClassData);
        _portrait.Show(player.ClassData);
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

    void RequestMap(ushort map) => Ask(PacketCode.HUNTING_LOG_GET_MAP, packet => packet.AddUInt32(_userID).AddUInt16(map));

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
        if (result != SHOWN || packet.GetUInt32() != _userID) return;
        _lastMapID = packet.GetUInt16();
        var count = packet.GetUInt8();
        var year = packet.GetUInt16();
        var month = packet.GetUInt8();
        var lastDay = packet.GetUInt8();
        var days = Enumerable.Range(1, count).Select(EmptyDay).ToArray();
        foreach (var entry in packet.Rest(ReadDay))
            if (entry.Day >= 1 && entry.Day <= count) days[entry.Day - 1] = entry;
        _daysLastMap = days.Where(static day => !day.IsNull).Select(static day => day.Day).LastOrDefault(lastDay);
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

/// <summary>Opens the hunting log from the row of buttons for the hunt.</summary>
public sealed class UIHuntingLogButtonStart() : HudButton(MenuEntry.HuntingLog, Icon.Bars)
{
    [Stands(Dock.HuntButtons, HudOrder.HuntingLog)] static UIHuntingLogButtonStart Button() => new();

    public static void SendHunting() => OutPacket.Create(PacketCode.HUNTING_LOG).AddUInt32(UserManager.Index).Send();
}
