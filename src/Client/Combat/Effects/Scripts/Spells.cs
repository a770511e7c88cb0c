using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Lightning from the caster to the target.</summary>
public sealed class Skill_3 : SkillTemplate
{
    public LighteningScript? LighteningScript { get; set; }

    protected override void Init()
    {
        if (Source is null || Target is not { } target || LighteningScript is not { } bolt)
        {
            // Without a target, the sparks at the tip of the lightning would show beside the caster.
            PoolManager.Despawn(Node);
            return;
        }
        bolt.Target = target.RootBone;
        bolt.StartProcess();
    }
}

/// <summary>Evil spirit: spirits that fly off in random directions.</summary>
public sealed class Skill_9 : SkillTemplate
{
    public int DragonHeadCount { get; set => field = LimitCount(value); } = 4;
    public string DragonHeadAsset { get; set; } = "";
    public string EffectAsset { get; set; } = "";

    protected override void Init()
    {
        for (var i = 0; i < DragonHeadCount; i++)
        {
            ShowAt(DragonHeadAsset, Node.Position, RandomYawRotation());
            ShowAt(EffectAsset, Node.Position, RandomYawRotation());
        }
    }
}

/// <summary>Sends homing particles from the caster to the target.</summary>
public abstract class SkillSeeker : SkillTemplate
{
    protected void Send(string asset)
    {
        if (Source is { } source && Target is { } target) ShowAt(asset, source.GetRootBonePosition(), arrived: AimParticles(target.RootBone));
    }
}

/// <summary>Fire burst.</summary>
public sealed class Skill_61 : SkillSeeker
{
    public string HeadAsset { get; set; } = "";

    protected override void Init() => Send(HeadAsset);
}

/// <summary>Soul seeker.</summary>
public sealed class Skill_726 : SkillSeeker
{
    public string DragonHeadAsset { get; set; } = "";

    protected override void Init() => Send(DragonHeadAsset);
}

/// <summary>Wind soul.</summary>
public sealed class Skill_737 : SkillSeeker
{
    public string Asset { get; set; } = "";

    protected override void Init() => Send(Asset);
}

/// <summary>Electric spark: an effect in the right hand, and a beam.</summary>
public sealed class Skill_65 : SkillTemplate
{
    public string EffectAsset { get; set; } = "";
    public string BeamAsset { get; set; } = "";

    protected override void Init()
    {
        ShowOn(EffectAsset, RightHand ?? Node);
        ShowHere(BeamAsset);
    }
}

/// <summary>Plasma storm: lightning from the mount to the target.</summary>
public sealed class Skill_76 : SkillTemplate
{
    protected override void Init()
    {
        if (Target is not { } target) return;
        SkillProcessor.ShowChainHit(SkillDef.PLASMA_STORM, target);
        ShowAt("ChainEffect_76", Node.Position + Vector3.UnitY * 1.5f, arrived: AimLightning(target.RootBone));
    }
}

/// <summary>Drain life: particles fly to the target, and others back to the caster.</summary>
public sealed class Skill_214 : SkillTemplate
{
    public string GlowingEffectAsset { get; set; } = "";
    public string EffectAsset { get; set; } = "";
    public string OrbEffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (Source is not { } source) return;
        ShowOn(GlowingEffectAsset, source.Node);
        ShowOn(OrbEffectAsset, Target?.RootBone, AimParticles(source.RootBone));
        ShowAt(EffectAsset, Node.Position, arrived: AimParticles(Target?.RootBone));
    }
}

/// <summary>Chain lightning: lightning from each hand to the first target.</summary>
public sealed class Skill_215 : SkillTemplate
{
    protected override void Init()
    {
        if (Target is not { } target) return;
        ShowOn("SkillEffect_215", RightHand ?? Source?.RootBone, AimLightning(target.RootBone));
        ShowOn("SkillEffect_215", LeftHand ?? Source?.RootBone, AimLightning(target.RootBone));
        SkillProcessor.ShowChainHit(SkillDef.CHAIN_LIGHTNING, target);
    }
}

/// <summary>Plasma ball: a ball that drifts ahead.</summary>
public sealed class Skill_284 : SkillTemplate
{
    public string AssetName { get; set; } = "";

    protected override void Init()
    {
        var data = Data;
        ShowHere(AssetName, effect => effect.Get<SkillEffect_284>()?.SetData(data));
    }
}

/// <summary>Lightning storm: an effect in both hands, and a storm at the target position.</summary>
public sealed class Skill_285 : SkillTemplate
{
    protected override void Init()
    {
        if (Source is null) return;
        if (ShowsCasterEffects)
        {
            ShowOn("SkillEffect_285_1", RightHand);
            ShowOn("SkillEffect_285_1", LeftHand);
        }
        if (ShowsImpact) ShowAt("SkillEffect_285_2", TargetLocation);
    }
}

/// <summary>Party healing: effects on caster and target, and lightning between them.</summary>
public sealed class Skill_426 : SkillTemplate
{
    protected override void Init()
    {
        Mark(Source);
        if (Target is not { } target || target == Source) return;
        Mark(target);
        if (Source is { } source) SkillProcessor.ProcessChainSkill(SkillDef.PARTY_HEALING, source, target);

        static void Mark(WorldUnit? unit)
        {
            if (unit is null) return;
            SkillProcessor.ShowChainHit(SkillDef.PARTY_HEALING, unit);
            ShowAt("SkillEffect_426_1", unit.Position);
        }
    }
}

/// <summary>Earth prison: an effect in the right hand, and a cage around the caster.</summary>
public sealed class Skill_495 : SkillTemplate
{
    public string Asset { get; set; } = "";
    public string HandEffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsImpact) ShowHere(Asset);
        if (ShowsCasterEffects) ShowOn(HandEffectAsset, RightHand);
    }
}

/// <summary>Illusion: an effect in the right hand.</summary>
public sealed class Skill_642 : SkillTemplate
{
    public string HandEffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowOn(HandEffectAsset, RightHand);
    }
}

/// <summary>Meteor strike: stones that fall on the target position. Only the first one explodes.</summary>
public sealed class Skill_724 : SkillTemplate
{
    public int Count { get; set => field = LimitCount(value); }

    /// <summary>The radius of the sphere in which the stones start.</summary>
    public float Radius { get; set; }

    /// <summary>The offset from the effect to the centre of that sphere.</summary>
    public Vector3 Translate { get; set; }
    public float Speed { get; set; }

    public string Asset { get; set; } = "";
    public string ExplosionAsset { get; set; } = "";
    public string CrackAsset { get; set; } = "";
    public string ExplosionClipAsset { get; set; } = "";

    protected override void Init()
    {
        var aim = TargetLocation;
        for (var i = 0; i < Count; i++)
        {
            var explodes = i == 0;
            ShowAt(Asset, Node.Position + Translate + InBall() * Radius,
                arrived: stone => Mover.Steer(stone, (_, seconds) => Fall(stone, aim, seconds, explodes)));
        }

        static Vector3 InBall()
        {
            while (true)
            {
                var point = RandomWithin(Vector3.One);
                if (point.LengthSquared() <= 1) return point;
            }
        }
    }

    bool Fall(Node stone, Vector3 aim, float seconds, bool explodes)
    {
        if (!Approach(stone, aim, Speed * seconds)) return true;
        if (!explodes) return false;
        ShowAt(ExplosionAsset, aim + Vector3.UnitY * 0.5f);
        ShowAt(CrackAsset, aim);
        AudioManager.PlayClip(ExplosionClipAsset);
        return false;
    }
}

/// <summary>Dark blast: two effects at the target position.</summary>
public sealed class Skill_733 : SkillTemplate
{
    public string BlastAsset { get; set; } = "";
    public string ExplosionAsset { get; set; } = "";

    protected override void Init()
    {
        ShowAt(BlastAsset, TargetLocation);
        ShowAt(ExplosionAsset, TargetLocation);
    }
}

/// <summary>Heals and buffs: an effect on the target's body, and one at its feet.</summary>
public sealed class Skill_Elf : SkillTemplate
{
    public string InitAsset { get; set; } = "";
    public string FloorAsset { get; set; } = "";

    protected override void Init()
    {
        if (Target is not { } target) return;
        ShowOn(InitAsset, target.RootBone);
        ShowAt(FloorAsset, target.Position);
    }
}

/// <summary>Sends a <see cref="Projectile"/> to the target position.</summary>
public sealed class Skill_Projectile : SkillTemplate
{
    public bool ApplyRotation { get; set; }
    public string Asset { get; set; } = "";

    protected override void Init()
    {
        var aim = TargetLocation;
        ShowAt(Asset, Node.Position, ApplyRotation ? Node.Rotation : null, effect =>
        {
            if (effect.Get<Projectile>() is not { } projectile)
            {
                PoolManager.Despawn(effect);
                return;
            }
            projectile.FollowTarget = false;
            projectile.TargetLocation = aim;
            projectile.Run();
        });
    }
}
