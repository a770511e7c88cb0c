using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>What the player's character walks to, and what it does there.</summary>
/// <param name="Target">The plan ends when the target is gone.</param>
/// <param name="Reach">The distance from which the character can act, in cells.</param>
/// <param name="Act">Called at the target: an attack until it is sent, anything else once.</param>
public sealed record Plan(Node Target, float Reach, Action Act)
{
    /// <summary>The enemy to attack; null for plans without an attack.</summary>
    public WorldUnit? Foe { get; init; }

    /// <summary>Attack with the selected skill, not the weapon.</summary>
    public bool IsSkill { get; init; }

    /// <summary>Returns the cells from the character to the target, or infinity where it cannot act.</summary>
    public Func<Vector3, Vector3, float> Distance { get; init; } = WorldData.DistanceFloor;

    /// <summary>Act as soon as the target is in reach, not at the end of the path.</summary>
    public bool ActsWhenInReach { get; init; }

    /// <summary>The character will stay there for a while, so it must stop beside the target and not inside another player.</summary>
    public bool StaysAtTarget { get; init; }

    /// <summary>The target is an item on the ground. Auto hunt may interrupt such a plan, but no other one without an enemy.</summary>
    public bool IsLoot { get; init; }
}
