namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player's attacks may now go to other players, or no longer.</summary>
    public static Signal<bool> SetPvP { get; } = new();
}
