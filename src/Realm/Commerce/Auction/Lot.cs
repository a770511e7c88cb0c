using Talveria.Client.Commerce;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>An item for sale in the auction house. Times are in <see cref="PracticeRealm.Now"/>, which stops while the realm is off.</summary>
/// <param name="Price">A currency with its amount.</param>
/// <param name="SellerId">The id of the seller's character; 0 for the town.</param>
public sealed record Lot(uint Id, Thing Thing, Thing Price, string Seller, uint SellerId, double Ends)
{
    /// <summary>When the town buys the lot; 0 for never.</summary>
    public double BuyerAt { get; init; }

    internal bool IsFromNpc => SellerId == 0;
}

/// <summary>The filters of a character's last search in the auction house. An empty list matches every lot.</summary>
/// <param name="Ranges">The minimum and maximum of level, option and sockets.</param>
public sealed record LotSearch(byte[] Ranges, uint[] Options, uint[] Kinds, uint[] Elements, ushort[] Items, ushort[] Currencies, int Order, uint[] Qualities)
{
    /// <summary>The number of item kinds to filter by, and the text id of the first. The others follow it.</summary>
    const int KINDS = 11, FIRST_KIND_TEXT = 18701;

    /// <summary>The last two kinds: jewellery with other accessories, and items that cannot be worn.</summary>
    const uint ACCESSORIES = 9, NOT_WORN = 10;

    /// <summary>The sort orders. The client has one more, which puts the highest level first.</summary>
    const int ENDING_SOONEST = 0, ENDING_LATEST = 1, LOWEST_PRICE = 2, HIGHEST_PRICE = 3, LOWEST_LEVEL = 4;

    /// <summary>The maximum of the sliders for level, option and sockets.</summary>
    static readonly byte[] s_max = [15, 7, 5];

    public static LotSearch Everything { get; } = new([.. s_max.SelectMany(static most => (byte[])[0, most])], [], [], [], [], [], LOWEST_PRICE, []);

    public static LotSearch Read(InPacket p) => new(
        Ranges: [.. Enumerable.Range(0, 2 * s_max.Length).Select(_ => p.GetUInt8())], Options: Ids(p), Kinds: Ids(p), Elements: Ids(p),
        Items: [.. p.List(p.GetInt32(), static id => id.GetUInt16())], Currencies: [.. p.List(p.GetUInt8(), static id => id.GetUInt16())],
        Order: p.GetInt32(), Qualities: Ids(p));

    static uint[] Ids(InPacket packet) => new ChainedFlags(packet).Get() ?? [];

    /// <summary>Writes all filters, with the values of this search selected.</summary>
    internal void Write(OutPacket packet)
    {
        foreach (var (index, most) in s_max.Index())
            // For each slider: whether it is visible, its minimum and maximum, and the selected range.
            packet.AddBool(true).AddUInt8(0).AddUInt8(most).AddUInt8(Ranges[2 * index]).AddUInt8(Ranges[2 * index + 1]);
        AddItems(ItemList.All.Select(static item => item.Id).Where(static id => !Purse.IsCurrency(id)));
        packet.AddList(Enumerable.Range(0, KINDS), kind => packet.AddUInt8((byte)kind).AddInt32(FIRST_KIND_TEXT + kind).AddBool(Kinds.Contains((uint)kind)));
        new ChainedFlags(Options).Write(packet);
        new ChainedFlags(Elements).Write(packet);
        AddItems(Items);
        packet.AddList(Currencies, id => packet.AddUInt16(id));
        new ChainedFlags(AuctionHouseFeature.PVP, AuctionHouseFeature.DURATION, AuctionHouseFeature.HARMONY, AuctionHouseFeature.EXCELLENT,
            AuctionHouseFeature.QUALITY).Write(packet);
        new ChainedFlags(Qualities).Write(packet);

        void AddItems(IEnumerable<ushort> ids) => packet.AddListWithInt32Count(ids, id => packet.AddUInt16(id));
    }

    internal List<Lot> Find(IEnumerable<Lot> lots, byte classId) => [.. lots.Where(lot => Fits(lot, classId)).OrderBy(lot => Order switch
    {
        ENDING_SOONEST => lot.Ends,
        ENDING_LATEST => -lot.Ends,
        LOWEST_PRICE => TownTrader.InCoins(lot.Price),
        HIGHEST_PRICE => -TownTrader.InCoins(lot.Price),
        LOWEST_LEVEL => lot.Thing.Level,
        _ => -lot.Thing.Level,
    })];

    bool Fits(Lot lot, byte classId)
    {
        var thing = lot.Thing;
        if (!IsWithin(0, thing.Level) || !IsWithin(1, thing.Option) || !IsWithin(2, thing.Sockets.Count)) return false;
        if (!Allows(Kinds, KindOf(thing))) return false;
        if (!Allows(Elements, thing.Element)) return false;
        if (!Allows(Qualities, thing.Quality?.Quality ?? 0u)) return false;
        if (!Allows(Items, thing.Id)) return false;
        if (!Allows(Currencies, lot.Price.Id)) return false;
        return Options.All(option => option switch
        {
            AuctionHouseSearchFlag.LUCK => thing.Luck != 0,
            AuctionHouseSearchFlag.EXCELLENT => thing.Excellent != 0,
            AuctionHouseSearchFlag.ANCIENT => thing.Ancient is not null,
            AuctionHouseSearchFlag.HARMONY => thing.Harmony is not null,
            AuctionHouseSearchFlag.PVP => thing.OptionPvP != 0,
            // The last option is CLASS. Items that cannot be worn belong to no class.
            _ => thing.Info.Slot >= 0 && thing.Info.Fits(classId),
        });

        static bool Allows<T>(T[] chosen, T id) => chosen.Length == 0 || chosen.Contains(id);
    }

    /// <summary>Whether a value is within one of the ranges. The maximum of a slider includes all higher values.</summary>
    bool IsWithin(int range, int value)
    {
        var shown = Math.Min(value, s_max[range]);
        return shown >= Ranges[2 * range] && shown <= Ranges[2 * range + 1];
    }

    /// <summary>The filter id of an item's kind. Up to pets, it equals the equipment slot.</summary>
    static uint KindOf(Thing thing) => thing.Info.Slot switch
    {
        < 0 => NOT_WORN,
        <= EquipmentType.PET and var slot => (uint)slot,
        EquipmentType.MOUNT => EquipmentType.PET,
        _ => ACCESSORIES,
    };
}
