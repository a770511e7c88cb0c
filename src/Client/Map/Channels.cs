namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The own character has gone under a roof of the map, or out into the open.</summary>
    public static Signal<bool> InsideRoof { get; } = new();

    /// <summary>A clip to be heard once among the sounds of the map, and whether it is meant as a loop. The map plays no loops.</summary>
    public static Signal<AudioClip, bool> AudioClipEvent { get; } = new();
}
