/*
 * Follows a package from the shop's list through the cart into the shop's own inventory and from
 * there into the bag, then visits the top-up page. The count on the inventory button tells when
 * the purchase and the transfer are complete.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Ui;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Buys a package, moves it into the bag, and looks at the top-ups.</summary>
    [Station(order: 180)]
    IEnumerable<Step> Shop()
    {
        yield return Say("#talverians 2000");
        yield return Click("UpperButtonsDock/Shop");
        // The banner's image arrives later than the window, and the picture should include it.
        yield return Until("the banner", static () => Screen.Find<Picture>("ShopBanner/_bannerImage")?.Sprite is not null);
        yield return Pause(0.5);
        yield return Picture("shop");
        yield return Click("UIInGameShop/_packages/7");
        yield return Click("UIInGameShopPackageSingle/_cartButton");
        yield return Click("UiShopCartButton");
        yield return Pause(0.5);
        yield return Picture("cart");
        yield return Click("UIShopCart/_purchaseButton");
        yield return Click("UIPopUpManager/_accept");
        // The exact count requires that the shop's inventory was empty before. Taking the item out
        // below restores that for another tour.
        yield return Until("the purchase", static () => Screen.Find<Button>("UIShopInventoryButton")?.Count == 1);
        // The same button that confirmed the purchase now closes the message about its result.
        yield return Click("UIPopUpManager/_accept");
        yield return Click("UIShopInventoryButton");
        yield return Click("UIShopInventory/take");
        yield return Click("UIPopUpManager/_accept");
        yield return Until("the item in the bag", static () => Screen.Find<Button>("UIShopInventoryButton")?.Count == 0);
        yield return Click("UIPopUpManager/_accept");
        yield return Press(Key.Escape);
        yield return Click("UIInGameShop/_topUpButton");
        yield return Pause(0.5);
        yield return Picture("top-up");
        yield return Press(Key.Escape);
        // One Escape leaves the top-up page, the other the shop.
        yield return Press(Key.Escape);
        yield return Until("the shop to close", static () => UIWindow.GetWindow<UIInGameShop>() is { IsOpen: false });
    }
}
