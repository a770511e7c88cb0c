using Talveria.Client.Combat;

namespace Talveria.Client.Foundation;

partial class Channels
{
    public static Signal<AutoPotionData> AutoPotionUpdate { get; } = new();

    /// <summary>Whether any kind of potion is used automatically.</summary>
    public static Signal<bool> AutoPotionState { get; } = new();
}
