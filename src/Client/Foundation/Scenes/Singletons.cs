namespace Talveria.Client.Foundation;

/// <summary>
/// A manager with one instance, created at first use. When the game quits its listeners are removed,
/// but it can still be read while windows and units are destroyed.
/// </summary>
public abstract class SingletonScriptable<T> where T : SingletonScriptable<T>, new()
{
    static readonly LazySingleton<T> s_singleton = new(() => new T(), manager => manager.End());

    readonly List<IDisposable> _owned = [];

    public static T Instance => s_singleton.Get();

    /// <summary>Never called. Start-up code belongs in a method with <see cref="RunAtStartAttribute"/>.</summary>
    public virtual void Init() { }

    protected virtual void DestroySingleton() { }

    protected void Own(IDisposable thing) => _owned.Add(thing);
    protected void Listen<TValue>(Signal<TValue> signal, Action<TValue> handler) => Own(signal.Listen(handler));

    void End()
    {
        foreach (var thing in _owned) thing.Dispose();
        _owned.Clear();
        DestroySingleton();
    }
}

/// <summary>A component with one instance, created at first use on a node that persists across scenes.</summary>
public abstract class Singleton<T> : Component where T : Singleton<T>, new()
{
    static readonly LazySingleton<T> s_singleton = new(Create, singleton => singleton.DestroySingleton());

    public static T Instance => s_singleton.Get();

    /// <summary>Runs in the frame after the first use.</summary>
    protected virtual void InitInstance() { }

    protected virtual void DestroySingleton() { }

    static T Create()
    {
        var singleton = new T();
        Game.Persistent.Add(new Node($"{typeof(T).FullName} (Singleton)", singleton));
        singleton.Later(0, singleton.InitInstance, evenHidden: true);
        return singleton;
    }
}

/// <summary>A component that scenes contain at most once. A second instance destroys its own node.</summary>
public abstract class SingletonSimple<T> : Component where T : SingletonSimple<T>
{
    public static T? Instance { get; private set; }

    protected virtual void InitInstance() { }
    protected virtual void DestroyInstance() { }

    protected override void OnCreate()
    {
        if (Instance is not null)
        {
            Node.Destroy();
            return;
        }
        Instance = (T)this;
        InitInstance();
    }

    protected override void OnDestroy()
    {
        if (Instance != this) return;
        DestroyInstance();
        Instance = null;
    }
}

/// <summary>Creates a singleton at first use, on any thread, and drops it on <see cref="Game.Restart"/>.</summary>
public sealed class LazySingleton<T> where T : class
{
    readonly Lock _lock = new();
    readonly Func<T> _create;
    T? _instance;

    public LazySingleton(Func<T> create, Action<T> end)
    {
        _create = create;
        Game.OnQuit.AddListener(() => { if (_instance is not null) end(_instance); });
        Game.OnRestart(() => _instance = null);
    }

    public T Get()
    {
        if (_instance is not null) return _instance;
        lock (_lock) return _instance ??= _create();
    }
}
