namespace Talveria.Client.Audio;

/// <summary>Music or ambience that plays all the time. A new sound replaces the old one with a crossfade once it is loaded.</summary>
public sealed class BackgroundSound(AudioBus bus) : Component
{
    /// <summary>Volume change per second, where 1 is the full volume.</summary>
    const float FADE_IN = 4, FADE_OUT = 1;

    readonly AudioSource[] _sources = [new() { Bus = bus, Volume = 0 }, new() { Bus = bus, Volume = 0 }];
    AudioSource? _current;

    /// <summary>The sound that was requested last; empty for silence.</summary>
    public string Asset { get; private set; } = "";

    protected override void OnBuild()
    {
        foreach (var source in _sources) Node.Add(source);
    }

    public void Play(string asset, bool loop = true)
    {
        if (asset == Asset) return;
        Asset = asset;
        if (asset == "") _current = null;
        else AssetLoader.Load<AudioClip>(AssetBundleID.GetSoundBundle(asset), asset, clip =>
        {
            // Another sound may have been requested while this one was loading.
            if (asset == Asset && !IsDestroyed) Change(clip, loop);
        });
    }

    void Change(AudioClip? clip, bool loop)
    {
        if (clip is null)
        {
            _current = null;
            return;
        }
        // A sound that is still fading out is faded in again instead of restarted.
        var current = Array.Find(_sources, source => source.Clip == clip) ?? Array.Find(_sources, source => source != _current)!;
        _current = current;
        current.Loop = loop;
        if (current.Clip == clip && current.IsPlaying) return;
        current.Clip = clip;
        current.Volume = 0;
        current.Play();
    }

    protected override void OnUpdate()
    {
        var seconds = (float)Game.Clock.RealDelta;
        foreach (var source in _sources)
        {
            if (source.Clip is null) continue;
            source.Volume = Math.Clamp(source.Volume + seconds * (source == _current ? FADE_IN : -FADE_OUT), 0, 1);
            if (source != _current && source.Volume == 0) source.Clip = null;
        }
    }
}
