namespace Talveria.Client.Map;

/// <summary>Sends an effect back to its pool when the last of its pieces has died.</summary>
public sealed class ParticleCallbackManager : Component
{
    List<AnimatorCallback> _animators = [];
    int _stopped, _emitters;

    protected override void OnCreate()
    {
        var callbacks = Node.All<ParticleCallback>();
        foreach (var callback in callbacks) callback.Manager = this;
        _emitters = callbacks.Count;
        _animators = Node.All<AnimatorCallback>();
    }

    protected override void OnEnable()
    {
        _stopped = 0;
        foreach (var animator in _animators) animator.OnResume();
    }

    internal void OnStopped()
    {
        // The emitters are still in the middle of their frame.
        if (++_stopped == _emitters) Later(0, () => PoolManager.Despawn(Node));
    }
}

/// <summary>Tells its manager when the emitter beside it has nothing left.</summary>
public sealed class ParticleCallback : Component
{
    internal ParticleCallbackManager? Manager { get; set; }

    protected override void OnCreate()
    {
        if (Node.Get<Emitter>() is { } emitter) Listen(emitter.OnStop, () => Manager?.OnStopped());
    }
}

/// <summary>Plays the state "Anim" of a model whenever the effect around it begins anew.</summary>
public sealed class AnimatorCallback : Component
{
    static readonly int s_anim = AnimationState.HashOf("Anim");

    public Animator? Animator { get; set; }

    internal void OnResume() => (Animator ??= Node.GetBelow<Animator>())?.Play(s_anim);
}

/// <summary>Sets the pace of a model.</summary>
public sealed class AnimatorSpeed : Component
{
    public Animator? Animator { get; set; }
    public float Speed { get; set; } = 0.25f;

    protected override void OnStart()
    {
        if ((Animator ?? Node.GetBelow<Animator>()) is { } animator) animator.Speed = Speed;
    }
}
