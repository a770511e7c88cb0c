/*
 * Maps the rank bytes of the guild packets to captions.
 */
namespace Talveria.Client.Social;

/// <summary>Guild ranks, highest first.</summary>
public static class GuildRankingType
{
    /// <summary>
    /// The order matters: GuildManager.IsGuildButtonEnabled tests for ASSISTANT or lower, which
    /// admits 0 and 1.
    /// </summary>
    public const byte MASTER = 0, ASSISTANT = 1, BATTLE_MASTER = 2, RANGED = 3, NORMAL = 4, NONE = 255;

    public static Caption GetName(int ranking) => ranking switch
    {
        MASTER => T(695, "Master"),
        ASSISTANT => T(694, "Assistant"),
        BATTLE_MASTER => T(693, "Battle master"),
        RANGED => T(877, "Marksman"),
        NORMAL => T(692, "Member"),
        _ => T(691, "No rank"),
    };
}
