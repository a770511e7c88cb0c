using System.Numerics;

namespace Talveria.Engine;

public enum ColliderShape : byte { Box, Sphere, Capsule }

/// <summary>A simple shape that the pointer can hit. It moves with its node.</summary>
public sealed class Collider : Component
{
    static readonly List<Collider> s_all = [];

    static Collider() => Game.OnRestart(s_all.Clear);

    internal static List<Collider> All => s_all;

    public ColliderShape Shape { get; set; }
    public Vector3 Center { get; set; }

    /// <summary>The side lengths of a box.</summary>
    public Vector3 Size { get; set; } = Vector3.One;

    /// <summary>The radius of a sphere or capsule.</summary>
    public float Radius { get; set; } = 0.5f;

    /// <summary>The whole length of a capsule.</summary>
    public float Height { get; set; } = 2;

    /// <summary>The axis of a capsule: 0 for x, 1 for y, 2 for z.</summary>
    public int Axis { get; set; } = 1;

    /// <summary>Raised by the game when the player clicks the collider.</summary>
    public Signal OnPress { get; } = new();

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>The axis-aligned box around the collider in world space.</summary>
    public (Vector3 Min, Vector3 Max) Bounds
    {
        get
        {
            var half = HalfSize;
            var world = Node.World;
            var center = Vector3.Transform(Center, world);
            var reach = Vector3.Abs(new Vector3(world.M11, world.M12, world.M13)) * half.X
                + Vector3.Abs(new Vector3(world.M21, world.M22, world.M23)) * half.Y
                + Vector3.Abs(new Vector3(world.M31, world.M32, world.M33)) * half.Z;
            return (center - reach, center + reach);
        }
    }

    Vector3 HalfSize => Shape switch
    {
        ColliderShape.Box => Size / 2,
        ColliderShape.Sphere => new(Radius),
        _ => new Vector3(Radius) + AxisDirection * Math.Max(0, Height / 2 - Radius),
    };

    Vector3 AxisDirection => Axis switch { 0 => Vector3.UnitX, 2 => Vector3.UnitZ, _ => Vector3.UnitY };

    /// <summary>Returns the distance at which a ray hits the collider; null for a miss.</summary>
    public float? Raycast(in Ray ray)
    {
        if (!Matrix4x4.Invert(Node.World, out var inverse)) return null;
        // The direction is not normalised, so that distances are in world units.
        var own = new Ray(Vector3.Transform(ray.Origin, inverse) - Center, Vector3.TransformNormal(ray.Direction, inverse));
        return Shape switch
        {
            ColliderShape.Box => Picking.Box(own, Size / 2),
            ColliderShape.Sphere => Picking.Sphere(own, Vector3.Zero, Radius),
            _ => Picking.Capsule(own, AxisDirection * Math.Max(0, Height / 2 - Radius), Radius),
        };
    }
}

/// <summary>The nearest hit of a ray. The collider is null for the ground.</summary>
public readonly record struct Hit(Vector3 Point, float Distance, Collider? Collider);

/// <summary>Finds the object under the pointer.</summary>
public static class Picking
{
    /// <summary>The ground's layer, for masks.</summary>
    public const int GroundLayer = 8;

    /// <summary>Returns the nearest hit among the layers of the mask; null if the ray hits nothing.</summary>
    /// <param name="counts">Which colliders stop the ray. It passes through all others.</param>
    public static Hit? Raycast(in Ray ray, int mask = ~0, float maxDistance = float.MaxValue, Predicate<Collider>? counts = null)
    {
        var best = maxDistance;
        var found = false;
        Collider? nearest = null;
        if ((mask >> GroundLayer & 1) != 0 && Ground.Current?.Asset?.Raycast(ray, maxDistance) is { } ground)
        {
            best = ground;
            found = true;
        }
        foreach (var collider in Collider.All)
        {
            if ((mask >> collider.Node.Layer & 1) == 0) continue;
            if (collider.Raycast(ray) is not { } distance || distance > best) continue;
            if (counts?.Invoke(collider) == false) continue;
            best = distance;
            nearest = collider;
            found = true;
        }
        return found ? new Hit(ray.At(best), best, nearest) : null;
    }

    /// <summary>Returns the collider at a pixel of the screen: the owner of a name plate there, or else the nearest collider under the pixel.</summary>
    /// <param name="yields">Which colliders are ignored if there is one behind them that <paramref name="counts"/>.</param>
    public static Collider? Find(Vector2 pixel, Predicate<Collider>? yields = null, Predicate<Collider>? counts = null)
    {
        if (WorldLabel.FindLabelledCollider(pixel) is { IsOn: true } named) return named;
        if (Camera.Main is not { } camera) return null;
        var ray = camera.RayThrough(pixel);
        var seen = Raycast(ray)?.Collider;
        if (seen is null || yields?.Invoke(seen) != true) return seen;
        return Raycast(ray, counts: counts)?.Collider ?? seen;
    }

    // Single shapes. Each method returns the distance to the surface, or null for a miss. Inside a solid it is 0.

    public static float? Triangle(in Ray ray, Vector3 a, Vector3 b, Vector3 c)
    {
        var ab = b - a;
        var ac = c - a;
        var p = Vector3.Cross(ray.Direction, ac);
        var area = Vector3.Dot(ab, p);
        if (MathF.Abs(area) < 1e-9f) return null;
        var from = ray.Origin - a;
        var u = Vector3.Dot(from, p) / area;
        var q = Vector3.Cross(from, ab);
        var v = Vector3.Dot(ray.Direction, q) / area;
        // The tolerance keeps rays from slipping through between neighbouring triangles.
        if (u < -1e-5f || v < -1e-5f || u + v > 1 + 2e-5f) return null;
        var distance = Vector3.Dot(ac, q) / area;
        return distance >= 0 ? distance : null;
    }

    public static float? Box(in Ray ray, Vector3 half)
    {
        var from = 0f;
        var to = float.MaxValue;
        for (var axis = 0; axis < 3; axis++)
        {
            var origin = ray.Origin[axis];
            var way = ray.Direction[axis];
            if (way == 0)
            {
                if (MathF.Abs(origin) > half[axis]) return null;
                continue;
            }
            var a = (-half[axis] - origin) / way;
            var b = (half[axis] - origin) / way;
            from = Math.Max(from, Math.Min(a, b));
            to = Math.Min(to, Math.Max(a, b));
        }
        return from <= to ? from : null;
    }

    public static float? Sphere(in Ray ray, Vector3 center, float radius)
    {
        var from = ray.Origin - center;
        var a = ray.Direction.LengthSquared();
        var b = Vector3.Dot(from, ray.Direction);
        var c = from.LengthSquared() - radius * radius;
        if (c <= 0) return 0;
        var root = b * b - a * c;
        return root < 0 || b > 0 ? null : (-b - MathF.Sqrt(root)) / a;
    }

    /// <summary>A capsule whose round ends have their centres at -<paramref name="end"/> and <paramref name="end"/>.</summary>
    public static float? Capsule(in Ray ray, Vector3 end, float radius)
    {
        var best = Nearer(Sphere(ray, end, radius), Sphere(ray, -end, radius));
        var length = end.Length();
        if (length < 1e-6f) return best;
        var axis = end / length;
        var along = Vector3.Dot(ray.Origin, axis);
        var way = Vector3.Dot(ray.Direction, axis);
        var from = ray.Origin - axis * along;
        var across = ray.Direction - axis * way;
        var a = across.LengthSquared();
        var b = Vector3.Dot(from, across);
        var c = from.LengthSquared() - radius * radius;
        if (c <= 0 && MathF.Abs(along) <= length) return 0;
        var root = b * b - a * c;
        if (a < 1e-9f || root < 0) return best;
        var distance = (-b - MathF.Sqrt(root)) / a;
        return distance >= 0 && MathF.Abs(along + way * distance) <= length ? Nearer(best, distance) : best;
    }

    internal static float? Nearer(float? a, float? b) => a is null || b < a ? b : a;
}
