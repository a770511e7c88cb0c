using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>What started a walk of the player's character.</summary>
public enum WalkSource
{
    /// <summary>The character's <see cref="Combat.Plan"/>, or the automatic hunt on the way back to its spot.</summary>
    Plan,

    /// <summary>A click on the ground.</summary>
    Click,

    Server,
}

/// <summary>
/// Moves the player's character by clicks on the ground and by the stick, and reports each step to the server.
/// <see cref="AutoAttackProc"/> controls the walks to a foe, a merchant or a chest.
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
        // While a skill button is held, the character attacks without walking. A click or the stick only turns it.
        if (AttackManager.IsAttackButton)
        {
            if (!IsMove) LookAt(point.X, point.Z, smooth: true);
            return;
        }
        AutoAttackProc.EndFollowing();
        FindPath(point, WalkSource.Click);
    }

    /// <summary>Starts to walk to a place. False if the character is already there, cannot move or finds no path.</summary>
    /// <param name="endsBefore">The walk ends in the cell before the place.</param>
    public bool FindPath(Vector3 place, WalkSource source, bool endsBefore = false)
    {
        if (CannotMove || IsSameCoordinate(place)) return false;
        ClearPath();
        if (PathFinder.Get(Position, place) is not { Count: > 0 } cells) return false;
        // The path to an object that blocks its own cell already ends before that cell.
        if (endsBefore && cells.Count > 1 && WorldManager.IsWalkZone(place.X, place.Z, WorldManager.NO_CLEARANCE)) cells = [.. cells.SkipLast(1)];
        if (source == WalkSource.Click) WalkEffect.CreateMoveTarget(place);
        if (source == WalkSource.Server) UserManager.BuildAutomaticMovePath(cells);
        else UserManager.InitAutomaticMove();
        WalkPath(cells);
        IsWalkByPlayer = source == WalkSource.Click;
        return true;
    }

    /// <summary>Whether a path of at most so many steps leads to a place, or to the cell before an object that blocks its own cell.</summary>
    public bool HasPathTo(Vector3 place, int steps = int.MaxValue) =>
        PathFinder.Get(Position, place) is { Count: > 0 and var count } && count <= steps;

    /// <summary>True at most four times a second. Plans and the automatic hunt check it, so that they do not search for a path every frame.</summary>
    public bool IsPathFindingEnabled()
    {
        if (Game.Clock.Now - _pathFindingTime <= SEARCH_PAUSE) return false;
        _pathFindingTime = Game.Clock.Now;
        return true;
    }

    /// <summary>Moves the character in the direction of the stick. Called each frame while the stick is held.</summary>
    void HandleJoystickStart(Vector2 direction)
    {
        if (!IsMoveAllowed() || CharacterManager.IsTeleporting) return;
        direction = Vector2.Clamp(direction, -Vector2.One, Vector2.One);
        // The camera is rotated by 45 degrees.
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
        IsWalkByPlayer = true;
        SetMoving(true);
        SetDirection(target, smooth: true);
        // From a closed cell, the character may walk anywhere. Otherwise it would be stuck.
        var isInClosedCell = !HasRoom(Vector2.Zero, WorldManager.NO_CLEARANCE);
        if (!isInClosedCell && !HasRoom(direction))
        {
            if (AlongWalls(direction) is not { } step) return;
            target = Position + new Vector3(step.X, 0, step.Y);
            SetDirection(target, smooth: true);
        }
        UpdatePosition(target.X, target.Z, Direction, Placement.Target);
        OnNextPoint(MovementTarget);
    }

    /// <summary>Returns a step along the walls of a narrow passage. Each key moves diagonally, so all of them may lead into a wall there.</summary>
    Vector2? AlongWalls(Vector2 step)
    {
        Vector2 side = new(-step.Y, step.X);
        if (HasRoom(-step) || HasRoom(side) || HasRoom(-side)) return null;
        var alongX = step with { Y = 0 };
        var alongZ = step with { X = 0 };
        if (IsOpen(alongX)) return alongX;
        return IsOpen(alongZ) ? alongZ : null;

        // Two keys at once move along one axis. The step along the other is only a rounding error.
        bool IsOpen(Vector2 part) => part.Length() > 0.01f && HasRoom(part, WorldManager.NO_CLEARANCE);
    }

    bool HasRoom(Vector2 step, int size = WorldManager.FEET_CLEARANCE) => WorldManager.IsWalkZone(Position.X + step.X, Position.Z + step.Y, size);

    protected override bool KeepsMoving => IsMe && StickController.IsMoving;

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
        if (IsMe && IsLive && !CannotMove && !IsNonLoopAnimation()) SendWalk(TO_POINT, point);
    }

    void SendWalk(byte state, Vector3? point)
    {
        // The bool is unused. The server uses the frame time to compute how far the character has walked.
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
