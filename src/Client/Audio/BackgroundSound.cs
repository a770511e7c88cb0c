namespace Talveria.Client.Audio;

/// <summary>
/// Something that sounds all the time.
/// When another sound is wanted the last one goes on until the new one is there, then makes way for it softly.
/// </summary>
public sealed class BackgroundSound(AudioBus bus) : Component
{
    /// <summary>How much louder the wanted sound becomes in a second, and how much softer the last one, where 1 is the full volume.</summary>
    const float RISE = 4, FALL = 1;

    readonly AudioSource[] _sources = [new() { Bus = bus, Volume = 0 }, new() { Bus = bus, Volume = 0 }];
    AudioSource? _current;

    /// <summary>The sound that is wanted; no name for silence.</summary>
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
            // By now something else may be wanted.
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
        // A sound that is still dying away comes back instead of beginning again.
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
            source.Volume = Math.Clamp(source.Volume + seconds * (source == _current ? RISE : -FALL), 0, 1);
            if (source != _current && source.Volume == 0) source.Clip = null;
        }
    }
}
