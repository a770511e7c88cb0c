namespace Talveria.Engine;

/// <summary>
/// A 2D element of the interface: a component that creates its own node. All sizes are in units, which are pixels in a window of
/// 1920 × 1080. Elements are laid out and painted only when something has changed.
/// </summary>
public abstract partial class Element : Component
{
    static readonly Element[] s_none = [];

    Element[] _shown = s_none;
    bool _shownIsStale = true;

    protected Element()
    {
        new Node { Element = this }.Add(this);
        Node.ChildrenChanged = HandleChildrenChange;
    }

    internal sealed override bool CreatesNode => true;

    /// <summary>The visible elements inside, in the order in which they are laid out and drawn.</summary>
    public IReadOnlyList<Element> Children
    {
        get => VisibleChildren;
        init
        {
            foreach (var child in value) Add(child);
        }
    }

    /// <summary>Destroys all elements inside, visible or hidden.</summary>
    public void DestroyChildren()
    {
        foreach (var child in Node.Children.ToArray()) child.Destroy();
    }

    public T Add<T>(T child) where T : Element
    {
        Node.Add(child.Node);
        return child;
    }

    /// <summary>Other components on the element's node.</summary>
    public IReadOnlyList<Component> With
    {
        init
        {
            foreach (var component in value) Node.Add(component);
        }
    }

    public string Name { get => Node.Name; init => Node.Name = value; }

    /// <summary>Whether the element's node is active. A hidden element takes no space.</summary>
    public bool Visible { get => Node.Active; set => Node.Active = value; }

    /// <summary>The element around this one.</summary>
    public Element? Parent => Node.Parent?.Element;

    /// <summary>The children that are <see cref="Visible"/>.</summary>
    protected internal Element[] VisibleChildren
    {
        get
        {
            if (!_shownIsStale) return _shown;
            _shownIsStale = false;
            var count = 0;
            foreach (var node in Node.Children)
                if (node.Active && node.Element is not null) count++;
            _shown = count == 0 ? s_none : new Element[count];
            var next = 0;
            foreach (var node in Node.Children)
                if (node.Active && node.Element is { } child) _shown[next++] = child;
            return _shown;
        }
    }

    void HandleChildrenChange()
    {
        _shownIsStale = true;
        Relayout();
    }

    internal override void HandleOnChange()
    {
        if (IsOn)
        {
            // An element that is hidden and shown in the same frame is not new to the player.
            if (_hiddenAt != Game.Clock.RealNow) _newSince = Game.Clock.RealNow;
            if (IsLayer) LayerOrder.Changed(this);
            Relayout();
            Redraw();
            return;
        }
        _hiddenAt = Game.Clock.RealNow;
        MarkDirty();
        _layer?.Free();
        if (IsLayer) LayerOrder.Changed(this);
    }

    // Protection from accidental clicks on new elements

    /// <summary>When the element itself appeared, or its meaning changed.</summary>
    double _newSince = double.NegativeInfinity;

    /// <summary>When the element was last hidden.</summary>
    double _hiddenAt = double.NegativeInfinity;

    /// <summary>When the element, or one around it, last appeared or changed its meaning.</summary>
    internal double NewSince => Parent is null ? _newSince : Math.Max(_newSince, Parent.NewSince);

    /// <summary>Whether the element is so new that nobody can have read it. Clicks and Enter do not trigger it then.</summary>
    public bool IsTooNewToClick => Game.Clock.RealNow - NewSince < Pointer.ReactionTime;

    /// <summary>
    /// Whether Enter, pressed in this frame, may trigger the element. The second of two quick presses may not if the first one
    /// opened the element.
    /// </summary>
    public bool TakesEnter => !IsTooNewToClick && !Focus.IsSecondEnter(NewSince);

    /// <summary>Treats the element as new, because its meaning has changed. A click that has begun on it is cancelled.</summary>
    public void PreventMisclick()
    {
        _newSince = Game.Clock.RealNow;
        Pointer.CancelClicks(Node, changesMeaning: true);
    }

    /// <summary>Halves the time for which the element is too new to click, because the player has just opened it.</summary>
    internal void AllowClickSooner()
    {
        foreach (var element in Node.All<Element>()) element._newSince -= Pointer.ReactionTime / 2;
    }

    /// <summary>Cancels a click that has begun on the element, because its content is about to change.</summary>
    public void CancelClick() => Pointer.CancelClicks(Node, changesMeaning: false);

    /// <summary>
    /// Replaces an element with the same meaning, so that this one is no newer and a click that has begun there continues here.
    /// </summary>
    internal void TakeOver(Element from)
    {
        foreach (var element in Node.All<Element>()) element._newSince = from._newSince;
        Pointer.Replace(from.Node, Node);
    }

    /// <summary>Runs before the element leaves its position in the tree, and after it has reached another.</summary>
    internal void Rearranged()
    {
        // If the element has no parent now, the next layout must arrange it on the screen.
        _screen = default;
        if (!IsLayer) RedrawAll();
        LayerOrder.Changed(this);
    }

    // State that applies to the children, too

    float _alpha = 1;
    bool _interactable = true;

    /// <summary>The opacity of the element and its children.</summary>
    public float Alpha
    {
        get => _alpha;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (_alpha == value) return;
            _alpha = value;
            Screen.PlacesAreStale = true;
            if (!IsLayer) RedrawAll();
        }
    }

    /// <summary>Whether the controls in the element can be used. They look grey when not.</summary>
    public bool Interactable
    {
        get => _interactable;
        set
        {
            if (_interactable == value) return;
            _interactable = value;
            // RedrawAll would skip children with their own layer.
            foreach (var element in Node.All<Element>()) element.Redraw();
        }
    }

    /// <summary>Whether the pointer can hit the element and its children. If not, it reaches what is behind them.</summary>
    public bool BlocksPointer { get; set; } = true;

    /// <summary>
    /// Whether labels in the world avoid the element while it is visible, because overlapping texts cannot be read. Works only for
    /// an element with its own layer.
    /// </summary>
    public bool RepelsLabels { get; set; }

    /// <summary>
    /// Whether the pointer can hit the element itself, not only its children. Components that handle pointer events don't need this.
    /// </summary>
    public bool TakesPointer { get; set; }

    /// <summary>Whether the element, or one around it, ignores the pointer, as a closing window does.</summary>
    internal bool IgnoresPointer => !BlocksPointer || Parent is { IgnoresPointer: true };

    /// <summary>Enables the element, or disables it and makes it half transparent.</summary>
    public void SetState(bool isUsable) => SetState(isUsable ? 1 : 0.5f, isUsable, isUsable);

    public void SetState(float alpha, bool interactable, bool blocksPointer)
    {
        Alpha = alpha;
        Interactable = interactable;
        BlocksPointer = blocksPointer;
    }

    /// <summary>Whether the element and everything around it are interactable.</summary>
    public bool IsUsable
    {
        get
        {
            for (var element = this; element is not null; element = element.Parent)
                if (!element._interactable) return false;
            return true;
        }
    }
}
