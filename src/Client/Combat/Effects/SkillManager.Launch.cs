/*
 * Turns one use of a skill into an effect node in the scene and starts the node's template. Both
 * public entry points pack their arguments into one LaunchSkillData, Launch requests the asset,
 * and LaunchSkillAsync places the node and runs the template once loading calls back. Start and
 * aim are worked out only at that point, so they follow where the units stand then, not where they
 * stood at the request. GetStartingSkillPosition returns the start and rewrites the aim through
 * its ref parameter, so a template can receive another target position than the caller passed.
 */
using System.Numerics;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillDef;

namespace Talveria.Client.Combat;

/// <summary>Spawns the visual effects of skills. They have no influence on the fight.</summary>
partial class SkillManager
{
    /// <summary>Shows a skill of the player's character before the server's confirmation.</summary>
    public static void LaunchSkillInitial(ushort skillId, int targetType, WorldUnit source, WorldUnit? target, Vector3 targetPosition) =>
        Launch(new(skillId, targetType, source, target, targetPosition, Initial: true, Data: 0));

    /// <summary>Shows a skill that the server reports, of any unit.</summary>
    public static void LaunchSkill(ushort skillId, int targetType, WorldUnit source, WorldUnit? target, Vector3 targetPosition, int data) =>
        Launch(new(skillId, targetType, source, target, targetPosition, Initial: false, data));

    /// <summary>
    /// The callback captures the launch record, so the units in it may be destroyed before it is
    /// used.
    /// </summary>
    static void Launch(LaunchSkillData launch)
    {
        var bundle = AssetBundleID.GetSkillBundle(launch.SkillId);
        // The asset name is built from the ID alone: skill 24 loads "Skill_24".
        RCManagerAsync.LoadSceneObjectAsset(bundle, $"Skill_{launch.SkillId}", arrived: effect => LaunchSkillAsync(effect, launch));
    }

    static void LaunchSkillAsync(Node? effect, LaunchSkillData launch)
    {
        // Covers three cases: the caster vanished during loading, no node arrived, or the node
        // carries no SkillTemplate. Past this check both source and effect are non-null.
        if (launch.SourceUnit.NullIfDestroyed() is not { } source || effect?.Get<SkillTemplate>() is not { } template)
        {
            PoolManager.Despawn(effect);
            return;
        }
        // An exception from the placement or the template is logged here and does not reach the
        // loader that made the callback.
        try
        {
            // A local copy is needed because a property of the readonly record cannot be passed by
            // ref.
            var aim = launch.TargetLocation;
            // A destroyed target is passed as null, so positions based on the target fall back to
            // the caster.
            effect.Position = GetStartingSkillPosition(launch.SkillId, launch.TargetType, source, launch.TargetUnit.NullIfDestroyed(), ref aim);
            // Position and rotation must be set before Run, because templates read them from their
            // node to place the parts they spawn.
            effect.LocalRotation = Quaternion.Identity;
            template.Run(launch with { TargetLocation = aim });
        }
        catch (Exception e) { Logger.LogException(e, sendPacket: true); }
    }

    /// <summary>Returns where the effect of a skill starts. Some skills also change <paramref name="targetPosition"/>.</summary>
    public static Vector3 GetStartingSkillPosition(ushort skillId, int targetType, WorldUnit? source, WorldUnit? target, ref Vector3 targetPosition)
    {
        // This return and the next leave targetPosition as the caller gave it.
        if (source is null) return Vector3.Zero;
        if (skillId == 0) return source.Position;

        var own = source.Position;
        // Without a target this equals own, so a SINGLE skill then aims at the caster's position.
        var other = (target ?? source).Position;
        var root = source.GetRootBonePosition();
        // An upward offset of two thirds of the caster's height, also used for aims at the target.
        // With GetHeight 5 and own.Y 2 it is 3 * 2 / 3 = 2. Max keeps it from pointing down.
        var chest = Vector3.UnitY * (Math.Max(0, source.GetHeight() - own.Y) * 2 / 3);
        // Each row of both tables gives the target position, then the start.
        var (aim, usual) = targetType switch
        {
            SkillTargetType.SINGLE => (other, root),
            SkillTargetType.LOCATION => (targetPosition, targetPosition),
            SkillTargetType.NONE => (targetPosition, own),
            _ => (targetPosition, other),
        };
        (targetPosition, var start) = skillId switch
        {
            TELEPORT or TWISTER or EVIL_SPIRIT or INFERNO or NOVA or TWISTING_SLASH or RAGEFUL_BLOW or GREATER_FORTITUDE or FIRE_BREATH
                or FIRE_SLASH or EARTHQUAKE or SUMMON or PLASMA_STORM or DRAIN_LIFE or DAMAGE_REFLECTION or BERSERKER or SLEEP
                or (>= WEAKNESS and <= POLLUTION) or LIGHTNING_SHOCK or STRIKE_OF_DESTRUCTION or FLAME_STRIKE or GIGANTIC_STORM or SHINING_BIRD
                or SPEAR_STORM or UNLEASHED_ORB or DARK_SIDE or DRAGON_ROAR or RED_ARMOR_IGNORE or FITNESS or DEFENSE_SUCCESS_RATE or PHOENIX_SHOT
                or CIRCLE_SHIELD or OBSIDIAN or MAGIC_PIN or (>= HARSH_STRIKE and <= BRECHE) or MAGIC_ARROW or PLASMA_BALL
                or (>= BURST_RW and <= DARKNESS) or (>= ELITE_MONSTER and <= DETECTION) or DEMOLISH or BLOOD_STORM or NIGHT or BLOOD_HOWLING or RUSH
                or SHADOW_STEP or PARALYZE or BURST or (>= FIRE_BEAST and <= FIRE_BLOOD) or DARK_PHOENIX_SHOT or ARCHANGELS_WILL or SWORD_WRATH
                or STRONG_BELIEF or SOLID_PROTECTION or (>= ICE_BREAKER and <= DEATH_ICE) or (>= CHAOS_BLADE and <= FIXED_FIRE) or RAINING_ARROW
                or WIND_GLAIVE or ILLUSION_AVATAR or ILLUSION_BLADE => (aim, own),
            POISON or METEORITE or MASS_TELEPORT or HEAL or GREATER_DEFENSE or GREATER_DAMAGE or (>= SUMMON_GOBLIN and <= SUMMON_SOLDIER) or COMBO
                or INFINITY_ARROW or RECOVERY or FIERCE_DRAGON or REFLECTION_BARRIER or ORB_BURST or ULTIMATE_FORCE or CURE or PARTY_HEALING
                or BLESS or SUMMON_SATYROS or EVASION or POISON_STORM or FROZEN_SLAYER or BLOODYING_HIT or (>= BEGINNER_HEAL and <= BEGINNER_BLESS)
                or AGILITY_BOOSTER or GREATER_ELEMENTAL_DAMAGE or GREATER_ELEMENTAL_DEFENSE => (aim, other),
            POWER_WAVE or TRIPLE_SHOT or PENETRATION or POWER_SLASH or FIRE_SCREAM or CHAOTIC_DISEIER or FOCUS_SHOT or CHARGE_SLASH or BLADE_STORM =>
                (other, own),
            BLAST or METEOR_STRIKE or DARK_BLAST or METEOR_STRIKE_2 => (other, other),
            EARTH_PRISON or METEOR_STORM => (own, own),
            FLAME or DECAY or ICE_STORM or LIGHTNING_STORM or DARK_PLASMA => (aim, aim),
            FIRE_BALL or ENERGY_BALL or MAGIC_SHOT or HOLY_BOLT => (target?.GetRootBonePosition() ?? aim, usual),
            ICE => (other + Vector3.UnitY, other),
            AQUA_BEAM or FORCE or ELECTRIC_SPARK or FORCE_WAVE or MULTI_SHOT => (aim, root),
            FIRE_BURST or SOUL_SEEKER or WIND_SOUL => (aim + chest, root),
            CRITICAL_DAMAGE => (root, root),
            LARGE_RING_BLOWER or UPPER_BEAST or CHAIN_DRIVE or DRAGON_SLAYER or SPIRIT_HOOK => (other + chest, own + chest),
            _ => (aim, usual),
        };
        // The skill's row has the last word over the target type: TRIPLE_SHOT always gives (other,
        // own), while an unlisted skill keeps the pair of its type. An unlisted SINGLE skill
        // therefore starts at the caster's root bone, and its targetPosition is now the target's
        // position.
        return start;
    }
}

/// <summary>One use of a skill.</summary>
/// <param name="Initial">Shown for the player's character before the server's confirmation.</param>
/// <param name="Data">A number from the server that selects a variant of some effects.</param>
readonly record struct LaunchSkillData(
    ushort SkillId, int TargetType, WorldUnit? SourceUnit, WorldUnit? TargetUnit, Vector3 TargetLocation, bool Initial, int Data);
