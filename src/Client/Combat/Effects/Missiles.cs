using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Flies straight ahead until it is near its target or its time is up. It may show an effect where it hits the ground.</summary>
public sealed class Arrow : Component
{
    const float GROUND_TOLERANCE = 0.1f;

    List<Trail> _trails = [];
    WorldUnit? _target;
    string? _floorHitEffect;
    bool _isFlying;

    public float Duration { get; set; }

    /// <summary>How high above the archer's feet the arrow starts.</summary>
    public float Elevation { get; set; }
    public float MoveSpeed { get; set; }
    public float DestroyDistance { get; set; }

    /// <summary>Other components of the template move the arrow and despawn it.</summary>
    public bool Automatic { get; set; }

    protected override void OnCreate()
    {
        if (!Automatic) _trails = Node.All<Trail>();
    }

    public void Launch(WorldUnit? target, string? floorHitEffect)
    {
        if (Automatic) return;
        Node.Position += Vector3.UnitY * Elevation;
        _target = target;
        _floorHitEffect = floorHitEffect;
        _isFlying = true;
        foreach (var trail in _trails) trail.Node.Active = true;
        PoolManager.Despawn(Node, Duration);
    }

    protected override void OnUpdate()
    {
        if (!_isFlying) return;
        var from = Node.Position;
        var step = Node.Forward * (MoveSpeed * (float)Game.Clock.Delta);
        Node.Position = from + step;
        if (_target.NullIfDestroyed() is { } target)
        {
            // The whole step is checked, because in a slow frame the arrow may jump over its target.
            var part = Math.Clamp(Vector3.Dot(target.Position - from, step) / Math.Max(1e-6f, step.LengthSquared()), 0, 1);
            if (WorldData.Distance2(from + step * part, target.Position) < DestroyDistance) PoolManager.Despawn(Node);
        }
        else if (!string.IsNullOrEmpty(_floorHitEffect)) MarkGround(_floorHitEffect);
    }

    /// <summary>Shows an effect once the arrow has reached the ground, but not over a hole.</summary>
    void MarkGround(string effect)
    {
        var ground = WorldManager.GetHeight(Node.Position);
        if (Node.Position.Y > ground.Y + GROUND_TOLERANCE) return;
        if (!WorldManager.IsHoleZone(ground.X, ground.Z)) ShowAt(effect, ground);
        _floorHitEffect = null;
    }

    protected override void OnDisable()
    {
        _target = null;
        _isFlying = false;
        foreach (var trail in _trails) trail.Node.Active = false;
    }
}

/// <summary>Flies to a node or a position and explodes there. Set the target before calling <see cref="Run()"/>.</summary>
public sealed class Projectile : Component
{
    bool _isFlying, _reachedTarget;

    public string TargetReachExplosionAsset { get; set; } = "";
    public float Speed { get; set; } = 3;

    /// <summary>The distance from the target at which the projectile explodes.</summary>
    public float Distance { get; set; }

    /// <summary>The projectile flies on after the explosion, until another component despawns it.</summary>
    public bool KeepMoving { get; set; }

    /// <summary>The projectile always faces its target. Otherwise it flies level, unless it follows a <see cref="Target"/>.</summary>
    public bool LoolAtTarget { get; set; }

    public Node? Target { get; set; }
    public Vector3 TargetLocation { get; set; }
    public bool FollowTarget { get; set; }

    Vector3 Aim => FollowTarget && Target.NullIfDestroyed() is { } target ? target.Position : TargetLocation;

    public void Run()
    {
        _isFlying = true;
        _reachedTarget = false;
        if (LoolAtTarget) Node.LookAt(Aim);
        else TargetLocation = TargetLocation with { Y = Node.Position.Y };
    }

    protected override void OnUpdate()
    {
        if (!_isFlying) return;
        var step = Speed * (float)Game.Clock.Delta;
        if (FollowTarget && Target.NullIfDestroyed() is not { ActiveInTree: true }) PoolManager.Despawn(Node);
        else if (_reachedTarget) Node.Position += Node.Forward * step;
        else Travel(Aim, step);
    }

    void Travel(Vector3 aim, float step)
    {
        if (LoolAtTarget) Node.LookAt(aim);
        if (!Approach(Node, aim, step) && Vector3.Distance(Node.Position, aim) > Distance) return;
        _reachedTarget = true;
        ShowAt(TargetReachExplosionAsset, aim);
        if (!KeepMoving) PoolManager.Despawn(Node);
    }

    protected override void OnDisable()
    {
        _isFlying = false;
        Target = null;
    }
}
