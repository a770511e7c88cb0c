using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>Small icons on a slot that show properties of its item.</summary>
[Flags]
public enum SlotMarks : byte { None = 0, Padlock = 1, Clock = 2, Broken = 4, New = 8 }

/// <summary>
/// The base of item and skill slots, with tooltip and drag and drop. A slot can be busy, for example while a request about its item is
/// pending. It is then darkened and accepts no drops.
/// </summary>
public abstract class UISlotBase : Slot, IPointerClick, IPointerDrag, IPointerDrop
{
    /// <summary>The longest time for which a slot with a timer stays busy, in seconds.</summary>
    const double BUSY_TIME = 5;

    /// <summary>The copy of the icon that follows the pointer during a drag.</summary>
    Canvas? _draggedObject;

    /// <summary>The icon of the content's element. It is grey while the element has no effect.</summary>
    Sprite? _element;
    bool _isElementOff;

    Routine? _busyTimer;

    /// <summary>Whether the drag ended on a slot, so that the content is not thrown away.</summary>
    bool _dropPerformed;

    protected UISlotBase(float size = 60) : base(size) { }

    public static UISlotBase? DraggingSlot { get; private set; }

    /// <summary>The slot's index in its window.</summary>
    public int Id { get; set; }

    /// <summary>Whether content can be dragged out of the slot and dropped into it.</summary>
    public bool IsDragAndDropEnabled { get; set; }

    /// <summary>Whether the slot can be clicked while it is empty.</summary>
    public bool TakesEmptyClicks { get; init; }

    /// <summary>Whether a drop elsewhere copies the content instead of moving it. Such a slot accepts drops only while it is empty.</summary>
    public bool IsStatic { get; init; }

    /// <summary>Whether a drag that ends outside all slots clears this one.</summary>
    public bool AllowThrowAway { get; init; }

    /// <summary>A key that must be held for a drag to begin.</summary>
    public Key DragKeyModifier { get; init; }

    public bool IsToolTipEnabled { get; init; } = true;

    public SlotMarks Marks { get; set => Change(ref field, value); }

    protected void SetMark(SlotMarks mark, bool value) => Marks = value ? Marks | mark : Marks & ~mark;

    /// <summary>Shows the icon of an element, or none for any other number.</summary>
    public void SetElementalAttribute(int value)
    {
        SetElementalAttributeStatus(true);
        Change(ref _element, ElementBadge.Get(value));
    }

    /// <summary>Greys out the element's icon while the element has no effect.</summary>
    public void SetElementalAttributeStatus(bool isActive) => Change(ref _isElementOff, !isActive);

    // Content

    public abstract bool IsAssigned { get; }

    /// <summary>Copies the content of another slot. Returns false if that is empty or of another type.</summary>
    public abstract bool Assign(UISlotBase source);

    public virtual void Unassign()
    {
        Art.ClearImage();
        Count = "";
        Rarity = default;
        Marks = SlotMarks.None;
        UIToolTipManager.Hide(this);
        SetElementalAttribute(0);
        SetBusy(false);
    }

    /// <summary>Whether the slot only refers to an item in the inventory. A drop on another slot then just clears this one.</summary>
    protected virtual bool IsReference => false;

    /// <summary>Whether this slot can show the content of the other one.</summary>
    protected abstract bool CanSwapWith(UISlotBase target);
    protected abstract void SwapWith(UISlotBase target);

    protected abstract (string Name, string Kind, ToolTipText Lines) BuildToolTip();

    // Busy

    public bool IsBusy { get; private set; }

    /// <param name="timer">Whether the busy state ends after <see cref="BUSY_TIME"/> at the latest.</param>
    public void SetBusy(bool value, bool timer = false)
    {
        if (IsBusy == value) return;
        IsBusy = value;
        _busyTimer?.Stop();
        // The time also runs while the window is closed.
        _busyTimer = value && timer ? Later(BUSY_TIME, () => SetBusy(false), evenHidden: true) : null;
        Redraw();
    }

    // Pointer

    /// <summary>After a click, the tooltip stays hidden until the pointer leaves, so that it doesn't cover a window that has opened.</summary>
    bool _wasClicked;

    protected override void OnStateChange()
    {
        _wasClicked &= IsHovered;
        UpdateToolTip();
    }

    /// <summary>Shows the tooltip if the pointer is over the slot. Also called when the content changes.</summary>
    protected void UpdateToolTip()
    {
        if (!IsHovered || _wasClicked || !IsAssigned || !IsToolTipEnabled || DraggingSlot is not null)
        {
            UIToolTipManager.Hide(this);
            return;
        }
        UIToolTipManager.Display(this, BuildToolTip);
    }

    /// <summary>The row or card that gets the clicks if the slot has no handler.</summary>
    Pickable? Row => HandlesClicks ? null : Node.GetAbove<Pickable>();

    bool IPointerClick.HandlesSecondClick(PointerEvent e) => Row is IPointerClick row ? row.HandlesSecondClick(e) : HandlesSecondClick(e.Button);

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        var row = Row;
        // A click on a slot in the HUD uses the item or skill and opens no window.
        _wasClicked = !IsOnScene && (HandlesClicks || row?.Clicked is not null);
        if (_wasClicked) UIToolTipManager.Hide(this);
        if (row is IPointerClick around) around.OnPointerClick(e);
        else OnClick(e);
    }

    /// <summary>Only slots that can be dragged or clicked are highlighted under the pointer.</summary>
    protected override float HoverStrength => IsDragAndDropEnabled || HandlesClicks && (IsAssigned || TakesEmptyClicks) ? Hover : 0;

    protected abstract bool HandlesClicks { get; }
    protected virtual bool HandlesSecondClick(MouseButton button) => false;
    protected abstract void OnClick(PointerEvent e);

    bool IPointerDrag.OnBeginDrag(PointerEvent e)
    {
        if (e.Button != MouseButton.Left || !IsAssigned) return false;
        if (!IsDragAndDropEnabled || DraggingSlot is not null || !IsModifierDown) return false;
        DraggingSlot = this;
        _dropPerformed = false;
        UIToolTipManager.Hide(this);
        _draggedObject = new Canvas
        {
            Place = Place.At(0, 0),
            Order = Layers.Effects,
            BlocksPointer = false,
            Alpha = 0.9f,
            Children = [new Picture(Sprite) { Size = (Art.Extent.X, Art.Extent.Y) }],
        };
        Game.Persistent.Add(_draggedObject);
        Redraw();
        return true;
    }

    bool IsModifierDown => DragKeyModifier == Key.None || Game.Input.IsHeld(DragKeyModifier);

    void IPointerDrag.OnDrag(PointerEvent e)
    {
        if (_draggedObject.NullIfDestroyed() is { } copy) copy.Offset = Screen.ToUnits(e.Position) - Art.Extent / 2;
    }

    void IPointerDrag.OnEndDrag(PointerEvent e)
    {
        if (DraggingSlot != this) return;
        EndDrag();
        if (!_dropPerformed && !Contains(e.Position) && AllowThrowAway) Unassign();
    }

    void EndDrag()
    {
        if (DraggingSlot == this) DraggingSlot = null;
        _draggedObject?.Destroy();
        _draggedObject = null;
        Redraw();
    }

    protected override void OnDisable() => EndDrag();

    void IPointerDrop.OnDrop(PointerEvent e)
    {
        if (DraggingSlot is not { IsAssigned: true } source) return;
        source._dropPerformed = true;
        if (source.IsReference)
        {
            // A short drag within the slot was meant as a click.
            if (source != this) source.Unassign();
        }
        else if (TakesDrops) Take(source);
    }

    protected virtual bool TakesDrops => IsDragAndDropEnabled && !IsBusy;

    /// <summary>Accepts the content of another slot that was dropped here. Two occupied slots are swapped.</summary>
    protected virtual void Take(UISlotBase source)
    {
        if (!IsAssigned)
        {
            if (Assign(source) && !source.IsStatic) source.Unassign();
        }
        else if (IsStatic) return;
        else if (source.IsStatic) Assign(source);
        else if (CanSwapWith(source) && source.CanSwapWith(this)) source.SwapWith(this);
    }

    // Look

    protected override void DrawOver(Painter painter)
    {
        base.DrawOver(painter);
        if (IsBusy || DraggingSlot == this) painter.Fill(Box, Theme.Well.Fade(.65f), Corner);
        if (_element is not null)
            painter.Sprite(_element, SKRect.Create(Box.Right - 21, Box.Top + 3, 18, 18), _isElementOff ? new(128, 128, 128) : Color.White);
        var x = Box.Left + 3;
        Draw(SlotMarks.Padlock, Icon.Lock, Theme.Ash);
        Draw(SlotMarks.Clock, Icon.Clock, Theme.Amber);
        Draw(SlotMarks.Broken, Icon.Warn, Theme.Bad);
        if ((Marks & SlotMarks.New) != 0) painter.Lozenge(new(Box.Right - 3, Box.Top + 3), 13, Theme.Amber, Theme.Amber, Theme.Void);

        void Draw(SlotMarks mark, Icon icon, Color color)
        {
            if ((Marks & mark) == 0) return;
            var box = SKRect.Create(x, Box.Bottom - 21, 15, 15);
            painter.Fill(Painter.Grow(box, 1), Theme.Void.Fade(.75f), Theme.Corner);
            painter.DrawIcon(icon, SKRect.Inflate(box, -1, -1), color);
            x += 18;
        }
    }
}
