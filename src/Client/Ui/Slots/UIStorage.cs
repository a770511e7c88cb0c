/*
 * Shows one storage as a grid with a pager and a count, and updates pager and count whenever the
 * storage reports a change. Layout creates the controls that Refresh writes to, so it must run
 * first. A right click in the grid reaches Move, which only sends a request and changes nothing
 * here itself.
 */
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>A storage in a window: its pages, its slots, and how full it is.</summary>
sealed class UIStorage(StorageType type) : Panel
{
    [Stands(Dock.Windows)]
    static UIWindow Warehouse() => new(T("Warehouse"), static _ => new UIStorage(StorageType.Warehouse))
    {
        Name = "Warehouse", WindowId = WindowId.Warehouse, With = [new NpcWindow(2)],
    };

    readonly StorageManager _storage = StorageManager.Get(type)!;

    StorageGrid _slots = null!;
    Pager _pages = null!;
    Label _count = null!;

    /// <summary>
    /// The pager counts from 1 and the grid from 0, so choosing page 3 sets grid page 2.
    /// </summary>
    protected override Element Layout() => new Column
    {
        Gap = Theme.Wide,
        Children =
        [
            _slots = new StorageGrid(type) { OnRightClick = Move },
            _pages = new Pager { Changed = page => _slots.Page = page - 1 },
            _count = new Label { Look = Look.Quiet, TextAlign = Align.End },
        ],
    };

    protected override void OnCreate()
    {
        Listen(_storage.OnUpdateItems, Refresh);
        Listen(_storage.OnExpansionUpdate, Refresh);
        Refresh();
    }

    void Refresh()
    {
        var (items, capacity) = _storage.GetSlots();
        _count.Text = $"{items} / {capacity}";
        // Two expansions give three pages, because the storage has one page without any.
        _pages.Pages = _storage.Expansions + 1;
        _pages.Visible = _storage.Expansions > 0;
    }

    /// <summary>Between two open storages an item goes to the other one; else it is used, or put on.</summary>
    void Move(UIItemSlot slot)
    {
        if (slot.GetItem() is not { } item) return;
        // The first match wins, so while the warehouse is open a usable item is stored, not used.
        if (type != StorageType.Inventory) MoveTo(StorageType.Inventory);
        else if (UIWindow.IsWindowOpen(WindowId.Warehouse)) MoveTo(StorageType.Warehouse);
        else if (item.HasChainedId(ItemChainedFlag.USABLE)) UserManager.ItemUse(slot.RealSlot);
        else if (item.SlotId >= 0) UserManager.StorageItemMove(type, slot.RealSlot, StorageType.Wardrobe, item.SlotId);

        void MoveTo(StorageType target)
        {
            // A negative slot means no room, and then no request is sent.
            if (StorageManager.Get(target)!.GetFreeSlot() is >= 0 and var free) UserManager.StorageItemMove(type, slot.RealSlot, target, free);
        }
    }
}
