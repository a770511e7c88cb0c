using Talveria.Client.Commerce;
using Talveria.Client.Items;
using static Talveria.Realm.AuctionReport.Outcome;

namespace Talveria.Realm;

/// <summary>The auction house of items. What is bought goes into the bag; money, and what found no buyer, come by mail.</summary>
sealed class AuctionAnswers : Answers
{
    public static readonly Caption Sender = T("Auction house");

    /// <summary>So many lots stand on a page.</summary>
    const int PAGE = 7;

    /// <summary>The town's people offer so many lots, and a character at most so many.</summary>
    const int TOWN_LOTS = 60, MOST_OWN = 20;

    const byte DONE = 0, TOO_MANY = 15;

    /// <summary>Seconds until somebody of the town buys what is fairly priced.</summary>
    const double HAGGLING = 45;

    /// <summary>Seconds until the town buys something while others play, because the offer may be meant for a friend.</summary>
    const double COURTESY = 10 * MINUTE;

    public sealed class House
    {
        public List<Lot> Lots { get; init; } = [];
        public uint LastId { get; set; }
    }

    public sealed class Habit
    {
        public LotSearch Search { get; set; } = LotSearch.Everything;
    }

    /// <summary>The players who have the window open.</summary>
    readonly HashSet<Session> _visitors = [];

    List<Lot> Lots => Realm.Kept<House>().Lots;

    public AuctionAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, EndSales);
        On(PacketCode.AUCTION_HOUSE_OPEN_CLOSE, Open);
        On(PacketCode.AUCTION_HOUSE_SEARCH, static (player, packet) =>
        {
            player.Character.Kept<Habit>().Search = LotSearch.Read(packet);
            player.Send(packet.Code, DONE);
        });
        // The game asks for results by one code, and reads them by another.
        On(PacketCode.AUCTION_HOUSE_SEARCH_LIST, (player, packet) => SendLots(player, PacketCode.AUCTION_HOUSE_SEARCH_LIST_NEW, packet.GetInt32(),
            player.Character.Kept<Habit>().Search.Find(Lots, player.Character.ClassData.Id)));
        On(PacketCode.AUCTION_HOUSE_SELL_LIST, (player, packet) => SendLots(player, packet.Code, packet.GetInt32(), LotsOf(player.Character)));
        On(PacketCode.AUCTION_HOUSE_BUY, (player, packet) => Buy(player, Find(packet.GetUInt32())));
        On(PacketCode.AUCTION_HOUSE_CANCEL, (player, packet) => Cancel(player, Find(packet.GetUInt32())));
        On(PacketCode.AUCTION_HOUSE_SELL, (player, packet) =>
            Sell(player, Spot.InBag(packet.GetUInt8()), new(packet.GetUInt16(), packet.GetInt64()), packet.GetUInt8()));
        Left(player => _visitors.Remove(player));
        Command("auction", T("offer, sold or ended: offers the first things of your bag, finds buyers for your offers, or ends them"), Hasten);
    }

    public List<Lot> LotsOf(Character seller) => Lots.FindAll(lot => lot.SellerId == seller.Id);

    /// <summary>A page of a list, as both houses send it.</summary>
    public static void SendPage<T>(Session player, ushort code, int wanted, int perPage, List<T> all, Action<OutPacket, T> write)
    {
        var (page, pages, shown) = Page.Of(all, wanted, perPage);
        player.Send(code, packet =>
        {
            // An empty list has one page here, and none for the game.
            packet.AddUInt16((ushort)shown.Count).AddInt32(page).AddInt32(all.Count == 0 ? 0 : pages);
            foreach (var one in shown) write(packet, one);
        });
    }

    void EndSales()
    {
        for (var i = Lots.Count - 1; i >= 0; i--)
        {
            var lot = Lots[i];
            // The id of a character that is gone may be given out again.
            if (!lot.IsOfTown && Realm.Accounts.FindCharacter(lot.SellerId) is null) Strike(lot);
            else if (lot.BuyerAt > 0 && lot.BuyerAt <= Realm.Now) Settle(lot);
            else if (lot.Ends <= Realm.Now) Return(lot);
        }
    }

    Lot? Find(uint id) => Lots.Find(lot => lot.Id == id);

    void Open(Session player, InPacket packet)
    {
        var isClosed = packet.GetBool();
        var wantsFilters = packet.GetBool();
        if (isClosed)
        {
            _visitors.Remove(player);
            return;
        }
        _visitors.Add(player);
        for (var count = Lots.Count(static lot => lot.IsOfTown); count < TOWN_LOTS; count++)
            Lots.Add(Stalls.Draw(Realm, ++Realm.Kept<House>().LastId));
        // The currencies are sent before the filters, which name the chosen ones.
        player.Send(PacketCode.AUCTION_HOUSE_CURRENCY_LIST, static list =>
        {
            foreach (var tender in Stalls.Tenders) list.AddThing(new(tender.Id)).AddInt32(tender.Fee);
        });
        player.Send(packet.Code, answer =>
        {
            answer.AddUInt8(DONE).AddBool(wantsFilters);
            if (wantsFilters) player.Character.Kept<Habit>().Search.Write(answer);
        });
    }

    void SendLots(Session player, ushort code, int page, List<Lot> lots) => SendPage(player, code, page, PAGE, lots, (packet, lot) =>
    {
        packet.AddUInt32(lot.Id).AddThing(lot.Thing).AddThing(new(lot.Price.Id)).AddInt64(lot.Price.Count);
        packet.AddInt64((long)(lot.Ends - Realm.Now)).AddUInt8(AuctionListing.ON_SALE);
        if (code != PacketCode.AUCTION_HOUSE_SELL_LIST) packet.AddString(lot.Seller);
    });

    // Deals

    void Buy(Session player, Lot? lot) => player.Send(PacketCode.AUCTION_HOUSE_BUY, TryBuy(player, lot));

    byte TryBuy(Session player, Lot? lot)
    {
        const byte GONE = 2, OWN = 3, TOO_DEAR = 5, BAG_FULL = 12;

        if (lot is null) return GONE;
        if (lot.SellerId == player.Character.Id) return OWN;
        if (player.Purse[lot.Price.Id] < lot.Price.Count) return TOO_DEAR;
        if (!player.Bags.Try(() => player.Bags.Take(lot.Price) && player.Bags.Give(lot.Thing))) return BAG_FULL;
        Settle(lot);
        return DONE;
    }

    byte CheckSell(Session player, Spot spot, Thing price, byte duration)
    {
        const byte UNFIT = 2, BAD_PRICE = 3, NO_ITEM = 5, BAD_CURRENCY = 13;

        if (player.Bags[spot] is not { } thing) return NO_ITEM;
        if (!thing.Complete().Has(ItemChainedFlag.AUCTION)) return UNFIT;
        if (Stalls.TenderOf(price.Id) is null || price.Id == thing.Id) return BAD_CURRENCY;
        if (price.Count <= 0 || duration >= UIAuctionHouse.SaleDurations.Count) return BAD_PRICE;
        return LotsOf(player.Character).Count < MOST_OWN ? DONE : TOO_MANY;
    }

    void Sell(Session player, Spot spot, Thing price, byte duration)
    {
        var result = CheckSell(player, spot, price, duration);
        if (result == DONE) Offer(player.Character, spot, price, UIAuctionHouse.SaleDurations[duration]);
        player.Send(PacketCode.AUCTION_HOUSE_SELL, answer =>
        {
            answer.AddUInt8(result);
            if (result == DONE) answer.AddInt64(UIAuctionHouse.SaleDurations[duration]);
            else if (result == TOO_MANY) answer.AddInt32(MOST_OWN);
        });
    }

    void Offer(Character seller, Spot spot, Thing price, int seconds)
    {
        var thing = seller.Bags[spot]!;
        seller.Bags.Change(spot, null);
        var isFair = Stalls.IsFair(thing, price);
        Lots.Add(new(++Realm.Kept<House>().LastId, thing, price, seller.Name, seller.Id, Realm.Now + seconds)
        {
            BuyerAt = isFair ? Realm.Now + (Realm.PlayingCount > 1 ? COURTESY : HAGGLING) : 0,
        });
        if (!isFair) seller.Player?.Tell(T("In town nobody pays more than {0} coins for that. Take it back to ask for less.", Worth.Price(thing) * thing.Count));
    }

    void Cancel(Session player, Lot? lot)
    {
        const byte NOT_OWN = 3, BAG_FULL = 6;

        if (lot?.SellerId != player.Character.Id) player.Send(PacketCode.AUCTION_HOUSE_CANCEL, NOT_OWN);
        else if (!player.Bags.Put(Bags.Home(lot.Thing), lot.Thing)) player.Send(PacketCode.AUCTION_HOUSE_CANCEL, BAG_FULL);
        else
        {
            player.Send(PacketCode.AUCTION_HOUSE_CANCEL, DONE);
            Strike(lot);
        }
    }

    void Settle(Lot lot)
    {
        const byte SOLD = 0;

        var fee = AuctionFee.Of(lot.Price.Count, Stalls.TenderOf(lot.Price.Id)?.Fee ?? 0);
        var report = new AuctionReport(ItemSold, lot.Id) { Price = lot.Price, Item = lot.Thing, HasFee = fee > 0 };
        End(lot, SOLD, new(Sender, T("Your item was sold")) { Report = report }, lot.Price with { Count = lot.Price.Count - fee });
    }

    void Return(Lot lot)
    {
        const byte UNSOLD = 4;

        End(lot, UNSOLD, new(Sender, T("Your auction has ended")) { Report = new(ItemReturned, lot.Id) }, lot.Thing);
    }

    void End(Lot lot, byte news, Letter letter, Thing attachment)
    {
        Strike(lot);
        if (Realm.Accounts.FindCharacter(lot.SellerId) is not { } seller) return;
        MailAnswers.Post(seller, letter, attachment);
        seller.Player?.Send(PacketCode.AUCTION_HOUSE_NOTIFICATION, news);
    }

    void Strike(Lot lot)
    {
        const byte GONE = 1;
        const long NO_BID = 0;

        Lots.Remove(lot);
        foreach (var visitor in _visitors)
            visitor.Send(PacketCode.AUCTION_HOUSE_UPDATE, packet => packet.AddUInt8(GONE).AddUInt32(lot.Id).AddInt64(NO_BID));
    }

    void Hasten(Session player, string[] words)
    {
        switch (words.Word(0))
        {
            case "offer":
                var fit = player.Bags.In(StorageType.Inventory).Where(static one => one.Thing.Complete().Has(ItemChainedFlag.AUCTION));
                // One thing for each duration
                foreach (var (seconds, (spot, thing)) in UIAuctionHouse.SaleDurations.Zip(fit))
                    Offer(player.Character, spot, Thing.Coins(2 * Worth.Price(thing)), seconds);
                break;
            case "sold":
                LotsOf(player.Character).ForEach(Settle);
                break;
            case "ended":
                LotsOf(player.Character).ForEach(Return);
                break;
            default: throw new CommandFault(T("Say offer, sold or ended."));
        }
    }
}
