namespace Talveria.Client.Social;

/// <summary>The result banners of fights between players. The number of a banner is also the name of its image.</summary>
public static class PvPBanner
{
    public const int WAR_VICTORY = 1, WAR_DEFEAT = 2, WAR_DRAW = 3;
    public const int DUEL_VICTORY = 4, DUEL_DEFEAT = 5, DUEL_DRAW = 6;

    /// <summary>Shared by battle soccer and last man standing.</summary>
    public const int MATCH_VICTORY = 7, MATCH_DEFEAT = 8, MATCH_DRAW = 9, MATCH_CALLED_OFF = 10;
}
