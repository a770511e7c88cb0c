using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Kinds of maps, and distances on the ground that leave heights aside.</summary>
public static class WorldData
{
    /// <summary>The first of the maps that are one map in the colours of five elements.</summary>
    const ushort FIRST_VARIANT = 123;

    /// <summary>The map to load for a number, and the element in whose colours it shows; 0 for none.</summary>
    public static (ushort World, byte Variant) GetRealMapID(ushort mapId)
    {
        if (mapId is >= FIRST_VARIANT and < FIRST_VARIANT + 5) return (FIRST_VARIANT, (byte)(mapId - FIRST_VARIANT + 1));
        return (mapId, 0);
    }

    /// <summary>The maps on which steps sound as in snow.</summary>
    public static bool IsSnowFloor() => WorldManager.World is 2 or 57 or 58 or 113;
    /// <summary>The maps that lie under water.</summary>
    public static bool IsSwimZone() => WorldManager.World is 7 or 24 or 67 or 128 or 129 or 130;
    /// <summary>The maps that hang in the air.</summary>
    public static bool IsFlyZone() => WorldManager.World is 10 or 132;

    /// <summary>The grounds of events on which people fight even in a safe zone.</summary>
    public static bool IsArena() => WorldManager.World is WorldLocation.BloodCastle or WorldLocation.ChaosCastle;

    /// <summary>The hall of the castle's seal, which the weather of a siege does not reach.</summary>
    public static bool IsCastleSiegeSeal(float x, float z) =>
        WorldManager.World == WorldLocation.CastleSiege && x is >= 159 and < 191 && z is >= 189 and < 218;

    public static bool IsCastleSiegeSeal() => ViewportManager.Me is { } me && IsCastleSiegeSeal(me.Position.X, me.Position.Z);

    public static Vector2 Vector3toVector2(Vector3 position) => new(position.X, position.Z);
    public static Vector2 Vector3toVector2Floor(Vector3 position) => new(MathF.Floor(position.X), MathF.Floor(position.Z));

    /// <summary>The distance on the ground, whatever the heights. The 2 stands for two dimensions, not for a square.</summary>
    public static float Distance2(Vector3 a, Vector3 b) => Vector2.Distance(Vector3toVector2(a), Vector3toVector2(b));

    /// <summary>The distance from one cell to another.</summary>
    public static float DistanceFloor(Vector3 a, Vector3 b) => Vector2.Distance(Vector3toVector2Floor(a), Vector3toVector2Floor(b));

    public static int DistanceToInt(Vector3 a, Vector3 b) => (int)Distance2(a, b);
}
