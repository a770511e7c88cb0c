/*
 * Builds the window for held items: a scrolling list, a pager and a button that takes everything.
 * Clicks and page requests go to the class's other part, which sends them to the server and
 * updates the list from the answers.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UiGremoryCase
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UiGremoryCase(window))
    {
        Size = WindowSize.Narrow, WindowId = WindowId.GremoryCase, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.HeldItems)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("held 9").Open<UiGremoryCase>();

    /// <summary>
    /// Holds the current page only, while _count is the total reported by the server.
    /// </summary>
    Rows<UiGremoryCaseItem.Data> _items = null!;
    Pager _searchListPage = null!;
    /// <summary>
    /// Hidden until SetCount receives a number above zero.
    /// </summary>
    Button _takeAllButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _items = new(entry => new UiGremoryCaseItem(entry) { Clicked = () => HandleClick(entry.Id) })
                    {
                        // Find, FindRow and RemoveKey look rows up by this ID, and HandleOpen
                        // drops repeated IDs before filling the list.
                        Key = static entry => entry.Id, Gap = Theme.Gap,
                        Empty = new EmptyState(Icon.Chest, T("Nothing is held for you"), T("This is where prizes and gifts wait for you.")),
                    },
                ],
            },
            _searchListPage = new Pager { Align = Align.Centre, PageRequested = SendSearchListPage },
            _takeAllButton = new Button(Icon.Bag, T("Take all")) { Kind = ButtonKind.Primary, Visible = false, Clicked = HandleClickTakeAll },
        ],
    };
}
