using System.Reflection;

namespace Talveria.Engine;

/// <summary>Calls the lifecycle callbacks of components, always in the same order.</summary>
static class Life
{
    static readonly Dictionary<Type, (bool Updates, bool LateUpdates)> s_steps = [];
    static readonly FrameList s_updates = new();
    static readonly FrameList s_lateUpdates = new();

    /// <summary>
    /// The components that <see cref="RefreshActive"/> is updating. Nested calls append theirs, and remove them when they are done.
    /// </summary>
    static readonly List<Component> s_refreshing = [];

    static List<Component> s_waitingForStart = [];
    static List<Component> s_starting = [];

    /// <summary>Starts a tree that was added to the running game: all of it is built, then created, then enabled.</summary>
    public static void Enter(Node top)
    {
        Build(top);
        var components = top.All<Component>();
        foreach (var component in components) Create(component);
        foreach (var component in components) Refresh(component);
    }

    public static void Enter(Component component)
    {
        Guard(component, static c => c.OnBuild());
        Create(component);
        Refresh(component);
    }

    static void Build(Node node)
    {
        if (node.IsAlive)
        {
            // The node was already alive when it was moved into this new tree.
            SetActiveInTree(node);
            return;
        }
        node.ActiveInTree = node.Active && (node.Parent is null || node.Parent.ActiveInTree);
        // The node is not marked alive yet, so that components added by OnBuild are created with the rest of the tree.
        for (var i = 0; i < node.Components.Count; i++) Guard(node.Components[i], static c => c.OnBuild());
        node.MarkAlive();
        for (var i = 0; i < node.Children.Count; i++) Build(node.Children[i]);
    }

    static void Create(Component component)
    {
        if (component.IsCreated || component.IsDestroyed) return;
        component.IsCreated = true;
        Guard(component, static c => c.OnCreate());
    }

    /// <summary>Updates the active flags of a node and all below it, then enables or disables their components.</summary>
    public static void RefreshActive(Node top)
    {
        if (!SetActiveInTree(top)) return;
        var first = s_refreshing.Count;
        var end = top.All(s_refreshing).Count;
        try
        {
            for (var i = first; i < end; i++) Refresh(s_refreshing[i]);
        }
        finally { s_refreshing.RemoveRange(first, end - first); }
    }

    static bool SetActiveInTree(Node node)
    {
        var active = node.Active && (node.Parent is null || node.Parent.ActiveInTree);
        if (active == node.ActiveInTree) return false;
        node.ActiveInTree = active;
        for (var i = 0; i < node.Children.Count; i++) SetActiveInTree(node.Children[i]);
        return true;
    }

    public static void Refresh(Component component)
    {
        if (!component.IsCreated || component.IsDestroyed) return;
        if (!component.Node.ActiveInTree) Routines.StopAll(component);
        var on = component.Enabled && component.Node.ActiveInTree;
        if (on == component.IsOn) return;
        component.IsOn = on;
        component.HandleOnChange();
        if (!on)
        {
            RemoveFromUpdates(component);
            Guard(component, static c => c.OnDisable());
            return;
        }
        if (component.IsStarted) AddToUpdates(component);
        else s_waitingForStart.Add(component);
        Guard(component, static c => c.OnEnable());
    }

    public static void Leave(Node node)
    {
        if (node.IsDestroyed) return;
        var components = node.All<Component>();
        // A component may move nodes out of this tree when it ends, for example back to a pool. Those stay alive.
        foreach (var component in components)
            if (component.Node.IsSameOrBelow(node)) End(component);
        MarkAllDestroyed(node);
    }

    static void MarkAllDestroyed(Node node)
    {
        while (node.Children.Count > 0) MarkAllDestroyed(node.Children[^1]);
        node.MarkDestroyed();
    }

    public static void Leave(Component component)
    {
        if (component.IsDestroyed) return;
        End(component);
        component.Node?.Remove(component);
    }

    static void End(Component component)
    {
        if (component.IsDestroyed) return;
        if (component.IsOn)
        {
            component.IsOn = false;
            component.HandleOnChange();
            RemoveFromUpdates(component);
            Guard(component, static c => c.OnDisable());
            // OnDisable may have destroyed the component already.
            if (component.IsDestroyed) return;
        }
        component.IsDestroyed = true;
        Routines.StopAll(component, evenHidden: true);
        if (component.IsCreated) Guard(component, static c => c.OnDestroy());
        component.DisposeOwned();
    }

    // Frames

    public static void Start()
    {
        while (s_waitingForStart.Count > 0)
        {
            (s_starting, s_waitingForStart) = (s_waitingForStart, s_starting);
            foreach (var component in s_starting)
            {
                if (!component.IsOn || component.IsStarted) continue;
                component.IsStarted = true;
                Guard(component, static c => c.OnStart());
                if (component.IsOn) AddToUpdates(component);
            }
            s_starting.Clear();
        }
    }

    public static void Update() => s_updates.Run(static c => c.OnUpdate());
    public static void LateUpdate() => s_lateUpdates.Run(static c => c.OnLateUpdate());

    public static void Reset()
    {
        s_updates.Clear();
        s_lateUpdates.Clear();
        s_waitingForStart.Clear();
    }

    /// <summary>Adds a component to the update lists, if its type overrides the update callbacks.</summary>
    static void AddToUpdates(Component component)
    {
        var (updates, lateUpdates) = StepsOf(component.GetType());
        if (updates) s_updates.Add(component);
        if (lateUpdates) s_lateUpdates.Add(component);
    }

    static void RemoveFromUpdates(Component component)
    {
        if (!component.IsStarted) return;
        var (updates, lateUpdates) = StepsOf(component.GetType());
        if (updates) s_updates.Remove(component);
        if (lateUpdates) s_lateUpdates.Remove(component);
    }

    static (bool Updates, bool LateUpdates) StepsOf(Type type)
    {
        if (s_steps.TryGetValue(type, out var steps)) return steps;
        bool Has(string name) =>
            type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public, [])!.DeclaringType != typeof(Component);
        return s_steps[type] = (Has(nameof(Component.OnUpdate)), Has(nameof(Component.OnLateUpdate)));
    }

    /// <summary>Calls a callback and reports any exception, so that one faulty component does not stop the frame.</summary>
    public static void Guard(Component component, Action<Component> step)
    {
        try { step(component); }
        catch (Exception e) { Game.Report(e, component.GetType().Name); }
    }

    /// <summary>Components in the order in which they were enabled. They can be added and removed while the list runs.</summary>
    sealed class FrameList
    {
        readonly List<Component?> _components = [];
        readonly Dictionary<Component, int> _indices = [];
        int _gaps;

        public void Add(Component component)
        {
            if (_indices.TryAdd(component, _components.Count)) _components.Add(component);
        }

        public void Remove(Component component)
        {
            if (!_indices.Remove(component, out var index)) return;
            _components[index] = null;
            _gaps++;
        }

        public void Run(Action<Component> step)
        {
            var count = _components.Count;
            for (var i = 0; i < count; i++)
                if (_components[i] is { } component) Guard(component, step);
            if (_gaps > 32 && _gaps > _components.Count / 2) Compact();
        }

        void Compact()
        {
            _components.RemoveAll(static c => c is null);
            for (var i = 0; i < _components.Count; i++) _indices[_components[i]!] = i;
            _gaps = 0;
        }

        public void Clear()
        {
            _components.Clear();
            _indices.Clear();
            _gaps = 0;
        }
    }
}
