using Talveria.Client.Events;
using Talveria.Client.Map;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Everybody against everybody on a deck that shrinks. Whoever stands on a ring when it breaks away falls with it.</summary>
sealed class ChaosHoldAnswers(PracticeRealm realm) : EventAnswers(realm, "hold", Grounds.CHAOS_HOLD)
{
    const int RIVALS = 9;

    /// <summary>The served text that explains the fight.</summary>
    const int RULES = 10145;

    /// <summary>Seconds until a ring begins to smoke.</summary>
    const double HOLDS = 14;

    /// <summary>Seconds from then until it breaks away.</summary>
    const double SMOKES = 5;

    List<Person> _rivals = [];

    public override EventListing Listing { get; } = new(EventListing.BATTLES, EventID.CHAOS_CASTLE,
        [new(BOLD_PEARL), new(MAKERS_PEARL), new(STORM_JEWEL), new(STAR_JEWEL)])
    {
        Players = (2, RIVALS + 1), NeedsTicket = true, Limit = 5, Slot = 2, Message = EventTimeMessage.CHAOS_CASTLE_OPEN_1,
    };

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        match.Player.SendEventState(EventID.CHAOS_CASTLE, EventState.STANDBY);
        _rivals = match.Guests(RIVALS, match.Mark("Deck"));
        // In plain gear they are no match for a hero, so they are nearly of the same level.
        foreach (var rival in _rivals) rival.Level = match.RivalLevel;
        match.Player.Foes.UnionWith(_rivals.Select(static rival => rival.Index));
        yield return match.CountDown(EventTexts.BEGINS, 5);

        match.StartClock(180);
        match.Player.SendEventState(EventID.CHAOS_CASTLE, EventState.PLAYING);
        SendKills(match);
        match.Aim(RULES);
        for (byte step = 0; step < ChaosCastle.TrapSteps; step++)
        {
            // The long sides of the deck are eleven cells from its middle, and each ring is two cells wide. The rivals leave a ring as soon
            // as it smokes.
            Post(match, 12 - 2 * step);
            yield return match.After(HOLDS);
            SendZone(match, step, ChaosCastle.WARNING);
            Post(match, 9 - 2 * step);
            yield return match.After(SMOKES);
            SendZone(match, step, ChaosCastle.COLLAPSE);
            foreach (var zone in ChaosCastle.TrapZones[step]) match.Close(zone.X1, zone.Y1, zone.X2, zone.Y2, true, TileType.Hole, isTold: false);
            foreach (var being in World.On(match.Map).Where(being => !match.Map.IsOpen(being.Place))) World.Kill(being);
        }
        match.Aim(null);
        // This reaches all corners of what is left. Without healing, one of the last two falls in the end.
        Post(match, 14, heals: false);
        // The match ends with the last rival, the player's death or the clock.
        yield return static () => false;
    }

    /// <summary>Lets each rival go for whoever is nearest, within a reach of the middle.</summary>
    void Post(Match match, float reach, bool heals = true)
    {
        foreach (var rival in _rivals.Where(static rival => !rival.IsDead))
            Realm.Get<Companions>().Post(rival, match.Map, match.Mark("Deck").Place, reach, static _ => true, heals);
    }

    protected override void Fell(Match match, Being victim, Being? by)
    {
        match.Bury(victim);
        if (victim is Person person && _rivals.Remove(person)) SendKills(match);
        if (_rivals.Count == 0) match.Verdict ??= true;
    }

    protected override void Judge(Match match, bool isWon)
    {
        match.Player.SendEventState(EventID.CHAOS_CASTLE, EventState.PLAYEND);
        if (!isWon) match.Player.Tell(Defeat(match, place: _rivals.Count + 1));
        var (experience, coins, points) = Realm.Get<EventWindowAnswers>().Pay(this, match, isWon);
        match.Player.Send(PacketCode.EVENT_CHAOS_CASTLE_SCORE, packet => packet.AddBool(isWon).AddInt64(experience).AddInt32((int)coins).AddInt32(points));
    }

    static Caption Defeat(Match match, int place)
    {
        if (!match.Person.IsDead) return T("The time is up. You came in at place {0} of {1}.", place, RIVALS + 1);
        if (match.Map.IsOpen(match.Person.Place)) return T("You came in at place {0} of {1}.", place, RIVALS + 1);
        return T("The planks fell away under you. You came in at place {0} of {1}.", place, RIVALS + 1);
    }

    void SendKills(Match match) => match.Player.Send(PacketCode.EVENT_CHAOS_CASTLE_KILLS, packet => packet.AddInt32(RIVALS - _rivals.Count).AddInt32(RIVALS));

    static void SendZone(Match match, byte step, byte action) =>
        match.Player.Send(PacketCode.EVENT_CHAOS_CASTLE_ZONE, packet => packet.AddUInt8(step).AddUInt8(action));
}
