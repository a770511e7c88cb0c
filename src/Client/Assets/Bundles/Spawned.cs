namespace Talveria.Client.Assets;

/// <summary>
/// Room for one object that may arrive late: a weapon in a hand, the glow of a buff. An object that is no longer
/// wanted, arrives twice, or comes after the end goes back to its pool by itself. Let a component own it: <c>Own(new Spawned())</c>.
/// </summary>
public sealed class Spawned : IDisposable
{
    (string Bundle, string Asset) _wanted, _present;
    int _request;

    /// <summary>The object that stands here now.</summary>
    public Node? Node { get; private set; }

    /// <summary>Whether something else is on its way.</summary>
    public bool IsAwaited => _wanted != default && _wanted != _present;

    /// <summary>Asks for an object in place of the present one, which stays until the new one comes. The same one again changes nothing.</summary>
    /// <param name="missing">Called when there is no such object.</param>
    public void Want(string bundle, string asset, AsyncData? place = null, Action<Node>? arrived = null, Action? missing = null)
    {
        if (asset == "")
        {
            Clear();
            return;
        }
        var isLost = Node is { IsDestroyed: true };
        if (_wanted == (bundle, asset) && !isLost) return;
        _wanted = (bundle, asset);
        // What is still on its way is for an older request from now on, and goes back to its pool when it comes.
        var request = ++_request;
        if (_present == _wanted && Node.Live() is not null) return;
        RCManagerAsync.LoadSceneObjectAsset(bundle, asset, place, instance =>
        {
            if (request != _request)
            {
                PoolManager.Despawn(instance);
                return;
            }
            PoolManager.Despawn(Node);
            Node = instance;
            _present = _wanted;
            if (instance is not null)
            {
                arrived?.Invoke(instance);
                return;
            }
            _wanted = default;
            missing?.Invoke();
        });
    }

    /// <summary>Lets the object go, which looks after itself from now on.</summary>
    public void Release()
    {
        Node = null;
        Clear();
    }

    public void Clear()
    {
        _request++;
        _wanted = _present = default;
        PoolManager.Despawn(Node);
        Node = null;
    }

    void IDisposable.Dispose() => Clear();
}

/// <summary>Objects that nobody has to look after.</summary>
public static class Spawning
{
    /// <summary>Brings an object that takes care of itself, such as an effect. If the component ends first, it goes back to its pool.</summary>
    public static void Spawn(this Component component, string bundle, string asset, AsyncData? place = null, Action<Node>? arrived = null) =>
        RCManagerAsync.LoadSceneObjectAsset(bundle, asset, place, instance =>
        {
            if (component.IsDestroyed) PoolManager.Despawn(instance);
            else if (instance is not null) arrived?.Invoke(instance);
        });
}
