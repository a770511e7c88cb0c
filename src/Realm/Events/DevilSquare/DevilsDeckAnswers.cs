using Talveria.Client.Events;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Waves of monsters climb from the hatches. A player who survives them is ranked against three simulated players.</summary>
sealed class DevilsDeckAnswers(PracticeRealm realm) : EventAnswers(realm, "deck", EventMaps.DEVILS_DECK)
{
    const int COMRADES = 3;

    /// <summary>Points for killing a monster.</summary>
    const int KILL = 10, ELITE_KILL = 30;

    /// <summary>Text ids for a wave and for a defeat.</summary>
    const int WAVE = 10142, LAST_WAVE = 10143, BEATEN = 10146;

    /// <summary>Cells within which monsters and comrades fight. This covers the whole deck.</summary>
    const float DECK = 24;

    /// <summary>The monster of each wave. Two of them climb from every hatch.</summary>
    static readonly ushort[] s_waves = [0, 3, 4, 13];

    readonly Dictionary<Person, int> _scores = [];

    IEnumerable<KeyValuePair<Person, int>> Ranking => _scores.OrderByDescending(static one => one.Value);

    public override EventListing Listing { get; } = new(EventListing.BATTLES, EventID.DEVIL_SQUARE,
        [new(BRIGHT_PEARL), new(GUARDIAN_PEARL), new(GALE_ELIXIR, 3), new(CRATE)])
    {
        TierLevels = [1, 30, 100], Players = (1, COMRADES + 1), NeedsTicket = true, Limit = 3, Slot = 1, Message = EventTimeMessage.DEVIL_SQUARE_OPEN_1,
    };

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        match.Player.SendEventState(EventID.DEVIL_SQUARE, EventState.STANDBY);
        var comrades = match.SpawnGuests(COMRADES, match.Map.Start with { Radius = 5 });
        foreach (var comrade in comrades) comrade.Level = match.RivalLevel;
        _scores.Clear();
        foreach (var person in comrades.Prepend(match.Person)) _scores[person] = 0;
        yield return match.CountDown(EventTexts.BEGINS, 8);

        match.StartClock(240);
        match.Player.SendEventState(EventID.DEVIL_SQUARE, EventState.PLAYING);
        foreach (var person in comrades) Realm.Get<Companions>().AssignPost(person, match.Map, match.Map.Start.Place, DECK, AttackResolver.IsMonster);
        foreach (var (place, id) in s_waves.Index())
        {
            var isLast = place == s_waves.Length - 1;
            match.Announce(isLast ? LAST_WAVE : WAVE, number: place + 1);
            var scores = Ranking.Select(static one => $"{one.Key.Name} {one.Value}");
            if (place > 0) match.Player.Tell(T("Score so far: {0}", string.Join(", ", scores)));
            List<Creature> wave = [];
            // Both monsters of a hatch attack the same fighter, so that all four have equally many enemies. In the last wave one is an elite.
            foreach (var isElite in new[] { false, isLast })
                foreach (var (hatch, prey) in match.Marks("Hatch").Zip(_scores.Keys)) wave.Add(Climb(match, id, hatch, isElite, prey));
            yield return () => wave.TrueForAll(static beast => beast.IsDead);
            yield return match.After(2);
        }
        match.IsWon = true;
    }

    Creature Climb(Match match, ushort id, Mark hatch, bool isElite, Person prey)
    {
        var beast = match.SpawnMonster(id, hatch with { Radius = DECK }, isElite);
        var playerHits = beast.MaxLife / CombatFormulas.Attack(match.Person);
        // Doubles the health of the player's monsters. Comrades deal little damage in plain gear, so their monsters gain less.
        beast.MaxLife += playerHits * CombatFormulas.Attack(prey);
        Realm.Get<MonsterAnswers>().Provoke(beast, prey);
        return beast;
    }

    protected override void OnDeath(Match match, Being victim, Being? by)
    {
        if (victim is Creature beast && by is Person person && _scores.ContainsKey(person)) _scores[person] += beast.IsElite ? ELITE_KILL : KILL;
    }

    protected override void ShowResult(Match match, bool isWon)
    {
        match.Player.SendEventState(EventID.DEVIL_SQUARE, EventState.PLAYEND);
        if (!isWon)
        {
            match.Announce(BEATEN, EventManager.Display.PopUp);
            Realm.Get<EventWindowAnswers>().Pay(this, match, false);
            return;
        }
        match.Player.Tell(T("All four waves are beaten. The deck is yours!"));
        var ranking = Ranking.ToList();
        var own = ranking.FindIndex(static one => one.Key.Player is not null);
        Realm.Get<EventWindowAnswers>().Pay(this, match, true, Share(own));
        match.Player.Send(PacketCode.EVENT_DEVIL_SQUARE_RANKING, packet =>
        {
            packet.AddUInt8((byte)own).AddUInt8((byte)ranking.Count);
            // The player's own line is repeated after the list.
            foreach (var place in Enumerable.Range(0, ranking.Count).Append(own))
            {
                var (experience, coins, _) = EventWindowAnswers.RewardFor(match, Share(place));
                packet.AddString(ranking[place].Key.Name).AddInt32(ranking[place].Value).AddInt64(experience).AddInt64(coins);
            }
        });

        // The reward for a place, in percent.
        static int Share(int place) => 120 - 25 * place;
    }
}
