/*
 * Lays out the warehouse window: stored items with the balance and the controls for coins on one
 * side, the player's inventory on the other. A right-click on a stored item hands its slot to the
 * inventory tabs, while the two buttons lead to the coin transactions. The gallery methods operate
 * the window as a player would, and Doll continues from the state that Sample leaves.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIWarehouse
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Warehouse"), static window => new UIWarehouse(window))
    {
        Name = "Warehouse", WindowId = WindowId.Warehouse, Size = WindowSize.Wide, ShowsInventory = true, With = [new NpcWindow(NPC_WINDOW)],
        DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort KEEPER = 303;

        driver.Command("hero").TalkTo(KEEPER);
        for (var slot = 0; slot < 12; slot++) driver.RightClick(driver.Slot(StorageType.Inventory, slot));
        var vault = driver.Locate<UIWarehouse>();
        vault.Type("_amount", "8400000");
        // Refers to the Name given to the button in Layout, so both must change together.
        vault.Click("_deposit");
        driver.Step(1);
        return vault;
    }

    [Gallery(World = true)]
    static void Doll(GameDriver driver)
    {
        Sample(driver).Tab(1);
        driver.Click(driver.Slot(StorageType.Warehouse, 5));
        driver.Step(1);
    }

    UICurrency _zenCurrency = null!;
    /// <summary>
    /// Holds the amount field and both buttons, so that ShowWaiting can disable them together
    /// without touching the items.
    /// </summary>
    Row _money = null!;
    /// <summary>
    /// Accepts digits only, so no sign can be typed. Eighteen nines are still below the maximum of
    /// a long, about 9.2 quintillion, so parsing does not overflow.
    /// </summary>
    TextField _amount = null!;
    /// <summary>
    /// Layout assigns this after it creates the right-click handler that uses it. That works
    /// because the handler reads the field only when a click occurs.
    /// </summary>
    InventoryTabs _own = null!;

    protected override Element Layout() => new Row
    {
        Spread = Spread.Between,
        AlignChildren = Align.Start,
        Children =
        [
            new Column
            {
                Width = 324,
                Gap = Theme.WideGap,
                Children =
                [
                    new Row
                    {
                        Height = 36,
                        Gap = 9,
                        Children = [new Glyph(Icon.Chest), new Label(T("Stored")) { Look = Look.Name, Grow = 1 }, _zenCurrency = new UICurrency()],
                    },
                    new StorageView(StorageType.Warehouse) { HasFooter = false, Slots = { OnRightClick = slot => _own.TakeBack(slot) } },
                    _money = new Row
                    {
                        Gap = Theme.Gap,
                        Children =
                        [
                            _amount = new TextField { Grow = 1, Placeholder = T("Coins"), Accepts = char.IsAsciiDigit, IsAmount = true, Limit = 18 },
                            new Button(T("Deposit")) { Name = "_deposit", Clicked = OnClickDeposit },
                            new Button(T("Withdraw")) { Name = "_withdraw", Clicked = OnClickWithdraw },
                        ],
                    },
                ],
            },
            _own = new InventoryTabs(window),
        ],
    };
}
