using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>A companion that flies over its master and shows its attacks.</summary>
public sealed class DarkRaven : Component
{
    /// <summary>Degrees per second. Near MaxDistance the goal may change in every frame, and the raven would jitter without a limit.</summary>
    const float TURN = 540;

    WorldUnit? _master;
    Vector3? _goal;

    /// <summary>The height above its master.</summary>
    public float FlyDistance { get; set; } = 3;

    /// <summary>At this distance the raven flies back to its master.</summary>
    public float MaxDistance { get; set; } = 1;

    /// <summary>At this distance the raven is moved next to its master at once.</summary>
    public float DisappearDistance { get; set; } = 10;

    /// <summary>How far beside its master the raven appears.</summary>
    public float SpawnDistance { get; set; } = 2;

    /// <summary>Random goals are from -MovementRadius to MovementRadius - 1 cells beside the master.</summary>
    public int MovementRadius { get; set; } = 3;

    /// <summary>Cells per second on the way to a random goal.</summary>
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

    public void Attack(WorldUnit target) => SkillEffects.ShowOn("DarkRaven_Attack", Node, SkillEffects.AimParticles(target.RootBone));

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
        else _goal ??= _master.Position + new Vector3(RandomOffset(), 0, RandomOffset());

        var goal = _goal ?? _master.Position;
        var way = (goal - Node.Position) with { Y = 0 };
        // The raven flies back faster the farther away its master is.
        var step = seconds * (_goal is null ? distance : MovementSpeed);
        if (way.Length() <= step) _goal = null;
        else
        {
            Node.Position += Vector3.Normalize(way) * step;
            Node.Yaw += Math.Clamp(MathF.IEEERemainder(Node.YawOf(way) - Node.Yaw, 360), -TURN * seconds, TURN * seconds);
        }
        Node.Position = Node.Position with { Y = _master.Position.Y + FlyDistance };
    }

    int RandomOffset() => Game.Random.Next(-MovementRadius, MovementRadius);
}
