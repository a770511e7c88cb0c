using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>Shows one page of a storage and follows its changes.</summary>
public sealed class StorageGrid : Grid
{
    readonly StorageManager _storage;
    readonly UIItemSlot[] _slots;

    /// <param name="others">Another player's storage of that type, whose items cannot be clicked or dragged.</param>
    public StorageGrid(StorageType type, int columns = 5, float size = 60, StorageManager? others = null)
    {
        _storage = others ?? StorageManager.Get(type) ?? throw new ArgumentException($"There is no storage of type {type}.");
        Columns = columns;
        Gap = Theme.Gap;
        Cell = (size, size);
        _slots = [.. Enumerable.Range(0, _storage.MaxItems).Select(id =>
            Add(type == StorageType.Tovra ? new UITovraSlot(size) { Name = $"{id}" } : new UIItemSlot(size) { Name = $"{id}" }))];
        foreach (var (id, slot) in _slots.Index())
        {
            slot.Id = id;
            // The group AuctionHouseBuy stands for all items that are not the player's own.
            slot.SlotGroup = others is null ? type : StorageType.AuctionHouseBuy;
            slot.IsDragAndDropEnabled = others is null;
            if (others is not null) continue;
            slot.OnLeftClick = UIItemSlot.ShowInfo;
            slot.OnRightClick = _ => OnRightClick?.Invoke(slot);
        }
        Page = 0;
    }

    public Action<UIItemSlot>? OnRightClick { get; set; }

    /// <summary>The index of the page.</summary>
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

    /// <summary>The visible slot for an index of the storage, or null if that is on another page.</summary>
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
