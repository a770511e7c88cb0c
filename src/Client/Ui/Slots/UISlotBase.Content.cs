namespace Talveria.Client.Ui;

/// <summary>A slot for things of one kind.</summary>
public abstract class UISlotBase<TSlot, T>(float size) : UISlotBase(size)
    where TSlot : UISlotBase<TSlot, T>
    where T : class
{
    protected T? Content { get; set; }

    public Action<TSlot>? OnAssign { get; set; }
    public Action<TSlot>? OnUnassign { get; set; }
    public Action<TSlot>? OnLeftClick { get; set; }
    public Action<TSlot>? OnRightClick { get; set; }

    protected override bool HearsClicks => OnLeftClick is not null || OnRightClick is not null;

    public sealed override bool IsAssigned => Content is not null;

    protected virtual bool IsSame(T one, T other) => Equals(one, other);

    /// <summary>Shows something, or nothing.</summary>
    public void Assign(T? content)
    {
        // A press on what lay here doesn't mean what has taken its place.
        if (Content is not null && content is not null && !IsSame(Content, content)) MarkFresh();
        if (IsAssigned) Unassign();
        if (content is null) return;
        Content = content;
        Show(content);
        Explain();
        OnAssign?.Invoke((TSlot)this);
    }

    /// <summary>Brings art, texts and marks of what has come.</summary>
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
