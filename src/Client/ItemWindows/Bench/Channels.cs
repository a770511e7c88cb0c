using Talveria.Client.ItemWindows;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Reveals how a craft has ended; none hides it again.</summary>
    public static Signal<MixResult?> MixResultWindowDisplay { get; } = new();
}
