using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>What makes the own character walk.</summary>
public enum WalkSource
{
    /// <summary>The character's <see cref="Combat.Plan"/>, or the automatic hunt on the way back to its spot.</summary>
    Plan,

    /// <summary>A click on the ground.</summary>
    Click,

    Server,
}

/// <summary>
/// The own character walks where the player has clicked or holds the stick, and tells the server of every step. Its walks to a foe, a merchant or
/// a chest are led by <see cref="AutoAttackProc"/>.
/// </summary>
partial class WorldPlayer
{
    const double SEARCH_PAUSE = 0.25;

    double _pathFindingTime;

    void BeginWalking()
    {
        Listen(Channels.TerrainClick, HandleTerrainClick);
        Listen(Channels.JoystickStart, HandleJoystickStart);
        Listen(NetworkManager.OnDisconnect, Halt);
        Listen(UserManager.OnWorldTeleportEvent, StopTranslation);
    }

    public override bool IsMoveAllowed() => !WorldManager.IsLoading && base.IsMoveAllowed();

    void HandleTerrainClick(Vector3 point)
    {
        if (!IsMoveAllowed() || CharacterManager.IsTeleporting) return;
        // While a skill's button is held, the character strikes from where it stands, and a click or the stick only turns it.
        if (AttackManager.IsAttackButton)
        {
            if (!IsMove) LookAt(point.X, point.Z, smooth: true);
            return;
        }
        AutoAttackProc.EndFollowing();
        FindPath(point, WalkSource.Click);
    }

    /// <summary>Sets out for a place; false when the character stands there, is held, or finds no way.</summary>
    /// <param name="endsBefore">The walk ends in the cell before the place.</param>
    public bool FindPath(Vector3 place, WalkSource source, bool endsBefore = false)
    {
        if (IsHeld || IsSameCoordinate(place)) return false;
        ClearPath();
        if (PathFinder.Get(Position, place) is not { Count: > 0 } cells) return false;
        // The way to something that closes its own cell ends before it anyway.
        if (endsBefore && cells.Count > 1 && WorldManager.IsWalkZone(place.X, place.Z, WorldManager.POINT)) cells = [.. cells.SkipLast(1)];
        if (source == WalkSource.Click) WalkEffect.CreateMoveTarget(place);
        if (source == WalkSource.Server) UserManager.BuildAutomaticMovePath(cells);
        else UserManager.InitAutomaticMove();
        WalkPath(cells);
        IsOwnWalk = source == WalkSource.Click;
        return true;
    }

    /// <summary>Whether a way of so many steps leads to a place, or up to an object that closes the cell in which it stands.</summary>
    public bool HasWayTo(Vector3 place, int steps = int.MaxValue) =>
        PathFinder.Get(Position, place) is { Count: > 0 and var count } && count <= steps;

    /// <summary>True at most four times a second. Plans and the hunt ask it first, so that they do not look for a way in every frame.</summary>
    public bool IsPathFindingEnabled()
    {
        if (Game.Clock.Now - _pathFindingTime <= SEARCH_PAUSE) return false;
        _pathFindingTime = Game.Clock.Now;
        return true;
    }

    /// <summary>Takes a step in the direction of the stick, in each frame in which the stick is held.</summary>
    void HandleJoystickStart(Vector2 direction)
    {
        if (!IsMoveAllowed() || CharacterManager.IsTeleporting) return;
        direction = Vector2.Clamp(direction, -Vector2.One, Vector2.One);
        // The camera looks along a diagonal of the map.
        direction = Vector2.Transform(direction, Matrix3x2.CreateRotation(MathF.PI / 4));
        var target = Position + new Vector3(direction.X, 0, direction.Y);

        UserManager.InitAutomaticMove();
        if (AttackManager.IsAttackButton)
        {
            if (!IsMove) SetDirection(target, smooth: true);
            return;
        }
        AutoAttackProc.EndFollowing();
        ClearPath();
        IsOwnWalk = true;
        SetMoving(true);
        SetDirection(target, smooth: true);
        // In a closed cell the character may walk anywhere, because it would never get out otherwise.
        var isInClosedCell = !HasRoom(Vector2.Zero, WorldManager.POINT);
        if (!isInClosedCell && !HasRoom(direction))
        {
            if (AlongWalls(direction) is not { } step) return;
            target = Position + new Vector3(step.X, 0, step.Y);
            SetDirection(target, smooth: true);
        }
        UpdatePosition(target.X, target.Z, Direction, Placement.Target);
        OnNextPoint(MovementTarget);
    }

    /// <summary>A step along the walls of a narrow passage. There every key may lead into a wall, which would hold the character for good.</summary>
    Vector2? AlongWalls(Vector2 step)
    {
        Vector2 side = new(-step.Y, step.X);
        if (HasRoom(-step) || HasRoom(side) || HasRoom(-side)) return null;
        var alongX = step with { Y = 0 };
        var alongZ = step with { X = 0 };
        if (IsOpen(alongX)) return alongX;
        return IsOpen(alongZ) ? alongZ : null;

        // Two keys at once lead along one axis, and leave but a trace on the other.
        bool IsOpen(Vector2 part) => part.Length() > 0.01f && HasRoom(part, WorldManager.POINT);
    }

    bool HasRoom(Vector2 step, int size = WorldManager.FEET) => WorldManager.IsWalkZone(Position.X + step.X, Position.Z + step.Y, size);

    protected override bool IsLed => IsMe && StickController.IsMoving;

    protected override void OnBeginMoving()
    {
        if (IsMe) AudioManager.BeginMovementSound();
    }

    protected override void OnEndMoving()
    {
        if (!IsMe) return;
        SendWalk(STOPS, null);
        AudioManager.EndMovementSound();
    }

    protected override void OnNextPoint(Vector3 point)
    {
        if (IsMe && IsLive && !IsHeld && !IsNonLoopAnimation()) SendWalk(TO_POINT, point);
    }

    void SendWalk(byte state, Vector3? point)
    {
        // The false is a field without use. The time of the frame tells the server how far the character has walked in it.
        var packet = OutPacket.Create(PacketCode.WALK)
            .AddInt64(UserManager.MapChangeTimestamp)
            .AddInt32(++UserManager.MovementSerial)
            .AddUInt32(UserManager.Index)
            .AddFloat(MovementSpeed)
            .AddBool(false)
            .AddFloat((float)Game.Clock.Delta)
            .AddUInt8(state)
            .AddInt32(point is null ? 0 : 1);
        if (point is { } target) packet.AddFloat(target.X).AddFloat(target.Z);
        packet.SendTick();
    }
}
