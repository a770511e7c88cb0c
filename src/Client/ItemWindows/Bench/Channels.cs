using Talveria.Client.ItemWindows;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Reveals the result of a craft. No result closes the window again.</summary>
    public static Signal<MixResult?> MixResultWindowDisplay { get; } = new();
}
