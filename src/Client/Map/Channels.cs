namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The own character has gone under a roof of the map, or out into the open.</summary>
    public static Signal<bool> InsideRoof { get; } = new();
}
