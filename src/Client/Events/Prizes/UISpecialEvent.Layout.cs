/*
 * Builds the elements of the prize exchange: the section list on the left, the poster and the
 * prize grid on the right, and the purse and pager below. Layout and its helper methods assign the
 * fields that the rest of the class fills and hides. Input leaves through the Chosen, Changed and
 * Clicked callbacks, which lead to the class's handlers. The content and the notice for no prizes
 * share a stack, and ShowSections makes at most one of them visible.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UISpecialEvent
{
    const float SECTIONS_WIDTH = 162;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Prize exchange"), static window => new UISpecialEvent(window))
    {
        Size = WindowSize.Wide, DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Prizes)],
    };

    [Gallery]
    internal static Locator Sample(GameDriver driver)
    {
        var exchange = driver.Command("tokens 1840").Open<UISpecialEvent>();
        driver.Step(1);
        // The exchange may open on the gifts, which have no prices, so this selects section 1.
        return exchange.Click("_sections/1");
    }

    /// <summary>
    /// These stay null until Layout has run, so the methods that fill the window depend on it.
    /// </summary>
    SideList<SpecialEventSectionModel> _sections = null!;
    Rows<SpecialRewardItemData> _prizes = null!;
    Element _content = null!, _noSections = null!, _noPrizes = null!, _purse = null!;
    Poster _poster = null!;
    UIItemSlot _currencyIcon = null!;
    Label _pointsText = null!;
    Pager _prizePage = null!;

    protected override Element Layout() => new Stack
    {
        Children =
        [
            _content = new Column
            {
                Gap = Theme.WideGap,
                Children =
                [
                    new Row { Grow = 1, Gap = Theme.WideGap, AlignChildren = Align.Stretch, Children = [Sections(), Prizes()] },
                    new Footer(_purse = Purse(), new Spacer(), _prizePage = new Pager { Changed = _ => HandlePageChanged() }),
                ],
            },
            _noSections = new EmptyState(Icon.Gift, T("No prizes right now")) { Visible = false },
        ],
    };

    ScrollView Sections() => new()
    {
        Width = SECTIONS_WIDTH,
        Children =
        [
            _sections = new(static section => new UISpecialEventSection(section))
            {
                Width = SECTIONS_WIDTH, MinHeight = 468, Key = static section => section.Id, Chosen = HandleSelectSection,
            },
        ],
    };

    /// <summary>
    /// The grid's lambda reads the currency and points at the moment a card is built, so both must
    /// be up to date before the grid is filled. HandleItems and HandlePoints keep to that order.
    /// </summary>
    Column Prizes() => new()
    {
        Grow = 1, Gap = Theme.WideGap,
        Children =
        [
            _poster = new Poster { Height = 84 },
            // A second click on the selected prize resets its choices.
            _prizes = new(prize => new UISpecialEventPrize(prize, _currency, _points) { Clicked = () => _prizes.Select(prize.Id) })
            {
                // Four columns with PRIZES_PER_PAGE at 8 make two full rows a page.
                Columns = 4, Gap = Theme.Gap, Key = static prize => prize.Id, Chosen = HandleSelectPrize,
            },
            _noPrizes = new EmptyState(Icon.Gift, T("Nothing to collect right now")) { Grow = 1, Visible = false },
        ],
    };

    /// <summary>
    /// SetPoints hides the icon but keeps the text when the section has no currency item.
    /// </summary>
    Card Purse() => new()
    {
        Height = 36, Padding = (Theme.WideGap, 0), Edge = Theme.Line,
        Children = [new Row { Gap = Theme.Gap, Children = [_currencyIcon = new UIItemSlot(27), _pointsText = new Label { Look = Look.Value }] }],
    };
}
