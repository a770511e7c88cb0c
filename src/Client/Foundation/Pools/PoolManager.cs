using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>Reuses nodes that are spawned often. Each key has a pool; pools of one type can be cleared together.</summary>
public static class PoolManager
{
    const double CHECK_TIME = 30;

    static readonly Dictionary<string, PoolObject> s_pools = [];
    static double s_lastCheck;

    static PoolManager()
    {
        Game.OnLayout.AddListener(CleanUnusedPool);
        Game.OnRestart(() =>
        {
            s_pools.Clear();
            s_lastCheck = 0;
        });
    }

    /// <summary>Creates a pool with some idle instances. With a maximum, a full pool reuses its oldest instance; -1 means no maximum.</summary>
    public static void CreatePool(string type, string key, Func<Node>? template, int amount = 0, int maxCount = -1)
    {
        if (template is not null && !s_pools.ContainsKey(key)) s_pools[key] = new PoolObject(type, key, template, amount, maxCount);
    }

    public static PoolObject? Exist(string key) => s_pools.GetValueOrDefault(key);

    /// <summary>An active instance from the pool. Null if there is no pool, or if none is idle and the pool may still grow.</summary>
    public static Node? Spawn(string key) => Exist(key)?.Spawn();

    /// <summary>An instance from the pool, or a new one, which is added to the pool if there is one.</summary>
    public static Node Create(string key, Func<Node> template)
    {
        if (Spawn(key) is { } idle) return idle;
        var instance = template();
        AddToPool(key, instance);
        return instance;
    }

    /// <summary>The hidden parent of idle UI elements.</summary>
    public static Node IdleElements => s_idleElements.NullIfDestroyed() ?? (s_idleElements = Game.Persistent.Add(new Node("IdleElements") { Active = false }));
    static Node? s_idleElements;

    public static void AddToPool(string key, Node instance) => Exist(key)?.Add(instance);

    public static void Despawn(Component? component) => Despawn(component?.Node);

    /// <summary>Returns an instance to its pool after some seconds of game time. A node without a pool is destroyed.</summary>
    public static void Despawn(Node? instance, double time = 0)
    {
        if (instance.NullIfDestroyed() is null) return;
        if (instance!.Get<IPooled>() is { } reference) reference.Despawn(time);
        else if (time > 0) instance.Destroy(time);
        else instance.Destroy();
    }

    public static void ClearPool(string type) => Clean(pool => pool.Type == type && pool.RemoveAll());
    public static void ClearAllPools() => Clean(static pool => pool.RemoveAll());

    static void CleanUnusedPool()
    {
        if (Game.Clock.Now - s_lastCheck < CHECK_TIME) return;
        s_lastCheck = Game.Clock.Now;
        Clean(static pool => pool.CleanUnusedPool());
    }

    /// <param name="empty">Destroys idle instances of a pool and returns whether the pool is empty. An empty pool is closed.</param>
    static void Clean(Func<PoolObject, bool> empty)
    {
        foreach (var (key, pool) in s_pools)
        {
            if (!empty(pool)) continue;
            pool.Close();
            s_pools.Remove(key);
        }
    }
}

/// <summary>The instances of one template. Idle ones are inactive children of the pool's holder.</summary>
public sealed class PoolObject
{
    const double INACTIVE_TIME = 60;

    readonly List<PoolReference> _instances = [];
    readonly Func<Node> _template;
    readonly Node _holder;
    int _maxCount;

    internal PoolObject(string type, string name, Func<Node> template, int amount, int maxCount)
    {
        Type = type;
        _template = template;
        _maxCount = maxCount;
        _holder = Game.Persistent.Add(new Node($"{name} (Pool)"));
        Fill(maxCount < 0 ? amount : Math.Min(amount, maxCount));
    }

    public string Type { get; }

    /// <summary>All instances, including idle ones.</summary>
    public int Count => _instances.Count;

    /// <summary>Setting it replaces the idle instances with that many new ones. Instances in use stay.</summary>
    public int MaxCount
    {
        get => _maxCount;
        set
        {
            _maxCount = value;
            RemoveIdle(0);
            Fill(value);
        }
    }

    internal Node? Spawn()
    {
        RemoveDestroyed();
        var free = _instances.Find(static instance => instance.IsIdle);
        var isFull = _maxCount >= 0 && _instances.Count >= _maxCount;
        if (free is null && isFull) free = _instances.MinBy(static instance => instance.ActiveTime);
        return free?.Reuse();
    }

    internal void Add(Node instance)
    {
        var reference = instance.GetOrAdd<PoolReference>();
        reference.Join(_holder);
        if (!_instances.Contains(reference)) _instances.Add(reference);
    }

    internal bool CleanUnusedPool() => RemoveIdle(INACTIVE_TIME);
    internal bool RemoveAll() => RemoveIdle(0);

    internal void Close() => _holder.Destroy();

    /// <summary>Destroys instances that were idle for at least that long. Returns whether the pool is empty.</summary>
    bool RemoveIdle(double seconds)
    {
        RemoveDestroyed();
        foreach (var instance in _instances)
            if (instance.IsIdle && Game.Clock.Now - instance.ActiveTime >= seconds) instance.Node.Destroy();
        RemoveDestroyed();
        return _instances.Count == 0;
    }

    void RemoveDestroyed() => _instances.RemoveAll(static instance => instance.IsDestroyed);

    void Fill(int amount)
    {
        for (; amount > 0; amount--)
        {
            var instance = _template();
            instance.Active = false;
            Add(instance);
        }
    }
}

/// <summary>Returns its node to the pool that it belongs to.</summary>
interface IPooled
{
    void Despawn(double time);
}

/// <summary>Connects an instance to its <see cref="PoolObject"/>.</summary>
public sealed class PoolReference : Component, IPooled
{
    Node _holder = null!;
    Vector3 _scale;
    Routine? _deactivation;

    /// <summary>When the instance was last added, spawned or returned.</summary>
    internal double ActiveTime { get; private set; }
    internal bool IsIdle => !Node.Active && Node.Parent == _holder;

    internal void Join(Node holder)
    {
        _holder = holder;
        _scale = Node.LocalScale;
        ActiveTime = Game.Clock.Now;
        Node.SetParent(holder, keepPlace: false);
    }

    internal Node Reuse()
    {
        // The previous owner may have returned the instance with a delay.
        _deactivation?.Stop();
        // An instance taken from its owner is still active. It must be disabled first, so that OnEnable runs again.
        Node.Active = false;
        Node.SetParent(_holder, keepPlace: false);
        Node.LocalPosition = Vector3.Zero;
        Node.LocalRotation = Quaternion.Identity;
        Node.LocalScale = _scale;
        ActiveTime = Game.Clock.Now;
        Node.Active = true;
        return Node;
    }

    void IPooled.Despawn(double time)
    {
        if (_holder.IsDestroyed)
        {
            Node.Destroy();
            return;
        }
        Node.SetParent(_holder, keepPlace: time > 0);
        ActiveTime = Game.Clock.Now;
        _deactivation?.Stop();
        if (time > 0) _deactivation = Later(time, Deactivate, evenHidden: true);
        else Deactivate();
    }

    void Deactivate() => Node.Active = false;
}
