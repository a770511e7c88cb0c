namespace Talveria.Client.Foundation;

/// <summary>
/// A manager that exists once in the whole run. It is made at the first use; its listeners end when the game quits,
/// yet it can still be read while windows and units are taken down.
/// </summary>
public abstract class SingletonScriptable<T> where T : SingletonScriptable<T>, new()
{
    static readonly OnlyOne<T> s_only = new(() => new T(), one => one.End());

    readonly List<IDisposable> _owned = [];

    public static T Instance => s_only.Get();

    /// <summary>Nothing calls it. What a manager must do at the start stands in a method with <see cref="WakesAttribute"/>.</summary>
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

/// <summary>A component that exists once in the whole run, on a node of its own that outlives scenes. It is made at the first use.</summary>
public abstract class Singleton<T> : Component where T : Singleton<T>, new()
{
    static readonly OnlyOne<T> s_only = new(Create, one => one.DestroySingleton());

    public static T Instance => s_only.Get();

    /// <summary>Runs on the frame after the first use.</summary>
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

/// <summary>A component that scenes place; the first living copy is the one, and a second takes its whole node away again.</summary>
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

/// <summary>Keeps the one object of a kind and forgets it when the game starts anew. Any thread may be the first to ask for it.</summary>
public sealed class OnlyOne<T> where T : class
{
    readonly Lock _lock = new();
    readonly Func<T> _create;
    T? _one;

    public OnlyOne(Func<T> create, Action<T> end)
    {
        _create = create;
        Game.OnQuit.AddListener(() => { if (_one is not null) end(_one); });
        Game.OnRestart(() => _one = null);
    }

    public T Get()
    {
        if (_one is not null) return _one;
        lock (_lock) return _one ??= _create();
    }
}
