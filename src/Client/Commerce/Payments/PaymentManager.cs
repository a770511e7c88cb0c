using Talveria.Client.Startup;

namespace Talveria.Client.Commerce;

/// <summary>A top-up. Its prices are texts of the server's; the extra amount and price are those under a promotion.</summary>
/// <param name="IconId">The place in the list, which decides the picture.</param>
public sealed record Package(
    uint Id, string Name, string Price, int Talverians, int ExtraTalverians, string ExtraName, string ExtraPrice, string Color, int IconId = 0)
{
    public static Package Read(InPacket packet) => new(
        Id: packet.GetUInt32(), Name: packet.GetString(), Price: packet.GetString(), Talverians: packet.GetInt32(), ExtraTalverians: packet.GetInt32(),
        ExtraName: packet.GetString(), ExtraPrice: packet.GetString(), Color: packet.GetString());
}

/// <summary>Asks for the top-ups, and leads to the place where the chosen one is paid: a web page, or a publisher's program.</summary>
public sealed class PaymentManager : GameComponent
{
    public enum ProductType : byte { OutApp, Android, Harmony, IOS }

    // The server can refuse the list as well as a chosen package.
    const byte LISTED = 0, REFUSED = 1;

    // How a package is paid: on a page with the details in its address, on a page that takes a token, or in a publisher's program.
    const byte BY_QUERY = 0, BY_TOKEN = 2, BY_PUBLISHER = 3;

    /// <summary>A coupon that was used once goes with every later top-up of the run.</summary>
    static string s_coupon = "";

    string _endpoint = "";

    /// <summary>The package that is being paid, or 0.</summary>
    uint _packageId;

    /// <summary>The question that leads to the page in the browser, while it is open.</summary>
    PopUpData? _question;
    bool _awaitsPublisher;

    static PaymentManager() => Game.OnRestart(static () => s_coupon = "");

    public static Signal<List<Package>> OnPackages { get; } = new();
    public static Signal<uint> SelectPackage { get; } = new();
    public static Signal<bool> DisplayPaymentSpinner { get; } = new();

    /// <summary>Opens or closes the window of the top-ups. It opens by itself, so the manager only closes it, when the list is refused.</summary>
    public static Signal<bool> DisplayPaymentWindow { get; } = new();

    /// <summary>The player has closed the window, and wants none of its top-ups any more.</summary>
    public static Signal OnGivenUp { get; } = new();

    /// <summary>The store whose top-ups the server lists. There is no such store for desktops, which count as Android.</summary>
    public static ProductType GetProductType() =>
        SceneLoader.TenantDatabase.Package.Contains(".huawei", StringComparison.Ordinal) ? ProductType.Harmony : ProductType.Android;

    protected override void OnCreate()
    {
        On(PacketCode.PAYMENT_PACKAGES_LIST, HandlePackageList);
        On(PacketCode.PAYMENT_CREATE_TRANSACTION, HandlePackageTransaction);
        Listen(Channels.PurchaseClick, wanted => GetPackages(GetProductType(), isExtra: false, wanted));
        Listen(Channels.BannerClick, () => GetPackages(ProductType.OutApp, isExtra: true));
        Listen(Channels.CouponUse, HandleCouponUse);
        Listen(Channels.ExternalPayment, HandleExternalSDKPayment);
        Listen(SelectPackage, HandleSelectPackage);
        Listen(OnGivenUp, () =>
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

    /// <param name="isExtra">Asks for the list that goes with banners and coupons.</param>
    /// <param name="wanted">The least that must be bought, or 0.</param>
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
            // A choice that was given up meanwhile opens no page.
            case BY_QUERY when _packageId != 0:
                // The transaction's id: the page finds it by itself.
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
            // Only the publisher's program tells how a payment ends, so it is called even if the choice was given up.
            case BY_PUBLISHER:
                _packageId = 0;
                _awaitsPublisher = true;
                DisplayPaymentSpinner.Invoke(true);
                ExternalSDKWrapper.Pay(packet);
                break;
        }
    }

    /// <summary>The address that names the purchase and the device. By the rules of the game every device counts as mobile here.</summary>
    string WithQuery(uint promotionId)
    {
        var coupon = s_coupon == "" ? "empty" : Uri.EscapeDataString(s_coupon);
        return $"{_endpoint}/{_packageId}/{coupon}?account_id={LoginData.AccountID}&uuid={Device.UniqueId}"
            + $"&device_model={Uri.EscapeDataString(Device.Model)}&device_name={Uri.EscapeDataString(Device.Name)}&isMobile=1&promotion_id={promotionId}";
    }

    /// <summary>Asks whether to open the page. The question names no package, so an earlier one must not stay below it.</summary>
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
        // A subscription is paid through the same channel.
        if (!_awaitsPublisher) return;
        _awaitsPublisher = false;
        if (hasPaid) Ask(PacketCode.PAYMENT_SUCCESS);
        else DisplayPaymentSpinner.Invoke(false);
    }
}
