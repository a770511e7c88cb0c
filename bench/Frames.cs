using Talveria.Client.Ui;

namespace Talveria.Bench;

/// <summary>What frames cost in a crowd of 200, as the <see cref="Arena"/> times them.</summary>
static class Frames
{
    /// <summary>Frames of one kind that are timed in a row.</summary>
    const int TURN = 200;

    /// <summary>Frames before a turn that do not count, for the last kind still dies away in them.</summary>
    const int CHANGE = 40;

    /// <summary>Frames that count as a window's opening.</summary>
    const int OPENING = 6;

    /// <summary>How many of the slowest windows are named.</summary>
    const int SLOWEST = 5;

    /// <summary>Games that do not count: they compile the code, which the published program has done ahead of time.</summary>
    const int WARMING = 2;

    /// <summary>The frames of one game, by what happens in them.</summary>
    sealed record Visit(List<Cost> Arrival, List<Cost> Bare, List<Cost> Standing, List<Cost> Fighting,
        List<Cost> Chatting, List<Cost> Openings, string[] Windows);

    static Visit? s_visit;

    public static Comparison[] All { get; } =
    [
        new("frame", "ms", Of(static visit => (Median(visit), Cost.Time(visit.Bare, 0.5)))) { AtMost = 1.5, Tolerated = 1.75 },
        new("frame-99", "ms", Of(static visit => (Cost.Time(visit.Fighting, 0.99), Median(visit)))) { AtMost = 2 },
        // The median, for now and then a packet still comes and costs what it holds.
        new("frame-memory", "bytes", Of(static visit => (Cost.Memory(visit.Standing, 0.5), 1))) { AtMost = 0 },
        new("fight-memory", "bytes", Of(static visit => (visit.Fighting.Average(static cost => cost.Bytes), 1))) { AtMost = 4096 },
        new("chat", "ms", Of(static visit => (Cost.Time(visit.Chatting, 0.5), Median(visit)))) { AtMost = 1.2, Tolerated = 1.4 },
        new("chat-99", "ms", Of(static visit => (Cost.Time(visit.Chatting, 0.99), Cost.Time(visit.Chatting, 0.5)))) { AtMost = 2 },
        new("chat-memory", "bytes", Of(static visit => (visit.Chatting.Average(static cost => cost.Bytes), 1))) { AtMost = 4096 },
        new("arrival", "ms", Of(static visit => (Cost.Time(visit.Arrival, 1), Median(visit)))) { AtMost = 4 },
        new("opening", "ms", Of(static visit => (SlowestOpening(visit), Median(visit)))) { AtMost = 4 },
        new("list", "ms", static _ => Scrolling()) { AtMost = 1.2 },
    ];

    static Func<double, (double, double)> Of(Func<Visit, (double, double)> read) => seconds => read(s_visit ??= Measure(games: 4 + (int)seconds));

    static double Median(Visit visit) => Cost.Time(visit.Fighting, 0.5);

    /// <summary>
    /// Plays several games, which all do the same work in the same frame. What a frame takes longer in one of them than in another
    /// is the machine's doing, so each frame counts with its lowest cost; a frame that is slow by our doing is so in all.
    /// </summary>
    static Visit Measure(int games)
    {
        var visits = Enumerable.Range(0, WARMING + games).Select(static _ => Play()).ToArray()[WARMING..];
        return new(
            Lowest(static visit => visit.Arrival),
            Lowest(static visit => visit.Bare),
            Lowest(static visit => visit.Standing),
            Lowest(static visit => visit.Fighting),
            Lowest(static visit => visit.Chatting),
            Lowest(static visit => visit.Openings),
            visits[0].Windows);

        List<Cost> Lowest(Func<Visit, List<Cost>> frames) =>
            [.. frames(visits[0]).Select((_, frame) => visits.Select(visit => frames(visit)[frame]).MinBy(static cost => cost.Milliseconds))];
    }

    static Visit Play()
    {
        using var arena = new Arena();
        var arrival = arena.Gather();
        arena.ShowHud(false);
        var bare = arena.Run(CHANGE + TURN)[CHANGE..];
        arena.ShowHud(true);
        var fight = new Fight(arena);
        var standing = arena.Run(CHANGE + TURN)[CHANGE..];
        var fighting = arena.Run(Fight.LEAD_IN + TURN, fight.Send)[Fight.LEAD_IN..];
        if (!fight.IsFull) throw new InvalidOperationException("The fight has too few effects.");
        var chatting = arena.Run(CHANGE + TURN, fight.SendWithChat)[CHANGE..];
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
        arena.Town.Step(0.3);
        arena.Run(1);
        return frames;
    }

    static double SlowestOpening(Visit visit)
    {
        var openings = visit.Openings.Chunk(OPENING).Select((frames, i) => (Window: visit.Windows[i], Most: Cost.Time(frames, 1)));
        var slowest = openings.OrderByDescending(static opening => opening.Most).Take(SLOWEST).ToList();
        Console.WriteLine($"The slowest windows: {string.Join(", ", slowest.Select(static opening => $"{opening.Window} {opening.Most:0.0} ms"))}.");
        return slowest[0].Most;
    }

    /// <summary>A list of 10,000 rows and one of 50 scroll in turns, alone on the screen.</summary>
    static (double, double) Scrolling()
    {
        using var arena = new Arena();
        Game.Scene!.Destroy();
        Game.Persistent.Active = false;
        var longList = AddList(10_000);
        var shortList = AddList(50);
        List<Cost> longCosts = [], shortCosts = [];
        for (var frame = 0; frame < 20 * TURN; frame++)
        {
            var place = Math.Abs(frame % 100 - 50) * 24;
            longCosts.AddRange(arena.Run(1, () => longList.Scroll = place));
            shortCosts.AddRange(arena.Run(1, () => shortList.Scroll = place));
        }
        return (Cost.Time(longCosts, 0.5), Cost.Time(shortCosts, 0.5));
    }

    static LongList<int> AddList(int rows)
    {
        var list = Game.Root.Add(new LongList<int>(static row => new Label($"Row {row}")) { Size = (420, 540), RowHeight = 36, Place = Place.At(48, 48) });
        list.Fill([.. Enumerable.Range(0, rows)]);
        return list;
    }
}
