using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The slots of one page of a storage, as the server last described them.</summary>
public sealed class StorageGrid : Grid
{
    readonly StorageManager _storage;
    readonly UIItemSlot[] _slots;

    /// <param name="others">Somebody else's storage of that type; its items are only shown.</param>
    public StorageGrid(StorageType type, int columns = 5, float size = 60, StorageManager? others = null)
    {
        _storage = others ?? StorageManager.Get(type) ?? throw new ArgumentException($"{type} has no slots of its own.");
        Columns = columns;
        Gap = Theme.Gap;
        Cell = (size, size);
        _slots = [.. Enumerable.Range(0, _storage.MaxItems).Select(id =>
            Add(type == StorageType.Tovra ? new UITovraSlot(size) { Name = $"{id}" } : new UIItemSlot(size) { Name = $"{id}" }))];
        foreach (var (id, slot) in _slots.Index())
        {
            slot.Id = id;
            // AuctionHouseBuy is the group of all things that belong to somebody else.
            slot.SlotGroup = others is null ? type : StorageType.AuctionHouseBuy;
            slot.IsDragAndDropEnabled = others is null;
            if (others is not null) continue;
            slot.OnLeftClick = UIItemSlot.ShowInfo;
            slot.OnRightClick = _ => OnRightClick?.Invoke(slot);
        }
        Page = 0;
    }

    public Action<UIItemSlot>? OnRightClick { get; set; }

    /// <summary>The page that is shown, from 0.</summary>
    public int Page
    {
        get;
        set
        {
            field = value;
            foreach (var slot in _slots)
            {
                slot.RealSlot = _storage.GetFirstSlot(value) + slot.Id;
                slot.IsSelected = false;
            }
            Show();
        }
    }

    /// <summary>The slot that shows a place of the storage, if its page is open.</summary>
    public UIItemSlot? Find(int realSlot) => Array.Find(_slots, slot => slot.RealSlot == realSlot);

    protected override void OnCreate()
    {
        Listen(_storage.OnUpdateItems, Show);
        Listen(_storage.OnItemUpdate, (slot, _) => Find(slot)?.ShowStored(_storage));
        Listen(_storage.OnItemRemove, slot => Find(slot)?.ShowStored(_storage));
        Listen(_storage.OnItemBusy, (slot, value) => Find(slot)?.SetBusy(value));
        Show();
    }

    void Show()
    {
        foreach (var slot in _slots) slot.ShowStored(_storage);
    }
}
