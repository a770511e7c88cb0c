using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;

namespace Talveria.Client.Combat;

/// <summary>Shows effects that several skills share: arrows, and chain lightning between units.</summary>
public static class SkillProcessor
{
    /// <summary>Shoots one arrow straight ahead. Normal shots of the player's character are shown at once, and not again when the server reports them.</summary>
    public static void LaunchArrow(WorldUnit? source, WorldUnit? target, ushort skill, bool initial)
    {
        if (source is null) return;
        // Penetration hits everything on a line, and needs no target.
        if (target is null && skill != SkillDef.PENETRATION) return;
        if (skill == 0 && source.IsMe && !initial) return;
        LaunchArrow(source, target, source.Position, source.Node.Rotation, skill, 0, null);
    }

    /// <summary>Shoots one arrow from any position, if the unit holds a bow or a crossbow.</summary>
    public static void LaunchArrow(WorldUnit? source, WorldUnit? target, Vector3 position, Quaternion rotation,
        ushort skill, float delay, string? floorHitEffect)
    {
        if (source?.GetEquipmentKind2(EquipmentType.WEAPON_01) is not (ItemKind2.BOW or ItemKind2.CROSSBOW)) return;
        var asset = skill == SkillDef.PENETRATION ? "ArrowPenetration" : source.GetArrowType() ?? "";
        if (delay > 0) Game.After(delay, Shoot);
        else Shoot();

        void Shoot() => ShowAt(asset, position, rotation, effect =>
        {
            if (effect.Get<Arrow>() is { } arrow) arrow.Launch(target, floorHitEffect);
            else PoolManager.Despawn(effect);
        });
    }

    /// <summary>Links each unit of a chain to the next. If one of the two is not in view, both are skipped: a rule of the game.</summary>
    public static void ProcessChainSkill(InPacket packet)
    {
        var source = ViewportManager.FindUnit(packet.GetUInt32());
        var skill = packet.GetUInt16();
        if (source is null) return;
        var units = packet.ReadToEnd(static p => ViewportManager.FindUnit(p.GetUInt32()));
        // The first unit in view counts as the start of the lightning, so only the others are hit.
        foreach (var hit in units.OfType<WorldUnit>().Skip(1)) ShowChainHit(skill, hit);

        var next = 0;
        while (next + 1 < units.Count)
        {
            if (units[next] is { } from && units[next + 1] is { } to)
            {
                ProcessChainSkill(skill, from, to);
                next++;
            }
            else next += 2;
        }
    }

    public static void ProcessChainSkill(ushort skill, WorldUnit target01, WorldUnit target02) =>
        ShowOn($"ChainEffect_{skill}", target01.RootBone, AimLightning(target02.RootBone));

    internal static void ShowChainHit(ushort skill, WorldUnit unit)
    {
        // The hit effect of a plasma storm stays in place. Others follow the unit.
        if (skill == SkillDef.PLASMA_STORM) ShowAt($"ChainSingle_{skill}", unit.Position, unit.Node.Rotation);
        else ShowOn($"ChainSingle_{skill}", unit.RootBone);
    }
}
