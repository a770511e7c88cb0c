using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Explosion: a summoned object flies to the target position, larger with a better book.</summary>
public sealed class Skill_223 : SkillTemplate
{
    public string GroundEffectAsset { get; set; } = "";
    public string SummonAsset { get; set; } = "";

    protected override void Init()
    {
        var aim = TargetLocation;
        // MAX_LEVEL comes from the server, and may be 0.
        var scale = 0.4f + (ItemDefine.MAX_LEVEL > 0 ? 0.3f * BookLevel / ItemDefine.MAX_LEVEL : 0);
        ShowAt(GroundEffectAsset, Node.Position);
        Show(SummonAsset, new AsyncData { Position = Node.Position + Vector3.UnitX * RandomWithin(1), Scale = new(scale) },
            summon => summon.Get<SkillExplosion>()?.SetData(aim));
    }
}

/// <summary>Requiem: effects at the caster, then at the target position, more with a better book.</summary>
public sealed class Skill_224 : SkillTemplate
{
    /// <summary>Seconds until the effects at the target position. <see cref="SkillTemplate.Duration"/> must be longer.</summary>
    public const float TargetEffectTime = 1.1f;

    public string GroundEffectAsset { get; set; } = "";
    public string EffectSource1Asset { get; set; } = "";
    public string EffectSource2Asset { get; set; } = "";
    public string EffectTarget1Asset { get; set; } = "";
    public string EffectTarget2Asset { get; set; } = "";
    public string EffectTarget3Asset { get; set; } = "";

    protected override void Init()
    {
        var position = Node.Position;
        var rotation = Node.Rotation;
        var level = BookLevel;
        ShowAt(GroundEffectAsset, position);
        ShowHere(EffectSource1Asset);
        Later(TargetEffectTime, () =>
        {
            ShowAt(EffectSource2Asset, position, rotation);
            ShowAt(EffectTarget1Asset, TargetLocation);
            if (level > GOOD_BOOK) ShowAt(EffectTarget2Asset, TargetLocation);
            if (level > BEST_BOOK) ShowAt(EffectTarget3Asset, TargetLocation);
        });
    }
}

/// <summary>Pollution: clouds that drift around the target position, more with a better book.</summary>
public sealed class Skill_225 : SkillTemplate
{
    public string GroundEffectAsset { get; set; } = "";
    public string Effect1Asset { get; set; } = "";
    public string Effect2Asset { get; set; } = "";

    protected override void Init()
    {
        ShowAt(GroundEffectAsset, Node.Position);
        ShowAt(Effect1Asset, TargetLocation);
        var clouds = BookLevel switch { > BEST_BOOK => 4, > GOOD_BOOK => 2, _ => 1 };
        for (var i = 0; i < clouds; i++) ShowAt(Effect2Asset, TargetLocation, RandomYawRotation());
    }
}

/// <summary>An effect in the hand that holds the book, and one on the target or around the caster.</summary>
public sealed class Skill_Summoner : SkillTemplate
{
    public bool OnTarget { get; set; }
    public string HandEffectAsset { get; set; } = "";
    public string TargetEffectAsset { get; set; } = "";
    public string TargetEffectSoundAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowOn(HandEffectAsset, LeftHand);
        if (!ShowsImpact || TargetEffectAsset == "" || (OnTarget ? Target?.Node : Node) is not { } leader) return;
        ShowOn(TargetEffectAsset, leader);
        AudioManager.PlayClip(TargetEffectSoundAsset);
    }
}

/// <summary>Fire beast and aqua beast: beasts appear one after another and run into the target.</summary>
public sealed class Skill_SummonerRuud : SkillTemplate
{
    public string GroundEffectAsset { get; set; } = "";
    public string SummonAsset { get; set; } = "";
    public string ExplosionAsset { get; set; } = "";
    public int SummonCount { get; set => field = LimitCount(value); }

    /// <summary>Seconds from one beast to the next.</summary>
    public float SummonTime { get; set; }

    /// <summary>Seconds until a beast starts to run.</summary>
    public float SummonStartMovementTime { get; set; }

    /// <summary>Seconds that the beast runs.</summary>
    public float SummonReachTime { get; set; }

    /// <summary>Seconds that the beast stays after its run.</summary>
    public float SummonDestroyTime { get; set; }

    protected override void Init()
    {
        ShowAt(GroundEffectAsset, Node.Position);
        if (Target is not { } target || SummonCount == 0) return;
        var current = 0;
        Every(SummonTime, () =>
        {
            ShowAt(SummonAsset, Node.Position, Source?.Node.Rotation, summon => Travel(summon, target));
            return ++current < SummonCount;
        });
    }

    void Travel(Node summon, WorldUnit target)
    {
        var start = summon.Position;
        Mover.Steer(summon, (age, _) =>
        {
            if (age < SummonStartMovementTime) return true;
            if (target.IsDestroyed)
            {
                PoolManager.Despawn(summon);
                return false;
            }
            var part = (age - SummonStartMovementTime) / Math.Max(0.01f, SummonReachTime);
            summon.Position = Vector3.Lerp(start, target.Position, Math.Min(part, 1));
            summon.LookAt(target.Position);
            if (part < 1) return true;
            ShowAt(ExplosionAsset, summon.Position);
            PoolManager.Despawn(summon, SummonDestroyTime);
            return false;
        });
    }
}
