using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>A storage in a window: its pages, its slots, and how full it is.</summary>
sealed class UIStorage(StorageType type) : Panel
{
    readonly StorageManager _storage = StorageManager.Get(type)!;

    StorageGrid _slots = null!;
    Pager _pages = null!;
    Label _count = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.Wide,
        Children =
        [
            _slots = new StorageGrid(type) { OnRightClick = Move },
            _pages = new Pager { Changed = page => _slots.Page = page },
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
        _pages.Pages = _storage.Expansions + 1;
        _pages.Visible = _storage.Expansions > 0;
    }

    /// <summary>Between two open storages an item goes to the other one; else it is used.</summary>
    void Move(UIItemSlot slot)
    {
        var isOwn = type == StorageType.Inventory;
        if (isOwn && !UIWindow.IsWindowOpen(WindowId.Warehouse)) UserManager.ItemUse(slot.RealSlot);
        else if (StorageManager.Get(isOwn ? StorageType.Warehouse : StorageType.Inventory)!.GetFreeSlot() is >= 0 and var free)
            UserManager.StorageItemMove(type, slot.RealSlot, isOwn ? StorageType.Warehouse : StorageType.Inventory, free);
    }
}
