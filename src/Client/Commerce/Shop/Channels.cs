namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The shop has opened, or closes; its other windows begin anew.</summary>
    public static Signal<bool> InGameShopState { get; } = new();

    public static Signal<uint> InGameShopAddToCart { get; } = new();
    public static Signal<uint> InGameShopPurchase { get; } = new();

    /// <summary>The player wants to top up. The number is the least that must be bought, or 0.</summary>
    public static Signal<int> PurchaseClick { get; } = new();

    public static Signal BannerClick { get; } = new();
}
