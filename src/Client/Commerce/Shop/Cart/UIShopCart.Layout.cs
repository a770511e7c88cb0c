/*
 * Lays out the cart window: a scrolling list of lines, a warning about changed prices, and a
 * footer with the total and the buttons to clear and to check out. Layout keeps the controls that
 * change later in fields, which the class's packet handlers then fill. A row reports typing and
 * quantity changes through the callbacks it is given, so it sends nothing itself.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UIShopCart
{
    /// <summary>
    /// Also the width that ShowLines restores once no line reaches WIDE_TOTAL.
    /// </summary>
    const float WIDTH = 618;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UIShopCart(window)) { Kind = WindowKind.Dialog, Size = (WIDTH, 552) };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        UIInGameShop.Visit(driver).Driver.Command("sale").Click("UiShopCartButton");
        return driver.Locate<UIShopCart>();
    }

    /// <summary>
    /// Layout assigns these controls, so they are null until it has run.
    /// </summary>
    Rows<CartShopItem> _lines = null!;
    Remark _disclaimer = null!;
    ShopPrice _total = null!;
    Button _clearButton = null!, _purchaseButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            new ScrollView
            {
                // The key must stay the package ID, because HandleCartItemUpdate looks a line up
                // by the ID in the packet.
                Grow = 1,
                Children = [_lines = new(_ => new UICartShopItem(SendView, ShowTyped, SendQuantity)) { Gap = Theme.Gap, Key = static line => line.PackageId }],
            },
            _disclaimer = new Remark(Icon.Warn, T(2713, "A price or an offer has changed since you chose it.")) { Color = Theme.Bad, Visible = false },
            new Footer(
                _clearButton = new Button(T("Clear")) { Kind = ButtonKind.Danger, Clicked = () => Send(PacketCode.IN_GAME_SHOP_CART_CLEAR) },
                new Spacer(),
                new Label(T("Total")) { Look = Look.Quiet },
                _total = new ShopPrice(Look.Large),
                _purchaseButton = new Button(T("Check out")) { Kind = ButtonKind.Primary, Large = true, Clicked = HandleClickCartPurchase }),
        ],
    };
}
