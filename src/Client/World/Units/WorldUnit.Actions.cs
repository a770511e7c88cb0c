using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Client.World;

/// <summary>What a unit does, and how it shows. Actions are numbers, which the server knows too.</summary>
partial class WorldUnit
{
    bool _isLoopAnimation = true, _isIdle;

    /// <summary>When the last action that ends by itself was over; a frame notices it a little later.</summary>
    double _actionEnd = double.NegativeInfinity;

    public int CurrentAction { get; private set; }
    public float CurrentAnimationSpeed { get; private set; } = GameDefines.COMMON_ANIMATION_SPEED;
    public ushort CurrentAttack { get; protected set; }

    /// <summary>The action that shows the attack; -1 when it is over.</summary>
    public int CurrentAttackAction { get; protected set; } = -1;

    public void PlayAnimation(CharacterAction action, bool loop) => PlayAnimation((int)action, loop);

    public void PlayAnimation(int action, bool loop) => PlayAnimation(action, loop, _bodyPlace);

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
        SeatBody();
        var action = (CharacterAction)wanted;
        PlayMountWith(action);
        if (action is SkillDeathside01 or SkillDeathside01Mount) Reaper?.PlayAttack(0);
        else if (action is SkillDeathside02 or SkillDeathside02Mount) Reaper?.PlayAttack(1);
        else if (action is SkillDeathside03 or SkillDeathside03Mount) Reaper?.PlayAttack(2);
        // Bows move when they shoot, and a magic book moves with each attack.
        var isBookAttack = LeftKind == ItemKind2.MAGIC_BOOK && CurrentAttack != 0 && !_isLoopAnimation;
        if (isBookAttack || IsShot(action)) PlayEquipmentAttack();
        PlayLastAnimation();
        // A body that was put elsewhere, as by mounting, must not be seen gliding into its pose there.
        if (Vector3.Distance(BodyContainer.LocalPosition, before) > 1) _animator?.Snap();
        UpdateWeaponsOut(instant: false);
        DisplayMount();
    }

    static bool IsShot(CharacterAction action) => action is (>= AttackBow and <= AttackCrossbow_Wing) or AttackMountBow or AttackMountCrossbow
        or (>= SkillStarfallBow and <= SkillStarfallCrossbowWings) or (>= SkillMultiShotBow and <= SkillMultiShotCrossbowWing)
        or SkillStarfallBowMount or SkillStarfallCrossbowMount;

    /// <summary>Shows the present action anew, on a model that may have just come.</summary>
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

    /// <summary>A skeleton may have its own way to show each kind of weapon on a stage.</summary>
    bool PlayStageStance(Animator animator) =>
        IsOnStage && GetEquipmentData(EquipmentType.WEAPON_01) is { } weapon
        && animator.Play($"Stage{weapon.Kind2}_{(IsTwoHandWeapon(EquipmentType.WEAPON_01) ? 2 : 1)}");

    public void PlayIdle()
    {
        StandBy();
        if (IsLive && !IsStun) PlayIdleSound();
    }

    /// <summary>Stands idle without a sound, as after each blow.</summary>
    void StandBy()
    {
        _bodyOffset = _bodyPlace;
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

    /// <summary>Begins the attack that shows a skill.</summary>
    internal void PlayAttack(ushort skill, int data)
    {
        CurrentAttack = skill;
        PlayAnimation(AttackManager.GetAttackAnimation(this, skill, data), loop: false);
        CurrentAttackAction = CurrentAction;
        if (_animator is not { } animator) return;
        // When one attack follows another at once, the frames between them belong to this one. Otherwise a slow machine would make a slow fighter.
        var time = GetAnimationTime();
        var late = Game.Clock.Now - _actionEnd;
        var followsAtOnce = late < 3 * Game.Clock.Delta;
        if (time > 0 && followsAtOnce) animator.Play(animator.State, late / time);
    }

    public virtual void StartAttack(ushort skill)
    {
        // Without an action, EndAttack would never bring the weapon back. Another attack that comes sooner brings it back, too.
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

    /// <summary>How fast the unit strikes. Only people have speeds of their own.</summary>
    protected virtual int GetAttackSpeed() => 100;

    public float GetAnimationSpeed() => !UsesPlayerSkeleton ? GameDefines.COMMON_ANIMATION_SPEED
        : UnitAnimation.GetSpeed(CurrentAction, ClassData.Id == CharacterClass.RageFighter, GetAttackSpeed());

    /// <summary>Seconds from the beginning of the present action to its end; 0 without a model.</summary>
    public float GetAnimationTime() => _animator is { } animator && CurrentAnimationSpeed > 0 ? animator.Length / CurrentAnimationSpeed : 0;

    /// <summary>The present action is done once, and ends by itself.</summary>
    public bool IsNonLoopAnimation() => !_isLoopAnimation;

    /// <summary>Without a model there is nothing to wait for.</summary>
    bool HasActionEnded => _animator is null || _animator.Time >= 1;

    protected bool IsPlayingDeathAnimation() => !HasActionEnded;
    bool IsWalkPlaying() => CurrentAction == GetWalkAnimation();

    /// <summary>Freezes the unit as it is.</summary>
    public void StopAnimation() => _animator?.Speed = 0;

    // From frame to frame

    /// <summary>Keeps what shows in line with what the unit does: one-shot actions end, and poses change with the place.</summary>
    void UpdateAnimationState()
    {
        // On the stage the characters keep the pose that they were given.
        if (SceneLoader.IsCharacterCreate || SceneLoader.IsCharacterSelect) return;
        if (!IsStun) UpdatePose();
        SeatBody();
        EndAttack();
    }

    void UpdatePose()
    {
        // People run on whatever happens to them; beasts end first what they began.
        if (UsesPlayerSkeleton && IsMove)
        {
            if (!IsWalkPlaying()) PlayWalk();
        }
        else if (!_isLoopAnimation)
        {
            if (!HasActionEnded) return;
            // The animator is still where the last frame has left it: at the end, or already past it.
            var sinceEnd = _animator is { } animator ? Game.Clock.Delta + (animator.Time - 1) * GetAnimationTime() : 0;
            _actionEnd = Game.Clock.Now - sinceEnd;
            PlayNext();
        }
        // Beasts choose their idle action by chance, so the next answer would often be another one.
        else if (UsesPlayerSkeleton && CurrentAction != GetIdleAnimtion()) PlayIdle();
    }

    /// <summary>Goes on after an action that has ended. One skill has three parts, and the last two are shown with the body moved aside.</summary>
    void PlayNext()
    {
        switch (UsesPlayerSkeleton ? (CharacterAction)CurrentAction : Pose)
        {
            case SwordInertia01 or SkillSwordInertiaMount:
                PlayAnimation((int)SwordInertia02, loop: false, bodyOffset: new(-2, 0, 0));
                break;
            case SwordInertia02:
                PlayAnimation((int)SwordInertia03, loop: false, bodyOffset: new(2, 0, 0));
                break;
            default:
                if (IsMove) PlayWalk();
                else StandBy();
                break;
        }
    }

    /// <summary>The action that takes the place of a general one.</summary>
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

    /// <summary>Takes a dead creature out of the world after a while. Dead players stay until they rise, or the server removes them.</summary>
    protected virtual void UpdateDie() { }

    // Orders

    /// <summary>A blow, or a skill, of a unit that is not the own character.</summary>
    public virtual void Attack(uint target, AttackType type, ushort skill, float x, float y, float direction, int data) { }

    public virtual void PlayInterrupt() { }
    protected virtual void PlayIdleSound() { }
    protected virtual void PlayDieSound() { }
    protected virtual void PlayInterruptSound() { }

    /// <summary>Turns to where the server says it looks; players do more.</summary>
    internal virtual void HandleAction(InPacket packet)
    {
        if (!IsLive) return;
        // The action itself, which only players have.
        packet.Skip(sizeof(ushort));
        SetDirection(packet.GetFloat(), smooth: false);
    }

    /// <summary>The server plays states of a model by name, and may name the one in which it stands.</summary>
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
        // A server may tell of the same death twice.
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
