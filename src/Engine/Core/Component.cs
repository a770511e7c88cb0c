namespace Talveria.Engine;

/// <summary>Behaviour on a node. Override the callbacks that you need. Listeners, routines and owned objects end with the component.</summary>
public abstract class Component
{
    List<IDisposable>? _owned;
    bool _enabled = true;

    public Node Node { get; private set; } = null!;

    /// <summary>The component is updated only while this is true and its node is active in the tree.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value) return;
            _enabled = value;
            Life.Refresh(this);
        }
    }

    /// <summary>Whether the component is enabled and its node is active in the tree.</summary>
    public bool IsOn { get; internal set; }
    public bool IsCreated { get; internal set; }
    public bool IsStarted { get; internal set; }
    public bool IsDestroyed { get; internal set; }

    // Lifecycle callbacks, in the order in which they run

    /// <summary>Nodes that are added here are created together with the rest of the tree.</summary>
    protected internal virtual void OnBuild() { }
    protected internal virtual void OnCreate() { }
    protected internal virtual void OnEnable() { }
    /// <summary>Runs once, right before the first update.</summary>
    protected internal virtual void OnStart() { }
    protected internal virtual void OnUpdate() { }
    protected internal virtual void OnLateUpdate() { }
    protected internal virtual void OnDisable() { }
    protected internal virtual void OnDestroy() { }

    /// <summary>True for components that create their own node; see <see cref="Node.Add{T}(T)"/>.</summary>
    internal virtual bool CreatesNode => false;

    /// <summary>
    /// Runs right before <see cref="OnEnable"/> and <see cref="OnDisable"/>. The engine's own components use it, so that subclasses
    /// can override those two without calling the base method.
    /// </summary>
    internal virtual void HandleOnChange() { }

    /// <summary>Destroys the component, and its node if the component created it.</summary>
    public void Destroy()
    {
        if (CreatesNode) Node.Destroy();
        else Life.Leave(this);
    }

    // Owned objects

    /// <summary>Disposes the object when the component is destroyed.</summary>
    public T Own<T>(T thing) where T : IDisposable
    {
        (_owned ??= []).Add(thing);
        return thing;
    }

    public void Listen(Signal signal, Action handler) => Own(signal.Listen(handler));
    public void Listen<T>(Signal<T> signal, Action<T> handler) => Own(signal.Listen(handler));
    public void Listen<T1, T2>(Signal<T1, T2> signal, Action<T1, T2> handler) => Own(signal.Listen(handler));
    public void Listen<T1, T2, T3>(Signal<T1, T2, T3> signal, Action<T1, T2, T3> handler) => Own(signal.Listen(handler));

    // Routines

    /// <summary>Starts a routine. It ends when the node becomes inactive or is destroyed, and does not start on an inactive node.</summary>
    public Routine Run(IEnumerator<Wait> steps) => Routines.Start(this, steps);

    /// <summary>Ends this component's routines, except those started with <c>evenHidden</c>.</summary>
    public void StopRoutines() => Routines.StopAll(this);

    /// <summary>
    /// Calls the action after some game time, or in the next frame for 0. The call is cancelled when the node becomes inactive, or
    /// with <paramref name="evenHidden"/> only when the component is destroyed.
    /// </summary>
    public Routine Later(double seconds, Action action, bool evenHidden = false) =>
        Routines.Start(this, Delayed(seconds, action), evenHidden);

    /// <summary>Calls the action at once, then repeatedly with this interval until it returns false.</summary>
    public Routine Every(double seconds, Func<bool> action) => Run(Repeated(seconds, action));

    /// <summary>Calls the step each frame with a value that rises from 0 to 1 over the given time.</summary>
    public Routine Tween(double seconds, Action<float> step, bool realTime = false) => Run(Tweened(seconds, step, realTime));

    static IEnumerator<Wait> Delayed(double seconds, Action action)
    {
        yield return seconds > 0 ? Wait.Seconds(seconds) : Wait.Frame;
        action();
    }

    static IEnumerator<Wait> Repeated(double seconds, Func<bool> action)
    {
        while (action()) yield return Wait.Seconds(seconds);
    }

    static IEnumerator<Wait> Tweened(double seconds, Action<float> step, bool realTime)
    {
        for (var passed = 0.0; passed < seconds; passed += realTime ? Game.Clock.RealDelta : Game.Clock.Delta)
        {
            step((float)(passed / seconds));
            yield return Wait.Frame;
        }
        step(1);
    }

    internal void Join(Node node)
    {
        if (Node is not null) throw new InvalidOperationException($"{GetType().Name} already belongs to \"{Node.Name}\".");
        Node = node;
    }

    internal void DisposeOwned()
    {
        if (_owned is null) return;
        foreach (var thing in _owned) thing.Dispose();
        _owned = null;
    }
}
