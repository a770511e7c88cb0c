namespace Talveria.Client.World;

/// <summary>
/// Callbacks for what units must know from classes on which they do not depend, such as the siege. These classes set them
/// at startup.
/// </summary>
public static class WorldCallbacks
{
    /// <summary>Whether a click on the ground is allowed. The argument is true for the stick, which also works while the pointer is over the UI.</summary>
    public static Func<bool, bool> IsTerrainClickAllowed { get; set; } = static _ => true;

    /// <summary>Whether a click on an object of the world is allowed.</summary>
    public static Func<bool> IsAllowedToClickObject { get; set; } = static () => true;

    public static Func<bool> IsInParty { get; set; } = static () => false;

    /// <summary>Whether the unit with this index is in the party of the player's character.</summary>
    public static Func<uint, bool> IsPartyMember { get; set; } = static _ => false;

    public static Func<uint, GuildInfo?> GetGuildInfo { get; set; } = static _ => null;

    /// <summary>Whether somebody is in the guild or alliance of the player's character.</summary>
    public static Func<WorldPlayer, bool> IsGuildFriend { get; set; } = static _ => false;

    /// <summary>The unit indices of the party members, in the order of the party.</summary>
    public static Func<IEnumerable<uint>> GetPartyMembers { get; set; } = static () => [];

    /// <summary>The party member with the lowest health. The arguments limit the health in percent and the distance in cells.</summary>
    public static Func<byte, byte, WorldUnit?> FindLowestHPMember { get; set; } = static (_, _) => null;

    /// <summary>Whether the player can select this unit as a target.</summary>
    public static Func<ObjectBase, bool> IsTargetAvailable { get; set; } = static _ => true;

    /// <summary>During a siege, name colours show a player's side instead of the player-kill level.</summary>
    public static Func<bool> IsSiege { get; set; } = static () => false;

    /// <summary>During these events, attacks are also possible in safe zones.</summary>
    public static Func<bool> IsChaosCastleRunning { get; set; } = static () => false;
    public static Func<bool> IsArkaWarRunning { get; set; } = static () => false;

    /// <summary>The attack speed that a learned skill adds.</summary>
    public static Func<ushort, int> GetSkillSpeed { get; set; } = static _ => 0;
}
