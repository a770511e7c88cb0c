namespace Talveria.Client.Ui;

/// <summary>Fetches a film from a bundle and plays it. A film that can't be had shows nothing.</summary>
public sealed class StreamVideo(string bundle, string asset) : VideoPlayer
{
    public bool PlayOnAwake { get; init; } = true;

    protected override void OnStart()
    {
        if (PlayOnAwake) Play();
    }

    public void Play() => AssetLoader.Load<VideoClip>(bundle, asset, clip => { if (clip is not null && IsOn) Play(clip); });
}
