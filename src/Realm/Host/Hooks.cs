using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>The order in which the handlers of a hook run. Each may rely on the earlier ones. Handlers of one order run by the names of their classes.</summary>
public enum HookOrder { World, Sheet, Storages, Skills, Windows, Last }

/// <summary>An action of a player, counted by quests, titles and others. Subjects may add kinds of their own.</summary>
/// <param name="Id">The id of the creature, item, map, quest or event.</param>
public readonly record struct Deed(string Kind, int Id = 0, long Count = 1)
{
    public const string KILL = "kill", DIE = "die", TALK = "talk", VISIT = "visit", USE = "use", CHEST = "chest", LOOT = "loot",
        BUY = "buy", SELL = "sell", TRADE = "trade", UPGRADE = "upgrade", MIX = "mix", QUEST = "quest", EVENT = "event", DUEL = "duel";

    /// <summary>The id is the new level, the count is the number of levels gained at once.</summary>
    public const string LEVEL = "level";

    /// <summary>Items and currencies that were received or spent.</summary>
    public const string GET = "get", SPEND = "spend";

    /// <summary>Equipment has changed. The id is -1 for an empty slot. Quests ignore a change of durability or of a tovra: its count is 0.</summary>
    public const string WEAR = "wear";

    /// <summary>A won tournament match. The id is the tournament's.</summary>
    public const string MATCH = "match";

    /// <summary>A successful attempt at a pearl bed.</summary>
    public const string MINE = "mine";

    /// <summary>A completed daily task.</summary>
    public const string DAILY = "daily";

    /// <summary>A minute of playing time.</summary>
    public const string MINUTE = "minute";

    /// <summary>Points spent on the stat with this id.</summary>
    public const string STAT = "stat";

    /// <summary>A skill was learned, or its rank was raised.</summary>
    public const string LEARN = "learn", RANK = "rank";

    /// <summary>The character has another class, the next tier of its class, or another name.</summary>
    public const string CLASS = "class", TIER = "tier", NAME = "name";

    public const string STAT_RESET = "stat reset", REBIRTH = "rebirth";

    /// <summary>Whether the levels gained by this LEVEL include the given one.</summary>
    public bool Reaches(int? level) => level <= Id && level > Id - Count;
}

/// <summary>The handlers of one event, sorted by <see cref="HookOrder"/>. If one throws, the others still run.</summary>
sealed class Hook<T>(PracticeRealm realm)
{
    readonly List<(HookOrder Turn, Action<T> Handler)> _handlers = [];

    public void Add(Action<T> handler, HookOrder turn = HookOrder.Windows)
    {
        var lastBefore = _handlers.FindLastIndex(other => other.Turn <= turn);
        _handlers.Insert(lastBefore + 1, (turn, handler));
    }

    public void Raise(T data)
    {
        foreach (var (_, handler) in _handlers) realm.Guard(() => handler(data), typeof(T).Name);
    }
}

/// <summary>The events that subjects can handle. <see cref="Answers"/> describes each.</summary>
sealed class Hooks(PracticeRealm realm)
{
    public Hook<Session> Entered { get; } = new(realm);
    public Hook<Session> Warped { get; } = new(realm);
    public Hook<Session> LanguageChanged { get; } = new(realm);
    public Hook<(Session Player, Being Being)> Seen { get; } = new(realm);
    public Hook<Session> Left { get; } = new(realm);
    public Hook<Session> NpcWindowClosed { get; } = new(realm);
    public Hook<Session> Midnight { get; } = new(realm);
    public Hook<Session> WorldMapOpened { get; } = new(realm);
    public Hook<Session> HeroCommand { get; } = new(realm);
    public Hook<(Session Player, Thing Thing)> Dropped { get; } = new(realm);
    public Hook<Map> MapLoaded { get; } = new(realm);
    public Hook<(Being Victim, Being? By)> Died { get; } = new(realm);
    public Hook<(Being Attacker, Being Victim)> Attacked { get; } = new(realm);
    public Hook<(Session Player, Deed Deed)> DeedDone { get; } = new(realm);
    public Dictionary<string, Action<Session, Creature>> TalkHandlers { get; } = [];
    public Dictionary<ushort, Func<Session, Thing, bool>> UseHandlers { get; } = [];
    public Dictionary<ushort, Action<Session, Spot>> OpenHandlers { get; } = [];
    public Dictionary<StorageType, Func<Session, Thing, Spot, bool>> StorageRules { get; } = [];
}
