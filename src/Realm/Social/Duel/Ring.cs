using System.Numerics;

namespace Talveria.Realm;

/// <summary>
/// The ring of the Dry Dock, where duels and wars are fought, one at a time. Players are brought there, and afterwards back to where
/// they stood. Whoever falls gets up again in the own corner; whoever leaves has lost.
/// </summary>
sealed class Ring : Answers
{
    /// <summary>The level of the town's people when they fight only to be watched.</summary>
    public const int SHOW_LEVEL = 120;

    /// <summary>Seconds before the first round.</summary>
    const double COUNTDOWN = 5;

    /// <summary>Seconds that one of the realm's own waits in the corner before a round.</summary>
    const double SALUTE = 2.5;

    /// <summary>Seconds between two decisions of one of the realm's own.</summary>
    const double REACTION = 0.3;

    /// <summary>Seconds after which a fallen fighter gets up for the next round.</summary>
    const double REST = 3;

    /// <summary>
    /// Seconds after which a player who has fallen in the last round is brought home, before the world would wake the player in town.
    /// </summary>
    const double DEFEAT = 4.5;

    /// <summary>The power of every skill of the realm's own people here, so that nobody meets a harder foe than others do.</summary>
    const int EVEN_POWER = 150;

    /// <summary>Seconds between the end of a fight and the way home, in which the players see the banner.</summary>
    const double APPLAUSE = 7;

    /// <summary>A player who was brought here, and from where.</summary>
    sealed class Guest(ushort map, Vector2 place)
    {
        public ushort Map => map;
        public Vector2 Place => place;
        public bool HasCome { get; set; }
        public bool KnowsRule { get; set; }
    }

    readonly Dictionary<Session, Guest> _guests = [];

    /// <summary>When the first round begins; double.MaxValue until a player has come.</summary>
    double _start;

    /// <summary>When the time is up; double.MaxValue until the first round has begun.</summary>
    double _end;

    /// <summary>The fight is decided, and only the applause is left of it.</summary>
    bool _isOver;

    public Ring(PracticeRealm realm) : base(realm)
    {
        EachStep(Fight);
        Entered(Welcome, Turn.Last);
        Seen((player, being) => { if (FighterOf(being) is { } fighter) Mark(player, fighter); });
        Died((victim, _) => { if (FighterOf(victim) is { } fighter) Fall(fighter); });
        Warped(player => { if (player.Character.World != Grounds.DRY_DOCK) LeaveRing(player); });
        Left(LeaveRing);
    }

    /// <summary>The fight for which the ring is taken.</summary>
    public Bout? Bout { get; private set; }

    /// <summary>The fight in the ring, as long as others may come and look on.</summary>
    public Bout? Shown => _isOver || Bout is { IsPublic: false } ? null : Bout;

    Map Dock => World.Map(Grounds.DRY_DOCK);

    /// <summary>Whether the ring can call a player, who must be alive and in no event.</summary>
    public bool MayCome(Session player) => player.Person is { IsDead: false } && !Realm.Get<Grounds>().IsAtMatch(player);

    /// <summary>Whether a player fights in the ring just now.</summary>
    public bool HasBout(Session player) => !_isOver && Bout?.SideOf(player) is not null;

    /// <summary>Whether one of the two fights here and the other looks on, so that they can neither harm nor help each other.</summary>
    public bool Parts(Being one, Being other)
    {
        return Bout is { } bout && one.Map == Dock && Fights(one) != Fights(other);

        bool Fights(Being being) => bout.Fighters.Any(fighter => fighter.Person == ((being as Creature)?.Master ?? being));
    }

    /// <summary>Tells a player, once, why a blow or a spell has no effect here.</summary>
    public void Explain(Session player)
    {
        if (!_guests.TryGetValue(player, out var guest) || guest.KnowsRule) return;
        guest.KnowsRule = true;
        player.Tell(T("Those who fight and those who look on can neither harm nor help each other."));
    }

    /// <summary>Why a fight does not begin for a player who wants it.</summary>
    public Caption Excuse(Session player)
    {
        if (!MayCome(player)) return T("The Dry Dock calls you only from Saltgate and the lands around it.");
        var isTaken = Bout is not null || Realm.Get<BallMatchAnswers>().Match is not null;
        return isTaken ? T("Others are fighting in the Dry Dock. Try again when they are done.") : T("Your opponent cannot come just now.");
    }

    /// <summary>Begins a fight. False when the ring is taken, or one of the players cannot come.</summary>
    public bool Begin(Bout bout, int level)
    {
        if (Bout is not null || bout.Fighters.Any(fighter => fighter.Player is { } player && !MayCome(player))) return false;
        Bout = bout;
        _isOver = false;
        _start = double.MaxValue;
        _end = double.MaxValue;
        foreach (var fighter in bout.Fighters)
        {
            if (fighter.Player is { } player)
            {
                var foes = bout.Fighters.Where(other => other.Side != fighter.Side);
                foreach (var foe in foes) Realm.Get<PartyAnswers>().PartWith(player, foe.Name);
                Bring(player, CornerOf(fighter));
            }
            else
            {
                // Much like what a player of the level has from the smith.
                var tier = level switch { < 10 => 1, < 100 => 2, _ => 3 };
                var outfit = ItemList.Outfit(fighter.ClassData.Id, tier, level: (byte)Math.Min(9, level / 5));
                fighter.Figure = new(World.NextIndex(), Dock, place: default, direction: 0, fighter.Name, fighter.ClassData, outfit)
                {
                    Level = level, Speed = WalkAnswers.RUN, IsBusy = true,
                };
                Raise(fighter);
            }
        }
        return true;
    }

    /// <summary>Brings a spectator, who stands on the sand: from outside the rail the fight would lie at the edge of the picture.</summary>
    public void Watch(Session player) => Bring(player, new("", Dock.Find("Ring")!.Value.Place + new Vector2(3, -3), Direction: 315, Reach: 0));

    void Bring(Session player, Mark mark)
    {
        _guests[player] = new(player.Character.World, player.Person!.Place);
        World.Warp(player, Grounds.DRY_DOCK, mark.Place, mark.Direction);
    }

    Fighter? FighterOf(Being being) => _isOver ? null : Bout?.Fighters.FirstOrDefault(fighter => fighter.Person == being);
    Mark CornerOf(Fighter fighter) => Dock.Marks.FindAll(static mark => mark.Name == "Corner")[fighter.Side];

    void Welcome(Session player)
    {
        if (!_guests.TryGetValue(player, out var guest) || Bout is not { } bout || _isOver) return;
        if (_start == double.MaxValue) _start = Realm.Now + COUNTDOWN;
        if (HasStarted) player.ShowClock((uint)Math.Max(1, _end - Realm.Now));
        else player.CountDown(EventTexts.BEGINS, (uint)Math.Ceiling(_start - Realm.Now));
        if (!guest.HasCome) bout.SendStart(player);
        guest.HasCome = true;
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

    /// <summary>Shows a viewer the side of a fighter. From the start on, a click strikes those of the other side.</summary>
    void Mark(Session viewer, Fighter fighter) =>
        viewer.ShowSide(fighter.Index, fighter.Side, isFoe: HasStarted && Bout!.SideOf(viewer) == 1 - fighter.Side);

    void Fight()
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
            if (fighter.Figure is not { IsDead: false } figure || figure.Next > Realm.Now || figure.IsStunned()) continue;
            figure.Next = Realm.Now + REACTION;
            var foes = bout.Fighters.Where(other => other.Side != fighter.Side).Select(static other => other.Person).OfType<Person>();
            if (foes.Where(static foe => !foe.IsDead).MinBy(figure.DistanceTo) is { } nearest) Realm.Get<Companions>().Engage(figure, nearest, EVEN_POWER);
            else World.Halt(figure);
        }
    }

    static int? LeaderOf(Bout bout)
    {
        if (bout.Score[0] == bout.Score[1]) return null;
        return bout.Score[0] > bout.Score[1] ? 0 : 1;
    }

    void Fall(Fighter fighter)
    {
        var bout = Bout!;
        var other = 1 - fighter.Side;
        var fallen = fighter.Person;
        bout.Score[other]++;
        foreach (var player in _guests.Keys) bout.SendScore(player);
        if (bout.Score[other] >= bout.Goal) End(other);
        else Realm.Later(REST, () =>
        {
            if (Bout != bout || _isOver) return;
            // After the first fall players wonder whether that was all.
            if (bout.Goal is { } goal && bout.Score.Sum() == 1)
                foreach (var player in _guests.Keys) player.Tell(T("Each fall is a point, and {0} points win the match.", goal));
            Raise(fighter);
            // In a fight of two, each round begins afresh for both.
            if (bout.Fighters.Count == 2 && bout.Fighters.Single(one => one != fighter).Person is { } winner) Refresh(winner);
        });
        Realm.Later(DEFEAT, () =>
        {
            if (Bout != bout || !_isOver || fighter.Player is not { } player) return;
            // A player who has got up since may have fallen again just now, and still has to lie for a while.
            if (player.Person == fallen && _guests.TryGetValue(player, out var guest)) SendHome(player, guest);
        });
    }

    void Refresh(Person person)
    {
        World.Heal(person, person.MaxLife);
        for (var bar = Sheet.MANA; bar <= Sheet.STAMINA; bar++) Sheet.Fill(person, bar, Sheet.Most(person, bar));
    }

    void Raise(Fighter fighter)
    {
        var corner = CornerOf(fighter);
        if (fighter.Player is { } player) World.Warp(player, Grounds.DRY_DOCK, corner.Place, corner.Direction, PacketCode.RESPAWN);
        if (fighter.Figure is not { } figure) return;
        World.Remove(figure);
        figure.Spells.Clear();
        Array.Clear(figure.Spent);
        figure.Life = figure.MaxLife;
        figure.Direction = corner.Direction;
        figure.Next = Realm.Now + SALUTE;
        // Where a side has several fighters, they stand around their corner.
        var reach = Bout!.Fighters.Count > 2 ? 2.5f : 0;
        World.Spawn(World.Settle(figure, corner.Place, reach));
    }

    /// <summary>Ends a fight of the player's own at once; false when there is none.</summary>
    public bool Decide(Session player, bool isWon)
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
        bout.Settle(winner);
        foreach (var fighter in bout.Fighters) Tally.Of(Realm, fighter.Player?.Character, fighter.Name).Count(isWon: fighter.Side == winner);
        foreach (var player in _guests.Keys)
        {
            player.Foes.Clear();
            bout.SendEnd(player, winner);
        }
        foreach (var fighter in bout.Fighters)
        {
            if (fighter.Figure is { } figure) World.Halt(figure);
            // From now on nobody is a foe, or stands in a coloured ring.
            if (fighter.Person is { } person) World.Tell(person, PacketCode.PVP, static packet => packet.AddBool(false).AddBool(false));
            // A player who is being warped stands nowhere yet, but the game keeps the own figure, and the sign with it.
            else if (fighter.Player is { } player) player.Send(PacketCode.PVP, packet => packet.AddUInt32(player.Index).AddBool(false).AddBool(false));
        }
        Realm.Later(APPLAUSE, () => { if (Bout == bout) Clear(); });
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
            if (fighter.Figure is { } figure) World.Remove(figure);
    }
}
