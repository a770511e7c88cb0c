using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

// Movement of companions. There is no pathfinding: if terrain blocks the straight path, a follower takes the player's trail.
partial class Companions
{
    /// <summary>Cells around a player within which its followers fight.</summary>
    public const float SIGHT = 12;

    /// <summary>Cells within which a follower is near enough to stand still.</summary>
    const float NEAR = 3.2f;

    /// <summary>Cells beyond which a follower is off the screen, and is teleported to its player.</summary>
    const float FAR_BEHIND = 24;

    /// <summary>Cells from a player's body to each follower.</summary>
    const float BEHIND = 2.2f;

    /// <summary>The directions from a player to each follower, in degrees from where the player faces.</summary>
    static readonly float[] s_turns = [130, 230, 180, 80, 280];

    /// <summary>The degrees to add when that place is blocked or occupied.</summary>
    static readonly float[] s_detours = [0, 180, 155, 205, 90, 270, 45, 315];

    /// <summary>The most places in a player's trail.</summary>
    const int TRAIL = 60;

    readonly Dictionary<Session, List<Vector2>> _trails = [];

    /// <summary>Teleports a player's followers to the player, if they can enter the map. Dead ones come after they have revived.</summary>
    public void SummonFollowers(Session player)
    {
        if (player.Person is not { } leader || !OpenMaps.Contains(leader.Map.Number)) return;
        foreach (var person in Following(player).Where(static person => !person.IsDead)) Bring(person, leader.Map, PlaceOf(person, leader), 1);
    }

    void Bring(Person person, Map map, Vector2 near, float reach = NEAR)
    {
        World.Remove(person);
        person.WalkTo(null);
        person.Map = map;
        person.State = PlayerState.Normal;
        World.Spawn(World.PlaceRandomly(person, near, reach));
    }

    void NoteTrail(Person leader)
    {
        if (!_trails.TryGetValue(leader.Player!, out var trail))
        {
            trail = [];
            _trails[leader.Player!] = trail;
        }
        if (trail is [.., var last] && Vector2.Distance(last, leader.Place) < 0.7f) return;
        trail.Add(leader.Place);
        if (trail.Count > TRAIL) trail.RemoveAt(0);
    }

    /// <summary>The place for a follower: near the player, or the player's own place if no other is open.</summary>
    Vector2 PlaceOf(Person person, Person leader)
    {
        var turn = s_turns[Following(leader.Player!).IndexOf(person) % s_turns.Length];
        // Ahead of a walking player; otherwise the follower would stop between two updates.
        var middle = leader.Place + (leader.Target is null ? default : Map.DirectionOf(leader.Direction) * leader.Speed * (float)(2 * THINK_INTERVAL));
        return s_detours.Select(detour => middle + Map.DirectionOf(leader.Direction + turn + detour) * (BEHIND + leader.Radius))
            .Where(place => leader.Map.IsClear(leader.Place, place)).DefaultIfEmpty(leader.Place)
            // The first place with enough room, or else the least crowded one.
            .MaxBy(place => MathF.Min(0, World.SpaceAt(person, place)));
    }

    /// <summary>The free place that is nearest to a guard's post.</summary>
    Vector2 StandAt(Person person, Vector2 post) =>
        Enumerable.Range(0, 12).Select(step => post + MathF.Sqrt(step) * Map.Spiral(step))
            .FirstOrDefault(place => person.Map.IsClear(person.Place, place) && !IsTaken(person, place), post);

    /// <summary>Whether another companion stands there or is walking there.</summary>
    bool IsTaken(Person person, Vector2 place) => _orders.Keys.Any(other => other != person && other.Map == person.Map && !other.IsDead
        && Vector2.Distance(other.Target ?? other.Place, place) < person.Radius + other.Radius);

    void KeepUp(Person person, Person leader)
    {
        var place = PlaceOf(person, leader);
        var distance = person.DistanceTo(leader);
        var mayStay = leader.Target is null && (World.SpaceAt(person, person.Place) >= 0 || Vector2.Distance(person.Place, place) < 0.3f);
        var hasOwnPlace = place != leader.Place;
        if (distance < NEAR + leader.Radius && (mayStay || !hasOwnPlace))
        {
            // A follower nearby may finish its walk, unless it would end inside the player.
            if (person.Target is { } goal && Vector2.Distance(goal, leader.Place) < person.Radius + leader.Radius) World.Halt(person);
            return;
        }
        if (Approach(person, place)) return;
        var trail = _trails.GetValueOrDefault(leader.Player!) ?? [];
        var seen = trail.FindLastIndex(step => person.Map.IsClear(person.Place, step));
        // If the trail does not help either, the follower is teleported.
        if (seen < 0 || Vector2.Distance(person.Place, trail[seen]) < 0.1f) Bring(person, leader.Map, place, 1);
        else Approach(person, trail[seen]);
    }

    bool Approach(Person person, Vector2 place)
    {
        if (!person.Map.IsClear(person.Place, place)) return false;
        person.State = PlayerState.Normal;
        var next = World.NextWaypoint(person, place);
        if (person.Target != next) World.Go(person, next);
        return true;
    }
}
