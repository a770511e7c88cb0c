/*
 * Builds the merchant's window: one tab for buying, with a section list beside paged wares, and
 * one for returning, with paged wares alone. Layout assigns the fields that the packet handlers
 * and list methods use, so it must run before them. The controls hold no logic of their own: a
 * chosen section leads to ShowSection, a turned page to ShowGoods or ShowRefunds, and a changed
 * tab to HandleTab.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIVendorExtension
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UIVendorExtension(window))
    {
        Name = "VendorExtension", WindowId = WindowId.VendorExtension, Size = WindowSize.Wide,
        DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort OLD_FISHER = 312;

        driver.TalkTo(OLD_FISHER);
        // Escape skips the story that the old fisher tells first.
        driver.Step(1);
        driver.PressKey(Key.Escape);
        driver.Click(driver.Slot(StorageType.VendorExtension, 3));
        return driver.Locate();
    }

    TabPages _tabs = null!;
    SideList<SectionData> _sectionList = null!;
    Wares _items = null!, _refundItems = null!;
    Pager _itemPage = null!, _refundItemPage = null!;

    /// <summary>
    /// The order of the tabs must match PURCHASE = 0 and REFUND = 1, because HandleTab and
    /// HandleWindowState identify a tab by its index.
    /// </summary>
    protected override Element Layout() =>
        _tabs = new TabPages((T("Buy"), PurchasePage()), (T("Return"), RefundPage())) { Grow = 1, Changed = HandleTab };

    Row PurchasePage() => new()
    {
        Grow = 1,
        Gap = Theme.WideGap,
        AlignChildren = Align.Stretch,
        Children =
        [
            new ScrollView
            {
                Width = 168,
                Children =
                [
                    _sectionList = new SideList<SectionData>(static section => new ListRow(section.Text))
                    {
                        Width = 168, MinHeight = 480, Key = static section => section.Id, Chosen = _ => ShowSection(),
                    },
                ],
            },
            Paged(_items = MakeWares(new(Icon.Stall, T("Nothing is for sale here"))), _itemPage = new Pager { Changed = _ => ShowGoods() }),
        ],
    };

    Column RefundPage() => Paged(
        _refundItems = MakeWares(new(Icon.Swap, T("Nothing to return"), T("For a while after you have bought them, some wares can be returned from your bag."))),
        _refundItemPage = new Pager { Changed = _ => ShowRefunds() });

    static Wares MakeWares(EmptyState empty)
    {
        empty.Height = 420;
        // Find is passed as a function and runs at each click, so the card's window need not exist
        // when the list is made. Both tabs use the same card, which tells buying from returning by
        // the ware's Group.
        return new(static () => new UIVendorExtensionItem(), UIWindow.Find<UIVendorExtensionItemInfo>) { Columns = 2, Gap = Theme.Gap, Empty = empty };
    }

    static Column Paged(Wares wares, Pager pager) => new() { Grow = 1, Children = [wares, new Spacer(), pager] };
}
