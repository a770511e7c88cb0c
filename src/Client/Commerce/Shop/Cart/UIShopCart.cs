using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The cart, which the server stores. If its prices change, the player must accept the new ones before paying.</summary>
public sealed partial class UIShopCart(UIWindow window) : Panel
{
    // Results of a checkout
    const byte SETTLED = 0, CANNOT_PAY = 1, FAILED = 2;

    /// <summary>Line totals from this amount on need a wider window.</summary>
    const long WIDE_TOTAL = 10_000_000_000;

    static readonly Caption s_title = T(2703, "Cart");

    /// <summary>True while no price or offer has changed since the player chose it.</summary>
    bool _cartState;
    Item _currency = Item.Coins;
    Int128 _sum;

    /// <summary>The last total from the server, and whether it allows the checkout.</summary>
    (long Sum, bool MayBuy) _confirmed;

    protected override void OnCreate()
    {
        On(PacketCode.IN_GAME_SHOP_CART_OPEN, HandleCartOpen);
        On(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, HandleCartItemUpdate);
        On(PacketCode.IN_GAME_SHOP_CART_COUNT_UPDATE, HandleCartAmount);
        On(PacketCode.IN_GAME_SHOP_CART_PURCHASE, HandleCartPurchase);
        // An open cart would lack the new line.
        Listen(Channels.InGameShopAddToCart, _ => window.Hide());
        Listen(Channels.InGameShopState, _ => window.Hide());
        Listen(window.OnStateChangeEvent, HandleWindowState);
        WhenFundsChange(window, () => ShowSum(_sum));
        Listen(Request.OnUnanswered, asker => { if (asker == this) ShowConfirmed(); });
    }

    void HandleWindowState(bool isOpen)
    {
        WithdrawQuestion();
        if (!isOpen) return;
        _lines.Clear();
        Send(PacketCode.IN_GAME_SHOP_CART_OPEN);
    }

    /// <summary>Sends a request about the cart. Closes an open question, because it was about the cart's previous state.</summary>
    void Send(ushort code, Action<OutPacket>? body = null)
    {
        WithdrawQuestion();
        SendRequest(code, body);
    }

    /// <summary>Shows the total for a quantity that is being typed. Checkout is disabled until the server confirms it.</summary>
    void ShowTyped(CartShopItem typed)
    {
        WithdrawQuestion();
        _purchaseButton.Interactable = false;
        ShowSum(_lines.Models.Select(line => line.PackageId == typed.PackageId ? typed : line)
            .Aggregate((Int128)0, static (sum, line) => sum + (Int128)line.Price * line.Quantity));
    }

    void ShowSum(Int128 sum)
    {
        _sum = sum;
        _total.Show(_currency, sum, CanPay);
    }

    bool CanPay => InventoryManager.Instance.CanTryToPay(_currency.Id, long.CreateSaturating(_sum));

    void SendQuantity(CartShopItem line, int quantity) =>
        Send(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, packet => packet.AddUInt32(line.PackageId).AddInt32(quantity));

    void SendView(CartShopItem line) => SendRequest(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, packet => packet.AddUInt32(line.PackageId));

    void HandleCartOpen(InPacket packet)
    {
        var currency = packet.GetItem();
        ShowLines(packet.List(packet.GetInt32(),
            packet => new CartShopItem(packet.GetUInt32(), packet.GetItem(), packet.GetString(), currency).ReadValues(packet)));
    }

    void HandleCartItemUpdate(InPacket packet)
    {
        if (!packet.GetSuccess())
        {
            ShowConfirmed();
            return;
        }
        List<CartShopItem> lines = [.. _lines.Models];
        var index = _lines.IndexOf(packet.GetUInt32());
        if (index >= 0)
        {
            if (packet.GetBool()) lines.RemoveAt(index);
            else lines[index] = lines[index].ReadValues(packet);
        }
        ShowLines(lines);
    }

    /// <summary>Restores the last confirmed state if the server refuses a quantity or never answers.</summary>
    void ShowConfirmed()
    {
        ShowLines([.. _lines.Models]);
        ShowSum(_confirmed.Sum);
        _purchaseButton.Interactable = _confirmed.MayBuy;
    }

    void ShowLines(List<CartShopItem> lines)
    {
        _lines.Fill(lines);
        var isWide = lines.Exists(static line => (Int128)Math.Max(line.Price, line.OldPrice) * line.Quantity >= WIDE_TOTAL);
        window.Width = isWide ? WindowSize.WideAndHalf.Width : WIDTH;
    }

    void HandleCartAmount(InPacket packet)
    {
        var count = packet.GetInt32();
        var total = packet.GetInt64();
        _currency = packet.GetItem();
        ShowSum(total);
        _cartState = packet.GetBool();
        _confirmed = (total, packet.GetBool());
        _disclaimer.Visible = !_cartState;
        _purchaseButton.Interactable = _confirmed.MayBuy;
        if (count <= 0) window.Hide();
    }

    /// <summary>Starts the checkout without accepting changes. If there are any, the server reports them and the player is asked again.</summary>
    void HandleClickCartPurchase()
    {
        // Skips the question if the player cannot pay: the server's answer says what is missing.
        if (_cartState && !CanPay) SendPurchase(acceptsChanges: false);
        else AskThenPurchase(
            _cartState ? T("Do you want to buy what is in your cart?") : T(2715, "Your cart has changed since you filled it. Do you want to go on?"),
            acceptsChanges: false);
    }

    void AskThenPurchase(Caption text, bool acceptsChanges)
    {
        string price = _sum > 0 ? $"{CurrencyConverter.ConvertToString(_sum)} {Item.GetNameSimple(_currency)}" : ShopTexts.Free;
        Confirm(s_title, QuestionAbout(text, price), _cartState ? T(351, "Buy") : T(284, "Accept"), ShopTexts.Cancel, () => SendPurchase(acceptsChanges));
    }

    void SendPurchase(bool acceptsChanges) => Send(PacketCode.IN_GAME_SHOP_CART_PURCHASE, packet => packet.AddBool(acceptsChanges));

    void HandleCartPurchase(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case SETTLED:
                var isBought = packet.GetBool();
                if (isBought) window.Hide();
                else if (window.IsOpen)
                    AskThenPurchase(T(2719, "Prices or offers have changed. Do you want to buy the cart as it is now?"), acceptsChanges: true);
                break;
            case CANNOT_PAY:
                var canTopUp = packet.GetBool();
                if (canTopUp) ShopTexts.OfferTopUp(s_title, packet.GetInt32());
                else PopUp.Show(s_title, T(2711, "You do not have enough to pay for this."));
                break;
            case FAILED:
                PopUp.ShowError(T(2707, "This cart cannot be bought now."));
                break;
        }
    }
}

/// <summary>A line of the cart. Its prices are per package.</summary>
public sealed record CartShopItem(uint PackageId, Item Item, string PackageName, Item CurrencyItem)
{
    /// <summary>How the package has changed since it was added to the cart.</summary>
    public const byte UNCHANGED = 0, GONE = 1, CHANGED = 2, AT_LIMIT = 3;

    public byte PackageState { get; init; }
    public int Quantity { get; init; }
    public long OldPrice { get; init; }
    public long Price { get; init; }
    public int MaxValue { get; init; }

    public CartShopItem ReadValues(InPacket packet) => this with
    {
        PackageState = packet.GetUInt8(),
        Quantity = packet.GetInt32(),
        OldPrice = packet.GetInt64(),
        Price = packet.GetInt64(),
        MaxValue = packet.GetInt32(),
    };
}
