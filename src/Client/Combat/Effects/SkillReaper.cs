using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>A summoned companion that follows its owner and attacks when the owner does.</summary>
public sealed class SkillReaper : Component
{
    static readonly int s_appear = AnimationState.HashOf("Appear"), s_appearEnd = AnimationState.HashOf("AppearEnd"),
        s_disappear = AnimationState.HashOf("Disappear"), s_idle = AnimationState.HashOf("Idle01"), s_walk = AnimationState.HashOf("Walk");

    /// <summary>The attack animations. The fourth only plays if the model's own transitions lead to it.</summary>
    static readonly int[] s_attacks = [.. Enumerable.Range(1, 4).Select(static number => AnimationState.HashOf($"Attack0{number}"))];

    /// <summary>At this distance the reaper walks to its owner.</summary>
    public float MaxDistance { get; set; } = 3;

    /// <summary>At this distance the reaper is moved to its owner at once.</summary>
    public float TeleportDistance { get; set; } = 10;

    /// <summary>Seconds that the reaper takes to disappear.</summary>
    public float DespawnTime { get; set; } = 2;

    /// <summary>The reaper's second blade, visible only in the third attack.</summary>
    public Node? Weapon { get; set; }

    public WorldUnit? Unit { get; private set; }

    public void OnAppear(WorldUnit unit)
    {
        Unit = unit;
        Node.Position = unit.Position;
        Node.Rotation = unit.Node.Rotation;
        ShowWeapon(false);
        Play(s_appear, GameDefines.COMMON_ANIMATION_SPEED);
        AudioManager.PlayClip("ReaperAppear");
        this.Spawn(AssetBundleID.SKILL_EFFECT, "ReaperSpawn", new AsyncData { Position = Node.Position });
    }

    public void OnDisappear()
    {
        Unit = null;
        Play(s_disappear, GameDefines.COMMON_ANIMATION_SPEED);
        AudioManager.PlayClip("Reaperdisappear");
        this.Spawn(AssetBundleID.SKILL_EFFECT, "ReaperDespawn", new AsyncData { Position = Node.Position });
        PoolManager.Despawn(Node, DespawnTime);
    }

    /// <param name="id">0 and 1 use one blade, higher numbers both.</param>
    public void PlayAttack(int id)
    {
        if (Unit is { } unit) Node.Rotation = unit.Node.Rotation;
        id = Math.Clamp(id, 0, 2);
        ShowWeapon(id == 2);
        Play(s_attacks[id], Unit?.CurrentAnimationSpeed ?? GameDefines.COMMON_ANIMATION_SPEED);
        AudioManager.PlayClip($"ReaperAttack{id + 1}");
    }

    protected override void OnDisable() => Unit = null;

    protected override void OnLateUpdate()
    {
        if (Unit is null) return;
        if (Unit.IsDestroyed)
        {
            PoolManager.Despawn(Node);
            return;
        }
        var state = Node.Get<Animator>()?.State ?? 0;
        if (Array.IndexOf(s_attacks, state) >= 0) return;
        ShowWeapon(false);
        Node.Get<Animator>()?.Speed = GameDefines.COMMON_ANIMATION_SPEED;
        var distance = WorldData.Distance2(Node.Position, Unit.Position);
        if (distance >= TeleportDistance)
        {
            Node.Position = Unit.Position;
            Node.Rotation = Unit.Node.Rotation;
        }
        else if (distance >= MaxDistance)
        {
            var toOwner = Unit.Position - Node.Position;
            Node.Position += toOwner * Math.Min(1, (float)Game.Clock.Delta);
            Node.Yaw = Node.YawOf(toOwner);
            if (state != s_walk) Play(s_walk, GameDefines.COMMON_ANIMATION_SPEED);
        }
        // Behind a walking owner, the reaper is near enough every few frames. Idling then would restart its walk animation each time.
        else if (state == s_walk && Unit.IsMove) return;
        else if (state != s_idle && state != s_appear && state != s_appearEnd) Play(s_idle, GameDefines.COMMON_ANIMATION_SPEED);
    }

    void ShowWeapon(bool value) => Weapon?.Active = value;

    void Play(int state, float speed)
    {
        if (Node.Get<Animator>() is not { } animator) return;
        animator.Speed = speed;
        animator.Play(state);
    }
}
