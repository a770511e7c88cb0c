using System.Numerics;
using static Talveria.Art.Places.Noise;

namespace Talveria.Art.Places;

/// <summary>The terrain of a map: the height of each corner of the grid, and its distance from creeks, paths and streets.</summary>
sealed class Land
{
    /// <summary>Cells along an edge of a map.</summary>
    public const int Size = 256;

    /// <summary>Corners of cells along an edge of a map.</summary>
    public const int Side = Size + 1;

    /// <summary>The height of the water's surface.</summary>
    public const float Water = -.55f;

    /// <summary>The height of the ground under water.</summary>
    const float Bed = Water - .75f;

    /// <summary>The largest distance from a creek, path or street that is computed.</summary>
    const int Reach = 24;

    /// <summary>The distance that is stored for corners farther away.</summary>
    const float Far = 99;

    readonly Plan _plan;
    readonly int _seed;

    public Land(Plan plan)
    {
        _plan = plan;
        _seed = plan.Name.Aggregate(7, (sum, letter) => unchecked(sum * 31 + letter));
        CreekDistance = Distances(plan.Creeks);
        PathDistance = Distances(plan.Paths);
        StreetDistance = Distances(plan.Streets);

        Parallel.For(0, Side, z =>
        {
            for (var x = 0; x < Side; x++)
                Height[z * Side + x] = Shape(x, z);
        });
        foreach (var spot in plan.Spots)
            Flatten(spot);
    }

    public float[] Height { get; } = new float[Side * Side];

    // The distance from each corner to the edge of the nearest creek, path or street; negative inside it.
    public float[] CreekDistance { get; }
    public float[] PathDistance { get; }
    public float[] StreetDistance { get; }

    /// <summary>Noise from -0.5 to 0.5. Each layer number gives independent noise.</summary>
    public float Random(float x, float z, float cell, int layer) => At(x, z, cell, _seed + layer);

    public float HeightAt(Vector2 point)
    {
        var x = Math.Clamp((int)point.X, 0, Size - 1);
        var z = Math.Clamp((int)point.Y, 0, Size - 1);
        var fx = point.X - x;
        var fz = point.Y - z;
        var i = z * Side + x;
        var a = Height[i];
        var b = Height[i + 1];
        var c = Height[i + Side];
        var d = Height[i + Side + 1];
        // A cell consists of two triangles, whose diagonal alternates from cell to cell.
        if ((x + z) % 2 == 0)
            return fx > fz ? a + (b - a) * fx + (d - b) * fz : a + (d - c) * fx + (c - a) * fz;
        return fx + fz < 1 ? a + (b - a) * fx + (c - a) * fz : d + (c - d) * (1 - fx) + (b - d) * (1 - fz);
    }

    public Vector3 Normal(int x, int z)
    {
        var left = Height[z * Side + Math.Max(0, x - 1)];
        var right = Height[z * Side + Math.Min(Size, x + 1)];
        var near = Height[Math.Max(0, z - 1) * Side + x];
        var far = Height[Math.Min(Size, z + 1) * Side + x];
        return Vector3.Normalize(new Vector3(left - right, 2, near - far));
    }

    /// <summary>The slope of a cell, as height gained per cell.</summary>
    public float Grade(int x, int z)
    {
        var i = z * Side + x;
        var a = Height[i];
        var b = Height[i + 1];
        var c = Height[i + Side];
        var d = Height[i + Side + 1];
        return new Vector2(b - a + d - c, c - a + d - b).Length() / 2;
    }

    /// <summary>The distance in cells to the foot of the cliffs around the map; negative behind it. Noise makes the cliffs' outline uneven.</summary>
    public float DistanceToCliff(float x, float z) =>
        _plan.Surroundings != Surroundings.Land ? Size : _plan.Bounds - DistanceFromMiddle(x, z) + 15 * Random(x, z, 31, 5) + 3 * Random(x, z, 9, 9);

    /// <summary>The distance in cells to the nearest slab; 0 on a slab.</summary>
    public float DistanceToSlab(Vector2 point)
    {
        var nearest = (float)Size;
        foreach (var slab in _plan.Slabs)
            nearest = MathF.Min(nearest, slab.Distance(point));
        return nearest;
    }

    /// <summary>A distance from the middle of the map whose contour lines are squares with round corners.</summary>
    public static float DistanceFromMiddle(float x, float z)
    {
        var dx = x - Size / 2;
        var dz = z - Size / 2;
        return MathF.Sqrt(MathF.Sqrt(dx * dx * dx * dx + dz * dz * dz * dz));
    }

    float Shape(int x, int z)
    {
        var i = z * Side + x;
        var point = new Vector2(x, z);
        if (_plan.Surroundings == Surroundings.Abyss)
            return 0;

        var toSlab = DistanceToSlab(point);
        var offSlab = SmoothStep(toSlab / 5 - .6f);
        if (_plan.Surroundings == Surroundings.Sea)
            return Lerp(0, Bed + 1.5f * Random(x, z, 9, 11) * offSlab, SmoothStep(toSlab / 2));

        var hills = _plan.Hills;
        var plateaus = _plan.Plateaus;
        var ground = hills * (1.5f * Random(x, z, 27, 1) + .7f * Random(x, z, 11, 2));
        var plateau = Random(x, z, 41, 3) + .25f * Random(x, z, 9, 4);
        ground += plateaus * (SmoothStep((plateau - .13f) / .05f) + SmoothStep((plateau - .27f) / .05f));

        // Hills flatten towards roads, water, rooms and slabs.
        var hilliness = MathF.Min(SmoothStep((PathDistance[i] - 1) / 9), MathF.Min(SmoothStep((StreetDistance[i] - 1) / 7), SmoothStep((CreekDistance[i] - 1.5f) / 9)));
        foreach (var pond in _plan.Ponds)
            hilliness = MathF.Min(hilliness, SmoothStep((Vector2.Distance(point, pond.Position) - pond.Radius - 1.5f) / 9));
        foreach (var room in _plan.Rooms)
            hilliness = MathF.Min(hilliness, SmoothStep((Vector2.Distance(point, room.Position) - room.Radius) / 5));
        // Deeper hollows would look like shores.
        ground = MathF.Max(ground * hilliness * offSlab, -.12f);
        if (_plan.Banks > 0)
        {
            var distance = PathDistance[i] - 2;
            foreach (var room in _plan.Rooms)
                distance = MathF.Min(distance, Vector2.Distance(point, room.Position) - room.Radius);
            ground += _plan.Banks * SmoothStep(distance / 2);
        }
        foreach (var flat in _plan.Flats)
            ground = Lerp(flat.Value, ground, SmoothStep((Vector2.Distance(point, flat.Position) - flat.Radius) / 9));
        foreach (var bluff in _plan.Bluffs)
        {
            var beyond = Vector2.Distance(point, bluff.Position) - bluff.Radius + 2 * Random(x, z, 5, 10);
            ground = Lerp(MathF.Max(ground, bluff.Value), ground, SmoothStep(beyond / 2 + .5f));
        }

        // A backdrop ends in hills far from the camera, a map in cliffs with gaps for creeks.
        ground += _plan.BackdropCamera is { } eye ? SmoothStep((MathF.Abs(z - eye.Position.Z) - 130) / 60) * (6 + 3 * Random(x, z, 40, 6))
            : SmoothStep(-DistanceToCliff(x, z) / 4.5f) * (3.8f + 1.6f * Random(x, z, 8, 6)) * SmoothStep(CreekDistance[i] / 4 + .3f);

        var shore = CreekDistance[i] + .9f * Random(x, z, 4, 7);
        foreach (var pond in _plan.Ponds)
            shore = MathF.Min(shore, Vector2.Distance(point, pond.Position) - pond.Radius + MathF.Min(2.4f, pond.Radius * .6f) * Random(x, z, 6, 8));
        return Lerp(ground, Bed, SmoothStep((1.3f - shore) / 2.2f));
    }

    // Flattens the ground under a building. Small things follow the terrain, and bridges span it.
    void Flatten(Spot spot)
    {
        var thing = Thing.All[spot.Thing];
        var reach = thing.Reach * spot.Scale;
        if (reach < 1.5f || thing.IsWalkable || !thing.IsBuilt)
            return;
        var level = HeightAt(spot.Position);
        for (var z = Math.Max(0, (int)(spot.Position.Y - reach - 4)); z <= Math.Min(Size, spot.Position.Y + reach + 4); z++)
        {
            for (var x = Math.Max(0, (int)(spot.Position.X - reach - 4)); x <= Math.Min(Size, spot.Position.X + reach + 4); x++)
            {
                var distance = thing.Distance(spot, new Vector2(x, z));
                Height[z * Side + x] = Lerp(level, Height[z * Side + x], SmoothStep((distance - .8f) / 2.5f));
            }
        }
    }

    static float[] Distances(List<Line> lines)
    {
        var nearest = new float[Side * Side];
        Array.Fill(nearest, Far);
        Parallel.For(0, Side, z =>
        {
            foreach (var line in lines)
            {
                foreach (var point in line.Points)
                {
                    var dz = point.Y - z;
                    if (dz * dz >= Reach * Reach)
                        continue;
                    for (var x = Math.Max(0, (int)point.X - Reach); x < Math.Min(Side, point.X + Reach); x++)
                    {
                        var distance = MathF.Sqrt((point.X - x) * (point.X - x) + dz * dz) - line.HalfWidth;
                        if (distance < nearest[z * Side + x])
                            nearest[z * Side + x] = distance;
                    }
                }
            }
        });
        return nearest;
    }
}
