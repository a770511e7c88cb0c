using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>What the own character is on its way to, and what it does there.</summary>
/// <param name="Target">Whom or what the character goes to. The plan ends when the target is gone.</param>
/// <param name="Reach">How near the character must come before it can act, in cells.</param>
/// <param name="Act">What the character does there. An attack is tried until it is sent; anything else is done once.</param>
public sealed record Plan(Node Target, float Reach, Action Act)
{
    /// <summary>Whom the character is going to attack; null when it goes there for something else.</summary>
    public WorldUnit? Foe { get; init; }

    /// <summary>The character will use the selected skill, not the weapon.</summary>
    public bool IsSkill { get; init; }

    /// <summary>Counts the cells from the character to the target. A place from which it can't act is infinitely far away.</summary>
    public Func<Vector3, Vector3, float> Distance { get; init; } = WorldData.DistanceFloor;

    /// <summary>The character acts as soon as the target is in reach. Otherwise it goes to the end of its way first.</summary>
    public bool ActsAtOnce { get; init; }

    /// <summary>The character will stay there for a while, so it stops beside the target, and not where another player stands.</summary>
    public bool Stays { get; init; }
}
