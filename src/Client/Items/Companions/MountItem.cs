/*
 * Provides the animator states of mounts and the component that carries a mount's equipment, seat
 * and animation. SitBone must be set before LoadMount, which looks the bone up once. Seat then
 * follows that bone, and PlayAnimation takes one of the state hashes.
 */
using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>The animator states of mount models.</summary>
public static class MountAnimation
{
    /// <summary>
    /// Each hash is computed once, from a name that must match the state in the animator.
    /// </summary>
    public static readonly int Move = AnimationState.HashOf("Move");
    public static readonly int MoveFly = AnimationState.HashOf("MoveFly");
    public static readonly int Attack = AnimationState.HashOf("Attack");
    public static readonly int AttackFly = AnimationState.HashOf("AttackFly");
    public static readonly int Idle = AnimationState.HashOf("Idle");
    public static readonly int IdleFly = AnimationState.HashOf("IdleFly");
    public static readonly int Interrupt = AnimationState.HashOf("Interrupt");
    public static readonly int InterruptFly = AnimationState.HashOf("InterruptFly");
    public static readonly int AttackEarth = AnimationState.HashOf("AttackEarth");
    public static readonly int AttackSummon = AnimationState.HashOf("AttackSummon");
    public static readonly int AttackPlasma = AnimationState.HashOf("AttackPlasma");
}

/// <summary>The model of a mount.</summary>
public sealed class MountItem : Component
{
    public MountType Kind { get; set; }

    /// <summary>The bone on which the rider sits.</summary>
    public string SitBone { get; set; } = "";

    /// <summary>The rider's offset from that bone.</summary>
    public Vector3 SitPosition { get; set; }

    public EquipmentData? Equipment { get; private set; }
    public ushort Id => Equipment?.Id ?? Item.Empty;

    /// <summary>The position of the rider's body.</summary>
    public Vector3 Seat => (_seat.NullIfDestroyed() ?? Node).Position + SitPosition;

    /// <summary>
    /// Null if the model or the bone is missing. Seat then starts from the mount's own node, as it
    /// does after the bone is destroyed, and still adds SitPosition.
    /// </summary>
    Node? _seat;

    public void LoadMount(EquipmentData data)
    {
        Equipment = data;
        _seat = Node.Get<Model>()?.Bone(SitBone);
    }

    public void PlayAnimation(int state, float speed = GameDefines.COMMON_ANIMATION_SPEED)
    {
        // A model without an animator is left alone. Otherwise Play is called even if the state is
        // already active.
        if (Node.Get<Animator>() is not { } animator) return;
        animator.Speed = speed;
        animator.Play(state);
    }
}
