using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The player's side of the trade and warehouse windows, with tabs for the inventory and the equipment.</summary>
sealed class InventoryTabs(UIWindow window) : Composite
{
    const int BAG = 0, EQUIPMENT = 1;

    TabPages _pages = null!;

    protected override Element Layout() =>
        _pages = new TabPages((T("Bag"), new UIInventory(window)), (T("Equipment"), new UIWardrobe(window))) { Width = 324, HasEqualWidths = true };

    public void ShowBag() => _pages.Selected = BAG;

    /// <summary>Takes an item back: equips it if the equipment tab is open and it can be worn, else moves it to the inventory.</summary>
    public void TakeBack(UIItemSlot slot)
    {
        if (slot.GetStorageItem() is not { IsBusy: false } held) return;
        if (_pages.Selected != EQUIPMENT || !UserManager.Equip(held)) UserManager.MoveToFreeSlot(held, StorageType.Inventory);
    }
}
