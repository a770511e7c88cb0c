using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The player's target, and the automatic choice of one.</summary>
partial class ViewportManager
{
    public const uint NO_TARGET = uint.MaxValue;

    static uint s_target = NO_TARGET;

    /// <summary>The target was set, possibly to the same unit.</summary>
    public static Signal<uint> OnTarget { get; } = new();

    /// <summary>Whether the player clicked the target. Automatic targeting then keeps it.</summary>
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

    /// <summary>The colour of the mark below a target, which shows whether it can be attacked.</summary>
    public static Color ColorOfTarget(ObjectBase unit) =>
        unit.Type == WorldObjectType.NPC || unit is WorldPlayer player && !AttackManager.IsAttackable(player) ? Theme.Amber : Theme.Threat;

    public static void RemoveTarget(uint index)
    {
        if (index == s_target && index != NO_TARGET) Target = NO_TARGET;
    }

    // NPCs

    /// <summary>Handles a click on an object. If it is an NPC, the player's character walks there and talks to them.</summary>
    internal static void ClickOnTarget(ObjectBase obj)
    {
        if (Me is not { IsLive: true } me || obj.Type != WorldObjectType.NPC) return;
        var distance = WorldData.DistanceToInt(me.Position, obj.Position);
        var isWall = distance > 1 && WorldManager.IsWall(me, obj);
        // The character can talk across a counter, which is one cell wide.
        if (distance > (isWall ? 2 : 1))
        {
            AutoAttackProc.BeingFollowNPC(obj.ID, obj.Node, distance: 1);
            return;
        }
        AutoAttackProc.EndFollowing();
        NpcTalk(obj.ID);
    }

    /// <summary>Stops the player's character, turns it to an NPC and starts the conversation.</summary>
    public static void NpcTalk(uint index)
    {
        if (Me is not { IsLive: true } me || FindCreature(index) is not { Type: WorldObjectType.NPC } npc) return;
        me.SetMoving(false);
        me.SetDirection(npc.Position, smooth: false);
        NpcManager.NpcTalk(npc);
    }

    // Automatic targeting

    /// <summary>The nearest unit that can be attacked. Auto hunt ignores players.</summary>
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

    /// <summary>The monster with the lowest health. By the game's rules, one with equal health replaces it only if no earlier choice was nearer.</summary>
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

    /// <summary>The monster to which auto hunt walks if all in range are behind obstacles: one that attacks the player's character, or else the nearest.</summary>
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
            // All candidates are within the attack range, so this puts attackers before the others.
            if (unit.LastTarget == me.ID) distance -= AttackManager.GetAttackRange();
            if (distance < bestDistance)
            {
                best = unit;
                bestDistance = distance;
            }
        }
        return best;
    }

    /// <summary>Counts the monsters nearer than the attack range, and those of them that attack the player's character.</summary>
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
        return SkillDef.WorksOn(skillId, unit);
    }

    static bool IsOutOfReach(WorldUnit unit, float distance) =>
        AutoAttack.IsAutoAttack && (distance > AttackManager.GetAttackRange() || AutoAttackProc.IsIgnored(unit.ID));
}
