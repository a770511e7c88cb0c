/*
 * Runs the item auction house: packet handlers, a timer and a chat command work on one saved list
 * of lots. Opening the window tops up the town's lots and registers the session for removal
 * notices. A search request only stores filters, and the list request that follows applies them.
 * Selling moves an item from the bag into a lot, which leaves the list when it is bought,
 * cancelled, expired or orphaned. Each of these ways ends in Remove, which tells the open windows;
 * sales and expiries pass through End, which mails the seller.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using static Talveria.Realm.AuctionReport.Outcome;

namespace Talveria.Realm;

/// <summary>The item auction house. Bought items go to the inventory. Proceeds and unsold items are sent by mail.</summary>
sealed class AuctionAnswers : Answers
{
    /// <summary>
    /// Public because the character auction house signs its letters with it too.
    /// </summary>
    public static readonly Caption Sender = T("Auction house");

    const int LOTS_PER_PAGE = 7;
    const int TOWN_LOTS = 60, MAX_OWN_LOTS = 20;

    /// <summary>
    /// Shared, while the other results are local to their methods, because a number changes its
    /// meaning with the packet: 3 is OWN for a purchase, BAD_PRICE for a sale and NOT_OWN for a
    /// cancellation.
    /// </summary>
    const byte DONE = 0, TOO_MANY = 15;

    /// <summary>Seconds until the town buys a fairly priced lot.</summary>
    const double TOWN_DELAY = 45;

    /// <summary>The same while other players are online, because the lot may be meant for one of them.</summary>
    const double TOWN_DELAY_WITH_OTHERS = 10 * MINUTE;

    public sealed class House
    {
        /// <summary>
        /// Town and player lots share this list and the counter below, which is raised before use,
        /// so the first lot gets id 1.
        /// </summary>
        public List<Lot> Lots { get; init; } = [];
        public uint LastId { get; set; }
    }

    public sealed class Habit
    {
        /// <summary>
        /// Until a character searches, the list request shows every lot, cheapest first.
        /// </summary>
        public LotSearch Search { get; set; } = LotSearch.Everything;
    }

    /// <summary>The players who have the window open.</summary>
    readonly HashSet<Session> _visitors = [];

    List<Lot> Lots => Realm.GetSaved<House>().Lots;

    public AuctionAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, EndSales);
        On(PacketCode.AUCTION_HOUSE_OPEN_CLOSE, Open);
        On(PacketCode.AUCTION_HOUSE_SEARCH, static (player, packet) =>
        {
            player.Character.GetSaved<Habit>().Search = LotSearch.Read(packet);
            player.Send(packet.Code, DONE);
        });
        // The client expects the results under another code than its request has.
        On(PacketCode.AUCTION_HOUSE_SEARCH_LIST, (player, packet) => SendLots(player, PacketCode.AUCTION_HOUSE_SEARCH_LIST_NEW, packet.GetInt32(),
            player.Character.GetSaved<Habit>().Search.Find(Lots, player.Character.ClassData.Id)));
        On(PacketCode.AUCTION_HOUSE_SELL_LIST, (player, packet) => SendLots(player, packet.Code, packet.GetInt32(), LotsOf(player.Character)));
        On(PacketCode.AUCTION_HOUSE_BUY, (player, packet) => Buy(player, Find(packet.GetUInt32())));
        On(PacketCode.AUCTION_HOUSE_CANCEL, (player, packet) => Cancel(player, Find(packet.GetUInt32())));
        // Arguments are evaluated from left to right, so their order is the packet's layout: bag
        // slot, currency, amount, duration index.
        On(PacketCode.AUCTION_HOUSE_SELL, (player, packet) =>
            Sell(player, Spot.InBag(packet.GetUInt8()), new(packet.GetUInt16(), packet.GetInt64()), packet.GetUInt8()));
        // Without this, Remove would go on sending to sessions that have left.
        OnLeft(player => _visitors.Remove(player));
        Command("auction", T("offer, sold or ended: offers the first things of your bag, finds buyers for your offers, or ends them"), RunCommand);
    }

    /// <summary>
    /// FindAll builds a new list, so RunCommand can settle or return lots while it walks through
    /// the result.
    /// </summary>
    public List<Lot> LotsOf(Character seller) => Lots.FindAll(lot => lot.SellerId == seller.Id);

    /// <summary>Sends a page of a list, for items and for characters.</summary>
    public static void SendPage<T>(Session player, ushort code, int wanted, int perPage, List<T> all, Action<OutPacket, T> write)
    {
        var (page, pages, shown) = Page.Of(all, wanted, perPage);
        player.Send(code, packet =>
        {
            // Page.Of returns one page for an empty list, but the client expects 0.
            packet.AddUInt16((ushort)shown.Count).AddInt32(page).AddInt32(all.Count == 0 ? 0 : pages);
            foreach (var row in shown) write(packet, row);
        });
    }

    /// <summary>
    /// The order of the tests decides the outcome. A deleted seller's lot is dropped without mail,
    /// and a lot whose buying time and end have both passed is sold, not returned.
    /// </summary>
    void EndSales()
    {
        // Runs backwards because Remove shifts the lots behind the removed one. With three lots,
        // removing index 2 leaves 0 and 1 in place.
        for (var i = Lots.Count - 1; i >= 0; i--)
        {
            var lot = Lots[i];
            // The seller was deleted.
            if (!lot.IsFromNpc && Realm.Accounts.FindCharacter(lot.SellerId) is null) Remove(lot);
            else if (lot.BuyerAt > 0 && lot.BuyerAt <= Realm.Now) Settle(lot);
            else if (lot.Ends <= Realm.Now) Return(lot);
        }
    }

    /// <summary>
    /// Null if the lot has gone since the client received its page. Buy then answers GONE, and
    /// Cancel answers NOT_OWN.
    /// </summary>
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
        // Adds only what is missing: with 57 town lots left, three are created.
        for (var count = Lots.Count(static lot => lot.IsFromNpc); count < TOWN_LOTS; count++)
            Lots.Add(TownTrader.Create(Realm, ++Realm.GetSaved<House>().LastId));
        // The currencies come first, because the filters below refer to them.
        player.Send(PacketCode.AUCTION_HOUSE_CURRENCY_LIST, static list =>
        {
            foreach (var currency in TownTrader.Currencies) list.AddThing(new(currency.Id)).AddInt32(currency.Fee);
        });
        player.Send(packet.Code, answer =>
        {
            answer.AddUInt8(DONE).AddBool(wantsFilters);
            if (wantsFilters) player.Character.GetSaved<Habit>().Search.Write(answer);
        });
    }

    void SendLots(Session player, ushort code, int page, List<Lot> lots) => SendPage(player, code, page, LOTS_PER_PAGE, lots, (packet, lot) =>
    {
        packet.AddUInt32(lot.Id).AddThing(lot.Thing).AddThing(new(lot.Price.Id)).AddInt64(lot.Price.Count);
        // The client gets the remaining time in whole seconds, cut off, so 59.9 becomes 59.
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
        // Checked ahead of the transaction, so that a failure there can be reported as a full bag.
        if (player.Purse[lot.Price.Id] < lot.Price.Count) return TOO_DEAR;
        // Payment and delivery succeed or fail together, so a buyer without room keeps the money.
        if (!player.Bags.TryTransaction(() => player.Bags.Take(lot.Price) && player.Bags.Give(lot.Thing))) return BAG_FULL;
        Settle(lot);
        return DONE;
    }

    byte CheckSell(Session player, Spot spot, Thing price, byte duration)
    {
        const byte UNFIT = 2, BAD_PRICE = 3, NO_ITEM = 5, BAD_CURRENCY = 13;

        if (player.Bags[spot] is not { } thing) return NO_ITEM;
        if (!thing.WithCalculatedValues().HasFlag(ItemChainedFlag.AUCTION)) return UNFIT;
        // The second test stops a currency that is itself an item from being sold for itself.
        if (TownTrader.FindCurrency(price.Id) is null || price.Id == thing.Id) return BAD_CURRENCY;
        // The duration is an index chosen by the client. Sell uses it on SaleDurations only after
        // this check.
        if (price.Count <= 0 || duration >= UIAuctionHouse.SaleDurations.Count) return BAD_PRICE;
        // With 19 lots another is accepted; with 20 it is refused.
        return LotsOf(player.Character).Count < MAX_OWN_LOTS ? DONE : TOO_MANY;
    }

    void Sell(Session player, Spot spot, Thing price, byte duration)
    {
        var result = CheckSell(player, spot, price, duration);
        if (result == DONE) Offer(player.Character, spot, price, UIAuctionHouse.SaleDurations[duration]);
        player.Send(PacketCode.AUCTION_HOUSE_SELL, answer =>
        {
            answer.AddUInt8(result);
            if (result == DONE) answer.AddInt64(UIAuctionHouse.SaleDurations[duration]);
            else if (result == TOO_MANY) answer.AddInt32(MAX_OWN_LOTS);
        });
    }

    /// <summary>
    /// Checks nothing itself: the spot must hold an item, which CheckSell or the command's own
    /// filter ensures.
    /// </summary>
    void Offer(Character seller, Spot spot, Thing price, int seconds)
    {
        var thing = seller.Bags[spot]!;
        seller.Bags.Replace(spot, null);
        // For three pieces worth 100 coins each, a price of 300 gets a buying time. At 301 BuyerAt
        // stays 0, and only a player can buy the lot.
        var isFair = TownTrader.IsFair(thing, price);
        Lots.Add(new(++Realm.GetSaved<House>().LastId, thing, price, seller.Name, seller.Id, Realm.Now + seconds)
        {
            BuyerAt = isFair ? Realm.Now + (Realm.PlayingCount > 1 ? TOWN_DELAY_WITH_OTHERS : TOWN_DELAY) : 0,
        });
        if (!isFair) seller.Player?.Tell(T("In town nobody pays more than {0} coins for that. Take it back to ask for less.", Worth.Price(thing) * thing.Count));
    }

    void Cancel(Session player, Lot? lot)
    {
        const byte NOT_OWN = 3, BAG_FULL = 6;

        // A missing lot gives null here, which differs from any id, so the branches below can rely
        // on a lot. Put must succeed before Remove, or a full bag would cost the item.
        if (lot?.SellerId != player.Character.Id) player.Send(PacketCode.AUCTION_HOUSE_CANCEL, NOT_OWN);
        else if (!player.Bags.Put(Bags.StorageOf(lot.Thing), lot.Thing)) player.Send(PacketCode.AUCTION_HOUSE_CANCEL, BAG_FULL);
        else
        {
            player.Send(PacketCode.AUCTION_HOUSE_CANCEL, DONE);
            Remove(lot);
        }
    }

    /// <summary>
    /// Only pays the seller; TryBuy has already charged the buyer and handed over the item. When
    /// the town buys, the item just disappears. The fee comes out of the seller's share: at 5
    /// percent, 1000 coins become 950.
    /// </summary>
    void Settle(Lot lot)
    {
        const byte SOLD = 0;

        var fee = AuctionFee.Of(lot.Price.Count, TownTrader.FindCurrency(lot.Price.Id)?.Fee ?? 0);
        var report = new AuctionReport(ItemSold, lot.Id) { Price = lot.Price, Item = lot.Thing, HasFee = fee > 0 };
        End(lot, SOLD, () => new(Sender, T("Your item was sold")) { Report = report }, lot.Price with { Count = lot.Price.Count - fee });
    }

    void Return(Lot lot)
    {
        const byte UNSOLD = 4;

        End(lot, UNSOLD, () => new(Sender, T("Your auction has ended")) { Report = new(ItemReturned, lot.Id) }, lot.Thing);
    }

    void End(Lot lot, byte news, Func<Letter> letter, Thing attachment)
    {
        Remove(lot);
        // Town lots have no seller to find, so they end here without mail. A seller who is not
        // playing still gets the letter, but no notification.
        if (Realm.Accounts.FindCharacter(lot.SellerId) is not { } seller) return;
        Realm.Get<MailAnswers>().Post(seller, letter, attachment);
        seller.Player?.Send(PacketCode.AUCTION_HOUSE_NOTIFICATION, news);
    }

    void Remove(Lot lot)
    {
        const byte GONE = 1;
        const long NO_BID = 0;

        // Lot is a record and is compared by value, but its unique id keeps this from matching
        // another lot.
        Lots.Remove(lot);
        foreach (var driver in _visitors)
            driver.Send(PacketCode.AUCTION_HOUSE_UPDATE, packet => packet.AddUInt8(GONE).AddUInt32(lot.Id).AddInt64(NO_BID));
    }

    void RunCommand(Session player, string[] words)
    {
        switch (words.Word(0))
        {
            case "offer":
                // Zip stops at the shorter side, so a bag with two fitting items gives two lots.
                // Their doubled price is above what the town pays, which keeps them listed until
                // they are bought, ended or settled by the command.
                var fit = player.Bags.In(StorageType.Inventory).Where(static one => one.Thing.WithCalculatedValues().HasFlag(ItemChainedFlag.AUCTION));
                // One lot per duration, at twice the price that the town would pay
                foreach (var (seconds, (spot, thing)) in UIAuctionHouse.SaleDurations.Zip(fit))
                    Offer(player.Character, spot, Thing.Coins(2 * Worth.Price(thing) * thing.Count), seconds);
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
