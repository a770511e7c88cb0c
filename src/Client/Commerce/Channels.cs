using Talveria.Client.Commerce;

namespace Talveria.Client.Foundation;

partial class Channels
{
    public static Signal<InGameShopOpenData> InGameShopOpenFilter { get; } = new();
    public static Signal<bool> SubscriptionWindowDisplay { get; } = new();
}
