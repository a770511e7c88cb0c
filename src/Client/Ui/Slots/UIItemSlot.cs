using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Ui;

/// <summary>
/// Shows an item. By default, it cannot be clicked or dragged. A drop on another item slot asks the server to move the item, and the
/// slots change only when the server has confirmed that.
/// </summary>
public class UIItemSlot : UISlotBase<UIItemSlot, Item>
{
    /// <summary>The longest press that still counts as a click, in seconds.</summary>
    const double HOLD_TIME = 1.5;

    double _pressedAt;

    public UIItemSlot(float size = 60) : base(size) { }
    public UIItemSlot(Item? item, float size = 60) : base(size) => Assign(item);

    /// <summary>The storage that the slot belongs to.</summary>
    public StorageType SlotGroup { get; set; } = StorageType.None;

    /// <summary>The slot's index in its storage. By default the same as <see cref="UISlotBase.Id"/>.</summary>
    public int RealSlot { get => _realSlot ?? Id; set => _realSlot = value; }
    int? _realSlot;

    /// <summary>Whether a long press calls <see cref="OnHoldLeftClick"/> instead of a click.</summary>
    public bool UsesHold { get; init; }

    /// <summary>Whether the slot shows a reward or result. A pet's life is then hidden, because it would look like an amount.</summary>
    public bool IsResult { get; init; }

    public Action<UIItemSlot>? OnHoldLeftClick { get; set; }
    public Action<UIItemSlot>? OnDoubleClick { get; set; }

    public Item? GetItem() => Content;
    public string GetItemName() => Content is null ? "" : Item.GetItemNameWithColor(Content);
    public StorageItem? GetStorageItem() => Content is null ? null : new(SlotGroup, RealSlot, Content);

    /// <summary>Whether the slot is marked as new.</summary>
    public bool IsNew
    {
        get => (Marks & SlotMarks.New) != 0;
        set => SetMark(SlotMarks.New, value);
    }

    /// <summary>Opens the slot's item card. For use as a handler: <c>OnLeftClick = UIItemSlot.ShowInfo</c>.</summary>
    public static void ShowInfo(UIItemSlot slot) => Channels.ItemInfo(slot.SlotGroup).Invoke(slot);

    /// <summary>Updates item and busy state from the slot's storage.</summary>
    public void ShowStored() => ShowStored(StorageManager.Get(SlotGroup));

    /// <summary>Updates item and busy state from a storage, which may be another player's.</summary>
    public void ShowStored(StorageManager? storage)
    {
        var item = storage?.GetItem(RealSlot);
        if (Content != item) Assign(item);
        SetBusy(storage?.IsBusy(RealSlot) ?? false);
    }

    /// <summary>Shows the item that is bound to a slot of the potion bar.</summary>
    public void UpdatePotionBindSlot(int slot)
    {
        var bound = CharacterManager.GetItemBind(slot);
        if (bound?.Id != Content?.Id) Assign(bound);
    }

    /// <summary>Shows the amount of the item in the inventory. With <paramref name="greysOut"/>, the slot is busy if there is none.</summary>
    public void UpdateItemAmount(bool greysOut)
    {
        if (Content is null) return;
        var amount = InventoryManager.Instance.GetItemAmount(Content);
        SetBusy(greysOut && amount <= 0);
        Count = CurrencyConverter.ConvertToString(amount);
    }

    protected override bool IsSame(Item one, Item other) => one.Id == other.Id;

    protected override void Show(Item item)
    {
        Art.SetItemIcon(item);
        SetBusy(false);
        UpdateItem();
        IsNew = false;
    }

    public override void Unassign()
    {
        CornerText = "";
        base.Unassign();
    }

    /// <summary>Updates texts, frame and marks from the item.</summary>
    public void UpdateItem()
    {
        if (Content is not { } item) return;
        var isElemental = item.Kind2 is ItemKind2.PENTAGRAM or ItemKind2.ERRTEL;
        Count = item.BuildTargetText(isDurability: !IsResult, isSingleStack: true);
        CountIcon = item.HasLife ? Icon.Heart : Icon.None;
        // A socket seed's level is not from upgrades. It selects the option.
        CornerText = item.Level != 0 && DatabaseManager.GetItemSocketSeed(item.Id) is null ? $"+{item.Level}" : "";
        Rarity = isElemental ? default : FrameOf(item);
        SetElementalAttribute(isElemental ? item.ElementalAttribute : 0);
        SetMark(SlotMarks.Broken, item.IsBroken);
        SetMark(SlotMarks.Padlock, item.HasChainedId(EXCHANGE_TIME) || item.HasChainedId(EXCHANGE) || item.HasChainedId(BIND));
        SetMark(SlotMarks.Clock, item.HasChainedId(EXPIRE));
    }

    /// <summary>The colour of the frame, or transparent for none. White from the server also means no frame.</summary>
    static Color FrameOf(Item item)
    {
        if (item.IsBroken) return ItemColorType.GetColor(ItemColorType.LOW_LEVEL);
        if (item.Quality != 0 && !item.QualityDisplayFrame) return default;
        var color = Item.GetFrameColor(item);
        return color is { R: 255, G: 255, B: 255 } ? default : color;
    }

    protected override (string, string, ToolTipText) BuildToolTip() => Describe(Content!, SlotGroup);

    /// <summary>The tooltip of an item, with the selling price if it is the player's own.</summary>
    internal static (string Name, string Kind, ToolTipText Lines) Describe(Item item, StorageType storage)
    {
        var lines = ItemToolTipManager.Describe(new(item, storage));
        var isOwn = storage is StorageType.Inventory or StorageType.Wardrobe or StorageType.Warehouse;
        var isUnsellable = item.HasChainedId(SELL);
        if (isOwn && !isUnsellable && item.SellCurrency is { } currency)
            lines.Separate().Line(T("Sells for: {0} {1}", CurrencyConverter.ConvertToString(item.SellPrice), Item.GetNameSimple(currency)));
        return (Item.GetName(item, additional: false, loot: false).SetColor(item.ThemedNameColor), item.KindName, lines);
    }

    // Clicks

    protected override bool HandlesClicks => base.HandlesClicks || OnDoubleClick is not null || OnHoldLeftClick is not null;

    /// <summary>A second right click would undo the first, for example equip the old weapon again. On a stack, it uses another piece.</summary>
    protected override bool HandlesSecondClick(MouseButton button) =>
        button == MouseButton.Left ? OnDoubleClick is not null : Content is { IsStackable: true, Durability: > 1 };

    protected override void OnPress(PointerEvent e) => _pressedAt = Game.Clock.RealNow;

    protected override void OnClick(PointerEvent e)
    {
        if (IsBusy || !IsAssigned && !TakesEmptyClicks) return;
        if (e.Button == MouseButton.Right) OnRightClick?.Invoke(this);
        if (e.Button != MouseButton.Left) return;
        if (UsesHold && Game.Clock.RealNow - _pressedAt > HOLD_TIME)
        {
            OnHoldLeftClick?.Invoke(this);
            return;
        }
        // A double click calls both handlers.
        if (e.Clicks % 2 == 0) OnDoubleClick?.Invoke(this);
        OnLeftClick?.Invoke(this);
    }

    // Drops

    protected override bool IsReference => SlotGroup == StorageType.Potion;

    protected override void Take(UISlotBase source)
    {
        if (source is not UIItemSlot from || from.GetStorageItem() is not { } held)
        {
            base.Take(source);
            return;
        }
        // A pending request may replace the item, and this one would then move the wrong item.
        if (held.IsBusy) return;
        UserManager.StorageItemMove(held.StorageId, held.SlotId, SlotGroup, RealSlot);
    }
}
