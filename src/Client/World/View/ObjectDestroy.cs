namespace Talveria.Client.World;

/// <summary>Returns an effect to its pool after some time. Until then, it stays where it appeared, even if its parent moves.</summary>
public sealed class ObjectDestroy : Component
{
    /// <summary>Seconds.</summary>
    public float DestroyTime { get; set; }

    // Despawn detaches the effect from its parent at once, but the effect only gets its position after OnEnable.
    protected override void OnEnable() => Later(0, () => PoolManager.Despawn(Node, DestroyTime));
}

/// <summary>The effects that replace a creature's body when it dies.</summary>
public sealed class OnObjectDestroy : Component
{
    public List<OnObjectDestroyData> Data { get; set; } = [];

    public void OnDestroyObject()
    {
        foreach (var effect in Data)
        {
            var place = (effect.Transform == "" ? null : Node.Find(effect.Transform)) ?? Node;
            RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.EFFECT_MONSTER, $"OnDie{effect.Id}", new AsyncData { Position = place.Position });
        }
    }
}

/// <summary>One of the effects, and its position.</summary>
public sealed class OnObjectDestroyData
{
    public int Id { get; set; }

    /// <summary>The name of a node in the model; empty for the model itself.</summary>
    public string Transform { get; set; } = "";
}
