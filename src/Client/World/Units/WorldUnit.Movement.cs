using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Walking. A unit goes to its target at its own speed and takes the next point of its path there.</summary>
partial class WorldUnit
{
    // How far a unit goes on its way to one point before its surroundings are looked at again.
    const float NOTICE = 0.5f;

    // The kinds of walks on the wire.
    protected const byte STOPS = 0, TO_POINT = 1, ALONG_PATH = 2;

    readonly Queue<Vector2> _path = [];
    Vector3 _lastTriggeredChange;
    bool _usingPath;

    public bool IsMove { get; private set; }

    /// <summary>Cells a second; 0 until the server says it.</summary>
    public float MovementSpeed { get; internal set; }

    /// <summary>The player has clicked on the ground or holds the stick, so no plan and no hunt has begun this walk.</summary>
    public bool IsOwnWalk { get; protected set; }

    public IReadOnlyCollection<Vector2> Path => _path;

    /// <summary>Where the unit will be so many seconds from now, but no farther than at the next point of its way.</summary>
    public Vector3 PlaceIn(float seconds)
    {
        var way = IsMove ? WorldData.Distance2(Position, MovementTarget) : 0;
        return way > 0 ? Vector3.Lerp(Position, MovementTarget, Math.Min(1, MovementSpeed * seconds / way)) : Position;
    }

    /// <summary>Whether a walk may begin.</summary>
    public virtual bool IsMoveAllowed() => IsLive && !IsGliding && _isLoopAnimation && !IsHeld;

    /// <summary>Starts a walk, or ends it and forgets the path.</summary>
    public void SetMoving(bool value)
    {
        if (value == IsMove || value && !IsLive) return;
        MovementTarget = Position;
        IsMove = value;
        if (value)
        {
            PlayWalk();
            OnBeginMoving();
            return;
        }
        ClearPath();
        PlayIdle();
        IsOwnWalk = false;
        OnEndMoving();
    }

    protected virtual void OnBeginMoving() { }
    protected virtual void OnEndMoving() { }

    /// <summary>The unit turns to the next point of its path.</summary>
    protected virtual void OnNextPoint(Vector3 point) { }

    /// <summary>Keeps a unit moving that stands at its target without a further point.</summary>
    protected virtual bool IsLed => false;

    public void ClearPath()
    {
        _path.Clear();
        _usingPath = false;
    }

    /// <summary>Sets out on a path; its points are put on the ground as they are reached.</summary>
    protected void WalkPath(IReadOnlyList<Vector2> points)
    {
        ClearPath();
        for (var i = 0; i < points.Count; i++) _path.Enqueue(points[i]);
        SetMoving(true);
        _usingPath = true;
    }

    protected override void OnTriggerMotionMovement()
    {
        if (WorldData.Distance2(Position, _lastTriggeredChange) <= NOTICE) return;
        _lastTriggeredChange = Position;
        TriggerOnChangeCoordinate();
    }

    void UpdateMovement()
    {
        // A skill's button ends a walk by click or stick, but none to a foe.
        if (IsMe && IsOwnWalk && AttackManager.IsAttackButton)
        {
            SetMoving(false);
            return;
        }
        if (IsSamePlace(Position, MovementTarget))
        {
            if (!TakeNextPoint()) return;
            if (IsSamePlace(Position, MovementTarget)) return;
        }
        if (WorldManager.IsLoading)
        {
            SetMoving(false);
            return;
        }
        if (IsGliding || !_isLoopAnimation || IsHeld) return;
        if (!IsWalkPlaying()) PlayWalk();
        // What is left of a step leads on to the next point. Otherwise a slow machine would make a slow walker.
        var step = MovementSpeed * (float)Game.Clock.Delta;
        do step = StepTo(MovementTarget, step);
        while (step > 0 && _path.Count > 0 && TakeNextPoint());
    }

    /// <summary>False when the walk has come to its end.</summary>
    bool TakeNextPoint()
    {
        // A unit without a path tells its changes of place in OnTriggerMotionMovement.
        if (_usingPath) TriggerOnChangeCoordinate();
        if (_path.TryDequeue(out var point))
        {
            MovementTarget = WorldManager.GetHeight(new(point.X, Position.Y, point.Y));
            if (!IsSamePlace(Position, MovementTarget)) LookAt(MovementTarget.X, MovementTarget.Z, smooth: true);
            OnNextPoint(MovementTarget);
            return true;
        }
        if (IsLed) return true;
        SetMoving(false);
        return false;
    }

    // Speed counts on the map, where the server counts too; the feet stay on the ground of hills.
    float StepTo(Vector3 target, float step)
    {
        var distance = WorldData.Distance2(Position, target);
        Position = distance <= step ? target : WorldManager.GetHeight(Vector3.Lerp(Position, target, step / distance));
        return step - distance;
    }

    // Packets

    internal void HandleWalk(InPacket packet)
    {
        var state = packet.GetUInt8();
        if (state == STOPS) SetMoving(false);
        // The own character goes where the player sends it; only the server's stop counts.
        if (IsMe || !IsLive || state == STOPS) return;
        if (state == TO_POINT)
        {
            ClearPath();
            SetMoving(true);
            UpdatePosition(packet.GetFloat(), packet.GetFloat(), Direction, Placement.Target);
        }
        else if (state == ALONG_PATH)
        {
            var points = packet.List(packet.GetInt32(), static p => p.GetVector2());
            if (points.Count == 0)
            {
                SetMoving(false);
                return;
            }
            MovementTarget = Position;
            WalkPath(points);
        }
    }

    internal void HandlePosition(InPacket packet)
    {
        if (IsLive) UpdatePosition(x: packet.GetFloat(), z: packet.GetFloat(), direction: packet.GetFloat(), Placement.Glide);
    }
}
