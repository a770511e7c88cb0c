using Talveria.Client.Items;
using static Talveria.Client.Commerce.InGameShopClientFlag;

namespace Talveria.Client.Commerce;

/// <summary>What the record of a package holds beyond the usual, and in which of the player's lists it stands.</summary>
public static class InGameShopClientFlag
{
    public const ushort EXCHANGE = 1, DISCOUNT = 2, LIMITED = 4, AMOUNT = 8, RIBBON = 16, FAVOURITE = 32, WISH_LIST = 64;
}

/// <summary>One of the things in a package.</summary>
/// <param name="Duration">Seconds that the thing lasts; 0 or less for ever.</param>
public sealed record InGameShopProductData(Item Item, int Duration);

/// <summary>Things that the shop sells together.</summary>
public sealed class InGameShopPackageData
{
    public InGameShopPackageData(InPacket packet)
    {
        Id = packet.GetUInt32();
        CurrencyItem = packet.GetItem();
        Price = packet.GetInt32();
        DisplayItem = packet.GetItem();
        Flags = packet.GetUInt16();
        Name = packet.GetString();
        if (IsFlag(AMOUNT))
        {
            Amount = packet.GetInt32();
            CurrentAmount = packet.GetInt32();
        }
        if (IsFlag(DISCOUNT))
        {
            Discount = packet.GetUInt8();
            DiscountTime.SetTime(packet.GetInt32());
        }
        if (IsFlag(LIMITED)) TimeLeft.SetTime(packet.GetInt32());
        if (IsFlag(EXCHANGE)) ExchangeTime = packet.GetInt32();
        Color = packet.GetString();
        Products = packet.List(packet.GetUInt8(), static packet => new InGameShopProductData(packet.GetItem(), packet.GetInt32()));
        if (IsFlag(RIBBON)) RibbonId = packet.GetUInt8();
        IsInFavouriteList = IsFlag(FAVOURITE);
        IsInWishList = IsFlag(WISH_LIST);
        if (Name == "") Name = Item.GetItemNameWithColor(DisplayItem);
    }

    public uint Id { get; }
    public Item CurrencyItem { get; }

    /// <summary>Before any discount.</summary>
    public long Price { get; }
    public Item DisplayItem { get; }
    public ushort Flags { get; }
    public string Name { get; }

    /// <summary>How often the player may buy it; 0 for any number of times.</summary>
    public int Amount { get; set; }

    /// <summary>How often the player has bought it.</summary>
    public int CurrentAmount { get; set; }

    /// <summary>In percent.</summary>
    public byte Discount { get; }
    public SimpleTimer DiscountTime { get; } = new();

    /// <summary>Runs until a limited sale ends.</summary>
    public SimpleTimer TimeLeft { get; } = new();

    /// <summary>Comes with the flag EXCHANGE. No window shows it.</summary>
    public int ExchangeTime { get; }

    /// <summary>The colour of the frame, as the server writes it. A text that is no colour changes nothing.</summary>
    public string Color { get; }
    public IReadOnlyList<InGameShopProductData> Products { get; }
    public byte RibbonId { get; }
    public bool IsInWishList { get; set; }
    public bool IsInFavouriteList { get; set; }

    public long DiscountedPrice => Price - Price * Discount / 100;
    public bool IsSoldOut => Amount > 0 && CurrentAmount >= Amount;

    /// <summary>The item that stands for the package, and up to two of its other items, which stand behind.</summary>
    public Item[] Showpieces => [DisplayItem, .. Products.Select(static product => product.Item).Where(item => item.Id != DisplayItem.Id).Take(2)];

    public bool IsFlag(ushort flagId) => (flagId & Flags) != 0;
    public long GetPrice() => DiscountTime.GetRemainingTime() < 1 ? Price : DiscountedPrice;

    /// <summary>How long its products last, if they all last alike.</summary>
    public int GetDuration() => Products is [var first, ..] && Products.All(product => product.Duration == first.Duration) ? first.Duration : 0;

    public void SendFavourite(Control sign) =>
        Request.Send(sign, OutPacket.Create(PacketCode.IN_GAME_SHOP_PACKAGE_FAVOURITE).AddUInt32(Id).AddBool(!IsInFavouriteList));
    public void SendWish(Control sign) =>
        Request.Send(sign, OutPacket.Create(PacketCode.IN_GAME_SHOP_PACKAGE_WISH_LIST).AddUInt32(Id).AddBool(!IsInWishList));
}
