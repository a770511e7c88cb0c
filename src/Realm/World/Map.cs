using System.Globalization;
using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Realm;

/// <summary>A place with a name on a map; what belongs there keeps within its reach.</summary>
public readonly record struct Mark(string Name, Vector2 Place, float Direction, float Reach);

/// <summary>A map as the realm knows it: which cells are open, and where things belong.</summary>
public sealed class Map
{
    public const int SIZE = MapEditor.MAP_SIZE;

    /// <summary>The bytes before the first cell in the file of a map.</summary>
    const int HEADER = 3;

    readonly byte[] _cells = new byte[HEADER + SIZE * SIZE];

    /// <param name="bundle">The bundle from which the game takes the same map; without one all of it is open.</param>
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

    /// <summary>Where players arrive unless something names another place.</summary>
    public Mark Start => Find("Start") ?? Marks.FirstOrDefault(new Mark("Start", new(SIZE / 2), 0, 0));

    public Mark? Find(string name) => Marks.Where(mark => mark.Name == name).Select(static mark => (Mark?)mark).FirstOrDefault();

    byte Cell(Vector2 place) => place.X is >= 0 and < SIZE && place.Y is >= 0 and < SIZE
        ? _cells[HEADER + (int)place.Y * SIZE + (int)place.X] : TileType.NotWalk;

    /// <summary>Gives an attribute to the cells between two corners, or takes it from them.</summary>
    public void Set(int x1, int z1, int x2, int z2, byte attribute, bool isOn)
    {
        for (var z = z1; z <= z2; z++)
        {
            var row = _cells.AsSpan(HEADER + z * SIZE + x1, x2 - x1 + 1);
            foreach (ref var cell in row) cell = (byte)(isOn ? cell | attribute : cell & ~attribute);
        }
    }

    public bool IsOpen(Vector2 place) => (Cell(place) & TileType.Closed) == 0;

    /// <summary>Whether a body of this radius has room here. Closed cells reach a little beyond what stands in them.</summary>
    public bool IsOpen(Vector2 place, float body)
    {
        var reach = body - 0.3f;
        for (var z = MathF.Floor(place.Y - reach); z <= place.Y + reach; z++)
            for (var x = MathF.Floor(place.X - reach); x <= place.X + reach; x++)
                if (!IsOpen(new(x, z)) && Vector2.Distance(place, Vector2.Clamp(place, new(x, z), new(x + 1, z + 1))) < reach) return false;
        return IsOpen(place);
    }

    public bool IsSafe(Vector2 place) => (Cell(place) & TileType.Safe) != 0;

    /// <summary>Whether one can walk straight from here to there.</summary>
    public bool IsClear(Vector2 from, Vector2 to) => Steps(from, to).All(IsOpen);

    /// <summary>Whether a body of this radius can walk straight from here to there. It may first have to get away from a wall.</summary>
    public bool IsClear(Vector2 from, Vector2 to, float body)
    {
        if (!IsClear(from, to)) return false;
        var beginsAtWall = !IsOpen(from, body);
        return Steps(from, to).SkipWhile(place => beginsAtWall && !IsOpen(place, body)).All(place => IsOpen(place, body));
    }

    /// <summary>Places along a way, three to a cell, without its beginning.</summary>
    public static IEnumerable<Vector2> Steps(Vector2 from, Vector2 to)
    {
        var steps = (int)(Vector2.Distance(from, to) * 3) + 1;
        return Enumerable.Range(1, steps).Select(i => Vector2.Lerp(from, to, (float)i / steps));
    }

    /// <summary>One cell in a direction, which is degrees from +z towards +x.</summary>
    public static Vector2 Towards(float degrees) => Around(float.DegreesToRadians(degrees));

    /// <summary>One cell in the direction of a step, for a search around a place. The golden angle leaves no side out.</summary>
    public static Vector2 Spiral(int step)
    {
        const float GOLDEN_ANGLE = 2.4f;

        return Around(step * GOLDEN_ANGLE);
    }

    static Vector2 Around(float radians) => new(MathF.Sin(radians), MathF.Cos(radians));

    /// <summary>An open place near another one; that place itself when none is found.</summary>
    public Vector2 Draw(Vector2 near, float reach, Random random)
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
