using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Steers the particles of the emitter on the same node to a target or, if it is gone, to its last position.</summary>
public sealed class ParticleHoming : Component
{
    const float NEAR = 0.5f;

    Emitter? _emitter;
    Vector3? _lastPosition;

    public Node? Target { get; set; }

    /// <summary>Whether particles without a target follow this node. Otherwise they fly to its first position.</summary>
    public bool FollowTarget { get; set; } = true;

    public float Speed { get; set; } = 10;
    public float MaxSpeed { get; set; } = 50;

    /// <summary>Larger values make wider curves.</summary>
    public float HomingDelay { get; set; } = 1;
    public bool DestroyOnTarget { get; set; }

    /// <summary>Whether particles move straight to the target and stop there.</summary>
    public bool HomingAndStop { get; set; }

    public void FlyTo(Vector3 position)
    {
        Target = null;
        _lastPosition = position;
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
        if (Target.NullIfDestroyed() is { ActiveInTree: true } target) _lastPosition = target.Position;
        else Target = null;
        if (!FollowTarget) _lastPosition ??= Node.Position;

        var goal = _lastPosition ?? Node.Position;
        var seconds = (float)Game.Clock.Delta;
        var emitterDistanceSquared = Vector3.DistanceSquared(goal, Node.Position) + 0.001f;
        if (_emitter.Follow && Matrix4x4.Invert(Node.World, out var inverse)) goal = Vector3.Transform(goal, inverse);
        foreach (ref var particle in _emitter.Particles)
        {
            if (!particle.IsAlive) continue;
            var toGoal = goal - particle.Position;
            var distance = toGoal.Length();
            if (DestroyOnTarget && distance <= NEAR) particle.IsSpent = true;
            else if (HomingAndStop) particle.Position += toGoal * Math.Min(1, Speed * seconds / Math.Max(distance, 1e-6f));
            else particle.Velocity = Steer(particle.Velocity, toGoal, emitterDistanceSquared, seconds);
        }
    }

    /// <summary>
    /// Turns a particle towards the target. The pull is weak while the particle flies away from the target, or is as far from it as the
    /// emitter. The effects' speeds and delays are tuned for these factors.
    /// </summary>
    Vector3 Steer(Vector3 velocity, Vector3 toGoal, float emitterDistanceSquared, float seconds)
    {
        var cosine = Vector3.Dot(velocity, toGoal) / Math.Max(1e-6f, velocity.Length() * toGoal.Length());
        var wanted = velocity + toGoal * (Speed * 0.01f * MathF.Abs(emitterDistanceSquared - toGoal.LengthSquared()) * (cosine + 1.001f));
        var part = Math.Clamp(seconds / (HomingDelay + 0.0001f) * 100, 0, 1);
        // Direction and speed are interpolated separately, so that turning does not slow the particle.
        var heading = Vector3.Lerp(Unit(velocity), Unit(wanted), part);
        return Unit(heading) * Math.Min(MaxSpeed, float.Lerp(velocity.Length(), wanted.Length(), part));

        static Vector3 Unit(Vector3 vector) => vector / Math.Max(1e-6f, vector.Length());
    }
}
