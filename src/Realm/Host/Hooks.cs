using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>When a subject hears of news: each may rely on those before it.</summary>
public enum Turn { World, Sheet, Storages, Skills, Windows, Last }

/// <summary>Something that a player has done, for whoever counts it. A subject may tell kinds of its own.</summary>
/// <param name="Id">The id of the creature, item, map, quest or event.</param>
public readonly record struct Deed(string Kind, int Id = 0, long Count = 1)
{
    /// <summary>
    /// GET and SPEND are of items and currencies; WEAR has -1 for a piece taken off, and counts 0 for a tovra and for a piece that
    /// has only worn down or was mended; LEVEL has the new level as its id, and counts those that were gained at once.
    /// </summary>
    public const string KILL = "kill", DIE = "die", TALK = "talk", VISIT = "visit", LEVEL = "level", GET = "get", SPEND = "spend",
        USE = "use", WEAR = "wear", CHEST = "chest";

    public const string LOOT = "loot", BUY = "buy", SELL = "sell", TRADE = "trade", UPGRADE = "upgrade", MIX = "mix",
        QUEST = "quest", EVENT = "event", DUEL = "duel";

    /// <summary>A match of a tournament is won; the id is the tournament's.</summary>
    public const string MATCH = "match";

    /// <summary>An attempt at a pearl bed has succeeded.</summary>
    public const string MINE = "mine";

    /// <summary>A task of the day is done.</summary>
    public const string DAILY = "daily";

    /// <summary>Another minute was played.</summary>
    public const string MINUTE = "minute";

    /// <summary>
    /// STAT has the stat as its id and counts the points that went into it; LEARN and RANK are of skills, CLASS of the new class, TIER of
    /// the next one of the same class; NAME is told when the character has another one.
    /// </summary>
    public const string STAT = "stat", STAT_RESET = "stat reset", LEARN = "learn", RANK = "rank", CLASS = "class", TIER = "tier",
        REBIRTH = "rebirth", NAME = "name";

    /// <summary>Whether this LEVEL is the one that brings the player to a level, or past it.</summary>
    public bool Reaches(int? level) => level <= Id && level > Id - Count;
}

/// <summary>The listeners to one kind of news, in their turns. A listener that throws does not keep the news from the others.</summary>
sealed class Hook<T>(PracticeRealm realm)
{
    readonly List<(Turn Turn, Action<T> Hear)> _listeners = [];

    public void Add(Action<T> hear, Turn turn = Turn.Windows)
    {
        var lastBefore = _listeners.FindLastIndex(listener => listener.Turn <= turn);
        _listeners.Insert(lastBefore + 1, (turn, hear));
    }

    public void Raise(T news)
    {
        foreach (var (_, hear) in _listeners) realm.Guard(() => hear(news), typeof(T).Name);
    }
}

/// <summary>All that subjects can hear of; <see cref="Answers"/> says what each means.</summary>
sealed class Hooks(PracticeRealm realm)
{
    public Hook<Session> Entered { get; } = new(realm);
    public Hook<Session> Warped { get; } = new(realm);
    public Hook<Session> Translated { get; } = new(realm);
    public Hook<(Session Player, Being Being)> Seen { get; } = new(realm);
    public Hook<Session> Left { get; } = new(realm);
    public Hook<Session> Closed { get; } = new(realm);
    public Hook<Session> Midnight { get; } = new(realm);
    public Hook<Session> MapShown { get; } = new(realm);
    public Hook<Session> Hero { get; } = new(realm);
    public Hook<(Session Player, Thing Thing)> Dropped { get; } = new(realm);
    public Hook<Map> Opened { get; } = new(realm);
    public Hook<(Being Victim, Being? By)> Died { get; } = new(realm);
    public Hook<(Being Attacker, Being Victim)> Struck { get; } = new(realm);
    public Hook<(Session Player, Deed Deed)> Done { get; } = new(realm);
    public Dictionary<string, Action<Session, Creature>> Talks { get; } = [];
    public Dictionary<ushort, Func<Session, Thing, bool>> Uses { get; } = [];
    public Dictionary<ushort, Action<Session, Spot>> Examinations { get; } = [];
    public Dictionary<StorageType, Func<Session, Thing, Spot, bool>> Admissions { get; } = [];
}
