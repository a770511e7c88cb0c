using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>Walks the own character to what the player pointed at, and does there what was wanted.</summary>
public sealed partial class AutoAttackProc : Singleton<AutoAttackProc>
{
    /// <summary>How near somebody stands whose place is taken, and the longest way to a free one, in cells.</summary>
    const float ROOM = .8f;
    const int STEPS_ASIDE = 4;

    Func<Vector3, Vector3, float> _distance = WorldData.DistanceFloor;
    Action _arrive = static () => { };
    WorldUnit? _foe;
    bool _isUntilCleared, _stopsShort;
    Vector3? _searched;

    /// <summary>The walk ends as soon as it is near enough, and not at the end of its path, which lies on the other's toes.</summary>
    bool _keepsDistance;

    /// <summary>One stays a while with whom or what it walks to, so it stands in nobody there.</summary>
    bool _seeksRoom;

    /// <summary>What the character walks to; without it, it follows nothing.</summary>
    public Node? FollowingTarget { get => field.Live(); set; }

    // Each way to follow: how distance counts, and what happens at the end.

    /// <summary>Attacks a unit as soon as it is in reach, and again until somebody ends it.</summary>
    public static void BeingFollowTarget(WorldUnit target, float distance, bool skill)
    {
        Instance.Follow(target.Node, distance, skill, GetStrikeDistance, () => AttackManager.ProcessAttack(target.ID, skill, target.Position));
        (Instance._foe, Instance._isUntilCleared, Instance._seeksRoom) = (target, true, target is WorldCreature);
    }

    /// <summary>Of two players who have run into each other, one steps back before he strikes.</summary>
    public static bool StepsBack(WorldPlayer me, WorldUnit? foe, float reach, bool isSkill)
    {
        if (foe is null || foe is WorldPlayer friend && !AttackManager.IsAttackable(friend) || !ViewportManager.UnitList.Any(unit =>
            unit is WorldPlayer { IsMove: false } && unit.ID > me.ID && WorldData.Distance2(unit.Position, me.Position) < ROOM)) return false;
        BeingFollowTarget(foe, reach, isSkill);
        Instance._seeksRoom = true;
        if (Instance.StepsAside(me, foe.Position)) return true;
        Instance.FollowingTarget = null;
        return false;
    }

    /// <summary>Goes around what hides a unit, as far as it comes into sight.</summary>
    static void BeingFollowHidden(WorldPlayer me, WorldUnit target)
    {
        Instance.Follow(target.Node, AttackManager.GetAttackRange(), false, GetSightDistance, () => me.SetMoving(false));
        (Instance._foe, Instance._keepsDistance) = (target, true);
    }

    // Nobody strikes from safe ground, nor through a wall.
    static float GetStrikeDistance(Vector3 a, Vector3 b) =>
        AttackManager.IsPeaceful(a) || AttackManager.IsHidden(a, b, hasTarget: true) ? float.PositiveInfinity : WorldData.DistanceFloor(a, b);

    // Also where one fights across the walls, the hunt chooses only whom it sees.
    static float GetSightDistance(Vector3 a, Vector3 b) => WorldManager.IsWall(a, b, target: true) ? float.PositiveInfinity : GetStrikeDistance(a, b);

    public static void BeingFollowItem(Node target, Action loot) =>
        Instance.Follow(target, WorldManager.ReachOf(target.Position, 1), false, WorldData.DistanceFloor, loot);

    public static void BeingFollowObject(Node target, float distance, Action use) =>
        Instance.Follow(target, distance, false, WorldData.DistanceFloor, use, stopsShort: true);

    public static void BeingFollowMiningArea(Node target, float distance, Action mine) =>
        Instance.Follow(target, distance, false, static (a, b) => WorldData.Distance2(a, b) - 1, mine, stopsShort: true);

    public static void BeingFollowNPC(uint id, Node target, float distance)
    {
        Instance.Follow(target, distance, false, GetTalkDistance, () => ViewportManager.NpcTalk(id));
        Instance._keepsDistance = Instance._seeksRoom = true;
    }

    // From the next cell one can talk, wherever both stand in theirs: nearer than that there is no way.
    static float GetTalkDistance(Vector3 a, Vector3 b) => Math.Min(WorldData.DistanceToInt(a, b), MathF.Floor(WorldData.DistanceFloor(a, b)));

    /// <summary>For who is on the way to a place that others seek, too: the walk ends beside whoever stands there by then.</summary>
    public static void BeingFollowPlace(Vector3 place)
    {
        Instance.Node.Position = place;
        // It may end early, and nothing leads on then.
        Instance.Follow(Instance.Node, 0, false, static (_, _) => ViewportManager.Me is { IsMove: true } ? 1 : 0, static () => { });
        (Instance._searched, Instance._seeksRoom) = (place, true);
    }

    /// <summary>Leads onto a seat, or beside one that closes its own cell.</summary>
    public static void BeingFollowRest(AI_Rest rest)
    {
        if (ViewportManager.Me is { } me && IsTaken(me, rest.Node.Position))
        {
            Channels.Complain(T("This place is taken."));
            return;
        }
        var reach = WorldManager.ReachOf(rest.Node.Position, 0);
        Instance.Follow(rest.Node, reach, false, WorldData.DistanceFloor, () => ViewportManager.OnClickRest(rest));
    }

    void Follow(Node target, float reach, bool isSkill, Func<Vector3, Vector3, float> distance, Action arrive, bool stopsShort = false)
    {
        (_foe, _stopsShort, _keepsDistance, _seeksRoom) = (null, stopsShort, false, stopsShort);
        (FollowingTarget, _distance, _arrive, _isUntilCleared, _searched) = (target, distance, arrive, false, null);
        (AttackManager.AttackDistance, AttackManager.IsAttackSkill) = (reach, isSkill);
    }

    protected override void OnUpdate()
    {
        if (!StickController.IsMoving && !(AutoAttack.IsAutoAttack && _isMovingToInitialPosition)) UpdateFollowing();
        if (AutoAttack.IsAutoAttack) UpdateHunt();
    }

    void UpdateFollowing()
    {
        if (FollowingTarget is not { } target || ViewportManager.Me is not { } me) return;
        if (!target.ActiveInTree)
        {
            FollowingTarget = null;
            return;
        }
        if (_distance(me.Position, target.Position) > AttackManager.AttackDistance) Approach(me, target.Position);
        else if (_isUntilCleared || _keepsDistance || !me.IsMove)
        {
            if (StepsAside(me, target.Position)) return;
            if (!_isUntilCleared) FollowingTarget = null;
            _arrive();
        }
    }

    /// <summary>Goes on, once for each walk, to where no other player stands.</summary>
    bool StepsAside(WorldPlayer me, Vector3 target)
    {
        var seeksRoom = _seeksRoom;
        _seeksRoom = false;
        if (!seeksRoom || !IsTaken(me, me.Position) || FindRoom(me, target) is not { } room || !me.FindPath(room, WalkSource.Hunt)) return false;
        _keepsDistance = _isUntilCleared = false;
        return true;
    }

    /// <summary>Whether another player stands there. Of two who arrive together one goes on.</summary>
    static bool IsTaken(WorldPlayer me, Vector3 place)
    {
        foreach (var unit in ViewportManager.UnitList)
            if (unit is WorldPlayer && unit != me && (!unit.IsMove || unit.ID < me.ID) && WorldData.Distance2(unit.Position, place) < ROOM) return true;
        return false;
    }

    /// <summary>The nearest free cell from which the target is in reach, too.</summary>
    Vector3? FindRoom(WorldPlayer me, Vector3 target) =>
        Enumerable.Range(0, 25).Select(i => new Vector3(MathF.Floor(me.Position.X) + i % 5 - 1.5f, me.Position.Y, MathF.Floor(me.Position.Z) + i / 5 - 1.5f))
            .OrderBy(place => Vector3.DistanceSquared(place, me.Position))
            .Where(place => _distance(place, target) <= AttackManager.AttackDistance && WorldData.Distance2(place, target) >= ROOM
                && WorldManager.IsWalkZone(place.X, place.Z, 0) && !IsTaken(me, place) && me.HasWayTo(place, STEPS_ASIDE))
            .Cast<Vector3?>().FirstOrDefault();

    /// <summary>Seeks a way when the target has moved, and again after a while when there was none.</summary>
    void Approach(WorldPlayer me, Vector3 place)
    {
        // The cell before it may be a closed one, and the way then has ended somewhere beside that.
        if (_stopsShort && _searched == place && !me.IsMove) (_stopsShort, _searched) = (false, null);
        if (_searched == place || !me.IsPathFindingEnabled()) return;
        if (AutoAttack.IsAutoAttack && _foe is not null && !me.HasWayTo(place, LONGEST_DETOUR))
        {
            GiveUp(_foe.ID);
            return;
        }
        var goal = _foe is not null ? PlaceToMeet(me, _foe) : _stopsShort ? place + Vector3.Normalize(me.Position - place) : place;
        _searched = me.FindPath(goal, WalkSource.Hunt) ? place : null;
        // Somebody stands in the cell before it.
        if (_searched is null) _stopsShort = false;
        // It may have gone on while the character stepped aside.
        if (_foe is not null) _keepsDistance = true;
    }

    /// <summary>Who walks has gone on by the time that one gets to where he is.</summary>
    static Vector3 PlaceToMeet(WorldPlayer me, WorldUnit walker) =>
        me.MovementSpeed > 0 ? walker.PlaceIn(WorldData.Distance2(me.Position, walker.Position) / me.MovementSpeed) : walker.Position;
}
