using Talveria.Client.Ui;

namespace Talveria.Bench;

/// <summary>The cost of frames with a crowd of 200 players, timed by <see cref="Arena"/>.</summary>
static class Frames
{
    /// <summary>Timed frames of each phase.</summary>
    const int PHASE = 200;

    /// <summary>Frames before a phase that don't count, because effects of the previous phase still run.</summary>
    const int LEAD_IN = 40;

    /// <summary>Timed frames after a window has opened.</summary>
    const int OPENING = 6;

    /// <summary>How many of the slowest windows are printed.</summary>
    const int PRINTED = 5;

    /// <summary>Games that don't count, because the JIT compiler still optimises hot methods in them.</summary>
    const int WARM_UP = 2;

    const int MIN_GAMES = 4;

    /// <summary>The costs of all frames of one game, by phase. Openings has <see cref="OPENING"/> frames for each of the Windows.</summary>
    sealed record PhaseCosts(List<Cost> Arrival, List<Cost> Bare, List<Cost> Standing, List<Cost> Fighting,
        List<Cost> Chatting, List<Cost> Openings, string[] Windows);

    static PhaseCosts? s_costs;

    public static Comparison[] All { get; } =
    [
        new("frame", "ms", Of(static game => (Median(game), Cost.Time(game.Bare, 0.5)))) { AtMost = 1.5, Tolerated = 1.75 },
        new("frame-99", "ms", Of(static game => (Cost.Time(game.Fighting, 0.99), Median(game)))) { AtMost = 2 },
        // The median, because a frame with an occasional packet allocates the packet's content.
        new("frame-memory", "bytes", Of(static game => (Cost.Memory(game.Standing, 0.5), 1))) { AtMost = 0 },
        new("fight-memory", "bytes", Of(static game => (game.Fighting.Average(static cost => cost.Bytes), 1))) { AtMost = 4096 },
        new("chat", "ms", Of(static game => (Cost.Time(game.Chatting, 0.5), Median(game)))) { AtMost = 1.2, Tolerated = 1.4 },
        new("chat-99", "ms", Of(static game => (Cost.Time(game.Chatting, 0.99), Cost.Time(game.Chatting, 0.5)))) { AtMost = 2 },
        new("chat-memory", "bytes", Of(static game => (game.Chatting.Average(static cost => cost.Bytes), 1))) { AtMost = 4096 },
        new("arrival", "ms", Of(static game => (Cost.Time(game.Arrival, 1), Median(game)))) { AtMost = 4 },
        new("opening", "ms", Of(static game => (SlowestOpening(game), Median(game)))) { AtMost = 4 },
        new("list", "ms", static _ => Scrolling()) { AtMost = 1.2 },
    ];

    static Func<double, (double, double)> Of(Func<PhaseCosts, (double, double)> read) => seconds => read(s_costs ??= Measure(games: MIN_GAMES + (int)seconds));

    static double Median(PhaseCosts game) => Cost.Time(game.Fighting, 0.5);

    /// <summary>
    /// Plays several games with exactly the same frames, and takes the lowest cost of each frame. A frame that is slow in only some
    /// of the games was disturbed by the machine; one that our code makes slow is slow in all of them.
    /// </summary>
    static PhaseCosts Measure(int games)
    {
        var all = Enumerable.Range(0, WARM_UP + games).Select(static _ => Play()).ToArray()[WARM_UP..];
        return new(
            Lowest(static game => game.Arrival),
            Lowest(static game => game.Bare),
            Lowest(static game => game.Standing),
            Lowest(static game => game.Fighting),
            Lowest(static game => game.Chatting),
            Lowest(static game => game.Openings),
            all[0].Windows);

        List<Cost> Lowest(Func<PhaseCosts, List<Cost>> frames) =>
            [.. frames(all[0]).Select((_, frame) => all.Select(game => frames(game)[frame]).MinBy(static cost => cost.Milliseconds))];
    }

    static PhaseCosts Play()
    {
        using var arena = new Arena();
        var arrival = arena.Gather();
        arena.ShowHud(false);
        var bare = arena.Run(LEAD_IN + PHASE)[LEAD_IN..];
        arena.ShowHud(true);
        var fight = new Fight(arena);
        var standing = arena.Run(LEAD_IN + PHASE)[LEAD_IN..];
        var fighting = arena.Run(Fight.LEAD_IN + PHASE, fight.Send)[Fight.LEAD_IN..];
        if (!fight.IsFull) throw new InvalidOperationException("The fight has too few effects.");
        var chatting = arena.Run(LEAD_IN + PHASE, fight.SendWithChat)[LEAD_IN..];
        UIWindow[] windows = [.. Game.Scene!.All<UIWindow>().Where(static window => !window.IsOpen)];
        return new(arrival, bare, standing, fighting, chatting, [.. windows.SelectMany(window => Open(arena, window))],
            [.. windows.Select(static window => $"\"{window.Title}\"")]);
    }

    static List<Cost> Open(Arena arena, UIWindow window)
    {
        var showing = Cost.Of(window.Show);
        var frames = arena.Run(OPENING);
        frames[0] = frames[0] with { Milliseconds = showing.Milliseconds + frames[0].Milliseconds };
        window.Hide();
        // Redraws before the next window is timed.
        arena.Town.Step(0.3);
        arena.Run(1);
        return frames;
    }

    static double SlowestOpening(PhaseCosts game)
    {
        var openings = game.Openings.Chunk(OPENING).Select((frames, i) => (Window: game.Windows[i], Most: Cost.Time(frames, 1)));
        var slowest = openings.OrderByDescending(static opening => opening.Most).Take(PRINTED).ToList();
        Console.WriteLine($"The slowest windows: {string.Join(", ", slowest.Select(static opening => $"{opening.Window} {opening.Most:0.0} ms"))}.");
        return slowest[0].Most;
    }

    /// <summary>Compares scrolling a list of 10,000 rows with one of 50.</summary>
    static (double, double) Scrolling()
    {
        using var arena = new Arena();
        Game.Scene!.Destroy();
        Game.Persistent.Active = false;
        var longList = AddList(10_000);
        var shortList = AddList(50);
        List<Cost> longCosts = [], shortCosts = [];
        for (var frame = 0; frame < 20 * PHASE; frame++)
        {
            var place = Math.Abs(frame % 100 - 50) * 24;
            longCosts.AddRange(arena.Run(1, () => longList.Scroll = place));
            shortCosts.AddRange(arena.Run(1, () => shortList.Scroll = place));
        }
        return (Cost.Time(longCosts, 0.5), Cost.Time(shortCosts, 0.5));
    }

    static VirtualList<int> AddList(int rows)
    {
        var list = Game.Root.Add(new VirtualList<int>(static row => new Label($"Row {row}")) { Size = (420, 540), RowHeight = 36, Place = Place.At(48, 48) });
        list.Fill([.. Enumerable.Range(0, rows)]);
        return list;
    }
}
