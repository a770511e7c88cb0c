/*
 * Builds the hunting log window and connects its controls to the handlers in the rest of the
 * class. The upper row names the log's owner and holds the privacy, totals and map controls. Below
 * it, Block shows either the log, with its graph and table, or the notice that the log is closed.
 * Tabs, columns and map options are passed on by position, so their order here must match the
 * enum, the constants and the lists that the handlers index.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

partial class UIHuntingLog
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Hunting log"), static window => new UIHuntingLog(window))
    {
        Name = "HuntingLogWindow",
        Size = WindowSize.Full,
        // Closes the window, because it requests logs by their owner's unit index, which changes with a reconnect.
        DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.HuntingLog, static () => UIWindow.Find<UIHuntingLog>()?.AskForOwn()), new FeatureElement(FeatureId.HuntingLog)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("log Maedra").Locate<UIHuntingLog>().Click("_head/0");
    [Gallery] static Locator Newcomer(GameDriver driver) => driver.Command("log Corva").Locate<UIHuntingLog>();

    Portrait _portrait = null!;
    Label _playerName = null!, _playerClass = null!;
    /// <summary>
    /// The second check box chooses between totals and rates for both graph and table: 7200 damage
    /// in 3600 seconds is shown as 7200 or as 2 per second.
    /// </summary>
    CheckBox _huntingPrivacyToggle = null!, _huntingShowAccumulatedToggle = null!;
    DropDown _selectField = null!;
    Column _content = null!;
    LineGraph _graph = null!;
    TableHead _head = null!;
    Rows<EntryData> _tableRows = null!;
    EmptyState _panelBlock = null!;

    protected override Element Layout() => new Column
    {
        Grow = 1,
        Gap = 9,
        Children =
        [
            new Row
            {
                // The check box for totals redraws the days already held, without a request. Its
                // Value is set before Changed, so the starting value cannot call ShowDays while
                // the graph and table do not exist yet. The drop-down gives a position in _maps,
                // which HandleMaps fills in the same order as the options.
                Gap = Theme.WideGap,
                Children =
                [
                    _portrait = new Portrait(),
                    _playerName = new Label { Look = Look.Name, Lines = 1, IsPlainText = true },
                    _playerClass = new Label { Look = Look.Quiet, Lines = 1, Grow = 1 },
                    _huntingPrivacyToggle = new CheckBox(T("Open to others"))
                    {
                        Changed = static isOpen => OutPacket.Create(PacketCode.HUNTING_LOG_PRIVACY).AddBool(isOpen).Send(),
                    },
                    _huntingShowAccumulatedToggle = new CheckBox(T("Day totals"))
                    {
                        Value = true, Changed = _ => ShowDays(_days),
                        With = [new UIToolTip(T("Without this, the numbers are for each second of hunting."))],
                    },
                    _selectField = new DropDown { Width = 216, Placeholder = T(1816, "Choose a map"), Changed = place => RequestMap(_maps[place].Id) },
                ],
            },
            _content = Log(),
            _panelBlock = new EmptyState(Icon.Lock, T("This log is closed"), T("Its owner does not show it to others.")) { Grow = 1, Visible = false },
        ],
    };

    Column Log() => new()
    {
        Grow = 1,
        Gap = Theme.Gap,
        Children =
        [
            new Tabs
            {
                // OnClickToggleGraph casts the tab's position to GraphTypeData, so the order must
                // be that of the enum: Kills is at 3, as is MONSTERS_KILLS. The first tab starts
                // selected because _graphTypeData starts at 0.
                Children =
                [
                    new Tab(T("Damage")) { Icon = Icon.Sword, Value = true },
                    new Tab(T("Elemental damage")) { Icon = Icon.Flame },
                    new Tab(T("Healing")) { Icon = Icon.Heart },
                    new Tab(T("Kills")) { Icon = Icon.Skull },
                    new Tab(T("Experience")) { Icon = Icon.Star },
                ],
                Changed = OnClickToggleGraph,
            },
            _graph = new LineGraph
            {
                Describe = static value => value.ToString("#,0", CurrencyConverter.TableNumberFormat),
                NameStep = static (day, hasValue) => hasValue ? $"{day:00}" : "-",
            },
            _head = new TableHead(
                new(T("Day"), IsSortable: true), Number(T("Level"), 84), Number(T("Time"), 96), Number(T("Damage"), 138), Number(T("Elemental"), 138),
                Number(T("Healing"), 120), Number(T("Kills"), 96), Number(T("Experience"), 138))
            {
                // The column's position indexes _isDescending and selects the sort key. Kills is
                // column 6, so SortKey reads Totals[6 - 3]. A new column also needs a larger
                // COLUMNS and a cell at the same place in RowOf. The direction passed here is
                // ignored, as OnClickTableHeader keeps its own, which makes the first click on a
                // column sort in descending order.
                Sorted = (column, _) => OnClickTableHeader(column),
            },
            new ScrollView
            {
                Grow = 1,
                Children = [_tableRows = new(RowOf) { IsStriped = true, Empty = new EmptyState(Icon.Paw, T("Nothing was hunted on this map this month")) }],
            },
        ],
    };

    static TableColumn Number(Caption name, float width) => new(name, width, IsNumber: true, IsSortable: true);
}
