using Talveria.Client.Startup;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Opens the channel window in the game world.</summary>
    public static Signal RequestChannelWindow { get; } = new();

    /// <summary>Opens or closes the subscription window.</summary>
    public static Signal<bool> DisplaySubscriptionShop { get; } = new();

    /// <summary>A payment through a publisher's SDK has succeeded (true) or failed.</summary>
    public static Signal<bool> ExternalPayment { get; } = new();

    // The answers of the two publishers' SDKs
    public static SDKChannels TreloSDK { get; } = new();
    public static SDKChannels PalluSDK { get; } = new();

    /// <summary>Opens the review dialog of the app store. Unused so far.</summary>
    public static Signal RateApp { get; } = new();
}
