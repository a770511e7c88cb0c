namespace Talveria.Engine;

/// <summary>Plays the animation states of a model. It also runs without a window, because the game waits for the end of clips.</summary>
public sealed class Animator : Component
{
    const float FadeSeconds = 0.12f;

    /// <summary>The pose that fades into the current state.</summary>
    BonePose[] _from = [];

    /// <summary>Seconds since that fade began.</summary>
    float _fadeTime = FadeSeconds;
    AnimationState? _state;
    double _time;

    /// <summary>The model whose states and clips play.</summary>
    public ModelAsset? Asset
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            _fadeTime = FadeSeconds;
            var state = _state is null ? null : value?.Find(_state.Hash);
            if (state is not null) _state = state;
            else if (value is { IsAnimated: true }) Play(value.States[0].Hash);
            else _state = null;
        }
    }

    /// <summary>1 is the speed stored in the clips, 0 pauses.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Hash of the current state; 0 without any.</summary>
    public int State => _state?.Hash ?? 0;

    /// <summary>How often the clip has played. The fraction is the progress of the current run.</summary>
    public double Time => _time;

    /// <summary>Seconds that the current state's clip takes at speed 1.</summary>
    public float Length => _state?.Length ?? 0;

    public bool HasEnded => _state is { Loops: false } && _time >= 1;

    public bool Play(string state, double time = 0) => Play(AnimationState.HashOf(state), time);

    /// <summary>Begins a state and fades over from the current pose. Unknown states change nothing.</summary>
    /// <param name="time">Where the clip begins, from 0 to 1.</param>
    /// <returns>Whether the model has the state.</returns>
    public bool Play(int state, double time = 0)
    {
        if (Asset?.Find(state) is not { } found) return false;
        if (_pose is not null && _state is not null) BeginFade();
        _state = found;
        _time = time;
        return true;
    }

    /// <summary>Ends the fade into the current state at once, as after a jump of the whole figure.</summary>
    public void FinishFade() => _fadeTime = FadeSeconds;

    /// <summary>A figure that appears again does not fade over from the pose in which it disappeared.</summary>
    protected internal override void OnEnable() => _pose = null;

    protected internal override void OnUpdate()
    {
        var seconds = (float)Game.Clock.Delta;
        _fadeTime += seconds;
        if (_state is null || Speed == 0) return;
        _time += _state.Length > 0 ? seconds * Speed / _state.Length : 1;
        if (_time >= 1 && _state.Next != 0) Play(_state.Next);
    }

    // Poses

    /// <summary>The pose that was drawn last; null until the figure is drawn.</summary>
    BonePose[]? _pose;

    void BeginFade()
    {
        if (_from.Length != _pose!.Length) _from = new BonePose[_pose.Length];
        _pose.CopyTo(_from, 0);
        _fadeTime = 0;
    }

    /// <summary>Writes the current pose into a skeleton's bones.</summary>
    internal void Apply(BonePose[] pose)
    {
        _pose = pose;
        if (_state is not { Clip: { } clip }) return;
        var time = _state.Loops ? _time - Math.Floor(_time) : Math.Min(_time, 1);
        clip.Apply((float)(time * clip.Length), pose);
        if (_fadeTime >= FadeSeconds || _from.Length != pose.Length) return;
        var part = _fadeTime / FadeSeconds;
        for (var i = 0; i < pose.Length; i++) pose[i] = BonePose.Mix(_from[i], pose[i], part);
    }
}
