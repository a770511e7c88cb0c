using Talveria.Engine;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Dims the screen to save power, or ends it.</summary>
    public static Signal<bool> BatterySaverDisplay { get; } = new();
}
