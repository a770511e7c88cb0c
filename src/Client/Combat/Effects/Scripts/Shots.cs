using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Triple shot: three arrows in a fan. Better bows and a <c>Data</c> of 1 add one each.</summary>
public sealed class Skill_24 : SkillTemplate
{
    const int ArrowCount = 3;

    /// <summary>Weapons from this ID on shoot one more arrow.</summary>
    static readonly ushort s_firstBetterBow = Item.Get(4, 18);

    public float Angle { get; set; }

    protected override void Init()
    {
        if (Source?.GetEquipmentData(EquipmentType.WEAPON_01) is not { } bow) return;
        var more = Data == 1 ? 1 : 0;
        ShootFan(SkillDef.TRIPLE_SHOT, ArrowCount + more + (bow.Id >= s_firstBetterBow ? 1 : 0), Angle + 10 * more);
    }
}

/// <summary>Ice arrow and penetration: a single arrow.</summary>
public sealed class Skill_51 : SkillTemplate
{
    protected override void Init() => SkillProcessor.LaunchArrow(Source, Target, SkillId, initial: false);
}

/// <summary>Multi shot: a wide fan of arrows with random delays.</summary>
public sealed class Skill_235 : SkillTemplate
{
    const int ARROW_COUNT = 6;

    public float Angle { get; set; }
    public float DelayTime { get; set; }

    protected override void Init() => ShootFan(SkillDef.MULTI_SHOT, ARROW_COUNT, Angle, DelayTime);
}

/// <summary>Magic arrow: a fan of darts that needs no bow.</summary>
public sealed class Skill_283 : SkillTemplate
{
    const int ARROW_COUNT = 3;

    /// <summary>The width of the fan in degrees.</summary>
    const float ANGLE = 45;

    /// <summary>Seconds from one dart to the next.</summary>
    const float DELAY = 0.1f;

    public string AssetName { get; set; } = "";

    protected override void Init()
    {
        if (Source is null) return;
        var (count, width) = Data == 1 ? (ARROW_COUNT + 1, ANGLE + 10) : (ARROW_COUNT, ANGLE);
        var position = Node.Position;
        var shot = 0;
        Every(DELAY, () =>
        {
            ShowAt(AssetName, position, FanRotation(shot, count, width));
            return ++shot < count;
        });
    }
}

/// <summary>Focus shot: parallel arrows from around the archer.</summary>
public sealed class Skill_727 : SkillTemplate
{
    public int ArrowCount { get; set => field = LimitCount(value); } = 5;
    public Vector3 PositionRange { get; set; }
    public float DelayTime { get; set; }

    protected override void Init()
    {
        if (Source is not { } source) return;
        for (var i = 0; i < ArrowCount; i++)
        {
            var position = source.Position + RandomWithin(PositionRange);
            var delay = DelayTime * Game.Random.NextSingle();
            SkillProcessor.LaunchArrow(source, null, position, Node.Rotation, SkillDef.FOCUS_SHOT, delay, null);
        }
    }
}

/// <summary>Arrows rise from the archer and, after the server's confirmation, rain down around it.</summary>
public sealed class SkillRainingArrow : SkillTemplate
{
    public string FireEffectAsset { get; set; } = "";
    public int FireEffectArrowCount { get; set; } = 10;
    public float FireEffectArrowsStartHeight { get; set; } = 2;
    public Vector3 FireEffectArrowsPositionRange { get; set; }
    public Vector3 FireEffectArrowsInitialRotation { get; set; }
    public Vector3 FireEffectArrowsRotationRange { get; set; }
    public float FireEffectArrowsDelay { get; set; } = 0.2f;

    /// <summary>The effect where a falling arrow hits the ground.</summary>
    public string FallingArrowsEffectAsset { get; set; } = "";
    public int FallingArrowsCount { get; set; } = 10;
    public float FallingArrowsHeight { get; set; } = 10;
    public Vector3 FallingArrowsPositionRange { get; set; }
    public Vector3 FallingArrowsInitialRotation { get; set; }
    public Vector3 FallingArrowsRotationRange { get; set; }
    public float FallingArrowsDelay { get; set; } = 0.2f;

    protected override void Init()
    {
        if (Source is not { } source) return;
        if (ShowsCasterEffects)
        {
            ShowAt(FireEffectAsset, source.Position);
            Volley(FireEffectArrowCount, FireEffectArrowsStartHeight, FireEffectArrowsPositionRange,
                FireEffectArrowsInitialRotation, FireEffectArrowsRotationRange, FireEffectArrowsDelay, null);
        }
        if (ShowsImpact)
            Volley(FallingArrowsCount, FallingArrowsHeight, FallingArrowsPositionRange,
                FallingArrowsInitialRotation, FallingArrowsRotationRange, FallingArrowsDelay, FallingArrowsEffectAsset);

        void Volley(int count, float height, Vector3 spread, Vector3 turn, Vector3 turnSpread, float delay, string? floorEffect)
        {
            for (var i = 0; i < LimitCount(count); i++)
                SkillProcessor.LaunchArrow(source, null, source.Position + Vector3.UnitY * height + RandomWithin(spread),
                    EulerRotation(turn + RandomWithin(turnSpread)), SkillDef.RAINING_ARROW, delay * Game.Random.NextSingle(), floorEffect);
        }
    }
}
