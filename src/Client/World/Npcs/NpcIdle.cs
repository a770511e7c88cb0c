namespace Talveria.Client.World;

/// <summary>Brings life to people who belong to a map: now and then they do something else than stand.</summary>
public sealed class NpcIdle : Component
{
    /// <summary>The chance in percent that somebody who stands does something else in the next frame.</summary>
    const int CHANCE = 11;

    static readonly int s_stand = GetIdle(0);

    Animator? _animator;

    /// <summary>The number of things that they do besides standing: the states Idle01, Idle02 and so on; Idle00 stands.</summary>
    public int IdleCount { get; set; } = 2;

    protected override void OnStart() => _animator = Node.GetBelow<Animator>();

    /// <summary>Binds the worn parts to their skeleton again, which they forget while hidden.</summary>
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

    /// <summary>By a rule of the game, a stand that lasts three seconds plays three times before something else may come.</summary>
    static bool IsPlayingAnimation(Animator animator) => animator.State != s_stand || animator.Length > animator.Time;

    static int GetIdle(int number) => AnimationState.HashOf($"Idle0{number}");
}
