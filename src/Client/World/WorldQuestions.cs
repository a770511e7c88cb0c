namespace Talveria.Client.World;

/// <summary>
/// What units must know of subjects that they do not know themselves. Each of those answers by putting its own function
/// here when the game wakes; until then the usual answer holds.
/// </summary>
public static class WorldQuestions
{
    static WorldQuestions()
    {
        Game.OnRestart(Reset);
        Reset();
    }

    /// <summary>May a press go to the ground? A tap, or the stick, does not care what flat thing lies under the pointer.</summary>
    public static Func<bool, bool> IsTerrainClickAllowed { get; set; } = null!;

    /// <summary>May a press go to an object of the world?</summary>
    public static Func<bool> IsAllowedToClickObject { get; set; } = null!;

    public static Func<uint, bool> IsPartyMember { get; set; } = null!;
    public static Func<uint, GuildInfo?> GetGuildInfo { get; set; } = null!;

    /// <summary>May the player choose this unit as a target now?</summary>
    public static Func<ObjectBase, bool> IsTargetAvailable { get; set; } = null!;

    /// <summary>In a siege, names show sides rather than crimes.</summary>
    public static Func<bool> IsSiege { get; set; } = null!;

    /// <summary>How much faster than usual the own character strikes with a skill that it knows.</summary>
    public static Func<ushort, int> GetSkillSpeed { get; set; } = null!;

    static void Reset()
    {
        GetSkillSpeed = static _ => 0;
        IsTerrainClickAllowed = static _ => true;
        IsAllowedToClickObject = static () => true;
        IsPartyMember = static _ => false;
        GetGuildInfo = static _ => null;
        IsTargetAvailable = static _ => true;
        IsSiege = static () => false;
    }
}
