using System.Numerics;
using Talveria.Client.Combat;

namespace Talveria.Realm;

// The realm's own people in the war: the crew goes with the player, guards keep to their beacons, and raiders come for the others.
partial class FiveBeaconsAnswers
{
    /// <summary>Seconds between two raids.</summary>
    const int RAID = 45;

    /// <summary>Seconds that a raider needs for an obelisk: enough for the player to come back from the next beacon and stop it.</summary>
    const int RAZING = 40;

    /// <summary>Seconds between two raids on the player's guild: enough for it to gain more beacons than it loses.</summary>
    const int REPRISAL = 3 * RAID;

    /// <summary>Cells around its post within which somebody fights.</summary>
    const float WATCH = 9;

    sealed class Soldier(Person person, Guild guild, Beacon? beacon)
    {
        public Person Person => person;
        public Guild Guild => guild;

        /// <summary>The beacon to which a rival is sent; none for the player's crew.</summary>
        public Beacon? Beacon => beacon;

        /// <summary>The place that it holds at a beacon.</summary>
        public Vector2? Post { get; set; }
    }

    readonly List<Soldier> _fighters = [];
    int _seconds;

    Companions Companions => field ??= Realm.Get<Companions>();

    Guild? GuildOf(Person person) =>
        person.Player is { } player && player == Match?.Player ? _own : _fighters.Find(fighter => fighter.Person == person)?.Guild;

    void Muster(Match match)
    {
        _seconds = 0;
        foreach (var member in Keeper.Muster(match.Player, _own))
            Companions.Follow(Enlist(match, _own, member, null, match.Map.Start.Place), match.Player);
        var guards = match.Scale(1);
        foreach (var beacon in _beacons)
        {
            if (beacon.Holder is not { } holder) continue;
            for (var i = 0; i < guards; i++) Dispatch(match, holder, beacon, Before(match, beacon, 3));
        }
    }

    Person Enlist(Match match, Guild guild, Member member, Beacon? beacon, Vector2 place)
    {
        var person = match.Guest(member.Name, member.ClassData, place, beacon is null ? 3 : 1);
        _fighters.Add(new(person, guild, beacon));
        return person;
    }

    /// <summary>
    /// Sends somebody of a rival guild to a beacon, if it has anybody left. Healers go last, for a healer alone holds out for minutes.
    /// </summary>
    void Dispatch(Match match, Guild guild, Beacon beacon, Vector2 place)
    {
        var free = guild.Members.FindAll(member => !member.IsCharacter && !_fighters.Exists(fighter => member.Is(fighter.Person)));
        if (free.MinBy(IsHealer) is { } sent) Enlist(match, guild, sent, beacon, place);
    }

    static bool IsHealer(Member member) => SkillInfo.OfClass(member.ClassData.Id).Any(static skill => skill.Shape == SkillShape.Heal);

    /// <summary>A place on the street that leads to a beacon.</summary>
    static Vector2 Before(Match match, Beacon beacon, float cells) =>
        beacon.Mark.Place + Vector2.Normalize(match.Map.Start.Place - beacon.Mark.Place) * cells;

    /// <summary>Friend and foe stand in rings of their colours, and a click strikes the foe.</summary>
    void ShowSide(Session player, Being being)
    {
        if (player != Match?.Player || being is not Person person || GuildOf(person) is not { } guild) return;
        player.ShowSide(person.Index, guild == _own ? FightSigns.BLUE : FightSigns.RED, isFoe: guild != _own);
    }

    void Lead(Match match)
    {
        _seconds++;
        if (_seconds % RAID == 0) Raid(match);
        // The crew fights with the player for a beacon that is not yet theirs, or that raiders have come for.
        var near = BeaconAt(match.Person);
        var isContested = near is not null && (near.Holder != _own || _fighters.Exists(fighter => fighter.Beacon == near));
        var contested = isContested ? near : null;
        foreach (var (place, fighter) in _fighters.Where(static fighter => !fighter.Person.IsDead).Index().ToArray())
        {
            // The crew finds its way only behind the player, so it takes its posts once it stands on the square.
            var beacon = fighter.Beacon ?? (BeaconAt(fighter.Person) == contested ? contested : null);
            if (beacon is not null) Order(match, fighter, beacon, place);
            else if (fighter.Post is not null)
            {
                fighter.Post = null;
                Companions.Follow(fighter.Person, match.Player);
            }
        }
    }

    /// <summary>A raid goes for a beacon that nobody holds, and now and then for one of the player's guild.</summary>
    void Raid(Match match)
    {
        // Raiders spare the beacon where the player is lighting the pedestals, lest it be lost again as soon as it is taken.
        var unguarded = _beacons.FindAll(beacon => beacon != BeaconAt(match.Person) && !_fighters.Exists(fighter => fighter.Beacon == beacon));
        var reprisal = _seconds % REPRISAL == 0 ? unguarded.Find(beacon => beacon.Holder == _own) : null;
        if ((reprisal ?? unguarded.Find(static beacon => beacon.Holder is null)) is not { } goal) return;
        var guild = _rivals.MinBy(Held)!;
        Dispatch(match, guild, goal, Before(match, goal, 8));
        if (goal == reprisal) match.Player.Warn(T("{0} march on {1}, which is yours. Go back, or it falls!", guild.Name, goal.Name));
        else match.Player.Tell(T("{0} march on {1}.", guild.Name, goal.Name));
    }

    /// <summary>Lets somebody fight at a beacon, light its pedestals or, for a rival guild, break its obelisk.</summary>
    /// <param name="turn">Spreads those who come together over the pedestals.</param>
    void Order(Match match, Soldier fighter, Beacon beacon, int turn)
    {
        var person = fighter.Person;
        var guild = fighter.Guild;
        var post = ChoosePost();
        if (post != fighter.Post)
        {
            fighter.Post = post;
            Companions.Post(person, match.Map, post, WATCH, IsFoe);
        }
        if (World.Near<Being>(match.Map, post, WATCH).Exists(IsFoe) || person.IsStunned()) return;
        if (Vector2.Distance(person.Place, post) > 1.2f)
        {
            if (person.Target is null && match.Map.IsClear(person.Place, post)) World.Go(person, World.Around(person, post));
        }
        else if (guild != _own && beacon.Holder != guild && beacon.Obelisk is { } obelisk) Raze(person, obelisk);

        Vector2 ChoosePost()
        {
            var dark = beacon.Obelisk is null ? beacon.Pedestals.FindAll(pedestal => !pedestal.BurnsFor(guild)) : [];
            if (dark.Count == 0) return Before(match, beacon, 2.5f);
            var places = dark.ConvertAll(pedestal => Vector2.Lerp(pedestal.Place, beacon.Mark.Place, 0.25f));
            // Nobody leaves a pedestal before it burns.
            return fighter.Post is { } own && places.Contains(own) ? own : places[turn % places.Count];
        }

        bool IsFoe(Being other)
        {
            if (other is Person someone) return GuildOf(someone) != guild;
            return guild == _own && beacon.Holder != _own && other == beacon.Obelisk;
        }
    }

    /// <summary>Strikes an obelisk once. A raider takes the same time for it whatever the player's strength.</summary>
    void Raze(Person raider, Creature obelisk)
    {
        var blows = Realm.Get<Blows>();
        blows.Swing(raider, obelisk);
        blows.Wound(raider, obelisk, obelisk.MaxLife / RAZING + 1, DamageData.TYPE_NORMAL);
    }
}
