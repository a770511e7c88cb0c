using System.Numerics;

namespace Talveria.Realm;

/// <summary>
/// Simulated players who fight for somebody. A follower stays near a player, also through gates, and attacks the player's enemies. A guard
/// defends a post against the enemies that its orders define. Followers heal and buff the player's group, guards only themselves.
/// </summary>
sealed partial class Companions : Answers
{
    const double THINK_INTERVAL = 0.25;

    sealed class Orders(Vector2 post, float reach, Func<Being, bool>? isFoe)
    {
        public Vector2 Post { get; } = post;
        public float Reach { get; } = reach;

        /// <summary>Selects the enemies of a guard. Null for a follower, which fights monsters that attack its group.</summary>
        public Func<Being, bool>? IsFoe { get; } = isFoe;

        /// <summary>The person's own level, while it fights at the level of a player.</summary>
        public int? Level { get; set; }

        /// <summary>The enemy that is attacked before all others.</summary>
        public Being? PriorityTarget { get; set; }
        public double NextSupportTime { get; set; }
    }

    readonly OrderedDictionary<Person, Orders> _orders = [];

    public Companions(PracticeRealm realm) : base(realm)
    {
        Every(1, Refresh);
        Every(THINK_INTERVAL, Think);
        OnEntered(player =>
        {
            _trails.Remove(player);
            SummonFollowers(player);
        }, HookOrder.World);
        OnLeft(player =>
        {
            _trails.Remove(player);
            Following(player).ForEach(Dismiss);
        });
        OnDeed((player, deed) =>
        {
            if (deed.Kind != Deed.LEVEL) return;
            foreach (var (person, _) in _orders.Where(one => one.Key.FollowedPlayer == player && one.Value.Level is not null)) SetLevel(person, level: deed.Id);
        });
        OnAttack((attacker, victim) =>
        {
            if (attacker is Person { Player: { } player } && AttackResolver.IsMonster(victim)) SetPriorityTarget(player, victim);
        });
    }

    /// <summary>The maps that followers can enter. While their player is on another map, they wait.</summary>
    public HashSet<ushort> OpenMaps { get; } = [World.TOWN, World.HUNTING_GROUND, World.SNOW, EventMaps.PROVING_DEEP];

    AttackResolver AttackResolver => field ??= Realm.Get<AttackResolver>();

    /// <summary>Whether a person is a simulated player with nothing to do.</summary>
    public static bool IsFree(Person person) => person is { Player: null, IsControlled: false, IsDead: false };

    /// <summary>Makes a person follow a player and fight for that player.</summary>
    public void Follow(Person person, Session player) => Enlist(person, player, new(post: default, SIGHT, isFoe: null));

    /// <summary>Like <see cref="Follow"/>, but the person also fights at the player's level until it is dismissed.</summary>
    public void Join(Person person, Session player)
    {
        Enlist(person, player, new(post: default, SIGHT, isFoe: null) { Level = person.Level });
        SetLevel(person, player.Character.Level);
    }

    /// <summary>A person's own level, also while it fights at the level of a player.</summary>
    public int LevelOf(Person person) => _orders.GetValueOrDefault(person)?.Level ?? person.Level;

    void SetLevel(Person person, int level)
    {
        person.Level = level;
        World.SendToViewers(person, PacketCode.VIEWPORT_LEVEL, packet => packet.AddInt32(level));
        World.Heal(person, person.MaxLife);
    }

    /// <summary>Makes a person guard a place and fight enemies within reach of it. A second call moves the post.</summary>
    /// <param name="heals">Whether it also heals and buffs itself.</param>
    public void AssignPost(Person person, Map map, Vector2 place, float reach, Func<Being, bool> isFoe, bool heals = true, Being? priorityTarget = null)
    {
        Enlist(person, null, new(place, reach, isFoe) { NextSupportTime = heals ? 0 : double.PositiveInfinity, PriorityTarget = priorityTarget });
        if (person.Map != map) Bring(person, map, place);
    }

    /// <summary>Ends a person's orders and teleports it to town.</summary>
    public void Dismiss(Person person)
    {
        if (!_orders.Remove(person, out var orders)) return;
        if (orders.Level is { } level) SetLevel(person, level);
        person.FollowedPlayer = null;
        person.IsControlled = false;
        person.NextActionTime = Realm.Now + 2;
        World.Halt(person);
        if (person.Map != World.Town) Bring(person, World.Town, World.Start.Place, 9);
    }

    public List<Person> Following(Session player) => [.. _orders.Keys.Where(person => person.FollowedPlayer == player)];

    /// <summary>The group of a person: a player with all followers, or only the person itself.</summary>
    public List<Person> GroupOf(Person person)
    {
        if ((person.Player ?? person.FollowedPlayer) is not { } player) return [person];
        return player.Person is { } own ? [own, .. Following(player)] : Following(player);
    }

    public void SetPriorityTarget(Session player, Being foe)
    {
        foreach (var (person, orders) in _orders)
            if (person.FollowedPlayer == player) orders.PriorityTarget = foe;
    }

    void Enlist(Person person, Session? player, Orders orders)
    {
        _orders[person] = orders;
        person.FollowedPlayer = player;
        person.IsControlled = true;
        person.NextActionTime = Realm.Now;
        World.Halt(person);
    }

    void Refresh()
    {
        foreach (var person in _orders.Keys)
            if (!person.IsDead) Realm.Get<TemporaryBuffAnswers>().Refresh(person);
    }

    void Think()
    {
        if (_orders.Count == 0) return;
        foreach (var (person, orders) in _orders.ToArray())
        {
            if (person.IsDead) continue;
            if (person.FollowedPlayer?.Person is { } leader) NoteTrail(leader);
            if (person.NextActionTime <= Realm.Now && !person.IsStunned()) Think(person, orders);
        }
    }

    void Think(Person person, Orders orders)
    {
        if (person.FollowedPlayer is null) Guard(person, orders);
        else if (person.FollowedPlayer.Person is { } leader && MayCome(leader.Map)) Escort(person, orders, leader);
        else World.Halt(person);

        bool MayCome(Map map) => map == person.Map || OpenMaps.Contains(map.Number);
    }

    void Guard(Person person, Orders orders)
    {
        if (Help(person, orders) || Fight(person, orders, orders.Post)) return;
        var goal = person.Target ?? person.Place;
        if (Vector2.Distance(goal, orders.Post) > NEAR || IsTaken(person, goal)) Approach(person, StandAt(person, orders.Post));
    }

    void Escort(Person person, Orders orders, Person leader)
    {
        var distance = person.DistanceTo(leader);
        if (distance > FAR_BEHIND)
        {
            Bring(person, leader.Map, leader.Place);
            return;
        }
        var isFighting = distance <= SIGHT && (Help(person, orders) || Fight(person, orders, leader.Place));
        if (!isFighting) KeepUp(person, leader);
    }
}
