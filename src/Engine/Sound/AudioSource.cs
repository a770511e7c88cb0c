namespace Talveria.Engine;

/// <summary>Plays one clip at a time. <see cref="IsPlaying"/> also works without a sound device.</summary>
public sealed class AudioSource : Component
{
    Voice? _voice;

    /// <summary>When the clip ends; negative while none plays.</summary>
    double _ends = -1;

    public AudioClip? Clip
    {
        get;
        set
        {
            if (field == value) return;
            Stop();
            _voice?.Close();
            field = value;
            _voice = null;
        }
    }

    public AudioBus Bus { get; set; } = AudioBus.Sound;
    public bool Loop { get; set; }
    public bool Mute { get; set; }

    /// <summary>From 0 to 1. The volume of the bus is applied as well.</summary>
    public float Volume { get; set; } = 1;

    public bool IsPlaying => _ends > Game.Clock.RealNow;

    /// <summary>Plays the clip from its start.</summary>
    public void Play()
    {
        if (Clip is not { } clip) return;
        _ends = Game.Clock.RealNow + clip.Length;
        _voice ??= Speakers.Open(clip);
        _voice?.Play(Gain);
    }

    public void Stop()
    {
        _ends = -1;
        _voice?.Stop();
    }

    float Gain => Mute ? 0 : Volume * Bus.Gain;

    protected internal override void OnUpdate()
    {
        if (_ends < 0) return;
        if (!IsPlaying)
        {
            if (!Loop)
            {
                _ends = -1;
                return;
            }
            _ends = Game.Clock.RealNow + Clip!.Length;
            _voice?.Repeat(Gain);
        }
        _voice?.Update(Gain, Loop);
    }

    protected internal override void OnDisable() => Stop();

    protected internal override void OnDestroy()
    {
        _voice?.Close();
        _voice = null;
    }
}
