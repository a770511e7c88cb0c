using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Steers the pieces of the emitter beside it to a node, or to where that was last seen.</summary>
public sealed class ParticleHoming : Component
{
    const float NEAR = 0.5f;

    Emitter? _emitter;
    Vector3? _lastPosition;

    public Node? Target { get; set; }

    /// <summary>Whether pieces that never had a target follow this node. Otherwise they gather where the node was first.</summary>
    public bool FollowTarget { get; set; } = true;

    public float Speed { get; set; } = 10;
    public float MaxSpeed { get; set; } = 50;

    /// <summary>The larger it is, the wider are the bends of the pieces.</summary>
    public float HomingDelay { get; set; } = 1;
    public bool DestroyOnTarget { get; set; }

    /// <summary>The pieces are drawn straight to the target rather than steered.</summary>
    public bool HomingAndStop { get; set; }

    public void FlyTo(Vector3 place)
    {
        Target = null;
        _lastPosition = place;
    }

    protected override void OnCreate() => _emitter = Node.Get<Emitter>();

    protected override void OnDisable()
    {
        Target = null;
        _lastPosition = null;
    }

    protected override void OnLateUpdate()
    {
        if (_emitter is not { IsPlaying: true }) return;
        if (Target.Live() is { ActiveInTree: true } target) _lastPosition = target.Position;
        else Target = null;
        if (!FollowTarget) _lastPosition ??= Node.Position;

        var goal = _lastPosition ?? Node.Position;
        var own = Node.Position;
        var seconds = (float)Game.Clock.Delta;
        var wholeSquared = Vector3.DistanceSquared(goal, own) + 0.001f;
        if (_emitter.Follow && Matrix4x4.Invert(Node.World, out var inverse)) goal = Vector3.Transform(goal, inverse);
        foreach (ref var piece in _emitter.Particles)
        {
            if (!piece.IsAlive) continue;
            var way = goal - piece.Position;
            var left = way.Length();
            if (DestroyOnTarget && left <= NEAR) piece.IsSpent = true;
            else if (HomingAndStop) piece.Position += way * Math.Min(1, Speed * seconds / Math.Max(left, 1e-6f));
            else piece.Velocity = Steer(piece.Velocity, way, wholeSquared, seconds);
        }
    }

    /// <summary>
    /// Turns a piece towards its goal. The pull is weak while the piece flies away from the goal, or is as far from it as the emitter.
    /// Effects choose their speed and delay for exactly these factors.
    /// </summary>
    Vector3 Steer(Vector3 velocity, Vector3 way, float wholeSquared, float seconds)
    {
        var agreement = Vector3.Dot(velocity, way) / Math.Max(1e-6f, velocity.Length() * way.Length());
        var wanted = velocity + way * (Speed * 0.01f * MathF.Abs(wholeSquared - way.LengthSquared()) * (agreement + 1.001f));
        var part = Math.Clamp(seconds / (HomingDelay + 0.0001f) * 100, 0, 1);
        // Heading and speed change each by itself, so that a turn does not brake.
        var heading = Vector3.Lerp(Unit(velocity), Unit(wanted), part);
        return Unit(heading) * Math.Min(MaxSpeed, float.Lerp(velocity.Length(), wanted.Length(), part));

        static Vector3 Unit(Vector3 way) => way / Math.Max(1e-6f, way.Length());
    }
}
