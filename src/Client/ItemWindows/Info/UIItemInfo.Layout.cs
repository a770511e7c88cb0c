/*
 * Creates the window of the item card and its action buttons. Buttons and PlacedButtons keep each
 * button in a field, through which Display shows or hides it for the item at hand. The click
 * handlers read Held when they run, not when the buttons are made, so one set of buttons serves
 * every item that the card shows.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

partial class UIItemInfo
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UIItemInfo(window), WindowId.ItemInfo);

    [Gallery] static Locator Sample(GameDriver driver) => ShowCarried(driver, 0);

    /// <summary>Opens the inventory, and the info window of one of its slots.</summary>
    internal static Locator ShowCarried(GameDriver driver, int slot)
    {
        // The inventory must be open first, because the next step clicks one of its slots.
        driver.Open(WindowId.Inventory);
        driver.Click(driver.Slot(StorageType.Inventory, slot));
        return driver.Locate<UIItemInfo>();
    }

    /// <summary>
    /// These are null until Buttons and PlacedButtons have run, so Display must not be called
    /// before them.
    /// </summary>
    Button _equip = null!, _unequip = null!, _use = null!, _multiUse = null!, _restore = null!, _upgrade = null!, _pentagram = null!, _repair = null!,
        _split = null!, _sell = null!, _disassemble = null!, _drop = null!, _destroyButton = null!;

    protected override Button[] Buttons() =>
    [
        _equip = MakeAction(T("Equip"), Icon.Armour, Equip, ButtonKind.Primary),
        _unequip = MakeAction(T("Unequip"), Icon.Bag, Unequip, ButtonKind.Primary),
        _use = MakeAction(T("Use"), Icon.Potion, () => UserManager.ItemUse(Held.SlotId), ButtonKind.Primary),
        _multiUse = MakeAction(T("Use several"), Icon.Stack, () => AskAbout(s_multiUse)),
        _restore = MakeAction(T("Restore"), Icon.Sparkles, () => AskAbout(s_restore)),
        _pentagram = MakeAction(T("Sockets"), Icon.StarDisc, () => Channels.ItemPentagram.Invoke(Held)),
        _split = MakeAction(T("Split"), Icon.Split, () => AskAbout(s_split)),
        _sell = MakeAction(T("Sell"), Icon.Coins, Sell),
        _disassemble = MakeAction(T("Disassemble"), Icon.Branches, () => UIWindow.Open<UIDisassemble>(this)?.Preview(Held)),
        // "Repair" disappears after use. It is last, and therefore at the top, so that no other button moves under the pointer.
        _repair = MakeAction(T("Repair"), Icon.Hammer, Repair),
    ];

    /// <summary>
    /// Display sets Upgrade for worn and carried items alike, but Drop and Destroy for carried
    /// items alone.
    /// </summary>
    protected override Button[] PlacedButtons() =>
    [
        _upgrade = MakeAction(T("Upgrade"), Icon.Anvil, () => Channels.ItemUpgrade.Invoke(Held)),
        _drop = MakeAction(T("Drop"), Icon.Download, Drop),
        _destroyButton = MakeAction(T("Destroy"), Icon.Trash, AskToDestroy, ButtonKind.Danger),
    ];
}
