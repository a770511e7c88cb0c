using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>
/// The fight with a mouse. A click on a foe lets the weapon strike until the foe falls or the player wants something else;
/// the right button uses the selected skill, and the weapon goes on with whom that strikes. A press during a blow is kept until that is over,
/// and a click on the ground as long as anything holds the character.
/// </summary>
public sealed class MouseAttack : Singleton<MouseAttack>
{
    /// <summary>Seconds for which a press of the right button is tried again, from its first turn on.</summary>
    const double PATIENCE = 0.7;

    /// <summary>A blow that is refused, as for want of arrows, is not tried at every frame.</summary>
    const double RETRY = 1.5;

    /// <summary>Cells that one may be beyond the weapon's reach, and still go on with it after a skill.</summary>
    const float NEAR = 2;

    /// <summary>Cells around the own character within which a press means that; it goes through to the ground behind.</summary>
    const float OWN_FIGURE = 1.5f;

    WorldUnit? _foe;
    (WorldUnit? Unit, Vector3 Point, double Until) _wish;

    /// <summary>The press has had its first turn; or its blow, and more of them come only while the button is held.</summary>
    bool _isTried, _isServed;

    Vector3? _walk;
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

    /// <summary>The player pressed on something; unless that is a foe, the fight is over.</summary>
    public void Strike(ObjectBase? pressed)
    {
        Stop();
        if (pressed is not WorldUnit unit || !IsFoe(unit)) return;
        (_foe, AutoAttackProc.Instance.FollowingTarget) = (unit, null);
        // A hunt strikes only whom it has near, so it is led there.
        if (AutoAttack.IsAutoAttack && ViewportManager.Me is { } me && WorldData.DistanceFloor(me.Position, unit.Position) > AutoAttack.GetAttackRange())
            AutoAttackProc.BeingFollowTarget(unit, Math.Max(1, AttackManager.GetWeaponRange()), skill: false);
    }

    /// <summary>A hunt leaves this turn to the player: a click on the ground has waited for the end of a blow, or a skill is cast.</summary>
    public bool TakesTurn(WorldPlayer me) => _walk is not null || IsWished && TryCast(me);

    /// <summary>Whoever ends a hunt in the middle of a fight brings it to its end, unless that is a long way off or the player runs away.</summary>
    public void GoOn()
    {
        if (_walk is not null || ViewportManager.Me is not { IsOwnWalk: false } me) return;
        if (ViewportManager.FindUnit(ViewportManager.Target) is { } foe && foe.LastTarget == me.ID
            && WorldData.DistanceFloor(me.Position, foe.Position) <= AttackManager.GetWeaponRange() + NEAR) Strike(foe);
    }

    /// <summary>The right button is down, since just now or still, over a place and perhaps over somebody.</summary>
    public void Cast(WorldUnit? unit, Vector3 point, bool isPress)
    {
        if (isPress) _isTried = _isServed = false;
        AutoAttack.SelectOwnSkill();
        // Who has not chosen yet means the first of the bar.
        if (SkillManager.SelectedSkill is 0 or SkillManager.NO_SKILL && SkillManager.GetSkill(SkillManager.GetSkillBind(0)) is { } first)
            SkillManager.SelectSkill(first.Id);
        (_wish, _walk) = ((unit, point, Game.Clock.Now + PATIENCE), null);
        if (!isPress || ViewportManager.Me is not { IsLive: true } me) return;
        if (AttackManager.IsPeaceful(me.Position) && (unit is null || !IsFoe(unit) || AttackManager.IsPeaceful(unit.Position)))
            Channels.Complain(T("No skill works on safe ground."));
        else if (SkillManager.GetSkill(SkillManager.SelectedSkill) is { } skill && SkillDef.MarkFor(skill.Id) is { } mark
            && !SkillDef.IsOpenTo(skill.Id, Aim(me, skill).Target))
            Channels.Complain(T("First your foe must suffer from this: {0}.", LanguageManager.GetText(LanguageFile.BuffName, mark)));
    }

    void Stop() => (_foe, _wish, _walk, _nextTry) = (null, default, null, 0);

    bool IsWished => _wish.Until > Game.Clock.Now && (!_isServed || Game.Input.IsDown(MouseButton.Right));

    public static bool IsFoe(WorldUnit unit) => unit is WorldCreature { Type: WorldObjectType.Creature, IsSummoned: false }
        || unit is WorldPlayer { IsMe: false } player && AttackManager.IsAttackable(player);

    protected override void OnUpdate()
    {
        if (_foe is not null && (_foe.Live() is not { IsLive: true } || _foe.ID != ViewportManager.Target || AutoAttack.IsAutoAttack)) _foe = null;
        if (ViewportManager.Me is not { IsLive: true } me) Stop();
        else if (me.IsNonLoopAnimation())
        {
            if (IsWished && !_isTried) _wish.Until = Game.Clock.Now + PATIENCE;
        }
        else if (IsWished && TryCast(me)) return;
        else if (_walk is { } point)
        {
            if (me.IsMoveAllowed()) Channels.TerrainClick.Invoke(point);
        }
        else if (_foe is not null && AutoAttackProc.Instance.FollowingTarget is null && Game.Clock.Now >= _nextTry)
        {
            var isUnderWay = AttackManager.ProcessAttack(_foe.ID, false, AttackManager.NoPoint) || AutoAttackProc.Instance.FollowingTarget is not null
                || ComesOut(me, _foe, skill: null);
            if (!isUnderWay) _nextTry = Game.Clock.Now + RETRY;
        }
    }

    /// <summary>Nobody fights on safe ground, so whoever stands there goes out to a foe.</summary>
    static bool ComesOut(WorldPlayer me, WorldUnit foe, Skill? skill)
    {
        if (!AttackManager.IsPeaceful(me.Position) || AttackManager.IsPeaceful(foe.Position) || !AttackManager.MayAttack(me, skill, foe)) return false;
        AutoAttackProc.BeingFollowTarget(foe, Math.Max(1, skill?.GetChainedValue(SkillChainedId.RANGE) ?? AttackManager.GetWeaponRange()), skill is not null);
        return true;
    }

    /// <summary>True when the skill is cast, or the character is on its way to cast it.</summary>
    bool TryCast(WorldPlayer me)
    {
        _isTried = true;
        AutoAttack.SelectOwnSkill();
        if (SkillManager.GetSkill(SkillManager.SelectedSkill) is not { } skill) return false;
        var follower = AutoAttackProc.Instance;
        var (target, point) = Aim(me, skill);
        if (target is not null && follower.FollowingTarget == target.Node && AttackManager.IsAttackSkill) return true;
        // The server sends who blinks the way that he looks.
        if (skill.Id == SkillDef.TELEPORT && me.IsMoveAllowed()) me.SetDirection(_wish.Point, smooth: false);

        var isCast = AttackManager.ProcessAttack(target?.ID ?? ViewportManager.NO_TARGET, true, point);
        if (!isCast && (follower.FollowingTarget is null || !AttackManager.IsAttackSkill)
            && (target is null || target != _wish.Unit || !IsFoe(target) || !ComesOut(me, target, skill))) return false;
        (_wish, _isServed) = (default, true);
        if (target is not null && IsFoe(target))
        {
            // So one sees what is left of it, also after a skill that strikes all around.
            ViewportManager.Target = target.ID;
            if (_foe is not null) _foe = target;
        }
        if (_foe is null) return true;
        var distance = isCast ? WorldData.DistanceFloor(me.Position, _foe.Position) : AttackManager.AttackDistance;
        if (distance > AttackManager.GetWeaponRange() + NEAR) _foe = null;
        return true;
    }

    (WorldUnit? Target, Vector3 Point) Aim(WorldPlayer me, Skill skill)
    {
        var pointed = _wish.Unit.Live() is { IsLive: true } unit ? unit : null;
        var target = ViewportManager.FindUnit(ViewportManager.Target) is { IsLive: true } selected ? selected : null;
        var chosen = target is not null && IsFoe(target) ? target : null;
        switch (skill.GetChainedValue(SkillChainedId.TARGET_TYPE))
        {
            case SkillTargetType.SINGLE or SkillTargetType.TARGET_BUFF:
                return (pointed is not null && IsFoe(pointed) ? pointed : chosen ?? FoeAtHand(me, skill), _wish.Point);
            case SkillTargetType.ALLY:
                var isOwn = WorldData.Distance2(me.Position, _wish.Point) < OWN_FIGURE;
                return (pointed?.ToPlayer ?? (chosen is null && !isOwn ? target?.ToPlayer : null), AttackManager.NoPoint);
            // What strikes all around walks up to the foe under the pointer first.
            case SkillTargetType.NONE:
                return (pointed is not null && IsFoe(pointed) && skill.IsAttack ? pointed : null, AttackManager.NoPoint);
        }
        if (pointed is not null && IsFoe(pointed)) return (pointed, _wish.Point);

        // Beyond its range, or the hunt's, the skill goes as far as it can; distances count from cell to cell, which may add one and a half.
        var (range, distance) = (skill.GetChainedValue(SkillChainedId.RANGE), WorldData.Distance2(me.Position, _wish.Point));
        if (AutoAttack.IsAutoAttack) range = Math.Min(range, AutoAttack.GetAttackRange());
        var isInRange = range == 0 || WorldData.DistanceFloor(me.Position, _wish.Point) <= range;
        return (null, isInRange ? _wish.Point : Vector3.Lerp(me.Position, _wish.Point, Math.Max(0.5f, range - 1.5f) / distance));
    }

    /// <summary>Whom a skill strikes that needs a foe and was pointed at none.</summary>
    static WorldUnit? FoeAtHand(WorldPlayer me, Skill skill) => ViewportManager.GetNearestTarget(skill.Id) is WorldCreature foe
        && WorldData.DistanceFloor(me.Position, foe.Position) <= skill.GetChainedValue(SkillChainedId.RANGE) + NEAR ? foe : null;
}
