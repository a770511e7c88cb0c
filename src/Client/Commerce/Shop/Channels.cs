namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>True when the shop opens, false when it closes. Resets its other windows.</summary>
    public static Signal<bool> InGameShopState { get; } = new();

    public static Signal<uint> InGameShopAddToCart { get; } = new();
    public static Signal<uint> InGameShopPurchase { get; } = new();

    /// <summary>Opens the top-up window. The value is the minimum to buy, or 0.</summary>
    public static Signal<int> PurchaseClick { get; } = new();

    public static Signal BannerClick { get; } = new();
}
