namespace Talveria.Client.Map;

/// <summary>Maps with special rules.</summary>
public static class WorldLocation
{
    public const ushort BloodCastle = 11, ChaosCastle = 18, CastleSiege = 30, LandOfTrials = 31;
}
