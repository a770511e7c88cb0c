/*
 * Shows one item with the buttons that fit its origin. HandleOpen stores the listing before it
 * passes the slot on, because Display tells three cases apart by _listing: null is an item from
 * the inventory, a listing with a seller is an offer, and one without a seller is the player's
 * own. The buttons send their requests through the auction house window, and HandleItemRemove
 * closes the card when its listing is gone.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The item card of the auction house. Its buttons buy a listing, cancel an own one, or sell an item from the inventory.</summary>
public sealed class UIAuctionHouseItemInfo(UIWindow window) : UICommonItemInfo(window, StorageType.AuctionHouseBuy)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Card() => new(T("Item"), static window => new UIAuctionHouseItemInfo(window))
    {
        WindowId = WindowId.AuctionHouseItemInfo, Kind = WindowKind.ItemCard,
    };

    PriceTag _price = null!;
    Button _buyButton = null!, _cancelButton = null!, _sellButton = null!;
    AuctionListing? _listing;

    /// <summary>
    /// Looked up at each use. If it is null, the buttons send nothing and only hide the card.
    /// </summary>
    static UIAuctionHouse? House => UIWindow.Find<UIAuctionHouse>();

    protected override Element[] Extras() =>
    [
        _price = new PriceTag(),
        _buyButton = MakeAction(T("Buy"), Icon.Gavel, HandleClickBuy, ButtonKind.Primary),
        _cancelButton = MakeAction(default, Icon.Download, HandleClickCancel),
        _sellButton = MakeAction(T("Sell"), Icon.Tag, HandleClickSell, ButtonKind.Primary),
    ];

    protected override void OnCreate()
    {
        base.OnCreate();
        WhenFundsChange(Window, ShowPrice);
    }

    /// <param name="listing">Null for an item from the inventory.</param>
    public void HandleOpen(UIItemSlot slot, AuctionListing? listing)
    {
        _listing = listing;
        HandleDisplay(slot);
    }

    public void HandleItemRemove(uint id)
    {
        // Without a listing the compared ID is null, which equals no number, so a card for an
        // inventory item stays open and Seller is read below only when a listing exists.
        if (!Window.IsOpen || _listing?.Id != id) return;
        Window.Hide();
        // For the player's own listings, the server sends a notification.
        if (_listing.Seller is not null) PopUp.ShowError(UIAuctionHouse.OfferGone);
    }

    protected override void Display(UIItemSlot slot)
    {
        var isOffer = _listing is { Seller: not null };
        var isOwn = _listing is { Seller: null };
        // An offer counts as running whatever its state. An own listing that has ended does not,
        // so its price is hidden and its button collects the item.
        var isRunning = isOffer || _listing is { State: AuctionListing.WAITING or AuctionListing.ON_SALE };
        SetItemPriceState(false);
        _price.Visible = isRunning;
        ShowPrice();
        _buyButton.Visible = isOffer;
        _cancelButton.Visible = isOwn;
        _sellButton.Visible = _listing is null;
        _cancelButton.Caption = isRunning ? T(332, "Take off sale") : T(2922, "Collect the item");
    }

    /// <summary>Shows the price, and whether the player can pay it.</summary>
    void ShowPrice()
    {
        // Only an offer is checked against the player's funds. For an inventory item neither
        // branch runs, and Display has hidden the price.
        if (_listing is { Seller: not null } offer) _buyButton.Interactable = _price.Show(offer.Currency, offer.Price);
        else if (_listing is { } own) _price.Show(own.Currency, own.Price, canPay: true);
    }

    void HandleClickBuy()
    {
        // Held in a local variable, because HandleOpen can replace _listing while the question is
        // still open.
        var listing = _listing!;
        var question = T(1853, "Do you want to buy {0} for {1}?", Item.GetNameFull(listing.Item, loot: true), listing.PriceText);
        Confirm(UIAuctionHouse.Title, question, () =>
        {
            Window.Hide();
            House?.SendBuy(listing.Id);
        }, acceptText: T("Buy"), findIssue: () => CheckFunds((listing.Currency.Id, listing.Price)).Or(CheckInventorySpace(listing.Item)));
    }

    void HandleClickCancel()
    {
        Window.Hide();
        House?.SendCancel(_listing!.Id);
    }

    void HandleClickSell()
    {
        House?.HandleSell(Held);
        Window.Hide();
    }
}
