using System.Numerics;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Moves an effect. The start position is read in the first frame, because effects are placed only after they are enabled.</summary>
public abstract class SkillMotion : Component
{
    bool _hasBegun;

    protected Vector3 StartPosition { get; private set; }
    protected float Age { get; private set; }

    /// <summary>Set by subclasses to end the motion.</summary>
    protected bool IsDone { get; set; }

    protected abstract void Step(float seconds);

    protected override void OnEnable()
    {
        _hasBegun = false;
        IsDone = false;
        Age = 0;
    }

    protected sealed override void OnUpdate()
    {
        if (IsDone) return;
        if (!_hasBegun)
        {
            _hasBegun = true;
            StartPosition = Node.Position;
        }
        Age += (float)Game.Clock.Delta;
        Step((float)Game.Clock.Delta);
    }

    /// <summary>Moves to a fraction of the distance from the start to a goal. Returns true on arrival.</summary>
    protected bool MoveTowards(Vector3 goal, float fraction)
    {
        Node.Position = Vector3.Lerp(StartPosition, goal, Math.Clamp(fraction, 0, 1));
        IsDone = fraction >= 1;
        return IsDone;
    }
}

/// <summary>A summoned object that waits a moment, flies to a target position and explodes.</summary>
public sealed class SkillExplosion : SkillMotion
{
    const float SummonStartMovementTime = 0.1f, SummonReachTime = 0.4f;

    Vector3 _targetPosition;

    public void SetData(Vector3 targetPosition)
    {
        _targetPosition = targetPosition;
        Node.LookAt(targetPosition);
    }

    protected override void Step(float seconds)
    {
        if (MoveTowards(_targetPosition, (Age - SummonStartMovementTime) / SummonReachTime)) ShowAt("SkillEffect_223_2", _targetPosition);
    }
}

/// <summary>A projectile that explodes on its target. It stops if the target is gone.</summary>
public sealed class SkillPhoenixShotSpin : SkillMotion
{
    const float SPIN_EFFECT_REACH_TIME = 0.25f;

    Vector3 _targetLocation;
    WorldUnit? _target;

    public string ExplosionAsset { get; set; } = "";

    public void SetData(Vector3 targetLocation, WorldUnit? target)
    {
        _targetLocation = targetLocation;
        _target = target;
    }

    protected override void Step(float seconds)
    {
        if (_target.NullIfDestroyed() is not { } target) IsDone = true;
        else if (MoveTowards(_targetLocation, Age / SPIN_EFFECT_REACH_TIME)) ShowOn(ExplosionAsset, target.Node);
    }

    protected override void OnDisable() => _target = null;
}

/// <summary>A spirit that flies in random curves around its start position.</summary>
public sealed class SkillEvilSpiritSingle : SkillMotion
{
    /// <summary>Cells per second.</summary>
    const float POSITION_SPEED = 20;

    /// <summary>Multiplies the random angle of a curve, which gives degrees per second.</summary>
    const float ROTATION_SPEED = 10;

    /// <summary>Seconds until the next random curve.</summary>
    const float ROTATION_TIME = 0.5f;

    /// <summary>Cells from the start position at which the spirit turns back.</summary>
    const float REACH = 7;

    float _nextTurn, _rotation;

    protected override void OnDisable() => _nextTurn = 0;

    protected override void Step(float seconds)
    {
        if (Age > _nextTurn)
        {
            _rotation = RandomWithin(90);
            _nextTurn = Age + ROTATION_TIME;
        }
        Node.Position += Node.Forward * (POSITION_SPEED * seconds);
        Node.Yaw += _rotation * ROTATION_SPEED * seconds;
        if (Vector3.Distance(Node.Position, StartPosition) <= REACH) return;
        Node.LookAt(StartPosition);
        _nextTurn = 0;
    }
}

/// <summary>A cloud that drifts in circles and sometimes reverses.</summary>
public sealed class SkillPollution : SkillMotion
{
    /// <summary>Cells and degrees per second.</summary>
    const float TranslateSpeed = 3, RotateSpeed = 360;

    /// <summary>Cells from the start position at which the cloud turns back.</summary>
    const float REACH = 3;

    /// <summary>The minimum number of frames before the cloud reverses.</summary>
    const int RotationLoop = 10;

    float _rotation = RotateSpeed;

    /// <summary>Frames since the cloud last reversed or turned back.</summary>
    int _loop;

    protected override void OnDisable()
    {
        _rotation = RotateSpeed;
        _loop = 0;
    }

    protected override void Step(float seconds)
    {
        Node.Position += Node.Forward * (TranslateSpeed * seconds);
        if (Vector3.Distance(Node.Position, StartPosition) > REACH)
        {
            _loop = 0;
            Node.LookAt(StartPosition);
        }
        else if (_loop >= RotationLoop && Game.Random.Next(10) == 1)
        {
            _loop = 0;
            _rotation = -_rotation;
        }
        Node.Yaw += _rotation * seconds;
        _loop++;
    }
}

/// <summary>Adjusts the emitters of a plasma ball to the variant that the server selects. Each list has one entry per emitter.</summary>
public sealed class SkillEffect_284 : Component
{
    List<Emitter> _particles = [];

    public float[] Duration { get; set; } = [];
    public Vector3[] Velocity { get; set; } = [];

    /// <summary>The <see cref="Emitter.Cycles"/> of each emitter; 0 keeps its own value.</summary>
    public int[] Cycles { get; set; } = [];

    protected override void OnCreate() => _particles = Node.All<Emitter>();

    public void SetData(int data)
    {
        var (slowdown, extraSeconds) = data switch { 1 => (1, 2), 2 => (2, 1), _ => (1, 0) };
        for (var i = 0; i < _particles.Count && i < Duration.Length; i++)
        {
            var emitter = _particles[i];
            emitter.Life = new(Duration[i] * slowdown + extraSeconds);
            emitter.Push = Velocity.ElementAtOrDefault(i) / slowdown;
            if (Cycles.ElementAtOrDefault(i) is not 0 and var cycles) emitter.Cycles = cycles * slowdown;
            emitter.Restart();
        }
    }
}
