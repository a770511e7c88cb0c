using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

/// <summary>The slots of one storage as the server last described them, in pages of <see cref="MaxItems"/>.</summary>
public abstract partial class StorageManager
{
    /// <summary>For slots that stay busy without a time limit, while a window waits for the player.</summary>
    public const double NO_TIMEOUT = double.PositiveInfinity;

    readonly SortedList<int, Item> _items = [];

    /// <summary>The busy slots, each with the time at which it is freed even without an answer.</summary>
    readonly Dictionary<int, double> _busyItems = [];
    bool _isSorting;

    protected StorageManager(int maxItems, int initialExpansionSlot = 0, Signal<int>? pageSelect = null)
    {
        MaxItems = maxItems;
        InitialExpansionSlot = initialExpansionSlot;
        PageSelect = pageSelect;
        pageSelect?.AddListener(HandleExpansionBagSelect);
        SceneLoader.OnLoadScene.AddListener(_ => Reset());
        Game.OnRestart(Reset);
        Game.OnPackets.AddPermanentListener(FreeTimedOutSlot);
    }

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.STORAGE_EXPANSIONS, HandleStorageExpansions);
        PacketReceiver.RegisterHandler(PacketCode.PURCHASE_EXPANSION, HandlePurchaseExpansion);
    }

    public int MaxItems { get; }

    /// <summary>The first slot of the first page. Lower slots belong to no page.</summary>
    public int InitialExpansionSlot { get; }

    /// <summary>The number of pages that the player has bought in addition to the first.</summary>
    public int Expansions { get; private set; }

    int Capacity => GetFirstSlot(Expansions + 1);

    /// <summary>Everything may have changed, so listeners redraw all slots.</summary>
    public Signal OnUpdateItems { get; } = new();
    public Signal<int, Item> OnItemUpdate { get; } = new();
    public Signal<int> OnItemRemove { get; } = new();

    /// <summary>Any item was added, changed or removed.</summary>
    public Signal OnItemChange { get; } = new();

    /// <summary>A slot has become busy, or free again. Not raised if a change of its item frees it.</summary>
    public Signal<int, bool> OnItemBusy { get; } = new();
    public Signal OnExpansionUpdate { get; } = new();

    /// <summary>Windows invoke this when the player selects a page.</summary>
    public Signal<int>? PageSelect { get; }

    /// <summary>The player selected a page that exists. Only a test listens.</summary>
    public Signal<int> OnChangeExpansion { get; } = new();

    /// <summary>Puts an item into a slot. An empty record clears the slot.</summary>
    public void AddItem(int slot, Item item)
    {
        if (!item.IsItem())
        {
            RemoveItem(slot);
            return;
        }
        if (item.FirstRecord is null)
        {
            var before = GetItem(slot);
            item.FirstRecord = before?.Id == item.Id ? before.FirstRecord : item;
        }
        _items[slot] = item;
        _busyItems.Remove(slot);
        OnItemUpdate.Invoke(slot, item);
        OnItemChange.Invoke();
    }

    public void RemoveItem(int slot)
    {
        _items.Remove(slot);
        _busyItems.Remove(slot);
        OnItemRemove.Invoke(slot);
        OnItemChange.Invoke();
    }

    public void RemoveItems()
    {
        foreach (var slot in _items.Keys.ToArray()) RemoveItem(slot);
        // Empty slots can be busy too, as targets of a move that was never answered.
        foreach (var slot in _busyItems.Keys.ToArray()) SetBusy(slot, false);
    }

    /// <summary>Clears the storage without signals, because the windows that listen are closed with the scene.</summary>
    protected virtual void Reset()
    {
        Expansions = 0;
        _isSorting = false;
        _items.Clear();
        _busyItems.Clear();
        AutoRepairs.Clear();
    }

    public bool IsBusy(int slot) => _isSorting || _busyItems.ContainsKey(slot);

    /// <summary>Makes all slots busy while the server sorts the storage.</summary>
    public void SetSorting(bool value)
    {
        _isSorting = value;
        // Slots that were filled in the meantime were drawn as busy, so all slots are redrawn.
        if (!value) OnUpdateItems.Invoke();
    }

    /// <param name="timeout">Seconds after which the slot is freed even without an answer.</param>
    public void SetBusy(int slot, bool value, double timeout = Request.TIMEOUT)
    {
        if (value) _busyItems[slot] = Game.Clock.RealNow + timeout;
        else _busyItems.Remove(slot);
        OnItemBusy.Invoke(slot, value);
    }

    void FreeTimedOutSlot()
    {
        foreach (var (slot, end) in _busyItems)
        {
            if (Game.Clock.RealNow < end) continue;
            SetBusy(slot, false);
            // A listener may have changed the dictionary. Other slots follow in the next frames.
            return;
        }
    }

    public void SetExpansions(int count)
    {
        Expansions = count;
        OnExpansionUpdate.Invoke();
    }

    void HandleExpansionBagSelect(int id)
    {
        if (id <= Expansions) OnChangeExpansion.Invoke(id);
    }

    /// <summary>The slots whose repair auto hunt has requested recently, so that it does not repeat a refused request at once.</summary>
    protected TemporarySet<int> AutoRepairs { get; } = new(seconds: 30);

    // Items

    public IReadOnlyDictionary<int, Item> GetItems() => _items;
    public Item? GetItem(int slot) => _items.GetValueOrDefault(slot);
    public ushort GetItemID(int slot) => GetItem(slot)?.Id ?? Item.Empty;

    /// <summary>The lowest slot with such an item, or -1.</summary>
    public int SearchItem(ushort itemId)
    {
        for (var i = 0; i < _items.Count; i++)
            if (_items.GetValueAtIndex(i).Id == itemId) return _items.GetKeyAtIndex(i);
        return -1;
    }

    public bool HasTovraType(int type) => _items.Values.Any(item => item.TovraType == type);

    /// <summary>The number of pieces of an item in all stacks.</summary>
    public int GetItemAmount(ushort itemId)
    {
        var amount = 0;
        for (var i = 0; i < _items.Count; i++)
        {
            var item = _items.GetValueAtIndex(i);
            if (item.Id == itemId) amount += CountOf(item);
        }
        return amount;
    }

    public int GetItemAmount(Item? item) => item == null ? 0 : GetItemAmount(item.Id);

    /// <summary>The items with a flag, grouped by id: the first of each, and the total amount.</summary>
    public SortedList<ushort, (Item Item, int Amount)> GetItemList(uint flagId)
    {
        var list = new SortedList<ushort, (Item Item, int Amount)>();
        foreach (var item in _items.Values.Where(item => item.HasChainedId(flagId)))
        {
            var (first, amount) = list.TryGetValue(item.Id, out var known) ? known : (item, 0);
            list[item.Id] = (first, amount + CountOf(item));
        }
        return list;
    }

    public SortedList<ushort, (Item Item, int Amount)> GetBindItemList() => GetItemList(ACTION_BAR_BIND);
    public SortedList<ushort, (Item Item, int Amount)> GetBuffItemList() => GetItemList(BUFF);

    // Free space

    public int GetFirstSlot(int page) => InitialExpansionSlot + page * MaxItems;

    public bool IsFull() => GetFreeSlot() < 0;

    /// <summary>Whether there is a free slot for an item, or a stack with enough space.</summary>
    public bool CanAddItem(Item addItem) => !IsFull() || addItem.IsStackable && _items.Values.Any(held => !held.IsFullStack(addItem));

    /// <summary>The lowest empty slot, or -1.</summary>
    public int GetFreeSlot() => FindFreeSlot(InitialExpansionSlot, Capacity);

    /// <summary>The lowest empty slot of a page, or -1 if the page is full or not bought.</summary>
    public int GetFreeSlot(int page) => page > Expansions ? -1 : FindFreeSlot(GetFirstSlot(page), GetFirstSlot(page + 1));

    public int GetItemCountInExpansion(int page) => _items.Keys.Count(slot => slot >= GetFirstSlot(page) && slot < GetFirstSlot(page + 1));
    public int GetFreeSlotsInExpansion(int page) => MaxItems - GetItemCountInExpansion(page);
    public (int Items, int Capacity) GetSlots() => (_items.Count, Capacity);

    /// <summary>Whether a slot contains an item, or one is being moved there.</summary>
    protected bool IsTaken(int slot) => _items.ContainsKey(slot) || _busyItems.ContainsKey(slot);

    int FindFreeSlot(int first, int end)
    {
        for (var slot = first; slot < end; slot++)
            if (!IsTaken(slot)) return slot;
        return -1;
    }

    static int CountOf(Item item) => item.IsStackable ? item.Durability : 1;
}
