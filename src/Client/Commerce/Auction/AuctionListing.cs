using Talveria.Client.Items;

namespace Talveria.Client.Commerce;

/// <summary>An item that is up for sale. It never changes, so that a question can hold on to it.</summary>
/// <param name="Seller">Null for a listing of the player's own.</param>
public sealed record AuctionListing(uint Id, Item Item, Item Currency, long Price, Timer Remaining, byte State, string? Seller)
{
    /// <summary>The states of an own listing. Before its end it can be taken off sale, and after that its item is collected.</summary>
    public const byte WAITING = 0, ENDED = 1, ON_SALE = 2;

    public string PriceText => Item.PriceText(Currency, Price);

    public static AuctionListing Read(InPacket packet, bool isOwn) => new(
        Id: packet.GetUInt32(), Item: packet.GetItem(), Currency: packet.GetItem(), Price: packet.GetInt64(), Remaining: new(packet.GetInt64()),
        State: packet.GetUInt8(), Seller: isOwn ? null : packet.GetString());
}

/// <summary>What a search can demand of a listing.</summary>
public static class AuctionHouseSearchFlag
{
    public const byte LUCK = 0, EXCELLENT = 1, ANCIENT = 2, HARMONY = 3, PVP = 4, CLASS = 5;
}

/// <summary>What a server's auction house offers beyond the usual.</summary>
public static class AuctionHouseFeature
{
    public const byte PVP = 0, DURATION = 1, HARMONY = 2, EXCELLENT = 3, QUALITY = 4;
}

/// <summary>The share of a price that an auction house keeps, be it the one for items or the one for characters.</summary>
public static class AuctionFee
{
    /// <summary>The share, rounded down. The product needs 128 bits, for a price may be the largest number there is.</summary>
    public static long Of(long price, int percent) => long.CreateSaturating((Int128)price * Math.Max(0, percent) / 100);
}
