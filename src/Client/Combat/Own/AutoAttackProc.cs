using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>
/// Walks the player's character to a target, such as an enemy, a merchant, loot or a seat, and acts there. The current <see cref="Plan"/> holds the
/// target and the action. A new plan replaces it. Plans come from the player's clicks, from auto hunt, and from
/// <see cref="AttackManager.ProcessAttack"/> when the target is out of range. A click on the ground or the stick cancels the plan, and
/// <see cref="WorldPlayer"/> moves the character.
/// </summary>
public sealed partial class AutoAttackProc : Singleton<AutoAttackProc>
{
    /// <summary>The target's position when the path to it was found; null before that.</summary>
    Vector3? _destination;

    /// <summary>A new character has no plan. This also creates the instance, which updates <see cref="MouseAttack"/>.</summary>
    [RunAtStart]
    static void Init() => Channels.CreateMe.AddPermanentListener(static _ => EndFollowing());

    public Plan? Plan { get; private set; }

    /// <summary>The target of the plan; null without a plan, or if the target is gone.</summary>
    public Node? FollowingTarget => Plan?.Target.NullIfDestroyed();

    /// <summary>Cancels the plan. The character may keep walking.</summary>
    public static void EndFollowing() => Instance.Plan = null;

    /// <summary>Runs after all units have moved: first the plan, then the player's attacks, then auto hunt.</summary>
    protected override void OnLateUpdate()
    {
        if (ViewportManager.Me is not { } me) return;
        // The plan pauses while the stick moves the character, or auto hunt returns it to its spot.
        var isPaused = StickController.IsMoving || AutoAttack.IsAutoAttack && _isMovingToInitialPosition;
        if (!isPaused) FollowPlan(me);
        var isBusy = MouseAttack.Instance.Update(me);
        if (AutoAttack.IsAutoAttack) UpdateHunt(me, isBusy);
    }

    // Each BeingFollow method starts a plan

    static void Begin(Plan plan)
    {
        var own = Instance;
        own.Plan = plan;
        own._destination = null;
        own._mustCheckSpot = plan.StaysAtTarget;
        own._isSteppingAside = false;
    }

    /// <summary>Attacks a unit as soon as it is in range.</summary>
    public static void BeingFollowTarget(WorldUnit target, float distance, bool skill) =>
        Begin(new(target.Node, distance, () => AttackManager.ProcessAttack(target.ID, skill, target.Position))
        {
            Foe = target,
            IsSkill = skill,
            Distance = GetStrikeDistance,
            ActsWhenInReach = true,
            // An enemy player would itself count as a player in the way.
            StaysAtTarget = target is WorldCreature,
        });

    /// <summary>Walks around an obstacle until auto hunt's target is in sight.</summary>
    static void BeingFollowHidden(WorldPlayer me, WorldUnit target)
    {
        Begin(new(target.Node, AttackManager.GetAttackRange(), Stop) { Foe = target, Distance = GetSightDistance, ActsWhenInReach = true });

        void Stop()
        {
            EndFollowing();
            me.SetMoving(false);
        }
    }

    /// <summary>The distance to an enemy in cells. Infinite from a safe zone or behind a wall, where attacks are impossible.</summary>
    static float GetStrikeDistance(Vector3 from, Vector3 to)
    {
        if (AttackManager.IsFightForbidden(from) || AttackManager.IsSightBlocked(from, to, hasTarget: true)) return float.PositiveInfinity;
        return WorldData.DistanceFloor(from, to);
    }

    /// <summary>Also infinite behind walls that attacks can cross, as auto hunt needs a visible target.</summary>
    static float GetSightDistance(Vector3 from, Vector3 to) =>
        WorldManager.IsWall(from, to, target: true) ? float.PositiveInfinity : GetStrikeDistance(from, to);

    public static void BeingFollowItem(Node target, Action loot) =>
        Begin(new(target, WorldManager.ExtendReach(target.Position, 1), loot) { IsLoot = true });

    public static void BeingFollowObject(Node target, float distance, Action use) => Begin(new(target, distance, use) { StaysAtTarget = true });

    public static void BeingFollowMiningArea(Node target, float distance, Action mine) =>
        Begin(new(target, distance, mine) { Distance = GetDistanceBeside, StaysAtTarget = true });

    public static void BeingFollowNPC(uint id, Node target, float distance) =>
        Begin(new(target, distance, () => ViewportManager.NpcTalk(id)) { Distance = GetDistanceBeside, ActsWhenInReach = true, StaysAtTarget = true });

    /// <summary>The distance to an NPC or a mine in cells, rounded down, because a diagonal neighbour may be the nearest reachable cell.</summary>
    static float GetDistanceBeside(Vector3 from, Vector3 to) =>
        Math.Min(WorldData.DistanceToInt(from, to), MathF.Floor(WorldData.DistanceFloor(from, to)));

    /// <summary>Watches a walk that has already started. If another player stands at its end, the character stops next to them.</summary>
    public static void BeingFollowPlace(Vector3 place)
    {
        Instance.Node.Position = place;
        // With infinite reach, the plan searches no path. It only looks for a free cell where the current walk ends.
        Begin(new(Instance.Node, float.PositiveInfinity, static () => { }) { StaysAtTarget = true });
    }

    /// <summary>Walks onto a seat, or next to one that blocks its own cell.</summary>
    public static void BeingFollowRest(AI_Rest rest)
    {
        if (ViewportManager.Me is { } me && IsTaken(me, rest.Node.Position))
        {
            Channels.ShowError(T("This place is taken."));
            return;
        }
        Begin(new(rest.Node, WorldManager.ExtendReach(rest.Node.Position, 0), () => ViewportManager.OnClickRest(rest)));
    }

    // Following the plan

    void FollowPlan(WorldPlayer me)
    {
        if (Plan is not { } plan) return;
        if (FollowingTarget is not { ActiveInTree: true } target)
        {
            EndFollowing();
            return;
        }
        if (plan.Distance(me.Position, target.Position) > plan.Reach)
        {
            Approach(me, plan, target.Position);
            return;
        }
        if (me.IsMove && (_isSteppingAside || !plan.ActsWhenInReach)) return;
        if (TryStepAside(me, plan)) return;
        // An attack cancels the plan itself, once it is sent.
        if (plan.Foe is null) EndFollowing();
        plan.Act();
    }

    /// <summary>Searches for a path, unless the character already walks to this place.</summary>
    void Approach(WorldPlayer me, Plan plan, Vector3 place)
    {
        if (_destination == place && (me.IsMove || plan.Foe is null))
        {
            // The server has stopped the walk. Only walks to enemies are resumed.
            if (!me.IsMove) EndFollowing();
            return;
        }
        // Limits path searches to a few per second.
        if (!me.IsPathFindingEnabled()) return;
        if (AutoAttack.IsAutoAttack && plan.Foe is not null && !me.HasPathTo(place, LONGEST_DETOUR))
        {
            IgnoreTarget(plan.Foe.ID);
            return;
        }
        var isFound = plan.Foe is not null
            ? me.FindPath(PlaceToMeet(me, plan.Foe), WalkSource.Plan)
            : me.FindPath(place, WalkSource.Plan, endsBefore: plan.StaysAtTarget);
        _destination = isFound ? place : null;
        _isSteppingAside = false;
    }

    /// <summary>Predicts where a walking enemy will be when the character gets there.</summary>
    static Vector3 PlaceToMeet(WorldPlayer me, WorldUnit foe)
    {
        if (me.MovementSpeed <= 0) return foe.Position;
        var walkSeconds = WorldData.Distance2(me.Position, foe.Position) / me.MovementSpeed;
        return foe.PredictPosition(walkSeconds);
    }
}
