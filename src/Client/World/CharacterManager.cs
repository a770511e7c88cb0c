using Talveria.Client.Foundation;
using Talveria.Engine;

namespace Talveria.Client.World;

/// <summary>The sheet of the own character.</summary>
public static partial class CharacterManager
{
    static CharacterManager()
    {
        GameplaySettings.OnMovementType.Bind(SetMovementType);
        Game.OnRestart(() => (ClassData, MovementType, AttackSpeed, IsTeleporting) = (default, 0, 0, false));
    }

    public static CharacterClassData ClassData { get; set; }

    /// <summary>0 walks by the stick on the screen, 1 by clicks on the ground.</summary>
    public static int MovementType { get; private set; }
    public static int AttackSpeed { get; set; }

    /// <summary>The own character is on its way through the air; it takes no orders meanwhile.</summary>
    public static bool IsTeleporting { get; set; }

    public static void SetMovementType(int value)
    {
        MovementType = value;
        StickController.SetState(value == 0);
    }
}
