using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Realm;

// The holders' side: raiders come along the marks of their way, and levers and mercenaries help against them.
partial class SiegeAnswers
{
    /// <summary>The raiders who come to a newcomer's castle. The strong meet up to twice as many.</summary>
    const int RAIDERS = 12;

    /// <summary>Seconds for which a mercenary stays.</summary>
    const int HIRED_SECONDS = 45;

    /// <summary>
    /// So many more raiders than defenders fight at a time: enough for the switches and the crown, unless the player strikes them.
    /// </summary>
    const int TO_SPARE = 3;

    /// <summary>Cells within which a raider sees a foe.</summary>
    const float SIGHT = 6;
    const string LEVER = "Lever";

    /// <summary>The mark of the way that each raider makes for.</summary>
    readonly Dictionary<Person, int> _steps = [];

    /// <summary>Whom each raider fights: the player who has struck it, or else a defender whom no other raider fights.</summary>
    readonly Dictionary<Person, Person?> _held = [];
    readonly List<Creature> _hired = [];

    /// <summary>The raiders who are still to come.</summary>
    int _reserve;

    /// <summary>The farthest mark of the way to which a raider has come.</summary>
    int _front;

    void HearDefence()
    {
        Talked(new Role(LEVER, Creature: 48) { IsAbroad = true }, (player, _) =>
        {
            if (GateAt(player) is { } gate) player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPEN, packet => packet.AddBool(true).AddBool(gate.IsOpen));
            else player.Tell(T("A lever obeys those who defend the castle, as long as its gate stands."));
        });
        Struck((attacker, victim) =>
        {
            if (attacker is Person { Player: not null } defender && victim is Person raider && _steps.ContainsKey(raider)) _held[raider] = defender;
        });
        On(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE, (player, _) => Operate(player));
        On(PacketCode.CASTLE_SIEGE_MERCENARY_USE, (player, packet) => Call(player, Mercenary.Find(packet.GetUInt32())));
    }

    IEnumerable<Func<bool>> Defend(Match match)
    {
        match.StartClock(180);
        match.Aim(HOLD_OUT);
        _reserve = match.Scale(RAIDERS);
        yield return () => _reserve + _foes.Count == 0 || Realm.Now >= match.EndsAt;

        match.Player.Tell(_foes.Count == 0 ? T("All raiders have fallen. The castle is safe.") : T("The raiders give up. The castle is safe."));
        match.Verdict = true;
    }

    void LeadDefence(Match match)
    {
        // More raiders start this many marks behind the front, and the player wakes as many beyond it.
        const int FROM_FRONT = 2;

        var way = match.Marks("Raid");
        if (_reserve > 0 && _foes.Count < 1 + _allies.Count + TO_SPARE)
        {
            _reserve--;
            var start = Math.Max(0, _front - FROM_FRONT);
            _steps[Muster(match, _other, _foes, way[start].Place)] = start;
        }
        foreach (var raider in _foes.FindAll(foe => foe.Next <= Realm.Now && !foe.IsStunned())) Lead(match, raider, way);
        match.WakesAt = way[Math.Min(_front + FROM_FRONT, way.Count - 1)].Place;
        _hired.ForEach(Lead);
        if (_second % 10 == 0) Mend();
    }

    /// <summary>Gives the works what they mend in ten seconds: a sixth of their percent a minute.</summary>
    void Mend()
    {
        foreach (var bulwark in _bulwarks.Where(static bulwark => bulwark.Bars))
            World.Heal(bulwark.Body!, (int)((long)bulwark.Body!.MaxLife * bulwark.Work.Gain(Improvement.Mending) / 600));
    }

    void Lead(Match match, Person raider, List<Mark> way)
    {
        var near = World.Near<Person>(raider, SIGHT).FindAll(person => !_foes.Contains(person) && match.Map.IsClear(raider.Place, person.Place));
        var former = _held.GetValueOrDefault(raider);
        var foe = near.Find(person => person == former) ?? near.Find(person => !_foes.Exists(other => _held.GetValueOrDefault(other) == person));
        _held[raider] = foe;
        var step = _steps[raider];
        if (foe is not null) Companions.Engage(raider, foe);
        else if (step == way.Count) Seize(match, raider);
        else if (!HasCome(raider, way[step].Place)) World.Go(raider, World.DrawRoom(raider, way[step].Place, 1.5f));
        else if (BarrierAt(way[step].Place) is { } bulwark) Batter(raider, bulwark);
        else
        {
            // The way is free, so the raider makes for the next mark.
            _steps[raider]++;
            _front = Math.Max(_front, Math.Min(_steps[raider], way.Count - 1));
            Lead(match, raider, way);
        }
    }

    /// <summary>Whether a raider is near enough to a mark to act there. If it still walks, it first goes on to where nobody else stands.</summary>
    bool HasCome(Person raider, Vector2 place) =>
        Vector2.Distance(raider.Place, place) <= 2.5f && (raider.Target is null || !World.IsTaken(raider, raider.Place));

    Bulwark? BarrierAt(Vector2 place) =>
        _bulwarks.Find(bulwark => bulwark.Bars && bulwark.Kind != WorkKind.Tower && Vector2.Distance(bulwark.Mark.Place, place) < 4);

    void Batter(Person raider, Bulwark bulwark)
    {
        Blows.Swing(raider, bulwark.Body!);
        // A raider needs two and a half times as many blows as a newcomer, and more against armour.
        var share = 100 - bulwark.Work.Gain(Improvement.Armour);
        var points = 1 + (int)((long)bulwark.Body!.MaxLife * share / (250 * bulwark.Kind.Blows));
        Blows.Wound(raider, bulwark.Body!, points, DamageData.TYPE_NORMAL);
    }

    /// <summary>At the end of the way the first two take the switches, and the third the crown.</summary>
    void Seize(Match match, Person raider)
    {
        var index = Array.IndexOf(_switchers, raider);
        if (index < 0 && raider != _claimant)
        {
            index = Array.FindIndex(_switchers, switcher => !CanHold(switcher));
            if (index >= 0) _switchers[index] = raider;
        }
        if (index < 0 && !CanHold(_claimant)) _claimant = raider;
        var place = (index < 0 ? match.Mark("Crown") : match.Marks("Switch")[index]).Place;
        if (Vector2.Distance(raider.Place, place) > 3) World.Go(raider, match.Map.Draw(place, 2.5f, Realm.Random));

        // A raider who is held up by a fight is relieved by another.
        bool CanHold(Person? holder) => _foes.Contains(holder!) && _held.GetValueOrDefault(holder!) is null;
    }

    // Levers

    /// <summary>The gate whose lever a player stands at, while there is something left of it.</summary>
    Bulwark? GateAt(Session player)
    {
        if (!_isDefence || MatchOf(player) is null) return null;
        if (!player.IsAt(LEVER) || player.TalksTo is not { } lever) return null;
        var gate = _bulwarks.Where(static bulwark => bulwark.Kind == WorkKind.Gate).MinBy(gate => Vector2.Distance(gate.Mark.Place, lever.Place));
        return gate is { IsRuined: false } ? gate : null;
    }

    void Operate(Session player)
    {
        var gate = GateAt(player);
        if (gate is null) player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPEN, static packet => packet.AddBool(false));
        else if (!gate.IsOpen)
        {
            gate.IsOpen = true;
            Match!.Remove(gate.Body!);
            Bar(Match, gate, false);
        }
        else
        {
            gate.IsOpen = false;
            Raise(Match!, gate);
            // Whoever stands under the gate is pushed to one side.
            foreach (var person in World.Near<Person>(gate.Body!, 4).Where(static person => !person.Map.IsOpen(person.Place)))
                World.Put(person, person.Map.Draw(gate.Mark.Place, 2.5f, Realm.Random));
        }
        // Without a gate the window has closed, and the answer only frees its button.
        player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE, packet => packet.AddBool(gate?.IsOpen ?? true));
    }

    // Mercenaries

    static void SendMercenaries(Session player, Dictionary<ushort, int> amounts) => player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_LIST, packet =>
        packet.AddList(Mercenary.All, kind => kind.Write(packet).AddInt32(amounts.GetValueOrDefault(kind.Creature))));

    void Call(Session player, Mercenary? kind)
    {
        const byte CALLED = 0, REFUSED = 1;

        if (kind is null || !_isDefence || MatchOf(player) is not { Player.Person: { IsDead: false } person } match || !HasHired(kind))
        {
            player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_USE, REFUSED);
            return;
        }
        // Mercenaries are no monsters to the game, so that the player does not strike them.
        var hired = new Creature(World.NextIndex(), match.Map, new("", person.Place, person.Direction, 0), kind.Creature, WorldObjectType.NPC)
        {
            Level = match.GuestLevel, Speed = 3, IsBusy = true, Master = person,
        };
        _hired.Add(match.Add(World.Settle(hired, person.Place, 2.5f)));
        Realm.Later(HIRED_SECONDS, () => { if (_hired.Remove(hired)) match.Remove(hired); });
        var left = --Holders.Castle.StakeOf(_own).Mercenaries[kind.Creature];
        player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_USE, packet => packet.AddUInt8(CALLED).AddUInt32(kind.Creature).AddInt32(left));
    }

    bool HasHired(Mercenary kind) => Holders.Castle.StakeOf(_own).Mercenaries.GetValueOrDefault(kind.Creature) > 0;

    void Lead(Creature hired)
    {
        if (World.Near<Person>(hired, 2 * SIGHT).Find(person => _foes.Contains(person) && Blows.CanMeet(hired, person)) is not { } foe) return;
        if (!World.IsInReach(hired, foe, slack: 1))
        {
            World.CloseIn(hired, foe);
            return;
        }
        Blows.Swing(hired, foe);
        Blows.Strike(hired, foe, Mercenary.Find(hired.Id)!.Power);
    }

    void ClearDefence()
    {
        _steps.Clear();
        _held.Clear();
        _hired.Clear();
        _reserve = 0;
        _front = 0;
    }
}
