using Talveria.Client.Startup;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>A player in the world wants to see the channels.</summary>
    public static Signal RequestChannelWindow { get; } = new();

    /// <summary>Opens the window of subscriptions, or closes it.</summary>
    public static Signal<bool> DisplaySubscriptionShop { get; } = new();

    /// <summary>A publisher's shop has taken a payment, or not.</summary>
    public static Signal<bool> ExternalPayment { get; } = new();

    // The answers of two publishers' programs
    public static SDKChannels TreloSDK { get; } = new();
    public static SDKChannels PalluSDK { get; } = new();

    /// <summary>A screen wants the store to ask for a review.</summary>
    public static Signal RateApp { get; } = new();
}
