using Talveria.Client.Ui;

namespace Talveria.Bench;

/// <summary>What frames cost in a crowd of 200, as the <see cref="Arena"/> times them.</summary>
static class Frames
{
    /// <summary>Frames of one kind in a row, and those before them in which the last kind dies away.</summary>
    const int TURN = 100, CHANGE = 60;

    /// <summary>What happens only once in a game is timed in so many games.</summary>
    const int GAMES = 3;

    sealed record Turns(List<Cost> Bare, List<Cost> Standing, List<Cost> Fighting);

    static Turns? s_turns;

    public static Comparison[] All { get; } =
    [
        new("frame", "ms", seconds => (Median(seconds), Cost.Time(Measure(seconds).Bare, 0.5))) { AtMost = 1.5 },
        new("frame-99", "ms", seconds => (Cost.Time(Measure(seconds).Fighting, 0.99), Median(seconds))) { AtMost = 2 },
        // Packets still come while the scene stands, and cost what they hold.
        new("frame-memory", "bytes", seconds => (Cost.Memory(Measure(seconds).Standing, 0.5), 1)) { AtMost = 0 },
        new("fight-memory", "bytes", seconds => (Measure(seconds).Fighting.Average(static cost => cost.Bytes), 1)) { AtMost = 4096 },
        new("arrival", "ms", seconds => (Arrival(), Median(seconds))) { AtMost = 4 },
        new("opening", "ms", seconds => (Opening(), Median(seconds))) { AtMost = 4 },
        new("list", "ms", _ => Scrolling()) { AtMost = 1.2 },
    ];

    static double Median(double seconds) => Cost.Time(Measure(seconds).Fighting, 0.5);

    /// <summary>The crowd stands without the HUD, stands with it, and fights, in turns, so that all three meet the same machine.</summary>
    static Turns Measure(double seconds)
    {
        if (s_turns is not null) return s_turns;
        using var arena = new Arena();
        var (fight, turns) = (new Fight(arena), new Turns([], [], []));
        arena.Gather();
        // The first turns run code that the runtime has not yet compiled for speed.
        for (var turn = -2; turn < 2 * seconds; turn++)
        {
            if (turn == 0) turns = new([], [], []);
            arena.ShowHud(false);
            turns.Bare.AddRange(arena.Run(CHANGE + TURN).Skip(CHANGE));
            arena.ShowHud(true);
            turns.Standing.AddRange(arena.Run(CHANGE + TURN).Skip(CHANGE));
            turns.Fighting.AddRange(arena.Run(CHANGE + TURN, fight.Send).Skip(CHANGE));
            fight.End();
        }
        return s_turns = turns;
    }

    /// <summary>The slowest frame while the crowd arrives.</summary>
    static double Arrival() => Cost.At(InNewGames(static arena => Cost.Time(arena.Gather(), 1)), 0.5);

    /// <summary>The slowest frame of any window's first opening, amid the crowd.</summary>
    static double Opening()
    {
        var (name, time) = InNewGames(static arena =>
            {
                arena.Gather();
                return Game.Scene!.All<UIWindow>().Where(static window => !window.IsOpen).Select(window => (Name: $"{window.Node}", Time: Open(arena, window))).ToArray();
            })
            .SelectMany(static times => times).GroupBy(static one => one.Name, static one => one.Time)
            .Select(static times => (times.Key, Time: Cost.At(times, 0.5))).MaxBy(static one => one.Time);
        Console.WriteLine($"The slowest window is {name}.");
        return time;
    }

    static double Open(Arena arena, UIWindow window)
    {
        var showing = Cost.Of(window.Show).Milliseconds;
        var frames = arena.Run(8);
        window.Hide();
        arena.Town.Step(0.3);
        return Math.Max(showing + frames[0].Milliseconds, Cost.Time(frames, 1));
    }

    /// <summary>One more game before them does not count: it compiles the code, which the published program has done ahead of time.</summary>
    static T[] InNewGames<T>(Func<Arena, T> measure) => Enumerable.Range(0, GAMES + 1).Select(_ =>
    {
        using var arena = new Arena();
        return measure(arena);
    }).ToArray()[1..];

    /// <summary>A list of 10,000 rows and one of 50 scroll in turns, alone on the screen.</summary>
    static (double, double) Scrolling()
    {
        using var arena = new Arena();
        Game.Scene!.Destroy();
        Game.Persistent.Active = false;
        var lists = ((int[])[10_000, 50]).Select(static count =>
        {
            var list = Game.Root.Add(new LongList<int>(static row => new Label($"Row {row}")) { Size = (420, 540), RowHeight = 36, Place = Place.At(48, 48) });
            list.Fill([.. Enumerable.Range(0, count)]);
            return (List: list, Costs: new List<Cost>());
        }).ToArray();
        for (var frame = 0; frame < 10 * TURN; frame++)
            foreach (var (list, costs) in lists)
                costs.AddRange(arena.Run(1, () => list.Scroll = Math.Abs(frame % TURN - TURN / 2) * 24));
        return (Cost.Time(lists[0].Costs, 0.5), Cost.Time(lists[1].Costs, 0.5));
    }
}
