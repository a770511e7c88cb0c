using System.Numerics;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Places;

/// <summary>Adds the small scenes of Sights.txt wherever a plan leaves room for them.</summary>
partial class Plan
{
    const float ScreenTurn = -45;

    // No cliffs are closer to the middle of the map than this. Noise moves them up to nine cells inwards.
    float Inland => Bounds - 10;

    static readonly Vector2 s_screenUp = Vector2.Normalize(new(-1, 1));
    static readonly Dictionary<string, List<string[]>> s_sights = Source.Sections("Recipes/Sights.txt");

    /// <summary>Level ground that is reserved for a scene. No other scene is added there.</summary>
    public List<Disc> Rooms { get; } = [];

    static List<string[]> Sight(string name) => s_sights.GetValueOrDefault(name) ?? throw new FormatException($"unknown sight {name}");

    // The first line of each sight is "room 0,0 radius".
    static float RoomOf(string name) => Number(Sight(name)[0][^1]);

    void AddSight(string name, Vector2 at, bool mirrored)
    {
        var before = (_origin, _turn, _mirror);
        _origin = at;
        _turn = ScreenTurn;
        _mirror = mirrored ? -1 : 1;
        Read(Sight(name), name);
        (_origin, _turn, _mirror) = before;
    }

    // Tall sights go behind a road and low ones in front of it, so that none hides the players on it.
    void LineRoads(float gap, string[] tall, string[] low)
    {
        var nextTall = 0;
        var nextLow = 0;
        foreach (var road in Paths.Concat(Streets).ToArray())
        {
            for (var i = 1; i < road.Points.Length; i++)
            {
                var along = Vector2.Normalize(road.Points[i] - road.Points[i - 1]);
                for (var side = -1; side <= 1; side += 2)
                {
                    var across = new Vector2(along.Y, -along.X) * side;
                    var isBehind = Vector2.Dot(across, s_screenUp) > -.35f;
                    var name = isBehind ? tall[nextTall % tall.Length] : low[nextLow % low.Length];
                    if (!TryAddSight(name, road.Points[i] + across * (road.HalfWidth + RoomOf(name) + .4f), gap))
                        continue;
                    if (isBehind)
                        nextTall++;
                    else
                        nextLow++;
                }
            }
        }
    }

    void FillWilds(float gap, string[] names)
    {
        var next = 0;
        for (var tries = 0; tries < 900; tries++)
        {
            if (TryAddSight(names[next % names.Length], new Vector2(Noise.Hash(tries, 0, 50), Noise.Hash(tries, 1, 50)) * Land.Size, gap))
                next++;
        }
    }

    bool TryAddSight(string name, Vector2 at, float gap)
    {
        var room = RoomOf(name);
        var isFree = Land.DistanceFromMiddle(at.X, at.Y) + room < Inland
            && Rooms.All(disc => IsAway(disc.Position, disc.Radius + gap))
            && Ponds.Concat(Bluffs).Concat(Squares).Concat(Clearings).All(disc => IsAway(disc.Position, disc.Radius + 1))
            && Marks.All(mark => IsAway(mark.Position, MathF.Max(mark.Radius, 3)))
            && Crops.All(field => IsAway(field.Position, field.Size.Length() / 2))
            && Spots.All(spot => !Thing.All[spot.Thing].Blocks || IsAway(spot.Position, Thing.All[spot.Thing].Reach * spot.Scale - 1))
            && Paths.Concat(Streets).All(road => road.Points.All(point => IsAway(point, road.HalfWidth)))
            && Creeks.All(creek => creek.Points.All(point => IsAway(point, creek.HalfWidth + 1)));
        if (isFree)
            AddSight(name, at, Noise.Hash((int)at.X, (int)at.Y, 51) < .5f);
        return isFree;

        bool IsAway(Vector2 other, float radius) => Vector2.Distance(other, at) > room + radius;
    }
}
