using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>Small signs on a slot that say more of what lies there.</summary>
[Flags]
public enum SlotMarks : byte { None = 0, Padlock = 1, Clock = 2, Broken = 4, New = 8 }

/// <summary>
/// A slot as the game's windows use it: what lies in it explains itself, can be dragged to another slot, and turns grey
/// while a request about it is on its way.
/// </summary>
public abstract class UISlotBase : Slot, IPointerClick, IPointerDrag, IPointerDrop
{
    /// <summary>Seconds after which no answer is expected any more.</summary>
    const double BUSY_TIME = 5;

    /// <summary>The copy of the content that follows the pointer.</summary>
    Canvas? _draggedObject;

    /// <summary>The badge of the content's element. It is grey while the element has no effect.</summary>
    Sprite? _element;
    bool _isElementOff;

    Routine? _busyTimer;

    /// <summary>The content was dropped on a slot, so it is not thrown away.</summary>
    bool _dropPerformed;

    protected UISlotBase(float size = 60) : base(size) { }

    public static UISlotBase? DraggingSlot { get; private set; }

    /// <summary>The slot's number in its window.</summary>
    public int Id { get; set; }

    /// <summary>Whether things can be dragged out of the slot and dropped into it.</summary>
    public bool IsDragAndDropEnabled { get; set; }

    /// <summary>Clicks on an empty slot count too.</summary>
    public bool TakesEmptyClicks { get; init; }

    /// <summary>Keeps its content when that is dropped elsewhere, and takes nothing in its place.</summary>
    public bool IsStatic { get; init; }

    /// <summary>What is dragged out and dropped nowhere is gone from the slot.</summary>
    public bool AllowThrowAway { get; init; }

    /// <summary>A key that must be held for a drag to begin.</summary>
    public Key DragKeyModifier { get; init; }

    public bool IsToolTipEnabled { get; init; } = true;

    public SlotMarks Marks { get; set => Change(ref field, value); }

    protected void SetMark(SlotMarks mark, bool value) => Marks = value ? Marks | mark : Marks & ~mark;

    /// <summary>Shows the badge of an element, or none if the number is no element's.</summary>
    public void SetElementalAttribute(int value)
    {
        SetElementalAttributeStatus(true);
        Change(ref _element, ElementBadge.Get(value));
    }

    /// <summary>Darkens the badge while its element has no effect.</summary>
    public void SetElementalAttributeStatus(bool isActive) => Change(ref _isElementOff, !isActive);

    // Content

    public abstract bool IsAssigned { get; }

    /// <summary>Shows what another slot shows, if it can.</summary>
    public abstract bool Assign(UISlotBase source);

    public virtual void Unassign()
    {
        Art.Forget();
        Count = "";
        Rarity = default;
        Marks = SlotMarks.None;
        UIToolTipManager.Hide(this);
        SetElementalAttribute(0);
        SetBusy(false);
    }

    /// <summary>Whether the content lies elsewhere and the slot only refers to it: dropped anywhere, it is let go.</summary>
    protected virtual bool IsOnlyBound => false;

    /// <summary>Whether this slot could hold what lies in the other one.</summary>
    protected abstract bool CanSwapWith(UISlotBase target);
    protected abstract void SwapWith(UISlotBase target);

    /// <summary>What the slot says while the pointer rests on it.</summary>
    protected abstract (string Name, string Kind, ToolTipText Lines) BuildToolTip();

    // Busy

    public bool IsBusy { get; private set; }

    /// <param name="timer">Whether the slot becomes free again after a while even if no answer comes.</param>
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

    /// <summary>After a click the tooltip keeps away until the pointer has left, so that it doesn't cover what has opened.</summary>
    bool _wasClicked;

    protected override void OnStateChange()
    {
        _wasClicked &= IsHovered;
        Explain();
    }

    /// <summary>Explains what lies under the pointer, also when that has only just come there.</summary>
    protected void Explain()
    {
        if (!IsHovered || _wasClicked || !IsAssigned || !IsToolTipEnabled || DraggingSlot is not null)
        {
            UIToolTipManager.Hide(this);
            return;
        }
        UIToolTipManager.Display(this, BuildToolTip);
    }

    /// <summary>A slot that does nothing itself is a part of the row or card around it.</summary>
    Pickable? Row => HearsClicks ? null : Node.GetAbove<Pickable>();

    bool IPointerClick.TakesSecond(PointerEvent e) => Row is IPointerClick row ? row.TakesSecond(e) : TakesSecond(e.Button);

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        var row = Row;
        // A click on a slot of the HUD uses what lies there, and opens nothing.
        _wasClicked = !IsOnScene && (HearsClicks || row?.Clicked is not null);
        if (_wasClicked) UIToolTipManager.Hide(this);
        if (row is IPointerClick around) around.OnPointerClick(e);
        else OnClick(e);
    }

    /// <summary>A slot lights up under the pointer only if it can be dragged or clicked.</summary>
    protected override float Lure => IsDragAndDropEnabled || HearsClicks && (IsAssigned || TakesEmptyClicks) ? Hover : 0;

    protected abstract bool HearsClicks { get; }
    protected virtual bool TakesSecond(MouseButton button) => false;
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
        if (_draggedObject.Live() is { } copy) copy.Offset = Screen.ToUnits(e.Position) - Art.Extent / 2;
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
        if (source.IsOnlyBound)
        {
            // A click that has slipped a little lets nothing go.
            if (source != this) source.Unassign();
        }
        else if (TakesDrops) Take(source);
    }

    protected virtual bool TakesDrops => IsDragAndDropEnabled && !IsBusy;

    /// <summary>Takes what was dropped here from another slot, or changes places with it.</summary>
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
            painter.Sign(icon, SKRect.Inflate(box, -1, -1), color);
            x += 18;
        }
    }
}
