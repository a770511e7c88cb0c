namespace Talveria.Client.World;

/// <summary>Plays random idle animations for NPCs that belong to a map.</summary>
public sealed class NpcIdle : Component
{
    /// <summary>The chance per frame, in percent, that a standing NPC starts another animation.</summary>
    const int CHANCE = 11;

    static readonly int s_stand = GetIdle(0);

    Animator? _animator;

    /// <summary>The number of animations besides standing: Idle01, Idle02 and so on. Idle00 is standing.</summary>
    public int IdleCount { get; set; } = 2;

    protected override void OnStart() => _animator = Node.GetBelow<Animator>();

    /// <summary>Binds the equipment to the skeleton again, because hidden parts lose it.</summary>
    protected override void OnEnable()
    {
        var skeleton = Node.GetBelow<BoneReference>();
        foreach (var part in Node.All<BoneRemap>()) part.RemapBones(skeleton);
    }

    protected override void OnUpdate()
    {
        if (_animator is null || IdleCount < 1 || IsPlayingAnimation(_animator) || Game.Random.Next(100) >= CHANCE) return;
        _animator.Play(GetIdle(Game.Random.Next(IdleCount) + 1));
    }

    /// <summary>By the game's rules, a standing animation of three seconds plays three times first. Length is in seconds, Time in loops.</summary>
    static bool IsPlayingAnimation(Animator animator) => animator.State != s_stand || animator.Length > animator.Time;

    static int GetIdle(int number) => AnimationState.HashOf($"Idle0{number}");
}
