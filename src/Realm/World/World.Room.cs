using System.Numerics;

namespace Talveria.Realm;

/// <summary>Finds places and paths where beings do not overlap each other or the objects on the map.</summary>
partial class World
{
    /// <summary>Extra space around an NPC, so that players can see and click it.</summary>
    const float NPC_SPACE = 1.6f;

    /// <summary>Puts a being on a random place within reach of another, without overlapping others if possible.</summary>
    public T PlaceRandomly<T>(T being, Vector2 near, float reach) where T : Being
    {
        being.Place = RandomFreePlace(being, near, reach);
        return being;
    }

    /// <summary>Returns a random place within reach of another, where a being overlaps no other if possible.</summary>
    public Vector2 RandomFreePlace(Being being, Vector2 near, float reach)
    {
        var place = being.Map.RandomOpenPlace(near, reach, realm.Random);
        for (var tries = 0; tries < 40 && !HasRoom(being, place); tries++) place = being.Map.RandomOpenPlace(near, reach, realm.Random);
        return place;
    }

    /// <summary>Returns where a character arrives: at a place, or next to it if an NPC or another player is in the way.</summary>
    public Vector2 ArrivalPlace(Character arriving, Map map, Vector2 place)
    {
        Vector2[] players = [.. realm.Playing.Where(other => other.Character != arriving && MapOf(other) == map).Select(PlaceOf)];
        Vector2[] merchants = [.. On(map).Where(static other => other is Creature { Role: not null }).Select(static other => other.Place)];
        return Enumerable.Range(0, 20).Select(step => place + MathF.Sqrt(step) * Talveria.Realm.Map.Spiral(step))
            .FirstOrDefault(IsFree, place);

        bool IsFree(Vector2 near) => map.IsClear(place, near) && !players.Any(other => IsCovered(near - other))
            && !merchants.Any(other => Vector2.Distance(other, near) < 1);

        Map MapOf(Session other) => Find(other)?.Map ?? Map(other.Character.World);
        Vector2 PlaceOf(Session other) => Find(other)?.Place ?? new(other.Character.X, other.Character.Y);

        // The camera looks along a diagonal of the map, so a player close behind another would be hidden.
        static bool IsCovered(Vector2 way) => new Vector2(way.X + way.Y, (way.X - way.Y) / 2).Length() < MathF.Sqrt(2);
    }

    /// <summary>Whether a being can walk straight to a place and stand there. If it overlaps another already, it may step away.</summary>
    public bool CanWalkTo(Being being, Vector2 to) => being.Map.IsClear(being.Place, to, being.Radius) && HasRoom(being, to)
        && Others(being).All(other => Gap(being.Place, to, other) >= MathF.Min(Room(being, other), Gap(being.Place, other)));

    /// <summary>Returns the next point of a walk to a place: beside a large structure that is in the way, or else the place itself.</summary>
    public Vector2 NextWaypoint(Being being, Vector2 to)
    {
        const float MARGIN = 0.5f;

        foreach (var structure in Others(being).Where(static other => other is Creature { Speed: 0, Radius: > 1 }))
        {
            var middle = structure.Place;
            var room = being.Radius + structure.Radius;
            // A walk that would end inside the structure ends at its edge.
            var isInside = to != middle && Vector2.Distance(to, middle) < room;
            var end = isInside ? middle + Vector2.Normalize(to - middle) * room : to;
            var next = end;
            var nearest = Gap(being.Place, end, structure);
            // A being may walk away from a structure that it touches.
            var comesNearer = nearest < being.DistanceTo(structure) - 0.1f;
            if (comesNearer && nearest < structure.Radius + being.Radius / 2)
            {
                var way = end - being.Place;
                var side = Vector2.Normalize(new(-way.Y, way.X));
                var isOtherSide = Vector2.Dot(side, being.Place - middle) < 0;
                next = middle + side * (isOtherSide ? -1 : 1) * (room + MARGIN);
            }
            if (next != to && being.Map.IsClear(being.Place, next) && being.Map.IsClear(next, end)) return next;
        }
        return to;
    }

    bool HasRoom(Being being, Vector2 place) => being.Map.IsOpen(place, being.Radius) && Others(being).All(other => Gap(place, other) >= Room(being, other));

    /// <summary>The space between a being at a place and the nearest other, in cells. Negative if they would overlap, or if an NPC would be hidden.</summary>
    public float SpaceAt(Being being, Vector2 place) => Others(being).Select(other => Gap(place, other) - Room(being, other)).DefaultIfEmpty().Min();

    IEnumerable<Being> Others(Being being) => _beings.Where(other => other != being && other.Map == being.Map && !other.IsDead);

    /// <summary>The least distance between the centres of two beings.</summary>
    static float Room(Being being, Being other) => being.Radius + other.Radius + (other is Creature { Role: not null } ? NPC_SPACE : 0);

    /// <summary>The distance from a place to the centre of a being. A walking being occupies the whole rest of its walk.</summary>
    static float Gap(Vector2 place, Being other)
    {
        var way = (other.Target ?? other.Place) - other.Place;
        var along = way == default ? 0 : Math.Clamp(Vector2.Dot(place - other.Place, way) / way.LengthSquared(), 0, 1);
        return Vector2.Distance(place, other.Place + way * along);
    }

    static float Gap(Vector2 from, Vector2 to, Being other) => Talveria.Realm.Map.PointsAlong(from, to).Min(place => Gap(place, other));
}
