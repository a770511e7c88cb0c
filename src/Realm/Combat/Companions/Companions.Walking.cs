using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

// How companions keep up. There is no pathfinding: a follower that has lost sight of its player walks where the player has walked.
partial class Companions
{
    /// <summary>Cells around a player within which its followers fight.</summary>
    public const float SIGHT = 12;

    /// <summary>Cells within which a follower is near enough to stand still.</summary>
    const float NEAR = 3.2f;

    /// <summary>Cells beyond which a follower is brought to its player at once, because nobody sees it.</summary>
    const float FAR_BEHIND = 24;

    /// <summary>Cells from a player's body to each follower.</summary>
    const float BEHIND = 2.2f;

    /// <summary>The degrees by which followers fan out behind a player, one after another.</summary>
    static readonly float[] s_turns = [130, 230, 180, 80, 280];

    /// <summary>The degrees by which a follower then turns aside, where its place is closed or taken.</summary>
    static readonly float[] s_detours = [0, 180, 155, 205, 90, 270, 45, 315];

    /// <summary>So many places are remembered where a player has walked.</summary>
    const int TRAIL = 60;

    readonly Dictionary<Session, List<Vector2>> _trails = [];

    /// <summary>Brings a player's followers to its side at once, if they may come there. The fallen come as soon as they are up.</summary>
    public void Gather(Session player)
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
        World.Spawn(World.Settle(person, near, reach));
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

    /// <summary>Where a follower stands: behind the player, or on the player's own place where no other is open.</summary>
    Vector2 PlaceOf(Person person, Person leader)
    {
        var turn = s_turns[Following(leader.Player!).IndexOf(person) % s_turns.Length];
        // Followers aim at where the player will be, or they would stop between any two thoughts.
        var middle = leader.Place + (leader.Target is null ? default : Map.Towards(leader.Direction) * leader.Speed * (float)(2 * THOUGHT));
        return s_detours.Select(detour => middle + Map.Towards(leader.Direction + turn + detour) * (BEHIND + leader.Body))
            .Where(place => leader.Map.IsClear(leader.Place, place)).DefaultIfEmpty(leader.Place)
            // All places with room are equally good, so the first of them is taken, or else the least crowded.
            .MaxBy(place => MathF.Min(0, World.RoomAt(person, place)));
    }

    /// <summary>Where somebody guards a post: on the post itself, or beside it when others stand there already.</summary>
    Vector2 StandAt(Person person, Vector2 post) =>
        Enumerable.Range(0, 12).Select(step => post + MathF.Sqrt(step) * Map.Spiral(step))
            .FirstOrDefault(place => person.Map.IsClear(person.Place, place) && !IsTaken(person, place), post);

    /// <summary>Whether another of those who have orders stands there, or is on the way there.</summary>
    bool IsTaken(Person person, Vector2 place) => _orders.Keys.Any(other => other != person && other.Map == person.Map && !other.IsDead
        && Vector2.Distance(other.Target ?? other.Place, place) < person.Body + other.Body);

    void KeepUp(Person person, Person leader)
    {
        var place = PlaceOf(person, leader);
        var distance = person.DistanceTo(leader);
        var mayStay = leader.Target is null && (World.RoomAt(person, person.Place) >= 0 || Vector2.Distance(person.Place, place) < 0.3f);
        var hasOwnPlace = place != leader.Place;
        if (distance < NEAR + leader.Body && (mayStay || !hasOwnPlace))
        {
            // A follower that is near enough may finish its way, unless that would end in the player's body.
            if (person.Target is { } goal && Vector2.Distance(goal, leader.Place) < person.Body + leader.Body) World.Halt(person);
            return;
        }
        if (Approach(person, place)) return;
        var trail = _trails.GetValueOrDefault(leader.Player!) ?? [];
        var seen = trail.FindLastIndex(step => person.Map.IsClear(person.Place, step));
        // Where even the trail leads no further, the follower appears beside its player.
        if (seen < 0 || Vector2.Distance(person.Place, trail[seen]) < 0.1f) Bring(person, leader.Map, place, 1);
        else Approach(person, trail[seen]);
    }

    bool Approach(Person person, Vector2 place)
    {
        if (!person.Map.IsClear(person.Place, place)) return false;
        person.State = PlayerState.Normal;
        var next = World.Around(person, place);
        if (person.Target != next) World.Go(person, next);
        return true;
    }
}
