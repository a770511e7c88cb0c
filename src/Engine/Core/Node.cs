using System.Numerics;

namespace Talveria.Engine;

/// <summary>An object of the running game: a name, a place in the tree, a place in space, and components.</summary>
public sealed class Node
{
    static int s_lastId;
    static long s_lastRank;

    readonly List<Node> _children = [];
    readonly List<Component> _components = [];
    Vector3 _localPosition;
    Quaternion _localRotation = Quaternion.Identity;
    Vector3 _localScale = Vector3.One;
    Matrix4x4 _world = Matrix4x4.Identity;
    bool _active = true;

    /// <summary>Whether <see cref="_world"/> has to be worked out again.</summary>
    bool _placeIsStale;

    /// <summary>Whether the node's bone has moved since anybody asked for the place.</summary>
    bool _isLoose;

    /// <summary>The first of the children that have worked out their place since this node last moved. They form a chain.</summary>
    Node? _firstPlaced;

    /// <summary>The next node in the parent's chain.</summary>
    Node? _nextPlaced;

    /// <summary>Whether the node is in the parent's chain.</summary>
    bool _isPlaced;

    /// <summary>Rises from each child to the next.</summary>
    long _rank;

    public Node(string name = "", params ReadOnlySpan<Component> components)
    {
        Name = name;
        foreach (var component in components) Add(component);
    }

    public string Name { get; set; }

    /// <summary>Unique for the run of the program.</summary>
    public int Id { get; } = Interlocked.Increment(ref s_lastId);

    public Node? Parent { get; private set; }
    public IReadOnlyList<Node> Children => _children;
    public IReadOnlyList<Component> Components => _components;

    /// <summary>The element that has brought this node, if one has.</summary>
    internal Element? Element { get; init; }

    /// <summary>A free number from 0 to 31 by which picking and cameras tell groups apart; their masks have a bit for each.</summary>
    public int Layer { get; set; }

    /// <summary>True from the moment the node joined the running tree until it is destroyed.</summary>
    public bool IsAlive { get; private set; }
    public bool IsDestroyed { get; private set; }

    /// <summary>The node's own switch; it shows only while all nodes above are switched on too.</summary>
    public bool Active
    {
        get => _active;
        set
        {
            if (_active == value) return;
            _active = value;
            Parent?.ChildrenChanged?.Invoke();
            if (IsAlive) Life.RefreshActive(this);
        }
    }

    public bool ActiveInTree { get; internal set; }

    // Tree

    /// <summary>Adds a component; on a living node it is created at once. A component that brings its own node joins as a child.</summary>
    public T Add<T>(T component) where T : Component
    {
        if (component is { BringsNode: true, Node: { } own })
        {
            Add(own);
            return component;
        }
        component.Join(this);
        _components.Add(component);
        if (IsAlive) Life.Enter(component);
        return component;
    }

    /// <summary>Adds a child; under a living node the whole tree below it is created at once.</summary>
    public Node Add(Node child)
    {
        child.SetParent(this, keepPlace: false);
        return child;
    }

    public void SetParent(Node? parent, bool keepPlace = true)
    {
        if (parent == Parent || IsDestroyed) return;
        if (parent is not null && (parent.IsDestroyed || parent.IsBelow(this)))
            throw new InvalidOperationException($"\"{Name}\" cannot move below \"{parent.Name}\".");
        var (position, rotation) = keepPlace ? (Position, Rotation) : default;
        // Both the old and the new surroundings have to be drawn again.
        TellElements();
        LeaveParent();
        Parent = parent;
        _rank = Interlocked.Increment(ref s_lastRank);
        parent?._children.Add(this);
        parent?.ChildrenChanged?.Invoke();
        TellElements();
        MarkMoved();
        if (keepPlace)
        {
            Position = position;
            Rotation = rotation;
        }
        if (parent is { IsAlive: true } && !IsAlive) Life.Enter(this);
        else if (IsAlive) Life.RefreshActive(this);
    }

    public int SiblingIndex
    {
        get => Parent?._children.IndexOf(this) ?? 0;
        set
        {
            if (Parent is null) return;
            Parent._children.Remove(this);
            Parent._children.Insert(Math.Clamp(value, 0, Parent._children.Count), this);
            foreach (var sibling in Parent._children) sibling._rank = Interlocked.Increment(ref s_lastRank);
            Parent.ChildrenChanged?.Invoke();
            TellElements();
        }
    }

    /// <summary>Raised when a child came, went, moved among its siblings or was switched on or off, for those who draw by that order.</summary>
    internal Action? ChildrenChanged { get; set; }

    /// <summary>Tells the topmost elements that show here or below that they have another place in the tree.</summary>
    void TellElements()
    {
        if (!ActiveInTree) return;
        if (Element is { } element) element.Rearranged();
        else foreach (var child in _children) child.TellElements();
    }

    /// <summary>Whether a walk through the tree meets this node before another one. Neither may lie below the other.</summary>
    internal bool ComesBefore(Node other)
    {
        var node = this;
        var deeper = Depth - other.Depth;
        for (; deeper > 0; deeper--) node = node.Parent!;
        for (; deeper < 0; deeper++) other = other.Parent!;
        while (node.Parent != other.Parent)
        {
            node = node.Parent!;
            other = other.Parent!;
        }
        return node._rank < other._rank;
    }

    int Depth => Parent is null ? 0 : Parent.Depth + 1;

    public void MoveToEnd() => SiblingIndex = int.MaxValue;

    public bool IsBelow(Node other)
    {
        for (var node = this; node is not null; node = node.Parent)
            if (node == other) return true;
        return false;
    }

    public void Destroy() => Life.Leave(this);

    /// <summary>Destroys the node after some game time.</summary>
    public void Destroy(double seconds) => Game.After(seconds, Destroy);

    internal void Awaken() => IsAlive = true;

    internal void Bury()
    {
        IsAlive = false;
        IsDestroyed = true;
        LeaveParent();
        Parent = null;
    }

    void LeaveParent()
    {
        if (Parent is null) return;
        Parent._children.Remove(this);
        Parent.ChildrenChanged?.Invoke();
        if (!_isPlaced) return;
        ref var link = ref Parent._firstPlaced;
        while (link != this) link = ref link!._nextPlaced;
        link = _nextPlaced;
        _nextPlaced = null;
        _isPlaced = false;
    }

    internal void Forget(Component component) => _components.Remove(component);

    // Search

    public T? Get<T>() where T : class
    {
        foreach (var component in _components)
            if (component is T found) return found;
        return null;
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add(new T());

    /// <summary>The first component of a kind on the node itself or below, hidden ones included.</summary>
    public T? GetBelow<T>() where T : class
    {
        if (Get<T>() is { } own) return own;
        foreach (var child in _children)
            if (child.GetBelow<T>() is { } found) return found;
        return null;
    }

    public T? GetAbove<T>() where T : class
    {
        for (var node = this; node is not null; node = node.Parent)
            if (node.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>All components of a kind on the node itself and below, in the order of the tree.</summary>
    public List<T> All<T>(List<T>? into = null) where T : class
    {
        into ??= [];
        foreach (var component in _components)
            if (component is T found) into.Add(found);
        foreach (var child in _children) child.All(into);
        return into;
    }

    /// <summary>The first node of a name, direct children before deeper ones.</summary>
    public Node? Find(string name)
    {
        foreach (var child in _children)
            if (child.Name == name) return child;
        foreach (var child in _children)
            if (child.Find(name) is { } found) return found;
        return null;
    }

    /// <summary>The names from the top of the tree down to this node, parted by "/". Nodes without a name only lay out and don't count.</summary>
    public string Path
    {
        get
        {
            var above = Parent is null || Parent == Game.Root ? "" : Parent.Path;
            if (above == "") return Name;
            return Name == "" ? above : $"{above}/{Name}";
        }
    }

    public override string ToString() => Path;

    // Place

    public Vector3 LocalPosition
    {
        get => Settled._localPosition;
        set { if (value != Settled._localPosition) SetPlace(value, _localRotation, _localScale); }
    }

    public Quaternion LocalRotation
    {
        get => Settled._localRotation;
        set { if (value != Settled._localRotation) SetPlace(_localPosition, value, _localScale); }
    }

    public Vector3 LocalScale
    {
        get => Settled._localScale;
        set { if (value != Settled._localScale) SetPlace(_localPosition, _localRotation, value); }
    }

    internal void SetPlace(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        _localPosition = position;
        _localRotation = rotation;
        _localScale = scale;
        MarkMoved();
    }

    /// <summary>
    /// Says that the node's bone has moved. Bones move in every frame, so the place is worked out only when somebody asks.
    /// </summary>
    internal void Loosen()
    {
        if (_isLoose) return;
        _isLoose = true;
        MarkMoved();
    }

    /// <summary>This node, after its place has been worked out if its bone had moved.</summary>
    Node Settled
    {
        get
        {
            if (_isLoose) Settle();
            return this;
        }
    }

    void Settle()
    {
        _isLoose = false;
        Parent?.Get<Model>()?.Settle(this);
    }

    /// <summary>
    /// Leads from the node's space to that of the world. Whoever asks first after a move has it worked out, and that writes to the node
    /// and its parent. So only the game's own thread may ask.
    /// </summary>
    public ref readonly Matrix4x4 World
    {
        get
        {
            if (_placeIsStale) WorkOutPlace();
            return ref _world;
        }
    }

    void WorkOutPlace()
    {
        if (_isLoose) Settle();
        var local = new BonePose(_localRotation, _localPosition, _localScale).ToMatrix();
        _world = Parent is null ? local : local * Parent.World;
        _placeIsStale = false;
        if (Parent is not null && !_isPlaced)
        {
            _nextPlaced = Parent._firstPlaced;
            Parent._firstPlaced = this;
            _isPlaced = true;
        }
    }

    public Vector3 Position
    {
        get => Parent is null ? _localPosition : World.Translation;
        set => LocalPosition = Parent is { World.IsIdentity: false } && Matrix4x4.Invert(Parent.World, out var inverse)
            ? Vector3.Transform(value, inverse)
            : value;
    }

    public Quaternion Rotation
    {
        get => Parent is null ? _localRotation : Quaternion.Normalize(Parent.Rotation * LocalRotation);
        set => LocalRotation = Parent is null ? value : Quaternion.Normalize(Quaternion.Inverse(Parent.Rotation) * value);
    }

    /// <summary>The heading in degrees; it turns +z towards +x.</summary>
    public float Yaw
    {
        get => YawOf(Forward);
        set => Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, value * (MathF.PI / 180));
    }

    /// <summary>The heading of a way, in degrees from -180 to 180.</summary>
    public static float YawOf(Vector3 way) => MathF.Atan2(way.X, way.Z) * (180 / MathF.PI);

    /// <summary>Turns the node so that its z points at a place.</summary>
    public void LookAt(Vector3 target)
    {
        var way = target - Position;
        if (way.LengthSquared() < 1e-8f) return;
        var pitch = -MathF.Atan2(way.Y, MathF.Sqrt(way.X * way.X + way.Z * way.Z));
        Rotation = Quaternion.CreateFromYawPitchRoll(MathF.Atan2(way.X, way.Z), pitch, 0);
    }

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);
    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    /// <summary>
    /// Forgets the place, with those of the children that have worked out theirs. Most children, such as a figure's gear, never do.
    /// </summary>
    void MarkMoved()
    {
        _placeIsStale = true;
        while (_firstPlaced is { } child)
        {
            _firstPlaced = child._nextPlaced;
            child._nextPlaced = null;
            child._isPlaced = false;
            child.MarkMoved();
        }
    }
}

/// <summary>Treats destroyed nodes and components as absent.</summary>
public static class Liveness
{
    public static Node? Live(this Node? node) => node is { IsDestroyed: false } ? node : null;
    public static T? Live<T>(this T? component) where T : Component => component is { IsDestroyed: false } ? component : null;
}
