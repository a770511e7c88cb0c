namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The number of items that the server holds for the character.</summary>
    public static Signal<int> GremoryCaseItemCount { get; } = new();
}
