namespace Talveria.Client.Assets;

/// <summary>Spawns instances of templates from bundles. Return them with <see cref="PoolManager.Despawn(Node?, double)"/>.</summary>
public static class RCManagerAsync
{
    /// <summary>Limits the instances of a template, in case an effect spawns its own kind endlessly.</summary>
    const int MAX_INSTANCES = 2000;

    /// <summary>Cached pool keys, because a fight uses the same few pools many times per second.</summary>
    static readonly Dictionary<(string Bundle, string Asset), string> s_keys = [];

    /// <summary>
    /// Spawns an instance: at once if its pool has an idle one, otherwise when its template is loaded. The callback gets null if that fails.
    /// Most callers want <see cref="SpawnedObject"/> or <see cref="Spawning.Spawn"/>, which also despawn instances that arrive too late.
    /// </summary>
    public static void LoadSceneObjectAsset(string bundle, string asset, AsyncData? place = null, Action<Node?>? arrived = null)
    {
        place ??= new AsyncData();
        if (!s_keys.TryGetValue((bundle, asset), out var key)) s_keys[(bundle, asset)] = key = $"{bundle}/{asset}";
        if (PoolManager.Spawn(key) is { } idle) Deliver(idle, place, arrived);
        else Load(bundle, asset, key, place, arrived);
    }

    static void Load(string bundle, string asset, string key, AsyncData place, Action<Node?>? arrived) =>
        AssetLoader.Load<Func<Node>>(bundle, asset, template =>
        {
            if (template is null || PoolManager.Exist(key)?.Count >= MAX_INSTANCES)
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

    /// <summary>Applies position, rotation, scale and parent. Under a parent, position and rotation are local.</summary>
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
