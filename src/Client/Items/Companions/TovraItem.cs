using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>The small companion of a player: it comes along.</summary>
public sealed partial class TovraItem : Component
{
    /// <summary>How far its owner may go before it follows.</summary>
    const float MAX_DISTANCE = 2;

    /// <summary>Beside its owner.</summary>
    static readonly Vector3 s_place = new(-1.5f, 0, -1.5f);

    static readonly int s_idle = AnimationState.HashOf("Unk0"), s_move = AnimationState.HashOf("Unk2"), s_attack = AnimationState.HashOf("Unk3");

    public WorldPlayer? Player { get; private set; }
    public EquipmentData? Equipment { get; private set; }
    public ushort Id => Equipment?.Id ?? ushort.MaxValue;

    public void SetPlayer(WorldPlayer player, EquipmentData equipment)
    {
        (Player, Equipment) = (player, equipment);
        Appear(player);
        Play(s_idle);
    }

    void Appear(WorldPlayer player) => Node.Position = WorldManager.GetHeight(Vector3.Transform(s_place, player.Node.World));

    protected override void OnDisable() => Player = null;

    protected override void OnLateUpdate()
    {
        if (Player is not { } player) return;
        if (player.IsDestroyed)
        {
            PoolManager.Despawn(Node);
            return;
        }
        if (Node.Get<Animator>() is { } animator && animator.State == s_attack && !animator.HasEnded) return;
        var distance = WorldData.Distance2(Node.Position, player.Position);
        // The farther it is, the faster it comes.
        if (distance > GuardianItem.LOST) Appear(player);
        else if (distance >= MAX_DISTANCE) Node.Position = WorldManager.GetHeight(Node.Position + (player.Position - Node.Position) * Math.Min(1, (float)Game.Clock.Delta));
        Play(distance >= MAX_DISTANCE ? s_move : s_idle);
        LookAt(player);
    }

    void LookAt(WorldUnit unit)
    {
        var way = unit.Position - Node.Position;
        Node.Yaw = Node.YawOf(way);
    }

    void Play(int state)
    {
        if (Node.Get<Animator>() is not { } animator || animator.State == state) return;
        animator.Speed = GameDefines.COMMON_ANIMATION_SPEED;
        animator.Play(state);
    }
}
