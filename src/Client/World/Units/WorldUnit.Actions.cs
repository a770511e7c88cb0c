using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Client.World;

/// <summary>A unit's actions and their animations.</summary>
partial class WorldUnit
{
    bool _isLoopAnimation = true, _isIdle;

    /// <summary>When the last one-shot action ended, which is a little before the frame that detected it.</summary>
    double _actionEnd = double.NegativeInfinity;

    public int CurrentAction { get; private set; }
    public float CurrentAnimationSpeed { get; private set; } = GameDefines.COMMON_ANIMATION_SPEED;
    public ushort CurrentAttack { get; protected set; }

    /// <summary>The action of the current attack; -1 for none.</summary>
    public int CurrentAttackAction { get; protected set; } = -1;

    public void PlayAnimation(CharacterAction action, bool loop) => PlayAnimation((int)action, loop);

    public void PlayAnimation(int action, bool loop) => PlayAnimation(action, loop, _usualBodyOffset);

    void PlayAnimation(int action, bool loop, Vector3 bodyOffset)
    {
        if (IsLive && IsStun) return;
        _bodyOffset = bodyOffset;
        _isIdle = false;
        _isLoopAnimation = loop;
        CurrentAction = ApplyAnimation(action);
        Play(action);
    }

    void Play(int wanted)
    {
        CurrentAnimationSpeed = GetAnimationSpeed();
        var before = BodyContainer.LocalPosition;
        PlaceBody();
        var action = (CharacterAction)wanted;
        PlayMountWith(action);
        if (action is SkillDeathside01 or SkillDeathside01Mount) Reaper?.PlayAttack(0);
        else if (action is SkillDeathside02 or SkillDeathside02Mount) Reaper?.PlayAttack(1);
        else if (action is SkillDeathside03 or SkillDeathside03Mount) Reaper?.PlayAttack(2);
        // Bows are animated when they shoot, and magic books with each attack.
        var isBookAttack = LeftKind == ItemKind2.MAGIC_BOOK && CurrentAttack != 0 && !_isLoopAnimation;
        if (isBookAttack || IsShot(action)) PlayEquipmentAttack();
        PlayLastAnimation();
        // When the body jumps, as by mounting, the old pose must not blend into the new one.
        if (Vector3.Distance(BodyContainer.LocalPosition, before) > 1) _animator?.FinishFade();
        UpdateWeaponsOut(instant: false);
        DisplayMount();
    }

    static bool IsShot(CharacterAction action) => action is (>= AttackBow and <= AttackCrossbow_Wing) or AttackMountBow or AttackMountCrossbow
        or (>= SkillStarfallBow and <= SkillStarfallCrossbowWings) or (>= SkillMultiShotBow and <= SkillMultiShotCrossbowWing)
        or SkillStarfallBowMount or SkillStarfallCrossbowMount;

    /// <summary>Plays the current action. Also called when a model has loaded.</summary>
    protected void PlayLastAnimation()
    {
        if (_animator is not { } animator) return;
        var speed = IsLive && IsStun ? 0 : CurrentAnimationSpeed;
        animator.Speed = speed;
        if (!PlayStageStance(animator)) animator.Play(UnitAnimation.GetAnimationHash(CurrentAction, UsesPlayerSkeleton));
        if (_shapeAnimator is not { } shape) return;
        shape.Speed = speed;
        shape.Play(UnitAnimation.GetAnimationHash(UnitAnimation.ToCreature(CurrentAction), isSkeleton: false));
    }

    bool IsOnStage => (CharacterAction)CurrentAction is >= CharacterCreateIdle01 and <= CharacterCreateIdle04;

    /// <summary>Plays the pose that a skeleton may have for each kind of weapon in character selection.</summary>
    bool PlayStageStance(Animator animator) =>
        IsOnStage && GetEquipmentData(EquipmentType.WEAPON_01) is { } weapon
        && animator.Play($"Stage{weapon.Kind2}_{(IsTwoHandWeapon(EquipmentType.WEAPON_01) ? 2 : 1)}");

    public void PlayIdle()
    {
        StandBy();
        if (IsLive && !IsStun) PlayIdleSound();
    }

    /// <summary>Plays the idle action without a sound, as after each attack.</summary>
    void StandBy()
    {
        _bodyOffset = _usualBodyOffset;
        if (!IsLive || IsStun) return;
        PlayEquipmentAnimation(EquipmentAnimationState.Idle, GameDefines.COMMON_ANIMATION_SPEED);
        _isIdle = true;
        _isLoopAnimation = true;
        CurrentAction = GetIdleAnimtion();
        Play(CurrentAction);
        PlayMount(MountMove.Stand);
    }

    protected virtual void PlayWalk()
    {
        if (!IsLive || IsStun) return;
        PlayEquipmentAnimation(EquipmentAnimationState.Move, GameDefines.COMMON_ANIMATION_SPEED);
        PlayAnimation(GetWalkAnimation(), loop: true);
        PlayMount(MountMove.Walk);
    }

    /// <summary>Starts the attack animation of a skill.</summary>
    internal void PlayAttack(ushort skill, int data)
    {
        CurrentAttack = skill;
        PlayAnimation(AttackManager.GetAttackAnimation(this, skill, data), loop: false);
        CurrentAttackAction = CurrentAction;
        if (_animator is not { } animator) return;
        // An attack that directly follows another starts at the exact end of that one. Otherwise a low frame rate would slow down attacks.
        var time = GetAnimationTime();
        var late = Game.Clock.Now - _actionEnd;
        var followsAtOnce = late < 3 * Game.Clock.Delta;
        if (time > 0 && followsAtOnce) animator.Play(animator.State, late / time);
    }

    public virtual void StartAttack(ushort skill)
    {
        // EndAttack shows a thrown weapon again, but only after an attack action. Without one, the weapon stays visible.
        var isThrown = IsThrow(skill) && CurrentAttackAction != -1;
        GetItemNode(EquipmentType.WEAPON_01)?.Active = !isThrown;
        CurrentAttack = skill;
    }

    /// <summary>Whether a skill shows a copy of the weapon in flight.</summary>
    static bool IsThrow(ushort skill) => skill is SkillDef.TWISTING_SLASH or SkillDef.RAGEFUL_BLOW;

    void EndAttack()
    {
        if (CurrentAttackAction == -1 || CurrentAttackAction == CurrentAction) return;
        if (IsThrow(CurrentAttack)) GetItemNode(EquipmentType.WEAPON_01)?.Active = true;
        CurrentAttack = 0;
        CurrentAttackAction = -1;
    }

    public void PlayEquipmentAnimation(EquipmentAnimationState state, float speed)
    {
        for (var slot = 0; slot < SLOTS; slot++) GetEquipment(slot)?.PlayAnimation(state, IsSafe(), speed);
    }

    public void PlayEquipmentAttack() => PlayEquipmentAnimation(EquipmentAnimationState.Attack, CurrentAnimationSpeed);

    // Speeds and times

    /// <summary>The attack speed. Only players have their own.</summary>
    protected virtual int GetAttackSpeed() => 100;

    public float GetAnimationSpeed() => !UsesPlayerSkeleton ? GameDefines.COMMON_ANIMATION_SPEED
        : UnitAnimation.GetSpeed(CurrentAction, ClassData.Id == CharacterClass.RageFighter, GetAttackSpeed());

    /// <summary>The duration of the current action in seconds; 0 without a model.</summary>
    public float GetAnimationTime() => _animator is { } animator && CurrentAnimationSpeed > 0 ? animator.Length / CurrentAnimationSpeed : 0;

    /// <summary>Whether the current action plays only once.</summary>
    public bool IsNonLoopAnimation() => !_isLoopAnimation;

    /// <summary>True without a model, because no animation plays.</summary>
    bool HasActionEnded => _animator is null || _animator.Time >= 1;

    protected bool IsPlayingDeathAnimation() => !HasActionEnded;
    bool IsWalkPlaying() => CurrentAction == GetWalkAnimation();

    /// <summary>Freezes the unit in its current pose.</summary>
    public void StopAnimation() => _animator?.Speed = 0;

    // Per frame

    /// <summary>Ends one-shot actions, and changes the pose when the unit moves or its surroundings change.</summary>
    void UpdateAnimationState()
    {
        // In character selection and creation, figures keep their pose.
        if (SceneLoader.IsCharacterCreate || SceneLoader.IsCharacterSelect) return;
        if (!IsStun) UpdatePose();
        PlaceBody();
        EndAttack();
    }

    void UpdatePose()
    {
        // With the player skeleton, walking interrupts any action. Other creatures finish the action first.
        if (UsesPlayerSkeleton && IsMove)
        {
            if (!IsWalkPlaying()) PlayWalk();
        }
        else if (!_isLoopAnimation)
        {
            if (!HasActionEnded) return;
            // The animator still has the time of the last frame: at the end, or already past it.
            var sinceEnd = _animator is { } animator ? Game.Clock.Delta + (animator.Time - 1) * GetAnimationTime() : 0;
            _actionEnd = Game.Clock.Now - sinceEnd;
            PlayNext();
        }
        // The idle action of other creatures is random, so comparing it would restart it every few frames.
        else if (UsesPlayerSkeleton && CurrentAction != GetIdleAnimtion()) PlayIdle();
    }

    /// <summary>Plays what follows a one-shot action. Sword inertia has three parts; the last two move the body aside.</summary>
    void PlayNext()
    {
        switch ((CharacterAction)CurrentAction)
        {
            case SwordInertia01 or SkillSwordInertiaMount when UsesPlayerSkeleton:
                PlayAnimation((int)SwordInertia02, loop: false, bodyOffset: new(-2, 0, 0));
                break;
            case SwordInertia02 when UsesPlayerSkeleton:
                PlayAnimation((int)SwordInertia03, loop: false, bodyOffset: new(2, 0, 0));
                break;
            default:
                if (IsMove) PlayWalk();
                else StandBy();
                break;
        }
    }

    /// <summary>Returns the specific action for a general one.</summary>
    protected virtual int ApplyAnimation(int action) => action;

    // Death

    public void Die()
    {
        StopTranslation();
        RemoveName();
        SetColliderActive(false);
        SetMoving(false);
        if (IsLive && Type != WorldObjectType.Player) UpdateDie();
        IsLive = false;
        PlayDie();
        PlayMount(MountMove.Stand);
        UnloadProjector(EntityProjectorId.Shadow);
    }

    void PlayDie()
    {
        if (BodyContainer.GetBelow<OnObjectDestroy>() is { } remains)
        {
            remains.OnDestroyObject();
            UnloadModel();
            InitialSoul.Active = false;
        }
        else if (!UsesPlayerSkeleton) PlayAnimation(CreatureAction.Die, loop: false);
        else PlayAnimation(GetDeath(), loop: false);
        PlayDieSound();
    }

    CharacterAction GetDeath()
    {
        if (RightKind == ItemKind2.ORB) return DieOrb01;
        return LeftKind == ItemKind2.MAGIC_BOOK ? DieMagicBook01 : Die01;
    }

    /// <summary>Removes a dead creature after a while. Dead players stay until they respawn or the server removes them.</summary>
    protected virtual void UpdateDie() { }

    // Attacks, sounds and packets

    /// <summary>Shows an attack that the server reports.</summary>
    public virtual void Attack(uint target, AttackType type, ushort skill, float x, float y, float direction, int data) { }

    public virtual void PlayInterrupt() { }
    protected virtual void PlayIdleSound() { }
    protected virtual void PlayDieSound() { }
    protected virtual void PlayInterruptSound() { }

    /// <summary>Turns the unit. Players also play the action.</summary>
    internal virtual void HandleAction(InPacket packet)
    {
        if (!IsLive) return;
        // The action, which only players use.
        packet.Skip(sizeof(ushort));
        SetDirection(packet.GetFloat(), smooth: false);
    }

    /// <summary>Plays a state of the model by name, and sets the idle state.</summary>
    internal void HandleAnimation(InPacket packet)
    {
        var animation = packet.GetString();
        var idle = packet.GetString();
        if (animation != "") PlayAnimation(AnimationState.HashOf(animation), loop: false);
        SetIdleAnimation(idle, play: animation == "");
    }

    internal void HandleDie()
    {
        if (!SceneLoader.IsGameplay) return;
        // The server may report the same death twice.
        if (IsLive)
        {
            if (IsMe)
            {
                AutoAttackProc.EndFollowing();
                AutoAttack.StartStopAutoAttack(false);
            }
            Die();
            ViewportManager.OnUnitDeath.Invoke(this);
        }
        MiniMapManager.RemoveUnit(ID);
        ViewportManager.RemoveTarget(ID);
    }
}
