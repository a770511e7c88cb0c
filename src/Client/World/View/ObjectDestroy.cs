namespace Talveria.Client.World;

/// <summary>Sends a short-lived effect back to its pool after some time. Until then it stays where it appeared, even if its parent moves on.</summary>
public sealed class ObjectDestroy : Component
{
    /// <summary>Seconds.</summary>
    public float DestroyTime { get; set; }

    // An effect gets its place only after it has been enabled, so it cannot part from its parent at once.
    protected override void OnEnable() => Later(0, () => PoolManager.Despawn(Node, DestroyTime));
}

/// <summary>What shows when a creature with this model dies, in place of its body.</summary>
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

/// <summary>An effect of the end, and where it shows.</summary>
public sealed class OnObjectDestroyData
{
    public int Id { get; set; }

    /// <summary>The part of the model at which it shows; the model's own place without one.</summary>
    public string Transform { get; set; } = "";
}
