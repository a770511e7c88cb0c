using System.Numerics;
using Talveria.Client.Combat;

namespace Talveria.Realm;

// Simulated players in the war. The crew follows the player, guards defend their beacons, and raiders attack other beacons.
partial class FiveBeaconsAnswers
{
    /// <summary>Seconds between two raids.</summary>
    const int RAID_INTERVAL = 45;

    /// <summary>Seconds that a raider needs to break an obelisk. The player can come back from the next beacon in that time.</summary>
    const int RAZE_SECONDS = 40;

    /// <summary>Seconds between two raids on the player's guild: long enough for it to take more beacons than it loses.</summary>
    const int REPRISAL_INTERVAL = 3 * RAID_INTERVAL;

    /// <summary>The radius around its post in which a fighter attacks, in cells.</summary>
    const float GUARD_RADIUS = 9;

    sealed class Soldier(Person person, Guild guild, Beacon? beacon)
    {
        public Person Person => person;
        public Guild Guild => guild;

        /// <summary>The beacon that a rival is sent to. Null for the player's crew.</summary>
        public Beacon? Beacon => beacon;

        /// <summary>Where the fighter is posted at a beacon.</summary>
        public Vector2? Post { get; set; }
    }

    readonly List<Soldier> _fighters = [];
    int _seconds;

    Companions Companions => field ??= Realm.Get<Companions>();

    Guild? GuildOf(Person person) =>
        person.Player is { } player && player == Match?.Player ? _own : _fighters.Find(fighter => fighter.Person == person)?.Guild;

    void PlaceFighters(Match match)
    {
        _seconds = 0;
        foreach (var member in Keeper.TakeCrew(match.Player, _own))
            Companions.Follow(Enlist(match, _own, member, null, match.Map.Start.Place), match.Player);
        var guards = match.Scale(1);
        foreach (var beacon in _beacons)
        {
            if (beacon.Holder is not { } holder) continue;
            for (var i = 0; i < guards; i++) Dispatch(match, holder, beacon, InFrontOf(match, beacon, 3));
        }
    }

    Person Enlist(Match match, Guild guild, Member member, Beacon? beacon, Vector2 place)
    {
        var person = match.SpawnGuest(member.Name, member.ClassData, place, reach: beacon is null ? 3 : 1);
        _fighters.Add(new(person, guild, beacon));
        return person;
    }

    /// <summary>
    /// Sends a free member of a rival guild to a beacon, if there is one. Healers are chosen last, because a healer alone survives for minutes.
    /// </summary>
    void Dispatch(Match match, Guild guild, Beacon beacon, Vector2 place)
    {
        var free = guild.Members.FindAll(member => !member.IsCharacter && !_fighters.Exists(fighter => member.Is(fighter.Person)));
        if (free.MinBy(IsHealer) is { } sent) Enlist(match, guild, sent, beacon, place);
    }

    static bool IsHealer(Member member) => SkillInfo.OfClass(member.ClassData.Id).Any(static skill => skill.Shape == SkillShape.Heal);

    /// <summary>A place in front of a beacon, on the street from the start.</summary>
    static Vector2 InFrontOf(Match match, Beacon beacon, float cells) =>
        beacon.Mark.Place + Vector2.Normalize(match.Map.Start.Place - beacon.Mark.Place) * cells;

    /// <summary>Shows rings in the teams' colours, and makes enemies attackable by click.</summary>
    void ShowSide(Session player, Being being)
    {
        if (player != Match?.Player || being is not Person person || GuildOf(person) is not { } guild) return;
        player.ShowSide(person.Index, guild == _own ? FightDisplay.BLUE : FightDisplay.RED, isFoe: guild != _own);
    }

    void UpdateFighters(Match match)
    {
        _seconds++;
        if (_seconds % RAID_INTERVAL == 0) Raid(match);
        // The crew is needed at the player's beacon if it is not taken yet, or if raiders attack it.
        var near = BeaconAt(match.Person);
        var isContested = near is not null && (near.Holder != _own || _fighters.Exists(fighter => fighter.Beacon == near));
        var contested = isContested ? near : null;
        foreach (var (index, fighter) in _fighters.Where(static fighter => !fighter.Person.IsDead).Index().ToArray())
        {
            // Fighters cannot walk around walls, so the crew follows the player to the beacon before it takes its posts.
            var beacon = fighter.Beacon ?? (BeaconAt(fighter.Person) == contested ? contested : null);
            if (beacon is not null) Order(match, fighter, beacon, index);
            else if (fighter.Post is not null)
            {
                fighter.Post = null;
                Companions.Follow(fighter.Person, match.Player);
            }
        }
    }

    /// <summary>Sends a raider to a beacon that nobody holds, and sometimes to one of the player's guild.</summary>
    void Raid(Match match)
    {
        // Raiders avoid the player's current beacon. Otherwise it would be lost again as soon as it is taken.
        var unguarded = _beacons.FindAll(beacon => beacon != BeaconAt(match.Person) && !_fighters.Exists(fighter => fighter.Beacon == beacon));
        var reprisal = _seconds % REPRISAL_INTERVAL == 0 ? unguarded.Find(beacon => beacon.Holder == _own) : null;
        if ((reprisal ?? unguarded.Find(static beacon => beacon.Holder is null)) is not { } goal) return;
        var guild = _rivals.MinBy(CountHeld)!;
        Dispatch(match, guild, goal, InFrontOf(match, goal, 8));
        if (goal == reprisal) match.Player.Warn(T("{0} march on {1}, which is yours. Go back, or it falls!", guild.Name, goal.Name));
        else match.Player.Tell(T("{0} march on {1}.", guild.Name, goal.Name));
    }

    /// <summary>Makes a fighter defend a beacon, light its pedestals or, for a rival guild, break its obelisk.</summary>
    /// <param name="index">Spreads the fighters over the pedestals.</param>
    void Order(Match match, Soldier fighter, Beacon beacon, int index)
    {
        var person = fighter.Person;
        var guild = fighter.Guild;
        var post = ChoosePost();
        if (post != fighter.Post)
        {
            fighter.Post = post;
            Companions.AssignPost(person, match.Map, post, GUARD_RADIUS, IsFoe);
        }
        if (World.Near<Being>(match.Map, post, GUARD_RADIUS).Exists(IsFoe) || person.IsStunned()) return;
        // Guards stop at some distance from their post, from where they cannot light a pedestal.
        if (Vector2.Distance(person.Place, post) > 1.2f)
        {
            if (person.Target is null && match.Map.IsClear(person.Place, post)) World.Go(person, World.NextWaypoint(person, post));
        }
        else if (guild != _own && beacon.Holder != guild && beacon.Obelisk is { } obelisk) Raze(person, obelisk);

        Vector2 ChoosePost()
        {
            var unlit = beacon.Obelisk is null ? beacon.Pedestals.FindAll(pedestal => !pedestal.BurnsFor(guild)) : [];
            if (unlit.Count == 0) return InFrontOf(match, beacon, 2.5f);
            // Fighters stand beside the pedestal, on the side of the obelisk.
            var places = unlit.ConvertAll(pedestal => Vector2.Lerp(pedestal.Place, beacon.Mark.Place, 0.25f));
            // A fighter stays at a pedestal until all its rings are lit.
            return fighter.Post is { } own && places.Contains(own) ? own : places[index % places.Count];
        }

        bool IsFoe(Being other)
        {
            if (other is Person someone) return GuildOf(someone) != guild;
            return guild == _own && beacon.Holder != _own && other == beacon.Obelisk;
        }
    }

    /// <summary>Attacks an obelisk once. The damage is a share of its health, so that a raider always needs the same time.</summary>
    void Raze(Person raider, Creature obelisk)
    {
        var blows = Realm.Get<AttackResolver>();
        blows.ShowNormalAttack(raider, obelisk);
        blows.DealDamage(raider, obelisk, obelisk.MaxLife / RAZE_SECONDS + 1, DamageData.TYPE_NORMAL);
    }
}
