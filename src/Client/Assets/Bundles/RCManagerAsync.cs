namespace Talveria.Client.Assets;

/// <summary>Brings instances of templates into the world. Hand them back with <see cref="PoolManager.Despawn(Node?, double)"/>.</summary>
public static class RCManagerAsync
{
    /// <summary>The most instances of one template. Without it, an effect that brings more of its own kind would never end.</summary>
    const int MOST = 2000;

    /// <summary>The keys of the pools. They are kept, for a fight asks for the same few pools many times a second.</summary>
    static readonly Dictionary<(string Bundle, string Asset), string> s_keys = [];

    /// <summary>
    /// Places an instance and hands it over: at once when one rests in its pool, else on a later frame, and none when it
    /// cannot be had. Most callers want <see cref="Spawned"/> or <see cref="Spawning.Spawn"/>, which also know what is no longer wanted.
    /// </summary>
    public static void LoadSceneObjectAsset(string bundle, string asset, AsyncData? place = null, Action<Node?>? arrived = null)
    {
        place ??= new AsyncData();
        if (!s_keys.TryGetValue((bundle, asset), out var key)) s_keys[(bundle, asset)] = key = $"{bundle}/{asset}";
        if (PoolManager.Spawn(key) is { } resting) Deliver(resting, place, arrived);
        else Load(bundle, asset, key, place, arrived);
    }

    static void Load(string bundle, string asset, string key, AsyncData place, Action<Node?>? arrived) =>
        AssetLoader.Load<Func<Node>>(bundle, asset, template =>
        {
            if (template is null || PoolManager.Exist(key)?.Count >= MOST)
            {
                arrived?.Invoke(null);
                return;
            }
            PoolManager.CreatePool(bundle, key, template);
            var instance = PoolManager.Create(key, template);
            instance.Active = true;
            Deliver(instance, place, arrived);
        });

    static void Deliver(Node instance, AsyncData place, Action<Node?>? arrived)
    {
        if (place.Parent is { IsDestroyed: true })
        {
            PoolManager.Despawn(instance);
            arrived?.Invoke(null);
            return;
        }
        Place(instance, place);
        arrived?.Invoke(instance);
    }

    /// <summary>Puts an instance in its place. Under a parent, position and rotation count from there.</summary>
    static void Place(Node instance, AsyncData place)
    {
        instance.Position = place.Position;
        instance.Rotation = place.Rotation;
        if (place.Scale is { X: not 0, Y: not 0, Z: not 0 })
            instance.LocalScale = place.ScaleMultiply ? instance.LocalScale * place.Scale : place.Scale;
        if (place.Parent is not { } parent) return;
        if (place.Follow) instance.GetOrAdd<Follow>().SetFollowing(parent);
        else instance.SetParent(parent, keepPlace: false);
    }
}
