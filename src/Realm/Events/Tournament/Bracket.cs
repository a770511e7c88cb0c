using Talveria.Client.Events;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A row of Cups.txt, which explains the columns.</summary>
sealed record Cup(uint Id, Caption Name, RegisterStates Registration, int TeamSize, int Goal, int Level, int Coins, int CoinsPerWin, Thing[] First, Thing[] Second,
    Thing[] Third, Caption Description)
{
    /// <summary>The level for which Cups.txt lists coins. Higher levels win more, as in events.</summary>
    const int USUAL_LEVEL = 50;

    /// <summary>The coins of a prize do not shrink further below this level.</summary>
    const int MIN_LEVEL = 10;

    public static readonly List<Cup> All = Catalogue.Read<Cup>("Cups");

    public bool HasTeams => TeamSize > 1;
    public bool IsForStakes => Registration == RegisterStates.RegisterCurrency;

    /// <summary>The prizes of the first three places. Low levels win fewer coins, so that coins keep their value for them.</summary>
    public Thing[][] Prizes(int level)
    {
        return [Of(First), Of(Second), Of(Third)];

        Thing[] Of(Thing[] prizes) => [.. prizes.Select(prize => prize.IsCurrency ? Share(prize) : prize)];
        Thing Share(Thing coins) => coins with { Count = coins.Count * Math.Max(level, MIN_LEVEL) / USUAL_LEVEL };
    }

    /// <summary>The coins for each match won: so few that low levels get them all.</summary>
    public long CoinsPerWinAt(int level) => (long)CoinsPerWin * Math.Max(level, USUAL_LEVEL) / USUAL_LEVEL;
}

/// <summary>A competitor for a cup: a single fighter or a guild.</summary>
sealed class Entrant
{
    public sealed record Hand(string Name, CharacterClassData ClassData, int Level);

    public string Name { get; init; } = "";
    public uint GuildId { get; init; }
    public byte[] Emblem { get; init; } = [];

    /// <summary>The captain comes first: in the player's own team, the player.</summary>
    public List<Hand> Hands { get; init; } = [];
    public bool IsOwn { get; init; }

    /// <summary>The strength by which the draw pairs entrants: the stake, the level or the guild's score.</summary>
    public long Seed { get; set; }
}

/// <summary>One run of a cup for one character: eight entrants, and seven matches in three rounds.</summary>
sealed class Bracket
{
    public const int ENTRANTS = 8, ROUNDS = 3, FINAL = ENTRANTS - 2;

    /// <param name="IsForfeit">The loser did not come.</param>
    public sealed record Result(int Winner, int[] Score, bool IsForfeit = false);

    public TournamentState State { get; set; } = TournamentState.Register;
    public int Round { get; set; }
    public bool AreDoorsOpen { get; set; }

    /// <summary>Seconds until the next step, or 0 until the player registers.</summary>
    public int Left { get; set; }

    /// <summary>After the draw, the first fights the second, the third the fourth, and so on.</summary>
    public List<Entrant> Entrants { get; set; } = [];
    public Result?[] Results { get; set; } = new Result?[FINAL + 1];

    /// <summary>The fee or the stake that the player has paid.</summary>
    public long Paid { get; set; }
    public bool HasGivenUp { get; set; }

    public Entrant? PlayerEntrant() => Entrants.Find(static entrant => entrant.IsOwn);

    /// <summary>The indexes of a round's matches: 0 to 3, then 4 and 5, then 6.</summary>
    public static IEnumerable<int> MatchesOf(int round) => Enumerable.Range(ENTRANTS - (ENTRANTS >> round), ENTRANTS >> (round + 1));

    /// <summary>The entrant on a side of a match. Null until the previous match is decided.</summary>
    public Entrant? EntrantAt(int match, int side)
    {
        // The seats of the first round are the entrants. Each later seat belongs to the winner of an earlier match.
        var seat = 2 * match + side;
        return seat < ENTRANTS ? Entrants[seat] : WinnerOf(seat - ENTRANTS);
    }

    public Entrant? WinnerOf(int match) => Results[match] is { } result ? EntrantAt(match, result.Winner) : null;

    public int? PlayerSide(int match)
    {
        if (EntrantAt(match, 0) is { IsOwn: true }) return 0;
        return EntrantAt(match, 1) is { IsOwn: true } ? 1 : null;
    }

    /// <summary>The matches of this round that are still to be fought.</summary>
    public IEnumerable<int> OpenMatches() => State == TournamentState.InProgress ? MatchesOf(Round).Where(match => Results[match] is null) : [];

    /// <summary>The player's match of this round. Null if it is over or there is none.</summary>
    public int? PlayerMatch() => OpenMatches().Where(match => PlayerSide(match) is not null).Cast<int?>().FirstOrDefault();

    /// <summary>Whether the player may enter a match now.</summary>
    public bool IsPlayerCalled() => AreDoorsOpen && PlayerMatch() is not null;

    public int WinsOf(Entrant entrant) => Enumerable.Range(0, Results.Length).Count(match => WinnerOf(match) == entrant);

    public bool IsOut(Entrant entrant) =>
        Enumerable.Range(0, Results.Length).Any(match => Results[match] is { } result && EntrantAt(match, 1 - result.Winner) == entrant);

    /// <summary>Whether the player has registered and can still win.</summary>
    public bool IsPlayerIn() => State != TournamentState.Finish && PlayerEntrant() is { } own && !HasGivenUp && !IsOut(own);

    /// <summary>The place: 1, 2, 3 or 5. All who lose in the same round share one.</summary>
    public int PlaceOf(Entrant entrant) => (ENTRANTS >> (WinsOf(entrant) + 1)) + 1;

    /// <summary>Orders the entrants so that the strongest fight the weakest first, and each other last.</summary>
    public void SeedEntrants()
    {
        var seeded = Entrants.OrderByDescending(static entrant => entrant.Seed).ToList();
        Entrants = [.. ((int[])[0, 7, 3, 4, 1, 6, 2, 5]).Select(place => seeded[place])];
    }
}

/// <summary>A character's brackets by cup id.</summary>
sealed class Brackets
{
    public Dictionary<uint, Bracket> ByCup { get; set; } = [];
}
