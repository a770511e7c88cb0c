namespace Talveria.Client.Map;

/// <summary>The maps that have rules of their own.</summary>
public static class WorldLocation
{
    public const ushort BloodCastle = 11, ChaosCastle = 18, CastleSiege = 30, LandOfTrials = 31;
}
