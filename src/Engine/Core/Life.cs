using System.Reflection;

namespace Talveria.Engine;

/// <summary>Walks nodes and components through their steps, in the one order that everything relies on.</summary>
static class Life
{
    static readonly Dictionary<Type, (bool Updates, bool LateUpdates)> s_steps = [];
    static readonly FrameList s_updates = new();
    static readonly FrameList s_lateUpdates = new();

    /// <summary>
    /// The components that are being switched. One of them may switch others meanwhile, which stand at the end until they are done.
    /// </summary>
    static readonly List<Component> s_switching = [];

    static List<Component> s_waitingForStart = [];
    static List<Component> s_starting = [];

    /// <summary>Lets a tree join the running game: all of it is built, then created, then enabled.</summary>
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
            // This node was alive before it moved into the tree, which only comes to life now.
            SetActiveInTree(node);
            return;
        }
        node.ActiveInTree = node.Active && (node.Parent is null || node.Parent.ActiveInTree);
        // The node does not count as living yet, so that what its components build is created with all the rest.
        for (var i = 0; i < node.Components.Count; i++) Guard(node.Components[i], static c => c.OnBuild());
        node.Awaken();
        for (var i = 0; i < node.Children.Count; i++) Build(node.Children[i]);
    }

    static void Create(Component component)
    {
        if (component.IsCreated || component.IsDestroyed) return;
        component.IsCreated = true;
        Guard(component, static c => c.OnCreate());
    }

    /// <summary>Brings the components below in line with the active flags, after all flags hold their new value.</summary>
    public static void RefreshActive(Node top)
    {
        if (!SetActiveInTree(top)) return;
        var first = s_switching.Count;
        var end = top.All(s_switching).Count;
        try
        {
            for (var i = first; i < end; i++) Refresh(s_switching[i]);
        }
        finally { s_switching.RemoveRange(first, end - first); }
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
        component.Switched();
        if (!on)
        {
            Unlist(component);
            Guard(component, static c => c.OnDisable());
            return;
        }
        if (component.IsStarted) List(component);
        else s_waitingForStart.Add(component);
        Guard(component, static c => c.OnEnable());
    }

    public static void Leave(Node node)
    {
        if (node.IsDestroyed) return;
        var components = node.All<Component>();
        // Nodes that a component hands elsewhere as it ends, such as those from a pool, live on.
        foreach (var component in components)
            if (component.Node.IsBelow(node)) End(component);
        BuryAll(node);
    }

    static void BuryAll(Node node)
    {
        while (node.Children.Count > 0) BuryAll(node.Children[^1]);
        node.Bury();
    }

    public static void Leave(Component component)
    {
        if (component.IsDestroyed) return;
        End(component);
        component.Node?.Forget(component);
    }

    static void End(Component component)
    {
        if (component.IsDestroyed) return;
        if (component.IsOn)
        {
            component.IsOn = false;
            component.Switched();
            Unlist(component);
            Guard(component, static c => c.OnDisable());
            // OnDisable may have destroyed the component already.
            if (component.IsDestroyed) return;
        }
        component.IsDestroyed = true;
        Routines.StopAll(component, evenHidden: true);
        if (component.IsCreated) Guard(component, static c => c.OnDestroy());
        component.EndOwned();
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
                if (component.IsOn) List(component);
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

    /// <summary>Lets a component run in each frame, if its type does anything there.</summary>
    static void List(Component component)
    {
        var (updates, lateUpdates) = StepsOf(component.GetType());
        if (updates) s_updates.Add(component);
        if (lateUpdates) s_lateUpdates.Add(component);
    }

    static void Unlist(Component component)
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

    /// <summary>Runs a step and reports what it throws, so that one faulty component does not take the frame with it.</summary>
    public static void Guard(Component component, Action<Component> step)
    {
        try { step(component); }
        catch (Exception e) { Game.Report(e, component.GetType().Name); }
    }

    /// <summary>Components in the order in which they were switched on. They may come and go while the list runs.</summary>
    sealed class FrameList
    {
        readonly List<Component?> _components = [];
        readonly Dictionary<Component, int> _places = [];
        int _gaps;

        public void Add(Component component)
        {
            if (_places.TryAdd(component, _components.Count)) _components.Add(component);
        }

        public void Remove(Component component)
        {
            if (!_places.Remove(component, out var place)) return;
            _components[place] = null;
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
            for (var i = 0; i < _components.Count; i++) _places[_components[i]!] = i;
            _gaps = 0;
        }

        public void Clear()
        {
            _components.Clear();
            _places.Clear();
            _gaps = 0;
        }
    }
}
