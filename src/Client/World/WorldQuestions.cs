namespace Talveria.Client.World;

/// <summary>
/// What units must ask other subjects, such as the siege, on which they do not depend. Each subject puts its answer here
/// when it wakes; until then the usual answer holds.
/// </summary>
public static class WorldQuestions
{
    /// <summary>May a press go to the ground? True is passed for the stick, which works even while the pointer is over the interface.</summary>
    public static Func<bool, bool> IsTerrainClickAllowed { get; set; } = static _ => true;

    /// <summary>May a press go to an object of the world?</summary>
    public static Func<bool> IsAllowedToClickObject { get; set; } = static () => true;

    public static Func<bool> IsInParty { get; set; } = static () => false;
    public static Func<uint, bool> IsPartyMember { get; set; } = static _ => false;
    public static Func<uint, GuildInfo?> GetGuildInfo { get; set; } = static _ => null;

    /// <summary>Is this player of the own guild, or of its alliance?</summary>
    public static Func<WorldPlayer, bool> IsGuildFriend { get; set; } = static _ => false;

    /// <summary>The units of the party's members, in the order of their places.</summary>
    public static Func<IEnumerable<uint>> GetPartyMembers { get; set; } = static () => [];

    /// <summary>The weakest living member who has at most so many percent of health, within so many cells.</summary>
    public static Func<byte, byte, WorldUnit?> FindLowestHPMember { get; set; } = static (_, _) => null;

    /// <summary>May the player choose this unit as a target now?</summary>
    public static Func<ObjectBase, bool> IsTargetAvailable { get; set; } = static _ => true;

    /// <summary>In a siege, names show sides rather than crimes.</summary>
    public static Func<bool> IsSiege { get; set; } = static () => false;

    /// <summary>While these events are fought, safe zones protect nobody from blows.</summary>
    public static Func<bool> IsChaosCastleRunning { get; set; } = static () => false;
    public static Func<bool> IsArkaWarRunning { get; set; } = static () => false;

    /// <summary>How much faster than usual the own character strikes with a skill that it knows.</summary>
    public static Func<ushort, int> GetSkillSpeed { get; set; } = static _ => 0;
}
