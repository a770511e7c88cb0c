using Talveria.Client.Commerce;

namespace Talveria.Realm;

// The cart: lines of one currency, each at the price at which it was chosen.
partial class ShopAnswers
{
    const int MOST_LINES = 12, MOST_OF_ONE = 10;
    const byte ADDED = 0, UNKNOWN = 1, CART_FULL = 2, OTHER_CURRENCY = 3;
    const byte SETTLED = 0, CART_TOO_DEAR = 1, CART_FAILED = 2;

    void AnswerCart()
    {
        On(PacketCode.IN_GAME_SHOP_CART_OPEN, (player, _) => SendCart(player));
        On(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, (player, packet) => ChangeLine(player, packet.GetUInt32(), packet.GetInt32()));
        On(PacketCode.IN_GAME_SHOP_CART_PURCHASE, (player, packet) => BuyCart(player, acceptsChanges: packet.GetBool()));
        On(PacketCode.IN_GAME_SHOP_CART_ADD_PACKAGE, (player, request) =>
        {
            var result = ShopShelves.Find(request.GetUInt32()) is { } ware ? AddToCart(player, ware) : UNKNOWN;
            player.Send(PacketCode.IN_GAME_SHOP_CART_ADD_PACKAGE, result);
            SendCartCount(player);
        });
        On(PacketCode.IN_GAME_SHOP_CART_CLEAR, (player, _) =>
        {
            CustomerOf(player).Cart.Clear();
            player.Send(PacketCode.IN_GAME_SHOP_CART_CLEAR);
            SendCartCount(player);
        });
    }

    /// <summary>The player's cart, without the lines of wares that the catalogue has lost since.</summary>
    static List<Customer.Line> CartOf(Session player)
    {
        var cart = CustomerOf(player).Cart;
        cart.RemoveAll(static line => ShopShelves.Find(line.Ware) is null);
        return cart;
    }

    static ShopWare WareOf(Customer.Line line) => ShopShelves.Find(line.Ware)!;
    static ushort CurrencyOf(List<Customer.Line> cart) => cart is [var first, ..] ? WareOf(first).Currency : Purse.TALVERIANS;
    static int MostOf(Session player, ShopWare ware) => Math.Min(MOST_OF_ONE, ShopShelves.Left(CustomerOf(player), ware));
    static long TotalOf(List<Customer.Line> lines) => lines.Sum(static line => line.Price * line.Quantity);

    /// <summary>A line as it can be bought now: at today's price, and only as many as the player may still have.</summary>
    Customer.Line AsNow(Session player, Customer.Line line) =>
        new(line.Ware, Math.Min(line.Quantity, MostOf(player, WareOf(line))), _shelves.PriceOf(WareOf(line)));

    /// <summary>What a checkout would buy now.</summary>
    List<Customer.Line> Payable(Session player) => [.. CartOf(player).Select(line => AsNow(player, line)).Where(static line => line.Quantity > 0)];

    byte AddToCart(Session player, ShopWare ware)
    {
        var cart = CartOf(player);
        var place = cart.FindIndex(line => line.Ware == ware.Id);
        if (cart.Count > 0 && CurrencyOf(cart) != ware.Currency) return OTHER_CURRENCY;
        var most = MostOf(player, ware);
        var isFull = place < 0 ? cart.Count >= MOST_LINES || most == 0 : cart[place].Quantity >= most;
        if (isFull) return CART_FULL;
        if (place < 0) cart.Add(new(ware.Id, 1, VisitOf(player).Prices.GetValueOrDefault(ware.Id, _shelves.PriceOf(ware))));
        else cart[place] = cart[place] with { Quantity = cart[place].Quantity + 1 };
        return ADDED;
    }

    void ChangeLine(Session player, uint id, int quantity)
    {
        var cart = CartOf(player);
        var place = cart.FindIndex(line => line.Ware == id);
        var isRight = place >= 0 && quantity >= 0 && quantity <= MostOf(player, WareOf(cart[place]));
        if (isRight && quantity == 0) cart.RemoveAt(place);
        else if (isRight) cart[place] = cart[place] with { Quantity = quantity };
        player.Send(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, packet =>
        {
            packet.AddBool(!isRight);
            if (isRight) packet.AddUInt32(id).AddBool(quantity == 0);
            if (isRight && quantity > 0) AddValues(packet, player, cart[place]);
        });
        SendCartCount(player);
    }

    void AddValues(OutPacket packet, Session player, Customer.Line line)
    {
        var now = AsNow(player, line);
        var state = CartShopItem.CHANGED;
        if (now.Quantity == 0) state = CartShopItem.AT_LIMIT;
        else if (now == line) state = CartShopItem.AS_CHOSEN;
        // A line that is at its limit shows one piece, and so its price.
        packet.AddUInt8(state).AddInt32(Math.Max(1, now.Quantity)).AddInt64(line.Price).AddInt64(now.Price).AddInt32(MostOf(player, WareOf(line)));
    }

    void SendCart(Session player)
    {
        var cart = CartOf(player);
        player.Send(PacketCode.IN_GAME_SHOP_CART_OPEN, packet => packet.AddThing(Thing.Currency(CurrencyOf(cart))).AddWideList(cart, line =>
            AddValues(packet.AddUInt32(line.Ware).AddThing(WareOf(line).Display).AddString(WareOf(line).Name), player, line)));
        SendCartCount(player);
    }

    void SendCartCount(Session player) => player.Send(PacketCode.IN_GAME_SHOP_CART_COUNT_UPDATE, packet =>
    {
        var cart = CartOf(player);
        var payable = Payable(player);
        packet.AddInt32(cart.Count).AddInt64(TotalOf(payable)).AddThing(Thing.Currency(CurrencyOf(cart)))
            .AddBool(payable.SequenceEqual(cart)).AddBool(payable.Count > 0);
    });

    void BuyCart(Session player, bool acceptsChanges)
    {
        var cart = CartOf(player);
        var payable = Payable(player);
        var visit = VisitOf(player);
        var things = payable.Sum(static line => WareOf(line).Things.Length * line.Quantity);
        var isAgreed = payable.SequenceEqual(cart) || acceptsChanges && payable.SequenceEqual(visit.Warned);
        if (things == 0 || CustomerOf(player).Waiting.Count + things > MOST_WAITING) Answer(static packet => packet.AddUInt8(CART_FAILED));
        else if (!isAgreed)
        {
            visit.Warned = payable;
            SendCart(player);
            // Nothing is bought yet: the game asks whether the changes are accepted.
            Answer(static packet => packet.AddUInt8(SETTLED).AddBool(false));
        }
        else if (!player.Purse.TryPay(TotalOf(payable), CurrencyOf(cart)))
            Answer(packet => AddLack(packet.AddUInt8(CART_TOO_DEAR), player, TotalOf(payable), CurrencyOf(cart)));
        else
        {
            cart.Clear();
            Hand(player, payable.Select(static line => (WareOf(line), line.Quantity)));
            Answer(static packet => packet.AddUInt8(SETTLED).AddBool(true));
            SendCartCount(player);
            player.ShowBox(T("Thank you. It all waits among your bought items: the chest at the top of the shop opens them."));
        }

        void Answer(Action<OutPacket> body) => player.Send(PacketCode.IN_GAME_SHOP_CART_PURCHASE, body);
    }
}
