/*
 * Shows one package in detail and lets the player buy it, put it in the cart or mark it. Show
 * picks the window for one or for several products, hides the other one and passes the data to
 * HandleDisplay, which fills the shared controls and then calls the subclass's Display. The
 * current package is held in _data, which is cleared whenever the window opens or closes. Buying
 * and adding to the cart only raise signals in Channels, while the list buttons send requests
 * whose answers arrive as packets.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The details of a package, with buttons to buy it. Stays open when the shop shows another page.</summary>
public abstract class UIInGameShopPackageWindow(UIWindow window) : Panel
{
    /// <summary>
    /// Null while no package is shown. Click handlers and packet handlers check it before they act.
    /// </summary>
    InGameShopPackageData? _data;
    /// <summary>
    /// Waits for the end of the current package's discount. It must be stopped before another
    /// package is shown, or it would later write the old package's price.
    /// </summary>
    Routine? _discount;
    Stage _stage = null!;
    Showpiece _icon = null!;
    ScrollView _lines = null!;
    ToolTipLines _toolTip = null!;
    ShopPrice _price = null!;
    Element _buttonContent = null!, _wishFavouriteButtonContent = null!;
    Button _favouriteButton = null!, _wishListButton = null!, _cartButton = null!, _purchaseButton = null!;

    /// <summary>Opens the window for one product or for several.</summary>
    public static void Show(InGameShopPackageData data, Element owner, bool hasActions = true, bool hasLists = true)
    {
        // A package without products also counts as single: that window describes the display
        // item, while the other one reads Products[0].
        var isSingle = data.Products.Count < 2;
        var other = isSingle ? UIWindow.GetWindow<UIInGameShopPackageMultiple>() : UIWindow.GetWindow<UIInGameShopPackageSingle>();
        other?.Hide();
        UIInGameShopPackageWindow? panel = isSingle ? UIWindow.Open<UIInGameShopPackageSingle>(owner) : UIWindow.Open<UIInGameShopPackageMultiple>(owner);
        // Must follow Open, because the window's state change calls Clear, which would drop data
        // that was set earlier.
        panel?.HandleDisplay(data, hasActions, hasLists);
    }

    /// <summary>
    /// Called last by HandleDisplay, when the shared controls already show the package.
    /// </summary>
    protected abstract void Display(InGameShopPackageData data);
    /// <summary>
    /// Called from Layout with the finished shared elements. The subclass places them and creates
    /// its own controls here, so those exist before Display runs.
    /// </summary>
    protected abstract Element Arrange(Element stage, Element description, Element lists);

    protected sealed override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            Arrange(
                _stage = new Stage(_icon = new Showpiece(96)) { Height = 156 },
                new Card(_lines = new ScrollView { Grow = 1, Children = [_toolTip = new ToolTipLines()] }) { Grow = 1 },
                _wishFavouriteButtonContent = new Grid
                {
                    Columns = 2,
                    Gap = Theme.Gap,
                    Children =
                    [
                        _favouriteButton = new Button(Icon.Star, "") { Clicked = HandleClickAddToFavouriteList },
                        _wishListButton = new Button(Icon.Heart, "") { Clicked = HandleClickAddToWishList },
                    ],
                }),
            new Footer(_price = new ShopPrice(Look.Large) { Grow = 1 }, _buttonContent = new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    _cartButton = new Button(Icon.Cart, T("Add to cart")) { Clicked = HandleClickAddToCart },
                    _purchaseButton = new Button(T("Buy")) { Kind = ButtonKind.Primary, Clicked = HandleClickPurchase },
                ],
            }),
        ],
    };

    protected override void OnCreate()
    {
        // While _data is null the comparison is false, so SetFavouriteState isn't reached without
        // a package. Answers about other packages are ignored in the same way.
        On(PacketCode.IN_GAME_SHOP_PACKAGE_FAVOURITE, packet => { if (packet.GetUInt32() == _data?.Id) SetFavouriteState(packet.GetBool()); });
        On(PacketCode.IN_GAME_SHOP_PACKAGE_WISH_LIST, packet => { if (packet.GetUInt32() == _data?.Id) SetWishListState(packet.GetBool()); });
        Listen(Channels.InGameShopState, _ => window.Hide());
        // Runs on opening as well as on closing. A question about a package therefore can't
        // outlast its window.
        Listen(window.OnStateChangeEvent, _ => Clear());
    }

    void Clear()
    {
        _data = null;
        WithdrawQuestion();
        _discount?.Stop();
    }

    void HandleDisplay(InGameShopPackageData data, bool hasActions, bool hasLists)
    {
        // The window may still hold another package, whose question and discount routine must end
        // first.
        Clear();
        _data = data;
        window.Title = data.Name;
        _buttonContent.Visible = hasActions;
        _wishFavouriteButtonContent.Visible = hasLists;
        _icon.Show(data.Showpieces);
        // The package's own colour wins. If it is empty or invalid, the display item's name colour
        // is used.
        _stage.Glow = _icon.Color = Color.TryParse(data.Color, out var color) ? color : data.DisplayItem.ThemedNameColor;
        ShowPrice(data);
        // Skipped if the price isn't reduced now. That includes discounts that round to nothing: a
        // price of 9 with 10% off is 9 - 90 / 100 = 9.
        if (data.GetPrice() != data.Price) _discount = Run(EndDiscount(data));
        SetFavouriteState(data.IsInFavouriteList);
        SetWishListState(data.IsInWishList);
        Display(data);
    }

    void ShowPrice(InGameShopPackageData data) => _price.Show(data.CurrencyItem, data.GetPrice());

    /// <summary>Shows the full price when the discount ends, and closes an open question, because it names the old price.</summary>
    IEnumerator<Wait> EndDiscount(InGameShopPackageData data)
    {
        // GetPrice returns the full price once less than a second remains, so the price read after
        // this wait is the one to show.
        yield return Wait.Until(() => data.GetPrice() == data.Price);
        WithdrawQuestion();
        ShowPrice(data);
    }

    protected void Describe(Item item)
    {
        _toolTip.Show(ItemToolTipManager.Describe(new(item, StorageType.ShopProduct)));
        // Otherwise a long description that was scrolled down would leave the next one scrolled as
        // well.
        _lines.ScrollToTop();
    }

    /// <summary>
    /// Needs a package in _data. Storing the state there makes the next click ask for the opposite.
    /// </summary>
    void SetFavouriteState(bool state)
    {
        _data!.IsInFavouriteList = _favouriteButton.IsActive = state;
        _favouriteButton.Caption = state ? T(2697, "A favourite") : T(2696, "Favourite");
    }

    void SetWishListState(bool state)
    {
        _data!.IsInWishList = _wishListButton.IsActive = state;
        _wishListButton.Caption = state ? T(2699, "On the wish list") : T(2698, "Wish list");
    }

    /// <summary>
    /// Changes nothing on screen by itself. The button follows when the server's packet reaches
    /// SetFavouriteState.
    /// </summary>
    void HandleClickAddToFavouriteList() => _data?.SendFavourite(_favouriteButton);
    void HandleClickAddToWishList() => _data?.SendWish(_wishListButton);

    void HandleClickAddToCart()
    {
        // Keeps the package in a local variable, because hiding the window leads to Clear, which
        // sets _data to null before the ID is used.
        if (_data is not { } data) return;
        window.Hide();
        Channels.InGameShopAddToCart.Invoke(data.Id);
    }

    void HandleClickPurchase()
    {
        // The accept callback uses this local for the same reason: it hides the window before it
        // reports the purchase.
        if (_data is not { } data) return;
        var isTradeLimited = data.DisplayItem.HasChainedId(ItemChainedFlag.EXCHANGE) || data.DisplayItem.HasChainedId(ItemChainedFlag.EXCHANGE_TIME);
        var question = isTradeLimited ? T(1583, "Do you want to buy this? It cannot be traded freely.") : T(350, "Do you want to buy this?");
        // Binds the amount only if it is above 0, so a price of 0 or less reads as free.
        string price = data.GetPrice() is > 0 and var amount
            ? Item.PriceText(data.CurrencyItem, amount)
            : ShopTexts.Free;
        // Durability serves as the stack size of a stackable item. A single product with a stack
        // of 20 is named "20 × " and the package name; several products, or a stack of 1, give the
        // plain name.
        var name = data.Products is [{ Item: { IsStackable: true, Durability: > 1 } item }] ? $"{item.Durability} × {data.Name}" : data.Name;
        Confirm(ShopTexts.Shop, QuestionAbout(question, name, price), T(351, "Buy"), T(352, Phrase.Cancel), () =>
        {
            window.Hide();
            Channels.InGameShopPurchase.Invoke(data.Id);
        });
    }
}

/// <summary>The details of a single product.</summary>
public sealed class UIInGameShopPackageSingle(UIWindow window) : UIInGameShopPackageWindow(window)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new("", static window => new UIInGameShopPackageSingle(window)) { Kind = WindowKind.Dialog, Size = (432, 552) };

    [Gallery] static Locator Sample(GameDriver driver) => UIInGameShop.Pick(driver, 2).Locate<UIInGameShopPackageSingle>();

    protected override Element Arrange(Element stage, Element description, Element lists) =>
        new Column { Gap = Theme.Gap, Grow = 1, Children = [stage, description, lists] };

    /// <summary>
    /// Uses the display item rather than the product list, so it also works if that list is empty.
    /// </summary>
    protected override void Display(InGameShopPackageData data) => Describe(data.DisplayItem);
}

/// <summary>The details of several products, with a description of the selected one.</summary>
public sealed class UIInGameShopPackageMultiple(UIWindow window) : UIInGameShopPackageWindow(window)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new("", static window => new UIInGameShopPackageMultiple(window)) { Kind = WindowKind.Dialog, Size = (618, 552) };

    [Gallery] static Locator Sample(GameDriver driver) => UIInGameShop.Pick(driver, 1).Locate<UIInGameShopPackageMultiple>();

    Rows<InGameShopProductData> _products = null!;
    ItemBanner _product = null!;

    protected override Element Arrange(Element stage, Element description, Element lists) => new Row
    {
        Gap = Theme.WideGap,
        Grow = 1,
        AlignChildren = Align.Stretch,
        Children =
        [
            new Column
            {
                Width = 252,
                Gap = Theme.Gap,
                Children =
                [
                    stage,
                    new ScrollView
                    {
                        Grow = 1,
                        Children = [_products = new(static product => new UIInGameShopProduct(product)) { IsStriped = true, Chosen = HandleProductSelect }],
                    },
                ],
            },
            new Column { Grow = 1, Gap = Theme.Gap, Children = [_product = new ItemBanner(), description, lists] },
        ],
    };

    protected override void Display(InGameShopPackageData data)
    {
        _products.Fill(data.Products);
        // The first entry exists, because Show opens this window only for two or more products.
        // Filling must come first, so that the row to select is there.
        _products.Select(data.Products[0]);
    }

    /// <summary>
    /// Updates the banner and the description together, so that both are about the selected
    /// product.
    /// </summary>
    void HandleProductSelect(InGameShopProductData product)
    {
        _product.Show(product.Item, product.Item.KindName);
        Describe(product.Item);
    }
}

/// <summary>The row of a product.</summary>
public sealed class UIInGameShopProduct : ItemRow
{
    /// <summary>
    /// The slot gets the same storage type that Describe passes for the tooltip, so both treat the
    /// item as a shop product.
    /// </summary>
    public UIInGameShopProduct(InGameShopProductData product) : base(product.Item, ShopTexts.DurationText(product.Duration)) =>
        Slot.SlotGroup = StorageType.ShopProduct;
}
