using System.Numerics;
using Talveria.Client.Social;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>
/// The siege of the castle. Attackers break through three rings of gates, destroy the statues that lock the switches, and take the crown.
/// The guild that holds the castle defends it instead.
/// </summary>
sealed partial class SiegeAnswers : EventAnswers
{
    /// <summary>The number of the player's allies without pennants, and the most.</summary>
    const int ALLIES = 2, MAX_ALLIES = 6;

    /// <summary>The range of a tower without upgrades, in cells.</summary>
    const int TOWER_REACH = 9;

    /// <summary>The gates of the inner ring are within this many cells of the crown.</summary>
    const int INNER_RING = 20;

    /// <summary>The text ids of the objectives.</summary>
    const int BREAK_IN = 10254, STATUES_LEFT = 10255, BREAK_THROUGH = 10256, TAKE_CROWN = 10257, HOLD_OUT = 10258, GO_EAST = 10259, TAKE_SWITCHES = 10260;

    /// <summary>The coins that a victory adds to the guild's vault.</summary>
    const long TRIBUTE = 50_000;

    /// <summary>A gate, statue or tower during a siege.</summary>
    sealed class SiegeStructure(StructureKind kind, Castle.Work work, Mark mark, Caption name)
    {
        public StructureKind Kind { get; } = kind;
        public Castle.Work Work { get; } = work;
        public Mark Mark { get; } = mark;
        public Caption Name { get; } = name;
        public Creature? Body { get; set; }
        public bool IsOpen { get; set; }

        /// <summary>It was attacked, and the defenders nearby have been called.</summary>
        public bool IsAttacked { get; set; }
        public bool IsRuined => Body is not { IsDead: false };
        public bool IsBlocking => !IsRuined && !IsOpen;
    }

    readonly List<Person> _allies = [];
    readonly List<Person> _foes = [];
    List<SiegeStructure> _bulwarks = [];

    /// <summary>The player's guild.</summary>
    Guild _own = null!;

    /// <summary>The opposing guild.</summary>
    Guild _other = null!;
    bool _isDefence;
    int _second;

    /// <summary>The pennants that this siege uses up. Pennants handed in during the siege count for the next one.</summary>
    int _signs;

    public SiegeAnswers(PracticeRealm realm) : base(realm, "siege", EventMaps.CROWN_ATOLL)
    {
        AddThroneHandlers();
        AddDefenceHandlers();
        OnSeen((player, being) =>
        {
            if (being is Person person && _foes.Contains(person)) player.ShowSide(person.Index, FightDisplay.RED, isFoe: true);
        });
        OnAttack((attacker, victim) =>
        {
            if (Match is not { } match) return;
            if (_foes.Find(foe => foe == attacker || foe == victim) is { } foe) Companions.SetPriorityTarget(match.Player, foe);
            if (_isDefence || Standing(StructureKind.Gate).Find(gate => gate.Body == victim) is not { IsAttacked: false } gate) return;
            gate.IsAttacked = true;
            GuardGate(match, gate);
        });
        OnEntered(player =>
        {
            if (player.Character.World != MapNumber) return;
            if (Match is { } match && match.Player != player) SendAway(player);
            else SendShield(player);
        });
    }

    public override EventListing Listing { get; } = new(EventListing.GUILD_WARS, Id: 0,
        [new(GUARDIAN_PEARL), new(MAKERS_PEARL), new(STAR_JEWEL), new(CRATE)])
    {
        Players = (1, MAX_ALLIES + 1),
    };

    CastleAnswers Holders => field ??= Realm.Get<CastleAnswers>();
    Companions Companions => field ??= Realm.Get<Companions>();
    AttackResolver AttackResolver => field ??= Realm.Get<AttackResolver>();

    public override void Force(Session player)
    {
        Holders.Admit(Realm.Get<Guilds>().GetOrCreate(player));
        Begin(player);
    }

    public override Caption EntryObstacle(Session player) => Realm.Get<Guilds>().Of(player) switch
    {
        { } guild when Holders.IsReady(guild) => null,
        { } guild when Holders.Castle.StakeOf(guild).IsRegistered => T("Your guild is still gathering. It is ready a minute after it has registered."),
        _ => T("This is a war of guilds. Register yours first: Aldith, the clerk of the siege, stands in Saltgate."),
    };

    public override bool Begin(Session player, byte tier = 0, Vector2? place = null)
    {
        if (Match is not null || Realm.Get<Guilds>().Of(player) is not { } guild || !Holders.IsReady(guild)) return false;
        _own = guild;
        _isDefence = guild == Holders.Owner;
        _other = _isDefence ? Holders.Rival : Holders.Owner;
        if (!base.Begin(player, tier, _isDefence ? World.Map(MapNumber).Find("Guard")?.Place : null)) return false;
        var visitors = World.Players.Where(person => person.Map.Number == MapNumber && person.Player != player);
        foreach (var visitor in visitors.ToArray()) SendAway(visitor.Player!);
        return true;
    }

    /// <summary>Teleports a visitor to town. Everybody can visit the castle between sieges.</summary>
    void SendAway(Session player)
    {
        World.Warp(player, World.TOWN);
        player.Tell(EventWindowAnswers.OccupiedText(this));
    }

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        match.RespawnPlace = match.Person.Place;
        _bulwarks = [.. StructureKind.All.SelectMany(kind => match.Marks(kind.Mark)
            .Select((mark, number) => new SiegeStructure(kind, Holders.Castle.StructureOf(kind, number), mark, kind.Names.ElementAtOrDefault(number))))];
        foreach (var bulwark in _bulwarks.Where(static bulwark => bulwark.Work.Health > 0)) PlaceStructure(match, bulwark);
        _signs = Math.Min(Holders.Castle.StakeOf(_own).Signs, MAX_ALLIES - ALLIES);
        for (var count = ALLIES + _signs; count > 0; count--)
            Companions.Follow(AddFighter(match, _own, _allies, match.Person.Place), match.Player);
        Resume(match);
        match.ExplainGuestLevel();
        yield return match.CountDown(EventTexts.BEGINS, 5);

        foreach (var wait in _isDefence ? Defend(match) : Attack(match)) yield return wait;
    }

    IEnumerable<Func<bool>> Attack(Match match)
    {
        foreach (var post in match.Marks("Guard")) PostDefenders(match, post.Place, post.Place, post.Radius);
        match.StartClock(600);
        match.SetObjective(BREAK_IN);
        // The first gate is in front of the landing.
        yield return () => _bulwarks.First(static bulwark => bulwark.Kind == StructureKind.Gate).IsRuined;

        // The statues are behind the second gate.
        match.SetObjective(GO_EAST);
        yield return () => Standing(StructureKind.Gate).Count <= match.Marks("Gate").Count - 2;

        match.SetObjective(STATUES_LEFT);
        yield return () => Standing(StructureKind.Statue) is [];

        // Some players break into the inner ring before they destroy the last statue.
        if (!IsInnerRingOpen())
        {
            match.SetObjective(BREAK_THROUGH);
            yield return IsInnerRingOpen;
        }

        // After #breach, the switches are already taken.
        if (_isShielded)
        {
            match.SetObjective(TAKE_SWITCHES);
            yield return () => !_isShielded;
        }

        while (true)
        {
            match.SetObjective(TAKE_CROWN);
            yield return () => _isCounting;

            match.SetObjective(null);
            // A player who has left the crown, or died, is told to take it again.
            yield return () => !_isCounting && !_isShielded;
        }

        bool IsInnerRingOpen() => _bulwarks.Exists(bulwark =>
            bulwark.Kind == StructureKind.Gate && bulwark.IsRuined && Vector2.Distance(bulwark.Mark.Place, match.Mark("Crown").Place) < INNER_RING);
    }

    protected override void Resume(Match match)
    {
        // A warp to the castle ends at the landing, so the player is moved to the current respawn point.
        if (IsAt(match.Person, match.Mark("Landing"))) World.Teleport(match.Person, match.RespawnPlace!.Value);
        match.Player.Send(PacketCode.CASTLE_SIEGE_STATE, static packet => packet.AddBool(true));
        if (_isDefence) SendMercenaries(match.Player, Holders.Castle.StakeOf(_own).Mercenaries);
    }

    // Fighters

    /// <summary>Spawns a fighter for a guild. If all its members are fighting already, somebody from another guild helps out.</summary>
    Person AddFighter(Match match, Guild guild, List<Person> side, Vector2 place)
    {
        var guilds = Realm.Get<Guilds>();
        var fighter = guilds.FightersFor(guild).Concat(guilds.SimulatedGuilds.SelectMany(static other => other.Members))
            .First(member => !_allies.Concat(_foes).Any(person => person.Name == member.Name));
        side.Add(match.SpawnGuest(fighter.Name, fighter.ClassData, place));
        return side[^1];
    }

    /// <summary>
    /// Posts defenders, more of them against strong players. They attack the nearest enemy; only the third one prefers the person who takes
    /// the crown.
    /// </summary>
    void PostDefenders(Match match, Vector2 from, Vector2 post, float reach)
    {
        for (var i = 0; i <= match.Strength; i++)
            Companions.AssignPost(AddFighter(match, _other, _foes, from), match.Map, post, reach, IsBesieger, priorityTarget: i == 2 ? _claimant : null);
    }

    /// <summary>Posts the defenders near an attacked gate right behind it.</summary>
    void GuardGate(Match match, SiegeStructure gate)
    {
        const float NEAR = 10, BEHIND = 3, REACH = 7;

        foreach (var guard in _foes.Where(guard => guard.DistanceTo(gate.Body!) < NEAR))
            Companions.AssignPost(guard, match.Map, gate.Mark.Place + BEHIND * Vector2.Normalize(guard.Place - gate.Mark.Place), REACH, IsBesieger);
    }

    bool IsBesieger(Being being) => being is Person person && !_foes.Contains(person);

    // Structures

    List<SiegeStructure> Standing(StructureKind kind) => _bulwarks.FindAll(bulwark => bulwark.Kind == kind && !bulwark.IsRuined);

    /// <summary>Spawns a gate, statue or tower. The player's own are NPCs, so that neither clicks nor area skills damage them.</summary>
    void PlaceStructure(Match match, SiegeStructure bulwark)
    {
        var life = match.Scale(bulwark.Kind.HitsToDestroy * CombatFormulas.Attack(match.Person));
        var health = bulwark.Body?.LifePercent ?? bulwark.Work.Health;
        var kind = _isDefence ? WorldObjectType.NPC : WorldObjectType.Creature;
        bulwark.Body = match.Add(new Creature(World.NextIndex(), match.Map, bulwark.Mark, bulwark.Kind.Creature, kind)
        {
            Landmark = (bulwark.Kind.MapIcon, bulwark.Name),
            Level = match.GuestLevel,
            IsControlled = true,
            MaxLife = life,
            Life = Math.Max(1, (int)((long)life * health / 100)),
        });
        CloseCells(match, bulwark, true);
    }

    static void CloseCells(Match match, SiegeStructure bulwark, bool isClosed)
    {
        if (bulwark.Kind != StructureKind.Gate) return;
        var x = (int)bulwark.Mark.Place.X;
        var z = (int)bulwark.Mark.Place.Y;
        if (bulwark.Mark.Direction % 180 == 0) match.Close(x - 3, z, x + 2, z, isClosed);
        else match.Close(x, z - 3, x, z + 2, isClosed);
    }

    protected override void Tick(Match match)
    {
        _second++;
        if (_second % 2 == 0) Standing(StructureKind.Tower).ForEach(tower => Shoot(tower.Body!, tower.Work));
        if (_isDefence) UpdateDefence(match);
        else if (_isCounting && _crownSeconds % RALLY_INTERVAL == 0) PostDefenders(match, match.Mark("Defenders").Place, match.Mark("Crown").Place, 10);
        UpdateThrone(match);
    }

    void Shoot(Creature tower, Castle.Work work)
    {
        // The speed of a shot, in cells per second.
        const float FLIGHT = 13;

        var target = World.Near<Person>(tower, TOWER_REACH + work.EffectOf(Improvement.Reach)).Find(person => _foes.Contains(person) == _isDefence);
        if (target is null) return;
        World.SendToViewers(tower, PacketCode.CASTLE_SIEGE_TOWER_ATTACK, packet => packet.AddUInt32(target.Index));
        Realm.Later(tower.DistanceTo(target) / FLIGHT, () => AttackResolver.Attack(tower, target, 100 + work.EffectOf(Improvement.Force)));
    }

    protected override void OnDeath(Match match, Being victim, Being? by)
    {
        if (victim is Person person && _foes.Remove(person)) match.RemoveLater(victim);
        if (_bulwarks.Find(bulwark => bulwark.Body == victim) is not { } bulwark) return;
        CloseCells(match, bulwark, false);
        if (bulwark.Kind != StructureKind.Tower) Realm.Get<MapAnswers>().SendMarkers(match.Player);
        if (_isDefence)
        {
            if (bulwark.Kind == StructureKind.Gate) match.Player.Warn(T("The raiders have broken through: {0}", bulwark.Name));
            return;
        }
        if (bulwark.Kind == StructureKind.Gate) match.RespawnPlace = bulwark.Mark.Place;
        else if (bulwark.Kind == StructureKind.Statue && Standing(StructureKind.Statue).Count is > 0 and var left) match.Player.Tell(T("Statues left: {0}.", left));
    }

    // The end

    // Not called for a player who leaves early. The registration, the pennants and a defended castle are kept then.
    protected override void ShowResult(Match match, bool isWon)
    {
        var stake = Holders.Castle.StakeOf(_own);
        stake.IsRegistered = false;
        stake.Signs -= _signs;
        // After a defeat, the other guild holds the castle and repairs everything at once.
        if (isWon)
        {
            foreach (var bulwark in _bulwarks) bulwark.Work.Health = bulwark.Body?.LifePercent ?? 0;
            stake.Collect(Purse.COINS, TRIBUTE);
        }
        // The player can walk around until the teleport home.
        foreach (var bulwark in _bulwarks.Where(static bulwark => bulwark.IsBlocking)) CloseCells(match, bulwark, false);
        match.Player.Send(PacketCode.CASTLE_SIEGE_STATE, static packet => packet.AddBool(false));
        SendMercenaries(match.Player, []);
        var changesHands = isWon != _isDefence;
        if (changesHands) ChangeOwner(match, isWon ? _own : _other);
        Holders.UpdateWindows();

        // A siege takes long, so it pays double.
        Realm.Get<EventWindowAnswers>().Pay(this, match, isWon, percent: 200);
        match.Player.ShowBanner(isWon ? PvPBanner.WAR_VICTORY : PvPBanner.WAR_DEFEAT);
        if (isWon) match.Player.Tell(T("A tribute waits in the ark, the treasury of Crown Atoll. Warp there to take it. In Saltgate, the Guard of the Trials lets your guild pass for nothing."));
        else if (!_isDefence) match.Player.Tell(T("The crown of the atoll stays with {0}.", _other.Name));
        else match.Player.Warn(T("The crown is lost to {0}. What your guild has built and stored in the castle waits until you take it back.", _other.Name));
    }

    protected override void OnEnded(Match match)
    {
        _allies.Clear();
        _foes.Clear();
        _bulwarks = [];
        ClearThrone();
        ClearDefence();
    }
}
