using Talveria.Client.Commerce;

namespace Talveria.Client.Foundation;

partial class Channels
{
    public static Signal<InGameShopOpenData> InGameShopOpenFilter { get; } = new();

    /// <summary>Opens the window of subscriptions in the world, or closes it.</summary>
    public static Signal<bool> SubscriptionWindowDisplay { get; } = new();
}
