using System.Numerics;

namespace Talveria.Art.Places;

/// <summary>Builds a map's walkability grid from its terrain, water and objects, so that it matches what players see.</summary>
public static class Cells
{
    // Flags of a cell, with the values that the game reads. Walls block the line of sight, low obstacles don't.
    public const byte Safe = 1, Wall = 4, Hole = 8, Low = 16;

    /// <summary>Unused bytes before the first cell.</summary>
    public const int Header = 3;

    /// <summary>The steepest slope that can be walked, as height gained per cell.</summary>
    internal const float Steep = .72f;

    /// <summary>Water up to this depth can be walked through, however steep the ground is.</summary>
    const float Wading = .3f;

    internal static byte[] Make(Plan plan, Land land, IReadOnlyList<Spot> spots)
    {
        var bytes = new byte[Header + Land.Size * Land.Size];
        var cells = bytes.AsSpan(Header);
        for (var z = 0; z < Land.Size; z++)
        {
            for (var x = 0; x < Land.Size; x++)
            {
                var middle = new Vector2(x + .5f, z + .5f);
                cells[z * Land.Size + x] = plan.Surroundings == Surroundings.Abyss && land.DistanceToSlab(middle) > 0
                    ? (byte)(Hole | Low)
                    : GroundAt(land, x, z, land.HeightAt(middle));
            }
        }

        // Floors and bridges open cells, so they go first: objects that stand on them may close some again.
        foreach (var spot in spots.OrderByDescending(spot => Thing.All[spot.Thing].IsWalkable))
            AddThing(cells, spot, Thing.All[spot.Thing]);

        CloseUnreachable(cells, start: plan.Marks[0].Position);
        foreach (var haven in plan.Havens)
            MarkSafe(cells, haven);
        return bytes;
    }

    static byte GroundAt(Land land, int x, int z, float height)
    {
        // Steep ground above height 0 blocks the line of sight; a steep shore doesn't.
        var isSteep = land.Grade(x, z) > Steep;
        if (isSteep && height > 0 || land.DistanceToCliff(x, z) < -2.5f)
            return Wall;
        if (isSteep && height > Land.Water || height < Land.Water - Wading)
            return Low;
        return 0;
    }

    static void AddThing(Span<byte> cells, Spot spot, Thing thing)
    {
        if (!thing.Blocks && !thing.IsWalkable)
            return;
        var reach = (thing.IsWalkable ? thing.FloorSize.Length() / 2 : thing.Reach) * spot.Scale + 1;
        for (var z = Math.Max(0, (int)(spot.Position.Y - reach)); z < Math.Min(Land.Size, spot.Position.Y + reach); z++)
        {
            for (var x = Math.Max(0, (int)(spot.Position.X - reach)); x < Math.Min(Land.Size, spot.Position.X + reach); x++)
            {
                var middle = new Vector2(x + .5f, z + .5f);
                ref var cell = ref cells[z * Land.Size + x];
                // The cell of a seat stays open. Seats are always in the middle of a cell.
                if (thing.IsSeat && middle == spot.Position)
                    continue;
                // Even a very thin object closes its own cell. Only houses and gates are open in the middle.
                var isOwnCell = !thing.IsOpen && x == (int)spot.Position.X && z == (int)spot.Position.Y;
                if (thing.IsOnFloor(spot, middle))
                    cell = 0;
                else if (thing.Blocks && (thing.BlocksCell(spot, middle) || isOwnCell))
                    cell |= thing.IsLow ? Low : Wall;
            }
        }
    }

    // Blocks the cells that cannot be reached from the start, so that nothing spawns there and no path search enters them.
    static void CloseUnreachable(Span<byte> cells, Vector2 start)
    {
        var reached = FindReachable(cells, start);
        for (var i = 0; i < reached.Length; i++)
        {
            if (!reached[i] && cells[i] == 0)
                cells[i] = Low;
        }
    }

    /// <summary>Marks the cells that can be reached from a point without diagonal steps.</summary>
    public static bool[] FindReachable(ReadOnlySpan<byte> cells, Vector2 start)
    {
        var reached = new bool[cells.Length];
        var open = new Stack<int>([(int)start.Y * Land.Size + (int)start.X]);
        while (open.TryPop(out var cell))
        {
            if (reached[cell] || (cells[cell] & (Wall | Low)) != 0)
                continue;
            reached[cell] = true;
            var x = cell % Land.Size;
            var z = cell / Land.Size;
            if (x > 0)
                open.Push(cell - 1);
            if (x < Land.Size - 1)
                open.Push(cell + 1);
            if (z > 0)
                open.Push(cell - Land.Size);
            if (z < Land.Size - 1)
                open.Push(cell + Land.Size);
        }
        return reached;
    }

    static void MarkSafe(Span<byte> cells, Disc haven)
    {
        for (var i = 0; i < cells.Length; i++)
        {
            if (Vector2.Distance(new Vector2(i % Land.Size + .5f, i / Land.Size + .5f), haven.Position) < haven.Radius)
                cells[i] |= Safe;
        }
    }
}
