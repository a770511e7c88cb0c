using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The info window of an item: name, description, price and buttons. It opens when a slot of its group is clicked, updates with that
/// slot, and closes when the slot is emptied. Its window is a <see cref="WindowKind.ItemCard"/>.
/// </summary>
/// <param name="group">The group whose <see cref="Channels.ItemInfo"/> opens the window. Some groups share a channel.</param>
public abstract class UICommonItemInfo(UIWindow window, StorageType group) : Panel
{
    ItemBanner _infoBanner = null!;
    Glyph _iconEquipped = null!, _iconBound = null!;
    ScrollView _lines = null!;
    ToolTipLines _informationToolTip = null!;
    Footer _infoPrice = null!;
    UICurrency _price = null!;
    Grid _buttons = null!;
    Column _actions = null!;

    /// <summary>The <see cref="PlacedButtons"/>, each in a container that reserves its position.</summary>
    (Stack Container, Button Action)[] _placedButtons = [];

    readonly SlotWatch _watch = new();

    /// <summary>The slot that was clicked.</summary>
    UIItemSlot? _source;

    protected static UIWindow MakeWindow(Func<UIWindow, UICommonItemInfo> card, WindowId id = WindowId.None) =>
        new(T("Item"), card) { WindowId = id, Kind = WindowKind.ItemCard };

    protected UIWindow Window => window;

    /// <summary>A copy of the slot that was clicked, with its item, its storage, and its indexes in the window and in the storage.</summary>
    protected UIItemSlot Slot => _infoBanner.Slot;

    /// <summary>The item shown now. A confirmation captures it, and checks <c>IsCurrent</c> when the player accepts.</summary>
    protected StorageItem Held => new(Slot.SlotGroup, Slot.RealSlot, Slot.GetItem());

    /// <summary>Whether the window is open, and no request about its item is pending.</summary>
    protected bool CanAct => window.IsOpen && Slot.IsAssigned && !Held.IsBusy;

    /// <summary>Creates a button that works only while <see cref="CanAct"/> is true.</summary>
    protected Button MakeAction(Caption text, Icon icon, Action act, ButtonKind kind = ButtonKind.Normal) =>
        new(text) { Icon = icon, Kind = kind, Clicked = () => { if (CanAct) act(); } };

    /// <summary>
    /// The buttons on the left, from bottom to top, so that the main ones stay in the same position. All are hidden before each
    /// <see cref="Display"/>.
    /// </summary>
    protected virtual Button[] Buttons() => [];

    /// <summary>
    /// The buttons on the right, from bottom to top. Each has a fixed position, so that no other one appears where the player expects it.
    /// </summary>
    protected virtual Button[] PlacedButtons() => [];

    /// <summary>Elements between the description and the buttons, such as an amount and its price.</summary>
    protected virtual Element[] Extras() => [];

    /// <summary>Shows the buttons that apply to the item. Called again whenever it changes.</summary>
    protected abstract void Display(UIItemSlot slot);

    protected void SetItemPriceState(bool isShown) => _infoPrice.Visible = isShown;

    protected sealed override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            _infoBanner = new ItemBanner
            {
                Children =
                [
                    new Row
                    {
                        // In the corner, because the name above may need the whole line.
                        Place = Place.On(Corner.BottomRight, 6, 6),
                        Gap = 3,
                        Children = [_iconEquipped = StatusIcon(Icon.Armour, T("Equipped")), _iconBound = StatusIcon(Icon.Lock, T("Bound to you"))],
                    },
                ],
            },
            _lines = new ScrollView { Grow = 1, Children = [_informationToolTip = new ToolTipLines()] },
            _infoPrice = new Footer(new Label(T("Sells for")) { Look = Look.Quiet, Grow = 1 }, _price = new UICurrency()) { MinHeight = 36 },
            .. Extras(),
            _buttons = new Grid
            {
                Columns = 2,
                Gap = Theme.Gap,
                Children = [_actions = BottomUp(Buttons()), PlacedActions()],
            },
        ],
    };

    Column PlacedActions()
    {
        _placedButtons = [.. PlacedButtons().Select(AddContainer)];
        return BottomUp(_placedButtons.Select(static placed => placed.Container));
    }

    /// <summary>A column whose first element is at the bottom.</summary>
    static Column BottomUp(IEnumerable<Element> elements) => new() { Gap = Theme.Gap, Spread = Spread.End, Children = [.. elements.Reverse()] };
    static (Stack, Button) AddContainer(Button action) => (new() { MinHeight = 36, Children = [action] }, action);

    static Glyph StatusIcon(Icon icon, Caption meaning) => new(icon, 15) { TakesPointer = true, With = [new UIToolTip(meaning)] };

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.ItemInfo(group), HandleDisplay);
        WhenClosed(window, StopFollowing);
        Listen(CharacterManager.OnUpdateLevel, _ => UpdateRequirements());
        Listen(CharacterManager.OnUpdateStat, (_, _, _) => UpdateRequirements());
        Listen(UserManager.OnChangeClass, _ => UpdateRequirements());
    }

    /// <summary>Counts down the remaining time of an item, because the server sends no updates for it.</summary>
    protected override void OnEnable() => Every(1, () =>
    {
        if (Slot.GetItem() is { Timers.Count: > 0 } item) ShowLines(item);
        return true;
    });

    /// <summary>Updates the item after a change of level, stats or class, because the character may now meet its requirements.</summary>
    void UpdateRequirements()
    {
        if (window.IsOpen && Slot.GetItem() is { } item) Show(item);
    }

    void StopFollowing()
    {
        _watch.Stop();
        if (_source.NullIfDestroyed() is { } source && IsStored(source)) source.IsSelected = false;
        _source = null;
    }

    /// <summary>Whether a slot belongs to a storage of the player.</summary>
    static bool IsStored(UIItemSlot slot) => StorageManager.Get(slot.SlotGroup) is not null;

    /// <summary>
    /// Shows the clicked slot's item again, or closes the window if that slot is gone or shows another item. Windows call this after
    /// they have changed slots outside the player's storages, which raise no signals.
    /// </summary>
    public void UpdateItem()
    {
        if (_source is null || IsStored(_source)) return;
        if (_source.IsOn && _source.GetItem() is { } item && item.Id == Slot.GetItem()?.Id) Show(item);
        else window.Hide();
    }

    /// <summary>Opens the info window for a slot, beside the slot's own window. Null or an empty slot closes it.</summary>
    public virtual void HandleDisplay(UIItemSlot? slot)
    {
        if (slot?.GetItem() is not { } item)
        {
            window.Hide();
            return;
        }
        Slot.SlotGroup = slot.SlotGroup;
        Slot.Id = slot.Id;
        Slot.RealSlot = slot.RealSlot;
        Show(item);
        _lines.ScrollToTop();
        StopFollowing();
        _source = slot;
        // Highlights only slots of the player's storages. Elsewhere a highlight has another meaning, such as a reward that is ready.
        if (IsStored(slot)) slot.IsSelected = true;
        _watch.Follow(Held, Show, window.Hide, isBusy => Slot.SetBusy(isBusy));
        window.ShowFor(slot);
    }

    void Show(Item item)
    {
        _infoBanner.Show(item, DescribeKind(item));
        _iconEquipped.Visible = Slot.SlotGroup == StorageType.Wardrobe;
        _iconBound.Visible = item.HasChainedId(BIND);
        SetItemPriceState(item.SellPrice > 0);
        if (item.SellPrice > 0) _price.SetPrice(item.SellCurrency ?? Item.Coins, item.SellPrice);
        foreach (var action in _actions.Children.Concat(_placedButtons.Select(static placed => placed.Action))) action.Visible = false;
        Display(Slot);
        // The containers of hidden buttons keep their space if there is a visible button above them.
        var highest = Array.FindLastIndex(_placedButtons, static placed => placed.Action.Visible);
        foreach (var (index, (container, _)) in _placedButtons.Index()) container.Visible = index <= highest;
        _buttons.Visible = highest >= 0 || _actions.Children.Any(static action => action.Visible);
        ShowLines(item);
    }

    void ShowLines(Item item)
    {
        var lines = ItemToolTipManager.Describe(new(item, Slot.SlotGroup));
        if (_informationToolTip.Text != $"{lines}") _informationToolTip.Show(lines);
    }

    static string DescribeKind(Item item)
    {
        string level = item.HasChainedId(ITEM_LEVEL) && item.ItemLevel != 0 ? T(2948, "Item level {0}", item.ItemLevel) : "";
        var kind = item.IsWearable ? item.KindName : "";
        return level == "" || kind == "" ? level + kind : $"{level} ({kind})";
    }
}

/// <summary>An info window without buttons.</summary>
public sealed class UIItemInfoSimple(UIWindow window, StorageType group) : UICommonItemInfo(window, group)
{
    protected override void Display(UIItemSlot slot) { }
}
