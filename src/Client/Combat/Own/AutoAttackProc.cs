using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>
/// The one hand that moves the own character, which has one <see cref="Plan"/> at a time: whom or what it goes to, and what it does there. Plans
/// come from the player's clicks, from the hunt, and from <see cref="AttackManager.ProcessAttack"/> when the target is out of reach. A click on
/// the ground, or the stick, ends the plan, and the character simply walks.
/// </summary>
public sealed partial class AutoAttackProc : Singleton<AutoAttackProc>
{
    /// <summary>Where the target stood when the present walk began.</summary>
    Vector3? _searched;

    /// <summary>The hand is there before the player's first click, and a new character has no plan.</summary>
    [Wakes]
    static void Init() => Channels.CreateMe.Bind(static _ => EndFollowing());

    public Plan? Plan { get; private set; }

    /// <summary>What the character walks to; without it, it follows nothing.</summary>
    public Node? FollowingTarget => Plan?.Target.Live();

    /// <summary>The character drops its plan. It may go on walking.</summary>
    public static void EndFollowing() => Instance.Plan = null;

    /// <summary>In each frame, when everybody has moved, the plan comes first, then what the player wants in a fight, and the hunt last.</summary>
    protected override void OnLateUpdate()
    {
        if (ViewportManager.Me is not { } me) return;
        // The plan waits while the stick leads the character, or the hunt leads it back to its spot.
        var isLed = StickController.IsMoving || AutoAttack.IsAutoAttack && _isMovingToInitialPosition;
        if (!isLed) FollowPlan(me);
        var isBusy = MouseAttack.Instance.GoOn(me);
        if (AutoAttack.IsAutoAttack) UpdateHunt(me, isBusy);
    }

    // The plans

    static void Begin(Plan plan)
    {
        var hand = Instance;
        hand.Plan = plan;
        hand._searched = null;
        hand._seeksRoom = plan.Stays;
        hand._isSteppingAside = false;
    }

    /// <summary>Attacks a unit as soon as it is in reach.</summary>
    public static void BeingFollowTarget(WorldUnit target, float distance, bool skill) =>
        Begin(new(target.Node, distance, () => AttackManager.ProcessAttack(target.ID, skill, target.Position))
        {
            Foe = target,
            IsSkill = skill,
            Distance = GetStrikeDistance,
            ActsAtOnce = true,
            Stays = target is WorldCreature,
        });

    /// <summary>Goes around what hides a unit from the hunt, until the unit is in sight.</summary>
    static void BeingFollowHidden(WorldPlayer me, WorldUnit target) =>
        Begin(new(target.Node, AttackManager.GetAttackRange(), () =>
        {
            EndFollowing();
            me.SetMoving(false);
        })
        { Foe = target, Distance = GetSightDistance, ActsAtOnce = true });

    /// <summary>Nobody strikes from safe ground, nor through a wall.</summary>
    static float GetStrikeDistance(Vector3 from, Vector3 to)
    {
        if (AttackManager.IsPeaceful(from) || AttackManager.IsHidden(from, to, hasTarget: true)) return float.PositiveInfinity;
        return WorldData.DistanceFloor(from, to);
    }

    /// <summary>The hunt chooses only foes that it sees, also where one may fight across the walls.</summary>
    static float GetSightDistance(Vector3 from, Vector3 to) =>
        WorldManager.IsWall(from, to, target: true) ? float.PositiveInfinity : GetStrikeDistance(from, to);

    public static void BeingFollowItem(Node target, Action loot) => Begin(new(target, WorldManager.ReachOf(target.Position, 1), loot));

    public static void BeingFollowObject(Node target, float distance, Action use) => Begin(new(target, distance, use) { Stays = true });

    public static void BeingFollowMiningArea(Node target, float distance, Action mine) =>
        Begin(new(target, distance, mine) { Distance = GetDistanceBeside, Stays = true });

    public static void BeingFollowNPC(uint id, Node target, float distance) =>
        Begin(new(target, distance, () => ViewportManager.NpcTalk(id)) { Distance = GetDistanceBeside, ActsAtOnce = true, Stays = true });

    /// <summary>From the next cell one can talk and dig, wherever in it one stands: there may be no way nearer than that.</summary>
    static float GetDistanceBeside(Vector3 from, Vector3 to) =>
        Math.Min(WorldData.DistanceToInt(from, to), MathF.Floor(WorldData.DistanceFloor(from, to)));

    /// <summary>The character already walks to a place that others seek, too. It ends beside whoever stands there by then.</summary>
    public static void BeingFollowPlace(Vector3 place)
    {
        Instance.Node.Position = place;
        // Wherever the walk ends, nothing leads on.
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
        if (_searched == place)
        {
            // The server, or a talk with somebody else, has ended the walk.
            if (!me.IsMove && plan.Foe is null) EndFollowing();
            return;
        }
        if (!me.IsPathFindingEnabled()) return;
        if (AutoAttack.IsAutoAttack && plan.Foe is not null && !me.HasWayTo(place, LONGEST_DETOUR))
        {
            GiveUp(plan.Foe.ID);
            return;
        }
        var isFound = plan.Foe is not null
            ? me.FindPath(PlaceToMeet(me, plan.Foe), WalkSource.Hunt)
            : me.FindPath(place, WalkSource.Hunt, endsBefore: plan.Stays);
        _searched = isFound ? place : null;
        _isSteppingAside = false;
    }

    /// <summary>Whoever walks has gone on by the time that the character gets to where he is now.</summary>
    static Vector3 PlaceToMeet(WorldPlayer me, WorldUnit walker) =>
        me.MovementSpeed > 0 ? walker.PlaceIn(WorldData.Distance2(me.Position, walker.Position) / me.MovementSpeed) : walker.Position;
}
