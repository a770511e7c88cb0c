/*
 * Builds the merchant's window and its controls, which the handlers in the rest of the class fill
 * and switch. Layout creates the two pages and assigns the control fields as it goes, so those
 * fields are null until it has run. The two gallery methods drive the game to a merchant and
 * return the view to show, one with a ware selected and one with goods to buy back.
 */
using Talveria.Client.Items;
using Talveria.Client.Quests;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIVendor
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Merchant"), static window => new UIVendor(window))
    {
        Name = "Vendor", WindowId = WindowId.Vendor, Size = WindowSize.Wide, ShowsInventory = true, With = [new NpcWindow(NPC_WINDOW)],
        DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort SMITH = 300;

        driver.TalkTo(SMITH);
        driver.Click(driver.Slot(StorageType.Vendor, 1));
        return driver.Locate();
    }

    [Gallery]
    static Locator Buyback(GameDriver driver)
    {
        const ushort APOTHECARY = 301;

        driver.TalkTo(APOTHECARY);
        // Selling comes first, because the buy-back page would otherwise have nothing from this
        // visit to list.
        foreach (var slot in (int[])[0, 6, 9]) driver.RightClick(driver.Slot(StorageType.Inventory, slot));
        var shop = driver.Locate<UIVendor>();
        shop.Tab(BUYBACK);
        // The list is requested only when its page is shown, so the answer needs time to arrive
        // before the view is taken.
        driver.Step(1);
        return shop;
    }

    TabPages _tabs = null!;
    /// <summary>
    /// Taken from the tabs in OnCreate, not assigned in Layout like the other controls.
    /// </summary>
    Tab _buybackTab = null!;
    ScrollView _itemsView = null!;
    Wares _items = null!, _buyback = null!;
    Footer _foot = null!;
    Button _repairAll = null!;

    static UIVendorItem MakeRow() => new();

    /// <summary>
    /// The order of the pages must match ITEMS = 0 and BUYBACK = 1, since the tabs are indexed and
    /// compared by these numbers. A page put in front would need both constants changed.
    /// </summary>
    protected override Element Layout() => new Stack
    {
        Grow = 1,
        Children =
        [
            _tabs = new TabPages((T("Wares"), ItemsPage()), (T("Buy back"), BuybackPage())) { Changed = HandlePage },
            new UIQuestMark(QuestMarkType.Vendor) { Text = T("A quest asks you to trade"), Place = Place.On(Corner.TopRight, 0, 9) },
            new UIInventory(window) { Place = Place.On(Corner.BottomRight) },
        ],
    };

    /// <summary>
    /// The repair button must keep its UIToolTip, even though it starts without text:
    /// ShowRepairPrice looks it up on the button and writes the items into it.
    /// </summary>
    Column ItemsPage() => new()
    {
        Width = 348,
        Align = Align.Start,
        Grow = 1,
        Children =
        [
            _itemsView = new ScrollView { Grow = 1, Children = [_items = new Wares(MakeRow, UIWindow.Find<UIVendorItemInfo>)] },
            _foot = new Footer(
                new Remark(Icon.Mouse, T("Right-click to sell")) { Grow = 1, Text = { Lines = 1, ShrinksToFit = true } },
                _repairAll = new Button(T("Repair all"))
                {
                    Icon = Icon.Hammer, Clicked = HandleClickRepairAll, With = [new UIButtonSound(UIClip.iRepair), new UIToolTip(default)],
                }),
        ],
    };

    ScrollView BuybackPage() => new()
    {
        Width = 348,
        Align = Align.Start,
        Grow = 1,
        Children =
        [
            _buyback = new Wares(MakeRow, UIWindow.Find<UIVendorItemInfo>)
            {
                Empty = new EmptyState(Icon.Coins, T("Nothing to buy back"), T("You can buy back here what you have sold.")) { Height = 438 },
            },
        ],
    };
}
