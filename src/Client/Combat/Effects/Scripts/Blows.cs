using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Twisting slash: a copy of the weapon circles the caster.</summary>
public sealed class Skill_41 : SkillTemplate
{
    public string SparksAsset { get; set; } = "";
    public float RotateSpeed { get; set; }
    public float WeaponDestroyTime { get; set; }

    /// <summary>The copy's start, relative to this effect.</summary>
    public Vector3 Position { get; set; }

    /// <summary>An extra rotation of the copy, which otherwise faces the caster.</summary>
    public Vector3 Rotation { get; set; }

    protected override void Init()
    {
        var middle = Node.Position;
        CopyWeapon(Position, WeaponDestroyTime, weapon =>
        {
            var start = weapon.Position - middle;
            // The mover starts only in the next frame.
            weapon.Rotation *= EulerRotation(Rotation);
            Mover.Steer(weapon, (age, _) =>
            {
                weapon.Position = middle + Vector3.Transform(start, YawRotation(RotateSpeed * age));
                weapon.LookAt(middle with { Y = weapon.Position.Y });
                weapon.Rotation *= EulerRotation(Rotation);
                return true;
            });
        });
        ShowHere(SparksAsset);
    }
}

/// <summary>Rageful blow: a copy of the weapon rises spinning, turns its tip down and breaks the ground.</summary>
public sealed class Skill_42 : SkillTemplate
{
    public float WeaponDestroyTime { get; set; }
    public float WeaponRotateTime { get; set; }
    public float WeaponFallTime { get; set; }
    public float WeaponUpSpeed { get; set; }
    public float WeaponRotateSpeed { get; set; }
    public float WeaponFallSpeed { get; set; }

    /// <summary>The copy's start, relative to this effect.</summary>
    public Vector3 Position { get; set; }

    /// <summary>How far above its start the copy turns its tip down.</summary>
    public float WeaponMoveDistance { get; set; }

    /// <summary>How far above its start the copy lands.</summary>
    public float WeaponFallDistance { get; set; }

    public string WeaponThrowSoundAsset { get; set; } = "";
    public string WeaponFallSoundAsset { get; set; } = "";
    public string EarthBreakEffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (Source is null) return;
        var fall = Game.Clock.Now + WeaponRotateTime;
        CopyWeapon(Position, WeaponDestroyTime, weapon => Throw(weapon, fall));
        AudioManager.PlayClip(WeaponThrowSoundAsset);
        Later(WeaponRotateTime + WeaponFallTime, () =>
        {
            AudioManager.PlayClip(WeaponFallSoundAsset);
            ShowHere(EarthBreakEffectAsset);
        });
    }

    void Throw(Node weapon, double fall)
    {
        var start = weapon.Position;
        var yaw = Node.Yaw;
        Mover.Steer(weapon, (age, seconds) =>
        {
            var rises = Game.Clock.Now < fall;
            var height = rises ? WeaponMoveDistance : WeaponFallDistance;
            var speed = rises ? WeaponUpSpeed : WeaponFallSpeed;
            Approach(weapon, start + Vector3.UnitY * height, speed * seconds);
            // Weapon models point upwards, so 180 degrees turn the tip down.
            weapon.Rotation = EulerRotation(new(rises ? WeaponRotateSpeed * age : 180, yaw, 0));
            return Game.Clock.Now < fall + WeaponFallTime;
        });
    }
}

/// <summary>Shows an effect at the caster or on its weapon.</summary>
public sealed class Skill_Weapon : SkillTemplate
{
    public bool WeaponAttach { get; set; }
    public string WeaponEffectAsset { get; set; } = "";

    protected override void Init()
    {
        // ShowsCasterEffects would exclude the player's skills that only the server launches.
        if (!IsInitialCheck() || Source is not { } source) return;
        // The effect follows the weapon. As its child, it would end up in the weapon's pool.
        if (WeaponAttach) ShowOn(WeaponEffectAsset, source.GetEquipment(EquipmentType.WEAPON_01)?.Node);
        else ShowAt(WeaponEffectAsset, Node.Position);
    }
}

/// <summary>Shows an effect in the right hand.</summary>
public sealed class SkillIllusionBlade : SkillTemplate
{
    public string HandEffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowOn(HandEffectAsset, RightHand ?? Source!.Node);
    }
}

/// <summary>Strike of destruction: a wave from the caster to the target position.</summary>
public sealed class Skill_232 : SkillTemplate
{
    public string Effect1Asset { get; set; } = "";
    public string Effect2Asset { get; set; } = "";
    public string Effect3Asset { get; set; } = "";

    protected override void Init()
    {
        var length = Vector3.Distance(Node.Position, TargetLocation);
        ShowHere(Effect1Asset);
        ShowAt(Effect2Asset, TargetLocation, Node.Rotation);
        ShowHere(Effect3Asset, effect =>
        {
            foreach (var emitter in effect.All<Emitter>()) emitter.March = length;
        });
    }
}

/// <summary>Large ring blower: a punch, and an explosion on the target.</summary>
public sealed class Skill_260 : SkillTemplate
{
    public string PunchEffectPrefabAsset { get; set; } = "";
    public string ExplosionPrefabAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowHere(PunchEffectPrefabAsset);
        ShowHit(ExplosionPrefabAsset);
    }
}

/// <summary>Upper beast: an uppercut, and an explosion on the target.</summary>
public sealed class Skill_261 : SkillTemplate
{
    public string PunchPrefabAsset { get; set; } = "";
    public string ExplosionPrefabAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowHere(PunchPrefabAsset);
        ShowHit(ExplosionPrefabAsset);
    }
}

/// <summary>Chain drive: an explosion on the target.</summary>
public sealed class Skill_262 : SkillTemplate
{
    public string ExplosionPrefabAsset { get; set; } = "";

    protected override void Init() => ShowHit(ExplosionPrefabAsset);
}

/// <summary>Dark side: an effect at the caster.</summary>
public class Skill_263 : SkillTemplate
{
    public string EffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowHere(EffectAsset);
    }
}

/// <summary>Harsh strike: an effect at the caster.</summary>
public sealed class Skill_276 : Skill_263;

/// <summary>Dragon slayer: an explosion on the target.</summary>
public sealed class Skill_265 : SkillTemplate
{
    public string ExplosionAsset { get; set; } = "";

    protected override void Init() => ShowHit(ExplosionAsset);
}

/// <summary>Phoenix shot: a projectile that flies to the target.</summary>
public sealed class Skill_270 : SkillTemplate
{
    public string SpinEffectAsset { get; set; } = "";

    protected override void Init()
    {
        var aim = TargetLocation;
        var target = Target;
        if (Source is not null) ShowHere(SpinEffectAsset, effect => effect.Get<SkillPhoenixShotSpin>()?.SetData(aim, target));
    }
}

/// <summary>Magic pin: three thrusts, quicker for a faster caster.</summary>
public sealed class Skill_274 : SkillTemplate
{
    const int THRUSTS = 3;

    /// <summary>Seconds between the thrusts if the formula below gives a negative pause.</summary>
    const float QUICK_PAUSE = 0.1f;

    public float EffectTime { get; set; } = 1;
    public string EffectAsset { get; set; } = "";
    public string ExplosionAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects)
        {
            // A rough formula: the animation speed is subtracted as if it were seconds.
            var pause = EffectTime - Source!.CurrentAnimationSpeed;
            Run(Thrust(pause < 0 ? QUICK_PAUSE : pause));
        }
        if (ShowsImpact && Target is { } target) ShowAt(ExplosionAsset, target.Position);
    }

    IEnumerator<Wait> Thrust(float pause)
    {
        for (var i = 0; i < THRUSTS; i++)
        {
            yield return Wait.Seconds(pause);
            ShowHere(EffectAsset);
        }
    }
}

/// <summary>Spirit hook: a punch with each hand, and an explosion that slowly follows the target.</summary>
public sealed class Skill_282 : SkillTemplate
{
    const float SECOND_PUNCH_DELAY = 0.3f;

    public string PunchAsset { get; set; } = "";
    public string ExplosionAsset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects)
        {
            ShowOn(PunchAsset, RightHand);
            Later(SECOND_PUNCH_DELAY, () => ShowOn(PunchAsset, LeftHand));
        }
        if (!ShowsImpact || Target is not { } target) return;
        ShowAt(ExplosionAsset, target.Position, arrived: burst => Mover.Steer(burst, (_, seconds) =>
        {
            if (!target.IsDestroyed) Approach(burst, target.Position, seconds);
            return !target.IsDestroyed;
        }));
    }
}

/// <summary>Pierce attack: effects at both ends, and particles that fly to one cell before the target.</summary>
public sealed class Skill_294 : SkillTemplate
{
    public string SourceEffectAsset { get; set; } = "";
    public string TargetEffectAsset { get; set; } = "";
    public string EffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (Source is not { } source) return;
        ShowHere(SourceEffectAsset);
        if (Target is not { } target) return;
        ShowAt(TargetEffectAsset, target.Position, target.Node.Rotation);
        var way = WorldData.DistanceFloor(source.Position, target.Position) - 1;
        var goal = way < 1 ? target.Position : source.Position + Vector3.Normalize(target.Position - source.Position) * way;
        ShowAt(EffectAsset, Node.Position, arrived: effect =>
        {
            foreach (var homing in effect.All<ParticleHoming>()) homing.FlyTo(goal + Vector3.UnitY * 1.5f);
        });
    }
}

/// <summary>Blood storm: an effect at the caster, and a storm at the target position.</summary>
public sealed class Skill_344 : SkillTemplate
{
    public string Effect1Asset { get; set; } = "";
    public string Effect2Asset { get; set; } = "";

    protected override void Init()
    {
        if (ShowsCasterEffects) ShowHere(Effect1Asset);
        if (ShowsImpact) ShowAt(Effect2Asset, TargetLocation, Node.Rotation);
    }
}

/// <summary>Rush: a trail behind the caster, and effects at the start and on the target.</summary>
public sealed class Skill_631 : SkillTemplate
{
    public string InitEffectAsset { get; set; } = "";
    public string InitFloorEffectAsset { get; set; } = "";
    public string TargetEffectAsset { get; set; } = "";

    protected override void Init()
    {
        if (Source is not { } source) return;
        if (ShowsCasterEffects)
        {
            ShowOn(InitEffectAsset, source.Node);
            ShowHere(InitFloorEffectAsset);
        }
        if (ShowsImpact && Target is { } target) ShowAt(TargetEffectAsset, target.Position, Node.Rotation);
    }
}
