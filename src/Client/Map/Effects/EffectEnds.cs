namespace Talveria.Client.Map;

/// <summary>Returns an effect to its pool when all particles have died.</summary>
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
        if (++_stopped == _emitters) PoolManager.Despawn(Node);
    }
}

/// <summary>Notifies its manager when the emitter on the same node has stopped.</summary>
public sealed class ParticleCallback : Component
{
    internal ParticleCallbackManager? Manager { get; set; }

    protected override void OnCreate()
    {
        if (Node.Get<Emitter>() is { } emitter) Listen(emitter.OnStop, () => Manager?.OnStopped());
    }
}

/// <summary>Plays the animation state "Anim" whenever the effect starts.</summary>
public sealed class AnimatorCallback : Component
{
    static readonly int s_anim = AnimationState.HashOf("Anim");

    public Animator? Animator { get; set; }

    internal void OnResume() => (Animator ??= Node.GetBelow<Animator>())?.Play(s_anim);
}

/// <summary>Sets the speed of an animator.</summary>
public sealed class AnimatorSpeed : Component
{
    public Animator? Animator { get; set; }
    public float Speed { get; set; } = 0.25f;

    protected override void OnStart()
    {
        if ((Animator ?? Node.GetBelow<Animator>()) is { } animator) animator.Speed = Speed;
    }
}
