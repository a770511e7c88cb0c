using System.Diagnostics;
using Talveria.Client.Map;

namespace Talveria.Bench;

/// <summary>The cost of finding the path to a clicked point.</summary>
static class Paths
{
    const int SIDE = MapEditor.MAP_SIZE;

    /// <summary>Bytes before the first cell in a map's data.</summary>
    const int HEADER = 3;

    public static Comparison[] All { get; } =
    [
        new("path", "ms", seconds => (Worst(seconds), 1)) { AtMost = 1, Tolerated = 2 },
        new("path-memory", "bytes", _ => (Allocated(), 1)) { AtMost = 0 },
    ];

    /// <summary>The milliseconds of the slowest of three long searches. Each counts with its fastest run, which other processes disturb least.</summary>
    static double Worst(double seconds)
    {
        var worst = 0.0;
        foreach (var isClosed in new Func<int, int, bool>[] { IsYardWall, IsMazeWall, IsRingWall })
        {
            Load(isClosed);
            var best = double.MaxValue;
            for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start).TotalSeconds < seconds / 3;)
            {
                var before = Stopwatch.GetTimestamp();
                Search();
                best = Math.Min(best, Stopwatch.GetElapsedTime(before).TotalMilliseconds);
            }
            worst = Math.Max(worst, best);
        }
        return worst;
    }

    static long Allocated()
    {
        Load(IsYardWall);
        Search();
        var before = GC.GetAllocatedBytesForCurrentThread();
        Search();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    static void Search() => PathFinder.FindPath(1.5f, 1.5f, SIDE - 5.5f, SIDE - 5.5f);

    static void Load(Func<int, int, bool> isClosed)
    {
        var cells = new byte[HEADER + SIDE * SIDE];
        for (var i = 0; i < SIDE * SIDE; i++) cells[HEADER + i] = isClosed(i % SIDE, i / SIDE) ? TileType.NotWalk : TileType.Walk;
        Game.Restart();
        Game.Root.Add(new Node("Map", new MapEditor { AttributesAsset = cells }));
    }

    // A wall between start and target, with a single gap at the map's edge.
    static bool IsYardWall(int x, int z) => Math.Max(x, z) == SIDE - 10 && x > 0;

    static bool IsMazeWall(int x, int z) => z % 2 == 0 && x != (z % 4 == 0 ? 0 : SIDE - 1);

    // A closed wall around the target, so that no path exists.
    static bool IsRingWall(int x, int z) => Math.Max(Math.Abs(x - SIDE + 6), Math.Abs(z - SIDE + 6)) == 3;
}
