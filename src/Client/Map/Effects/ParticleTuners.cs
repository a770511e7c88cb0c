using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Scales an emitter with its effect. It is shown one frame late, because a pooled effect is enabled before it is scaled.</summary>
public sealed class ParticleScalerV2 : Component
{
    float _factor = 1;

    /// <summary>The node whose scale is used; null for the component's own node.</summary>
    public Node? ParentTransform { get; set; }
    public Emitter? Particle { get; set; }

    protected override void OnCreate() => _factor = (Particle ??= Node.GetBelow<Emitter>())?.SizeFactor ?? 1;

    protected override void OnEnable() => Later(0, () =>
    {
        if (Particle is not { } emitter) return;
        // An emitter below the parent already inherits its scale.
        var parent = ParentTransform ?? Node;
        emitter.SizeFactor = _factor * (emitter.Node.IsSameOrBelow(parent) ? 1 : parent.LocalScale.X);
        emitter.Node.Active = true;
    });

    protected override void OnDisable()
    {
        if (Particle.NullIfDestroyed() is { } emitter && emitter.Node != Node) emitter.Node.Active = false;
    }
}

/// <summary>Makes the size and speed of particles proportional to the scale of their emitter's node.</summary>
public sealed class ParticleScaler : Component
{
    /// <summary>The outward speed at scale 1.</summary>
    public float StartSpeed { get; set; } = 1;

    protected override void OnCreate()
    {
        if (Node.Get<Emitter>() is { } emitter)
        {
            // Emitters multiply both by the scale of their node.
            emitter.Size = Vector2.One;
            emitter.Speed = emitter.Speed with { X = StartSpeed };
        }
    }
}

/// <summary>Plays a sound and an explosion wherever a particle of the emitter on the same node hits the ground.</summary>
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
            if (ExplosionAsset != "") RCManagerAsync.LoadSceneObjectAsset(bundle, ExplosionAsset, new AsyncData { Position = place });
        });
    }
}

/// <summary>Destroys its node when the particles of its emitter have had time to die.</summary>
public sealed class ParticleDestroy : Component
{
    protected override void OnStart()
    {
        if (Node.Get<Emitter>() is { } emitter) Node.Destroy(emitter.Delay + emitter.Birth + Math.Max(emitter.Life.X, emitter.Life.Y));
        else Node.Destroy();
    }
}

/// <summary>Attaches effects from the world bundle to a map object.</summary>
public sealed class WorldParticle : Component
{
    /// <summary>An effect to attach. The scale only applies together with a colour.</summary>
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
            RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.WORLD, data.Name, arrived: effect => Attach(effect, data));
    }

    // Effects may be recoloured here, so they are destroyed and never return to their pool.
    void Attach(Node? effect, WorldParticleData data)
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
