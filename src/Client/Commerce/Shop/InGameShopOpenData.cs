namespace Talveria.Client.Commerce;

/// <summary>Asks for the shop, showing only what holds one of these items.</summary>
/// <param name="Open">False closes the shop.</param>
public sealed record InGameShopOpenData(bool Open, IReadOnlyList<ushort> ItemFilter);
