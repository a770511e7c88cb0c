namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>A fight between players is over; told by the number of its banner.</summary>
    public static Signal<int> PvPWindowDisplay { get; } = new();
}
