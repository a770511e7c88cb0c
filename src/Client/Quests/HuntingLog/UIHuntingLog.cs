using System.Globalization;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Quests;

/// <summary>What one player has hunted on one map, day by day of a month. The server says whose log may be seen.</summary>
public sealed partial class UIHuntingLog(UIWindow window) : Panel
{
    const byte SHOWN = 0, CLOSED = 1;
    const int DATE = 0, LEVEL = 1, TIME = 2, FIRST_TOTAL = 3, COLUMNS = 8;

    /// <summary>One day, or the empty place of one without a hunt.</summary>
    /// <param name="Totals">By <see cref="GraphTypeData"/>.</param>
    public readonly record struct EntryData(int Year, int Month, int Day, uint Level, int TimeInSec, long[] Totals, bool IsNull = false)
    {
        public float Rate(GraphTypeData type) => TimeInSec == 0 ? 0 : (float)Totals[(int)type] / TimeInSec;

        public string Text(GraphTypeData type, bool isTotal) =>
            isTotal ? Totals[(int)type].ToString("#,0", CurrencyConverter.TableStyle) : Rate(type).ToString("#,0.00", CurrencyConverter.TableStyle);
    }

    readonly bool[] _isDescending = new bool[COLUMNS];
    List<(ushort Id, string Name)> _maps = [];

    /// <summary>Every day of the month on the map that shows.</summary>
    EntryData[] _days = [];
    uint _userID;
    ushort? _lastMapID;
    int _daysLastMap, _sortTableID = -1;

    protected override void OnCreate()
    {
        On(PacketCode.HUNTING_LOG, HandleInitialize);
        On(PacketCode.HUNTING_LOG_MAPS, HandleMaps);
        On(PacketCode.HUNTING_LOG_GET_MAP, HandleGetMapData);
        Listen(CharacterManager.OnUpdateLevel, _ =>
        {
            // What the player has chosen last may still be on its way.
            if (window.IsOpen && _userID == UserManager.Index && _selectField.Selected is >= 0 and var place) AskAside(() => RequestMap(_maps[place].Id));
        });
    }

    void HandleInitialize(InPacket packet)
    {
        var result = packet.GetUInt8();
        if (result == CLOSED) Block(true);
        if (result == SHOWN)
        {
            var index = packet.GetUInt32();
            // The tile has opened the window for the own log, and whoever has closed it meanwhile doesn't want it back.
            if (index == UserManager.Index && !window.IsOpen) return;
            ShowOwner(index, isOpen: packet.GetBool());
        }
        window.Show();
    }

    void ShowOwner(uint index, bool isOpen)
    {
        if (_maps.Count == 0) OutPacket.SendSimple(PacketCode.HUNTING_LOG_MAPS);
        if (index != _userID) ShowDays([]);
        _userID = index;
        if (ViewportManager.FindPlayer(index) is not { } player) return;
        _playerName.Text = player.Name;
        _playerClass.Text = DatabaseManager.GetCharacterName(player.ClassData);
        _portrait.Show(player.ClassData);
        var isOwn = _huntingPrivacyToggle.Visible = index == UserManager.Index;
        if (isOwn) _huntingPrivacyToggle.Value = isOpen;
        Block(!isOwn && !isOpen);
        if ((isOwn || isOpen) && _lastMapID is { } map) RequestMap(map);
    }

    void Block(bool value) => (_panelBlock.Visible, _content.Visible) = (value, !value);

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
        EntryData[] days =
            [.. Enumerable.Range(1, count).Select(day => new EntryData(year, month, day, 0, 0, new long[COLUMNS - FIRST_TOTAL], IsNull: true))];
        foreach (var entry in packet.Rest(ReadDay).Where(entry => entry.Day >= 1 && entry.Day <= count)) days[entry.Day - 1] = entry;
        _daysLastMap = days.Where(static day => !day.IsNull).Select(static day => day.Day).LastOrDefault(lastDay);
        ShowMapName();
        ShowDays(days);
        Block(false);

        EntryData ReadDay(InPacket packet) => new(year, month, packet.GetUInt8(), packet.GetUInt32(), packet.GetInt32(),
            [packet.GetInt64(), packet.GetInt64(), packet.GetInt64(), packet.GetInt32(), packet.GetInt64()]);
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
        _tableRows.Fill(_sortTableID < 0 ? days : _isDescending[_sortTableID] ? days.OrderByDescending(SortKey) : days.OrderBy(SortKey));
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

/// <summary>The button among those of the hunt. Like the tile of the menu it asks for the own log.</summary>
public sealed class UIHuntingLogButtonStart() : HudButton(MenuEntry.HuntingLog, Icon.Bars)
{
    [Stands(Dock.HuntButtons, HudOrder.HuntingLog)] static UIHuntingLogButtonStart Button() => new();

    public static void SendHunting() => OutPacket.Create(PacketCode.HUNTING_LOG).AddUInt32(UserManager.Index).Send();
}
