using System.Numerics;

namespace Talveria.Client.World;

/// <summary>Turns the stick on the screen into steps of the own character. It sits on the node of the stick.</summary>
/// <param name="getDirection">How far the stick is moved, to the right and upwards.</param>
public sealed class StickController(Func<Vector2> getDirection) : Component
{
    const float REST = 0.01f;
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
        if (s_joystick.Live() is { } joystick) joystick.Active = value;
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
        if (direction.Length() > REST && !_isCinematic && WorldQuestions.IsTerrainClickAllowed(IS_STICK))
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
