using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Realm;

// The holders' side: raiders come along the marks of their way, and levers and mercenaries help against them.
partial class SiegeAnswers
{
    const int RAIDERS = 12, HIRED_SECONDS = 45;

    /// <summary>So many more raiders than defenders are about: enough for the switches and the crown, unless the player strikes them.</summary>
    const int TO_SPARE = 3;
    const float SIGHT = 6;
    const string LEVER = "Lever";

    /// <summary>The mark of the way that each raider makes for.</summary>
    readonly Dictionary<Person, int> _steps = [];

    /// <summary>Whom each raider fights: the player who has struck it, or else one whom no other fights.</summary>
    readonly Dictionary<Person, Person?> _held = [];
    readonly List<Creature> _hired = [];
    int _reserve, _front;

    void HearDefence()
    {
        Talked(new Role(LEVER, 48) { IsAbroad = true }, (player, _) =>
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
        _reserve = RAIDERS * (1 + match.Strength) / 2;
        yield return () => _reserve + _foes.Count == 0 || Realm.Now >= match.EndsAt;

        match.Player.Tell(_foes.Count == 0 ? T("All raiders have fallen. The castle is safe.") : T("The raiders give up. The castle is safe."));
        match.Verdict = true;
    }

    void LeadDefence(Match match)
    {
        var way = match.Marks("Raid");
        if (_reserve > 0 && _foes.Count < 1 + _allies.Count + TO_SPARE)
        {
            _reserve--;
            _steps[Muster(match, _other, _foes, way[Math.Max(0, _front - 2)].Place)] = Math.Max(0, _front - 2);
        }
        foreach (var raider in _foes.FindAll(one => one.Next <= Realm.Now && !one.IsStunned())) Lead(match, raider, way);
        match.WakesAt = way[Math.Min(_front + 2, way.Count - 1)].Place;
        _hired.ForEach(Lead);
        foreach (var bulwark in _bulwarks.Where(static one => one.Bars))
            if (_second % 10 == 0) World.Heal(bulwark.Body!, (int)((long)bulwark.Body!.MaxLife * bulwark.Work.Gain(Improvement.Mending) / 600));
    }

    void Lead(Match match, Person raider, List<Mark> way)
    {
        var near = World.Near<Person>(raider, SIGHT).FindAll(one => !_foes.Contains(one) && match.Map.IsClear(raider.Place, one.Place));
        var foe = _held[raider] = near.Find(one => one == _held.GetValueOrDefault(raider))
            ?? near.Find(one => !_foes.Exists(other => _held.GetValueOrDefault(other) == one));
        var step = _steps[raider];
        if (foe is not null) Companions.Engage(raider, foe);
        else if (step == way.Count) Seize(match, raider);
        else if (Vector2.Distance(raider.Place, way[step].Place) > 2.5f || raider.Target is not null && World.IsTaken(raider, raider.Place))
            World.Go(raider, World.DrawRoom(raider, way[step].Place, 1.5f));
        else if (_bulwarks.Find(one => one.Bars && one.Kind != WorkKind.Tower && Vector2.Distance(one.Mark.Place, way[step].Place) < 4) is { } bulwark)
            Batter(raider, bulwark);
        else
        {
            _front = Math.Max(_front, Math.Min(++_steps[raider], way.Count - 1));
            Lead(match, raider, way);
        }
    }

    void Batter(Person raider, Bulwark bulwark)
    {
        Blows.Swing(raider, bulwark.Body!);
        Blows.Wound(raider, bulwark.Body!,
            1 + (int)((long)bulwark.Body!.MaxLife * (100 - bulwark.Work.Gain(Improvement.Armour)) / (250 * bulwark.Kind.Blows)), DamageData.TYPE_NORMAL);
    }

    /// <summary>At the end of the way the first two take the switches, and the third the crown.</summary>
    void Seize(Match match, Person raider)
    {
        var index = Array.IndexOf(_switchers, raider);
        if (index < 0 && raider != _claimant && (index = Array.FindIndex(_switchers, one => !IsFree(one))) >= 0) _switchers[index] = raider;
        if (index < 0 && !IsFree(_claimant)) _claimant = raider;
        var place = (index < 0 ? match.Mark("Crown") : match.Marks("Switch")[index]).Place;
        if (Vector2.Distance(raider.Place, place) > 3) World.Go(raider, match.Map.Draw(place, 2.5f, Realm.Random));

        // Whoever is held up is relieved by another.
        bool IsFree(Person? one) => _foes.Contains(one!) && _held.GetValueOrDefault(one!) is null;
    }

    // Levers

    /// <summary>The gate whose lever a player stands at, while there is something left of it.</summary>
    Bulwark? GateAt(Session player)
    {
        if (!_isDefence || MatchOf(player) is null) return null;
        if (!player.IsAt(LEVER) || player.TalksTo is not { } lever) return null;
        var gate = _bulwarks.Where(static one => one.Kind == WorkKind.Gate).MinBy(gate => Vector2.Distance(gate.Mark.Place, lever.Place));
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
            // Whoever stands under it is pushed to one side.
            foreach (var person in World.Near<Person>(gate.Body!, 4).Where(static person => !person.Map.IsOpen(person.Place)))
                World.Put(person, person.Map.Draw(gate.Mark.Place, 2.5f, Realm.Random));
        }
        player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE, packet => packet.AddBool(gate?.IsOpen ?? true));
    }

    // Mercenaries

    static void SendMercenaries(Session player, Dictionary<ushort, int> amounts) => player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_LIST, packet =>
        packet.AddList(Mercenary.All, kind => kind.Write(packet).AddInt32(amounts.GetValueOrDefault(kind.Creature))));

    void Call(Session player, Mercenary? kind)
    {
        const byte CALLED = 0, REFUSED = 1;
        if (kind is null || !_isDefence || MatchOf(player) is not { Player.Person: { IsDead: false } person } match
            || Holders.Castle.StakeOf(_own).Mercenaries is var amounts && amounts.GetValueOrDefault(kind.Creature) <= 0)
        {
            player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_USE, REFUSED);
            return;
        }
        // Nobody shall take a friend for a monster.
        var hired = new Creature(World.NextIndex(), match.Map, new("", person.Place, person.Direction, 0), kind.Creature, WorldObjectType.NPC)
        {
            Level = match.GuestLevel, Speed = 3, IsBusy = true, Master = person,
        };
        _hired.Add(match.Add(World.Settle(hired, person.Place, 2.5f)));
        Realm.Later(HIRED_SECONDS, () => { if (_hired.Remove(hired)) match.Remove(hired); });
        var left = --amounts[kind.Creature];
        player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_USE, packet => packet.AddUInt8(CALLED).AddUInt32(kind.Creature).AddInt32(left));
    }

    void Lead(Creature hired)
    {
        if (World.Near<Person>(hired, 2 * SIGHT).Find(one => _foes.Contains(one) && Blows.CanMeet(hired, one)) is not { } foe) return;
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
        _reserve = _front = 0;
    }
}
