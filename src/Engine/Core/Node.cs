using System.Numerics;

namespace Talveria.Engine;

/// <summary>An object in the scene tree, with a name, a transform, components and child nodes.</summary>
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

    /// <summary>Whether <see cref="_world"/> has to be computed again.</summary>
    bool _isWorldStale;

    /// <summary>Whether the node's bone has moved since the transform was last read.</summary>
    bool _hasBoneMoved;

    /// <summary>Head of a linked list of the children that have computed their world matrix since this node last moved.</summary>
    Node? _firstListed;

    /// <summary>The next node in the parent's list.</summary>
    Node? _nextListed;

    /// <summary>Whether the node is in the parent's list.</summary>
    bool _isListed;

    /// <summary>Increases from each child to the next, for <see cref="ComesBefore"/>.</summary>
    long _rank;

    public Node(string name = "", params ReadOnlySpan<Component> components)
    {
        Name = name;
        foreach (var component in components) Add(component);
    }

    public string Name { get; set; }

    /// <summary>Unique while the program runs.</summary>
    public int Id { get; } = Interlocked.Increment(ref s_lastId);

    public Node? Parent { get; private set; }
    public IReadOnlyList<Node> Children => _children;
    public IReadOnlyList<Component> Components => _components;

    /// <summary>The UI element that created this node, if any.</summary>
    internal Element? Element { get; init; }

    /// <summary>A number from 0 to 31. The masks of cameras and picking have a bit for each layer.</summary>
    public int Layer { get; set; }

    /// <summary>True from when the node joins the running tree until it is destroyed.</summary>
    public bool IsAlive { get; private set; }
    public bool IsDestroyed { get; private set; }

    /// <summary>The node's own flag. A node is visible and updated only while all its ancestors are active too.</summary>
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

    /// <summary>Adds a component. On an alive node it is created at once. The node of an <see cref="Element"/> becomes a child.</summary>
    public T Add<T>(T component) where T : Component
    {
        if (component is { CreatesNode: true, Node: { } own })
        {
            Add(own);
            return component;
        }
        component.Join(this);
        _components.Add(component);
        if (IsAlive) Life.Enter(component);
        return component;
    }

    /// <summary>Adds a child. Under an alive node, the whole tree below it is created at once.</summary>
    public Node Add(Node child)
    {
        child.SetParent(this, keepPlace: false);
        return child;
    }

    /// <param name="keepPlace">Keeps the position and rotation in the world, instead of those relative to the parent.</param>
    public void SetParent(Node? parent, bool keepPlace = true)
    {
        if (parent == Parent || IsDestroyed) return;
        if (parent is not null && (parent.IsDestroyed || parent.IsSameOrBelow(this)))
            throw new InvalidOperationException($"\"{Name}\" cannot move below \"{parent.Name}\".");
        var (position, rotation) = keepPlace ? (Position, Rotation) : default;
        // Elements at the old place and at the new one have to be redrawn.
        NotifyElements();
        LeaveParent();
        Parent = parent;
        _rank = Interlocked.Increment(ref s_lastRank);
        parent?._children.Add(this);
        parent?.ChildrenChanged?.Invoke();
        NotifyElements();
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
            NotifyElements();
        }
    }

    /// <summary>Raised when a child is added, removed, reordered, activated or deactivated.</summary>
    internal Action? ChildrenChanged { get; set; }

    /// <summary>Notifies the topmost active elements, at or below this node, that their position in the tree changes.</summary>
    void NotifyElements()
    {
        if (!ActiveInTree) return;
        if (Element is { } element) element.Rearranged();
        else foreach (var child in _children) child.NotifyElements();
    }

    /// <summary>Whether this node comes first in tree order. Neither node may be an ancestor of the other.</summary>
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

    /// <summary>Whether the other node is this node or one of its ancestors.</summary>
    public bool IsSameOrBelow(Node other)
    {
        for (var node = this; node is not null; node = node.Parent)
            if (node == other) return true;
        return false;
    }

    public void Destroy() => Life.Leave(this);

    /// <summary>Destroys the node after some game time.</summary>
    public void Destroy(double seconds) => Game.After(seconds, Destroy);

    internal void MarkAlive() => IsAlive = true;

    internal void MarkDestroyed()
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
        if (!_isListed) return;
        ref var link = ref Parent._firstListed;
        while (link != this) link = ref link!._nextListed;
        link = _nextListed;
        _nextListed = null;
        _isListed = false;
    }

    internal void Remove(Component component) => _components.Remove(component);

    // Search

    public T? Get<T>() where T : class
    {
        foreach (var component in _components)
            if (component is T found) return found;
        return null;
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add(new T());

    /// <summary>The first component of a type on the node itself or below, including inactive ones.</summary>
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

    /// <summary>All components of a type on the node itself and below, in tree order.</summary>
    public List<T> All<T>(List<T>? into = null) where T : class
    {
        into ??= [];
        foreach (var component in _components)
            if (component is T found) into.Add(found);
        foreach (var child in _children) child.All(into);
        return into;
    }

    /// <summary>The first node with this name, direct children before deeper ones.</summary>
    public Node? Find(string name)
    {
        foreach (var child in _children)
            if (child.Name == name) return child;
        foreach (var child in _children)
            if (child.Find(name) is { } found) return found;
        return null;
    }

    /// <summary>The names from the top of the tree down to this node, separated by "/". Unnamed nodes are only for layout and are left out.</summary>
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

    // Transform

    public Vector3 LocalPosition
    {
        get => Updated._localPosition;
        set { if (value != Updated._localPosition) SetPlace(value, _localRotation, _localScale); }
    }

    public Quaternion LocalRotation
    {
        get => Updated._localRotation;
        set { if (value != Updated._localRotation) SetPlace(_localPosition, value, _localScale); }
    }

    public Vector3 LocalScale
    {
        get => Updated._localScale;
        set { if (value != Updated._localScale) SetPlace(_localPosition, _localRotation, value); }
    }

    internal void SetPlace(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        _localPosition = position;
        _localRotation = rotation;
        _localScale = scale;
        MarkMoved();
    }

    /// <summary>
    /// Marks the transform as outdated after the node's bone has moved. Bones move every frame, so it is updated only when it is read.
    /// </summary>
    internal void MarkBoneMoved()
    {
        if (_hasBoneMoved) return;
        _hasBoneMoved = true;
        MarkMoved();
    }

    /// <summary>This node, with its transform updated if its bone has moved.</summary>
    Node Updated
    {
        get
        {
            if (_hasBoneMoved) UpdateFromBone();
            return this;
        }
    }

    void UpdateFromBone()
    {
        _hasBoneMoved = false;
        Parent?.Get<Model>()?.UpdateBoneNode(this);
    }

    /// <summary>
    /// The transform from the node's space to world space. Only the main thread may read it, because the first read after a move computes
    /// it and writes to the node and its parent.
    /// </summary>
    public ref readonly Matrix4x4 World
    {
        get
        {
            if (_isWorldStale) ComputeWorld();
            return ref _world;
        }
    }

    void ComputeWorld()
    {
        if (_hasBoneMoved) UpdateFromBone();
        var local = new BonePose(_localRotation, _localPosition, _localScale).ToMatrix();
        _world = Parent is null ? local : local * Parent.World;
        _isWorldStale = false;
        if (Parent is not null && !_isListed)
        {
            _nextListed = Parent._firstListed;
            Parent._firstListed = this;
            _isListed = true;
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

    /// <summary>The heading in degrees. It turns +z towards +x.</summary>
    public float Yaw
    {
        get => YawOf(Forward);
        set => Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, value * (MathF.PI / 180));
    }

    /// <summary>The heading of a direction, in degrees from -180 to 180.</summary>
    public static float YawOf(Vector3 direction) => MathF.Atan2(direction.X, direction.Z) * (180 / MathF.PI);

    /// <summary>Turns the node so that its z axis points at the target.</summary>
    public void LookAt(Vector3 target)
    {
        var direction = target - Position;
        if (direction.LengthSquared() < 1e-8f) return;
        var pitch = -MathF.Atan2(direction.Y, MathF.Sqrt(direction.X * direction.X + direction.Z * direction.Z));
        Rotation = Quaternion.CreateFromYawPitchRoll(MathF.Atan2(direction.X, direction.Z), pitch, 0);
    }

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);
    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    /// <summary>
    /// Marks the world matrix as outdated, also on the children that have computed theirs. Most children, such as a character's gear, never do.
    /// </summary>
    void MarkMoved()
    {
        _isWorldStale = true;
        while (_firstListed is { } child)
        {
            _firstListed = child._nextListed;
            child._nextListed = null;
            child._isListed = false;
            child.MarkMoved();
        }
    }
}

/// <summary>Returns null for destroyed nodes and components.</summary>
public static class Liveness
{
    public static Node? NullIfDestroyed(this Node? node) => node is { IsDestroyed: false } ? node : null;
    public static T? NullIfDestroyed<T>(this T? component) where T : Component => component is { IsDestroyed: false } ? component : null;
}
