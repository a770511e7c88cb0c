namespace Talveria.Client.Commerce;

/// <summary>Asks for the shop, showing only what holds one of these items.</summary>
public sealed record InGameShopOpenData(bool Open, IReadOnlyList<ushort> ItemFilter);
