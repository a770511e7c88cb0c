using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A level surface above the ground that can be walked on, such as a bridge.</summary>
public sealed class Floor : Component
{
    /// <summary>Width and depth in cells, before the node's scale.</summary>
    public Vector2 Size { get; set; }

    /// <summary>Returns the distance at which a ray hits the floor; null for a miss.</summary>
    public float? Raycast(in Ray ray)
    {
        var distance = (Node.World.M42 - ray.Origin.Y) / ray.Direction.Y;
        var at = ray.At(distance);
        return distance > 0 && HeightAt(at.X, at.Z) is not null ? distance : null;
    }

    /// <summary>Returns the height of the floor at a position; null outside the floor.</summary>
    public float? HeightAt(float x, float z)
    {
        ref readonly var world = ref Node.World;
        var place = new Vector2(x - world.M41, z - world.M43);
        var widthAxis = new Vector2(world.M11, world.M13);
        var depthAxis = new Vector2(world.M31, world.M33);
        return IsWithin(place, widthAxis, Size.X) && IsWithin(place, depthAxis, Size.Y) ? world.M42 : null;

        // The axis is as long as the node's scale. Multiplying both sides by its length saves normalising it.
        static bool IsWithin(Vector2 place, Vector2 axis, float size) => MathF.Abs(Vector2.Dot(place, axis)) <= axis.LengthSquared() * size / 2;
    }
}
