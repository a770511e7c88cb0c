namespace Talveria.Client.Audio;

/// <summary>One sound to play or to stop.</summary>
/// <param name="BundleId">Where it is found; mostly told by the name of the sound itself.</param>
/// <param name="Path">Its folder, which only tells apart sounds of the same name.</param>
/// <param name="Force">Begins the sound anew if it is still playing.</param>
public readonly record struct AudioEventData(string Asset, string BundleId = "", string Path = "", bool Force = false, bool Loop = false, bool Stop = false);

/// <summary>Asks for sounds from anywhere. Whoever plays them listens.</summary>
public static class AudioManager
{
    public static Signal<AudioEventData> OnPlayClip { get; } = new();

    /// <summary>The own character begins to walk, or stops; its steps sound by themselves.</summary>
    public static Signal<bool> OnMovementSound { get; } = new();

    /// <summary>The music that plays from now on, and whether it begins again at its end. Without a name it falls silent.</summary>
    public static Signal<string, bool> OnPlayMusic { get; } = new();

    /// <summary>All sound off, or on again; the last word counts, whoever said it.</summary>
    public static Signal<bool> OnFullMute { get; } = new();

    public static void PlayClip(AudioEventData data) => OnPlayClip.Invoke(data);
    public static void PlayClip(string asset) => PlayClip(new AudioEventData(asset));

    public static void PlayMusic(string asset, bool loop = true) => OnPlayMusic.Invoke(asset, loop);

    public static void BeginMovementSound() => OnMovementSound.Invoke(true);
    public static void EndMovementSound() => OnMovementSound.Invoke(false);
}
