using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>
/// Finds a walking path with an A* search, which ends as soon as it reaches the target. Open cells are stored in buckets by their
/// estimated total cost, so that adding and removing one takes constant time.
/// </summary>
public static class PathFinder
{
    // The costs of a step, by the rules of the game. A diagonal step costs a little less than two straight ones.
    const int STRAIGHT = 10, DIAGONAL = 18;

    // A border of closed cells around the map makes bounds checks unnecessary.
    const int SIDE = MapEditor.MAP_SIZE + 2;
    const int CELLS = SIDE * SIDE;

    // The buckets form a ring, with one for every second cost: all costs are even, and those of open cells span less than 2 * RING.
    const int RING = 1024;

    // The costs of a cell that has not been reached yet, and of one that is blocked or finished.
    const int FREE = int.MaxValue, CLOSED = -1;

    /// <summary>A step from a cell to a neighbour.</summary>
    /// <param name="Offset">The difference between their array indexes.</param>
    readonly record struct Step(int Offset, int Cost, int X, int Z);

    /// <summary>The steps to all neighbours, row by row. The middle one, <see cref="STAY"/>, leads to the cell itself.</summary>
    static readonly Step[] s_steps = [.. Enumerable.Range(0, 9).Select(static index => MakeStep(index % 3 - 1, index / 3 - 1))];
    const byte STAY = 4;

    /// <summary>For each step to a cell, the indexes of the steps to try from there.</summary>
    static readonly byte[][] s_nextSteps = [.. s_steps.Select(FindStepsAfter)];

    /// <summary>A cell in a bucket, and the index of the next entry. A cell whose cost was reduced has several; the first one closes it.</summary>
    readonly record struct Entry(int Cell, int Next);

    // For each cell, the cost of the best path to it, and the last step of that path.
    static readonly int[] s_cost = new int[CELLS];
    static readonly byte[] s_step = new byte[CELLS];

    static readonly int[] s_buckets = new int[RING];
    static readonly Entry[] s_entries = new Entry[CELLS * 8];

    static readonly List<Vector2> s_path = new(MapEditor.MAP_SIZE * MapEditor.MAP_SIZE);

    /// <summary>The centres of the cells to walk through, without the first; null if there is no path. The next search reuses the list.</summary>
    public static IReadOnlyList<Vector2>? Get(Vector3 start, Vector3 end) => FindPath(start.X, start.Z, end.X, end.Z);

    public static IReadOnlyList<Vector2>? FindPath(float startX, float startZ, float targetX, float targetZ)
    {
        if (WorldManager.GetMapScene() is not { } map) return null;
        if (CellAt(startX, startZ) is not { } start || CellAt(targetX, targetZ) is not { } target) return null;
        if (start == target) return null;
        Prepare(map.Attributes);
        // The target may block its own cell, as a siege gate does. The path then ends beside it.
        var isClosed = s_cost[target] == CLOSED;
        s_cost[target] = FREE;
        if (!Search(start, target)) return null;

        s_path.Clear();
        for (var cell = isClosed ? Previous(target) : target; cell != start; cell = Previous(cell))
            s_path.Add(new(cell % SIDE - 0.5f, cell / SIDE - 0.5f));
        s_path.Reverse();
        return s_path;

        static int Previous(int cell) => cell - s_steps[s_step[cell]].Offset;
    }

    static Step MakeStep(int x, int z) => new(z * SIDE + x, x != 0 && z != 0 ? DIAGONAL : STRAIGHT, x, z);

    /// <summary>After the first step, only steps that continue in x or z are tried. The other neighbours are closer to the previous cell.</summary>
    static byte[] FindStepsAfter(Step last)
    {
        var steps = new List<byte>();
        for (byte index = 0; index < s_steps.Length; index++)
        {
            if (index == STAY) continue;
            var next = s_steps[index];
            var continues = last.X * next.X > 0 || last.Z * next.Z > 0;
            if (continues || last == s_steps[STAY]) steps.Add(index);
        }
        return [.. steps];
    }

    static int? CellAt(float x, float z) =>
        x is >= 0 and < MapEditor.MAP_SIZE && z is >= 0 and < MapEditor.MAP_SIZE ? ((int)z + 1) * SIDE + (int)x + 1 : null;

    static void Prepare(ReadOnlySpan<byte> cells)
    {
        Array.Clear(s_buckets);
        Array.Fill(s_cost, CLOSED);
        for (var z = 0; z < MapEditor.MAP_SIZE; z++)
        {
            var from = cells.Slice(z * MapEditor.MAP_SIZE, MapEditor.MAP_SIZE);
            var to = s_cost.AsSpan((z + 1) * SIDE + 1, MapEditor.MAP_SIZE);
            for (var x = 0; x < from.Length; x++) to[x] = (from[x] & TileType.Closed) == 0 ? FREE : CLOSED;
        }
    }

    static bool Search(int start, int target)
    {
        var targetX = target % SIDE;
        var targetZ = target / SIDE;
        // The numbers of entries that were added to the buckets and removed from them.
        var added = 0;
        var removed = 0;
        // The lowest estimated total cost of all open cells.
        var lowest = STRAIGHT * (Math.Abs(start % SIDE - targetX) + Math.Abs(start / SIDE - targetZ));
        s_cost[start] = 0;
        s_step[start] = STAY;
        // The next cell, if it is known without looking into the buckets; otherwise 0.
        var best = start;
        while (true)
        {
            var cell = best;
            best = 0;
            if (cell == 0)
            {
                if (removed == added) return false;
                ref var bucket = ref s_buckets[lowest / 2 & RING - 1];
                if (bucket == 0)
                {
                    lowest += 2;
                    continue;
                }
                (cell, bucket) = s_entries[bucket];
                removed++;
            }
            var cost = s_cost[cell];
            if (cost == CLOSED) continue;
            s_cost[cell] = CLOSED;

            var (z, x) = Math.DivRem(cell, SIDE);
            x -= targetX;
            z -= targetZ;
            foreach (var i in s_nextSteps[s_step[cell]])
            {
                ref readonly var step = ref s_steps[i];
                var next = cell + step.Offset;
                var nextCost = cost + step.Cost;
                // This also skips closed cells, whose cost is -1.
                if (nextCost >= s_cost[next]) continue;
                s_cost[next] = nextCost;
                s_step[next] = i;
                var estimate = nextCost + STRAIGHT * (Math.Abs(x + step.X) + Math.Abs(z + step.Z));
                // No open cell has a lower estimate, so this one is next, and the previous candidate goes into a bucket instead.
                // A diagonal step towards the target even reduces the estimate.
                if (estimate <= lowest)
                {
                    (next, best) = (best, next);
                    (estimate, lowest) = (lowest, estimate);
                    if (next == 0) continue;
                }
                ref var bucket = ref s_buckets[estimate / 2 & RING - 1];
                s_entries[++added] = new(next, bucket);
                bucket = added;
            }
            if (s_cost[target] != FREE) return true;
        }
    }
}
