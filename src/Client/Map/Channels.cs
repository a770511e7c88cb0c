namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Raised with true when the player's character moves under a roof, with false when it leaves.</summary>
    public static Signal<bool> InsideRoof { get; } = new();

    /// <summary>An ambient sound to play, and whether it loops. The map ignores loops, and the game never raises this.</summary>
    public static Signal<AudioClip, bool> AudioClipEvent { get; } = new();
}
