namespace Talveria.Engine;

/// <summary>
/// Something flat: a component that brings its own node. All measures are units: a window of 1920 × 1080 shows each as a pixel.
/// Layouts place it, its layer draws it, and both only when something changed.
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

    internal sealed override bool BringsNode => true;

    /// <summary>The elements inside, in the order in which they are laid out and drawn.</summary>
    public IReadOnlyList<Element> Children
    {
        get => Shown;
        init
        {
            foreach (var child in value) Add(child);
        }
    }

    /// <summary>Takes away all that is inside, shown or not.</summary>
    public void DestroyChildren()
    {
        foreach (var child in Node.Children.ToArray()) child.Destroy();
    }

    public T Add<T>(T child) where T : Element
    {
        Node.Add(child.Node);
        return child;
    }

    /// <summary>Components beside the element on its node.</summary>
    public IReadOnlyList<Component> With
    {
        init
        {
            foreach (var component in value) Node.Add(component);
        }
    }

    public string Name { get => Node.Name; init => Node.Name = value; }

    /// <summary>The node's own switch. An element that is not visible takes no room.</summary>
    public bool Visible { get => Node.Active; set => Node.Active = value; }

    /// <summary>The element around this one.</summary>
    public Element? Parent => Node.Parent?.Element;

    /// <summary>The children whose own switch is on.</summary>
    protected internal Element[] Shown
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

    internal override void Switched()
    {
        if (IsOn)
        {
            // The player has not missed an element that was gone for less than a frame.
            if (_gone != Game.Clock.RealNow) _since = Game.Clock.RealNow;
            if (IsLayer) LayerOrder.Changed(this);
            Relayout();
            Redraw();
            return;
        }
        _gone = Game.Clock.RealNow;
        MarkDirty();
        _layer?.Free();
        if (IsLayer) LayerOrder.Changed(this);
    }

    // What the player has seen

    /// <summary>When the element itself came into view, or began to mean something else.</summary>
    double _since = double.NegativeInfinity;

    /// <summary>When the element was last hidden.</summary>
    double _gone = double.NegativeInfinity;

    /// <summary>When the element, or one around it, came into view or began to mean something else.</summary>
    internal double KnownSince => Parent is null ? _since : Math.Max(_since, Parent.KnownSince);

    /// <summary>Whether the element is so new that nobody can have read it. Then no press and no Enter means it.</summary>
    public bool IsFresh => Game.Clock.RealNow - KnownSince < Pointer.Glance;

    /// <summary>
    /// Whether Enter, struck in this frame, can mean the element. The second of two quick strikes cannot when the first one brought
    /// the element up.
    /// </summary>
    public bool TakesEnter => !IsFresh && !Focus.IsSecondEnter(KnownSince);

    /// <summary>Says that the element means something else from now on. A press on it that has begun is forgotten.</summary>
    public void MarkFresh()
    {
        _since = Game.Clock.RealNow;
        Pointer.Forget(Node, changesMeaning: true);
    }

    /// <summary>Halves the time for which the element is fresh: the player has just called it up, and finds the way there sooner.</summary>
    internal void MarkAwaited()
    {
        foreach (var element in Node.All<Element>()) element._since -= Pointer.Glance / 2;
    }

    /// <summary>Says that what the element shows is about to change, so that a press on it that has begun is no click.</summary>
    public void ForgetPress() => Pointer.Forget(Node, changesMeaning: false);

    /// <summary>
    /// Takes the place of an element that meant the same, so that this one is not fresh and a press that has begun goes on.
    /// </summary>
    internal void TakeOver(Element from)
    {
        foreach (var element in Node.All<Element>()) element._since = from._since;
        Pointer.Replace(from.Node, Node);
    }

    /// <summary>Runs before the element leaves its place in the tree, and when it has come to another.</summary>
    internal void Rearranged()
    {
        // Where the element stands directly on the screen now, the next layout has to place it anew.
        _screen = default;
        if (!IsLayer) RedrawAll();
        LayerOrder.Changed(this);
    }

    // Group

    float _alpha = 1;
    bool _interactable = true;

    /// <summary>Opacity of the element with all that is in it.</summary>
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
            // RedrawAll would leave out what has a layer of its own.
            foreach (var element in Node.All<Element>()) element.Redraw();
        }
    }

    /// <summary>Whether the pointer finds anything in the element. If not, the pointer reaches what lies behind.</summary>
    public bool BlocksPointer { get; set; } = true;

    /// <summary>
    /// Whether labels in the world make way for the element while it shows, for neither could be read through the other. Works only
    /// with a layer of its own.
    /// </summary>
    public bool RepelsLabels { get; set; }

    /// <summary>Whether the pointer finds the element itself, besides what is in it. Components that take pointer events do so anyway.</summary>
    public bool TakesPointer { get; set; }

    /// <summary>Whether the element, or one around it, lets the pointer pass, as a window does while it fades away.</summary>
    internal bool IsLeaving => !BlocksPointer || Parent is { IsLeaving: true };

    /// <summary>Makes the element usable, or half faded and out of reach.</summary>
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
