/*
 * Runs the match as a script that waits for the player. Play yields a condition wherever it must
 * wait, and the code behind each yield belongs to the next stage: causeway, gate, keepers, statue,
 * blade, way back. The handlers for picking up and delivering the blade run outside this script
 * and meet it through two shared fields, _subState and _isCarried. Play moves the sub-state on
 * through SendState, and the handlers read it to decide whether a request fits the stage. Deliver
 * marks the match as won, and ShowResult then pays out and sends the score.
 */
using System.Numerics;
using Talveria.Client.Events;
using static Talveria.Client.Events.BloodCastleSubState;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The player clears the causeway, breaks the gate and the statue, and brings the blade from the statue to the ferryman.</summary>
sealed class BloodKeepAnswers : EventAnswers
{
    const ushort DROWNED = 15, KEEPER = 16, GATE = 40, STATUE = 41, FERRYMAN = 310;

    /// <summary>The ids of the event's messages in the client.</summary>
    const byte NOT_YET = 1, NOT_BEGUN = 2, OVER = 3, GATE_BROKEN_BY = 4, STATUE_BROKEN_BY = 6, CARRIED_BY = 8, LYING = 9;

    /// <summary>The results of picking up the blade.</summary>
    const byte TAKEN = 0, TOO_FAR = 1, NOT_NOW = 2;

    /// <summary>The distance from which the blade can be picked up, in cells.</summary>
    const byte REACH = 6;

    /// <summary>
    /// The last sub-state sent by SendState. CheckPickUp and Deliver judge from it how far the
    /// match has come.
    /// </summary>
    byte _subState;
    /// <summary>
    /// Set by PickUp, which ends the script's wait for the blade and so releases the monsters of
    /// the way back.
    /// </summary>
    bool _isCarried;

    public BloodKeepAnswers(PracticeRealm realm) : base(realm, "keep", EventMaps.BLOOD_KEEP)
    {
        On(PacketCode.EVENT_BLOOD_CASTLE_WEAPON_GET, (player, _) => PickUp(player));
        OnTalk(new Role("BladeKeeper", FERRYMAN) { NeedsMark = true }, (player, _) => Deliver(player));
    }

    public override EventListing Listing { get; } = new(EventListing.BATTLES, EventID.BLOOD_CASTLE,
        [new(BRIGHT_PEARL), new(BOLD_PEARL), new(LIVING_PEARL), new(EMBER_JEWEL), new(HEART_JEWEL), new(CRATE)])
    {
        TierLevels = [1, 30, 100], NeedsTicket = true, Limit = 3, Slot = 0, Message = EventTimeMessage.BLOOD_CASTLE_OPEN_1,
    };

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        // The same object serves one match after another. A value left from an earlier match would
        // make CheckPickUp answer NOT_NOW and end the wait for the blade at once.
        _isCarried = false;
        SendState(match, EventState.STANDBY, NONE);
        CloseBridge(match, true);
        CloseGate(match, true);
        // This creature only takes the hits. The blocked cells belong to CloseGate, so the script
        // has to open them itself after the creature's death.
        var gate = match.SpawnPassive(GATE, match.Mark("Gate"), hitsToDestroy: 10);
        var statue = match.Mark("Statue");
        yield return match.CountDown(EventTexts.BEGINS, 5);

        match.StartClock(360);
        // Two monsters spawn at each mark.
        var marks = match.Marks("Causeway").SelectMany(mark => new[] { mark, mark });
        // The monsters spawn before Clear starts, two for each mark, so 6 marks give 12. Clear is
        // an iterator: its conditions must be passed on one by one, and a bare call would run
        // nothing.
        foreach (var wait in Clear(match, MONSTER_KILL, [.. marks.Select(mark => match.SpawnMonster(DROWNED, mark))])) yield return wait;
        SendState(match, EventState.PLAYING, DOOR_STANDBY);
        yield return match.After(2);

        CloseBridge(match, false);
        SendState(match, EventState.PLAYING, DOOR_KILL);
        yield return () => gate.IsDead;

        CloseGate(match, false);
        SendMessage(match.Player, GATE_BROKEN_BY);
        var yard = match.Mark("Yard");
        foreach (var wait in Clear(match, BOSS_KILL, [match.SpawnMonster(KEEPER, yard, isElite: true), match.SpawnMonster(KEEPER, yard, isElite: true)])) yield return wait;
        // Spawned only now, so that the statue cannot be broken while a keeper lives.
        var holder = match.SpawnPassive(STATUE, statue, hitsToDestroy: 8);
        SendState(match, EventState.PLAYING, STATUE_KILL);
        yield return () => holder.IsDead;

        SendMessage(match.Player, STATUE_BROKEN_BY);
        // CheckPickUp accepts only this sub-state, so it is set before the blade is shown.
        SendState(match, EventState.PLAYING, DELIVER_WEAPON);
        SendWeapon(match);
        yield return () => _isCarried;

        // More monsters spawn for the way back.
        foreach (var mark in match.Marks("Causeway")) match.SpawnMonster(DROWNED, mark);
        // Deliver sets the verdict.
        yield return static () => false;
    }

    static void CloseBridge(Match match, bool isClosed) => match.Close(125, 105, 131, 111, isClosed);
    static void CloseGate(Match match, bool isClosed) => match.Close(126, 118, 130, 118, isClosed);

    /// <summary>Waits until all these monsters are dead, and sends the number of kills.</summary>
    IEnumerable<Func<bool>> Clear(Match match, byte subState, List<Creature> monsters)
    {
        SendState(match, EventState.PLAYING, subState);
        var slain = 0;
        SendSlain();
        // Several deaths between two checks are reported together: from 3 to 5 of 12 sends only
        // the 5. With an empty list, the loop is skipped after the first report of 0 of 0.
        while (slain < monsters.Count)
        {
            yield return () => Count() > slain;
            slain = Count();
            SendSlain();
        }

        int Count() => monsters.Count(static one => one.IsDead);
        void SendSlain() => match.Player.Send(PacketCode.EVENT_BLOOD_CASTLE_MONSTER, packet => packet.AddInt32(slain).AddInt32(monsters.Count));
    }

    /// <summary>
    /// Uses the realm's own position of the player, not one from the packet. With a REACH of 6, a
    /// distance of 6.8 still gives TAKEN, and 7.2 gives TOO_FAR.
    /// </summary>
    byte CheckPickUp(Session player)
    {
        if (MatchOf(player) is not { } match || _subState != DELIVER_WEAPON || _isCarried) return NOT_NOW;
        if (player.Person is not { } person) return TOO_FAR;
        // The client checks the distance only once a second, so the player may have walked on since.
        return Vector2.Distance(person.Place, match.Mark("Statue").Place) <= REACH + 1 ? TAKEN : TOO_FAR;
    }

    void PickUp(Session player)
    {
        var result = CheckPickUp(player);
        player.Send(PacketCode.EVENT_BLOOD_CASTLE_WEAPON_GET, result);
        if (result != TAKEN) return;
        // Must precede SendWeapon, which picks the carrier and the message by this field.
        _isCarried = true;
        SendWeapon(Match!);
    }

    void Deliver(Session player)
    {
        // NONE is sent only while the match counts down, so it separates a match that has not
        // begun from one whose blade is not yet taken.
        if (MatchOf(player) is not { } match) SendMessage(player, OVER);
        else if (!_isCarried) SendMessage(player, _subState == NONE ? NOT_BEGUN : NOT_YET);
        else
        {
            SendState(match, EventState.PLAYING, WEAPON_DELIVERED);
            match.IsWon = true;
        }
    }

    protected override void ShowResult(Match match, bool isWon)
    {
        // COMPLETE also replaces DELIVER_WEAPON in _subState, so the blade can no longer be picked
        // up.
        SendState(match, EventState.PLAYEND, COMPLETE);
        var (experience, coins, points) = Realm.Get<EventWindowAnswers>().Pay(this, match, isWon);
        match.Player.Send(PacketCode.EVENT_BLOOD_CASTLE_SCORE, packet => packet.AddBool(isWon).AddInt64(experience).AddInt64(coins).AddInt32(points));
    }

    public override bool Begin(Session player, byte tier, Vector2? place)
    {
        // Comes before the reset, so that a refused request does not disturb the client of a
        // running match.
        if (Match is not null) return false;
        // Resets the client. After a match that the player left, the bridge would otherwise be missing.
        player.SendEventState(EventID.BLOOD_CASTLE, EventState.OPEN);
        return base.Begin(player, tier, place);
    }

    /// <summary>
    /// Changes of stage must go through here, because this keeps _subState equal to what the client
    /// was told.
    /// </summary>
    void SendState(Match match, byte state, byte subState)
    {
        _subState = subState;
        match.Player.SendEventState(EventID.BLOOD_CASTLE, state, subState);
    }

    void SendWeapon(Match match)
    {
        const byte SWORD = 0;

        var place = match.Mark("Statue").Place;
        match.Player.Send(PacketCode.EVENT_BLOOD_CASTLE_WEAPON, packet =>
            packet.AddUInt32(_isCarried ? match.Player.Index : AttackResolver.NOBODY).AddUInt8(SWORD).AddFloat(place.X).AddFloat(place.Y).AddUInt8(REACH));
        SendMessage(match.Player, _isCarried ? CARRIED_BY : LYING);
    }

    static void SendMessage(Session player, byte kind) =>
        player.Send(PacketCode.EVENT_BLOOD_CASTLE_MESSAGE, packet => packet.AddUInt8(kind).AddString(player.Character.Name));
}
