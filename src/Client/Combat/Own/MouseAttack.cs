using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>
/// Attacks with the mouse. After a click on an enemy, the character attacks it with the weapon until it dies or the player does
/// something else. The right button uses the selected skill, and a melee weapon then continues with the skill's target.
/// A press during an attack is delayed until the attack ends, and a click on the ground until the character can walk.
/// <see cref="AutoAttackProc"/> calls <see cref="Update"/> in each frame.
/// </summary>
public sealed class MouseAttack : Singleton<MouseAttack>
{
    /// <summary>Seconds for which a press of the right button is retried, counted from the first try.</summary>
    const double PRESS_TIMEOUT = 0.7;

    /// <summary>Seconds until a refused weapon attack is retried, for example without arrows.</summary>
    const double RETRY = 1.5;

    /// <summary>The weapon continues with enemies, and skills find targets, up to this many cells out of their range.</summary>
    const float NEAR = 2;

    /// <summary>A press on the ground within this many cells means the character itself.</summary>
    const float SELF_RADIUS = 1.5f;

    /// <summary>The target of the weapon.</summary>
    WorldUnit? _foe;

    /// <summary>The target of the last press of the right button, and when its retries end.</summary>
    (WorldUnit? Unit, Vector3 Point, double Until) _press;

    /// <summary>The skill was tried for this press, so the timeout is running.</summary>
    bool _isPressTried;

    /// <summary>The skill was used for this press. It is used again only while the button is held.</summary>
    bool _isPressServed;

    /// <summary>The clicked point to which the character walks as soon as it can.</summary>
    Vector3? _walk;

    /// <summary>When the weapon attacks again after a refusal.</summary>
    double _nextTry;

    protected override void InitInstance()
    {
        Listen(Channels.TerrainClick, point =>
        {
            Stop();
            if (ViewportManager.Me is { IsLive: true } me && !WorldManager.IsLoading && !me.IsMoveAllowed()) _walk = point;
        });
        Listen(Channels.JoystickStart, _ => Stop());
        Listen(UserManager.OnWorldTeleportEvent, Stop);
        Listen(SceneLoader.OnLoadScene, _ => Stop());
    }

    /// <summary>Called after a click has selected an object. Starts a fight with an enemy; anything else ends the fight.</summary>
    public void SetWeaponTarget(ObjectBase? pressed)
    {
        Stop();
        if (pressed is not WorldUnit unit || !IsFoe(unit)) return;
        _foe = unit;
        AutoAttackProc.EndFollowing();
        if (!AutoAttack.IsAutoAttack || ViewportManager.Me is not { } me) return;
        // Auto hunt only attacks enemies in its range, so the character must walk to this one first.
        if (WorldData.DistanceFloor(me.Position, unit.Position) > AutoAttack.GetAttackRange())
            AutoAttackProc.BeingFollowTarget(unit, Math.Max(1, AttackManager.GetWeaponRange()), skill: false);
    }

    /// <summary>After auto hunt ends, continues the fight with a nearby enemy, unless the player walks away.</summary>
    internal void ResumeFight()
    {
        if (ViewportManager.Me is not { } me || me.IsWalkByPlayer || _walk is not null) return;
        if (ViewportManager.FindUnit(ViewportManager.Target) is not { } foe || foe.LastTarget != me.ID) return;
        if (WorldData.DistanceFloor(me.Position, foe.Position) <= AttackManager.GetWeaponRange() + NEAR) SetWeaponTarget(foe);
    }

    /// <summary>Called while the right button is down over the ground, and perhaps over a unit.</summary>
    /// <param name="isPress">True in the first frame, false while the button is held.</param>
    public void Cast(WorldUnit? unit, Vector3 point, bool isPress)
    {
        if (isPress)
        {
            _isPressTried = false;
            _isPressServed = false;
        }
        AutoAttack.SelectPlayerSkill();
        var hasNoSkill = SkillManager.SelectedSkill is 0 or SkillManager.NO_SKILL;
        if (hasNoSkill && SkillManager.GetSkill(SkillManager.GetSkillBind(0)) is { } firstOfBar) SkillManager.SelectSkill(firstOfBar.Id);
        _press = (unit, point, Game.Clock.Now + PRESS_TIMEOUT);
        _walk = null;
        if (isPress && ViewportManager.Me is { IsLive: true } me) WarnIfUseless(me, unit);
    }

    /// <summary>Explains to the player why the selected skill cannot work.</summary>
    void WarnIfUseless(WorldPlayer me, WorldUnit? unit)
    {
        var isFoeOutside = unit is not null && IsFoe(unit) && !AttackManager.IsFightForbidden(unit.Position);
        if (AttackManager.IsFightForbidden(me.Position) && !isFoeOutside)
        {
            Channels.ShowError(T("No skill works on safe ground."));
            return;
        }
        if (SkillManager.GetSkill(SkillManager.SelectedSkill) is not { } skill || SkillDef.RequiredDebuff(skill.Id) is not { } mark) return;
        if (!SkillDef.WorksOn(skill.Id, Aim(me, skill).Target))
            Channels.ShowError(T("First your foe must suffer from this: {0}.", LanguageManager.GetText(LanguageFile.BuffName, mark)));
    }

    void Stop()
    {
        _foe = null;
        _press = default;
        _walk = null;
        _nextTry = 0;
    }

    bool IsSkillWanted => _press.Until > Game.Clock.Now && (!_isPressServed || Game.Input.IsDown(MouseButton.Right));

    public static bool IsFoe(WorldUnit unit) => unit switch
    {
        WorldCreature creature => creature.Type == WorldObjectType.Creature && !creature.IsSummoned,
        WorldPlayer player => !player.IsMe && AttackManager.IsAttackable(player),
        _ => false,
    };

    /// <summary>Carries out the player's pending input, if the character can. Returns false if it is free for auto hunt.</summary>
    internal bool Update(WorldPlayer me)
    {
        if (_foe is not null && !IsFighting(_foe)) _foe = null;
        if (!me.IsLive)
        {
            Stop();
            return true;
        }
        if (me.IsNonLoopAnimation())
        {
            // The timeout of a press starts after the current animation.
            if (IsSkillWanted && !_isPressTried) _press.Until = Game.Clock.Now + PRESS_TIMEOUT;
            return true;
        }
        if (IsSkillWanted && TryCast(me)) return true;
        if (_walk is { } point)
        {
            if (me.IsMoveAllowed()) Channels.TerrainClick.Invoke(point);
            return true;
        }
        if (_foe is null) return false;
        var isWaiting = AutoAttackProc.Instance.Plan is not null || Game.Clock.Now < _nextTry;
        if (!isWaiting && !TryStrike(me, _foe)) _nextTry = Game.Clock.Now + RETRY;
        return true;
    }

    /// <summary>Whether the weapon continues with its target. During auto hunt, the hunt selects the targets.</summary>
    static bool IsFighting(WorldUnit foe) => foe.NullIfDestroyed() is { IsLive: true } && foe.ID == ViewportManager.Target && !AutoAttack.IsAutoAttack;

    /// <summary>Attacks with the weapon, or walks to the enemy. Returns false if neither is possible.</summary>
    static bool TryStrike(WorldPlayer me, WorldUnit foe) => AttackManager.ProcessAttack(foe.ID, false, AttackManager.NoPoint)
        || AutoAttackProc.Instance.Plan is not null || TryLeaveSafeZone(me, foe, skill: null);

    /// <summary>Walks out of a safe zone, where fighting is forbidden, to an enemy outside. Returns false if that is impossible.</summary>
    static bool TryLeaveSafeZone(WorldPlayer me, WorldUnit foe, Skill? skill)
    {
        if (!AttackManager.IsFightForbidden(me.Position) || AttackManager.IsFightForbidden(foe.Position)) return false;
        if (!AttackManager.MayAttack(me, skill, foe)) return false;
        var range = skill?.GetChainedValue(SkillChainedId.RANGE) ?? AttackManager.GetWeaponRange();
        AutoAttackProc.BeingFollowTarget(foe, Math.Max(1, range), skill is not null);
        return true;
    }

    /// <summary>Uses the skill, or walks to its target. Returns false if neither is possible.</summary>
    bool TryCast(WorldPlayer me)
    {
        _isPressTried = true;
        AutoAttack.SelectPlayerSkill();
        if (SkillManager.GetSkill(SkillManager.SelectedSkill) is not { } skill) return false;
        var (target, point) = Aim(me, skill);
        if (WillUseSkillOn(target)) return true;
        // The server moves a teleporting character in the direction that it faces.
        if (skill.Id == SkillDef.TELEPORT && me.IsMoveAllowed()) me.SetDirection(_press.Point, smooth: false);

        var isCast = AttackManager.ProcessAttack(target?.ID ?? ViewportManager.NO_TARGET, true, point);
        var foe = target is not null && IsFoe(target) ? target : null;
        if (!isCast && !WillUseSkillOn(target))
        {
            var isPressed = foe is not null && foe == _press.Unit;
            if (!isPressed || !TryLeaveSafeZone(me, foe!, skill)) return false;
        }
        _press = default;
        _isPressServed = true;
        // Selecting the enemy shows its health bar.
        if (foe is not null) ViewportManager.Target = foe.ID;
        // Archers and mages may want to keep their distance, so a skill does not start a weapon fight for them.
        if (_foe is not null || AttackManager.IsMelee) ContinueWithWeapon(me, foe ?? _foe, isCast);
        return true;
    }

    static bool WillUseSkillOn(WorldUnit? target) => target is not null && AttackManager.IsAttackSkill && AutoAttackProc.Instance.Plan?.Foe == target;

    /// <summary>After a skill, the weapon continues with the enemy, unless that is too far away.</summary>
    void ContinueWithWeapon(WorldPlayer me, WorldUnit? foe, bool isCast)
    {
        if (foe is null) return;
        var distanceAtUse = isCast ? WorldData.DistanceFloor(me.Position, foe.Position) : AttackManager.AttackDistance;
        _foe = distanceAtUse <= AttackManager.GetWeaponRange() + NEAR ? foe : null;
    }

    /// <summary>The unit and the point at which the skill is aimed.</summary>
    (WorldUnit? Target, Vector3 Point) Aim(WorldPlayer me, Skill skill)
    {
        var pressed = _press.Unit.NullIfDestroyed() is { IsLive: true } unit ? unit : null;
        var pressedFoe = pressed is not null && IsFoe(pressed) ? pressed : null;
        var selected = ViewportManager.FindUnit(ViewportManager.Target) is { IsLive: true } target ? target : null;
        var selectedFoe = selected is not null && IsFoe(selected) ? selected : null;
        switch (skill.GetChainedValue(SkillChainedId.TARGET_TYPE))
        {
            case SkillTargetType.SINGLE or SkillTargetType.TARGET_BUFF:
                return (pressedFoe ?? selectedFoe ?? NearestFoe(me, skill), _press.Point);
            case SkillTargetType.ALLY:
                var meansOneself = selectedFoe is not null || WorldData.Distance2(me.Position, _press.Point) < SELF_RADIUS;
                return (pressed?.ToPlayer ?? (meansOneself ? null : selected?.ToPlayer), AttackManager.NoPoint);
            case SkillTargetType.NONE:
                // The skill hits all around the character, so the character first walks up to the clicked enemy.
                return (skill.IsAttack ? pressedFoe : null, AttackManager.NoPoint);
            default:
                return pressedFoe is not null ? (pressedFoe, _press.Point) : (null, ClampToRange(me, skill, _press.Point));
        }
    }

    /// <summary>The point itself, or the farthest point towards it that is in range.</summary>
    static Vector3 ClampToRange(WorldPlayer me, Skill skill, Vector3 point)
    {
        // Ranges are measured between cells, which can be up to this much more than the real distance.
        const float ROUNDING = 1.5f;

        var range = skill.GetChainedValue(SkillChainedId.RANGE);
        if (AutoAttack.IsAutoAttack) range = Math.Min(range, AutoAttack.GetAttackRange());
        if (range == 0 || WorldData.DistanceFloor(me.Position, point) <= range) return point;
        return Vector3.Lerp(me.Position, point, Math.Max(0.5f, range - ROUNDING) / WorldData.Distance2(me.Position, point));
    }

    static WorldUnit? NearestFoe(WorldPlayer me, Skill skill)
    {
        if (ViewportManager.GetNearestTarget(skill.Id) is not WorldCreature foe) return null;
        return WorldData.DistanceFloor(me.Position, foe.Position) <= skill.GetChainedValue(SkillChainedId.RANGE) + NEAR ? foe : null;
    }
}
