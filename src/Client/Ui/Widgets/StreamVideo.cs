namespace Talveria.Client.Ui;

/// <summary>Loads a video from a bundle and plays it. Shows nothing if the video cannot be loaded.</summary>
public sealed class StreamVideo(string bundle, string asset) : VideoPlayer
{
    public bool PlayOnAwake { get; init; } = true;

    protected override void OnStart()
    {
        if (PlayOnAwake) Play();
    }

    public void Play() => AssetLoader.Load<VideoClip>(bundle, asset, clip => { if (clip is not null && IsOn) Play(clip); });
}
