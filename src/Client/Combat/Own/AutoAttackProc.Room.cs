using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>Keeps the own character from stopping inside another player where several want the same, as before a merchant.</summary>
partial class AutoAttackProc
{
    /// <summary>Cells within which another player takes a place.</summary>
    const float ROOM = .8f;

    /// <summary>The longest way to a free place, in cells.</summary>
    const int STEPS_ASIDE = 4;

    /// <summary>On its arrival, the character still has to look whether another player stands there.</summary>
    bool _seeksRoom;

    /// <summary>The character has arrived, and goes on to a free place nearby.</summary>
    bool _isSteppingAside;

    /// <summary>The character has arrived. True when it goes on to a free place nearby, because another player stands there.</summary>
    bool StepsAside(WorldPlayer me, Plan plan)
    {
        if (!_seeksRoom) return false;
        _seeksRoom = false;
        _isSteppingAside = IsTaken(me, me.Position) && FindRoom(me, plan) is { } room && me.FindPath(room, WalkSource.Plan);
        return _isSteppingAside;
    }

    /// <summary>Whether another player stands there. Of two who arrive together, one goes on.</summary>
    static bool IsTaken(WorldPlayer me, Vector3 place)
    {
        foreach (var unit in ViewportManager.UnitList)
        {
            if (unit is not WorldPlayer || unit == me) continue;
            var keepsPlace = !unit.IsMove || unit.ID < me.ID;
            if (keepsPlace && WorldData.Distance2(unit.Position, place) < ROOM) return true;
        }
        return false;
    }

    /// <summary>The nearest free cell from which the target is in reach, too.</summary>
    static Vector3? FindRoom(WorldPlayer me, Plan plan)
    {
        const int SIDE = 5;

        // The places are the middles of the cells in a square around the character; the first lies two cells away on both axes.
        var corner = new Vector3(MathF.Floor(me.Position.X) - 1.5f, me.Position.Y, MathF.Floor(me.Position.Z) - 1.5f);
        return Enumerable.Range(0, SIDE * SIDE)
            .Select(i => corner + new Vector3(i % SIDE, 0, i / SIDE))
            .OrderBy(place => Vector3.DistanceSquared(place, me.Position))
            .Where(IsFree)
            .Cast<Vector3?>().FirstOrDefault();

        bool IsFree(Vector3 place)
        {
            var target = plan.Target.Position;
            if (plan.Distance(place, target) > plan.Reach || WorldData.Distance2(place, target) < ROOM) return false;
            return WorldManager.IsWalkZone(place.X, place.Z, WorldManager.POINT) && !IsTaken(me, place) && me.HasWayTo(place, STEPS_ASIDE);
        }
    }
}
