using Talveria.Client.Events;
using Talveria.Client.Map;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>A fight of everybody against everybody on a shrinking deck. People on a ring that breaks away die.</summary>
sealed class ChaosHoldAnswers(PracticeRealm realm) : EventAnswers(realm, "hold", EventMaps.CHAOS_HOLD)
{
    const int RIVALS = 9;

    /// <summary>The id of the text that explains the fight.</summary>
    const int RULES = 10145;

    /// <summary>Seconds until a ring begins to smoke.</summary>
    const double CALM_SECONDS = 14;

    /// <summary>Seconds from the smoke until the ring breaks away.</summary>
    const double SMOKE_SECONDS = 5;

    List<Person> _rivals = [];

    public override EventListing Listing { get; } = new(EventListing.BATTLES, EventID.CHAOS_CASTLE,
        [new(BOLD_PEARL), new(MAKERS_PEARL), new(STORM_JEWEL), new(STAR_JEWEL)])
    {
        Players = (2, RIVALS + 1), NeedsTicket = true, Limit = 5, Slot = 2, Message = EventTimeMessage.CHAOS_CASTLE_OPEN_1,
    };

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        match.Player.SendEventState(EventID.CHAOS_CASTLE, EventState.STANDBY);
        _rivals = match.SpawnGuests(RIVALS, match.Mark("Deck"));
        // Their gear is weak, so their level is close to the player's.
        foreach (var rival in _rivals) rival.Level = match.RivalLevel;
        match.Player.Foes.UnionWith(_rivals.Select(static rival => rival.Index));
        yield return match.CountDown(EventTexts.BEGINS, 5);

        match.StartClock(180);
        match.Player.SendEventState(EventID.CHAOS_CASTLE, EventState.PLAYING);
        SendKills(match);
        match.SetObjective(RULES);
        for (byte step = 0; step < ChaosCastle.TrapSteps; step++)
        {
            // The long sides of the deck are eleven cells from its middle, and each ring is two cells wide. The rivals leave a ring when it
            // starts to smoke.
            PostRivals(match, 12 - 2 * step);
            yield return match.After(CALM_SECONDS);
            SendZone(match, step, ChaosCastle.WARNING);
            PostRivals(match, 9 - 2 * step);
            yield return match.After(SMOKE_SECONDS);
            SendZone(match, step, ChaosCastle.COLLAPSE);
            foreach (var zone in ChaosCastle.TrapZones[step]) match.Close(zone.X1, zone.Y1, zone.X2, zone.Y2, true, TileType.Hole, isTold: false);
            foreach (var being in World.On(match.Map).Where(being => !match.Map.IsOpen(being.Place))) World.Kill(being);
        }
        match.SetObjective(null);
        // This radius covers the rest of the deck. Without healing, a fight between the last two cannot go on for ever.
        PostRivals(match, 14, heals: false);
        // The match ends when the last rival or the player dies, or when the time is up.
        yield return static () => false;
    }

    /// <summary>Makes each rival attack the nearest person within this distance of the middle.</summary>
    void PostRivals(Match match, float reach, bool heals = true)
    {
        foreach (var rival in _rivals.Where(static rival => !rival.IsDead))
            Realm.Get<Companions>().AssignPost(rival, match.Map, match.Mark("Deck").Place, reach, static _ => true, heals);
    }

    protected override void OnDeath(Match match, Being victim, Being? by)
    {
        match.RemoveLater(victim);
        if (victim is Person person && _rivals.Remove(person)) SendKills(match);
        if (_rivals.Count == 0) match.IsWon ??= true;
    }

    protected override void ShowResult(Match match, bool isWon)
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
