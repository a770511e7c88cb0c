/*
 * Builds the event window: tabs on top, the events of the chosen tab in a list, and beside it the
 * details with poster, facts, rewards, ticket and the footer for entering. Layout connects the
 * controls to the handlers of UIEventV2, which fill them from the server's answers and decide what
 * is visible. Details, Rewards and Ticket each build one section and assign its fields on the way.
 * UIEventDropList is a separate window that receives the complete reward list through Show.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UIEventV2
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Events"), static window => new UIEventV2(window))
    {
        Size = WindowSize.WideAndHalf, Help = new(HelpTopic.EVENTS), DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Events)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("hero").Open<UIEventV2>();

    /// <summary>
    /// Opens the third tab, index 2 in _tabs. The tabs are hidden until EVENT_OPEN is answered, so
    /// a step comes before the click.
    /// </summary>
    [Gallery]
    static Locator GuildWars(GameDriver driver)
    {
        var events = Sample(driver);
        driver.Step(1);
        return events.Click("_tabs2");
    }

    /// <summary>The server identifies a tab by its index.</summary>
    readonly Tab[] _tabs = [new(T("Battles")), new(T("Bosses")), new(T("Guild wars"))];
    /// <summary>
    /// Layout assigns these fields, and they are null before that. _tabs is different: it exists
    /// from construction, because Layout attaches its handlers to it.
    /// </summary>
    Rows<EventEntry> _events = null!;
    Element _details = null!, _nothing = null!, _ticketContent = null!, _experienceDisclaimer = null!;
    Poster _poster = null!;
    InfoTile _players = null!, _party = null!, _level = null!, _enterLimit = null!;
    RewardStrip _rewards = null!;
    UIItemSlot _ticketSlot = null!;
    Label _rewardsWarningText = null!, _ticketConsumptionDisclaimerText = null!, _tierSelectionText = null!, _lockTierText = null!;
    UISwitchSelect _selectTierField = null!;
    Button _infoButton = null!, _plusRewardsButton = null!, _enterButton = null!;

    protected override Element Layout()
    {
        // Changed also reports the tab that is switched off. Without the check, going from tab 0
        // to tab 2 would handle both and request two lists. Each pass of the loop has its own id,
        // so each handler keeps the index of its tab.
        foreach (var (id, tab) in _tabs.Index()) tab.Changed = isOn => { if (isOn) HandleTabChange((byte)id); };
        // When its countdown ends, an entry requests the whole list again, because the server
        // decides whether the event is now open. The request runs in the background, as the player
        // did not ask for it.
        _events = new(entry => new UIEventButtonV2(entry, () => RequestInBackground(AskForList)))
        {
            // The id alone is enough as key because the list holds the events of one tab.
            // HandleData removes duplicate ids before it fills the rows.
            Gap = Theme.Gap, Padding = 2, Key = static entry => entry.Id, Chosen = HandleSelectFromEvent,
        };
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                new Tabs { Children = [.. _tabs] },
                new Stack
                {
                    Grow = 1,
                    Children =
                    [
                        new Row
                        {
                            // ShowList hides the details and shows the notice if the server
                            // reports no events. While an answer is pending, both are hidden.
                            Gap = Theme.WideGap, AlignChildren = Align.Stretch,
                            Children = [new ScrollView { Width = 268, Children = [_events] }, _details = Details()],
                        },
                        _nothing = new EmptyState(Icon.Calendar, T("No events right now")) { Visible = false },
                    ],
                },
            ],
        };
    }

    /// <summary>
    /// Holds everything about the selected event. Describe makes it visible, and AskAboutChosen
    /// uses that visibility as the sign that an event has been answered.
    /// </summary>
    Column Details() => new()
    {
        Grow = 1, Gap = Theme.WideGap,
        Children =
        [
            _poster = new Poster
            {
                Height = 207, LineText = { MaxWidth = 216, Align = Align.Start },
                Children = [_infoButton = new Button(Icon.Info) { Kind = ButtonKind.Flat, Place = Place.On(Corner.TopRight, 3, 3) }],
            },
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _players = new(Icon.People, T("Players")), _party = new(Icon.Handshake, T("With party")),
                    _level = new(Icon.ArrowUp, T("Level")), _enterLimit = new(Icon.Enter, T("Entered")),
                ],
            },
            new Row { Gap = Theme.WideGap, AlignChildren = Align.Start, Children = [Rewards(), _ticketContent = Ticket()] },
            _experienceDisclaimer = new Remark(Icon.Sparkles, T("Beasts there give normal experience.")),
            new Spacer(),
            new Footer(
                _selectTierField = new UISwitchSelect { Width = 198, Loops = false, Changed = TierSelectorOnValueChanged },
                new Column { Grow = 1, Children = [_tierSelectionText = new Label { Look = Look.Quiet }, _lockTierText = new Label { Look = Look.Quiet }] },
                _enterButton = new Button(Icon.Enter, T(1029, "Enter")) { Kind = ButtonKind.Primary, Large = true, Width = 168, Clicked = HandleClickEnter }),
        ],
    };

    /// <summary>
    /// The strip holds only the first rewards. ShowRewards shows the button beside it when there
    /// are more, and the warning when the server sends no reward list.
    /// </summary>
    Column Rewards() => new()
    {
        Grow = 1, Gap = Theme.Gap,
        Children =
        [
            new Label(T("Possible rewards")) { Look = Look.Quiet },
            new Row
            {
                Gap = Theme.Gap,
                Children = [_rewards = new RewardStrip(), _plusRewardsButton = new Button(Icon.More) { Size = (48, 48), Visible = false }],
            },
            _rewardsWarningText = new Label(T("This tier gives no rewards.")) { Visible = false },
        ],
    };

    /// <summary>
    /// ShowTicket hides this column for an event that needs no ticket, which leaves the row to the
    /// rewards.
    /// </summary>
    Column Ticket() => new()
    {
        Width = 198, Gap = Theme.Gap,
        Children =
        [
            new Label(T("Ticket")) { Look = Look.Quiet },
            new Row
            {
                Gap = 9,
                Children =
                [
                    _ticketSlot = new UIItemSlot(48) { OnLeftClick = UIItemSlot.ShowInfo },
                    _ticketConsumptionDisclaimerText = new Label { Look = Look.Quiet, Grow = 1 },
                ],
            },
        ],
    };
}

/// <summary>Lists all rewards of an event.</summary>
public sealed class UIEventDropList : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Possible rewards"), static _ => new UIEventDropList()) { Kind = WindowKind.Picker };

    /// <summary>
    /// Created with the panel and not in Layout, so Show never finds it null.
    /// </summary>
    readonly Rows<Item> _rows = new(static _ => new UiDropListItem()) { IsStriped = true };

    /// <summary>
    /// Replaces the rows, so a window that is opened again shows only the rewards of the latest
    /// call.
    /// </summary>
    public void Show(List<Item> items) => _rows.Fill(items);

    protected override Element Layout() => new ScrollView { Grow = 1, Children = [_rows] };
}
