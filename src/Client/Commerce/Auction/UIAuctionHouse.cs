/*
 * Connects the auction window with the server: it registers the packet handlers, opens and closes
 * the house, and handles searches, listings, purchases and cancellations. Opening the window sends
 * a request, and the search button and list tabs stay disabled until HandleOpen sees it accepted.
 * A search takes two steps: the filters are sent first, and once they are accepted HandleSearch
 * asks for page 1, which ReadPage shows. _initialInformationRead keeps the filters from being
 * requested again, and _areResultsFresh tells whether the results tab can show what it has.
 */
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>The auction house, where players sell items to each other. The server stores the listings and checks every request.</summary>
public sealed partial class UIAuctionHouse(UIWindow window) : Panel
{
    /// <summary>A currency for prices.</summary>
    /// <param name="Charge">The fee on a sale, in percent.</param>
    public sealed record CurrencyData(Item Item, int Charge)
    {
        public ushort Id => Item.Id;
    }

    // The window's states in AUCTION_HOUSE_OPEN_CLOSE. The flag after them asks for the filters.
    const byte OPENED = 0, CLOSED = 1;

    // Results from the server
    const byte DONE = 0, SHUT = 1, NOT_NOW = 2;

    internal static readonly Caption Title = T(290, "Auction house"), SearchRefused = T(321, "The search did not work. Please wait a moment and try again.");

    internal static readonly Caption OfferGone = T(323, "This offer is no longer there.");

    static readonly Caption s_closed = T(319, "The auction house is closed right now.");
    static readonly Caption s_ownOffer = T(324, "You cannot buy what you offer yourself.");

    /// <summary>
    /// Texts by result code, one table per request. Entries with a function read more from the
    /// packet: for a purchase, 10 takes a 64-bit value and 11 the needed level. HandleBuy gives the
    /// texts for its codes 0 and 1 itself.
    /// </summary>
    static readonly ResultTexts
        s_openResults = new() { { SHUT, s_closed }, { NOT_NOW, Phrase.NotNow } },
        s_searchResults = new() { { 1, SearchRefused } },
        s_buyResults = new()
        {
            { 2, OfferGone },
            { 3, s_ownOffer },
            { 4, s_ownOffer },
            { 5, T(325, "You cannot pay this price.") },
            { 6, T(326, "Your bid is too low.") },
            { 7, T(327, "Your bid is the highest already.") },
            { 8, T(328, "Somebody else is buying this right now.") },
            { 10, static packet => UserManager.DescribeLock(packet.GetInt64()) },
            { 11, static packet => T(2484, "You need level {0} to buy here.").With(packet.GetInt32()) },
            { 12, ShopTexts.NoRoom },
        },
        s_cancelResults = new()
        {
            { 2, Phrase.UnfitItem },
            { 3, T(1169, "This is not your offer, or it has been sold.") },
            { 4, T(1171, "Somebody has bid on this item, so it stays on sale.") },
            { 5, T(1170, "This offer cannot be taken back right now.") },
            { 6, ShopTexts.NoRoom },
        };

    /// <summary>
    /// The sale tab's currency field selects by index in this list, so the two must be filled in
    /// the same order.
    /// </summary>
    List<CurrencyData> _currencyList = [];
    /// <summary>
    /// _hasSearched stays true when the window closes, so the results tab is available again after
    /// the next opening.
    /// </summary>
    bool _hasSearched, _initialInformationRead;

    /// <summary>While this is false, opening the results tab starts a new search.</summary>
    bool _areResultsFresh;

    /// <summary>
    /// Looked up on each use. It can be null, so callers skip the card in that case.
    /// </summary>
    static UIAuctionHouseItemInfo? ItemCard => UIWindow.Find<UIAuctionHouseItemInfo>();

    protected override void OnCreate()
    {
        On(PacketCode.AUCTION_HOUSE_OPEN_CLOSE, HandleOpen);
        On(PacketCode.AUCTION_HOUSE_SEARCH, HandleSearch);
        // Both kinds of listing go through ReadPage, which needs the tab to know whether the page
        // is still wanted.
        On(PacketCode.AUCTION_HOUSE_SEARCH_LIST_NEW, packet => ReadPage(_searchListTab, _searchList, packet));
        On(PacketCode.AUCTION_HOUSE_SELL_LIST, packet => ReadPage(_sellListTab, _sellList, packet));
        On(PacketCode.AUCTION_HOUSE_BUY, HandleBuy);
        On(PacketCode.AUCTION_HOUSE_CANCEL, static packet => s_cancelResults.Show(packet));
        On(PacketCode.AUCTION_HOUSE_UPDATE, HandleItemUpdate);
        On(PacketCode.AUCTION_HOUSE_NOTIFICATION, HandleNotification);
        On(PacketCode.AUCTION_HOUSE_CURRENCY_LIST, HandleCurrencyList);
        Listen(window.OnStateChangeEvent, HandleWindowState);
        WhenFundsChange(window, () => _searchList.Rows.Refresh());
        if (UIWindow.GetWindow<UIAuctionHouseItemInfo>() is { } card) WhenClosed(card, HandleCardClosed);
        // These two use controls that Layout assigns, so Layout must have run by now.
        CreateFilters();
        CreateSale();
    }

    void HandleWindowState(bool isOpen)
    {
        if (!isOpen)
        {
            // The flag is true for as long as the filters have not been received, on closing as
            // well as on opening.
            OutPacket.Create(PacketCode.AUCTION_HOUSE_OPEN_CLOSE).AddUInt8(CLOSED).AddBool(!_initialInformationRead).Send();
            return;
        }
        _searchTab.Value = true;
        // All of these wait for the server's answer in HandleOpen. Results from an earlier visit
        // count as stale, so opening their tab searches again.
        _searchButton.Interactable = _searchListTab.Interactable = _sellListTab.Interactable = _areResultsFresh = false;
        SendRequest(PacketCode.AUCTION_HOUSE_OPEN_CLOSE, packet => packet.AddUInt8(OPENED).AddBool(!_initialInformationRead));
    }

    void HandleOpen(InPacket packet)
    {
        // The player may have closed the window before the answer came.
        if (!window.IsOpen) return;
        var result = s_openResults.Show(packet);
        // A refusal closes the window, and Show has already dealt with the result code by then.
        if (result is SHUT or NOT_NOW) window.Hide();
        if (result != DONE) return;
        _searchButton.Interactable = true;
        // Without a search there is nothing to show, so this tab waits for the first one.
        _searchListTab.Interactable = _hasSearched;
        _sellListTab.Interactable = true;
        // This flag tells whether the filters follow in the packet.
        if (!packet.GetBool()) return;
        // Set only when the filters have arrived. If the window was closed before the first
        // answer, the next opening asks for them again.
        _initialInformationRead = true;
        ReadFilters(packet);
    }

    void HandleTabChange()
    {
        // Tab changes with the window closed must not send requests.
        if (!window.IsOpen) return;
        ItemCard?.HandleDisplay(null);
        PopUp.Withdraw(_saleMessage);
        // Each tab loads its content when it is opened. Results are kept while they are fresh, but
        // the player's own offers are requested every time.
        if (_searchListTab.Value && !_areResultsFresh) HandleClickSearch();
        else if (_inventoryTab.Value) BeginSale();
        else if (_sellListTab.Value)
        {
            _sellList.Clear();
            SendSellListPage(1);
        }
    }

    void HandleCurrencyList(InPacket packet)
    {
        // The packet has no count: pairs of an item and its charge are read until it ends.
        _currencyList = packet.ReadToEnd(static p => new CurrencyData(p.GetItem(), p.GetInt32()));
        _currencyFilter.Fill(_currencyList.Select(static currency => new FilterTile.Choice(currency.Id, currency.Id, LanguageFile.ItemName)));
        BuildInventoryCurrencySelectField();
    }

    // Search results and own listings

    void HandleClickSearch()
    {
        // The flag has to be set before the tab is selected below. Otherwise HandleTabChange would
        // find stale results and call this method again.
        _hasSearched = _areResultsFresh = _searchListTab.Interactable = true;
        // The old results go at once, so they are not taken for those of the new filters.
        _searchList.Clear();
        SendRequest(PacketCode.AUCTION_HOUSE_SEARCH, WriteFilters);
        _searchListTab.Value = true;
    }

    void HandleSearch(InPacket packet)
    {
        // After a refusal the results are stale, so the next opening of the tab tries again. The
        // rows themselves are requested separately, page by page.
        _areResultsFresh = s_searchResults.CheckResult(packet);
        if (_areResultsFresh) SendSearchListPage(1);
    }

    /// <summary>
    /// The answer has a different packet code from the request, so it is named here.
    /// SendSellListPage needs no such argument, as its answer has the same code.
    /// </summary>
    void SendSearchListPage(int page) =>
        SendRequest(PacketCode.AUCTION_HOUSE_SEARCH_LIST, packet => packet.AddInt32(page), answers: PacketCode.AUCTION_HOUSE_SEARCH_LIST_NEW);

    void SendSellListPage(int page) => SendRequest(PacketCode.AUCTION_HOUSE_SELL_LIST, packet => packet.AddInt32(page));

    void ReadPage(Tab tab, ListingPage<AuctionListing> list, InPacket packet)
    {
        if (!window.IsOpen) return;
        // Listings count as the player's own if they are read into _sellList.
        if (tab.Value) list.Read(packet, record => AuctionListing.Read(record, isOwn: list == _sellList));
        // Results that arrive while another tab is open are discarded, so the results tab has to search again.
        else if (tab == _searchListTab) _areResultsFresh = false;
    }

    /// <summary>
    /// The listing was just chosen in these rows, so its row is expected to exist.
    /// </summary>
    static void ShowCard(Rows<AuctionListing> rows, AuctionListing listing) =>
        ItemCard?.HandleOpen(rows.FindRow<UIAuctionHouseItem>(listing.Id)!.Slot, listing);

    void HandleCardClosed()
    {
        // The card may have been opened from either list, so both are deselected.
        _searchList.Rows.Select(null);
        _sellList.Rows.Select(null);
        // The closing card deselects its slot, which may be that of the chosen item. ShowSale selects it again.
        if (_inventoryTab.Value) Later(0, ShowSale);
    }

    void HandleItemUpdate(InPacket packet)
    {
        const byte NEW_BID = 0;

        var type = packet.GetUInt8();
        var id = packet.GetUInt32();
        // A new bid leaves the offer on sale. With any other type it goes from the card and both
        // lists, since the same ID can be in the results and among the player's own offers.
        if (!window.IsOpen || type == NEW_BID) return;
        ItemCard?.HandleItemRemove(id);
        _searchList.Remove(id);
        _sellList.Remove(id);
    }

    // Buying and cancelling

    /// <summary>Buys at the full price. The protocol also has bids, but this window places none.</summary>
    internal void SendBuy(uint id)
    {
        const long NO_BID = 0;
        SendRequest(PacketCode.AUCTION_HOUSE_BUY, packet => packet.AddUInt32(id).AddInt64(NO_BID));
    }

    internal void SendCancel(uint id) => SendRequest(PacketCode.AUCTION_HOUSE_CANCEL, packet => packet.AddUInt32(id));

    /// <summary>
    /// Both successes, a purchase and a placed bid, have their own message here. The refusals get
    /// their texts from s_buyResults.
    /// </summary>
    static void HandleBuy(InPacket packet)
    {
        const byte BID_PLACED = 1;

        var result = s_buyResults.Show(packet);
        if (result == DONE) PopUp.Show(Title, T(1903, "It is yours."));
        else if (result == BID_PLACED) PopUp.Show(Title, T(322, "Your bid has been placed."));
    }

    static void HandleNotification(InPacket packet)
    {
        // Types without a text, such as 1, give an empty caption, and the method then ends without
        // a message.
        var text = packet.GetUInt8() switch
        {
            0 => T(1176, "One of your items has found a buyer."),
            2 => T(1173, "You have won an auction."),
            3 => T(1172, "Somebody has outbid you."),
            4 => T(1174, "One of your offers has ended without a buyer."),
            5 => T(1175, "One of your offers was taken off sale."),
            _ => default,
        };
        if (text.IsEmpty) return;
        ChatManager.AddEventMessage(text);
        // The text is shown a second time as a whisper from the auction house, in addition to the
        // event message.
        ChatManager.Instance.AddMessage(ChatType.Whisper, Title, text, ItemColorType.GetColor(ItemColorType.LEVEL), ChatManager.SENT_TO_ME);
    }
}
