using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Walking: moves the unit to its target, and from there to the next point of its path.</summary>
partial class WorldUnit
{
    // Without a path, OnChangeCoordinate is only called again after this distance, in cells.
    const float REPORT_DISTANCE = 0.5f;

    // The states in WALK packets.
    protected const byte STOPS = 0, TO_POINT = 1, ALONG_PATH = 2;

    readonly Queue<Vector2> _path = [];
    Vector3 _lastTriggeredChange;
    bool _usingPath;

    public bool IsMove { get; private set; }

    /// <summary>In cells per second; 0 until the server sends it.</summary>
    public float MovementSpeed { get; internal set; }

    /// <summary>Whether the player started this walk by a click on the ground or with the stick.</summary>
    public bool IsWalkByPlayer { get; protected set; }

    public IReadOnlyCollection<Vector2> Path => _path;

    /// <summary>Predicts the unit's position after some seconds, up to the next point of its path.</summary>
    public Vector3 PredictPosition(float seconds)
    {
        var way = IsMove ? WorldData.Distance2(Position, MovementTarget) : 0;
        return way > 0 ? Vector3.Lerp(Position, MovementTarget, Math.Min(1, MovementSpeed * seconds / way)) : Position;
    }

    /// <summary>Whether a walk may begin.</summary>
    public virtual bool IsMoveAllowed() => IsLive && !IsGliding && _isLoopAnimation && !CannotMove;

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
        IsWalkByPlayer = false;
        OnEndMoving();
    }

    protected virtual void OnBeginMoving() { }
    protected virtual void OnEndMoving() { }

    /// <summary>Called when the unit starts towards the next point of its path.</summary>
    protected virtual void OnNextPoint(Vector3 point) { }

    /// <summary>While this is true, the unit does not stop at the end of its path.</summary>
    protected virtual bool KeepsMoving => false;

    public void ClearPath()
    {
        _path.Clear();
        _usingPath = false;
    }

    /// <summary>Starts to walk along a path.</summary>
    protected void WalkPath(IReadOnlyList<Vector2> points)
    {
        ClearPath();
        for (var i = 0; i < points.Count; i++) _path.Enqueue(points[i]);
        SetMoving(true);
        _usingPath = true;
    }

    protected override void OnTriggerMotionMovement()
    {
        if (WorldData.Distance2(Position, _lastTriggeredChange) <= REPORT_DISTANCE) return;
        _lastTriggeredChange = Position;
        TriggerOnChangeCoordinate();
    }

    void UpdateMovement()
    {
        // Holding a skill button stops the player's own walks, but not a walk to an enemy.
        if (IsMe && IsWalkByPlayer && AttackManager.IsAttackButton)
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
        if (IsGliding || !_isLoopAnimation || CannotMove) return;
        if (!IsWalkPlaying()) PlayWalk();
        // The rest of a step continues to the next point. Otherwise, a low frame rate would slow down the unit.
        var step = MovementSpeed * (float)Game.Clock.Delta;
        do step = StepTo(MovementTarget, step);
        while (step > 0 && _path.Count > 0 && TakeNextPoint());
    }

    /// <summary>Returns false if the walk has ended.</summary>
    bool TakeNextPoint()
    {
        // Without a path, OnTriggerMotionMovement does this.
        if (_usingPath) TriggerOnChangeCoordinate();
        if (_path.TryDequeue(out var point))
        {
            MovementTarget = WorldManager.GetHeight(new(point.X, Position.Y, point.Y));
            if (!IsSamePlace(Position, MovementTarget)) LookAt(MovementTarget.X, MovementTarget.Z, smooth: true);
            OnNextPoint(MovementTarget);
            return true;
        }
        if (KeepsMoving) return true;
        SetMoving(false);
        return false;
    }

    // Ignores height differences, as the server does, but keeps the unit on the ground.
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
        // The player controls their own character, so the server can only stop it.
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
