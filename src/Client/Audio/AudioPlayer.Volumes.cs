namespace Talveria.Client.Audio;

partial class AudioPlayer
{
    /// <summary>The decibels at the bottom of the players' scale.</summary>
    const float LOWEST = -40;

    /// <summary>The decibels that stand for no sound at all.</summary>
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
    bool _isMuted, _isBehind, _isCinematic;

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

    /// <summary>Silences the game while another window is in front. It is kept apart from the full mute, so that neither lifts the other.</summary>
    void HandleFocus(bool hasFocus)
    {
        _isBehind = !hasFocus;
        Apply(AudioBus.Master);
    }

    /// <summary>Silences the game's own sounds during a film, which brings others.</summary>
    void MuteForCinematic(bool value)
    {
        _isCinematic = value;
        foreach (var (bus, _) in s_volumes) Apply(bus);
    }

    void Apply(AudioBus bus)
    {
        var isSilent = bus == AudioBus.Master ? _isMuted || _isBehind : _isCinematic;
        bus.Decibels = isSilent ? SILENCE : ToDecibels(_volumes.GetValueOrDefault(bus, 100));
    }

    /// <param name="percent">100 is the level at which the sounds were made.</param>
    public static float ToDecibels(int percent) => percent <= 0 ? SILENCE : LOWEST * (100 - Math.Min(percent, 100)) / 100;
}
