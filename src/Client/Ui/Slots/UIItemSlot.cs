using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Ui;

/// <summary>
/// Shows an item, and by default does nothing else. Where dragging is enabled, a drop on another item slot asks the server to
/// move the item; both slots change only when their storages do.
/// </summary>
public class UIItemSlot : UISlotBase<UIItemSlot, Item>
{
    /// <summary>Seconds after which a press is no click any more, but a hold.</summary>
    const double HOLD_TIME = 1.5;

    double _pressedAt;

    public UIItemSlot(float size = 60) : base(size) { }
    public UIItemSlot(Item? item, float size = 60) : base(size) => Assign(item);

    /// <summary>The storage that the slot belongs to.</summary>
    public StorageType SlotGroup { get; set; } = StorageType.None;

    /// <summary>The slot's number in its storage: by default the same as in its window.</summary>
    public int RealSlot { get => _realSlot ?? Id; set => _realSlot = value; }
    int? _realSlot;

    /// <summary>Holding the button long calls <see cref="OnHoldLeftClick"/> instead of a click.</summary>
    public bool UsesHold { get; init; }

    /// <summary>The slot shows a reward. It leaves out the life of a pet, which would read like an amount.</summary>
    public bool IsResult { get; init; }

    public Action<UIItemSlot>? OnHoldLeftClick { get; set; }
    public Action<UIItemSlot>? OnDoubleClick { get; set; }

    public Item? GetItem() => Content;
    public string GetItemName() => Content is null ? "" : Item.GetItemNameWithColor(Content);
    public StorageItem? GetStorageItem() => Content is null ? null : new(SlotGroup, RealSlot, Content);

    /// <summary>Something that the player has not looked at yet.</summary>
    public bool IsNew
    {
        get => (Marks & SlotMarks.New) != 0;
        set => SetMark(SlotMarks.New, value);
    }

    /// <summary>Opens the card that the slot's group has: <c>OnLeftClick = UIItemSlot.ShowInfo</c>.</summary>
    public static void ShowInfo(UIItemSlot slot) => Channels.ItemInfo(slot.SlotGroup).Invoke(slot);

    /// <summary>Shows what the slot's storage holds in its place, and whether that is busy.</summary>
    public void ShowStored() => ShowStored(StorageManager.Get(SlotGroup));

    /// <summary>Shows what a storage holds in the slot's place, even if the storage is not the player's own.</summary>
    public void ShowStored(StorageManager? storage)
    {
        var item = storage?.GetItem(RealSlot);
        if (Content != item) Assign(item);
        SetBusy(storage?.IsBusy(RealSlot) ?? false);
    }

    /// <summary>Shows what is bound to a place of the potion bar.</summary>
    public void UpdatePotionBindSlot(int place)
    {
        var bound = CharacterManager.GetItemBind(place);
        if (bound?.Id != Content?.Id) Assign(bound);
    }

    /// <summary>Shows how many of the slot's item the inventory holds. With <paramref name="greysOut"/> the slot looks busy while there are none.</summary>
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
        Mark = "";
        base.Unassign();
    }

    /// <summary>Brings texts, frame and marks up to date with the item.</summary>
    public void UpdateItem()
    {
        if (Content is not { } item) return;
        var isElemental = item.Kind2 is ItemKind2.PENTAGRAM or ItemKind2.ERRTEL;
        Count = item.BuildTargetText(isDurability: !IsResult, isSingleStack: true);
        CountSign = item.HasLife ? Icon.Heart : Icon.None;
        // The level of a socket seed says which option it gives, not how far it was upgraded.
        Mark = item.Level != 0 && DatabaseManager.GetItemSocketSeed(item.Id) is null ? $"+{item.Level}" : "";
        Rarity = isElemental ? default : FrameOf(item);
        SetElementalAttribute(isElemental ? item.ElementalAttribute : 0);
        SetMark(SlotMarks.Broken, item.IsBroken);
        SetMark(SlotMarks.Padlock, item.HasChainedId(EXCHANGE_TIME) || item.HasChainedId(EXCHANGE) || item.HasChainedId(BIND));
        SetMark(SlotMarks.Clock, item.HasChainedId(EXPIRE));
    }

    /// <summary>The colour of the frame, or none. The server's white stands for no frame.</summary>
    static Color FrameOf(Item item)
    {
        if (item.IsBroken) return ItemColorType.GetColor(ItemColorType.LOW_LEVEL);
        if (item.Quality != 0 && !item.QualityDisplayFrame) return default;
        var color = Item.GetFrameColor(item);
        return color is { R: 255, G: 255, B: 255 } ? default : color;
    }

    protected override (string, string, ToolTipText) BuildToolTip() => Describe(Content!, SlotGroup);

    /// <summary>The tooltip of an item; of the player's own it also says what a merchant pays.</summary>
    internal static (string Name, string Kind, ToolTipText Lines) Describe(Item item, StorageType storage)
    {
        var lines = ItemToolTipManager.Describe(new(item, storage));
        var isOwn = storage is StorageType.Inventory or StorageType.Wardrobe or StorageType.Warehouse;
        var isUnsellable = item.HasChainedId(SELL);
        if (isOwn && !isUnsellable && item.SellCurrency is { } currency)
            lines.Separate().Line(T("Sells for: {0} {1}", CurrencyConverter.ConvertToString(item.SellPrice), Item.GetNameSimple(currency)));
        return (Item.GetName(item, additional: false, loot: false).SetColor(item.Tint), item.KindName, lines);
    }

    // Clicks

    protected override bool HearsClicks => base.HearsClicks || OnDoubleClick is not null || OnHoldLeftClick is not null;

    /// <summary>Whether the second of two quick clicks counts. With the right button it would undo the first, except on a stack.</summary>
    protected override bool TakesSecond(MouseButton button) =>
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
        // A double click is also a click.
        if (e.Clicks % 2 == 0) OnDoubleClick?.Invoke(this);
        OnLeftClick?.Invoke(this);
    }

    // Drops

    protected override bool IsOnlyBound => SlotGroup == StorageType.Potion;

    protected override void Take(UISlotBase source)
    {
        if (source is not UIItemSlot from || from.GetStorageItem() is not { } held)
        {
            base.Take(source);
            return;
        }
        // An item that is on its way already may make room for another one, which a second request would move.
        if (held.IsBusy) return;
        UserManager.StorageItemMove(held.StorageId, held.SlotId, SlotGroup, RealSlot);
    }
}
