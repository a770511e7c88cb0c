using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>
/// Finds the way on foot from cell to cell. The cheapest open cell comes next; the search ends as soon as it touches the
/// target. Cells wait in a ring of buckets, one for each cost, so that adding and taking one is quick however many wait.
/// </summary>
public static class PathFinder
{
    // What a step costs by the rules of the game: a diagonal one a little less than the two straight ones that it saves.
    const int STRAIGHT = 10, DIAGONAL = 18;

    // A closed rim around the map spares the search every test for its edge.
    const int SIDE = MapEditor.MAP_SIZE + 2;
    const int CELLS = SIDE * SIDE;

    // The buckets form a ring, with one for every second cost: all costs are even, and those that wait at one time span less than 2 * RING.
    const int RING = 1024;

    // These stand for the cost of a cell that no way has reached yet, and of one that is closed or done with.
    const int FREE = int.MaxValue, CLOSED = -1;

    /// <summary>A way from a cell to a neighbour.</summary>
    /// <param name="Offset">How far apart both lie in the arrays.</param>
    readonly record struct Step(int Offset, int Cost, int X, int Z);

    /// <summary>The steps to all neighbours, row by row. The one in the middle stays.</summary>
    static readonly Step[] s_steps = [.. Enumerable.Range(0, 9).Select(static place => MakeStep(place % 3 - 1, place / 3 - 1))];
    const byte STAY = 4;

    /// <summary>For each step that led to a cell, the steps that may go on from it.</summary>
    static readonly byte[][] s_ahead = [.. s_steps.Select(FindStepsAfter)];

    /// <summary>A cell in a bucket, and the entry behind it. A cell that became cheaper has several; only the first taken counts.</summary>
    readonly record struct Entry(int Cell, int Next);

    // Of each cell: what the way to it costs, and the last step of that way.
    static readonly int[] s_cost = new int[CELLS];
    static readonly byte[] s_step = new byte[CELLS];

    static readonly int[] s_buckets = new int[RING];
    static readonly Entry[] s_entries = new Entry[CELLS * 8];

    static readonly List<Vector2> s_path = new(MapEditor.MAP_SIZE * MapEditor.MAP_SIZE);

    /// <summary>The middles of the cells to walk through, without the first; nothing when there is no way. The next search fills the same list anew.</summary>
    public static IReadOnlyList<Vector2>? Get(Vector3 start, Vector3 end) => FindPath(start.X, start.Z, end.X, end.Z);

    public static IReadOnlyList<Vector2>? FindPath(float startX, float startZ, float targetX, float targetZ)
    {
        if (WorldManager.GetMapScene() is not { } map) return null;
        if (CellAt(startX, startZ) is not { } start || CellAt(targetX, targetZ) is not { } target) return null;
        if (start == target) return null;
        Prepare(map.Attributes);
        // The target may close its own cell, as a gate does. The way then ends beside it.
        var isClosed = s_cost[target] == CLOSED;
        s_cost[target] = FREE;
        if (!Search(start, target)) return null;

        s_path.Clear();
        for (var cell = isClosed ? Before(target) : target; cell != start; cell = Before(cell))
            s_path.Add(new(cell % SIDE - 0.5f, cell / SIDE - 0.5f));
        s_path.Reverse();
        return s_path;

        static int Before(int cell) => cell - s_steps[s_step[cell]].Offset;
    }

    static Step MakeStep(int x, int z) => new(z * SIDE + x, x != 0 && z != 0 ? DIAGONAL : STRAIGHT, x, z);

    /// <summary>After the start, only steps that go on in x or in z are tried. The cell before leads to all other neighbours more cheaply.</summary>
    static byte[] FindStepsAfter(Step last)
    {
        var steps = new List<byte>();
        for (byte place = 0; place < s_steps.Length; place++)
        {
            if (place == STAY) continue;
            var next = s_steps[place];
            var goesOn = last.X * next.X > 0 || last.Z * next.Z > 0;
            if (goesOn || last == s_steps[STAY]) steps.Add(place);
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
        // How many entries have gone into the buckets, and how many have been taken out again.
        var used = 0;
        var taken = 0;
        // What a way to the target costs at least, by all that is known.
        var total = STRAIGHT * (Math.Abs(start % SIDE - targetX) + Math.Abs(start / SIDE - targetZ));
        s_cost[start] = 0;
        s_step[start] = STAY;
        // The cell that comes next without a wait in a bucket; 0 for none.
        var best = start;
        while (true)
        {
            var cell = best;
            best = 0;
            if (cell == 0)
            {
                if (taken == used) return false;
                ref var bucket = ref s_buckets[total / 2 & RING - 1];
                if (bucket == 0)
                {
                    total += 2;
                    continue;
                }
                (cell, bucket) = s_entries[bucket];
                taken++;
            }
            var cost = s_cost[cell];
            if (cost == CLOSED) continue;
            s_cost[cell] = CLOSED;

            var (z, x) = Math.DivRem(cell, SIDE);
            x -= targetX;
            z -= targetZ;
            foreach (var i in s_ahead[s_step[cell]])
            {
                ref readonly var step = ref s_steps[i];
                var next = cell + step.Offset;
                var way = cost + step.Cost;
                // A closed cell has the cost -1, so no way to it is cheaper.
                if (way >= s_cost[next]) continue;
                s_cost[next] = way;
                s_step[next] = i;
                var sum = way + STRAIGHT * (Math.Abs(x + step.X) + Math.Abs(z + step.Z));
                // Nothing that waits is cheaper, so this cell comes next, and the one that was to come next waits in its
                // place. A diagonal step towards the target even lowers the total.
                if (sum <= total)
                {
                    (next, best) = (best, next);
                    (sum, total) = (total, sum);
                    if (next == 0) continue;
                }
                ref var place = ref s_buckets[sum / 2 & RING - 1];
                s_entries[++used] = new(next, place);
                place = used;
            }
            if (s_cost[target] != FREE) return true;
        }
    }
}
