using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

/// <summary>
/// The slots of one storage as the server last described them, in pages of <see cref="MaxItems"/>. Windows listen and
/// never change it.
/// </summary>
public abstract partial class StorageManager
{
    /// <summary>The patience of a window that keeps a slot for as long as the player thinks.</summary>
    public const double WITHOUT_END = double.PositiveInfinity;

    readonly SortedList<int, Item> _items = [];

    /// <summary>The busy slots, each with the time at which it is free in any case.</summary>
    readonly Dictionary<int, double> _busyItems = [];
    bool _isChanging;

    protected StorageManager(int maxItems, int initialExpansionSlot = 0, Signal<int>? pageSelect = null)
    {
        MaxItems = maxItems;
        InitialExpansionSlot = initialExpansionSlot;
        PageSelect = pageSelect;
        pageSelect?.AddListener(HandleExpansionBagSelect);
        SceneLoader.OnLoadScene.AddListener(_ => Reset());
        Game.OnRestart(Reset);
        Game.OnPackets.Bind(FreeForgotten);
    }

    [Wakes]
    static void Init()
    {
        PacketReceiver.Claim(PacketCode.STORAGE_EXPANSIONS, HandleStorageExpansions);
        PacketReceiver.Claim(PacketCode.PURCHASE_EXPANSION, HandlePurchaseExpansion);
    }

    public int MaxItems { get; }

    /// <summary>The first slot of the pages. The slots below it stand outside them.</summary>
    public int InitialExpansionSlot { get; }

    /// <summary>Pages that the player bought beyond the first.</summary>
    public int Expansions { get; private set; }

    int Capacity => GetFirstSlot(Expansions + 1);

    /// <summary>Everything may have changed: draw anew.</summary>
    public Signal OnUpdateItems { get; } = new();
    public Signal<int, Item> OnItemUpdate { get; } = new();
    public Signal<int> OnItemRemove { get; } = new();

    /// <summary>Any item has changed, come or gone.</summary>
    public Signal OnItemChange { get; } = new();

    /// <summary>A request about the slot is on its way, or has been answered.</summary>
    public Signal<int, bool> OnItemBusy { get; } = new();
    public Signal OnExpansionUpdate { get; } = new();

    /// <summary>Here a window says which page the player wants to see.</summary>
    public Signal<int>? PageSelect { get; }

    /// <summary>The player chose another page.</summary>
    public Signal<int> OnChangeExpansion { get; } = new();

    /// <summary>Puts an item into a slot. An empty record empties it.</summary>
    public void AddItem(int slot, Item item)
    {
        if (!item.IsItem())
        {
            RemoveItem(slot);
            return;
        }
        if (item.Origin is null)
        {
            var before = GetItem(slot);
            item.Origin = before?.Id == item.Id ? before.Origin : item;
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
        // Empty slots may be busy too, as targets of a move whose answer was lost.
        foreach (var slot in _busyItems.Keys.ToArray()) SetBusy(slot, false);
    }

    protected virtual void Reset()
    {
        Expansions = 0;
        _isChanging = false;
        _items.Clear();
        _busyItems.Clear();
        AutoRepairs.Clear();
    }

    public bool IsBusy(int slot) => _isChanging || _busyItems.ContainsKey(slot);

    /// <summary>Makes all slots busy while the server sorts the storage.</summary>
    public void SetChanging(bool value)
    {
        _isChanging = value;
        // The slots of things that came meanwhile still look busy, so all are drawn anew.
        if (!value) OnUpdateItems.Invoke();
    }

    /// <param name="patience">Seconds after which the slot is free without an answer, too.</param>
    public void SetBusy(int slot, bool value, double patience = Request.TIMEOUT)
    {
        if (value) _busyItems[slot] = Game.Clock.RealNow + patience;
        else _busyItems.Remove(slot);
        OnItemBusy.Invoke(slot, value);
    }

    /// <summary>Frees slots that have waited too long for an answer.</summary>
    void FreeForgotten()
    {
        foreach (var (slot, end) in _busyItems)
        {
            if (Game.Clock.RealNow < end) continue;
            SetBusy(slot, false);
            // A listener may have made other slots busy. The rest of the list has its turn in the next frame.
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

    /// <summary>
    /// The slots whose repair the hunt has asked for lately. A repair that was refused must not be asked for again at once.
    /// </summary>
    protected LeftOut<int> AutoRepairs { get; } = new(seconds: 30);

    // Items

    public IReadOnlyDictionary<int, Item> GetItems() => _items;
    public Item? GetItem(int slot) => _items.GetValueOrDefault(slot);
    public ushort GetItemID(int slot) => GetItem(slot)?.Id ?? Item.Empty;

    /// <summary>The lowest slot that holds such an item, or -1.</summary>
    public int SearchItem(ushort itemId)
    {
        for (var i = 0; i < _items.Count; i++)
            if (_items.GetValueAtIndex(i).Id == itemId) return _items.GetKeyAtIndex(i);
        return -1;
    }

    public bool HasTovraType(int type) => _items.Values.Any(item => item.TovraType == type);

    /// <summary>How many pieces of an item the storage holds, all stacks together.</summary>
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

    /// <summary>The kinds of items that carry a flag: the first of each, and how many there are.</summary>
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

    // Room

    public int GetFirstSlot(int page) => InitialExpansionSlot + page * MaxItems;

    public bool IsFull() => GetFreeSlot() < 0;

    /// <summary>Whether an item would find room: in a free slot, or on a stack that it does not fill.</summary>
    public bool CanAddItem(Item addItem) => !IsFull() || addItem.IsStackable && _items.Values.Any(held => !held.IsFullStack(addItem));

    /// <summary>The lowest empty slot, or -1.</summary>
    public int GetFreeSlot() => FindFreeSlot(InitialExpansionSlot, Capacity);

    /// <summary>The lowest empty slot of a page, or -1 when it is full or not owned.</summary>
    public int GetFreeSlot(int page) => page > Expansions ? -1 : FindFreeSlot(GetFirstSlot(page), GetFirstSlot(page + 1));

    public int GetItemCountInExpansion(int page) => _items.Keys.Count(slot => slot >= GetFirstSlot(page) && slot < GetFirstSlot(page + 1));
    public int GetFreeSlotsInExpansion(int page) => MaxItems - GetItemCountInExpansion(page);
    public (int Items, int Capacity) GetSlots() => (_items.Count, Capacity);

    /// <summary>Whether something is in a slot, or on its way there.</summary>
    protected bool IsTaken(int slot) => _items.ContainsKey(slot) || _busyItems.ContainsKey(slot);

    int FindFreeSlot(int first, int end)
    {
        for (var slot = first; slot < end; slot++)
            if (!IsTaken(slot)) return slot;
        return -1;
    }

    static int CountOf(Item item) => item.IsStackable ? item.Durability : 1;
}
