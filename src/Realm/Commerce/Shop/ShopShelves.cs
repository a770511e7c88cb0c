using static Talveria.Client.Commerce.InGameShopClientFlag;

namespace Talveria.Realm;

sealed record ShopSection(byte Id, ushort Currency, Caption Name, string Color = "", Caption Picture = default);

/// <summary>A package that the shop sells.</summary>
sealed record ShopWare(
    uint Id, byte[] Sections, int Price, Thing[] Things, Caption Name = default, ushort? Picture = null,
    byte Discount = 0, int Limit = 0, Caption Ribbon = default, string Color = "")
{
    /// <summary>Whether the tile shows a countdown, which restarts each round.</summary>
    public bool IsLimited => Ribbon.SourceText == "Limited";
    public ushort Currency => ShopShelves.Sections.First(section => section.Id == Sections[0]).Currency;

    /// <summary>The item whose icon the client shows. Picture can be an id that the item list lacks, so its version is set here.</summary>
    public Thing Display => Picture is { } id ? new(id) { Version = 1, StackSize = 1 } : Things[0];
}

/// <summary>What the shop saves for a character.</summary>
public sealed class Customer
{
    /// <param name="Price">The unit price that the player saw when adding the line.</param>
    public sealed record Line(uint Ware, int Quantity, long Price);
    public sealed record Entry(uint Id, Thing Thing);

    public List<uint> Favourites { get; set; } = [];
    public List<uint> Wishes { get; set; } = [];
    public Dictionary<uint, int> Bought { get; set; } = [];
    public List<Line> Cart { get; set; } = [];
    public List<Entry> Waiting { get; set; } = [];
    public uint LastEntry { get; set; }
}

/// <summary>The catalogue of the shop, and its current prices.</summary>
sealed class ShopShelves(PracticeRealm realm)
{
    /// <summary>Seconds for which the discounts apply. They then pause for the same time.</summary>
    const int ROUND = 3 * DAY;

    public sealed class Calendar
    {
        /// <summary>Rounds skipped by the command "sale".</summary>
        public int Skipped { get; set; }
    }

    /// <summary>A label on a tile. Each language has its own rows.</summary>
    sealed record Ribbon(string Word, string Color);

    static readonly List<Ribbon> s_ribbons = Catalogue.Read<Ribbon>("Ribbons");

    public static List<ShopSection> Sections { get; } = Catalogue.Read<ShopSection>("ShopSections");
    public static List<ShopWare> Wares { get; } = Catalogue.Read<ShopWare>("ShopWares");

    public int RoundSecondsLeft => ROUND - (int)(realm.Now % ROUND);
    bool IsSale => ((long)(realm.Now / ROUND) + realm.GetSaved<Calendar>().Skipped) % 2 == 0;

    public static ShopWare? Find(uint id) => Wares.Find(ware => ware.Id == id);

    /// <summary>How many more of a package a customer may buy.</summary>
    public static int Left(Customer customer, ShopWare ware) =>
        ware.Limit == 0 ? int.MaxValue : Math.Max(0, ware.Limit - customer.Bought.GetValueOrDefault(ware.Id));

    public long PriceOf(ShopWare ware) => IsSale ? ware.Price - (long)ware.Price * ware.Discount / 100 : ware.Price;

    public void Write(OutPacket packet, ShopWare ware, Customer customer)
    {
        var isReduced = IsSale && ware.Discount > 0;
        var flags = (ware.Limit > 0 ? AMOUNT : 0) | (isReduced ? DISCOUNT : 0) | (ware.IsLimited ? LIMITED : 0) | (ware.Ribbon.IsEmpty ? 0 : RIBBON)
            | (customer.Favourites.Contains(ware.Id) ? FAVOURITE : 0) | (customer.Wishes.Contains(ware.Id) ? WISH_LIST : 0);
        packet.AddUInt32(ware.Id).AddThing(Thing.Currency(ware.Currency)).AddInt32(ware.Price);
        packet.AddThing(ware.Display).AddUInt16((ushort)flags).AddString(ware.Name);
        if (ware.Limit > 0) packet.AddInt32(ware.Limit).AddInt32(customer.Bought.GetValueOrDefault(ware.Id));
        if (isReduced) packet.AddUInt8(ware.Discount).AddInt32(RoundSecondsLeft);
        if (ware.IsLimited) packet.AddInt32(RoundSecondsLeft);
        packet.AddString(ware.Color).AddList(ware.Things, thing => packet.AddThing(thing).AddInt32(thing.WithCalculatedValues().BuffDuration ?? 0));
        if (!ware.Ribbon.IsEmpty) packet.AddUInt8((byte)s_ribbons.FindIndex(ribbon => ribbon.Word == ware.Ribbon.ToString()));
    }
}
