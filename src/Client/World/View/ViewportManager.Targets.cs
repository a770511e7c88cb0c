using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The unit that the player chose, and the choice among those nearby.</summary>
partial class ViewportManager
{
    public const uint NO_TARGET = uint.MaxValue;

    static uint s_target = NO_TARGET;

    /// <summary>The player chose a target, or chose it again.</summary>
    public static Signal<uint> OnTarget { get; } = new();

    /// <summary>The player chose the target by hand, so nothing else may choose another.</summary>
    public static bool IsManualTarget { get; set; }

    public static uint Target
    {
        get => s_target;
        set
        {
            var old = s_target;
            s_target = value;
            if (value == NO_TARGET) IsManualTarget = false;
            if (value != old)
            {
                FindUnit(old)?.UnloadProjector(EntityProjectorId.Target);
                if (FindUnit(value) is { } unit)
                {
                    unit.LoadProjector(EntityProjectorId.Target);
                    unit.SetProjectorColor(EntityProjectorId.Target, ColorOfTarget(unit));
                }
            }
            OnTarget.Invoke(value);
        }
    }

    /// <summary>The colour of the mark below a target: one for those that can be fought, another for everybody else.</summary>
    public static Color ColorOfTarget(ObjectBase unit) =>
        unit.Type == WorldObjectType.NPC || unit is WorldPlayer player && !AttackManager.IsAttackable(player) ? Theme.Amber : Theme.Threat;

    public static void RemoveTarget(uint index)
    {
        if (index == s_target && index != NO_TARGET) Target = NO_TARGET;
    }

    // People to talk to

    /// <summary>The player pressed on an object. If it is somebody in town, the own character talks to him, and walks there first.</summary>
    internal static void ClickOnTarget(ObjectBase obj)
    {
        if (Me is not { IsLive: true } me || obj.Type != WorldObjectType.NPC) return;
        var distance = WorldData.DistanceToInt(me.Position, obj.Position);
        var isWall = distance > 1 && WorldManager.IsWall(me, obj);
        // People talk across a counter, which is one cell wide. Around anything wider, the character walks first.
        if (distance > (isWall ? 2 : 1))
        {
            AutoAttackProc.BeingFollowNPC(obj.ID, obj.Node, distance: 1);
            return;
        }
        AutoAttackProc.EndFollowing();
        NpcTalk(obj.ID);
    }

    /// <summary>The own character stands before someone and talks to them.</summary>
    public static void NpcTalk(uint index)
    {
        if (Me is not { IsLive: true } me || FindCreature(index) is not { Type: WorldObjectType.NPC } npc) return;
        me.SetMoving(false);
        me.SetDirection(npc.Position, smooth: false);
        NpcManager.NpcTalk(npc);
    }

    // The choice of a target

    /// <summary>The nearest unit that can be attacked. An automatic hunt leaves players alone.</summary>
    public static WorldUnit? GetNearestTarget(ushort skillId)
    {
        if (Me is not { } me) return null;
        var best = (WorldUnit?)null;
        var bestDistance = float.MaxValue;
        foreach (var unit in s_units.Values)
        {
            if (unit == me || unit is WorldPlayer player && (AutoAttack.IsAutoAttack || !AttackManager.IsAttackable(player))) continue;
            if (!CanBeTarget(unit, skillId)) continue;
            var distance = WorldData.DistanceFloor(me.Position, unit.Position);
            if (distance >= bestDistance || IsOutOfReach(unit, distance) || WorldManager.IsWall(me, unit)) continue;
            best = unit;
            bestDistance = distance;
        }
        return best;
    }

    /// <summary>The weakest monster. By a rule of the game, another one as weak must also be no farther than any chosen before.</summary>
    public static WorldUnit? GetLowestHPTarget(ushort skillId)
    {
        if (Me is not { } me) return null;
        var best = (WorldUnit?)null;
        var bestHP = byte.MaxValue;
        var bestDistance = float.MaxValue;
        foreach (var unit in s_units.Values)
        {
            if (unit is not WorldCreature || !CanBeTarget(unit, skillId)) continue;
            var distance = WorldData.DistanceFloor(me.Position, unit.Position);
            if (unit.HP > bestHP || unit.HP == bestHP && distance > bestDistance) continue;
            if (IsOutOfReach(unit, distance) || WorldManager.IsWall(me, unit)) continue;
            best = unit;
            bestHP = unit.HP;
            bestDistance = Math.Min(bestDistance, distance);
        }
        return best;
    }

    /// <summary>Of the monsters that the hunt does not see, but could go up to: one that strikes the own character, or else the nearest.</summary>
    public static WorldUnit? GetHiddenTarget()
    {
        if (Me is not { } me) return null;
        var best = (WorldUnit?)null;
        var bestDistance = float.MaxValue;
        foreach (var unit in s_units.Values)
        {
            if (unit is not WorldCreature || !CanBeTarget(unit, 0)) continue;
            var distance = WorldData.DistanceFloor(me.Position, unit.Position);
            if (IsOutOfReach(unit, distance)) continue;
            // All of them stand within the range, so this puts those who strike the character before the others.
            if (unit.LastTarget == me.ID) distance -= AttackManager.GetAttackRange();
            if (distance < bestDistance)
            {
                best = unit;
                bestDistance = distance;
            }
        }
        return best;
    }

    /// <summary>Counts the monsters nearer than the attack range, and those of them that attack the own character.</summary>
    public static void GetMonstersNearMe(ref int around, ref int attacking)
    {
        if (Me is not { } me) return;
        foreach (var unit in s_units.Values)
        {
            if (unit is not WorldCreature || !CanBeTarget(unit, 0)) continue;
            if (WorldData.DistanceFloor(me.Position, unit.Position) >= AttackManager.GetAttackRange()) continue;
            around++;
            if (unit.LastTarget == me.ID) attacking++;
        }
    }

    static bool CanBeTarget(WorldUnit unit, ushort skillId)
    {
        if (!unit.IsLive) return false;
        if (unit is WorldCreature creature && (creature.IsSummoned || creature.Type != WorldObjectType.Creature)) return false;
        return SkillDef.IsOpenTo(skillId, unit);
    }

    static bool IsOutOfReach(WorldUnit unit, float distance) =>
        AutoAttack.IsAutoAttack && (distance > AttackManager.GetAttackRange() || AutoAttackProc.IsHopeless(unit.ID));
}
