using System.Numerics;

namespace Talveria.Realm;

/// <summary>Moves monsters and simulated players into reach of an enemy, without standing inside each other.</summary>
partial class World
{
    /// <summary>The reach of a melee attack, in cells between the two bodies.</summary>
    const float MELEE_REACH = 0.55f;

    // In radians: straight ahead first, then further and further to both sides.
    static readonly float[] s_turns = [0, 0.6f, -0.6f, 1.2f, -1.2f, 1.8f, -1.8f];

    public bool IsInReach(Being being, Being foe, float slack = 0) => being.DistanceTo(foe) <= being.Radius + foe.Radius + MELEE_REACH + slack;

    public void Halt(Being being)
    {
        if (being.Target is not null) Go(being, null);
    }

    /// <summary>Steps away from an enemy that has stopped too close. Returns false if that is not needed or not possible.</summary>
    public bool StepBack(Being being, Being foe)
    {
        const float CROWDED = 0.6f, CLEAR = 0.9f;

        if (foe.Target is not null || being.HasBuff(Buffs.ROOTED)) return false;
        // A step starts below one distance and ends at a greater one; otherwise the next step would follow at once.
        var room = (being.Target is null ? CROWDED : CLEAR) * (being.Radius + foe.Radius);
        return being.DistanceTo(foe) < room && CloseIn(being, foe);
    }

    /// <summary>Whether another being stands at a place or is walking there.</summary>
    /// <param name="foe">Does not count, because its attackers keep a distance anyway.</param>
    public bool IsTaken(Being being, Vector2 place, Being? foe = null) =>
        Others(being).Any(other => other != foe && Vector2.Distance(place, other.Target ?? other.Place) < 0.8f * (being.Radius + other.Radius));

    /// <summary>Starts to walk to a free place beside an enemy, or around an obstacle. Returns false if neither is possible.</summary>
    public bool CloseIn(Being being, Being foe)
    {
        var gap = being.Radius + foe.Radius;
        if (being.Target is { } goal && Vector2.Distance(goal, foe.Place) <= gap + MELEE_REACH) return true;
        var away = being.Place == foe.Place ? Vector2.UnitX : Vector2.Normalize(being.Place - foe.Place);
        foreach (var turn in s_turns)
            if (TryGo(foe.Place + Turned(away, turn) * gap)) return true;
        // Finishes the current walk first.
        if (being.Target is not null) return true;
        return s_turns.Any(turn => TryGo(being.Place - Turned(away, turn) * 1.5f));

        static Vector2 Turned(Vector2 way, float turn) => Vector2.Transform(way, Matrix3x2.CreateRotation(turn));

        bool TryGo(Vector2 place)
        {
            if (!being.Map.IsClear(being.Place, place) || being.Map.IsSafe(place)) return false;
            if (IsTaken(being, place, foe)) return false;
            // People walk around large structures, such as siege gates. Monsters go straight to their enemy.
            Go(being, being is Person ? NextWaypoint(being, place) : place);
            return true;
        }
    }
}
