using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Queries about the loaded map. Without one, no cell can be walked on, and all attacks are blocked.</summary>
partial class WorldManager
{
    /// <summary>The space that <see cref="IsWalkZone"/> requires around a point: none, a whole cell, or half a cell for a character's feet.</summary>
    public const int NO_CLEARANCE = 0, CELL_CLEARANCE = 1, FEET_CLEARANCE = 2;

    /// <summary>Enough for the distance of diagonal neighbours.</summary>
    const float ACROSS_CORNER = 1.5f;

    static MapEditor? s_mapScene;

    /// <summary>Raised when the player's character moves.</summary>
    public static Signal<Vector2> OnUpdateCoordinate { get; } = new();

    /// <summary>Raised after every load, and when the character enters or leaves a safe zone, with the map's number.</summary>
    public static Signal<bool, ushort> OnUpdateSafeZone { get; } = new();

    /// <summary>Whether the player's character is in a safe zone.</summary>
    public static bool IsSafe { get; private set; }

    public static MapEditor? GetMapScene() => s_mapScene.NullIfDestroyed();
    internal static void SetMapScene(MapEditor map) => s_mapScene = map;

    internal static MapSoundManager? GetMapSound() => GetMapScene()?.Node.GetBelow<MapSoundManager>();

    /// <summary>Plays a music track of the map: 0 is the normal one, 1 is for a running event, 2 for its end.</summary>
    public static void PlayBackground(int id, bool loop) => GetMapSound()?.PlayBackground(id, loop);

    public static byte GetAttribute(float x, float z) => GetMapScene()?.GetAttribute(x, z) ?? TileType.NotWalk;
    public static bool IsWalkZone(float x, float z, int type) => GetMapScene()?.IsWalkZone(x, z, type) ?? false;
    public static bool IsSafeZone(float x, float z) => GetMapScene()?.IsSafeZone(x, z) ?? false;
    public static bool IsHoleZone(float x, float z) => GetMapScene()?.IsHoleZone(x, z) ?? false;
    public static bool IsGrassFloor(float x, float z) => GetMapScene()?.IsGrass(x, z) ?? false;

    /// <param name="target">Whether the second point is a target, whose own cell is ignored.</param>
    public static bool IsWall(Vector3 from, Vector3 to, bool target) => GetMapScene()?.IsWall(from, to, target) ?? true;

    public static bool IsWall(ObjectBase? a, ObjectBase? b) => a is null || b is null || IsWall(a.Position, b.Position, target: true);

    /// <summary>Increases a range if the target's cell is closed, like a siege gate's, so that it can be reached diagonally.</summary>
    public static float ExtendReach(Vector3 place, float reach) => IsWalkZone(place.X, place.Z, NO_CLEARANCE) ? reach : Math.Max(reach, ACROSS_CORNER);

    public static Vector3 GetHeight(float x, float z) => GetHeight(new Vector3(x, 0, z));
    public static Vector3 GetHeight(Vector3 position) => GetMapScene()?.GetHeight(position) ?? position;

    public static void UpdateAttribute(float x, float z, byte attribute, bool apply) => GetMapScene()?.UpdateAttribute(x, z, attribute, apply);

    /// <summary>Called when the player's character moves.</summary>
    public static void ChangeCoordinate(Vector2 position)
    {
        var isSafe = IsSafeZone(position.X, position.Y);
        if (isSafe != IsSafe) UpdateSafeStatus(isSafe);
        OnUpdateCoordinate.Invoke(position);
    }

    public static void UpdateSafeStatus(bool value)
    {
        IsSafe = value;
        OnUpdateSafeZone.Invoke(value, World);
    }

    /// <summary>Sets or clears bits of all cells in a rectangle.</summary>
    public static void HandleZoneAttribute(InPacket packet)
    {
        var attribute = packet.GetUInt8();
        var apply = packet.GetBool();
        var x1 = packet.GetInt32();
        var z1 = packet.GetInt32();
        var x2 = packet.GetInt32();
        var z2 = packet.GetInt32();
        for (var x = Math.Max(0, x1); x <= Math.Min(x2, MapEditor.MAP_SIZE - 1); x++)
            for (var z = Math.Max(0, z1); z <= Math.Min(z2, MapEditor.MAP_SIZE - 1); z++)
                UpdateAttribute(x, z, attribute, apply);
    }
}
