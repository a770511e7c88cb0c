/*
 * Shows what a character on sale owns: inventory, tovras, worn equipment and currencies. Each
 * viewer gives its packet code to CharacterViewer, which calls Clear when a character is chosen,
 * while Read runs when the packet arrives. The inventory and tovra pages keep their items in two
 * static ListedStorage instances, from which their views draw, so Clear has to empty these before
 * the next character is shown. The wardrobe and the currency page keep their content in their own
 * elements and fields.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>A storage of the character on sale that the player is viewing.</summary>
public sealed class ListedStorage : StorageManager
{
    /// <summary>
    /// Takes the item limit and the initial expansion slot from the player's own storage of the
    /// same kind, once, when the static instance is created.
    /// </summary>
    ListedStorage(StorageManager own) : base(own.MaxItems, own.InitialExpansionSlot) { }

    public static ListedStorage Inventory { get; } = new(InventoryManager.Instance);
    public static ListedStorage Tovra { get; } = new(TovraManager.Instance);

    /// <summary>Reads items with their slots. If a slot occurs twice, its first item is used.</summary>
    public static IEnumerable<(int Slot, Item Item)> ReadItems(InPacket packet) =>
        packet.List(packet.GetInt32(), static p => (Slot: (int)p.GetUInt8(), Item: p.GetItem()))
            .DistinctBy(static entry => entry.Slot).Where(static entry => entry.Item.IsItem());

    public void Clear()
    {
        // The views are told only after the reset, so that they redraw from the emptied storage.
        Reset();
        OnUpdateItems.Invoke();
    }

    public void Read(InPacket packet)
    {
        // Clearing first keeps the items of an earlier packet out of slots that this one does not
        // fill.
        Clear();
        // The number of expansions precedes the items in the packet. A value outside the range
        // moves to the nearest end: -1 becomes 0.
        SetExpansions(Math.Clamp(packet.GetInt32(), 0, StorageView.PAGES - 1));
        foreach (var (slot, item) in ReadItems(packet)) AddItem(slot, item);
    }
}

/// <summary>The inventory of a character on sale.</summary>
public sealed class UiCharacterAHInventory() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_ITEMS)
{
    protected override Element Layout() => new Card
    {
        Children = [new StorageView(StorageType.Inventory, ListedStorage.Inventory) { HasFooter = false, Place = Place.On(Corner.Centre) }],
    };

    protected override void Clear(UiCharacterAH.CharacterData listed) => ListedStorage.Inventory.Clear();
    protected override void Read(InPacket packet) => ListedStorage.Inventory.Read(packet);
}

/// <summary>The tovras of a character on sale: up to three active ones, and the others.</summary>
public sealed class UiCharacterAHTovra() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_TOVRA)
{
    EquippedTovraCard[] _mainSlots = null!;

    protected override Element Layout()
    {
        // Makes one card for each tovra type. The card's number is also the slot that it shows
        // from the listed storage.
        _mainSlots = [.. Enumerable.Range(0, TovraManager.TYPES).Select(static slot => new EquippedTovraCard(ListedStorage.Tovra, slot))];
        return new Row
        {
            Gap = Theme.Margin,
            AlignChildren = Align.Stretch,
            Children = [new Column { Grow = 1, Gap = Theme.Gap, Children = _mainSlots }, new StorageView(StorageType.Tovra, ListedStorage.Tovra) { HasFooter = false }],
        };
    }

    protected override void Clear(UiCharacterAH.CharacterData listed)
    {
        ListedStorage.Tovra.Clear();
        UpdateEquipmentSlot();
    }

    protected override void Read(InPacket packet)
    {
        ListedStorage.Tovra.Read(packet);
        UpdateEquipmentSlot();
    }

    /// <summary>
    /// Has to run after the storage has changed, as in Clear and Read, because the cards are
    /// refreshed here by an explicit call.
    /// </summary>
    void UpdateEquipmentSlot()
    {
        foreach (var place in _mainSlots) place.Show();
    }
}

/// <summary>The 3D model of a character on sale, surrounded by its equipment.</summary>
public sealed class UiCharacterAHWardrobe() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_WARDROBE)
{
    EquipmentView _doll = null!;
    /// <summary>
    /// Kept so that OnEnable can draw the figure again after OnDisable has cleared the stage.
    /// </summary>
    List<EquipmentData> _worn = [];

    // The group AuctionHouseBuy stands for all items that are not the player's own.
    protected override Element Layout() => new Stack
    {
        Children = [_doll = new EquipmentView(static slot => slot.SlotGroup = StorageType.AuctionHouseBuy) { Width = 546, Place = Place.On(Corner.Centre) }],
    };

    protected override void OnEnable() => ShowFigure();
    protected override void OnDisable() => _doll.Stage.Clear();

    protected override void Clear(UiCharacterAH.CharacterData listed)
    {
        _doll.Stage.Title.Text = listed.Name;
        Show([], []);
    }

    /// <summary>
    /// Arguments are evaluated from left to right, which matches the packet: first the items, then
    /// the worn equipment with a count of one byte. ToDictionary would throw on a repeated slot,
    /// but ReadItems has already dropped repetitions.
    /// </summary>
    protected override void Read(InPacket packet) =>
        Show(ListedStorage.ReadItems(packet).ToDictionary(), packet.List(packet.GetUInt8(), static p => p.GetEquipmentData()));

    void Show(Dictionary<int, Item> items, List<EquipmentData> worn)
    {
        // Goes through the view's slots and not through the items, so that a slot without an entry
        // is overwritten too and keeps nothing of the previous character.
        foreach (var slot in _doll.Slots) slot.Assign(items.GetValueOrDefault(slot.Id));
        if (Listed is not null) _doll.ShowSlotsOf(Listed.ClassData);
        _worn = worn;
        ShowFigure();
    }

    void ShowFigure()
    {
        // If the packet arrives while the page is off, nothing is drawn here. The equipment waits
        // in _worn until OnEnable calls this again.
        if (IsOn && Listed is not null) _doll.Stage.Show(Listed.ClassData, _worn);
    }
}

/// <summary>The currencies of a character on sale.</summary>
public sealed class UiCharacterAHCurrency() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_CURRENCY)
{
    Showpiece _heap = null!;
    UICurrency _zenCurrency = null!;
    Rows<InventoryManager.CurrencyData> _currenciesList = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(_heap = new Showpiece(), _zenCurrency = new UICurrency { Look = Look.Large }) { Height = 180 },
            new ScrollView { Grow = 1, Children = [_currenciesList = new(static _ => new UIInventoryCurrencyItem()) { IsStriped = true }] },
        ],
    };

    protected override void Clear(UiCharacterAH.CharacterData listed)
    {
        _currenciesList.Clear();
        // Hides the previous character's amount until Read sets a new one.
        _zenCurrency.Enabled = false;
    }

    protected override void Read(InPacket packet)
    {
        // The list comes first, followed by one separate amount for the heap and the large figure.
        // If a currency occurs twice, its first amount is shown.
        _currenciesList.Fill(packet.List(packet.GetInt32(), ReadAmount).DistinctBy(static currency => currency.Id));
        var money = ReadAmount(packet);
        _heap.Show(money.Item);
        _zenCurrency.SetPrice(money.Item, money.Amount).Enabled = true;
    }

    /// <summary>
    /// The packet holds only an item and an amount here, so the maximum is a fixed 0.
    /// </summary>
    static InventoryManager.CurrencyData ReadAmount(InPacket packet) => new(packet.GetItem(), packet.GetInt64(), MaxAmount: 0);
}
