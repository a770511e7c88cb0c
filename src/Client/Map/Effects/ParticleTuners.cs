using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Shows an emitter once its effect has been given a size, and scales its pieces likewise.</summary>
public sealed class ParticleScalerV2 : Component
{
    float _factor = 1;

    /// <summary>The node whose scale counts; without one it is the own node.</summary>
    public Node? ParentTransform { get; set; }
    public Emitter? Particle { get; set; }

    protected override void OnCreate() => _factor = (Particle ??= Node.GetBelow<Emitter>())?.SizeFactor ?? 1;

    protected override void OnEnable() => Later(0, () =>
    {
        if (Particle is not { } emitter) return;
        // An emitter below the parent has the parent's scale already.
        var parent = ParentTransform ?? Node;
        emitter.SizeFactor = _factor * (emitter.Node.IsBelow(parent) ? 1 : parent.LocalScale.X);
        emitter.Node.Active = true;
    });

    protected override void OnDisable()
    {
        if (Particle.Live() is { } emitter && emitter.Node != Node) emitter.Node.Active = false;
    }
}

/// <summary>Makes the pieces of the emitter beside it as large as its node. On a larger node they fly faster, too.</summary>
public sealed class ParticleScaler : Component
{
    public float StartSpeed { get; set; } = 1;

    protected override void OnCreate()
    {
        if (Node.Get<Emitter>() is { } emitter)
        {
            // The emitter itself multiplies the size and the speed by the scale of its node.
            emitter.Size = Vector2.One;
            emitter.Speed = emitter.Speed with { X = StartSpeed };
        }
    }
}

/// <summary>Sounds and bursts wherever a piece of the emitter beside it meets the ground.</summary>
public sealed class ParticleCollision : Component
{
    public string ClipAsset { get; set; } = "";
    public string ExplosionAsset { get; set; } = "";

    protected override void OnCreate()
    {
        if (Node.Get<Emitter>() is not { } emitter) return;
        emitter.Collides = true;
        var bundle = AssetBundleID.GetSkillEffectBundle(ExplosionAsset);
        Listen(emitter.OnHit, place =>
        {
            if (ClipAsset != "") AudioManager.PlayClip(ClipAsset);
            // The burst is an emitter too, and must not begin in the middle of this one's frame.
            if (ExplosionAsset != "") Game.After(0, () => RCManagerAsync.LoadSceneObjectAsset(bundle, ExplosionAsset, new AsyncData { Position = place }));
        });
    }
}

/// <summary>Destroys its node when the last piece of the emitter beside it has surely died.</summary>
public sealed class ParticleDestroy : Component
{
    protected override void OnStart()
    {
        if (Node.Get<Emitter>() is { } emitter) Node.Destroy(emitter.Delay + emitter.Birth + Math.Max(emitter.Life.X, emitter.Life.Y));
        else Node.Destroy();
    }
}

/// <summary>Hangs effects of the world's bundle on a thing of a map.</summary>
public sealed class WorldParticle : Component
{
    /// <summary>An effect to hang there. Its scale counts only together with a colour; without one the effect stays as it is.</summary>
    public sealed class WorldParticleData
    {
        public string Name { get; set; } = "";
        public Color Color { get; set; }
        public float Scale { get; set; }
    }

    public WorldParticleData[] Data { get; set; } = [];

    protected override void OnStart()
    {
        foreach (var data in Data)
            RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.WORLD, data.Name, arrived: effect => Hang(effect, data));
    }

    // Some of these effects are changed, so none goes back to its pool.
    void Hang(Node? effect, WorldParticleData data)
    {
        if (effect is null || IsDestroyed)
        {
            effect?.Destroy();
            return;
        }
        if (data.Color != default)
            foreach (var emitter in effect.All<Emitter>())
            {
                emitter.Colors = [data.Color];
                emitter.SizeFactor *= data.Scale == 0 ? 1 : data.Scale;
            }
        effect.SetParent(Node, keepPlace: false);
    }
}
