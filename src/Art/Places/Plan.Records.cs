using System.Numerics;

namespace Talveria.Art.Places;

/// <summary>A thing on the map, with its position and rotation.</summary>
public sealed record Spot(string Thing, Vector2 Position, float Yaw)
{
    public float Scale { get; init; } = 1;

    /// <summary>The height above the ground.</summary>
    public float Lift { get; init; }

    /// <summary>The height on the map, if it doesn't follow the ground.</summary>
    public float? Height { get; init; }

    /// <summary>The colours of parts that differ between spots, such as a roof; "-" keeps the thing's own colour.</summary>
    public string A { get; init; } = "-";
    public string B { get; init; } = "-";
}

/// <summary>A named position for the realm, such as the start, a merchant's rug or a gate.</summary>
public sealed record Mark(string Name, Vector2 Position, float Yaw, float Radius);

/// <summary>A creek, path or street.</summary>
public sealed record Line(float HalfWidth, Vector2[] Points);

/// <summary>A round area with a value, such as its height.</summary>
public sealed record Disc(Vector2 Position, float Radius, float Value);

/// <summary>A field of crops: a rotated rectangle.</summary>
public sealed record Field(Vector2 Position, Vector2 Size, float Yaw)
{
    public bool Contains(Vector2 point)
    {
        var (sin, cos) = MathF.SinCos(Yaw * MathF.PI / 180);
        var offset = point - Position;
        return MathF.Abs(offset.X * cos - offset.Y * sin) < Size.X / 2 && MathF.Abs(offset.X * sin + offset.Y * cos) < Size.Y / 2;
    }
}

/// <summary>The camera of a backdrop, for the start and character screens. Its heights don't depend on the ground.</summary>
/// <param name="Field">The vertical field of view in degrees.</param>
/// <param name="Shift">How far the image is moved up, as a part of its height.</param>
public sealed record BackdropCamera(Vector3 Position, Vector3 Target, float Field, float Shift)
{
    /// <summary>Whether a point is in view, even in a very wide window, and not too far away.</summary>
    public bool Sees(Vector2 point, float farthest)
    {
        var offset = point - new Vector2(Position.X, Position.Z);
        var ahead = Vector2.Normalize(new Vector2(Target.X - Position.X, Target.Z - Position.Z));
        var far = Vector2.Dot(offset, ahead);
        var aside = MathF.Abs(offset.X * ahead.Y - offset.Y * ahead.X);
        return far > 0 && far < farthest && aside < 4 + far * MathF.Tan(Field * MathF.PI / 360) * 2.4f;
    }
}

/// <summary>An ambient sound, for the whole map or for the rectangle between two corners.</summary>
/// <param name="InBattle">Whether it is silent in havens.</param>
public sealed record AmbientSound(string Asset, bool InBattle, Vector2 From, Vector2 To)
{
    public bool IsEverywhere => From == To;
}

/// <summary>A number of equal things to scatter over one kind of place, such as "wood" or "shore".</summary>
public sealed record Growth(string Thing, int Count, string Where, float Small, float Large, string[] Colors, int ClumpSize)
{
    /// <summary>The ring in which they are scattered, with the inner radius as its value; null for the whole map.</summary>
    public Disc? Ring { get; init; }
}

/// <summary>A round area of another material. A colour replaces that of the material.</summary>
public sealed record Patch(Vector2 Position, float Radius, int Material, string? Color)
{
    /// <summary>Whether wild grass avoids it. Grass grows only on the first two materials: grass or snow, and earth.</summary>
    public bool IsBarren => Material > 1;
}
