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

    /// <summary>How the character goes to what it follows, and what it does there.</summary>
    sealed class Way
    {
        public Func<Vector3, Vector3, float> Distance { get; init; } = WorldData.DistanceFloor;
        public Action Arrive { get; init; } = static () => { };

        /// <summary>Whom it goes to fight.</summary>
        public WorldUnit? Foe { get; init; }

        /// <summary>It arrives again and again until somebody ends it.</summary>
        public bool Repeats { get; set; }

        /// <summary>The cell of the target may be closed, so the path ends before it.</summary>
        public bool StopsShort { get; set; }

        /// <summary>The walk ends as soon as it is near enough, and not at the end of its path, which lies on the other's toes.</summary>
        public bool KeepsDistance { get; set; }

        /// <summary>One stays a while with whom or what it walks to, so it stands in nobody there.</summary>
        public bool SeeksRoom { get; set; }

        /// <summary>The place to which a path was sought last.</summary>
        public Vector3? Searched { get; set; }
    }

    Way _way = new();

    /// <summary>What the character walks to; without it, it follows nothing.</summary>
    public Node? FollowingTarget { get => field.Live(); set; }

    // Each way to follow: how distance counts, and what happens at the end.

    /// <summary>Attacks a unit as soon as it is in reach, and again until somebody ends it.</summary>
    public static void BeingFollowTarget(WorldUnit target, float distance, bool skill) =>
        Follow(target.Node, distance, StrikeAt(target, skill, seeksRoom: target is WorldCreature), skill);

    static Way StrikeAt(WorldUnit target, bool skill, bool seeksRoom) => new()
    {
        Foe = target, Distance = GetStrikeDistance, Repeats = true, SeeksRoom = seeksRoom,
        Arrive = () => AttackManager.ProcessAttack(target.ID, skill, target.Position),
    };

    /// <summary>Of two players who have run into each other, one steps back before he strikes.</summary>
    public static bool StepsBack(WorldPlayer me, WorldUnit? foe, float reach, bool isSkill)
    {
        if (foe is null || foe is WorldPlayer friend && !AttackManager.IsAttackable(friend)) return false;
        if (!ViewportManager.UnitList.Any(unit =>
            unit is WorldPlayer { IsMove: false } && unit.ID > me.ID && WorldData.Distance2(unit.Position, me.Position) < ROOM)) return false;
        Follow(foe.Node, reach, StrikeAt(foe, isSkill, seeksRoom: true), isSkill);
        if (Instance.StepsAside(me, foe.Position)) return true;
        Instance.FollowingTarget = null;
        return false;
    }

    /// <summary>Goes around what hides a unit, as far as it comes into sight.</summary>
    static void BeingFollowHidden(WorldPlayer me, WorldUnit target) => Follow(target.Node, AttackManager.GetAttackRange(),
        new() { Foe = target, Distance = GetSightDistance, KeepsDistance = true, Arrive = () => me.SetMoving(false) });

    // Nobody strikes from safe ground, nor through a wall.
    static float GetStrikeDistance(Vector3 a, Vector3 b) =>
        AttackManager.IsPeaceful(a) || AttackManager.IsHidden(a, b, hasTarget: true) ? float.PositiveInfinity : WorldData.DistanceFloor(a, b);

    // Also where one fights across the walls, the hunt chooses only whom it sees.
    static float GetSightDistance(Vector3 a, Vector3 b) => WorldManager.IsWall(a, b, target: true) ? float.PositiveInfinity : GetStrikeDistance(a, b);

    public static void BeingFollowItem(Node target, Action loot) =>
        Follow(target, WorldManager.ReachOf(target.Position, 1), new() { Arrive = loot });

    public static void BeingFollowObject(Node target, float distance, Action use) =>
        Follow(target, distance, new() { StopsShort = true, SeeksRoom = true, Arrive = use });

    public static void BeingFollowMiningArea(Node target, float distance, Action mine) =>
        Follow(target, distance, new() { Distance = static (a, b) => WorldData.Distance2(a, b) - 1, StopsShort = true, SeeksRoom = true, Arrive = mine });

    public static void BeingFollowNPC(uint id, Node target, float distance) =>
        Follow(target, distance, new() { Distance = GetTalkDistance, KeepsDistance = true, SeeksRoom = true, Arrive = () => ViewportManager.NpcTalk(id) });

    // From the next cell one can talk, wherever both stand in theirs: nearer than that there is no way.
    static float GetTalkDistance(Vector3 a, Vector3 b) => Math.Min(WorldData.DistanceToInt(a, b), MathF.Floor(WorldData.DistanceFloor(a, b)));

    /// <summary>For who is on the way to a place that others seek, too: the walk ends beside whoever stands there by then.</summary>
    public static void BeingFollowPlace(Vector3 place)
    {
        Instance.Node.Position = place;
        // It may end early, and nothing leads on then.
        Follow(Instance.Node, 0, new() { Distance = static (_, _) => ViewportManager.Me is { IsMove: true } ? 1 : 0, Searched = place, SeeksRoom = true });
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
        Follow(rest.Node, reach, new() { Arrive = () => ViewportManager.OnClickRest(rest) });
    }

    static void Follow(Node target, float reach, Way way, bool isSkill = false)
    {
        (Instance.FollowingTarget, Instance._way) = (target, way);
        AttackManager.AttackDistance = reach;
        AttackManager.IsAttackSkill = isSkill;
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
        if (_way.Distance(me.Position, target.Position) > AttackManager.AttackDistance) Approach(me, target.Position);
        else if (_way.Repeats || _way.KeepsDistance || !me.IsMove)
        {
            if (StepsAside(me, target.Position)) return;
            if (!_way.Repeats) FollowingTarget = null;
            _way.Arrive();
        }
    }

    /// <summary>Goes on, once for each walk, to where no other player stands.</summary>
    bool StepsAside(WorldPlayer me, Vector3 target)
    {
        var seeksRoom = _way.SeeksRoom;
        _way.SeeksRoom = false;
        if (!seeksRoom || !IsTaken(me, me.Position) || FindRoom(me, target) is not { } room || !me.FindPath(room, WalkSource.Hunt)) return false;
        _way.KeepsDistance = _way.Repeats = false;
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
            .Where(place => _way.Distance(place, target) <= AttackManager.AttackDistance && WorldData.Distance2(place, target) >= ROOM
                && WorldManager.IsWalkZone(place.X, place.Z, 0) && !IsTaken(me, place) && me.HasWayTo(place, STEPS_ASIDE))
            .Cast<Vector3?>().FirstOrDefault();

    /// <summary>Seeks a way when the target has moved, and again after a while when there was none.</summary>
    void Approach(WorldPlayer me, Vector3 place)
    {
        // The cell before it may be a closed one, and the way then has ended somewhere beside that.
        if (_way.StopsShort && _way.Searched == place && !me.IsMove)
        {
            _way.StopsShort = false;
            _way.Searched = null;
        }
        if (_way.Searched == place || !me.IsPathFindingEnabled()) return;
        if (AutoAttack.IsAutoAttack && _way.Foe is not null && !me.HasWayTo(place, LONGEST_DETOUR))
        {
            GiveUp(_way.Foe.ID);
            return;
        }
        var goal = _way.Foe is not null ? PlaceToMeet(me, _way.Foe) : _way.StopsShort ? place + Vector3.Normalize(me.Position - place) : place;
        _way.Searched = me.FindPath(goal, WalkSource.Hunt) ? place : null;
        // Somebody stands in the cell before it.
        if (_way.Searched is null) _way.StopsShort = false;
        // It may have gone on while the character stepped aside.
        if (_way.Foe is not null) _way.KeepsDistance = true;
    }

    /// <summary>Who walks has gone on by the time that one gets to where he is.</summary>
    static Vector3 PlaceToMeet(WorldPlayer me, WorldUnit walker) =>
        me.MovementSpeed > 0 ? walker.PlaceIn(WorldData.Distance2(me.Position, walker.Position) / me.MovementSpeed) : walker.Position;
}
