using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>Brings the effect of a skill into the world. Effects only show; they decide nothing.</summary>
partial class SkillManager
{
    /// <summary>For what the own character does, before the server has answered.</summary>
    public static void LaunchSkillInitial(ushort skillId, int targetType, WorldUnit source, WorldUnit? target, Vector3 targetPosition) =>
        Launch(new(skillId, targetType, source, target, targetPosition, Initial: true, Data: 0));

    /// <summary>For what the server reports, of anybody.</summary>
    public static void LaunchSkill(ushort skillId, int targetType, WorldUnit source, WorldUnit? target, Vector3 targetPosition, int data) =>
        Launch(new(skillId, targetType, source, target, targetPosition, Initial: false, data));

    static void Launch(LaunchSkillData launch) => RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.GetSkillBundle(launch.SkillId), $"Skill_{launch.SkillId}",
        arrived: effect => LaunchSkillAsync(effect, launch));

    static void LaunchSkillAsync(Node? effect, LaunchSkillData launch)
    {
        if (launch.SourceUnit.Live() is not { } source || effect?.Get<SkillTemplate>() is not { } template)
        {
            PoolManager.Despawn(effect);
            return;
        }
        try
        {
            var aim = launch.TargetLocation;
            effect.Position = GetStartingSkillPosition(launch.SkillId, launch.TargetType, source, launch.TargetUnit.Live(), ref aim);
            effect.LocalRotation = Quaternion.Identity;
            template.Run(launch with { TargetLocation = aim });
        }
        catch (Exception e) { Logger.LogException(e, sendPacket: true); }
    }

    /// <summary>Where the effect of a skill begins; some skills also move the point at which it aims.</summary>
    public static Vector3 GetStartingSkillPosition(ushort skillId, int targetType, WorldUnit? source, WorldUnit? target, ref Vector3 targetPosition)
    {
        if (source is null) return Vector3.Zero;
        if (skillId == 0) return source.Position;

        var (own, other, root) = (source.Position, (target ?? source).Position, source.GetRootBonePosition());
        var chest = Vector3.UnitY * (Math.Max(0, source.GetHeight() - own.Y) * 2 / 3);
        var (usual, aim) = targetType switch
        {
            SkillTargetType.SINGLE => (root, other),
            SkillTargetType.LOCATION => (targetPosition, targetPosition),
            SkillTargetType.NONE => (own, targetPosition),
            _ => (other, targetPosition),
        };
        (targetPosition, var start) = skillId switch
        {
            6 or 8 or 9 or 14 or (>= 40 and <= 42) or 48 or 49 or 55 or 62 or 63 or 76 or 214 or (>= 217 and <= 219) or (>= 221 and <= 225)
                or 230 or 232 or 236 or 237 or 241 or 243 or 246 or 263 or 264 or (>= 266 and <= 268) or 270 or (>= 272 and <= 274)
                or (>= 276 and <= 279) or 283 or 284 or (>= 286 and <= 289) or (>= 291 and <= 295) or 297 or 344 or 461 or 565 or 631 or 651
                or 661 or 700 or (>= 729 and <= 732) or 739 or 740 or 1500 or 1502 or 1503 or (>= 2002 and <= 2006) or (>= 2012 and <= 2021)
                or 2023 or 2029 or 2031 or 2032 => (aim, own),
            1 or 2 or 15 or (>= 26 and <= 28) or (>= 30 and <= 36) or 59 or 77 or 234 or 242 or 244 or 245 or 247 or 425 or 426 or 430 or 432
                or 652 or (>= 1125 and <= 1127) or (>= 2007 and <= 2011) or 2024 or 2026 or 2027 => (aim, other),
            11 or 24 or 52 or 56 or 78 or 238 or 727 or 2028 or 2030 => (other, own),
            13 or 724 or 733 or 734 => (other, other),
            495 or 725 => (own, own),
            5 or 38 or 39 or 285 or 2001 => (aim, aim),
            4 or 17 or 240 or 2025 => (target?.GetRootBonePosition() ?? aim, usual),
            7 => (other + Vector3.UnitY, other),
            12 or 60 or 65 or 66 or 235 => (aim, root),
            61 or 726 or 737 => (aim + chest, root),
            64 => (root, root),
            (>= 260 and <= 262) or 265 or 282 => (other + chest, own + chest),
            _ => (aim, usual),
        };
        return start;
    }
}

/// <summary>One use of a skill.</summary>
/// <param name="Initial">The own character's guess, ahead of the server's word.</param>
/// <param name="Data">A number of the server's that some effects go by.</param>
readonly record struct LaunchSkillData(
    ushort SkillId, int TargetType, WorldUnit? SourceUnit, WorldUnit? TargetUnit, Vector3 TargetLocation, bool Initial, int Data);
