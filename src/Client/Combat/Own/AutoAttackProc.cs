using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>
/// Leads the own character to whatever it has something to do with: a foe, a merchant, loot, a seat. Its <see cref="Plan"/> says where it goes and
/// what it does there. There is one plan at a time, and a new one replaces it. Plans come from the player's clicks, from the automatic hunt, and
/// from <see cref="AttackManager.ProcessAttack"/> when the target is out of reach. A click on the ground, or the stick, ends the plan:
/// <see cref="WorldPlayer"/> then simply walks there.
/// </summary>
public sealed partial class AutoAttackProc : Singleton<AutoAttackProc>
{
    /// <summary>Where the target stood when the character set out for it; null before that.</summary>
    Vector3? _destination;

    /// <summary>A new character has no plan. This also makes the instance, which must be there before the player's first click.</summary>
    [Wakes]
    static void Init() => Channels.CreateMe.Bind(static _ => EndFollowing());

    public Plan? Plan { get; private set; }

    /// <summary>Whom or what the plan leads to; null when there is no plan, or its target is gone.</summary>
    public Node? FollowingTarget => Plan?.Target.Live();

    /// <summary>The character drops its plan. It may go on walking.</summary>
    public static void EndFollowing() => Instance.Plan = null;

    /// <summary>In each frame, after everybody has moved: the plan comes first, then what the player wants in a fight, and the hunt last.</summary>
    protected override void OnLateUpdate()
    {
        if (ViewportManager.Me is not { } me) return;
        // The plan waits while the stick leads the character, or the hunt leads it back to its spot.
        var isLed = StickController.IsMoving || AutoAttack.IsAutoAttack && _isMovingToInitialPosition;
        if (!isLed) FollowPlan(me);
        var isBusy = MouseAttack.Instance.GoOn(me);
        if (AutoAttack.IsAutoAttack) UpdateHunt(me, isBusy);
    }

    // The plans; each BeingFollow method begins one

    static void Begin(Plan plan)
    {
        var own = Instance;
        own.Plan = plan;
        own._destination = null;
        own._seeksRoom = plan.Stays;
        own._isSteppingAside = false;
    }

    /// <summary>Attacks a unit as soon as it is in reach.</summary>
    public static void BeingFollowTarget(WorldUnit target, float distance, bool skill) =>
        Begin(new(target.Node, distance, () => AttackManager.ProcessAttack(target.ID, skill, target.Position))
        {
            Foe = target,
            IsSkill = skill,
            Distance = GetStrikeDistance,
            ActsAtOnce = true,
            // A foe who is a player would itself seem to stand in the way.
            Stays = target is WorldCreature,
        });

    /// <summary>Goes around what hides a unit from the hunt, until the unit is in sight.</summary>
    static void BeingFollowHidden(WorldPlayer me, WorldUnit target)
    {
        Begin(new(target.Node, AttackManager.GetAttackRange(), Stop) { Foe = target, Distance = GetSightDistance, ActsAtOnce = true });

        void Stop()
        {
            EndFollowing();
            me.SetMoving(false);
        }
    }

    /// <summary>Cells from the character to its foe: endlessly many from safe ground or behind a wall, where nobody can strike.</summary>
    static float GetStrikeDistance(Vector3 from, Vector3 to)
    {
        if (AttackManager.IsPeaceful(from) || AttackManager.IsHidden(from, to, hasTarget: true)) return float.PositiveInfinity;
        return WorldData.DistanceFloor(from, to);
    }

    /// <summary>Cells to a foe of the hunt. It fights only foes in sight, even where the character could strike across a wall.</summary>
    static float GetSightDistance(Vector3 from, Vector3 to) =>
        WorldManager.IsWall(from, to, target: true) ? float.PositiveInfinity : GetStrikeDistance(from, to);

    public static void BeingFollowItem(Node target, Action loot) => Begin(new(target, WorldManager.ReachOf(target.Position, 1), loot));

    public static void BeingFollowObject(Node target, float distance, Action use) => Begin(new(target, distance, use) { Stays = true });

    public static void BeingFollowMiningArea(Node target, float distance, Action mine) =>
        Begin(new(target, distance, mine) { Distance = GetDistanceBeside, Stays = true });

    public static void BeingFollowNPC(uint id, Node target, float distance) =>
        Begin(new(target, distance, () => ViewportManager.NpcTalk(id)) { Distance = GetDistanceBeside, ActsAtOnce = true, Stays = true });

    /// <summary>Cells to a merchant or a mine. Anywhere in the next cell is near enough to talk or dig, since no way may lead any nearer.</summary>
    static float GetDistanceBeside(Vector3 from, Vector3 to) =>
        Math.Min(WorldData.DistanceToInt(from, to), MathF.Floor(WorldData.DistanceFloor(from, to)));

    /// <summary>Watches over a walk that has already begun. If another player stands at its end, the character stops beside him.</summary>
    public static void BeingFollowPlace(Vector3 place)
    {
        Instance.Node.Position = place;
        // With endless reach the plan begins no walk of its own. It only looks for a free place where the present one ends.
        Begin(new(Instance.Node, float.PositiveInfinity, static () => { }) { Stays = true });
    }

    /// <summary>Leads onto a seat, or beside one that closes its own cell.</summary>
    public static void BeingFollowRest(AI_Rest rest)
    {
        if (ViewportManager.Me is { } me && IsTaken(me, rest.Node.Position))
        {
            Channels.Complain(T("This place is taken."));
            return;
        }
        Begin(new(rest.Node, WorldManager.ReachOf(rest.Node.Position, 0), () => ViewportManager.OnClickRest(rest)));
    }

    // The way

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
        if (me.IsMove && (_isSteppingAside || !plan.ActsAtOnce)) return;
        if (StepsAside(me, plan)) return;
        // An attack ends the plan itself, once it is sent.
        if (plan.Foe is null) EndFollowing();
        plan.Act();
    }

    /// <summary>Seeks a way when the target has moved, and again after a while when there was none.</summary>
    void Approach(WorldPlayer me, Plan plan, Vector3 place)
    {
        if (_destination == place)
        {
            // The server, or a talk with somebody else, may have ended the walk. That ends the plan, too.
            if (!me.IsMove && plan.Foe is null) EndFollowing();
            return;
        }
        // A way is sought only a few times a second.
        if (!me.IsPathFindingEnabled()) return;
        if (AutoAttack.IsAutoAttack && plan.Foe is not null && !me.HasWayTo(place, LONGEST_DETOUR))
        {
            GiveUp(plan.Foe.ID);
            return;
        }
        var isFound = plan.Foe is not null
            ? me.FindPath(PlaceToMeet(me, plan.Foe), WalkSource.Plan)
            : me.FindPath(place, WalkSource.Plan, endsBefore: plan.Stays);
        _destination = isFound ? place : null;
        _isSteppingAside = false;
    }

    /// <summary>Where a foe will be when the character gets there, since a foe that walks will have gone on by then.</summary>
    static Vector3 PlaceToMeet(WorldPlayer me, WorldUnit foe)
    {
        if (me.MovementSpeed <= 0) return foe.Position;
        var secondsOnTheWay = WorldData.Distance2(me.Position, foe.Position) / me.MovementSpeed;
        return foe.PlaceIn(secondsOnTheWay);
    }
}
