using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>A bird that circles over its master and strikes for him.</summary>
public sealed class DarkRaven : Component
{
    /// <summary>Degrees a second. At the edge of its round the goal changes from frame to frame, and the bird must not flicker with it.</summary>
    const float TURN = 540;

    WorldUnit? _master;
    Vector3? _goal;

    /// <summary>The height over its master.</summary>
    public float FlyDistance { get; set; } = 3;

    /// <summary>From this distance on the raven flies back to its master.</summary>
    public float MaxDistance { get; set; } = 1;

    /// <summary>From this distance on the raven is put beside its master at once.</summary>
    public float DisappearDistance { get; set; } = 10;

    /// <summary>How far beside its master the raven appears.</summary>
    public float SpawnDistance { get; set; } = 2;

    /// <summary>How far from its master the raven chooses its goals, in whole cells.</summary>
    public int MovementRadius { get; set; } = 3;

    /// <summary>Cells a second, while it strays.</summary>
    public float MovementSpeed { get; set; } = 2;

    public void SetUnit(WorldUnit master)
    {
        _master = master;
        Node.SetParent(ViewportManager.PetRootOf(master));
        Appear(master);
    }

    void Appear(WorldUnit master)
    {
        _goal = null;
        Node.Position = master.Position + new Vector3(-SpawnDistance, FlyDistance, -SpawnDistance);
    }

    public void Attack(WorldUnit target) => SkillEffects.ShowOn("DarkRaven_Attack", Node, SkillEffects.Seeking(target.RootBone));

    protected override void OnDisable() => _master = null;

    protected override void OnUpdate()
    {
        if (_master is null) return;
        if (_master.IsDestroyed)
        {
            PoolManager.Despawn(Node);
            return;
        }
        var distance = WorldData.Distance2(Node.Position, _master.Position);
        if (distance >= DisappearDistance) Appear(_master);
        var seconds = (float)Game.Clock.Delta;
        if (distance >= MaxDistance) _goal = null;
        else _goal ??= _master.Position + new Vector3(Stray(), 0, Stray());

        var goal = _goal ?? _master.Position;
        var way = (goal - Node.Position) with { Y = 0 };
        // The farther its master is, the faster the raven flies back to him.
        var step = seconds * (_goal is null ? distance : MovementSpeed);
        if (way.Length() <= step) _goal = null;
        else
        {
            Node.Position += Vector3.Normalize(way) * step;
            Node.Yaw += Math.Clamp(MathF.IEEERemainder(Node.YawOf(way) - Node.Yaw, 360), -TURN * seconds, TURN * seconds);
        }
        Node.Position = Node.Position with { Y = _master.Position.Y + FlyDistance };
    }

    int Stray() => Game.Random.Next(-MovementRadius, MovementRadius);
}
