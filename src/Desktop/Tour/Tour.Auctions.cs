/*
 * Handles the two auction windows one after the other, hiding the first before it shows the second
 * and the second at the end, so that the station leaves neither open.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Ui;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Searches both auction houses, and looks at a character for sale.</summary>
    [Station(order: 185)]
    IEnumerable<Step> Auctions()
    {
        UIWindow.Open(WindowId.AuctionHouse);
        yield return Click("UIAuctionHouse/_searchButton");
        // The picture would show an empty list if it were taken before the first offer appears.
        yield return Until("offers", static () => Game.Root.All<UIAuctionHouseItem>().Count > 0);
        yield return Picture("auction");
        UIWindow.GetWindow(WindowId.AuctionHouse)!.Hide();
        UIWindow.GetWindow<UiCharacterAH>()!.Show();
        yield return Click("UiCharacterAH/_searchButton");
        yield return Click("UiCharacterAH/Listing1");
        yield return Click("UiCharacterAHInfo/Equipment");
        yield return Pause(0.5);
        yield return Picture("character-auction");
        UIWindow.GetWindow<UiCharacterAH>()!.Hide();
    }
}
