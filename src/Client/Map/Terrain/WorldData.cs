using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Properties of maps, and distances that ignore heights.</summary>
public static class WorldData
{
    /// <summary>The first of five map ids that share one map, in the colours of the five elements.</summary>
    const ushort FIRST_VARIANT = 123;

    /// <summary>Returns the map to load for an id, and the element in whose colours it is shown; 0 for none.</summary>
    public static (ushort World, byte Variant) GetRealMapID(ushort mapId)
    {
        if (mapId is >= FIRST_VARIANT and < FIRST_VARIANT + 5) return (FIRST_VARIANT, (byte)(mapId - FIRST_VARIANT + 1));
        return (mapId, 0);
    }

    /// <summary>Whether footsteps on the current map sound like snow.</summary>
    public static bool IsSnowFloor() => WorldManager.World is 2 or 57 or 58 or 113;

    /// <summary>Whether the current map is under water.</summary>
    public static bool IsSwimZone() => WorldManager.World is 7 or 24 or 67 or 128 or 129 or 130;

    /// <summary>Whether the current map is in the air, without ground.</summary>
    public static bool IsFlyZone() => WorldManager.World is 10 or 132;

    /// <summary>Whether the current map belongs to an event that allows fights even in safe zones.</summary>
    public static bool IsArena() => WorldManager.World is WorldLocation.BloodCastle or WorldLocation.ChaosCastle;

    /// <summary>Whether a position is in the hall of the castle's seal, where the embers of a siege are hidden.</summary>
    public static bool IsCastleSiegeSeal(float x, float z) =>
        WorldManager.World == WorldLocation.CastleSiege && x is >= 159 and < 191 && z is >= 189 and < 218;

    public static bool IsCastleSiegeSeal() => ViewportManager.Me is { } me && IsCastleSiegeSeal(me.Position.X, me.Position.Z);

    public static Vector2 Vector3toVector2(Vector3 position) => new(position.X, position.Z);
    public static Vector2 Vector3toVector2Floor(Vector3 position) => new(MathF.Floor(position.X), MathF.Floor(position.Z));

    /// <summary>The distance in two dimensions, ignoring heights. It is not squared.</summary>
    public static float Distance2(Vector3 a, Vector3 b) => Vector2.Distance(Vector3toVector2(a), Vector3toVector2(b));

    /// <summary>The distance between the cells of two positions.</summary>
    public static float DistanceFloor(Vector3 a, Vector3 b) => Vector2.Distance(Vector3toVector2Floor(a), Vector3toVector2Floor(b));

    public static int DistanceToInt(Vector3 a, Vector3 b) => (int)Distance2(a, b);
}
