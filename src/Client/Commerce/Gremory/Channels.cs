namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>How many things the server holds for the character.</summary>
    public static Signal<int> GremoryCaseItemCount { get; } = new();
}
