using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The card of one item: banner, lines, price and actions. It opens when a slot of its group is clicked, follows that slot in
/// its storage, and closes when the slot is emptied. Its window is a <see cref="WindowKind.ItemCard"/>.
/// </summary>
/// <param name="group">Any of the groups that share its channel, <see cref="Channels.ItemInfo"/>.</param>
public abstract class UICommonItemInfo(UIWindow window, StorageType group) : Panel
{
    ItemBanner _infoBanner = null!;
    Glyph _iconEquipped = null!, _iconBound = null!;
    ScrollView _lines = null!;
    ToolTipLines _informationToolTip = null!;
    Foot _infoPrice = null!;
    UICurrency _price = null!;
    Grid _buttons = null!;
    Column _actions = null!;

    /// <summary>The <see cref="PlacedButtons"/>, each in the place that it keeps.</summary>
    (Stack Place, Button Action)[] _places = [];

    readonly SlotWatch _watch = new();

    /// <summary>The slot that was clicked. It is framed while its card shows.</summary>
    UIItemSlot? _source;

    protected static UIWindow MakeWindow(Func<UIWindow, UICommonItemInfo> card, WindowId id = WindowId.None) =>
        new(T("Item"), card) { WindowId = id, Kind = WindowKind.ItemCard };

    protected UIWindow Window => window;

    /// <summary>The card's copy of the slot that was clicked: its item and storage, and its numbers in the window and in the storage.</summary>
    protected UIItemSlot Slot => _infoBanner.Slot;

    /// <summary>What is shown at this moment; a question holds on to it, and asks it later whether it <c>IsCurrent</c>.</summary>
    protected StorageItem Held => new(Slot.SlotGroup, Slot.RealSlot, Slot.GetItem());

    /// <summary>Whether the card is open, and no request about its item is on its way.</summary>
    protected bool IsFree => window.IsOpen && Slot.IsAssigned && !Held.IsBusy;

    /// <summary>A button that acts only while the card <see cref="IsFree"/>.</summary>
    protected Button MakeAction(Caption text, Icon icon, Action act, ButtonKind kind = ButtonKind.Normal) =>
        new(text) { Icon = icon, Kind = kind, Clicked = () => { if (IsFree) act(); } };

    /// <summary>
    /// The actions on the left. The first one is the lowest, so that the main ones keep their place however many there are. All are hidden
    /// before each <see cref="Display"/>.
    /// </summary>
    protected virtual Button[] Buttons() => [];

    /// <summary>
    /// The actions on the right. Each keeps its own place, so that no other one appears where the player is used to clicking it.
    /// </summary>
    protected virtual Button[] PlacedButtons() => [];

    /// <summary>What stands between the lines and the actions, such as an amount and its price.</summary>
    protected virtual Element[] Extras() => [];

    /// <summary>Shows the actions that the item allows; called again whenever it changes.</summary>
    protected abstract void Display(UIItemSlot slot);

    protected void SetItemPriceState(bool isShown) => _infoPrice.Visible = isShown;

    protected sealed override Element Layout() => new Column
    {
        Gap = Theme.Wide,
        Grow = 1,
        Children =
        [
            _infoBanner = new ItemBanner
            {
                Children =
                [
                    new Row
                    {
                        // The name above may need the whole line.
                        Place = Place.On(Corner.BottomRight, 6, 6),
                        Gap = 3,
                        Children = [_iconEquipped = Sign(Icon.Armour, T("Equipped")), _iconBound = Sign(Icon.Lock, T("Bound to you"))],
                    },
                ],
            },
            _lines = new ScrollView { Grow = 1, Children = [_informationToolTip = new ToolTipLines()] },
            _infoPrice = new Foot(new Label(T("Sells for")) { Look = Look.Quiet, Grow = 1 }, _price = new UICurrency()) { MinHeight = 36 },
            .. Extras(),
            _buttons = new Grid
            {
                Columns = 2,
                Gap = Theme.Gap,
                Children = [_actions = Rising(Buttons()), PlacedActions()],
            },
        ],
    };

    Column PlacedActions()
    {
        _places = [.. PlacedButtons().Select(MakePlace)];
        return Rising(_places.Select(static one => one.Place));
    }

    /// <summary>A column whose first part is the lowest.</summary>
    static Column Rising(IEnumerable<Element> parts) => new() { Gap = Theme.Gap, Spread = Spread.End, Children = [.. parts.Reverse()] };
    static (Stack, Button) MakePlace(Button action) => (new() { MinHeight = 36, Children = [action] }, action);

    static Glyph Sign(Icon icon, Caption meaning) => new(icon, 15) { TakesPointer = true, With = [new UIToolTip(meaning)] };

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.ItemInfo(group), HandleDisplay);
        WhenClosed(window, LetGo);
        Listen(CharacterManager.OnUpdateLevel, _ => MeasureAgain());
        Listen(CharacterManager.OnUpdateStat, (_, _, _) => MeasureAgain());
        Listen(UserManager.OnChangeClass, _ => MeasureAgain());
    }

    /// <summary>Counts down the time that an item has left, of which the server sends no news.</summary>
    protected override void OnEnable() => Every(1, () =>
    {
        if (Slot.GetItem() is { Timers.Count: > 0 } item) ShowLines(item);
        return true;
    });

    /// <summary>Shows the item again after a change of the character, against whom its demands are measured.</summary>
    void MeasureAgain()
    {
        if (window.IsOpen && Slot.GetItem() is { } item) Show(item);
    }

    void LetGo()
    {
        _watch.Stop();
        _source.Live()?.IsSelected = false;
        _source = null;
    }

    /// <summary>Opens the card for a slot, beside the window in which that stands; none closes it.</summary>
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
        _lines.ToTop();
        LetGo();
        // Only slots of the player's storages: elsewhere a frame has a meaning of its own, such as a gift that is ready.
        if (StorageManager.Get(slot.SlotGroup) is not null)
        {
            _source = slot;
            _source.IsSelected = true;
        }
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
        foreach (var action in _actions.Children.Concat(_places.Select(static one => one.Action))) action.Visible = false;
        Display(Slot);
        // A place below a visible action stays, even if it is empty.
        var highest = Array.FindLastIndex(_places, static one => one.Action.Visible);
        foreach (var (number, (place, _)) in _places.Index()) place.Visible = number <= highest;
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

/// <summary>A card without actions.</summary>
public sealed class UIItemInfoSimple(UIWindow window, StorageType group) : UICommonItemInfo(window, group)
{
    protected override void Display(UIItemSlot slot) { }
}
