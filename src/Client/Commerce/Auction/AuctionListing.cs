using Talveria.Client.Items;

namespace Talveria.Client.Commerce;

/// <summary>An item on sale. Immutable, so that an open question can keep a reference to it.</summary>
/// <param name="Seller">Null for the player's own listings.</param>
public sealed record AuctionListing(uint Id, Item Item, Item Currency, long Price, Timer Remaining, byte State, string? Seller)
{
    /// <summary>The states of the player's own listings. An ended one only holds the item until the player collects it.</summary>
    public const byte WAITING = 0, ENDED = 1, ON_SALE = 2;

    public string PriceText => Item.PriceText(Currency, Price);

    public static AuctionListing Read(InPacket packet, bool isOwn) => new(
        Id: packet.GetUInt32(), Item: packet.GetItem(), Currency: packet.GetItem(), Price: packet.GetInt64(), Remaining: new(packet.GetInt64()),
        State: packet.GetUInt8(), Seller: isOwn ? null : packet.GetString());
}

/// <summary>The IDs of the search options.</summary>
public static class AuctionHouseSearchFlag
{
    public const byte LUCK = 0, EXCELLENT = 1, ANCIENT = 2, HARMONY = 3, PVP = 4, CLASS = 5;
}

/// <summary>The IDs of the optional features that a server can enable.</summary>
public static class AuctionHouseFeature
{
    public const byte PVP = 0, DURATION = 1, HARMONY = 2, EXCELLENT = 3, QUALITY = 4;
}

/// <summary>The fee on a sale, for items and for characters.</summary>
public static class AuctionFee
{
    /// <summary>Returns the fee, rounded down. Int128 avoids an overflow, because a price can be as high as <see cref="long.MaxValue"/>.</summary>
    public static long Of(long price, int percent) => long.CreateSaturating((Int128)price * Math.Max(0, percent) / 100);
}
