namespace Talveria.Client.Social;

/// <summary>The banners that end a fight between players. The number of a banner is also the name of its picture.</summary>
public static class PvPBanner
{
    public const int WAR_VICTORY = 1, WAR_DEFEAT = 2, WAR_DRAW = 3;
    public const int DUEL_VICTORY = 4, DUEL_DEFEAT = 5, DUEL_DRAW = 6;

    /// <summary>The results of a ball match, or of the fight of all against all.</summary>
    public const int MATCH_VICTORY = 7, MATCH_DEFEAT = 8, MATCH_DRAW = 9, MATCH_CALLED_OFF = 10;
}
