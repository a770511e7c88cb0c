/*
 * Shows the top-up packages in a dialog and reports which one the player picks. The purchase,
 * banner and coupon channels open the window and also make PaymentManager request a list, so the
 * grid stays hidden until OnPackages delivers it. A click on a tile invokes SelectPackage, after
 * which PaymentManager runs the payment and controls the waiting state through
 * DisplayPaymentSpinner. Closing the window ends that state and cancels the request.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The window with the top-up packages.</summary>
public sealed class UIPayment(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Scene)] static PaymentManager Manager() => new();

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Top up"), static window => new UIPayment(window))
    {
        Kind = WindowKind.Dialog, Size = (WindowSize.Shop.Width, 324), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // This one signal both opens the window and requests the packages, so the sample needs no
        // click.
        Channels.CouponUse.Invoke("FAIRWIND");
        return driver.Step(0.5).Locate<UIPayment>();
    }

    Rows<Package> _packages = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _packages = new(static package => new UIPaymentTalverianPackage(package))
                    {
                        Columns = 5, Gap = Theme.Gap, Empty = new EmptyState(Icon.Gem, T("No top-ups right now")),
                    },
                ],
            },
            new ShopPromotion(window,
                (PacketCode.IN_GAME_SHOP_SHOW_TEXT_PROMO_PACKAGE, T(2432, "+{0} % included")),
                (PacketCode.IN_GAME_SHOP_SHOW_POPUP_PROMO_PACKAGE, T(2431, "Each of these brings {0} % more for another {1}."))) { Align = Align.Centre },
        ],
    };

    protected override void OnCreate()
    {
        // PaymentManager sends this code after a publisher's payment but does not handle the
        // reply, so the waiting state ends here.
        On(PacketCode.PAYMENT_SUCCESS, _ => ShowWaiting(false));
        Listen(Channels.PurchaseClick, _ => Open());
        Listen(Channels.BannerClick, Open);
        // An empty coupon does not open the window, although PaymentManager still replaces its
        // stored coupon with it.
        Listen(Channels.CouponUse, coupon => { if (coupon != "") Open(); });
        Listen(Channels.InGameShopState, isOpen => { if (!isOpen) window.Hide(); });
        Listen(PaymentManager.DisplayPaymentWindow, window.Toggle);
        Listen(PaymentManager.DisplayPaymentSpinner, ShowWaiting);
        Listen(PaymentManager.OnPackages, HandlePackages);
        // PaymentManager answers the signal by setting its package to 0, so a web payment that the
        // server confirms after this point is ignored.
        WhenClosed(window, () =>
        {
            ShowWaiting(false);
            PaymentManager.OnWindowClosed.Invoke();
        });
    }

    /// <summary>Opens the window without packages. <see cref="PaymentManager"/> requests them at the same time.</summary>
    void Open()
    {
        // The old packages may belong to another coupon, store or amount, so they must not be
        // clickable while the new list is on its way.
        _packages.Visible = false;
        window.ShowFor(UIWindow.GetWindow(WindowId.InGameShop));
    }

    void HandlePackages(List<Package> packages)
    {
        // A list that arrives after closing is dropped, because Open hides the grid again and
        // comes with a new request.
        if (!window.IsOpen) return;
        _packages.Fill(packages);
        _packages.Visible = true;
    }
}

/// <summary>The tile of a top-up package. Its icon depends on the position in the list.</summary>
public sealed class UIPaymentTalverianPackage : Tile
{
    const float PRICE_HEIGHT = 36;

    /// <summary>
    /// The order matches the position in the list. The constructor limits the index to the last
    /// entry, so the fifth package and all after it show the crown.
    /// </summary>
    static readonly ItemArt[] s_boxIcons = [ItemArt.Gem, ItemArt.Pouch, ItemArt.Crate, ItemArt.Chest, ItemArt.Crown];

    public UIPaymentTalverianPackage(Package package)
    {
        Height = 186;
        Padding = 0;
        Clicked = () => PaymentManager.SelectPackage.Invoke(package.Id);
        Name = $"{package.Id}";
        var box = new Showpiece(66) { Color = Theme.Legendary, Place = Place.On(Corner.Left, 27) };
        box.Icons[0].Sprite = s_boxIcons[Math.Min(package.IconId, s_boxIcons.Length - 1)].Sprite;
        // The first package, whose main icon is already a gem, goes without the two additional
        // gems.
        if (package.IconId > 0)
        {
            box.Icons[1].Sprite = ItemArt.Gem.Sprite;
            box.Icons[2].Sprite = ItemArt.Gem.Sprite;
        }
        // If the colour text cannot be parsed, the box stays legendary and the edge keeps its
        // default.
        if (Color.TryParse(package.Color, out var frame)) Edge = box.Color = frame;
        // The extra amount is the total with the promotion, so the difference is the free part:
        // 1200 against 1000 gives 200. The cast comes before the subtraction, so it cannot
        // overflow an int.
        var bonus = (long)package.ExtraTalverians - package.Talverians;
        var isReduced = package.Price != package.ExtraPrice;
        Add(new Stack { ClipsChildren = true, Place = Place.Fill((1, 1, 1, PRICE_HEIGHT)), Children = [box] });
        Add(new Column
        {
            Place = Place.Fill((120, 0, 3, PRICE_HEIGHT)),
            Spread = Spread.Centre,
            Children =
            [
                new Label(package.Name) { Look = Look.Name, Lines = 2 },
                new Label(T(354, "{0} Talverians", CurrencyConverter.ConvertToString(package.ExtraTalverians))) { Look = Look.Value, Lines = 2 },
                new Label(T(2817, "{0} are free", CurrencyConverter.ConvertToString(bonus)))
                {
                    Look = Look.Quiet, Color = Theme.Good, Lines = 2, Visible = bonus != 0,
                },
            ],
        });
        Add(new Row
        {
            Place = Place.Along(Corner.Bottom), Height = PRICE_HEIGHT, Gap = 9, Spread = Spread.Centre,
            Children =
            [
                new Glyph(Icon.Percent, 15) { Color = Theme.Good, Visible = isReduced },
                new FormerPrice(package.Price) { Visible = isReduced },
                new Label(package.ExtraPrice) { Look = Look.Strong, Lines = 1 },
            ],
        });
    }

    protected override void Draw(Painter painter)
    {
        base.Draw(painter);
        // Backs the strip that the constructor leaves free for the prices. It is drawn after the
        // base, which would otherwise cover it.
        painter.Fill(Box with { Top = Box.Bottom - PRICE_HEIGHT }, Theme.Well.Fade(.6f), Theme.Corner);
    }
}
