using System.Numerics;
using Talveria.Client.Events;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>
/// Ghosts rise from a pond and follow a channel to a tower. They attack only a player in their way. The match is lost when the third ghost,
/// or their captain, reaches the tower.
/// </summary>
sealed class GhostTideAnswers(PracticeRealm realm) : EventAnswers(realm, "tide", EventMaps.GHOST_TIDE)
{
    const ushort GHOST = 42, CAPTAIN = 43;
    const int WAVES = 3, SECONDS = 180;

    /// <summary>The ghosts in a wave for a newcomer, and the seconds between two of them.</summary>
    const int GHOSTS = 4, APART = 3;

    /// <summary>The number of ghosts that may reach the tower. One more loses the match.</summary>
    const int MAX_THROUGH = 2;

    /// <summary>Text ids of the objectives.</summary>
    const int GHOSTS_RISE = 10139, CAPTAIN_RISES = 10144;

    /// <summary>Cells within which a player slows down a wounded ghost.</summary>
    const float CHASE_RANGE = 4;

    /// <summary>Result codes for the client.</summary>
    const byte WON = 0, FALLEN = 1, LAMP_OUT = 2;

    /// <summary>The damage of a ghost, in percent of a normal attack.</summary>
    const int POWER = 150;

    /// <summary>The living ghosts, each with the index in <see cref="_track"/> of its next mark.</summary>
    readonly Dictionary<Creature, int> _ghosts = [];
    List<Mark> _track = [];
    byte _through;

    AttackResolver AttackResolver => field ??= Realm.Get<AttackResolver>();

    public override EventListing Listing { get; } = new(EventListing.BATTLES, EventID.DOPPELGANGER,
        [new(LIVING_PEARL), new(CONCORD_PEARL), new(HEART_JEWEL), new(CRATE)])
    {
        Limit = 3, Slot = 3,
    };

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        _ghosts.Clear();
        _track = match.Marks("Track");
        _through = 0;
        match.Player.SendEventState(EventID.DOPPELGANGER, EventState.STANDBY);
        yield return match.CountDown(EventTexts.BEGINS, 5);

        // At higher levels, each wave has up to three more ghosts, and all ghosts have more health.
        var extra = Math.Min(3, match.Person.Level / 40);
        // The captain needs enough time to reach the tower, however many ghosts rise before him.
        var seconds = SECONDS + WAVES * extra * APART;
        var isOver = match.After(seconds);
        match.Player.Send(PacketCode.DOPPELGANGER_STATE, packet => packet.AddUInt8(UiDoppelgangerInformation.PLAYING).AddInt32(seconds));
        match.SetObjective(GHOSTS_RISE);
        for (var wave = 1; wave <= WAVES; wave++)
        {
            if (wave > 1) match.Player.Tell(T("Wave {0} of {1}: more ghosts rise.", wave, WAVES));
            for (var i = 0; i < GHOSTS + extra; i++)
            {
                Raise(match, GHOST, speed: 2.2f, blows: 3 + 2 * extra);
                yield return match.After(APART);
            }
            yield return match.After(8);
        }
        match.SetObjective(CAPTAIN_RISES);
        Raise(match, CAPTAIN, speed: 1.6f, blows: 16 + 5 * extra);
        // The player also wins if the lamp still burns when the time is up.
        yield return () => _ghosts.Count == 0 || isOver();
        match.IsWon = true;
    }

    void Raise(Match match, ushort id, float speed, int blows)
    {
        var ghost = match.SpawnPassive(id, _track[0], blows);
        ghost.Speed = speed;
        ghost.Level = match.GuestLevel;
        _ghosts[ghost] = 0;
    }

    protected override void OnDeath(Match match, Being victim, Being? by)
    {
        if (victim is not Creature ghost || !_ghosts.Remove(ghost)) return;
        // After the first kill, the player needs no reminder of the objective.
        match.SetObjective(null);
        if (ghost.Id == CAPTAIN && _ghosts.Count is > 0 and var left) match.Player.Tell(T("The captain has fallen. Ghosts left: {0}.", left));
    }

    protected override void Tick(Match match)
    {
        foreach (var (ghost, goal) in _ghosts.ToArray())
        {
            // Ghosts turn to the next mark a little early, so that they don't stop at each.
            var isNear = Vector2.Distance(ghost.Place, _track[goal].Place) < ghost.Speed;
            var next = isNear ? goal + 1 : goal;
            _ghosts[ghost] = next;
            if (next == _track.Count) Arrive(match, ghost);
            else if (ShouldStop(ghost, match)) StopAndAttack(ghost, match.Person);
            else if (ghost.Target != _track[next].Place && !ghost.IsStunned()) World.Go(ghost, _track[next].Place);
        }
        var captain = _ghosts.Keys.FirstOrDefault(static ghost => ghost.Id == CAPTAIN);
        match.Player.Send(PacketCode.DOPPELGANGER_ENEMIES_POSITION, _ghosts.Keys.Select(Percent).DefaultIfEmpty().Max());
        match.Player.Send(PacketCode.DOPPELGANGER_PLAYERS_POSITION, Percent(match.Person));
        match.Player.Send(PacketCode.DOPPELGANGER_BOSS_POSITION, captain is null ? UiDoppelgangerInformation.NO_BOSS : Percent(captain));
    }

    /// <summary>
    /// Whether a ghost stops for a second. It does so every other second while the player is within its reach, or close to it after it was
    /// wounded. Otherwise a player behind it could never hit it.
    /// </summary>
    bool ShouldStop(Creature ghost, Match match) => ghost.Target is not null && !match.Person.IsDead
        && (World.IsInReach(ghost, match.Person) || ghost.Life < ghost.MaxLife && Vector2.Distance(ghost.Place, match.Person.Place) < CHASE_RANGE);

    void StopAndAttack(Creature ghost, Person person)
    {
        World.Halt(ghost);
        if (ghost.IsStunned() || !World.IsInReach(ghost, person)) return;
        AttackResolver.ShowNormalAttack(ghost, person);
        AttackResolver.Attack(ghost, person, POWER);
    }

    void Arrive(Match match, Creature ghost)
    {
        _ghosts.Remove(ghost);
        match.Remove(ghost);
        _through += (byte)(ghost.Id == CAPTAIN ? MAX_THROUGH + 1 : 1);
        match.Player.Send(PacketCode.DOPPELGANGER_ENEMIES_COUNT, _through);
        if (_through > MAX_THROUGH) match.IsWon = false;
        else match.Player.Warn(T("A ghost has reached the tower!"));
    }

    /// <summary>The progress of a being along the track in percent, by the nearest mark.</summary>
    byte Percent(Being being)
    {
        var (nearest, _) = _track.Index().MinBy(mark => Vector2.Distance(mark.Item.Place, being.Place));
        return (byte)(100 * nearest / (_track.Count - 1));
    }

    protected override void ShowResult(Match match, bool isWon)
    {
        Realm.Get<EventWindowAnswers>().Pay(this, match, isWon);
        match.Player.Send(PacketCode.DOPPELGANGER_STATE, UiDoppelgangerInformation.FIRST_END);
        var defeat = match.Person.IsDead ? FALLEN : LAMP_OUT;
        match.Player.Send(PacketCode.DOPPELGANGER_RESULT, isWon ? WON : defeat);
    }
}
