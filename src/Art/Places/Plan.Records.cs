using System.Numerics;

namespace Talveria.Art.Places;

/// <summary>A thing of the map: what, where, how it is turned.</summary>
public sealed record Spot(string Thing, Vector2 At, float Yaw)
{
    public float Scale { get; init; } = 1;
    public float Lift { get; init; }

    /// <summary>Its height where the ground doesn't say it.</summary>
    public float? Height { get; init; }

    /// <summary>Colours for the parts that differ from place to place, such as a roof; "-" leaves the thing's own.</summary>
    public string A { get; init; } = "-";
    public string B { get; init; } = "-";
}

/// <summary>A place that the realm may want to know by name: where players arrive, a merchant's rug, a gate.</summary>
public sealed record Mark(string Name, Vector2 At, float Yaw, float Radius);

/// <summary>Something of one width that runs from point to point.</summary>
public sealed record Line(float Width, Vector2[] Points);

/// <summary>A round piece of ground with a value, such as its height.</summary>
public sealed record Disc(Vector2 At, float Radius, float Value);

/// <summary>A tilled field: a turned rectangle.</summary>
public sealed record Field(Vector2 At, Vector2 Size, float Yaw)
{
    public bool Holds(Vector2 point)
    {
        var (sin, cos) = MathF.SinCos(Yaw * MathF.PI / 180);
        var away = point - At;
        return MathF.Abs(away.X * cos - away.Y * sin) < Size.X / 2 && MathF.Abs(away.X * sin + away.Y * cos) < Size.Y / 2;
    }
}

/// <summary>A fixed view, for the screens that stand before the game. Its heights are the map's own, whatever the ground.</summary>
/// <param name="Field">How far the view opens from top to bottom, in degrees.</param>
/// <param name="Shift">By which part of its height the picture is moved up.</param>
public sealed record Eye(Vector3 Position, Vector3 Target, float Field, float Shift)
{
    /// <summary>Whether something shows there, even in a very wide window; small things don't from far away.</summary>
    public bool Sees(Vector2 point, float farthest)
    {
        var way = point - new Vector2(Position.X, Position.Z);
        var ahead = Vector2.Normalize(new Vector2(Target.X - Position.X, Target.Z - Position.Z));
        var far = Vector2.Dot(way, ahead);
        var aside = MathF.Abs(way.X * ahead.Y - way.Y * ahead.X);
        return far > 0 && far < farthest && aside < 4 + far * MathF.Tan(Field * MathF.PI / 360) * 2.4f;
    }
}

/// <summary>A sound that belongs to a place: everywhere, everywhere but in havens, or only between two corners.</summary>
/// <param name="InBattle">Whether it is heard everywhere but in havens.</param>
public sealed record Air(string Sound, bool InBattle, Vector2 From, Vector2 To)
{
    public bool IsEverywhere => From == To;
}

/// <summary>What grows by itself: so many of a thing, in a kind of place.</summary>
public sealed record Growth(string Thing, int Count, string Where, float Small, float Large, string[] Colors, int Clump)
{
    /// <summary>The ring to which it keeps, with the inner radius as its value; none for what grows all over the map.</summary>
    public Disc? Ring { get; init; }
}

/// <summary>A piece of ground of its own: one of the map's four materials, in another colour if it names one.</summary>
public sealed record Patch(Vector2 At, float Radius, int Material, string? Color)
{
    /// <summary>Whether no wild grass grows on it. Only the first two materials bear some: grass or snow, and earth.</summary>
    public bool IsBarren => Material > 1;
}
