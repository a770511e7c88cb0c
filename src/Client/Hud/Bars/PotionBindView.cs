using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>
/// Where the potion slots are: in a row beside the skills, or in a column at one side of the screen. The list of items for an empty slot
/// opens above the row, or beside the column towards the middle of the screen.
/// </summary>
enum PotionLayout { Row, RightColumn, LeftColumn }

/// <summary>The four potion slots. A click uses the item, a right click clears the slot, and a click on an empty slot lists the items that fit.</summary>
sealed class PotionBindView(PotionLayout layout) : Panel
{
    const int SLOTS = 4, NONE = -1;

    UIPotionSlot[] _potionBind = null!;
    Plate _potionListWindow = null!;
    Grid _potionListContent = null!;

    /// <summary>The slot for which the list of items is open.</summary>
    int _currentSlot = NONE;

    bool IsRow => layout == PotionLayout.Row;
    float Side => IsRow ? 60 : 54;
    float LengthOf(int slots) => slots * (Side + Theme.Gap) - Theme.Gap;

    protected override Element Layout()
    {
        _potionBind = [.. Enumerable.Range(0, SLOTS).Select(SlotOf)];
        return new Stack
        {
            Size = IsRow ? (LengthOf(SLOTS), Side) : (Side, LengthOf(SLOTS)),
            TakesPointer = true,
            Children =
            [
                .. _potionBind,
                _potionListWindow = new Plate
                {
                    Visible = false, OwnLayer = true, Padding = Theme.Gap, Fill = Theme.Ink, Border = Theme.LineHigh, Shadow = Shadow.Medium,
                    Children = [_potionListContent = new Grid { Cell = (Side, Side), Gap = Theme.Gap }],
                },
            ],
        };
    }

    UIPotionSlot SlotOf(int place) => new(Side)
    {
        Id = place,
        Place = IsRow ? Place.At(place * (Side + Theme.Gap), 0) : Place.At(0, place * (Side + Theme.Gap)),
        Repeats = !IsRow,
        OnLeftClick = HandleLeftClick,
        OnRightClick = static slot => slot.Unassign(),
        With = IsRow ? [new ActionBarItemSlot()] : [],
    };

    protected override void OnCreate()
    {
        Listen(CharacterManager.OnInitPotionBind, UpdateBindPotion);
        Listen(CharacterManager.UpdatePotionBindEvent, UpdateBindPotion);
        UpdateBindPotion();
    }

    protected override void OnDisable() => ClosePotionList();

    void UpdateBindPotion()
    {
        foreach (var slot in _potionBind) slot.ShowBind();
    }

    void HandleLeftClick(UIItemSlot slot)
    {
        var wasChoosing = slot.Id == _currentSlot;
        ClosePotionList();
        if (slot.IsAssigned) CharacterManager.UseBindItem(slot.Id);
        else if (!wasChoosing) GeneratePotionList(slot.Id);
    }

    void GeneratePotionList(int place)
    {
        var choices = InventoryManager.Instance.GetBindItemList().Values;
        if (choices.Count == 0)
        {
            PopUp.ShowNotification(T(1145, "You have nothing that fits into this bar."));
            return;
        }
        foreach (var (item, amount) in choices)
            _potionListContent.Add(new UIItemSlot(item.AsStackOf(amount), Side)
            {
                Name = $"choice{item.Id}", Count = CurrencyConverter.ConvertToString(amount), OnLeftClick = _ => Choose(place, item),
            });

        var columns = Math.Min(choices.Count, SLOTS);
        var width = LengthOf(columns) + 2 * Theme.Gap;
        var height = LengthOf((choices.Count + columns - 1) / columns) + 2 * Theme.Gap;
        var along = place * (Side + Theme.Gap) - Theme.Gap;
        _potionListContent.Columns = columns;
        _potionListWindow.Size = (width, height);
        _potionListWindow.Place = layout switch
        {
            PotionLayout.Row => Place.At(along, -height - 9),
            PotionLayout.RightColumn => Place.At(-width - 9, Math.Min(along, LengthOf(SLOTS) - height)),
            _ => Place.At(Side + 9, Math.Min(along, LengthOf(SLOTS) - height)),
        };
        _potionListWindow.Open(0.1, 0, 6);
        _potionBind[place].IsSelected = true;
        _currentSlot = place;
    }

    void Choose(int place, Item item)
    {
        CharacterManager.SetBindPotion(place, item);
        ClosePotionList();
    }

    void ClosePotionList()
    {
        if (_currentSlot == NONE) return;
        _potionBind[_currentSlot].IsSelected = false;
        _potionListWindow.Visible = false;
        _currentSlot = NONE;
        _potionListContent.DestroyChildren();
    }
}

/// <summary>A slot of the potion bar, with the amount in the inventory. Dragging its potion away only clears the slot.</summary>
sealed class UIPotionSlot : UIItemSlot
{
    /// <summary>How long the slot must be held before it uses potions repeatedly, in seconds.</summary>
    const double USE_TIME = 0.5;

    double _repeatsFrom;

    /// <summary>True while the slot is being updated. Clearing it must not remove the player's bind then.</summary>
    bool _isUpdating;

    public UIPotionSlot(float size) : base(size)
    {
        SlotGroup = StorageType.Potion;
        Sign = Icon.Potion;
        IsOnScene = true;
        TakesEmptyClicks = true;
        IsDragAndDropEnabled = true;
        AllowThrowAway = true;
        OnUnassign = _ => { if (!_isUpdating) CharacterManager.SetBindPotion(Id, null); };
    }

    /// <summary>Whether the slot uses potions repeatedly while it is held. Only the column for the on-screen stick does.</summary>
    public bool Repeats { get; init; }

    bool IsRepeating => Repeats && IsAssigned && Game.Clock.Now >= _repeatsFrom;

    public void ShowBind()
    {
        _isUpdating = true;
        UpdatePotionBindSlot(Id);
        _isUpdating = false;
        UpdateItemAmount(greysOut: false);
        CountColor = Count == "0" ? Theme.Bad : Theme.Bone;
    }

    protected override (string, string, ToolTipText) BuildToolTip()
    {
        var tip = Describe(Content!.AsStackOf(InventoryManager.Instance.GetItemAmount(Content)), SlotGroup);
        tip.Lines.Separate().Line(T("Drag another item here from your bag to exchange it."));
        return tip;
    }

    /// <summary>The second click of a double click uses another potion.</summary>
    protected override bool HandlesSecondClick(MouseButton button) => IsAssigned;

    protected override void OnPress(PointerEvent e) => _repeatsFrom = Game.Clock.Now + USE_TIME;

    protected override void OnUpdate()
    {
        // Runs every frame, but has no effect until the server has answered the last use.
        if (IsPressed && IsRepeating && DraggingSlot is null) CharacterManager.UseBindItem(Id);
    }

    /// <summary>Releasing the slot after repeated use must not use one more potion.</summary>
    protected override void OnClick(PointerEvent e)
    {
        if (e.Button != MouseButton.Left || !IsRepeating) base.OnClick(e);
    }

    protected override void Take(UISlotBase source)
    {
        if (source is UIItemSlot { SlotGroup: StorageType.Inventory } from && from.GetItem() is { } item
            && item.HasChainedId(ItemChainedFlag.ACTION_BAR_BIND))
            CharacterManager.SetBindPotion(Id, item);
    }
}
