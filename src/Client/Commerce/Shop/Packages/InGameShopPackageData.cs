using Talveria.Client.Items;
using static Talveria.Client.Commerce.InGameShopClientFlag;

namespace Talveria.Client.Commerce;

/// <summary>Flags of a package: which optional fields its record has, and which of the player's lists contain it.</summary>
public static class InGameShopClientFlag
{
    public const ushort EXCHANGE = 1, DISCOUNT = 2, LIMITED = 4, AMOUNT = 8, RIBBON = 16, FAVOURITE = 32, WISH_LIST = 64;
}

/// <summary>A product in a package.</summary>
/// <param name="Duration">Lifetime in seconds; 0 or less for unlimited.</param>
public sealed record InGameShopProductData(Item Item, int Duration);

/// <summary>Products that the shop sells together.</summary>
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

    /// <summary>How often the player may buy it; 0 for no limit.</summary>
    public int Amount { get; set; }

    /// <summary>How often the player has bought it.</summary>
    public int CurrentAmount { get; set; }

    /// <summary>In percent.</summary>
    public byte Discount { get; }
    public SimpleTimer DiscountTime { get; } = new();

    /// <summary>Runs until a limited sale ends.</summary>
    public SimpleTimer TimeLeft { get; } = new();

    /// <summary>Sent with the flag EXCHANGE. Not shown anywhere.</summary>
    public int ExchangeTime { get; }

    /// <summary>The HTML colour of the frame. Ignored if it is empty or invalid.</summary>
    public string Color { get; }
    public IReadOnlyList<InGameShopProductData> Products { get; }
    public byte RibbonId { get; }
    public bool IsInWishList { get; set; }
    public bool IsInFavouriteList { get; set; }

    public long DiscountedPrice => Price - Price * Discount / 100;
    public bool IsSoldOut => Amount > 0 && CurrentAmount >= Amount;

    /// <summary>The icons of the package: its display item, and up to two others behind it.</summary>
    public Item[] Showpieces => [DisplayItem, .. Products.Select(static product => product.Item).Where(item => item.Id != DisplayItem.Id).Take(2)];

    public bool IsFlag(ushort flagId) => (flagId & Flags) != 0;
    public long GetPrice() => DiscountTime.GetRemainingTime() < 1 ? Price : DiscountedPrice;

    /// <summary>The lifetime that all products share; 0 if they differ.</summary>
    public int GetDuration() => Products is [var first, ..] && Products.All(product => product.Duration == first.Duration) ? first.Duration : 0;

    public void SendFavourite(Control button) =>
        Request.Send(button, OutPacket.Create(PacketCode.IN_GAME_SHOP_PACKAGE_FAVOURITE).AddUInt32(Id).AddBool(!IsInFavouriteList));
    public void SendWish(Control button) =>
        Request.Send(button, OutPacket.Create(PacketCode.IN_GAME_SHOP_PACKAGE_WISH_LIST).AddUInt32(Id).AddBool(!IsInWishList));
}
