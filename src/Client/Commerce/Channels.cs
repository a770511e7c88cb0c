using Talveria.Client.Commerce;

namespace Talveria.Client.Foundation;

partial class Channels
{
    public static Signal<InGameShopOpenData> InGameShopOpenFilter { get; } = new();

    /// <summary>Opens or closes the subscription window of the gameplay scene.</summary>
    public static Signal<bool> SubscriptionWindowDisplay { get; } = new();
}
