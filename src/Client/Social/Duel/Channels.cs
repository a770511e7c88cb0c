namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>A fight between players is over; told by the number of its banner.</summary>
    public static Signal<int> PvPWindowDisplay { get; } = new();

    /// <summary>The player has picked the duel of this instance from the list.</summary>
    public static Signal<int> SelectDuel { get; } = new();
}
