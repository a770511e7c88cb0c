using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>How <see cref="ObjectBase.UpdatePosition"/> moves an object.</summary>
public enum Placement : byte
{
    AtOnce,
    Glide,

    /// <summary>Only sets the point to walk to.</summary>
    Target,
}

/// <summary>An object in the world that the server addresses by an index. It has a position, a heading and a name.</summary>
public abstract partial class ObjectBase : Component
{
    // A glide takes 1 / GLIDE seconds for any distance. A turn slows down: its speed is TURN times the remaining angle per second.
    const float GLIDE = 5, TURN = 10;

    // The limits for equal positions (a squared distance) and equal headings (the cosine of half an angle).
    const float SAME_PLACE = 1e-10f, SAME_TURN = 0.999999f;

    Vector3 _glideTarget;
    float _glideSpeed;
    Quaternion _rotation = Quaternion.Identity;
    bool _isTurning;
    bool? _wasSafe;

    public uint ID { get; internal set; }
    public WorldObjectType Type { get; protected set; }
    public bool IsLive { get; internal set; } = true;
    public bool IsMe => ID == UserManager.Index;

    /// <summary>The point to which the object walks.</summary>
    public Vector3 MovementTarget { get; protected set; }

    /// <summary>Whether the object glides to a new position. It cannot walk during that time.</summary>
    public bool IsGliding { get; private set; }

    /// <summary>The heading that the object was last given, in degrees.</summary>
    public float LootAtDirection { get; private set; }

    public Vector3 Position { get => Node.Position; protected set => Node.Position = value; }

    /// <summary>The heading that the object has now, from 0 to 360 degrees.</summary>
    public float Direction => (Node.Yaw + 360) % 360;

    /// <summary>The object has entered (true) or left (false) a safe zone.</summary>
    public Signal<bool> OnUpdateSafeZone { get; } = new();

    public bool IsSafe() => WorldManager.IsSafeZone(Position.X, Position.Z);

    public bool IsIn(Vector3 from, Vector3 to) => IsIn(from.X, from.Z, to.X, to.Z);

    public bool IsIn(float x1, float z1, float x2, float z2)
    {
        var place = Position;
        return place.X >= x1 && place.X <= x2 && place.Z >= z1 && place.Z <= z2;
    }

    /// <summary>Whether the object stands in the cell of a point.</summary>
    public bool IsSameCoordinate(Vector3 point) => WorldData.Vector3toVector2Floor(Position) == WorldData.Vector3toVector2Floor(point);

    protected static bool IsSamePlace(Vector3 a, Vector3 b) => Vector3.DistanceSquared(a, b) < SAME_PLACE;

    protected override void OnUpdate()
    {
        if (IsGliding) Glide();
        if (_isTurning) Turn();
    }

    // Positions

    public void UpdatePosition(float x, float z, float direction, Placement placement)
    {
        var place = WorldManager.GetHeight(x, z);
        switch (placement)
        {
            case Placement.AtOnce:
                StopTranslation();
                MovementTarget = place;
                Position = place;
                SetDirection(direction, smooth: false);
                break;
            case Placement.Glide:
                _glideTarget = place;
                IsGliding = true;
                _glideSpeed = GLIDE * WorldData.Distance2(Position, place);
                SetDirection(direction, smooth: true);
                break;
            case Placement.Target:
                MovementTarget = place;
                // The player's character already faces the direction of the stick.
                if (!IsMe) LookAt(place.X, place.Z, smooth: true);
                OnTriggerMotionMovement();
                return;
        }
        TriggerOnChangeCoordinate();
    }

    /// <summary>Moves the object vertically to the ground.</summary>
    internal void StandOnGround() => Position = WorldManager.GetHeight(Position);

    public void StopTranslation() => IsGliding = false;

    void Glide()
    {
        var way = _glideTarget - Position;
        var step = _glideSpeed * (float)Game.Clock.Delta;
        // A vertical glide has no speed, so it ends at once.
        IsGliding = _glideSpeed > 0 && way.Length() > step;
        Position = IsGliding ? Position + Vector3.Normalize(way) * step : _glideTarget;
        if (!IsGliding) TriggerOnChangeCoordinate();
    }

    // Headings

    public void SetDirection(float angle, bool smooth)
    {
        LootAtDirection = angle % 360;
        _rotation = ObjectUtil.YawRotation(LootAtDirection);
        _isTurning = smooth;
        if (!smooth) Node.LocalRotation = _rotation;
    }

    public void SetDirection(Vector3 target, bool smooth) => LookAt(target.X, target.Z, smooth);

    public void LookAt(float x, float z, bool smooth)
    {
        var angle = Node.YawOf(new(x - Position.X, 0, z - Position.Z));
        SetDirection(angle < 0 ? angle + 360 : angle, smooth);
    }

    void Turn()
    {
        var turned = Quaternion.Slerp(Node.LocalRotation, _rotation, Math.Min(1, TURN * (float)Game.Clock.Delta));
        _isTurning = MathF.Abs(Quaternion.Dot(turned, _rotation)) < SAME_TURN;
        Node.LocalRotation = _isTurning ? turned : _rotation;
    }

    // Coordinates

    protected void TriggerOnChangeCoordinate()
    {
        var isSafe = IsSafe();
        if (_wasSafe != isSafe)
        {
            _wasSafe = isSafe;
            OnUpdateSafeZone.Invoke(isSafe);
        }
        OnChangeCoordinate();
    }

    /// <summary>Called when the object's position may have changed.</summary>
    protected virtual void OnChangeCoordinate() { }

    /// <summary>Called after <see cref="UpdatePosition"/> has set a point to walk to.</summary>
    protected virtual void OnTriggerMotionMovement() { }
}
