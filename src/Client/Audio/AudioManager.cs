namespace Talveria.Client.Audio;

/// <summary>One sound to play or to stop.</summary>
/// <param name="BundleId">The bundle of the sound. If empty, it is derived from the name.</param>
/// <param name="Path">The folder of the sound. Loading ignores it, but a stop request must repeat it.</param>
/// <param name="Force">Restarts the sound if it is still playing.</param>
public readonly record struct AudioEventData(string Asset, string BundleId = "", string Path = "", bool Force = false, bool Loop = false, bool Stop = false);

/// <summary>Requests sounds from anywhere in the game. <see cref="AudioPlayer"/> plays them.</summary>
public static class AudioManager
{
    public static Signal<AudioEventData> OnPlayClip { get; } = new();

    /// <summary>Raised with true when the player's character starts to walk, with false when it stops.</summary>
    public static Signal<bool> OnMovementSound { get; } = new();

    /// <summary>The music to play, and whether it loops. An empty name stops the music.</summary>
    public static Signal<string, bool> OnPlayMusic { get; } = new();

    /// <summary>Mutes or unmutes all sound. Only the last value counts.</summary>
    public static Signal<bool> OnFullMute { get; } = new();

    public static void PlayClip(AudioEventData data) => OnPlayClip.Invoke(data);
    public static void PlayClip(string asset) => PlayClip(new AudioEventData(asset));

    public static void PlayMusic(string asset, bool loop = true) => OnPlayMusic.Invoke(asset, loop);

    public static void BeginMovementSound() => OnMovementSound.Invoke(true);
    public static void EndMovementSound() => OnMovementSound.Invoke(false);
}
