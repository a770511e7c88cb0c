using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>The animator states of companion models, which have numbers as names.</summary>
public static class TovraAnimation
{
    public static readonly int Idle01 = AnimationState.HashOf("Unk0");
    public static readonly int Idle02 = AnimationState.HashOf("Unk1");
    public static readonly int Move = AnimationState.HashOf("Unk2");
    public static readonly int Attack = AnimationState.HashOf("Unk3");
    public static readonly int Idle03 = AnimationState.HashOf("Unk4");
}

/// <summary>The small companion of a player. It follows its owner, and shoots when the server reports an attack.</summary>
public sealed class TovraItem : Component
{
    /// <summary>The tovra starts to follow at this distance from its owner.</summary>
    public const float MaxDistance = 2;

    /// <summary>Where the tovra appears, relative to its owner.</summary>
    static readonly Vector3 s_spawn = new(-1.5f, 0, -1.5f);

    static readonly string[] s_missiles = ["FireMissileMOB", "LifeMissileMOB", "LightMissileMOB"];

    public WorldPlayer? Player { get; private set; }
    public EquipmentData? Equipment { get; private set; }
    public ushort Id => Equipment?.Id ?? Item.Empty;

    public void SetPlayer(WorldPlayer player, EquipmentData equipment)
    {
        Player = player;
        Equipment = equipment;
        Appear(player);
        PlayAnimation(TovraAnimation.Idle01);
    }

    public void Attack(WorldUnit target)
    {
        LookAt(target);
        PlayAnimation(TovraAnimation.Attack);
        var place = new AsyncData { Position = Node.Position, Rotation = Node.Rotation };
        var aim = target.GetRootBone();
        this.Spawn(AssetBundleID.SKILL_EFFECT, s_missiles[Game.Random.Next(s_missiles.Length)], place, missile =>
        {
            if (missile.Get<Projectile>() is not { } projectile)
            {
                PoolManager.Despawn(missile);
                return;
            }
            projectile.FollowTarget = true;
            projectile.Target = aim;
            projectile.Run();
        });
    }

    void Appear(WorldPlayer player) => Node.Position = WorldManager.GetHeight(Vector3.Transform(s_spawn, player.Node.World));

    protected override void OnDisable() => Player = null;

    protected override void OnLateUpdate()
    {
        if (Player is not { } player) return;
        if (player.IsDestroyed)
        {
            PoolManager.Despawn(Node);
            return;
        }
        if (Node.Get<Animator>()?.State == TovraAnimation.Attack && !IsAnimationFinished()) return;
        var distance = WorldData.Distance2(Node.Position, player.Position);
        // A tovra that is too far behind reappears beside its owner. Otherwise it closes the gap, faster when the gap is wider.
        if (distance > GuardianItem.CATCH_UP_DISTANCE) Appear(player);
        else if (distance >= MaxDistance)
            Node.Position = WorldManager.GetHeight(Node.Position + (player.Position - Node.Position) * Math.Min(1, (float)Game.Clock.Delta));
        PlayAnimation(distance >= MaxDistance ? TovraAnimation.Move : TovraAnimation.Idle01);
        LookAt(player);
    }

    void LookAt(WorldUnit unit) => Node.Yaw = Node.YawOf(unit.Position - Node.Position);

    public bool IsAnimationFinished() => Node.Get<Animator>() is { HasEnded: true };

    public void PlayAnimation(int state)
    {
        if (Node.Get<Animator>() is not { } animator || animator.State == state) return;
        animator.Speed = GameDefines.COMMON_ANIMATION_SPEED;
        animator.Play(state);
    }
}
