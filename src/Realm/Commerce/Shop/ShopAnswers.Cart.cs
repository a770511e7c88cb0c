/*
 * Keeps a cart for each customer and sells its contents in one purchase. A stored line remembers a
 * price and a quantity, while Payable works out what could be bought now at current prices and
 * limits. Comparing the two shows whether something has changed since the player filled the cart,
 * and BuyCart then asks for consent before it takes money. Requests that touch the cart end by
 * sending the count and total again, which also tell the client whether a checkout is possible.
 */
using Talveria.Client.Commerce;

namespace Talveria.Realm;

// The cart. All lines have the same currency.
partial class ShopAnswers
{
    /// <summary>
    /// A line can allow less than this maximum, because MaxOf also applies the package's purchase
    /// limit.
    /// </summary>
    const int MAX_LINES = 12, MAX_PER_LINE = 10;
    const byte ADDED = 0, UNKNOWN = 1, CART_FULL = 2, OTHER_CURRENCY = 3;
    const byte SETTLED = 0, CART_TOO_DEAR = 1, CART_FAILED = 2;

    void AnswerCart()
    {
        On(PacketCode.IN_GAME_SHOP_CART_OPEN, (player, _) => SendCart(player));
        On(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, (player, packet) => ChangeLine(player, packet.GetUInt32(), packet.GetInt32()));
        On(PacketCode.IN_GAME_SHOP_CART_PURCHASE, (player, packet) => BuyCart(player, acceptsChanges: packet.GetBool()));
        On(PacketCode.IN_GAME_SHOP_CART_ADD_PACKAGE, (player, request) =>
        {
            // An id that is not in the catalogue is answered with UNKNOWN and leaves the cart as
            // it is.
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

    /// <summary>The player's cart. Packages that are no longer in the catalogue are removed.</summary>
    static List<Customer.Line> CartOf(Session player)
    {
        // This is the saved list itself and not a copy, so what callers add or remove stays in the
        // customer's cart.
        var cart = CustomerOf(player).Cart;
        cart.RemoveAll(static line => ShopShelves.Find(line.Ware) is null);
        return cart;
    }

    /// <summary>
    /// Expects a line from CartOf, which has just removed the lines whose package cannot be found.
    /// </summary>
    static ShopWare WareOf(Customer.Line line) => ShopShelves.Find(line.Ware)!;
    /// <summary>
    /// The first line can speak for the whole cart because AddToCart refuses a second currency. An
    /// empty cart counts as Talverians.
    /// </summary>
    static ushort CurrencyOf(List<Customer.Line> cart) => cart is [var first, ..] ? WareOf(first).Currency : Purse.TALVERIANS;
    static int MaxOf(Session player, ShopWare ware) => Math.Min(MAX_PER_LINE, ShopShelves.Left(CustomerOf(player), ware));
    /// <summary>
    /// Uses the price stored in the lines, so a total at current prices needs the lines of Payable.
    /// </summary>
    static long TotalOf(List<Customer.Line> lines) => lines.Sum(static line => line.Price * line.Quantity);

    /// <summary>A copy of a line with the current price, and at most as many packages as the player may still buy.</summary>
    Customer.Line Updated(Session player, Customer.Line line) =>
        new(line.Ware, Math.Min(line.Quantity, MaxOf(player, WareOf(line))), _shelves.PriceOf(WareOf(line)));

    /// <summary>The lines that a checkout would buy now.</summary>
    List<Customer.Line> Payable(Session player) => [.. CartOf(player).Select(line => Updated(player, line)).Where(static line => line.Quantity > 0)];

    byte AddToCart(Session player, ShopWare ware)
    {
        var cart = CartOf(player);
        var index = cart.FindIndex(line => line.Ware == ware.Id);
        if (cart.Count > 0 && CurrencyOf(cart) != ware.Currency) return OTHER_CURRENCY;
        var max = MaxOf(player, ware);
        // A new package needs a free line and at least one purchase left; a package already in the
        // cart needs room below its maximum. CART_FULL answers both cases.
        var isFull = index < 0 ? cart.Count >= MAX_LINES || max == 0 : cart[index].Quantity >= max;
        if (isFull) return CART_FULL;
        // The line starts with the price that the player was last shown, or the current one if
        // none was sent. If the price has changed since, the line differs from its updated copy
        // and the cart reports the change.
        if (index < 0) cart.Add(new(ware.Id, 1, VisitOf(player).Prices.GetValueOrDefault(ware.Id, _shelves.PriceOf(ware))));
        else cart[index] = cart[index] with { Quantity = cart[index].Quantity + 1 };
        return ADDED;
    }

    void ChangeLine(Session player, uint id, int quantity)
    {
        var cart = CartOf(player);
        var index = cart.FindIndex(line => line.Ware == id);
        // The index is tested first, because cart[index] would fail at -1. A quantity above the
        // maximum is refused rather than reduced.
        var isValid = index >= 0 && quantity >= 0 && quantity <= MaxOf(player, WareOf(cart[index]));
        if (isValid && quantity == 0) cart.RemoveAt(index);
        else if (isValid) cart[index] = cart[index] with { Quantity = quantity };
        player.Send(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, packet =>
        {
            packet.AddBool(!isValid);
            if (isValid) packet.AddUInt32(id).AddBool(quantity == 0);
            // The line is read only if it still exists. After a removal the same index would be
            // the next line, or past the end.
            if (isValid && quantity > 0) AddValues(packet, player, cart[index]);
        });
        SendCartCount(player);
    }

    void AddValues(OutPacket packet, Session player, Customer.Line line)
    {
        var now = Updated(player, line);
        // Lines are compared by value: package, quantity and price. If 3 are stored but 2 may
        // still be bought, the line is CHANGED and shows 2.
        var state = CartShopItem.CHANGED;
        if (now.Quantity == 0) state = CartShopItem.AT_LIMIT;
        else if (now == line) state = CartShopItem.UNCHANGED;
        // At its purchase limit a line has quantity 0. It shows 1, so that its price is visible.
        packet.AddUInt8(state).AddInt32(Math.Max(1, now.Quantity)).AddInt64(line.Price).AddInt64(now.Price).AddInt32(MaxOf(player, WareOf(line)));
    }

    void SendCart(Session player)
    {
        var cart = CartOf(player);
        player.Send(PacketCode.IN_GAME_SHOP_CART_OPEN, packet => packet.AddThing(Thing.Currency(CurrencyOf(cart))).AddListWithInt32Count(cart, line =>
            AddValues(packet.AddUInt32(line.Ware).AddThing(WareOf(line).Display).AddString(WareOf(line).Name), player, line)));
        SendCartCount(player);
    }

    void SendCartCount(Session player) => player.Send(PacketCode.IN_GAME_SHOP_CART_COUNT_UPDATE, packet =>
    {
        var cart = CartOf(player);
        var payable = Payable(player);
        // False if a price or quantity differs, or if a line has dropped out at its limit. For an
        // empty cart this is true, but canCheckOut is false.
        var isUnchanged = payable.SequenceEqual(cart);
        var canCheckOut = payable.Count > 0;
        packet.AddInt32(cart.Count).AddInt64(TotalOf(payable)).AddThing(Thing.Currency(CurrencyOf(cart))).AddBool(isUnchanged).AddBool(canCheckOut);
    });

    void BuyCart(Session player, bool acceptsChanges)
    {
        var cart = CartOf(player);
        var payable = Payable(player);
        var visit = VisitOf(player);
        // Counts things and not packages, because each thing takes a waiting place: 3 packages of
        // 2 things need 6.
        var things = payable.Sum(static line => WareOf(line).Things.Length * line.Quantity);
        // Consent is valid only for the exact lines last proposed. If a price or limit changes
        // again in between, the new lines are proposed and the player is asked once more.
        var isAgreed = payable.SequenceEqual(cart) || acceptsChanges && payable.SequenceEqual(visit.Proposed);
        if (things == 0 || CustomerOf(player).Waiting.Count + things > MAX_WAITING) Answer(static packet => packet.AddUInt8(CART_FAILED));
        else if (!isAgreed)
        {
            visit.Proposed = payable;
            SendCart(player);
            // Nothing is bought yet. The client asks whether the player accepts the changes.
            Answer(static packet => packet.AddUInt8(SETTLED).AddBool(false));
        }
        else if (!player.Purse.TryPay(TotalOf(payable), CurrencyOf(cart)))
            Answer(packet => AddMissingAmount(packet.AddUInt8(CART_TOO_DEAR), player, TotalOf(payable), CurrencyOf(cart)));
        else
        {
            // The price is already paid here. Payable is a separate list, so clearing the cart
            // does not empty what is delivered next. Lines left out at their limit are cleared as
            // well.
            cart.Clear();
            Deliver(player, payable.Select(static line => (WareOf(line), line.Quantity)));
            Answer(static packet => packet.AddUInt8(SETTLED).AddBool(true));
            SendCartCount(player);
            player.ShowBox(T("Thank you. It all waits among your bought items: the chest at the top of the shop opens them."));
        }

        void Answer(Action<OutPacket> body) => player.Send(PacketCode.IN_GAME_SHOP_CART_PURCHASE, body);
    }
}
