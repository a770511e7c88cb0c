using System.Numerics;

namespace Talveria.Realm;

/// <summary>
/// Runs duels, guild wars and tournament matches in the Dry Dock, one at a time. Players are warped there, and back after the fight.
/// Dead fighters revive in their side's corner. A player who leaves loses the fight.
/// </summary>
sealed class RingFights : Answers
{
    /// <summary>The level of simulated players in fights without a player.</summary>
    public const int SIMULATED_FIGHT_LEVEL = 120;

    /// <summary>Seconds from the arrival of the first player to the first round.</summary>
    const double COUNTDOWN = 5;

    /// <summary>Seconds that a simulated player waits in the corner before a round.</summary>
    const double ROUND_DELAY = 2.5;

    /// <summary>Seconds between two decisions of a simulated player.</summary>
    const double REACTION = 0.3;

    /// <summary>Seconds until a dead fighter revives for the next round.</summary>
    const double REVIVAL_DELAY = 3;

    /// <summary>
    /// Seconds until a player who died in the last round is warped back. Must be shorter than the time after which players revive in town.
    /// </summary>
    const double DEFEAT_DELAY = 4.5;

    /// <summary>The power of all skills of simulated players here, so that every opponent is equally strong.</summary>
    const int SKILL_POWER = 150;

    /// <summary>Seconds from the end of a fight until players are warped back, to show the banner.</summary>
    const double END_DELAY = 7;

    /// <summary>A player who was warped here, and the place to return to.</summary>
    sealed class Guest(ushort map, Vector2 place)
    {
        public ushort Map => map;
        public Vector2 Place => place;
        public bool HasArrived { get; set; }
        public bool KnowsRule { get; set; }
    }

    readonly Dictionary<Session, Guest> _guests = [];

    /// <summary>When the first round begins; double.MaxValue until a player has arrived.</summary>
    double _start;

    /// <summary>When the time is up; double.MaxValue until the first round has begun.</summary>
    double _end;

    /// <summary>The fight is decided, but its players are still in the ring.</summary>
    bool _isOver;

    public RingFights(PracticeRealm realm) : base(realm)
    {
        EachStep(UpdateFight);
        OnEntered(Welcome, HookOrder.Last);
        OnSeen((player, being) => { if (FighterOf(being) is { } fighter) Mark(player, fighter); });
        OnDied((victim, _) => { if (FighterOf(victim) is { } fighter) HandleDeath(fighter); });
        OnWarped(player => { if (player.Character.World != EventMaps.DRY_DOCK) LeaveRing(player); });
        OnLeft(LeaveRing);
    }

    /// <summary>The current fight. Null if the ring is free.</summary>
    public Bout? Bout { get; private set; }

    /// <summary>The current fight, if other players can come to watch it.</summary>
    public Bout? PublicBout => _isOver || Bout is { IsPublic: false } ? null : Bout;

    /// <summary>Whether a fight or a ball match takes place in the Dry Dock.</summary>
    public bool IsTaken => Bout is not null || Realm.Get<BallMatchAnswers>().Match is not null;

    Map Dock => World.Map(EventMaps.DRY_DOCK);

    /// <summary>Whether a player can be warped to the ring: alive, and not on the map of an event.</summary>
    public bool CanEnter(Session player) => player.Person is { IsDead: false } && !Realm.Get<EventMaps>().IsOnMatchMap(player);

    /// <summary>Whether a player is fighting in the ring.</summary>
    public bool IsFighting(Session player) => !_isOver && Bout?.SideOf(player) is not null;

    /// <summary>Whether one being is a fighter here and the other a spectator. They can neither harm nor help each other.</summary>
    public bool AreSeparated(Being one, Being other)
    {
        return Bout is { } bout && one.Map == Dock && Fights(one) != Fights(other);

        bool Fights(Being being) => bout.Fighters.Any(fighter => fighter.Person == ((being as Creature)?.Master ?? being));
    }

    /// <summary>Explains to a player why an attack or a skill has no effect here, but only once.</summary>
    public void ExplainSeparation(Session player)
    {
        if (!_guests.TryGetValue(player, out var guest) || guest.KnowsRule) return;
        guest.KnowsRule = true;
        player.Tell(T("Those who fight and those who look on can neither harm nor help each other."));
    }

    /// <summary>The reason why a player's fight or ball match cannot begin.</summary>
    public Caption RefusalReason(Session player)
    {
        if (!CanEnter(player)) return T("The Dry Dock calls you only from Saltgate and the lands around it.");
        return IsTaken ? T("Others are fighting in the Dry Dock. Try again when they are done.") : T("Your opponent cannot come just now.");
    }

    /// <summary>Begins a fight. Returns false if the Dry Dock is taken or a player cannot come.</summary>
    public bool Begin(Bout bout, int level)
    {
        if (IsTaken || bout.Fighters.Any(fighter => fighter.Player is { } player && !CanEnter(player))) return false;
        Bout = bout;
        _isOver = false;
        _start = double.MaxValue;
        _end = double.MaxValue;
        foreach (var fighter in bout.Fighters)
        {
            if (fighter.Player is { } player)
            {
                var foes = bout.Fighters.Where(other => other.Side != fighter.Side);
                foreach (var foe in foes) Realm.Get<PartyAnswers>().RemoveOpponent(player, foe.Name);
                Bring(player, CornerOf(fighter));
            }
            else
            {
                // Similar to what the smith sells to players of this level.
                var tier = level switch { < 10 => 1, < 100 => 2, _ => 3 };
                var outfit = ItemList.Outfit(fighter.ClassData.Id, tier, level: (byte)Math.Min(9, level / 5));
                fighter.SimulatedPerson = new(World.NextIndex(), Dock, place: default, direction: 0, fighter.Name, fighter.ClassData, outfit)
                {
                    Level = level, Speed = WalkAnswers.RUN, IsControlled = true,
                };
                PlaceInCorner(fighter);
            }
        }
        return true;
    }

    /// <summary>Warps a spectator into the ring. From outside the rail, the fight would be at the edge of the screen.</summary>
    public void AddSpectator(Session player) => Bring(player, new("", Dock.Find("Ring")!.Value.Place + new Vector2(3, -3), Direction: 315, Radius: 0));

    void Bring(Session player, Mark mark)
    {
        _guests[player] = new(player.Character.World, player.Person!.Place);
        World.Warp(player, EventMaps.DRY_DOCK, mark.Place, mark.Direction);
    }

    Fighter? FighterOf(Being being) => _isOver ? null : Bout?.Fighters.FirstOrDefault(fighter => fighter.Person == being);
    Mark CornerOf(Fighter fighter) => Dock.Marks.FindAll(static mark => mark.Name == "Corner")[fighter.Side];

    void Welcome(Session player)
    {
        if (!_guests.TryGetValue(player, out var guest) || Bout is not { } bout || _isOver) return;
        if (_start == double.MaxValue) _start = Realm.Now + COUNTDOWN;
        if (HasStarted)
        {
            player.ShowClock((uint)Math.Max(1, _end - Realm.Now));
            // The player may have arrived after the start. OnSeen never reports the player's own character.
            if (FighterOf(player.Person!) is { } own) Mark(player, own);
        }
        else player.CountDown(EventTexts.BEGINS, (uint)Math.Ceiling(_start - Realm.Now));
        if (!guest.HasArrived) bout.SendStart(player);
        guest.HasArrived = true;
        bout.SendScore(player);
    }

    bool HasStarted => _end < double.MaxValue;

    void Start(Bout bout)
    {
        _end = Realm.Now + bout.Seconds;
        foreach (var player in _guests.Keys)
        {
            player.ShowClock((uint)bout.Seconds);
            bout.SendScore(player);
            foreach (var fighter in bout.Fighters.Where(static fighter => fighter.Person is not null)) Mark(player, fighter);
        }
    }

    /// <summary>Shows a fighter's side to a viewer. Once the fight has started, a click attacks fighters of the other side.</summary>
    void Mark(Session viewer, Fighter fighter) =>
        viewer.ShowSide(fighter.Index, fighter.Side, isFoe: HasStarted && Bout!.SideOf(viewer) == 1 - fighter.Side);

    void UpdateFight()
    {
        if (Bout is not { } bout || _isOver || Realm.Now < _start) return;
        if (!HasStarted) Start(bout);
        if (Realm.Now >= _end)
        {
            End(LeaderOf(bout));
            return;
        }
        foreach (var fighter in bout.Fighters)
        {
            if (fighter.SimulatedPerson is not { IsDead: false } figure || figure.NextActionTime > Realm.Now || figure.IsStunned()) continue;
            figure.NextActionTime = Realm.Now + REACTION;
            var foes = bout.Fighters.Where(other => other.Side != fighter.Side).Select(static other => other.Person).OfType<Person>();
            if (foes.Where(static foe => !foe.IsDead).MinBy(figure.DistanceTo) is { } nearest) Realm.Get<Companions>().Engage(figure, nearest, SKILL_POWER);
            else World.Halt(figure);
        }
    }

    static int? LeaderOf(Bout bout)
    {
        if (bout.Score[0] == bout.Score[1]) return null;
        return bout.Score[0] > bout.Score[1] ? 0 : 1;
    }

    void HandleDeath(Fighter fighter)
    {
        var bout = Bout!;
        var other = 1 - fighter.Side;
        var victim = fighter.Person;
        bout.Score[other]++;
        foreach (var player in _guests.Keys) bout.SendScore(player);
        if (bout.Score[other] >= bout.Goal) End(other);
        else Realm.Later(REVIVAL_DELAY, () =>
        {
            if (Bout != bout || _isOver) return;
            // Players may think that the first death ends the match.
            if (bout.Goal is { } goal && bout.Score.Sum() == 1)
                foreach (var player in _guests.Keys) player.Tell(T("Each fall is a point, and {0} points win the match.", goal));
            PlaceInCorner(fighter);
            // In a fight of two, the winner of a round also starts the next one with full health.
            if (bout.Fighters.Count == 2 && bout.Fighters.Single(one => one != fighter).Person is { } winner) Refresh(winner);
        });
        Realm.Later(DEFEAT_DELAY, () =>
        {
            if (Bout != bout || !_isOver || fighter.Player is not { } player) return;
            // Does not apply to players who have revived since.
            if (player.Person == victim && _guests.TryGetValue(player, out var guest)) SendHome(player, guest);
        });
    }

    void Refresh(Person person)
    {
        World.Heal(person, person.MaxLife);
        for (var bar = CharacterSheet.MANA; bar <= CharacterSheet.STAMINA; bar++) CharacterSheet.Fill(person, bar, CharacterSheet.MaxOf(person, bar));
    }

    void PlaceInCorner(Fighter fighter)
    {
        var corner = CornerOf(fighter);
        if (fighter.Player is { } player) World.Warp(player, EventMaps.DRY_DOCK, corner.Place, corner.Direction, PacketCode.RESPAWN);
        if (fighter.SimulatedPerson is not { } figure) return;
        World.Remove(figure);
        figure.TemporaryBuffs.Clear();
        Array.Clear(figure.MissingPoints);
        figure.Life = figure.MaxLife;
        figure.Direction = corner.Direction;
        figure.NextActionTime = Realm.Now + ROUND_DELAY;
        // Several fighters of a side spread around its corner.
        var reach = Bout!.Fighters.Count > 2 ? 2.5f : 0;
        World.Spawn(World.PlaceRandomly(figure, corner.Place, reach));
    }

    /// <summary>Ends a player's fight at once. Returns false if there is none.</summary>
    public bool EndFight(Session player, bool isWon)
    {
        if (Bout?.SideOf(player) is not { } side || _isOver) return false;
        End(isWon ? side : 1 - side);
        return true;
    }

    void LeaveRing(Session player)
    {
        if (!_guests.ContainsKey(player) || Bout is not { } bout) return;
        if (!_isOver && bout.SideOf(player) is { } side) End(1 - side);
        _guests.Remove(player);
        if (_guests.Count == 0) Clear();
    }

    void End(int? winner)
    {
        var bout = Bout!;
        _isOver = true;
        bout.ApplyResult(winner);
        foreach (var fighter in bout.Fighters) Tally.Of(Realm, fighter.Player?.Character, fighter.Name).Count(isWon: fighter.Side == winner);
        foreach (var player in _guests.Keys)
        {
            player.Foes.Clear();
            bout.SendEnd(player, winner);
        }
        foreach (var fighter in bout.Fighters)
        {
            if (fighter.SimulatedPerson is { } figure) World.Halt(figure);
            // Ends the hostility and removes the coloured rings.
            if (fighter.Person is { } person) World.SendToViewers(person, PacketCode.PVP, static packet => packet.AddBool(false).AddBool(false));
            // While a player is being warped, the client keeps the player's character with its coloured ring.
            else if (fighter.Player is { } player) player.Send(PacketCode.PVP, packet => packet.AddUInt32(player.Index).AddBool(false).AddBool(false));
        }
        Realm.Later(END_DELAY, () => { if (Bout == bout) Clear(); });
    }

    void SendHome(Session player, Guest guest)
    {
        player.ShowClock(null);
        World.Warp(player, guest.Map, guest.Place, code: player.Person is { IsDead: true } ? PacketCode.RESPAWN : PacketCode.WARP);
    }

    void Clear()
    {
        var fighters = Bout!.Fighters;
        var guests = _guests.ToArray();
        Bout = null;
        _guests.Clear();
        foreach (var (player, guest) in guests) SendHome(player, guest);
        foreach (var fighter in fighters)
            if (fighter.SimulatedPerson is { } figure) World.Remove(figure);
    }
}
