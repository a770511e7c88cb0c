namespace Talveria.Realm;

/// <summary>Sells Talverians at the checkout. Each order is credited once, even if the character is offline by then.</summary>
sealed class TopUpAnswers : Answers
{
    /// <summary>The percentage added to every top-up.</summary>
    public const byte BONUS = 20;

    /// <summary>The percentage that <see cref="COUPON"/> takes off the price.</summary>
    public const byte COUPON_OFF = 10;

    public const string COUPON = "FAIRWIND";

    const string PRODUCT = "talverians";

    /// <summary>The balance to which #hero tops up.</summary>
    const int HERO_TALVERIANS = 10_000;

    /// <summary>The maximum number of open orders. Another one replaces the oldest.</summary>
    const int MAX_ORDERS = 64;

    const byte LISTED = 0, REFUSED = 1, BY_TOKEN = 2;

    sealed record TopUp(uint Id, Caption Name, int Talverians, int Cents, string Color = "")
    {
        public int WithBonus => Talverians + Talverians * BONUS / 100;
    }

    static readonly List<TopUp> s_topUps = Catalogue.Read<TopUp>("TopUps");

    readonly OrderedDictionary<string, (Character Buyer, TopUp TopUp)> _orders = [];
    readonly List<(Character Buyer, int Amount, double Due)> _pending = [];

    public TopUpAnswers(PracticeRealm realm) : base(realm)
    {
        realm.Checkout.AddProduct(PRODUCT, FindSale);
        On(PacketCode.PAYMENT_PACKAGES_LIST, SendList);
        On(PacketCode.PAYMENT_CREATE_TRANSACTION, (player, packet) => Order(player, packet.GetUInt32()));
        // The client sends this after a payment through the publisher, and shows a spinner until the reply.
        On(PacketCode.PAYMENT_SUCCESS, static (player, _) => player.Send(PacketCode.PAYMENT_SUCCESS));
        On(PacketCode.IN_GAME_SHOP_SHOW_TEXT_PROMO, (player, _) => SendPromotion(player, PacketCode.IN_GAME_SHOP_SHOW_POPUP_PROMO));
        On(PacketCode.IN_GAME_SHOP_SHOW_TEXT_PROMO_PACKAGE, (player, _) => SendPromotion(player, PacketCode.IN_GAME_SHOP_SHOW_POPUP_PROMO_PACKAGE));
        OnCSS(PacketCodeCSS.DEEPLINK_METRICS_LOGIN, static (player, packet) => AnswerDeepLink(player, packet.GetString()));
        OnHeroCommand(static player => player.Purse.Give(Math.Max(0, HERO_TALVERIANS - player.Purse[Purse.TALVERIANS]), Purse.TALVERIANS));
        Command("talverians", T("amount: gives you the shop's currency"),
            static (player, words) => player.Purse.Give(words.Number(0, 1, int.MaxValue), Purse.TALVERIANS));
        Command("pending", T("amount seconds: a top-up that takes its time"),
            (player, words) => AddPending(player, words.Number(0, 1, int.MaxValue), words.Number(1, 1, int.MaxValue)));
    }

    public List<(int Amount, int Seconds)> PendingFor(Character buyer) =>
        [.. _pending.Where(one => one.Buyer == buyer).Select(one => (one.Amount, (int)(one.Due - Realm.Now)))];

    /// <summary>Handles a deep link: "talveria://shop" opens the shop after login, "talveria://shop/FAIRWIND" the top-ups with that coupon.</summary>
    static void AnswerDeepLink(Session player, string link)
    {
        var isForShop = Uri.TryCreate(link, UriKind.Absolute, out var address) && address.Host == "shop";
        var coupon = isForShop && address!.AbsolutePath.Trim('/') == COUPON ? COUPON : "";
        // Whether the link is valid, and whether it opens the shop
        player.Send(PacketCodeCSS.DEEPLINK_METRICS_LOGIN, packet => packet.AddBool(isForShop).AddBool(isForShop).AddString(coupon));
    }

    void AddPending(Session player, int amount, int seconds)
    {
        var topUp = (Buyer: player.Character, amount, Realm.Now + seconds);
        _pending.Add(topUp);
        Realm.Get<ShopAnswers>().SendCredits(player);
        Realm.Later(seconds, () =>
        {
            _pending.Remove(topUp);
            topUp.Buyer.Purse.Give(amount, Purse.TALVERIANS);
        });
    }

    void SendPromotion(Session player, ushort code) => player.Send(code, packet => packet.AddUInt8(BONUS).AddInt32(new ShopShelves(Realm).RoundSecondsLeft));

    void SendList(Session player, InPacket request)
    {
        // Skips the type of the list, because all types have the same top-ups.
        request.Skip(sizeof(byte));
        var coupon = request.GetString();
        var off = coupon == COUPON ? COUPON_OFF : 0;
        player.Send(PacketCode.PAYMENT_PACKAGES_LIST, packet =>
        {
            packet.AddUInt8(LISTED).AddString(Realm.Checkout.Endpoint(PRODUCT));
            // Amount, name and price are each sent twice: without and with the promotion.
            packet.AddList(s_topUps, topUp => packet
                .AddUInt32(topUp.Id).AddString(topUp.Name).AddString(Checkout.Price(topUp.Cents))
                .AddInt32(topUp.Talverians).AddInt32(topUp.WithBonus)
                .AddString(topUp.Name).AddString(Checkout.Price(topUp.Cents * (100 - off) / 100)).AddString(topUp.Color));
        });
        player.Send(PacketCode.IN_GAME_SHOP_SHOW_TEXT_PROMO_PACKAGE, BONUS);
        player.TellOnce(Checkout.NoMoneyNotice);
    }

    void Order(Session player, uint id)
    {
        if (s_topUps.Find(topUp => topUp.Id == id) is not { } topUp)
        {
            player.Send(PacketCode.PAYMENT_CREATE_TRANSACTION, static packet => packet.AddUInt8(REFUSED).AddString(T("There is no such top-up.")));
            return;
        }
        var token = Guid.NewGuid().ToString("N");
        if (_orders.Count == MAX_ORDERS) _orders.RemoveAt(0);
        _orders.Add(token, (player.Character, topUp));
        player.Send(PacketCode.PAYMENT_CREATE_TRANSACTION, packet => packet.AddUInt8(BY_TOKEN).AddUInt32(id).AddString(token));
    }

    Sale? FindSale(uint id, string token)
    {
        if (!_orders.TryGetValue(token, out var order) || order.TopUp.Id != id) return null;
        var name = T("{0} Talverians", CurrencyConverter.ConvertToString(order.TopUp.WithBonus));
        return new(T("{0} for {1}", name, order.Buyer.Name), () =>
        {
            if (!_orders.Remove(token) || !order.Buyer.Purse.Give(order.TopUp.WithBonus, Purse.TALVERIANS)) return false;
            order.Buyer.Player?.Tell(T("{0} have arrived.", name));
            return true;
        });
    }
}
