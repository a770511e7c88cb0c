using Talveria.Client.Combat;
using Talveria.Client.Network;

namespace Talveria.Client.World;

/// <summary>What a unit does, and how it shows.</summary>
partial class WorldUnit
{
    bool _isLoopAnimation = true;

    public int CurrentAction { get; private set; }
    public ushort CurrentAttack { get; protected set; }
    public int CurrentAttackAction { get; protected set; } = -1;

    public void PlayAnimation(int action, bool loop) => (CurrentAction, _isLoopAnimation) = (ApplyAnimation(action), loop);

    public void PlayIdle()
    {
        if (IsLive && !IsStun) PlayAnimation(0, loop: true);
    }

    /// <summary>How the unit stands and walks, by what it wears, rides and does.</summary>
    public int GetIdleAnimtion() => 0;
    public int GetWalkAnimation() => 0;

    protected virtual void PlayWalk()
    {
        if (IsLive && !IsStun) PlayAnimation(0, loop: true);
    }

    /// <summary>Begins the attack that shows a skill.</summary>
    protected void PlayAttack(ushort skill, int data)
    {
        CurrentAttack = skill;
        PlayAnimation(AttackManager.GetAttackAnimation(this, skill, data), loop: false);
        CurrentAttackAction = CurrentAction;
    }

    protected void PlayMount(int kind) { }

    /// <summary>Something is done once, and ends by itself.</summary>
    public bool IsNonLoopAnimation() => !_isLoopAnimation;

    protected bool IsPlayingDeathAnimation() => false;
    protected void PlayLastAnimation() { }
    bool IsWalkPlaying() => true;
    void UpdateAnimationState() { }

    /// <summary>The action that takes the place of a general one.</summary>
    protected virtual int ApplyAnimation(int action) => action;

    /// <summary>A blow, or a skill, of a unit that is not the own character.</summary>
    public virtual void Attack(uint target, byte type, ushort skill, float x, float y, float direction, int data) { }

    /// <summary>Turns to where the server says it looks; players do more.</summary>
    internal virtual void HandleAction(InPacket packet)
    {
        if (!IsLive) return;
        packet.GetUInt16();
        SetDirection(packet.GetFloat(), smooth: false);
    }

    public virtual void PlayInterrupt() { }
    protected virtual void PlayIdleSound() { }
    protected virtual void PlayDieSound() { }
    protected virtual void PlayInterruptSound() { }

    /// <summary>Takes the dead out of the world after a while.</summary>
    protected virtual void UpdateDie() { }

    public virtual void StartAttack(ushort skill) => CurrentAttack = skill;

    /// <summary>A state of the model that the server wants instead of the usual idle; empty for none.</summary>
    public void SetIdleAnimation(string name, bool play)
    {
        if (play) PlayIdle();
    }
}
