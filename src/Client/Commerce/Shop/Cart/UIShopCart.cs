using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The cart, which the server keeps. Its prices may change while it waits, and then the player is asked.</summary>
public sealed partial class UIShopCart(UIWindow window) : Panel
{
    // How a checkout ends
    const byte SETTLED = 0, CANNOT_PAY = 1, FAILED = 2;

    /// <summary>Sums from here on need a wider window.</summary>
    const long VAST = 10_000_000_000;

    static readonly Caption s_title = T(2703, "Cart");

    /// <summary>Prices and offers are still as the player chose them.</summary>
    bool _cartState;
    Item _currency = Item.Coins;
    Int128 _sum;

    /// <summary>What the server has last said of the whole cart.</summary>
    (long Sum, bool MayBuy) _agreed;

    protected override void OnCreate()
    {
        On(PacketCode.IN_GAME_SHOP_CART_OPEN, HandleCartOpen);
        On(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, HandleCartItemUpdate);
        On(PacketCode.IN_GAME_SHOP_CART_COUNT_UPDATE, HandleCartAmount);
        On(PacketCode.IN_GAME_SHOP_CART_PURCHASE, HandleCartPurchase);
        // An open cart would lack the new line, and its checkout may lie under the button that was just clicked.
        Listen(Channels.InGameShopAddToCart, _ => window.Hide());
        Listen(Channels.InGameShopState, _ => window.Hide());
        Listen(window.OnStateChangeEvent, HandleWindowState);
        WhenMeansChange(window, () => ShowSum(_sum));
        Listen(Request.OnLost, asker => { if (asker == this) ShowAgreed(); });
    }

    void HandleWindowState(bool isOpen)
    {
        WithdrawQuestion();
        if (!isOpen) return;
        _lines.Clear();
        Send(PacketCode.IN_GAME_SHOP_CART_OPEN);
    }

    /// <summary>Sends what the player does with the cart. An open question goes, for it was about the cart as it stood before.</summary>
    void Send(ushort code, Action<OutPacket>? body = null)
    {
        WithdrawQuestion();
        Ask(code, body);
    }

    /// <summary>Shows the sum for a quantity that is being typed. It can be paid once the server has agreed to it.</summary>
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

    bool CanPay => InventoryManager.Instance.MayPay(_currency.Id, long.CreateSaturating(_sum));

    void SendQuantity(CartShopItem line, int quantity) =>
        Send(PacketCode.IN_GAME_SHOP_CART_ITEM_UPDATE, packet => packet.AddUInt32(line.PackageId).AddInt32(quantity));

    void SendView(CartShopItem line) => Ask(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, packet => packet.AddUInt32(line.PackageId));

    void HandleCartOpen(InPacket packet)
    {
        var currency = packet.GetItem();
        ShowLines(packet.List(packet.GetInt32(),
            packet => new CartShopItem(packet.GetUInt32(), packet.GetItem(), packet.GetString(), currency).ReadValues(packet)));
    }

    void HandleCartItemUpdate(InPacket packet)
    {
        if (!packet.Succeeded())
        {
            ShowAgreed();
            return;
        }
        List<CartShopItem> lines = [.. _lines.Models];
        var place = _lines.IndexOf(packet.GetUInt32());
        if (place >= 0)
        {
            if (packet.GetBool()) lines.RemoveAt(place);
            else lines[place] = lines[place].ReadValues(packet);
        }
        ShowLines(lines);
    }

    /// <summary>Takes back a quantity that the server has refused, or never answered.</summary>
    void ShowAgreed()
    {
        ShowLines([.. _lines.Models]);
        ShowSum(_agreed.Sum);
        _purchaseButton.Interactable = _agreed.MayBuy;
    }

    void ShowLines(List<CartShopItem> lines)
    {
        _lines.Fill(lines);
        var isVast = lines.Exists(static line => (Int128)Math.Max(line.Price, line.OldPrice) * line.Quantity >= VAST);
        window.Width = isVast ? WindowSize.WideAndHalf.Width : WIDTH;
    }

    void HandleCartAmount(InPacket packet)
    {
        var count = packet.GetInt32();
        var total = packet.GetInt64();
        _currency = packet.GetItem();
        ShowSum(total);
        _cartState = packet.GetBool();
        _agreed = (total, packet.GetBool());
        _disclaimer.Visible = !_cartState;
        _purchaseButton.Interactable = _agreed.MayBuy;
        if (count <= 0) window.Hide();
    }

    /// <summary>Begins the checkout. It accepts no changes yet: the server names them first, and then the player is asked.</summary>
    void HandleClickCartPurchase()
    {
        // A player who cannot pay needs no question: the server's answer says what is missing.
        if (_cartState && !CanPay) SendPurchase(acceptsChanges: false);
        else AskThenPurchase(
            _cartState ? T("Do you want to buy what is in your cart?") : T(2715, "Your cart has changed since you filled it. Do you want to go on?"),
            acceptsChanges: false);
    }

    void AskThenPurchase(Caption text, bool acceptsChanges)
    {
        string price = _sum > 0 ? $"{CurrencyConverter.ConvertToString(_sum)} {Item.GetNameSimple(_currency)}" : ShopTexts.Free;
        Confirm(s_title, About(text, price), _cartState ? T(351, "Buy") : T(284, "Accept"), ShopTexts.Cancel, () => SendPurchase(acceptsChanges));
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

/// <summary>A line of the cart. Its prices are those of one package.</summary>
public sealed record CartShopItem(uint PackageId, Item Item, string PackageName, Item CurrencyItem)
{
    /// <summary>What has become of the package since the player chose it.</summary>
    public const byte AS_CHOSEN = 0, GONE = 1, CHANGED = 2, AT_LIMIT = 3;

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
