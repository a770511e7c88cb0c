using Talveria.Client.ItemWindows;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Reveals the result of a craft, or closes its window if there is none.</summary>
    public static Signal<MixResult?> MixResultWindowDisplay { get; } = new();
}
