using System.Numerics;

namespace Talveria.Realm;

/// <summary>How those whom the realm leads come near enough to strike, and stand around a foe rather than in each other.</summary>
partial class World
{
    /// <summary>Cells between two bodies that a blow still bridges.</summary>
    const float ARM = 0.55f;

    // Straight ahead first, then ever further to both sides.
    static readonly float[] s_turns = [0, 0.6f, -0.6f, 1.2f, -1.2f, 1.8f, -1.8f];

    public bool IsInReach(Being being, Being foe, float slack = 0) => being.DistanceTo(foe) <= being.Body + foe.Body + ARM + slack;

    public void Halt(Being being)
    {
        if (being.Target is not null) Go(being, null);
    }

    /// <summary>Makes room for a foe that has stopped too close to a being; false when there is no need or no way.</summary>
    public bool StepBack(Being being, Being foe)
    {
        const float CROWDED = 0.6f, CLEAR = 0.9f;

        if (foe.Target is not null || being.HasBuff(Buffs.ROOTED)) return false;
        // A step back begins at one distance and ends at a greater one, or a new step would follow at once.
        var room = (being.Target is null ? CROWDED : CLEAR) * (being.Body + foe.Body);
        return being.DistanceTo(foe) < room && CloseIn(being, foe);
    }

    /// <summary>Whether another stands in a place, or is on the way there.</summary>
    /// <param name="foe">Does not count, because whoever goes for it keeps a distance anyway.</param>
    public bool IsTaken(Being being, Vector2 place, Being? foe = null) =>
        Others(being).Any(other => other != foe && Vector2.Distance(place, other.Target ?? other.Place) < 0.8f * (being.Body + other.Body));

    /// <summary>Sets out for a free place beside a foe, or a step around what is in the way; false when there is neither.</summary>
    public bool CloseIn(Being being, Being foe)
    {
        var gap = being.Body + foe.Body;
        if (being.Target is { } goal && Vector2.Distance(goal, foe.Place) <= gap + ARM) return true;
        var away = being.Place == foe.Place ? Vector2.UnitX : Vector2.Normalize(being.Place - foe.Place);
        foreach (var turn in s_turns)
            if (TryGo(foe.Place + Turned(away, turn) * gap)) return true;
        // A walk that is under way is finished first.
        if (being.Target is not null) return true;
        return s_turns.Any(turn => TryGo(being.Place - Turned(away, turn) * 1.5f));

        static Vector2 Turned(Vector2 way, float turn) => Vector2.Transform(way, Matrix3x2.CreateRotation(turn));

        bool TryGo(Vector2 place)
        {
            if (!being.Map.IsClear(being.Place, place) || being.Map.IsSafe(place)) return false;
            if (IsTaken(being, place, foe)) return false;
            // People walk around what is built. Beasts go straight at their foe.
            Go(being, being is Person ? Around(being, place) : place);
            return true;
        }
    }
}
