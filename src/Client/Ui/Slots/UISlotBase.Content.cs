namespace Talveria.Client.Ui;

/// <summary>A slot whose content is of one type, such as an item or a skill.</summary>
public abstract class UISlotBase<TSlot, T>(float size) : UISlotBase(size)
    where TSlot : UISlotBase<TSlot, T>
    where T : class
{
    protected T? Content { get; set; }

    public Action<TSlot>? OnAssign { get; set; }
    public Action<TSlot>? OnUnassign { get; set; }
    public Action<TSlot>? OnLeftClick { get; set; }
    public Action<TSlot>? OnRightClick { get; set; }

    protected override bool HandlesClicks => OnLeftClick is not null || OnRightClick is not null;

    public sealed override bool IsAssigned => Content is not null;

    protected virtual bool IsSame(T one, T other) => Equals(one, other);

    /// <summary>Replaces the content. Null clears the slot.</summary>
    public void Assign(T? content)
    {
        // A press that began on the old content must not click the new one.
        if (Content is not null && content is not null && !IsSame(Content, content)) PreventMisclick();
        if (IsAssigned) Unassign();
        if (content is null) return;
        Content = content;
        Show(content);
        UpdateToolTip();
        OnAssign?.Invoke((TSlot)this);
    }

    /// <summary>Shows icon, texts and marks of new content.</summary>
    protected abstract void Show(T content);

    public sealed override bool Assign(UISlotBase source)
    {
        if (source is not TSlot { Content: { } content }) return false;
        Assign(content);
        return true;
    }

    public override void Unassign()
    {
        base.Unassign();
        if (Content is null) return;
        Content = null;
        OnUnassign?.Invoke((TSlot)this);
    }

    protected sealed override bool CanSwapWith(UISlotBase target) => target is TSlot;

    protected sealed override void SwapWith(UISlotBase target)
    {
        var mine = Content;
        var other = ((TSlot)target).Content;
        ((TSlot)target).Assign(mine);
        Assign(other);
    }
}
