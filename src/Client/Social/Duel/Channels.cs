namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>A fight between players has ended. The argument is the number of a <c>PvPBanner</c>.</summary>
    public static Signal<int> PvPWindowDisplay { get; } = new();

    /// <summary>The player chose a duel to watch. The argument is its instance.</summary>
    public static Signal<int> SelectDuel { get; } = new();
}
