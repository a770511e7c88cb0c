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
        Node.ChildrenChanged = TakeChildren;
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

    /// <summary>The node's own switch. What is not visible takes no room.</summary>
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
            foreach (var node in Node.Children)
                if (node.Active && node.Element is { } child) _shown[^count--] = child;
            return _shown;
        }
    }

    void TakeChildren()
    {
        _shownIsStale = true;
        Relayout();
    }

    internal override void Switched()
    {
        if (IsOn)
        {
            // Who was gone for less than a frame has not been missed.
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

    double _since = double.NegativeInfinity, _gone = double.NegativeInfinity;

    /// <summary>When it, or what it stands in, came into view or began to mean something else.</summary>
    internal double KnownSince => Parent is null ? _since : Math.Max(_since, Parent.KnownSince);

    /// <summary>Nobody can have read it yet, so no press and no Enter means it.</summary>
    public bool IsFresh => Game.Clock.RealNow - KnownSince < Pointer.Glance;

    /// <summary>Whether Enter, struck in this frame, can mean it: not the second of two quick strikes the first of which brought it up.</summary>
    public bool TakesEnter => !IsFresh && !Focus.IsSecondEnter(KnownSince);

    /// <summary>It means something else from now on. A press on it that has begun is forgotten.</summary>
    public void MarkFresh()
    {
        _since = Game.Clock.RealNow;
        Pointer.Forget(Node, isOther: true);
    }

    /// <summary>The player has just called it up, awaits it, and finds the way there sooner.</summary>
    internal void MarkAwaited()
    {
        foreach (var element in Node.All<Element>()) element._since -= Pointer.Glance / 2;
    }

    /// <summary>What it shows is about to change, so a press on it that has begun is no click.</summary>
    public void ForgetPress() => Pointer.Forget(Node, isOther: false);

    /// <summary>It was made anew, but means what another one did in its place.</summary>
    internal void TakeOver(Element from)
    {
        foreach (var element in Node.All<Element>()) element._since = from._since;
        Pointer.Replace(from.Node, Node);
    }

    /// <summary>It leaves its place in the tree, or has come to another.</summary>
    internal void Rearranged()
    {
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

    /// <summary>Whether controls in it can be used; they show it.</summary>
    public bool Interactable
    {
        get => _interactable;
        set
        {
            if (_interactable == value) return;
            _interactable = value;
            // Also what has a layer of its own.
            foreach (var element in Node.All<Element>()) element.Redraw();
        }
    }

    /// <summary>Whether the pointer finds anything in it. If not, it reaches what lies behind.</summary>
    public bool BlocksPointer { get; set; } = true;

    /// <summary>Labels in the world make way for it while it shows, for neither could be read through the other. Holds for what has its own layer.</summary>
    public bool RepelsLabels { get; set; }

    /// <summary>Whether the pointer finds the element itself, besides what is in it. Components that take pointer events do so anyway.</summary>
    public bool TakesPointer { get; set; }

    /// <summary>It lets the pointer pass, or stands in something that does, as a window that fades away.</summary>
    internal bool IsLeaving => !BlocksPointer || Parent is { IsLeaving: true };

    /// <summary>Usable, or half faded and out of reach.</summary>
    public void SetState(bool isUsable) => SetState(isUsable ? 1 : 0.5f, isUsable, isUsable);

    /// <summary>Alpha, use and pointer in one call.</summary>
    public void SetState(float alpha, bool interactable, bool blocksPointer) =>
        (Alpha, Interactable, BlocksPointer) = (alpha, interactable, blocksPointer);

    /// <summary>Interactable with everything around it.</summary>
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
