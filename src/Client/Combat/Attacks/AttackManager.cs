using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>What the world asks about attacks. There is no fighting yet: nothing is sent.</summary>
public static partial class AttackManager
{
    static AttackManager()
    {
        // The next character begins in peace.
        SceneLoader.OnLoadScene.Bind(static scene => { if (scene != SceneID.Gameplay) IsPVP = false; });
        Game.OnRestart(static () => (AttackDistance, IsAttackSkill, IsAttackButton, IsArrowBoltReload, IsPVP) = (0, false, false, false, false));
    }

    /// <summary>How near one must come to what one follows.</summary>
    public static float AttackDistance { get; set; }

    /// <summary>What happens on arrival is a skill.</summary>
    public static bool IsAttackSkill { get; set; }

    /// <summary>The attack button on the screen is held; the character then only turns.</summary>
    public static bool IsAttackButton { get; set; }

    /// <summary>The player's attacks may go to other players.</summary>
    public static bool IsPVP { get; set; }

    /// <summary>New arrows are on their way into the hand.</summary>
    public static bool IsArrowBoltReload { get; set; }

    /// <summary>Cells within which targets are sought.</summary>
    public static int GetAttackRange() => 8;

    public static bool IsAttackable(WorldPlayer player) => player.IsPvP;

    /// <summary>The action that shows an attack: a blow of the fist, until weapons and skills have their own.</summary>
    public static int GetAttackAnimation(WorldUnit unit, ushort skill, int data) => 63;

    /// <summary>Is to attack a unit, or with all bits of the number set the place.</summary>
    public static bool ProcessAttack(uint id, bool isSkill, Vector3 position) => false;
}
