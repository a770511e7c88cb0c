using System.Numerics;

namespace Talveria.Art.Places;

/// <summary>Where people can walk. It is worked out from what stands and flows there, so that it agrees with what players see.</summary>
public static class Cells
{
    // What a cell may hold, in the numbers that the game reads. A wall hides what lies behind it; what is low can be looked over.
    public const byte Safe = 1, Wall = 4, Hole = 8, Low = 16;

    /// <summary>The bytes before the first cell, which nobody reads.</summary>
    public const int Header = 3;

    /// <summary>Nobody climbs ground that rises by more than this in a cell.</summary>
    internal const float Steep = .72f;

    /// <summary>People walk through water up to this depth, however steep its bed.</summary>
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
                cells[z * Land.Size + x] = plan.Surroundings == Surroundings.Abyss && land.ToSlab(middle) > 0
                    ? (byte)(Hole | Low)
                    : GroundAt(land, x, z, land.HeightAt(middle));
            }
        }

        // What carries people opens cells, so it comes before the things on it, which close some again.
        foreach (var spot in spots.OrderByDescending(spot => Thing.All[spot.Thing].Carries))
            Close(cells, spot, Thing.All[spot.Thing]);

        CloseWhatIsCutOff(cells, start: plan.Marks[0].At);
        foreach (var haven in plan.Havens)
            Mark(cells, haven);
        return bytes;
    }

    static byte GroundAt(Land land, int x, int z, float height)
    {
        // What rises above the usual ground hides what lies behind it; a slope down to the water doesn't.
        var isSteep = land.Grade(x, z) > Steep;
        if (isSteep && height > 0 || land.ToCliff(x, z) < -2.5f)
            return Wall;
        if (isSteep && height > Land.Water || height < Land.Water - Wading)
            return Low;
        return 0;
    }

    static void Close(Span<byte> cells, Spot spot, Thing thing)
    {
        if (!thing.Blocks && !thing.Carries)
            return;
        var reach = (thing.Carries ? thing.FloorSize.Length() / 2 : thing.Reach) * spot.Scale + 1;
        for (var z = Math.Max(0, (int)(spot.At.Y - reach)); z < Math.Min(Land.Size, spot.At.Y + reach); z++)
        {
            for (var x = Math.Max(0, (int)(spot.At.X - reach)); x < Math.Min(Land.Size, spot.At.X + reach); x++)
            {
                var middle = new Vector2(x + .5f, z + .5f);
                ref var cell = ref cells[z * Land.Size + x];
                // People walk onto a seat, which always stands in the middle of its cell.
                if (thing.IsSeat && middle == spot.At)
                    continue;
                // However thin a thing is, it closes the cell that it stands in; only houses and gates have a way in.
                var isItsCell = !thing.IsOpen && x == (int)spot.At.X && z == (int)spot.At.Y;
                if (thing.OnFloor(spot, middle))
                    cell = 0;
                else if (thing.Blocks && (thing.Closes(spot, middle) || isItsCell))
                    cell |= thing.IsLow ? Low : Wall;
            }
        }
    }

    // Nothing is placed, and no path is sought, where nobody can get to.
    static void CloseWhatIsCutOff(Span<byte> cells, Vector2 start)
    {
        var reached = Reach(cells, start);
        for (var i = 0; i < reached.Length; i++)
        {
            if (!reached[i] && cells[i] == 0)
                cells[i] = Low;
        }
    }

    /// <summary>The cells to which somebody can walk from a point, without squeezing through corners.</summary>
    public static bool[] Reach(ReadOnlySpan<byte> cells, Vector2 start)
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

    static void Mark(Span<byte> cells, Disc haven)
    {
        for (var i = 0; i < cells.Length; i++)
        {
            if (Vector2.Distance(new Vector2(i % Land.Size + .5f, i / Land.Size + .5f), haven.At) < haven.Radius)
                cells[i] |= Safe;
        }
    }
}
