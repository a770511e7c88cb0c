using System.Globalization;
using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Realm;

/// <summary>A named place on a map, such as the spot of an NPC, or a spawn area with a radius.</summary>
public readonly record struct Mark(string Name, Vector2 Place, float Direction, float Radius);

/// <summary>The walkable cells and the marks of a map.</summary>
public sealed class Map
{
    public const int SIZE = MapEditor.MAP_SIZE;

    /// <summary>The number of bytes before the first cell in the asset.</summary>
    const int HEADER = 3;

    readonly byte[] _cells = new byte[HEADER + SIZE * SIZE];

    /// <param name="bundle">The client's bundle for the same map. Without one, all cells are open.</param>
    public Map(ushort number, Caption name, Bundle? bundle)
    {
        Number = number;
        Name = name;
        if (bundle?.Find("Cells", AssetKind.Data)?.Read() is { Length: HEADER + SIZE * SIZE } cells) _cells = [.. cells];
        foreach (var line in (bundle?.Find("Marks", AssetKind.Table)?.ReadText() ?? "").Split('\n', StringSplitOptions.RemoveEmptyEntries))
            if (line.Split('\t') is [var mark, var x, var z, var direction, var reach, ..])
                Marks.Add(new(mark, new(Read(x), Read(z)), Read(direction), Read(reach)));

        static float Read(string text) => float.Parse(text, CultureInfo.InvariantCulture);
    }

    public ushort Number { get; }
    public Caption Name { get; }
    public List<Mark> Marks { get; } = [];

    /// <summary>Where players arrive by default.</summary>
    public Mark Start => Find("Start") ?? Marks.FirstOrDefault(new Mark("Start", new(SIZE / 2), 0, 0));

    public Mark? Find(string name) => Marks.Where(mark => mark.Name == name).Select(static mark => (Mark?)mark).FirstOrDefault();

    byte Cell(Vector2 place) => place.X is >= 0 and < SIZE && place.Y is >= 0 and < SIZE
        ? _cells[HEADER + (int)place.Y * SIZE + (int)place.X] : TileType.NotWalk;

    /// <summary>Sets or clears an attribute of the cells in a rectangle.</summary>
    public void Set(int x1, int z1, int x2, int z2, byte attribute, bool isOn)
    {
        for (var z = z1; z <= z2; z++)
        {
            var row = _cells.AsSpan(HEADER + z * SIZE + x1, x2 - x1 + 1);
            foreach (ref var cell in row) cell = (byte)(isOn ? cell | attribute : cell & ~attribute);
        }
    }

    public bool IsOpen(Vector2 place) => (Cell(place) & TileType.Closed) == 0;

    /// <summary>Whether a body of this radius fits here. It may overlap closed cells a little, because objects do not fill them.</summary>
    public bool IsOpen(Vector2 place, float body)
    {
        var reach = body - 0.3f;
        for (var z = MathF.Floor(place.Y - reach); z <= place.Y + reach; z++)
            for (var x = MathF.Floor(place.X - reach); x <= place.X + reach; x++)
                if (!IsOpen(new(x, z)) && Vector2.Distance(place, Vector2.Clamp(place, new(x, z), new(x + 1, z + 1))) < reach) return false;
        return IsOpen(place);
    }

    public bool IsSafe(Vector2 place) => (Cell(place) & TileType.Safe) != 0;

    /// <summary>Whether the straight line between two places is open.</summary>
    public bool IsClear(Vector2 from, Vector2 to) => PointsAlong(from, to).All(IsOpen);

    /// <summary>Whether a body of this radius can walk straight from one place to another, even if it starts too close to a wall.</summary>
    public bool IsClear(Vector2 from, Vector2 to, float body)
    {
        if (!IsClear(from, to)) return false;
        var beginsAtWall = !IsOpen(from, body);
        return PointsAlong(from, to).SkipWhile(place => beginsAtWall && !IsOpen(place, body)).All(place => IsOpen(place, body));
    }

    /// <summary>Returns points along a line, three per cell, without the first.</summary>
    public static IEnumerable<Vector2> PointsAlong(Vector2 from, Vector2 to)
    {
        var steps = (int)(Vector2.Distance(from, to) * 3) + 1;
        return Enumerable.Range(1, steps).Select(i => Vector2.Lerp(from, to, (float)i / steps));
    }

    /// <summary>Returns the unit vector for a direction in degrees, from +z towards +x.</summary>
    public static Vector2 DirectionOf(float degrees) => Around(float.DegreesToRadians(degrees));

    /// <summary>Returns the unit vector for a step of a search around a place. The golden angle spreads the steps evenly.</summary>
    public static Vector2 Spiral(int step)
    {
        const float GOLDEN_ANGLE = 2.4f;

        return Around(step * GOLDEN_ANGLE);
    }

    static Vector2 Around(float radians) => new(MathF.Sin(radians), MathF.Cos(radians));

    /// <summary>Returns a random open place near another, or that place itself if none is found.</summary>
    public Vector2 RandomOpenPlace(Vector2 near, float reach, Random random)
    {
        for (var i = 0; i < 12; i++)
        {
            var angle = random.NextSingle() * MathF.Tau;
            var distance = MathF.Sqrt(random.NextSingle()) * reach;
            var place = near + distance * Around(angle);
            if (IsOpen(place)) return place;
        }
        return near;
    }
}
