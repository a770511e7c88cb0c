/*
 * Turns each sound request, from the game or from a server packet, into an audio source that is
 * kept for later use. Handle finds or creates a Voice, stores the request's flags in it and calls
 * Play; the first request for a sound also starts Load. Since a clip may arrive after its request,
 * the load callback reads the Voice again to learn whether the sound is still wanted. Music goes
 * to a separate background component, and volume and mute changes act on the buses, not on single
 * voices.
 */
namespace Talveria.Client.Audio;

/// <summary>Plays the sounds requested from <see cref="AudioManager"/> and applies the volume settings. One instance lives for the whole run.</summary>
public sealed partial class AudioPlayer : GameComponent
{
    /// <summary>A requested sound. Its source is kept for later requests.</summary>
    sealed class Voice
    {
        /// <summary>
        /// Null until the clip has loaded, and for good if loading failed, so Play and Stop both
        /// accept a missing source.
        /// </summary>
        public AudioSource? Source;
        public bool Loop, Force, IsWanted;
    }

    /// <summary>
    /// The key is the path followed by the asset name. The bundle is not part of it, so the first
    /// request for a key decides the bundle and the bus.
    /// </summary>
    readonly Dictionary<string, Voice> _voices = [];
    readonly BackgroundSound _music = new(AudioBus.Music);

    protected override void OnBuild() => Node.Add(_music);

    protected override void OnCreate()
    {
        foreach (var (bus, setting) in s_volumes) this.Follow(setting, 100, value => SetVolume(bus, value));
        Listen(AudioManager.OnPlayClip, Handle);
        Listen(AudioManager.OnPlayMusic, _music.Play);
        Listen(AudioManager.OnFullMute, SetFullMute);
        Listen(Window.OnFocus, HandleFocus);
        Listen(Channels.CinematicState, MuteForCinematic);
        Listen(SceneLoader.OnLoadScene, scene => { if (scene != SceneID.Gameplay) StopLoops(); });
        On(PacketCode.SOUND, packet =>
        {
            var bundle = packet.GetString();
            var path = packet.GetString();
            var asset = packet.GetString();
            // Arguments are evaluated as written, so the packet's last three flags are read as
            // force, loop, stop. Reordering them would mix up the flags.
            Handle(new AudioEventData(asset, bundle, path, Force: packet.GetBool(), Loop: packet.GetBool(), Stop: packet.GetBool()));
        });
    }

    void Handle(AudioEventData data)
    {
        if (data.Asset == "") return;
        var key = data.Path + data.Asset;
        var voice = _voices.GetValueOrDefault(key);
        if (data.Stop)
        {
            if (voice is not null) Stop(voice);
            return;
        }
        if (voice is null)
        {
            // Stored before loading starts, so a repeated request during the load finds this voice
            // and does not load the clip again.
            _voices[key] = voice = new Voice();
            Load(voice, data);
        }
        voice.Loop = data.Loop;
        voice.Force = data.Force;
        voice.IsWanted = true;
        Play(voice);
    }

    void Load(Voice voice, AudioEventData data) => AssetLoader.Load<AudioClip>(BundleOf(data), data.Asset, clip =>
    {
        // A sound that failed to load is not requested again.
        if (clip is null || IsDestroyed) return;
        var bus = data.BundleId == AssetBundleID.NPC_DIALOG ? AudioBus.NPCDialog : AudioBus.Sound;
        voice.Source = Node.Add(new AudioSource { Clip = clip, Bus = bus });
        if (voice.IsWanted) Play(voice);
    });

    static void Stop(Voice voice)
    {
        // Cleared even without a source: a sound stopped while it loads then stays silent when its
        // clip arrives.
        voice.IsWanted = false;
        voice.Source?.Stop();
    }

    /// <summary>Stops looping sounds when the player leaves the world, because the server can no longer stop them.</summary>
    void StopLoops()
    {
        foreach (var voice in _voices.Values)
            if (voice.Loop) Stop(voice);
    }

    static void Play(Voice voice)
    {
        if (voice.Source is not { } source) return;
        source.Loop = voice.Loop;
        // Without Force, a request for a sound that is still playing only updates its loop flag.
        if (voice.Force || !source.IsPlaying) source.Play();
    }

    static string BundleOf(AudioEventData data) => data.BundleId switch
    {
        "" or AssetBundleID.SOUND => AssetBundleID.GetSoundBundle(data.Asset),
        AssetBundleID.SOUND_UI => AssetBundleID.GetUISoundBundle(data.Asset),
        AssetBundleID.NPC_DIALOG => AssetBundleID.GetNpcDialogBundle(data.Asset),
        var bundle => bundle,
    };
}
