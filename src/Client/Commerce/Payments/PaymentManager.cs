using Talveria.Client.Startup;

namespace Talveria.Client.Commerce;

/// <summary>A top-up package. The server sends prices as text. The extra amount and price include the current promotion.</summary>
/// <param name="IconId">The index in the list, which determines the icon.</param>
public sealed record Package(
    uint Id, string Name, string Price, int Talverians, int ExtraTalverians, string ExtraName, string ExtraPrice, string Color, int IconId = 0)
{
    public static Package Read(InPacket packet) => new(
        Id: packet.GetUInt32(), Name: packet.GetString(), Price: packet.GetString(), Talverians: packet.GetInt32(), ExtraTalverians: packet.GetInt32(),
        ExtraName: packet.GetString(), ExtraPrice: packet.GetString(), Color: packet.GetString());
}

/// <summary>Requests the top-up packages, and starts the payment of the chosen one: on a web page or through a publisher's SDK.</summary>
public sealed class PaymentManager : GameComponent
{
    public enum ProductType : byte { OutApp, Android, Harmony, IOS }

    // Results of the list. REFUSED also answers the choice of a package.
    const byte LISTED = 0, REFUSED = 1;

    // How a package is paid: on a web page with the details in the query, on a web page with a token, or through a publisher's SDK.
    const byte BY_QUERY = 0, BY_TOKEN = 2, BY_PUBLISHER = 3;

    /// <summary>The last coupon. By design, it is sent with every later top-up until the game restarts.</summary>
    static string s_coupon = "";

    string _endpoint = "";

    /// <summary>The package that is being paid, or 0.</summary>
    uint _packageId;

    /// <summary>The open question whether to go to the web page, or null.</summary>
    PopUpData? _question;
    bool _awaitsPublisher;

    static PaymentManager() => Game.OnRestart(static () => s_coupon = "");

    public static Signal<List<Package>> OnPackages { get; } = new();
    public static Signal<uint> SelectPackage { get; } = new();
    public static Signal<bool> DisplayPaymentSpinner { get; } = new();

    /// <summary>Opens or closes <see cref="UIPayment"/>. Only used to close it when the server refuses the list.</summary>
    public static Signal<bool> DisplayPaymentWindow { get; } = new();

    /// <summary><see cref="UIPayment"/> has closed, which cancels the current request.</summary>
    public static Signal OnWindowClosed { get; } = new();

    /// <summary>The app store whose packages the server lists. Desktops have none and count as Android.</summary>
    public static ProductType GetProductType() =>
        SceneLoader.TenantDatabase.Package.Contains(".huawei", StringComparison.Ordinal) ? ProductType.Harmony : ProductType.Android;

    protected override void OnCreate()
    {
        On(PacketCode.PAYMENT_PACKAGES_LIST, HandlePackageList);
        On(PacketCode.PAYMENT_CREATE_TRANSACTION, HandlePackageTransaction);
        Listen(Channels.PurchaseClick, wanted => GetPackages(GetProductType(), isExtra: false, wanted));
        // The banner has offers of its own, outside the app stores. A coupon applies to the store's packages.
        Listen(Channels.BannerClick, () => GetPackages(ProductType.OutApp, isExtra: true));
        Listen(Channels.CouponUse, HandleCouponUse);
        Listen(Channels.ExternalPayment, HandleExternalSDKPayment);
        Listen(SelectPackage, HandleSelectPackage);
        Listen(OnWindowClosed, () =>
        {
            _packageId = 0;
            Request.GiveUp(this);
        });
    }

    void Ask(ushort code, Action<OutPacket>? body = null) => Request.Send(this, DisplayPaymentSpinner.Invoke, OutPacket.Create(code, body));

    void HandleCouponUse(string coupon)
    {
        s_coupon = coupon;
        GetPackages(GetProductType(), isExtra: true);
    }

    /// <param name="isExtra">Whether to request the special offers for banners and coupons.</param>
    /// <param name="wanted">The amount that the player lacks for a purchase, or 0.</param>
    void GetPackages(ProductType type, bool isExtra, int wanted = 0)
    {
        PopUp.Withdraw(_question);
        EndPurchase();
        Ask(PacketCode.PAYMENT_PACKAGES_LIST, packet => packet.AddUInt8((byte)type).AddString(s_coupon).AddBool(isExtra).AddInt32(wanted));
    }

    void HandlePackageList(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case LISTED:
                _endpoint = packet.GetString();
                var packages = packet.List(packet.GetUInt8(), Package.Read);
                OnPackages.Invoke([.. packages.Select(static (package, place) => package with { IconId = place })]);
                break;
            case REFUSED:
                DisplayPaymentWindow.Invoke(false);
                PopUp.Show(ShopTexts.Shop, packet.GetString());
                break;
        }
    }

    void HandleSelectPackage(uint packageId)
    {
        if (Request.IsWaiting(this) || _question is not null) return;
        _packageId = packageId;
        Ask(PacketCode.PAYMENT_CREATE_TRANSACTION, packet => packet.AddUInt32(packageId));
    }

    void HandlePackageTransaction(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            // Ignored if the player has closed the window since.
            case BY_QUERY when _packageId != 0:
                // Skips the transaction ID, which the address does not contain.
                packet.GetString();
                Purchase(WithQuery(promotionId: packet.GetUInt32()));
                break;
            case REFUSED:
                _packageId = 0;
                PopUp.Show(ShopTexts.Shop, packet.GetString());
                break;
            case BY_TOKEN when _packageId != 0:
                Purchase(WebCheckout.WithToken(_endpoint, id: packet.GetUInt32(), token: packet.GetString()));
                break;
            // Called even if the player has closed the window, because only the publisher's SDK can report the end of the payment.
            case BY_PUBLISHER:
                _packageId = 0;
                _awaitsPublisher = true;
                DisplayPaymentSpinner.Invoke(true);
                ExternalSDKWrapper.Pay(packet);
                break;
        }
    }

    /// <summary>Builds the address, with the purchase and the device. By design, every device counts as mobile.</summary>
    string WithQuery(uint promotionId)
    {
        var coupon = s_coupon == "" ? "empty" : Uri.EscapeDataString(s_coupon);
        return $"{_endpoint}/{_packageId}/{coupon}?account_id={LoginData.AccountID}&uuid={Device.UniqueId}"
            + $"&device_model={Uri.EscapeDataString(Device.Model)}&device_name={Uri.EscapeDataString(Device.Name)}&isMobile=1&promotion_id={promotionId}";
    }

    /// <summary>Asks whether to open the web page. Replaces an earlier question, because the text does not say which package it is about.</summary>
    void Purchase(string address)
    {
        PopUp.Withdraw(_question);
        _question = WebCheckout.Question(ShopTexts.Shop, address, _ => EndPurchase()) with { Source = Node };
        PopUp.Show(_question);
    }

    void EndPurchase()
    {
        _packageId = 0;
        _question = null;
    }

    void HandleExternalSDKPayment(bool hasPaid)
    {
        // Subscriptions use the same channel.
        if (!_awaitsPublisher) return;
        _awaitsPublisher = false;
        if (hasPaid) Ask(PacketCode.PAYMENT_SUCCESS);
        else DisplayPaymentSpinner.Invoke(false);
    }
}
