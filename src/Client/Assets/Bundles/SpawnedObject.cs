namespace Talveria.Client.Assets;

/// <summary>
/// Holds one object that is loaded in the background, such as a weapon in a hand or the glow of a buff. Objects that are replaced
/// or arrive too late return to their pool. A component should own it: <c>Own(new SpawnedObject())</c>.
/// </summary>
public sealed class SpawnedObject : IDisposable
{
    (string Bundle, string Asset) _wanted, _present;
    int _request;

    /// <summary>The current object.</summary>
    public Node? Node { get; private set; }

    /// <summary>Whether another object is being loaded.</summary>
    public bool IsLoading => _wanted != default && _wanted != _present;

    /// <summary>Loads an object to replace the current one, which stays until then. Does nothing if the same object is requested again.</summary>
    /// <param name="missing">Called if the object does not exist.</param>
    public void Load(string bundle, string asset, AsyncData? place = null, Action<Node>? arrived = null, Action? missing = null)
    {
        if (asset == "")
        {
            Clear();
            return;
        }
        // A destroyed object is loaded again.
        if (Node is { IsDestroyed: true }) Clear();
        if (_wanted == (bundle, asset)) return;
        _wanted = (bundle, asset);
        // Objects of older requests return to their pool when they arrive.
        var request = ++_request;
        if (_present == _wanted) return;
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
            _wanted = _present = default;
            missing?.Invoke();
        });
    }

    /// <summary>Gives up the object without despawning it. It must end by itself.</summary>
    public void Detach()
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

public static class Spawning
{
    /// <summary>Spawns an object that ends by itself, such as an effect. It is despawned if the component is destroyed before it arrives.</summary>
    public static void Spawn(this Component component, string bundle, string asset, AsyncData? place = null, Action<Node>? arrived = null) =>
        RCManagerAsync.LoadSceneObjectAsset(bundle, asset, place, instance =>
        {
            if (component.IsDestroyed) PoolManager.Despawn(instance);
            else if (instance is not null) arrived?.Invoke(instance);
        });
}
