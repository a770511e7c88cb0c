/*
 * Sends requests to buy a package or add it to the cart, and applies the server's answers to the
 * shop. ListenToPurchases, called once from OnCreate, connects packets and channels to the
 * handlers. Most handlers read an id, then update the loaded tile or special button of that
 * package, if there is one. The packets have no field names, so each handler must read the values
 * in the order in which they were written.
 */
namespace Talveria.Client.Commerce;

// The player's requests about a package, and the server's answers.
partial class UIInGameShop
{
    /// <summary>
    /// These two results have no entry in s_buyTexts, because HandleBuy reads more data for them
    /// and chooses the pop-up itself.
    /// </summary>
    const byte BOUGHT = 0, CANNOT_PAY = 4;

    static readonly ResultTexts s_buyTexts = new()
    {
        { 1, T(345, Phrase.Failed) },
        { 2, T(346, Phrase.NotForSale) },
        { 3, T(347, "This offer has changed. Please look at it again.") },
        { 5, ShopTexts.NoRoom },
        { 6, T(1346, "You cannot buy any more of this.") },
    };

    static readonly ResultTexts s_cartTexts = new()
    {
        { 1, T(2705, Phrase.NotForSale) },
        { 2, T(2706, "Your cart cannot hold more of this.") },
        { 3, T(2712, "A cart is paid in one currency. Check out or clear it first.") },
    };

    void ListenToPurchases()
    {
        On(PacketCode.IN_GAME_SHOP_BUY, HandleBuy);
        On(PacketCode.IN_GAME_SHOP_PACKAGE_SELECT, HandlePackageSelect);
        On(PacketCode.IN_GAME_SHOP_PACKAGE_FAVOURITE, HandlePackageFavourite);
        On(PacketCode.IN_GAME_SHOP_PACKAGE_WISH_LIST, HandlePackageWish);
        On(PacketCode.IN_GAME_SHOP_CART_ADD_PACKAGE, static packet => s_cartTexts.Show(packet));
        // The second flag is read only after a success. If it is set, the page is loaded again.
        On(PacketCode.IN_GAME_SHOP_CART_PURCHASE, packet => { if (window.IsOpen && packet.GetSuccess() && packet.GetBool()) SendShownPage(); });
        Listen(Channels.InGameShopAddToCart, id => SendRequest(PacketCode.IN_GAME_SHOP_CART_ADD_PACKAGE, packet => packet.AddUInt32(id)));
        // The second code only ends the waiting state.
        Listen(Channels.InGameShopPurchase, id => SendRequest(PacketCode.IN_GAME_SHOP_BUY, packet => packet.AddUInt32(id),
            answers: [PacketCode.IN_GAME_SHOP_BUY, PacketCode.IN_GAME_SHOP_SPECIAL_BUY]));
    }

    /// <summary>
    /// Null if the package has no tile on the loaded page, for example after a page change, in a
    /// special section or in a closed shop. Callers must allow for that.
    /// </summary>
    UIInGameShopPackage? TileOf(uint id) => _packages.FindRow<UIInGameShopPackage>(id);

    void HandlePackageSelect(InGameShopPackageData package) => UIInGameShopPackageWindow.Show(package, this);

    void HandlePackageSelect(InPacket packet)
    {
        if (!packet.GetSuccess()) PopUp.ShowError(T(2717, Phrase.NotForSale));
        else UIInGameShopPackageWindow.Show(new(packet), this, hasActions: packet.GetBool(), hasLists: packet.GetBool());
    }

    void HandlePackageFavourite(InPacket packet)
    {
        var id = packet.GetUInt32();
        var state = packet.GetBool();
        TileOf(id)?.SetFavouriteState(state);
        // A special button gets no call to redraw. Its data changes, and a later click passes that
        // data to the package window.
        _specialButtons.Find(id)?.Package.IsInFavouriteList = state;
    }

    void HandlePackageWish(InPacket packet)
    {
        var id = packet.GetUInt32();
        var state = packet.GetBool();
        TileOf(id)?.SetWishListState(state);
        _specialButtons.Find(id)?.Package.IsInWishList = state;
    }

    void HandleBuy(InPacket packet)
    {
        switch (s_buyTexts.Show(packet))
        {
            case BOUGHT:
                var id = packet.GetUInt32();
                // The limit comes before the bought amount in the packet, but after it in
                // UpdateAmount.
                var limit = packet.GetInt32();
                var bought = packet.GetInt32();
                TileOf(id)?.UpdateAmount(bought, limit);
                PopUp.Show(ShopTexts.Bought);
                break;
            case CANNOT_PAY:
                var canTopUp = packet.GetBool();
                // The missing amount is read only if the player can top up.
                if (canTopUp) ShopTexts.OfferTopUp(ShopTexts.Shop, packet.GetInt32());
                else PopUp.ShowError(T(2357, "You do not have enough to pay for this."));
                break;
        }
    }
}
