using Talveria.Client.ItemWindows;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Shows the result of a craft. Null closes the result window.</summary>
    public static Signal<MixResult?> MixResultWindowDisplay { get; } = new();
}
