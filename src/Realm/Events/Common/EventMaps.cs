namespace Talveria.Realm;

/// <summary>The maps of events. No gates lead there. Named marks on them define where events spawn things.</summary>
sealed class EventMaps : Answers
{
    public const ushort BLOOD_KEEP = 11, CHAOS_HOLD = 18, CROWN_ATOLL = 30, PROVING_DEEP = 31;
    public const ushort DEVILS_DECK = 40, FIVE_BEACONS = 41, GHOST_TIDE = 42, DRY_DOCK = 43;

    static readonly Dictionary<ushort, Caption> s_names = new()
    {
        [BLOOD_KEEP] = T("Blood Keep"), [CHAOS_HOLD] = T("Chaos Hold"), [CROWN_ATOLL] = T("Crown Atoll"), [PROVING_DEEP] = T("Land of Trials"),
        [DEVILS_DECK] = T("Devil's Deck"), [FIVE_BEACONS] = T("Five Beacons"), [GHOST_TIDE] = T("Ghost Tide"), [DRY_DOCK] = T("Dry Dock"),
    };

    public EventMaps(PracticeRealm realm) : base(realm)
    {
        foreach (var (number, name) in s_names) World.AddMap(number, name);
        OnFirstEntered(player =>
        {
            if (!IsMatchMap(player.Character.World)) return;
            World.Warp(player, World.TOWN);
            player.Tell(T("You are back in Saltgate. An interrupted match does not continue."));
        }, HookOrder.Last);
    }

    /// <summary>Whether a player is in a match that is not decided yet.</summary>
    public bool IsInMatch(Session player) => Realm.Get<RingFights>().IsFighting(player)
        || Realm.All<EventAnswers>().Any(contest => contest.Match is { IsWon: null } match && match.Player == player);

    /// <summary>Whether a player is on a map with matches. Crown Atoll only counts during a siege.</summary>
    public bool IsOnMatchMap(Session player) => IsMatchMap(player.Character.World)
        && (player.Character.World != CROWN_ATOLL || Realm.Get<SiegeAnswers>().Match is not null);

    /// <summary>Runs an action that takes a player off the map, after a confirmation if the player would lose a match.</summary>
    public void ConfirmLeaving(Session player, Action go)
    {
        // Text ids
        const int TITLE = 10113, QUESTION = 10114, GO = 10115, STAY = 10116;

        if (IsInMatch(player)) Realm.Get<Requests>().Ask(player, TITLE, QUESTION, GO, STAY, go);
        else go();
    }

    /// <summary>
    /// Whether a map has matches, which end when the player disconnects. The player is then sent back to town. The Land of Trials has none:
    /// players can continue a stay that they have paid for.
    /// </summary>
    public static bool IsMatchMap(ushort map) => map != PROVING_DEEP && s_names.ContainsKey(map);
}
