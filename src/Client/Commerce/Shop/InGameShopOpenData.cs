namespace Talveria.Client.Commerce;

/// <summary>Opens the shop, filtered to packages that contain one of the items.</summary>
/// <param name="Open">False closes the shop.</param>
public sealed record InGameShopOpenData(bool Open, IReadOnlyList<ushort> ItemFilter);
