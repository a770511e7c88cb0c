using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>
/// What the player wants in a fight. After a click on a foe, the character strikes it with the weapon until it falls or the player wants
/// something else. The right button uses the selected skill, and the weapon then goes on with the foe that the skill has struck.
/// A press that comes during a blow waits for the blow's end; a click on the ground waits until the character can walk.
/// <see cref="AutoAttackProc"/> calls <see cref="GoOn"/> in each frame.
/// </summary>
public sealed class MouseAttack : Singleton<MouseAttack>
{
    /// <summary>Seconds for which a press of the right button is tried again, counted from its first try.</summary>
    const double PATIENCE = 0.7;

    /// <summary>Seconds until a refused blow is tried again. Without arrows, every blow is refused.</summary>
    const double RETRY = 1.5;

    /// <summary>The weapon goes on with a foe that is up to so many cells out of its reach.</summary>
    const float NEAR = 2;

    /// <summary>Cells around the own character within which a press on the ground means the character itself.</summary>
    const float OWN_FIGURE = 1.5f;

    /// <summary>The foe that the weapon strikes.</summary>
    WorldUnit? _foe;

    /// <summary>What the last press of the right button pointed at, and until when the skill is tried.</summary>
    (WorldUnit? Unit, Vector3 Point, double Until) _press;

    /// <summary>The skill was tried for this press, so the time until it is given up runs.</summary>
    bool _isPressTried;

    /// <summary>The skill was used for this press. It is used again only while the button is held.</summary>
    bool _isPressServed;

    /// <summary>The clicked point to which the character walks as soon as it can.</summary>
    Vector3? _walk;

    /// <summary>When the weapon strikes again after a refused blow.</summary>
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

    /// <summary>The player has clicked on something. A foe is fought from now on; anything else ends the fight.</summary>
    public void Strike(ObjectBase? pressed)
    {
        Stop();
        if (pressed is not WorldUnit unit || !IsFoe(unit)) return;
        _foe = unit;
        AutoAttackProc.EndFollowing();
        if (!AutoAttack.IsAutoAttack || ViewportManager.Me is not { } me) return;
        // The automatic hunt strikes only foes in its range, so it has to walk to this one first.
        if (WorldData.DistanceFloor(me.Position, unit.Position) > AutoAttack.GetAttackRange())
            AutoAttackProc.BeingFollowTarget(unit, Math.Max(1, AttackManager.GetWeaponRange()), skill: false);
    }

    /// <summary>After the end of an automatic hunt, the character finishes the fight with a foe close by, unless the player walks away.</summary>
    internal void FinishFight()
    {
        if (ViewportManager.Me is not { } me || me.IsOwnWalk || _walk is not null) return;
        if (ViewportManager.FindUnit(ViewportManager.Target) is not { } foe || foe.LastTarget != me.ID) return;
        if (WorldData.DistanceFloor(me.Position, foe.Position) <= AttackManager.GetWeaponRange() + NEAR) Strike(foe);
    }

    /// <summary>The right button is down over a place, and perhaps over a unit.</summary>
    /// <param name="isPress">True in the first frame, false while the button is held.</param>
    public void Cast(WorldUnit? unit, Vector3 point, bool isPress)
    {
        if (isPress)
        {
            _isPressTried = false;
            _isPressServed = false;
        }
        AutoAttack.SelectOwnSkill();
        var hasNoSkill = SkillManager.SelectedSkill is 0 or SkillManager.NO_SKILL;
        if (hasNoSkill && SkillManager.GetSkill(SkillManager.GetSkillBind(0)) is { } firstOfBar) SkillManager.SelectSkill(firstOfBar.Id);
        _press = (unit, point, Game.Clock.Now + PATIENCE);
        _walk = null;
        if (isPress && ViewportManager.Me is { IsLive: true } me) WarnIfUseless(me, unit);
    }

    /// <summary>Tells the player when the selected skill can have no effect.</summary>
    void WarnIfUseless(WorldPlayer me, WorldUnit? unit)
    {
        var isFoeOutside = unit is not null && IsFoe(unit) && !AttackManager.IsPeaceful(unit.Position);
        if (AttackManager.IsPeaceful(me.Position) && !isFoeOutside)
        {
            Channels.Complain(T("No skill works on safe ground."));
            return;
        }
        if (SkillManager.GetSkill(SkillManager.SelectedSkill) is not { } skill || SkillDef.MarkFor(skill.Id) is not { } mark) return;
        if (!SkillDef.IsOpenTo(skill.Id, Aim(me, skill).Target))
            Channels.Complain(T("First your foe must suffer from this: {0}.", LanguageManager.GetText(LanguageFile.BuffName, mark)));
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

    /// <summary>Does the next thing that the player wants, if the character can. False when it is free for something else.</summary>
    internal bool GoOn(WorldPlayer me)
    {
        if (_foe is not null && !IsFighting(_foe)) _foe = null;
        if (!me.IsLive)
        {
            Stop();
            return true;
        }
        if (me.IsNonLoopAnimation())
        {
            // The time for which a press is tried begins after the blow.
            if (IsSkillWanted && !_isPressTried) _press.Until = Game.Clock.Now + PATIENCE;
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

    /// <summary>Whether the weapon goes on with its foe. In an automatic hunt, the hunt chooses whom to strike.</summary>
    static bool IsFighting(WorldUnit foe) => foe.Live() is { IsLive: true } && foe.ID == ViewportManager.Target && !AutoAttack.IsAutoAttack;

    /// <summary>True when the weapon strikes, or the character is on its way to the foe.</summary>
    static bool TryStrike(WorldPlayer me, WorldUnit foe) => AttackManager.ProcessAttack(foe.ID, false, AttackManager.NoPoint)
        || AutoAttackProc.Instance.Plan is not null || LeavesSafeGround(me, foe, skill: null);

    /// <summary>True when the character sets out from safe ground, where nobody can fight, to a foe who stands outside of it.</summary>
    static bool LeavesSafeGround(WorldPlayer me, WorldUnit foe, Skill? skill)
    {
        if (!AttackManager.IsPeaceful(me.Position) || AttackManager.IsPeaceful(foe.Position)) return false;
        if (!AttackManager.MayAttack(me, skill, foe)) return false;
        var range = skill?.GetChainedValue(SkillChainedId.RANGE) ?? AttackManager.GetWeaponRange();
        AutoAttackProc.BeingFollowTarget(foe, Math.Max(1, range), skill is not null);
        return true;
    }

    /// <summary>True when the skill is used, or the character is on its way to use it.</summary>
    bool TryCast(WorldPlayer me)
    {
        _isPressTried = true;
        AutoAttack.SelectOwnSkill();
        if (SkillManager.GetSkill(SkillManager.SelectedSkill) is not { } skill) return false;
        var (target, point) = Aim(me, skill);
        if (target is not null && AutoAttackProc.Instance.Plan is { IsSkill: true } plan && plan.Foe == target) return true;
        // The server moves a teleporting character in the direction in which it looks.
        if (skill.Id == SkillDef.TELEPORT && me.IsMoveAllowed()) me.SetDirection(_press.Point, smooth: false);

        var isCast = AttackManager.ProcessAttack(target?.ID ?? ViewportManager.NO_TARGET, true, point);
        var isOnItsWay = AttackManager.IsAttackSkill;
        var foe = target is not null && IsFoe(target) ? target : null;
        if (!isCast && !isOnItsWay)
        {
            var isPressed = foe is not null && foe == _press.Unit;
            if (!isPressed || !LeavesSafeGround(me, foe!, skill)) return false;
        }
        _press = default;
        _isPressServed = true;
        // The selected foe shows its life bar.
        if (foe is not null) ViewportManager.Target = foe.ID;
        // Archers and mages may want to keep away from a foe that their weapon has not struck yet.
        if (_foe is not null || AttackManager.IsHandToHand) KeepWeaponBusy(me, foe ?? _foe, isCast);
        return true;
    }

    /// <summary>After a skill the weapon goes on with its foe, unless that is too far away.</summary>
    void KeepWeaponBusy(WorldPlayer me, WorldUnit? foe, bool isCast)
    {
        if (foe is null) return;
        var distanceAtUse = isCast ? WorldData.DistanceFloor(me.Position, foe.Position) : AttackManager.AttackDistance;
        _foe = distanceAtUse <= AttackManager.GetWeaponRange() + NEAR ? foe : null;
    }

    /// <summary>Whom the skill is for, and the point at which it is aimed.</summary>
    (WorldUnit? Target, Vector3 Point) Aim(WorldPlayer me, Skill skill)
    {
        var pressed = _press.Unit.Live() is { IsLive: true } unit ? unit : null;
        var pressedFoe = pressed is not null && IsFoe(pressed) ? pressed : null;
        var selected = ViewportManager.FindUnit(ViewportManager.Target) is { IsLive: true } target ? target : null;
        var selectedFoe = selected is not null && IsFoe(selected) ? selected : null;
        switch (skill.GetChainedValue(SkillChainedId.TARGET_TYPE))
        {
            case SkillTargetType.SINGLE or SkillTargetType.TARGET_BUFF:
                return (pressedFoe ?? selectedFoe ?? NearestFoe(me, skill), _press.Point);
            case SkillTargetType.ALLY:
                var meansOneself = selectedFoe is not null || WorldData.Distance2(me.Position, _press.Point) < OWN_FIGURE;
                return (pressed?.ToPlayer ?? (meansOneself ? null : selected?.ToPlayer), AttackManager.NoPoint);
            case SkillTargetType.NONE:
                // The skill strikes all around the character, who walks up to the pressed foe first.
                return (skill.IsAttack ? pressedFoe : null, AttackManager.NoPoint);
            default:
                return pressedFoe is not null ? (pressedFoe, _press.Point) : (null, InRange(me, skill, _press.Point));
        }
    }

    /// <summary>The point itself, or the farthest on the way there that the skill reaches.</summary>
    static Vector3 InRange(WorldPlayer me, Skill skill, Vector3 point)
    {
        // Ranges are counted from cell to cell, which may come to this much more than the way itself.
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
