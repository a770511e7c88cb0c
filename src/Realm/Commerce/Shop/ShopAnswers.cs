/*
 * Runs the shop window: its currencies, sections, pages, search, marked packages and single
 * purchases. Two kinds of state meet here. Customer is saved with the character and holds
 * purchases, waiting items, cart and lists, while Visit lasts as long as the session and remembers
 * what was last sent. Prices pass through Write into the visit, and TakePrice compares them with
 * the current ones, so that a player does not pay more than was shown. A paid purchase ends in
 * Deliver, which records it and adds its things to the waiting items.
 */
namespace Talveria.Realm;

/// <summary>The in-game shop. Bought items wait in a storage of their own, so that nothing is lost if the inventory is full.</summary>
sealed partial class ShopAnswers : Answers
{
    /// <summary>
    /// Applies to ordinary sections. Those with a picture are sent whole.
    /// </summary>
    const int PACKAGES_PER_PAGE = 8;

    /// <summary>The maximum number of bought items that the player has not taken yet.</summary>
    const int MAX_WAITING = 300;

    /// <summary>The ids of the personal sections. Those in ShopSections.txt are lower.</summary>
    const byte FAVOURITES = 250, WISHES = 251, FOUND = 252;
    const byte LISTED = 0;
    const byte BOUGHT = 0, NOT_FOR_SALE = 2, CHANGED = 3, CANNOT_PAY = 4, NO_ROOM = 5, AT_LIMIT = 6;

    /// <summary>Seconds for which each banner is shown.</summary>
    const float BANNER_TIME = 8;

    /// <summary>What the shop has last sent to a player, such as the prices.</summary>
    sealed class Visit
    {
        /// <summary>
        /// Set when a group is selected. SendCredits reads it, so until then the balance shown is
        /// that of Talverians.
        /// </summary>
        public ushort Currency { get; set; } = Purse.TALVERIANS;
        /// <summary>
        /// The last page requested, which Buy sends again after a price has changed.
        /// </summary>
        public (byte Section, int Number) Page { get; set; }
        public List<ushort> SearchedItems { get; set; } = [];
        /// <summary>
        /// The price last sent for a package, by its id. A missing entry means that there is
        /// nothing to compare with, and the current price is accepted.
        /// </summary>
        public Dictionary<uint, long> Prices { get; } = [];

        /// <summary>The changed cart that the player was last asked to accept.</summary>
        public List<Customer.Line> Proposed { get; set; } = [];
    }

    /// <summary>
    /// The position in this array is the group number that Open sends and SendGroup receives, so
    /// both must use the same array.
    /// </summary>
    static readonly ushort[] s_currencies = [.. ShopShelves.Sections.Select(static section => section.Currency).Distinct()];

    /// <summary>Names of images. Captions, because each language has its own image.</summary>
    static readonly Caption[] s_banners = [T("ShopFeast"), T("ShopHoard")];

    /// <summary>
    /// Filled by VisitOf at first use, and emptied by OnLeft so that sessions do not pile up.
    /// </summary>
    readonly Dictionary<Session, Visit> _visits = [];
    readonly ShopShelves _shelves;

    public ShopAnswers(PracticeRealm realm) : base(realm)
    {
        _shelves = new(realm);
        On(PacketCode.IN_GAME_SHOP_OPEN, (player, _) => Open(player));
        On(PacketCode.IN_GAME_SHOP_GROUP, (player, packet) => SendGroup(player, packet.GetUInt8()));
        On(PacketCode.IN_GAME_SHOP_LIST, (player, packet) => SendPage(player, packet.GetUInt8(), packet.GetInt32()));
        On(PacketCode.IN_GAME_SHOP_FILTER_ITEM, Search);
        On(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, (player, packet) => SendPackage(player, ShopShelves.Find(packet.GetUInt32())));
        On(PacketCode.IN_GAME_SHOP_PACKAGE_FAVOURITE, static (player, packet) => Mark(player, packet, CustomerOf(player).Favourites));
        On(PacketCode.IN_GAME_SHOP_PACKAGE_WISH_LIST, static (player, packet) => Mark(player, packet, CustomerOf(player).Wishes));
        On(PacketCode.IN_GAME_SHOP_BUY, (player, packet) => Buy(player, ShopShelves.Find(packet.GetUInt32())));
        AnswerCart();
        AnswerWaiting();
        OnLeft(player => _visits.Remove(player));
        OnDeed((player, deed) =>
        {
            if (deed.Kind is not (Deed.GET or Deed.SPEND)) return;
            // Looks the visit up without creating one. For a player who has none the comparison
            // with null is false, so nothing is sent.
            if (deed.Id == _visits.GetValueOrDefault(player)?.Currency) SendCredits(player);
        });
        Command("sale", T("ends the discounts, or brings them back"), (player, _) =>
        {
            Realm.GetSaved<ShopShelves.Calendar>().Skipped++;
            // The total and the flag for changes are worked out from current prices, so they are
            // sent again.
            SendCartCount(player);
        });
        Command("shopping", T("fills your cart and your bought items"), (player, _) =>
        {
            // Two packages with a discount, and one without
            foreach (var id in (uint[])[5, 7, 10]) AddToCart(player, ShopShelves.Find(id)!);
            // Goes straight to Deliver, so this command neither takes a payment nor checks
            // MAX_WAITING.
            Deliver(player, ShopShelves.Wares.Where(static ware => ware.Limit == 0).Take(3).Select(static ware => (ware, 1)));
            SendCartCount(player);
        });
    }

    /// <summary>
    /// Changes to this object are changes to the character's saved data, so callers edit its lists
    /// and counts directly.
    /// </summary>
    static Customer CustomerOf(Session player) => player.Character.GetSaved<Customer>();

    Visit VisitOf(Session player)
    {
        if (_visits.TryGetValue(player, out var known)) return known;
        var visit = new Visit();
        _visits[player] = visit;
        return visit;
    }

    void Open(Session player)
    {
        const bool HAS_BANNERS = true;

        player.Send(PacketCode.IN_GAME_SHOP_OPEN, static packet =>
            packet.AddUInt8(LISTED).AddList(s_currencies.Index(), group => packet.AddUInt8((byte)group.Index).AddThing(Thing.Currency(group.Item))));
        // The two lists belong together by their index: the first gives each banner's picture, the
        // second its time.
        player.Send(PacketCode.IN_GAME_SHOP_BANNER, packet => packet.AddBool(HAS_BANNERS)
            .AddList(s_banners.Index(), banner => packet.AddUInt8((byte)banner.Index).AddString(Realm.Web.PictureUrl(banner.Item)))
            .AddList(s_banners.Index(), banner => packet.AddUInt8((byte)banner.Index).AddFloat(BANNER_TIME)));
        player.Send(PacketCode.IN_GAME_SHOP_FILTER_ITEM_LIST, static packet =>
        {
            // The items that can be searched for. The same item can be in several packages, so
            // repeated ids are dropped.
            var ids = ShopShelves.Wares.SelectMany(static ware => ware.Things).Select(static thing => thing.Id).Distinct();
            packet.AddListWithInt32Count(ids, id => packet.AddUInt16(id));
        });
        player.Send(PacketCode.IN_GAME_SHOP_SHOW_TEXT_PROMO, TopUpAnswers.BONUS);
        SendCartCount(player);
        SendWaitingCount(player);
    }

    void SendGroup(Session player, byte group)
    {
        const byte NO_GROUP = 1;

        // The number comes from the client and is used as an index, so one past the end is
        // answered with NO_GROUP and leaves the visit unchanged.
        if (group >= s_currencies.Length)
        {
            player.Send(PacketCode.IN_GAME_SHOP_GROUP, NO_GROUP);
            return;
        }
        var currency = s_currencies[group];
        // Stored before SendCredits is called below, which takes its currency from the visit.
        VisitOf(player).Currency = currency;
        player.Send(PacketCode.IN_GAME_SHOP_GROUP, packet =>
        {
            var canTopUp = currency == Purse.TALVERIANS;
            packet.AddUInt8(LISTED).AddBool(canTopUp);
            // The personal sections are not in the catalogue, so they are made here for the chosen
            // currency and listed after its own sections.
            ShopSection[] own = [new(FAVOURITES, currency, T("Favourites")), new(WISHES, currency, T("Wish list"))];
            foreach (var section in ShopShelves.Sections.Where(section => section.Currency == currency).Concat(own))
                packet.AddUInt8(section.Id).AddString(section.Name).AddString(section.Color);
        });
        SendCredits(player);
    }

    public void SendCredits(Session player) => player.Send(PacketCode.IN_GAME_SHOP_CREDITS, packet =>
    {
        var currency = VisitOf(player).Currency;
        // Pending top-ups exist only for Talverians; other currencies send a count of 0 and no
        // entries.
        var pending = currency == Purse.TALVERIANS ? Realm.Get<TopUpAnswers>().PendingFor(player.Character) : [];
        // The 0 means that the balance has no limit.
        packet.AddThing(Thing.Currency(currency)).AddInt32(int.CreateSaturating(player.Purse[currency])).AddInt32(0).AddInt32(pending.Count);
        foreach (var (amount, seconds) in pending) packet.AddInt32(amount).AddInt32(seconds);
    });

    /// <summary>Adds a section with the search results. The client then requests its first page.</summary>
    void Search(Session player, InPacket request)
    {
        // Replaces the previous search. SendPage reads these ids when the client asks for the
        // section FOUND.
        VisitOf(player).SearchedItems = request.List(request.GetUInt8(), static packet => packet.GetUInt16());
        // The section is not removed but selected and moved to the front, and has no colour.
        player.Send(PacketCode.IN_GAME_SHOP_SECTION_UPDATE,
            static packet => packet.AddBool(false).AddBool(true).AddBool(true).AddUInt8(FOUND).AddString(T("Found")).AddString(""));
    }

    void SendPage(Session player, byte id, int wanted) => player.Send(PacketCode.IN_GAME_SHOP_LIST, packet =>
    {
        const byte NO_PAGE = 1, SPECIAL_PAGE = 3;

        var customer = CustomerOf(player);
        var visit = VisitOf(player);
        // Null for the personal sections and the search results, whose packages are chosen by the
        // special cases below, and also for an unknown id.
        var section = ShopShelves.Sections.Find(section => section.Id == id);
        var wares = ShopShelves.Wares.FindAll(ware => id switch
        {
            FAVOURITES => customer.Favourites.Contains(ware.Id),
            WISHES => customer.Wishes.Contains(ware.Id),
            FOUND => ware.Things.Any(thing => visit.SearchedItems.Contains(thing.Id)),
            _ => ware.Sections.Contains(id),
        });
        packet.AddUInt8(id);
        // Remembers the page as requested, even if the answer is NO_PAGE.
        visit.Page = (id, wanted);
        // There are three layouts. An unknown section gets only a code, a section with a picture
        // gets its packages at once with price and name in front, and the others get one page.
        if (section is null && id is not (FAVOURITES or WISHES or FOUND)) packet.AddUInt8(NO_PAGE);
        else if (section is { Picture.IsEmpty: false })
            packet.AddUInt8(SPECIAL_PAGE).AddString(section.Picture).AddThing(Thing.Currency(section.Currency))
                .AddList(wares, ware => Write(packet.AddInt64(_shelves.PriceOf(ware)).AddString(ware.Name), player, ware));
        else
        {
            var (page, pages, shown) = Page.Of(wares, wanted, PACKAGES_PER_PAGE);
            packet.AddUInt8(LISTED).AddUInt16((ushort)shown.Count).AddInt32(page).AddInt32(pages);
            // Only packages on this page pass through Write, so only their prices are updated in
            // the visit.
            foreach (var ware in shown) Write(packet, player, ware);
        }
    });

    void Write(OutPacket packet, Session player, ShopWare ware)
    {
        // Each package that is listed leaves its price here, which becomes the highest price that
        // Buy accepts without another look.
        VisitOf(player).Prices[ware.Id] = _shelves.PriceOf(ware);
        _shelves.Write(packet, ware, CustomerOf(player));
    }

    /// <summary>Sends a package that is viewed from the cart, and therefore has no buttons to buy it.</summary>
    void SendPackage(Session player, ShopWare? ware) => player.Send(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, packet =>
    {
        const bool HAS_BUY_BUTTONS = false, HAS_LIST_BUTTONS = true;

        packet.AddBool(ware is null);
        if (ware is null) return;
        // Calls the shelves directly and not through Write, so viewing a package does not change
        // the remembered price.
        _shelves.Write(packet, ware, CustomerOf(player));
        packet.AddBool(HAS_BUY_BUTTONS).AddBool(HAS_LIST_BUTTONS);
    });

    /// <summary>Adds a package to the favourites or the wish list, or removes it.</summary>
    static void Mark(Session player, InPacket request, List<uint> list)
    {
        var id = request.GetUInt32();
        // Removing first keeps an id from being in the list twice, and moves a package that is
        // marked again to the end.
        list.Remove(id);
        // The flag says whether to mark or unmark. A package that is no longer in the catalogue
        // can still be removed, but not added.
        if (request.GetBool() && ShopShelves.Find(id) is not null) list.Add(id);
        // The reply uses the code of the request, so one method serves both lists. It reports the
        // actual state, which is false if the id was unknown.
        player.Send(request.Code, packet => packet.AddUInt32(id).AddBool(list.Contains(id)));
    }

    /// <summary>Takes the price of a package if the player may buy it.</summary>
    byte TakePrice(Session player, ShopWare? ware, long price)
    {
        // The payment is the last step, so that a refusal for another reason costs nothing.
        var customer = CustomerOf(player);
        if (ware is null) return NOT_FOR_SALE;
        if (ShopShelves.Left(customer, ware) == 0) return AT_LIMIT;
        // Only a rise is refused. If 500 was shown, a price of 600 returns CHANGED, while 400 is
        // accepted and 400 is paid. Without a remembered price the current one is compared with
        // itself and passes.
        if (price > VisitOf(player).Prices.GetValueOrDefault(ware.Id, price)) return CHANGED;
        // A package can hold several things, and each needs a place: with 299 waiting, a package
        // of 2 is refused.
        if (customer.Waiting.Count + ware.Things.Length > MAX_WAITING) return NO_ROOM;
        return player.Purse.TryPay(price, ware.Currency) ? BOUGHT : CANNOT_PAY;
    }

    void Buy(Session player, ShopWare? ware)
    {
        var customer = CustomerOf(player);
        var visit = VisitOf(player);
        // The 0 for an unknown package is not charged, because TakePrice returns NOT_FOR_SALE
        // first.
        var price = ware is null ? 0 : _shelves.PriceOf(ware);
        var result = TakePrice(player, ware, price);
        // Must come before the reply, which reads the count that Deliver stores in Bought. For a
        // first purchase there would be no entry yet.
        if (result == BOUGHT) Deliver(player, [(ware!, 1)]);
        player.Send(PacketCode.IN_GAME_SHOP_BUY, packet =>
        {
            packet.AddUInt8(result);
            if (result == BOUGHT) packet.AddUInt32(ware!.Id).AddInt32(ware.Limit).AddInt32(customer.Bought[ware.Id]);
            if (result == CANNOT_PAY) AddMissingAmount(packet, player, price, ware!.Currency);
        });
        // The purchase may have used up part of a limit, which can lower what the cart is able to
        // buy.
        if (result == BOUGHT) SendCartCount(player);
        if (result != CHANGED) return;
        // The page sends the new price. If the package is not on it, the old price must not cause another refusal.
        visit.Prices.Remove(ware!.Id);
        // Sends the same page again, and Write stores the new prices, so the next attempt is
        // compared with what the player now sees.
        SendPage(player, visit.Page.Section, visit.Page.Number);
    }

    /// <summary>Writes whether a top-up is possible, and the missing amount.</summary>
    static void AddMissingAmount(OutPacket packet, Session player, long price, ushort currency)
    {
        var canTopUp = currency == Purse.TALVERIANS;
        packet.AddBool(canTopUp);
        // With a price of 1200 and a balance of 500 this is 700. For other currencies the field is
        // left out. An amount too large for an int becomes the largest int.
        if (canTopUp) packet.AddInt32(int.CreateSaturating(price - player.Purse[currency]));
    }

    /// <summary>Adds paid packages to the bought items.</summary>
    static void Deliver(Session player, IEnumerable<(ShopWare Ware, int Quantity)> paid)
    {
        var customer = CustomerOf(player);
        foreach (var (ware, quantity) in paid)
        {
            // Counts packages and not things. The reply to a purchase sends this number next to
            // the limit.
            customer.Bought[ware.Id] = customer.Bought.GetValueOrDefault(ware.Id) + quantity;
            // Repeats the package's things for each one bought, so 3 packages of 2 things make 6
            // entries. Each entry gets the next number as its id, so that equal things can be
            // taken separately.
            foreach (var thing in Enumerable.Repeat(ware.Things, quantity).SelectMany(static things => things))
                customer.Waiting.Add(new(++customer.LastEntry, thing));
        }
        // Sent once after the loop, so that a cart with many packages causes a single update.
        SendWaitingCount(player);
    }
}
