using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The player's half of a window in which things are handed over: the bag, or in its place what is worn.</summary>
sealed class BagOrDoll(UIWindow window) : Composite
{
    const int BAG = 0, DOLL = 1;

    TabPages _pages = null!;

    protected override Element Layout() =>
        _pages = new TabPages((T("Bag"), new UIInventory(window)), (T("Equipment"), new UIWardrobe(window))) { Width = 324, IsEven = true };

    public void ShowBag() => _pages.Selected = BAG;

    /// <summary>Takes an item from the other half: onto the doll if that shows and the item can be worn, else into the bag.</summary>
    public void TakeBack(UIItemSlot slot)
    {
        if (slot.GetStorageItem() is not { IsBusy: false } held) return;
        if (_pages.Selected != DOLL || !UserManager.Equip(held)) UserManager.MoveToFreeSlot(held, StorageType.Inventory);
    }
}
