namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The own character has gone under a roof of the map, or out into the open.</summary>
    public static Signal<bool> InsideRoof { get; } = new();

    /// <summary>Something on the map sounds with its surroundings: the clip, and whether it would loop. Loops are not played.</summary>
    public static Signal<AudioClip, bool> AudioClipEvent { get; } = new();
}
