using System.Numerics;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Moves an effect. The way begins where the effect stands in its first frame, since by then it has been placed and told its aim.</summary>
public abstract class SkillMotion : Component
{
    bool _hasBegun;

    protected Vector3 StartPosition { get; private set; }
    protected float Age { get; private set; }

    /// <summary>Set by a motion that is over.</summary>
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

    /// <summary>Stands at a part of the way to a place; true at its end.</summary>
    protected bool Reach(Vector3 goal, float part)
    {
        Node.Position = Vector3.Lerp(StartPosition, goal, Math.Clamp(part, 0, 1));
        IsDone = part >= 1;
        return IsDone;
    }
}

/// <summary>Something summoned that waits a moment, flies to a place and bursts.</summary>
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
        if (Reach(_targetPosition, (Age - SummonStartMovementTime) / SummonReachTime)) ShowAt("SkillEffect_223_2", _targetPosition);
    }
}

/// <summary>A shot that bursts on its target, unless that is gone first.</summary>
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
        if (_target.Live() is not { } target) IsDone = true;
        else if (Reach(_targetLocation, Age / SPIN_EFFECT_REACH_TIME)) ShowOn(ExplosionAsset, target.Node);
    }

    protected override void OnDisable() => _target = null;
}

/// <summary>A spirit that rushes about in wild bends, never far from where it rose.</summary>
public sealed class SkillEvilSpiritSingle : SkillMotion
{
    /// <summary>Cells a second.</summary>
    const float POSITION_SPEED = 20;

    /// <summary>How many times a second the spirit turns by the angle of its present bend.</summary>
    const float ROTATION_SPEED = 10;

    /// <summary>Seconds until the next bend.</summary>
    const float ROTATION_TIME = 0.5f;

    /// <summary>Cells from where the spirit rose, after which it turns back.</summary>
    const float REACH = 7;

    float _nextTurn, _rotation;

    protected override void OnDisable() => _nextTurn = 0;

    protected override void Step(float seconds)
    {
        if (Age > _nextTurn)
        {
            _rotation = Within(90);
            _nextTurn = Age + ROTATION_TIME;
        }
        Node.Position += Node.Forward * (POSITION_SPEED * seconds);
        Node.Yaw += _rotation * ROTATION_SPEED * seconds;
        if (Vector3.Distance(Node.Position, StartPosition) <= REACH) return;
        Node.LookAt(StartPosition);
        _nextTurn = 0;
    }
}

/// <summary>A cloud that creeps in circles, now and then the other way round.</summary>
public sealed class SkillPollution : SkillMotion
{
    /// <summary>Cells and degrees a second.</summary>
    const float TranslateSpeed = 3, RotateSpeed = 360;

    /// <summary>Cells from where the cloud rose, after which it turns back.</summary>
    const float REACH = 3;

    /// <summary>The fewest frames for which the cloud keeps its turn.</summary>
    const int RotationLoop = 10;

    float _rotation = RotateSpeed;

    /// <summary>Frames since the cloud last changed its way.</summary>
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

/// <summary>Lets a drifting ball last longer, or longer and slower, as the server says. Its lists go by the order of the emitters below it.</summary>
public sealed class SkillEffect_284 : Component
{
    List<Emitter> _particles = [];

    public float[] Duration { get; set; } = [];
    public Vector3[] Velocity { get; set; } = [];

    /// <summary>How often each emitter repeats; 0 leaves its own number.</summary>
    public int[] Cycles { get; set; } = [];

    protected override void OnCreate() => _particles = Node.All<Emitter>();

    public void SetData(int data)
    {
        var (slower, longer) = data switch { 1 => (1, 2), 2 => (2, 1), _ => (1, 0) };
        for (var i = 0; i < _particles.Count && i < Duration.Length; i++)
        {
            var emitter = _particles[i];
            emitter.Life = new(Duration[i] * slower + longer);
            emitter.Push = Velocity.ElementAtOrDefault(i) / slower;
            if (Cycles.ElementAtOrDefault(i) is not 0 and var cycles) emitter.Cycles = cycles * slower;
            emitter.Restart();
        }
    }
}
