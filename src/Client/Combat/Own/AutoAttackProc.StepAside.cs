using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>Keeps the player's character from stopping inside another player, for example in front of a merchant.</summary>
partial class AutoAttackProc
{
    /// <summary>A player occupies everything within this many cells.</summary>
    const float PLAYER_SPACE = .8f;

    /// <summary>The longest path to a free cell, in cells.</summary>
    const int STEPS_ASIDE = 4;

    /// <summary>The character must check on arrival that no other player stands there.</summary>
    bool _mustCheckSpot;

    /// <summary>The character has arrived, and is walking on to a free cell nearby.</summary>
    bool _isSteppingAside;

    /// <summary>Called on arrival. If another player stands there, walks on to a free cell nearby and returns true.</summary>
    bool TryStepAside(WorldPlayer me, Plan plan)
    {
        if (!_mustCheckSpot) return false;
        _mustCheckSpot = false;
        _isSteppingAside = IsTaken(me, me.Position) && FindFreeCell(me, plan) is { } cell && me.FindPath(cell, WalkSource.Plan);
        return _isSteppingAside;
    }

    /// <summary>Whether another player stands there. Of two players who arrive together, only one steps aside.</summary>
    static bool IsTaken(WorldPlayer me, Vector3 place)
    {
        foreach (var unit in ViewportManager.UnitList)
        {
            if (unit is not WorldPlayer || unit == me) continue;
            var keepsPlace = !unit.IsMove || unit.ID < me.ID;
            if (keepsPlace && WorldData.Distance2(unit.Position, place) < PLAYER_SPACE) return true;
        }
        return false;
    }

    /// <summary>The nearest free cell from which the target is still in reach.</summary>
    static Vector3? FindFreeCell(WorldPlayer me, Plan plan)
    {
        const int SIDE = 5;

        // Checks the centres of the cells in a square around the character, starting two cells away on both axes.
        var corner = new Vector3(MathF.Floor(me.Position.X) - 1.5f, me.Position.Y, MathF.Floor(me.Position.Z) - 1.5f);
        return Enumerable.Range(0, SIDE * SIDE)
            .Select(i => corner + new Vector3(i % SIDE, 0, i / SIDE))
            .OrderBy(place => Vector3.DistanceSquared(place, me.Position))
            .Where(IsFree)
            .Cast<Vector3?>().FirstOrDefault();

        bool IsFree(Vector3 place)
        {
            var target = plan.Target.Position;
            if (plan.Distance(place, target) > plan.Reach || WorldData.Distance2(place, target) < PLAYER_SPACE) return false;
            return WorldManager.IsWalkZone(place.X, place.Z, WorldManager.NO_CLEARANCE) && !IsTaken(me, place) && me.HasPathTo(place, STEPS_ASIDE);
        }
    }
}
