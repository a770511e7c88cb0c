using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Realm;

// Defence by the holders. Raiders follow a route of marks; levers and mercenaries help against them.
partial class SiegeAnswers
{
    /// <summary>The number of raiders against a newcomer. Strong players face up to twice as many.</summary>
    const int RAIDERS = 12;

    /// <summary>Seconds for which a mercenary stays.</summary>
    const int HIRED_SECONDS = 45;

    /// <summary>How many more raiders than defenders fight at a time: enough to take both switches and the crown.</summary>
    const int EXTRA_RAIDERS = 3;

    /// <summary>How far a raider sees, in cells.</summary>
    const float SIGHT = 6;
    const string LEVER = "Lever";

    /// <summary>The index of the route mark that each raider is heading for.</summary>
    readonly Dictionary<Person, int> _steps = [];

    /// <summary>Each raider's opponent: the player who attacked it, or else a defender without an opponent.</summary>
    readonly Dictionary<Person, Person?> _opponents = [];
    readonly List<Creature> _hired = [];

    /// <summary>The number of raiders who have not spawned yet.</summary>
    int _reserve;

    /// <summary>The index of the farthest route mark that a raider has headed for.</summary>
    int _front;

    void AddDefenceHandlers()
    {
        OnTalk(new Role(LEVER, Creature: 48) { NeedsMark = true }, (player, _) =>
        {
            if (GateAt(player) is { } gate) player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPEN, packet => packet.AddBool(true).AddBool(gate.IsOpen));
            else player.Tell(T("A lever obeys those who defend the castle, as long as its gate stands."));
        });
        OnAttack((attacker, victim) =>
        {
            if (attacker is Person { Player: not null } defender && victim is Person raider && _steps.ContainsKey(raider)) _opponents[raider] = defender;
        });
        On(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE, (player, _) => OperateLever(player));
        On(PacketCode.CASTLE_SIEGE_MERCENARY_USE, (player, packet) => CallMercenary(player, Mercenary.Find(packet.GetUInt32())));
    }

    IEnumerable<Func<bool>> Defend(Match match)
    {
        match.StartClock(180);
        match.SetObjective(HOLD_OUT);
        _reserve = match.Scale(RAIDERS);
        yield return () => _reserve + _foes.Count == 0 || Realm.Now >= match.EndsAt;

        match.Player.Tell(_foes.Count == 0 ? T("All raiders have fallen. The castle is safe.") : T("The raiders give up. The castle is safe."));
        match.IsWon = true;
    }

    void UpdateDefence(Match match)
    {
        // New raiders spawn this many marks behind the front, and the player revives as many beyond it.
        const int FROM_FRONT = 2;

        var route = match.Marks("Raid");
        if (_reserve > 0 && _foes.Count < 1 + _allies.Count + EXTRA_RAIDERS)
        {
            _reserve--;
            var start = Math.Max(0, _front - FROM_FRONT);
            _steps[AddFighter(match, _other, _foes, route[start].Place)] = start;
        }
        foreach (var raider in _foes.FindAll(foe => foe.NextActionTime <= Realm.Now && !foe.IsStunned())) LeadRaider(match, raider, route);
        match.RespawnPlace = route[Math.Min(_front + FROM_FRONT, route.Count - 1)].Place;
        _hired.ForEach(LeadMercenary);
        if (_second % 10 == 0) Mend();
    }

    /// <summary>Called every ten seconds, so it repairs a sixth of what the upgrade gives per minute.</summary>
    void Mend()
    {
        foreach (var bulwark in _bulwarks.Where(static bulwark => bulwark.IsBlocking))
            World.Heal(bulwark.Body!, (int)((long)bulwark.Body!.MaxLife * bulwark.Work.EffectOf(Improvement.Mending) / 600));
    }

    void LeadRaider(Match match, Person raider, List<Mark> route)
    {
        var near = World.Near<Person>(raider, SIGHT).FindAll(person => !_foes.Contains(person) && match.Map.IsClear(raider.Place, person.Place));
        var former = _opponents.GetValueOrDefault(raider);
        var foe = near.Find(person => person == former) ?? near.Find(person => !_foes.Exists(other => _opponents.GetValueOrDefault(other) == person));
        _opponents[raider] = foe;
        var step = _steps[raider];
        if (foe is not null) Companions.Engage(raider, foe);
        else if (step == route.Count) Seize(match, raider);
        else if (!HasArrived(raider, route[step].Place)) World.Go(raider, World.RandomFreePlace(raider, route[step].Place, 1.5f));
        else if (BarrierAt(route[step].Place) is { } bulwark) AttackStructure(raider, bulwark);
        else
        {
            // Nothing blocks the route here, so the raider goes on to the next mark.
            _steps[raider]++;
            _front = Math.Max(_front, Math.Min(_steps[raider], route.Count - 1));
            LeadRaider(match, raider, route);
        }
    }

    /// <summary>Whether a raider has reached a mark. A walking raider does not stop where somebody else stands.</summary>
    bool HasArrived(Person raider, Vector2 place) =>
        Vector2.Distance(raider.Place, place) <= 2.5f && (raider.Target is null || !World.IsTaken(raider, raider.Place));

    SiegeStructure? BarrierAt(Vector2 place) =>
        _bulwarks.Find(bulwark => bulwark.IsBlocking && bulwark.Kind != StructureKind.Tower && Vector2.Distance(bulwark.Mark.Place, place) < 4);

    void AttackStructure(Person raider, SiegeStructure bulwark)
    {
        AttackResolver.ShowNormalAttack(raider, bulwark.Body!);
        // A raider needs 2.5 times as many attacks as a newcomer, and more against armour.
        var share = 100 - bulwark.Work.EffectOf(Improvement.Armour);
        var points = 1 + (int)((long)bulwark.Body!.MaxLife * share / (250 * bulwark.Kind.HitsToDestroy));
        AttackResolver.DealDamage(raider, bulwark.Body!, points, DamageData.TYPE_NORMAL);
    }

    /// <summary>Sends a raider at the end of the route to a switch, or to the crown if both switches are taken.</summary>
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
        if (Vector2.Distance(raider.Place, place) > 3) World.Go(raider, match.Map.RandomOpenPlace(place, 2.5f, Realm.Random));

        // Another raider takes the place of one who is fighting.
        bool CanHold(Person? holder) => _foes.Contains(holder!) && _opponents.GetValueOrDefault(holder!) is null;
    }

    // Levers

    /// <summary>The gate whose lever a defending player is using. Null if the gate is destroyed.</summary>
    SiegeStructure? GateAt(Session player)
    {
        if (!_isDefence || MatchOf(player) is null) return null;
        if (!player.IsAt(LEVER) || player.CurrentNpc is not { } lever) return null;
        var gate = _bulwarks.Where(static bulwark => bulwark.Kind == StructureKind.Gate).MinBy(gate => Vector2.Distance(gate.Mark.Place, lever.Place));
        return gate is { IsRuined: false } ? gate : null;
    }

    void OperateLever(Session player)
    {
        var gate = GateAt(player);
        if (gate is null) player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPEN, static packet => packet.AddBool(false));
        else if (!gate.IsOpen)
        {
            gate.IsOpen = true;
            Match!.Remove(gate.Body!);
            CloseCells(Match, gate, false);
        }
        else
        {
            gate.IsOpen = false;
            PlaceStructure(Match!, gate);
            // People under the gate are moved aside.
            foreach (var person in World.Near<Person>(gate.Body!, 4).Where(static person => !person.Map.IsOpen(person.Place)))
                World.Teleport(person, person.Map.RandomOpenPlace(gate.Mark.Place, 2.5f, Realm.Random));
        }
        // The client waits for this answer even if the window has closed because there is no gate.
        player.Send(PacketCode.CASTLE_SIEGE_GATE_SWITCH_OPERATE, packet => packet.AddBool(gate?.IsOpen ?? true));
    }

    // Mercenaries

    static void SendMercenaries(Session player, Dictionary<ushort, int> amounts) => player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_LIST, packet =>
        packet.AddList(Mercenary.All, kind => kind.Write(packet).AddInt32(amounts.GetValueOrDefault(kind.Creature))));

    void CallMercenary(Session player, Mercenary? kind)
    {
        const byte CALLED = 0, REFUSED = 1;

        if (kind is null || !_isDefence || MatchOf(player) is not { Player.Person: { IsDead: false } person } match || !HasHired(kind))
        {
            player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_USE, REFUSED);
            return;
        }
        // Mercenaries are NPCs, so that the player cannot attack them.
        var hired = new Creature(World.NextIndex(), match.Map, new("", person.Place, person.Direction, 0), kind.Creature, WorldObjectType.NPC)
        {
            Level = match.GuestLevel, Speed = 3, IsControlled = true, Master = person,
        };
        _hired.Add(match.Add(World.PlaceRandomly(hired, person.Place, 2.5f)));
        Realm.Later(HIRED_SECONDS, () => { if (_hired.Remove(hired)) match.Remove(hired); });
        var left = --Holders.Castle.StakeOf(_own).Mercenaries[kind.Creature];
        player.Send(PacketCode.CASTLE_SIEGE_MERCENARY_USE, packet => packet.AddUInt8(CALLED).AddUInt32(kind.Creature).AddInt32(left));
    }

    bool HasHired(Mercenary kind) => Holders.Castle.StakeOf(_own).Mercenaries.GetValueOrDefault(kind.Creature) > 0;

    void LeadMercenary(Creature hired)
    {
        if (World.Near<Person>(hired, 2 * SIGHT).Find(person => _foes.Contains(person) && AttackResolver.CanHit(hired, person)) is not { } foe) return;
        if (!World.IsInReach(hired, foe, slack: 1))
        {
            World.CloseIn(hired, foe);
            return;
        }
        AttackResolver.ShowNormalAttack(hired, foe);
        AttackResolver.Attack(hired, foe, Mercenary.Find(hired.Id)!.Power);
    }

    void ClearDefence()
    {
        _steps.Clear();
        _opponents.Clear();
        _hired.Clear();
        _reserve = 0;
        _front = 0;
    }
}
