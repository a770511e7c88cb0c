using System.Numerics;

namespace Talveria.Client.World;

/// <summary>Moves the player's character with the on-screen stick. Belongs on the stick's node.</summary>
/// <param name="getDirection">Returns how far the stick is moved to the right (x) and up (y).</param>
public sealed class StickController(Func<Vector2> getDirection) : Component
{
    const float DEAD_ZONE = 0.01f;
    const bool IS_STICK = true;

    static Node? s_joystick;

    bool _isCinematic;

    static StickController() => Game.OnRestart(static () =>
    {
        s_joystick = null;
        IsMoving = false;
    });

    /// <summary>The stick is held.</summary>
    public static bool IsMoving { get; private set; }

    /// <summary>Shows or hides the stick, if there is one.</summary>
    public static void SetState(bool value)
    {
        if (s_joystick.NullIfDestroyed() is { } joystick) joystick.Active = value;
    }

    protected override void OnCreate()
    {
        s_joystick = Node;
        Listen(Channels.CinematicState, value => _isCinematic = value);
        SetState(CharacterManager.MovementType == Movement.STICK);
    }

    protected override void OnUpdate()
    {
        var direction = getDirection();
        if (direction.Length() > DEAD_ZONE && !_isCinematic && WorldCallbacks.IsTerrainClickAllowed(IS_STICK))
        {
            IsMoving = true;
            Channels.JoystickStart.Invoke(direction);
        }
        else End();
    }

    protected override void OnDisable() => End();

    static void End()
    {
        if (!IsMoving) return;
        IsMoving = false;
        Channels.JoystickEnd.Invoke();
    }
}
