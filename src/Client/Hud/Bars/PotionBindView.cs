using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>
/// How the potions stand: in a row beside the skills, or in a column at one side of the screen. The choice for an empty slot opens above the row,
/// or beside the column, towards the middle of the screen.
/// </summary>
enum PotionLayout { Row, RightColumn, LeftColumn }

/// <summary>The four potions at hand. A click drinks one, a right click takes it out, and an empty slot offers what the bag has for it.</summary>
sealed class PotionBindView(PotionLayout layout) : Panel
{
    const int SLOTS = 4, NONE = -1;

    UIPotionSlot[] _potionBind = null!;
    Plate _potionListWindow = null!;
    Grid _potionListContent = null!;

    /// <summary>The slot for which the choice is open.</summary>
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

/// <summary>A place of the potion bar with the number that the bag holds. A potion that is dragged off stays in the bag.</summary>
sealed class UIPotionSlot : UIItemSlot
{
    /// <summary>Seconds of holding before the drinking goes on by itself.</summary>
    const double USE_TIME = 0.5;

    double _repeatsFrom;

    /// <summary>The slot is being filled anew. A potion that leaves it meanwhile was not taken out by the player.</summary>
    bool _isShowing;

    public UIPotionSlot(float size) : base(size)
    {
        SlotGroup = StorageType.Potion;
        Sign = Icon.Potion;
        IsOnScene = true;
        TakesEmptyClicks = true;
        IsDragAndDropEnabled = true;
        AllowThrowAway = true;
        OnUnassign = _ => { if (!_isShowing) CharacterManager.SetBindPotion(Id, null); };
    }

    /// <summary>Potions are drunk one after the other while the slot is held down. Only the column under the thumb has such slots.</summary>
    public bool Repeats { get; init; }

    bool IsRepeating => Repeats && IsAssigned && Game.Clock.Now >= _repeatsFrom;

    public void ShowBind()
    {
        _isShowing = true;
        UpdatePotionBindSlot(Id);
        _isShowing = false;
        UpdateItemAmount(greysOut: false);
        CountColor = Count == "0" ? Theme.Bad : Theme.Bone;
    }

    protected override (string, string, ToolTipText) BuildToolTip()
    {
        var tip = Describe(Content!.AsStackOf(InventoryManager.Instance.GetItemAmount(Content)), SlotGroup);
        tip.Lines.Separate().Line(T("Drag another item here from your bag to exchange it."));
        return tip;
    }

    /// <summary>Each of two quick clicks drinks a potion, for a hurt player needs several.</summary>
    protected override bool TakesSecond(MouseButton button) => IsAssigned;

    protected override void OnPress(PointerEvent e) => _repeatsFrom = Game.Clock.Now + USE_TIME;

    protected override void OnUpdate()
    {
        // Nothing happens while the server has yet to answer for the last potion.
        if (IsPressed && IsRepeating && DraggingSlot is null) CharacterManager.UseBindItem(Id);
    }

    /// <summary>Letting go after a long press is no click, which would drink one more.</summary>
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
