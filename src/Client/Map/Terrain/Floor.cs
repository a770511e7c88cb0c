using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A level surface above the ground on which one walks: a bridge, the floor of a house.</summary>
public sealed class Floor : Component
{
    /// <summary>Width and depth in cells, before the node's scale.</summary>
    public Vector2 Size { get; set; }

    /// <summary>How far along a ray the floor lies; null when the ray misses it.</summary>
    public float? Cast(in Ray ray)
    {
        var distance = (Node.World.M42 - ray.Origin.Y) / ray.Direction.Y;
        var at = ray.At(distance);
        return distance > 0 && HeightAt(at.X, at.Z) is not null ? distance : null;
    }

    /// <summary>The height of the floor over a point of the map; null beside it.</summary>
    public float? HeightAt(float x, float z)
    {
        ref readonly var world = ref Node.World;
        var dx = x - world.M41;
        var dz = z - world.M43;
        var isInWidth = IsWithin(dx * world.M11 + dz * world.M13, world.M11 * world.M11 + world.M13 * world.M13, Size.X);
        var isInDepth = IsWithin(dx * world.M31 + dz * world.M33, world.M31 * world.M31 + world.M33 * world.M33, Size.Y);
        return isInWidth && isInDepth ? world.M42 : null;

        // Both lengths carry the axis's scale once more than the size does.
        static bool IsWithin(float along, float square, float size) => MathF.Abs(along) <= square * size / 2;
    }
}
