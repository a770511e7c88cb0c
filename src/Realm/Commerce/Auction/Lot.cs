using Talveria.Client.Commerce;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A thing in the auction house. Times are those of the realm's own clock, which stands while nobody plays.</summary>
/// <param name="Price">A currency with its amount.</param>
/// <param name="SellerId">The character that offers it; 0 for somebody of the town.</param>
public sealed record Lot(uint Id, Thing Thing, Thing Price, string Seller, uint SellerId, double Ends)
{
    /// <summary>When somebody of the town buys it; 0 for never.</summary>
    public double BuyerAt { get; init; }

    internal bool IsOfTown => SellerId == 0;
}

/// <summary>What a character last searched for in the auction house. An empty list lets every lot through.</summary>
/// <param name="Ranges">The least and the most of level, option and sockets.</param>
public sealed record LotSearch(byte[] Ranges, uint[] Options, uint[] Kinds, uint[] Elements, ushort[] Items, ushort[] Currencies, int Order, uint[] Qualities)
{
    /// <summary>The filter has so many kinds of things, and the texts that name them are numbered from here.</summary>
    const int KINDS = 11, FIRST_KIND_TEXT = 18701;

    /// <summary>The last two kinds: jewellery with all that is worn beside it, and what nobody wears.</summary>
    const uint ORNAMENTS = 9, NOT_WORN = 10;

    /// <summary>The orders that a player can choose. One more puts the highest level first.</summary>
    const int ENDING_SOONEST = 0, ENDING_LATEST = 1, LOWEST_PRICE = 2, HIGHEST_PRICE = 3, LOWEST_LEVEL = 4;

    /// <summary>The upper ends of the sliders for level, option and sockets.</summary>
    static readonly byte[] s_most = [15, 7, 5];

    public static LotSearch Everything { get; } = new([.. s_most.SelectMany(static most => (byte[])[0, most])], [], [], [], [], [], LOWEST_PRICE, []);

    public static LotSearch Read(InPacket p) => new(
        Ranges: [.. Enumerable.Range(0, 2 * s_most.Length).Select(_ => p.GetUInt8())], Options: Ids(p), Kinds: Ids(p), Elements: Ids(p),
        Items: [.. p.List(p.GetInt32(), static id => id.GetUInt16())], Currencies: [.. p.List(p.GetUInt8(), static id => id.GetUInt16())],
        Order: p.GetInt32(), Qualities: Ids(p));

    static uint[] Ids(InPacket packet) => new ChainedFlags(packet).Get() ?? [];

    /// <summary>Writes all filters of the house, set to what this search asks for.</summary>
    internal void Write(OutPacket packet)
    {
        foreach (var (place, most) in s_most.Index())
            // A slider is there, goes from 0 to the most, and stands at the range that was searched last.
            packet.AddBool(true).AddUInt8(0).AddUInt8(most).AddUInt8(Ranges[2 * place]).AddUInt8(Ranges[2 * place + 1]);
        AddItems(ItemList.All.Select(static item => item.Id).Where(static id => !Purse.IsCurrency(id)));
        packet.AddList(Enumerable.Range(0, KINDS), kind => packet.AddUInt8((byte)kind).AddInt32(FIRST_KIND_TEXT + kind).AddBool(Kinds.Contains((uint)kind)));
        new ChainedFlags(Options).Write(packet);
        new ChainedFlags(Elements).Write(packet);
        AddItems(Items);
        packet.AddList(Currencies, id => packet.AddUInt16(id));
        new ChainedFlags(AuctionHouseFeature.PVP, AuctionHouseFeature.DURATION, AuctionHouseFeature.HARMONY, AuctionHouseFeature.EXCELLENT,
            AuctionHouseFeature.QUALITY).Write(packet);
        new ChainedFlags(Qualities).Write(packet);

        void AddItems(IEnumerable<ushort> ids) => packet.AddWideList(ids, id => packet.AddUInt16(id));
    }

    internal List<Lot> Find(IEnumerable<Lot> lots, byte classId) => [.. lots.Where(lot => Fits(lot, classId)).OrderBy(lot => Order switch
    {
        ENDING_SOONEST => lot.Ends,
        ENDING_LATEST => -lot.Ends,
        LOWEST_PRICE => Stalls.InCoins(lot.Price),
        HIGHEST_PRICE => -Stalls.InCoins(lot.Price),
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
            // Only CLASS is left. What nobody wears is made for no class.
            _ => thing.Info.Slot >= 0 && thing.Info.Fits(classId),
        });

        static bool Allows<T>(T[] chosen, T id) => chosen.Length == 0 || chosen.Contains(id);
    }

    /// <summary>Whether a value lies within one of the ranges. The upper end of a slider takes in all that lies beyond it.</summary>
    bool IsWithin(int range, int value)
    {
        var shown = Math.Min(value, s_most[range]);
        return shown >= Ranges[2 * range] && shown <= Ranges[2 * range + 1];
    }

    /// <summary>The number of a thing's kind among the filters. Up to the pets, it is the slot in which the thing is worn.</summary>
    static uint KindOf(Thing thing) => thing.Info.Slot switch
    {
        < 0 => NOT_WORN,
        <= EquipmentType.PET and var slot => (uint)slot,
        EquipmentType.MOUNT => EquipmentType.PET,
        _ => ORNAMENTS,
    };
}
