namespace Talveria.Client.Audio;

partial class AudioPlayer
{
    /// <summary>The lower end of the volume sliders, in decibels.</summary>
    const float LOWEST = -40;

    /// <summary>The level at which a bus is muted, in decibels.</summary>
    const float SILENCE = -80;

    static readonly (AudioBus Bus, SettingId Setting)[] s_volumes =
    [
        (AudioBus.Master, SettingId.MasterVolume),
        (AudioBus.Music, SettingId.MusicVolume),
        (AudioBus.Sound, SettingId.SoundVolume),
        (AudioBus.Ambient, SettingId.AmbientVolume),
        (AudioBus.NPCDialog, SettingId.NpcDialogVolume),
    ];

    readonly Dictionary<AudioBus, int> _volumes = [];
    bool _isMuted, _isInBackground, _isCinematic;

    void SetVolume(AudioBus bus, int value)
    {
        _volumes[bus] = value;
        Apply(bus);
    }

    void SetFullMute(bool value)
    {
        _isMuted = value;
        Apply(AudioBus.Master);
    }

    /// <summary>Mutes the game while another window has the focus. This flag is separate from the full mute, so that neither cancels the other.</summary>
    void HandleFocus(bool hasFocus)
    {
        _isInBackground = !hasFocus;
        Apply(AudioBus.Master);
    }

    /// <summary>Mutes all buses but the master during a cinematic, which plays on the master bus.</summary>
    void MuteForCinematic(bool value)
    {
        _isCinematic = value;
        foreach (var (bus, _) in s_volumes) Apply(bus);
    }

    void Apply(AudioBus bus)
    {
        var isSilent = bus == AudioBus.Master ? _isMuted || _isInBackground : _isCinematic;
        bus.Decibels = isSilent ? SILENCE : ToDecibels(_volumes.GetValueOrDefault(bus, 100));
    }

    /// <param name="percent">100 plays sounds at their recorded level.</param>
    public static float ToDecibels(int percent) => percent <= 0 ? SILENCE : LOWEST * (100 - Math.Min(percent, 100)) / 100;
}
