using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The town's merchants. They sell the items in Wares.txt, buy most items, and sell those back for the same price.</summary>
sealed class VendorAnswers : Answers
{
    const byte DONE = 0, GONE = 1, NO_ROOM = 2, CANNOT_PAY = 3;
    const int MAX_SOLD = 20;

    /// <summary>A row of Wares.txt, whose header explains the columns.</summary>
    sealed record Shelf(string Role, Thing[] Things, int Tier = 0, byte Level = 0, int Quality = 1, int From = 1, int To = CharacterSheet.HIGHEST_LEVEL);

    sealed record Ware(byte Slot, Thing Thing, Thing Price);

    /// <summary>The items that a character sold last, newest first. Slots are not reused soon, so that a late click buys no other item.</summary>
    sealed class Sold
    {
        public List<Ware> Wares { get; set; } = [];
        public byte NextSlot { get; set; }
    }

    static readonly ILookup<string, Shelf> s_shelves = Catalogue.Read<Shelf>("Wares").ToLookup(static shelf => shelf.Role);

    /// <summary>The merchant whose list each player saw last. The window may stay open while the player talks to another NPC.</summary>
    readonly Dictionary<Session, (string Role, List<Ware> Wares)> _shown = [];

    public VendorAnswers(PracticeRealm realm) : base(realm)
    {
        foreach (var shelves in s_shelves) OnTalk(shelves.Key, Open);
        On(PacketCode.NPC_ITEM_BUY, Buy);
        On(PacketCode.NPC_ITEM_SELL, Sell);
        On(PacketCode.ITEM_RECOVERY_LIST, static (player, _) => Send(player, PacketCode.ITEM_RECOVERY_LIST, player.Character.GetSaved<Sold>().Wares));
        On(PacketCode.ITEM_RECOVERY_GET, BuyBack);
        OnLeft(player => _shown.Remove(player));
        // Removes the mark of WithSaleWarning from gear that is worn, or no better than the worn piece.
        OnDeed(static (player, deed) =>
        {
            var hasChangedGear = deed is { Kind: Deed.WEAR, Count: > 0 };
            if (!hasChangedGear) return;
            foreach (var (spot, thing) in player.Bags.CarriedOrWorn(static thing => thing.HasFlag(ItemChainedFlag.EXPENSIVE)))
                if (spot.Storage == StorageType.Wardrobe || !IsBetter(player, thing)) player.Bags.Replace(spot, thing.WithoutFlags(ItemChainedFlag.EXPENSIVE));
        });
    }

    void Open(Session player, Creature merchant)
    {
        var role = merchant.Role!;
        var level = player.Character.Level;
        var classId = player.Character.ClassData.Id;
        // The best gear for the buyer's level comes first, and gear for higher levels last.
        var things = s_shelves[role.Name].Where(shelf => shelf.From <= level && level <= shelf.To)
            .SelectMany(shelf => shelf.Things.Where(thing => thing.Info.Fits(classId)).Concat(GearOf(shelf, classId)))
            .OrderBy(RankOf);
        List<Ware> wares = [.. things.Select(static (thing, slot) => new Ware((byte)slot, thing, Thing.Coins(Worth.Price(thing) * thing.Count)))];
        _shown[player] = (role.Name, wares);
        player.Send(PacketCode.NPC_TALK, packet => packet.AddUInt16(role.Window));
        Send(player, PacketCode.NPC_ITEM_LIST, wares);

        int RankOf(Thing thing)
        {
            if (thing.WithCalculatedValues().RequiredLevel is not { } least) return 0;
            return least > level ? least : -least;
        }
    }

    /// <summary>The weapons and armour of the row's tier for a class. Empty if the row has no tier.</summary>
    static IEnumerable<Thing> GearOf(Shelf shelf, byte classId) => ItemList.All
        .Where(item => item.Tier == shelf.Tier && item.Slot is >= 0 and <= EquipmentType.BOOTS && item.Classes.Contains(classId))
        .OrderBy(static item => item.Slot).Select(item => Ratings.WithQuality(new(item.Id) { Level = shelf.Level }, shelf.Quality));

    static void Send(Session player, ushort code, List<Ware> wares) => player.Send(code, packet =>
        packet.AddList(wares, ware => packet.AddUInt8(ware.Slot).AddThing(ware.Price with { Count = 1 }).AddInt64(ware.Price.Count).AddThing(ware.Thing)));

    bool IsAtMerchant(Session player) => _shown.TryGetValue(player, out var shown) && player.IsAt(shown.Role);

    static byte Pay(Session player, Thing price, Func<bool> handOver)
    {
        if (!player.Bags.Has(price)) return CANNOT_PAY;
        return player.Bags.TryTransaction(() => player.Bags.Take(price) && handOver()) ? DONE : NO_ROOM;
    }

    void Buy(Session player, InPacket packet)
    {
        var slot = packet.GetUInt8();
        var amount = packet.GetInt32();
        // The client buys one at a time.
        var ware = amount == 1 ? _shown.GetValueOrDefault(player).Wares?.ElementAtOrDefault(slot) : null;
        player.Send(PacketCode.NPC_ITEM_BUY, TryBuy(player, ware));
    }

    byte TryBuy(Session player, Ware? ware)
    {
        const byte TOO_FAR = 4;

        if (!IsAtMerchant(player)) return TOO_FAR;
        if (ware is null) return GONE;
        var result = Pay(player, ware.Price, () => player.Bags.Give(WithSaleWarning(player, ware.Thing)));
        if (result != DONE) return result;
        player.ShowNotification(ware.Thing);
        player.Report(Deed.BUY, ware.Thing.Id, ware.Thing.Count);
        return DONE;
    }

    /// <summary>
    /// Marks gear as expensive if it is better than the worn piece, so that the client asks before it is sold: while a merchant's window is
    /// open, the click that equips gear sells it.
    /// </summary>
    public static Thing WithSaleWarning(Session player, Thing thing)
    {
        if (thing.Info.Slot < 0 || !thing.Info.Fits(player.Character.ClassData.Id)) return thing;
        return IsBetter(player, thing) ? thing.WithFlags(ItemChainedFlag.EXPENSIVE) : thing;
    }

    static bool IsBetter(Session player, Thing thing) =>
        player.Bags[Spot.Worn(thing.Info.Slot)] is not { } worn || Worth.Price(thing) > Worth.Price(worn);

    /// <summary>The client shows no reason for a refused sale, so the chat does.</summary>
    void Sell(Session player, InPacket packet)
    {
        const byte REFUSED = 1;

        var spot = Spot.Read(packet);
        var refusal = TrySell(player, spot);
        if (!refusal.IsEmpty) player.Tell(refusal);
        player.Send(PacketCode.NPC_ITEM_SELL, answer => answer.AddSpot(spot).AddUInt8(refusal.IsEmpty ? DONE : REFUSED));
    }

    Caption TrySell(Session player, Spot spot)
    {
        var bags = player.Bags;
        if (!IsAtMerchant(player)) return T("You are too far from the merchant.");
        if (bags.CarriedOrWorn(spot) is not { } thing || PriceFor(thing) is not { } price) return T("The merchant does not take that.");
        if (!bags.TryTransaction(() => bags.Replace(spot, null) && bags.Give(price))) return T("You cannot carry what it is worth.");
        Remember(player, thing, price);
        return default;
    }

    /// <summary>What a merchant pays for an item. Null with the marks SELL and RETURN_NPC, which forbid a sale.</summary>
    static Thing? PriceFor(Thing thing)
    {
        var whole = thing.WithCalculatedValues();
        return whole.HasFlag(ItemChainedFlag.SELL) || whole.HasFlag(ItemChainedFlag.RETURN_NPC) ? null : whole.SellPrice;
    }

    static void Remember(Session player, Thing thing, Thing price)
    {
        var sold = player.Character.GetSaved<Sold>();
        var slot = sold.NextSlot++;
        sold.Wares = [new(slot, thing, price), .. sold.Wares.Where(ware => ware.Slot != slot).Take(MAX_SOLD - 1)];
        player.Report(Deed.SELL, thing.Id, thing.Count);
    }

    void BuyBack(Session player, InPacket packet)
    {
        var slot = packet.GetUInt8();
        var sold = player.Character.GetSaved<Sold>().Wares;
        var ware = IsAtMerchant(player) ? sold.Find(ware => ware.Slot == slot) : null;
        // Put instead of Give, because quests that count new items must not count this one again.
        var result = ware is null ? GONE : Pay(player, ware.Price, () => player.Bags.Put(StorageType.Inventory, ware.Thing));
        if (result == DONE) sold.Remove(ware!);
        player.Send(PacketCode.ITEM_RECOVERY_GET, answer => answer.AddUInt8(result).AddUInt8(slot));
    }
}
