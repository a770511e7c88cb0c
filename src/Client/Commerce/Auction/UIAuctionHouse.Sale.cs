/*
 * Runs the sale tab, from the list of items that can be auctioned to the request and its answer.
 * ShowSale is the centre: changes of inventory, language or choice lead to it, and it rebuilds the
 * list, checks the chosen item again and refreshes the button. HandleClickSell asks the player to
 * confirm, and SendSale then compares the item and the currency once more, because both can change
 * while the question is open. _chosen is the item on the stage, and _lastSold is the one most
 * recently sent to the server.
 */
using System.Globalization;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

// The tab for selling an item.
partial class UIAuctionHouse
{
    /// <summary>
    /// The slots on one page, in rows of 4. With 21 items there is a second page.
    /// </summary>
    const int INVENTORY_SLOT_AMOUNT = 20;

    /// <summary>The possible durations of a sale, in seconds. The server receives the index.</summary>
    public static IReadOnlyList<int> SaleDurations { get; } = [12 * HOUR, DAY, 2 * DAY];

    internal static readonly Caption SellText = T("Put up for sale"), AcceptText = T(608, Phrase.Accept);

    /// <summary>
    /// Texts by the server's result code. Codes 14 and 15 read the number for their text from the
    /// rest of the packet. DONE and 12 are missing because HandleSell answers them itself.
    /// </summary>
    static readonly ResultTexts s_sellResults = new()
    {
        { 1, s_closed },
        { 2, T(1166, "This item cannot be auctioned.") },
        { 3, T(1167, "The house does not take this price.") },
        { 4, T(1168, "You have as many offers as the house allows.") },
        { 5, Phrase.WrongItem },
        { 6, Phrase.UnfitItem },
        { 7, Phrase.UnfitItem },
        { 8, Phrase.UnfitItem },
        { 9, T(1306, "An item with a time limit cannot be sold here.") },
        { 11, T(1541, "You cannot pay the fee.") },
        { 13, T(2451, "The house does not take this currency for this item.") },
        { 14, static packet => T(2485, "You need level {0} to sell here.").With(packet.GetInt32()) },
        { 15, static packet => T(2923, "You can have at most {0} offers at a time.").With(packet.GetInt32()) },
    };

    /// <summary>
    /// _lastSold outlives a change of tab: the answer needs it to release the item, and the next
    /// sale compares its item with it.
    /// </summary>
    StorageItem? _chosen, _lastSold;

    /// <summary>The message box about the last sale. A change of tab closes it, because the item may have been sold by then.</summary>
    PopUpData? _saleMessage;

    /// <summary>
    /// The <see cref="StorageItem.Identity"/> of each item that was listed since the tab was opened. New items are appended and moved ones
    /// keep their position, so that the list does not shift under the pointer.
    /// </summary>
    List<object> _listed = [];

    /// <summary>
    /// Text that is no number or does not fit a long counts as 0, and so does a negative number. An
    /// empty field is therefore a price of 0, which cannot be offered.
    /// </summary>
    long Price => long.TryParse(_priceInput.Text, CultureInfo.InvariantCulture, out var price) ? Math.Max(0, price) : 0;
    /// <summary>
    /// Null while nothing is selected, because the index is -1 then.
    /// </summary>
    CurrencyData? Currency => _currencyList.ElementAtOrDefault(_currencyField.Selected);

    void CreateSale()
    {
        On(PacketCode.AUCTION_HOUSE_SELL, HandleSell);
        Listen(InventoryManager.Instance.OnItemChange, ShowSale);
        Listen(InventoryManager.Instance.OnUpdateItems, ShowSale);
        Listen(InventoryManager.Instance.OnItemBusy, (_, _) => ShowSale());
        Listen(LanguageManager.OnChangeLanguage, HandleLanguageChange);
    }

    /// <summary>
    /// Rebuilding the field translates the currency names but also drops the selected currency.
    /// ShowSale then rewrites the names and durations.
    /// </summary>
    void HandleLanguageChange()
    {
        BuildInventoryCurrencySelectField();
        ShowSale();
    }

    /// <summary>Enables or disables the choice of a duration. While it is disabled, the longest one applies.</summary>
    void AllowDurations(bool isAllowed)
    {
        // The tile stays ticked although it is disabled, so HandleClickSell still finds its index:
        // 2, for two days.
        if (!isAllowed) _durations[^1].Value = true;
        _durationBlock.SetState(isAllowed);
        _durationHint.Visible = !isAllowed;
    }

    void BuildInventoryCurrencySelectField()
    {
        // The old index could stand for another currency in the new list, so the selection is
        // dropped first. The silent call skips the Changed handler, hence the explicit update at
        // the end.
        _currencyField.SetSilently(-1);
        _currencyField.SetData([.. _currencyList.Select(static currency => currency.Item)]);
        UpdateSellButtonState();
    }

    /// <summary>
    /// Starts the tab afresh on each visit: no chosen item, the first page, no price, and a list in
    /// the inventory's own order again.
    /// </summary>
    void BeginSale()
    {
        _chosen = null;
        _listed = [];
        _inventoryPage.SetSilently(1);
        ForgetPrice();
        ShowSale();
        // ShowSale clears this text, so it is set afterwards. The zeros fill placeholders that a server's own text may have.
        _feeText.Title.Caption = T(1540, "The price decides the fee.", 0, 0);
    }

    /// <summary>
    /// Both changes are silent, so UpdateSellButtonState has to run afterwards, as it does at the
    /// end of ShowSale.
    /// </summary>
    void ForgetPrice()
    {
        _priceInput.SetTextSilently("0");
        _currencyField.SetSilently(-1);
    }

    /// <summary>
    /// Null deselects. ShowSale checks the new choice at once and drops it if the item cannot be
    /// sold here.
    /// </summary>
    void Choose(StorageItem? held)
    {
        _chosen = held;
        ShowSale();
    }

    /// <summary>Selects the item of an item card. Keeps the entered price only if the last sold item had the same ID and amount.</summary>
    internal void HandleSell(StorageItem held)
    {
        // Items outside the inventory, empty places and items that are not available are ignored.
        if (held is not { StorageId: StorageType.Inventory, Item: { } item } || !held.IsAvailable()) return;
        // After a sale of 5 potions the price stays for another 5 of the same ID, but it is
        // cleared for 10.
        if (_lastSold?.Item is not { } last || (last.Id, last.Durability) != (item.Id, item.Durability)) ForgetPrice();
        Choose(held);
    }

    /// <summary>Refreshes the list and the chosen item, which is deselected if it has left the inventory.</summary>
    void ShowSale()
    {
        // Inventory events also arrive while the tab is hidden. Nothing is lost by ignoring them,
        // since BeginSale rebuilds the list when the tab opens.
        if (!window.IsOpen || !_inventoryTab.Value) return;
        var sellable = StorageManager.HeldIn(StorageType.Inventory).Where(static held => held.Item!.HasChainedId(ItemChainedFlag.AUCTION)).ToList();
        // Union keeps the known order and appends what is new: with A, B, C listed and C, A, D in
        // the bag, it gives A, B, C, D.
        _listed = [.. _listed.Union(sellable.Select(static held => held.Identity))];
        // In that example the player sees A, C, D. B remains in _listed, so it would return to its
        // old position.
        sellable = [.. sellable.OrderBy(held => _listed.IndexOf(held.Identity))];
        // The choice is looked up in the new list, so an item that is no longer current or no
        // longer sellable becomes null. This must come before ShowItems, which marks the slot of
        // _chosen.
        _chosen = _chosen?.IsCurrent() == true ? sellable.Find(_chosen.IsAt) : null;
        if (sellable.Count == 0) ForgetPrice();
        ShowItems(sellable);
        ShowChosen();
        UpdateSellButtonState();
    }

    void ShowItems(List<StorageItem> items)
    {
        // The page data has to be set before Slice, which cuts the list by it.
        _inventoryPage.SetPageData(items.Count, INVENTORY_SLOT_AMOUNT, _inventoryPage.Page);
        var onPage = _inventoryPage.Slice(items).ToList();
        // Slots beyond the last item are given null and emptied: with 23 items, page 2 fills 3
        // slots and clears 17.
        foreach (var (place, slot) in _inventorySlots.Index())
        {
            ShowHeld(slot, onPage.ElementAtOrDefault(place));
            // Without a chosen item SlotId is null, which equals no slot number.
            slot.IsSelected = slot.IsAssigned && slot.RealSlot == _chosen?.SlotId;
        }
        _nothingToSell.Visible = items.Count == 0;
        _inventoryList.SetState(items.Count > 0);
    }

    void ShowChosen()
    {
        ShowHeld(_inventorySlot, _chosen);
        _stage.Glow = _chosen?.Item?.ThemedNameColor ?? default;
        _stage.HasRays = _chosen is not null;
        _nameText.Caption = _chosen?.Item is { } item ? Describe(item) : T("Choose an item on the left.");
        // Written on each call and not just when the labels are built, so that a change of
        // language reaches them.
        foreach (var (place, text) in _durationTexts.Index()) text.Text = MyUtil.SecToString(SaleDurations[place], seconds: false);
        _sellBlock.SetState(_chosen is not null);
    }

    /// <summary>
    /// Points the slot at a place in storage and then redraws it from there, so group and number
    /// must be set first. Null gives no storage and slot -1.
    /// </summary>
    static void ShowHeld(UIItemSlot slot, StorageItem? held)
    {
        slot.SlotGroup = held?.StorageId ?? StorageType.None;
        slot.RealSlot = held?.SlotId ?? -1;
        slot.ShowStored();
    }

    /// <summary>
    /// Gives up to three lines: name, attributes and number of pieces. Empty ones are left out, so
    /// an item without a count has no blank line.
    /// </summary>
    static string Describe(Item item)
    {
        var count = item.BuildTargetText(isDurability: false, isSingleStack: false);
        string pieces = count == "" ? "" : T(1198, "{0} pieces", count);
        string[] lines = [$"<b>{Item.GetItemNameWithColor(item)}</b>", item.BuildAttributesPreview(), pieces];
        return string.Join('\n', lines.Where(static line => line != ""));
    }

    /// <summary>
    /// Tidies the number once editing ends, so 007 becomes 7. Empty text is left alone and still
    /// counts as 0.
    /// </summary>
    void HandleBuyInputChange(string text)
    {
        if (text != "") _priceInput.SetTextSilently(Price.ToString(CultureInfo.InvariantCulture));
        UpdateSellButtonState();
    }

    void UpdateSellButtonState()
    {
        var currency = Currency;
        var price = Price;
        // A sale needs a currency, a price above 0 and an item. Past the return below, the
        // currency is therefore not null.
        var isReady = currency is not null && price > 0 && _chosen is not null;
        _priceInput.SetState(currency is not null);
        _sellButton.Interactable = isReady;
        _proceedsLine.Visible = isReady;
        // The fee is cleared before the early return, so that no old fee stays beside an
        // unfinished offer.
        _feeText.Title.Caption = default;
        _feeText.Value = default;
        if (!isReady) return;
        var fee = AuctionFee.Of(price, currency!.Charge);
        if (currency.Charge > 0)
        {
            _feeText.Title.Caption = T(2517, "Fee, {0} %", currency.Charge);
            _feeText.Value = CurrencyConverter.ConvertToString(fee);
        }
        // The player receives the price less the fee: a fee of 30 on 1000 leaves 970.
        _proceeds.SetPrice(currency.Item, price - fee);
    }

    void HandleClickSell()
    {
        if (_chosen is not { Item: { } item } held || !held.IsAvailable() || Currency is not { } currency) return;
        // Price and duration are read once, before the question. The sale then sends what the
        // player was asked about, even if the fields change meanwhile.
        var price = Price;
        var duration = (byte)Array.FindIndex(_durations, static toggle => toggle.Value);
        if (price <= 0) PopUp.ShowError(T(612, "Please enter a price above 0."));
        else if (item.Id == currency.Id) PopUp.ShowError(T(2924, "An item cannot be sold for more of itself. Please choose another currency."));
        else Confirm(new PopUpData
        {
            TypePopUp = PopUpType.CHECKBOX, Title = Title, Content = DescribeSale(item, currency, price), Accept = AcceptText, Cancel = ShopTexts.Cancel,
            OnAccept = () => SendSale(held, currency, price, duration),
        });
    }

    static Caption DescribeSale(Item item, CurrencyData currency, long price)
    {
        var fee = AuctionFee.Of(price, currency.Charge);
        var name = Item.GetItemNameWithColor(item);
        var money = Item.GetNameSimple(currency.Item);
        var charge = currency.Charge;
        var asked = CurrencyConverter.ConvertToString(price);
        var left = CurrencyConverter.ConvertToString(price - fee);
        // Stackable items are offered with their amount, which is in Durability. The second
        // sentence depends on the computed fee and not on the percentage, so a fee of 0 gets the
        // short question.
        return (item.IsStackable, HasFee: fee > 0) switch
        {
            (true, false) => T(2574, "Do you want to offer {1} × {0} for {2} {3} in all?", name, item.Durability, asked, money),
            (false, false) => T(2942, "Do you want to offer {0} for {1} {2}?", name, asked, money),
            (true, true) => T(2575, "Do you want to offer {1} × {0} for {2} {3} in all?<br>After the fee of {4} % you receive {5} {6}.",
                name, item.Durability, asked, money, charge, left, money),
            _ => T(2943, "Do you want to offer {0} for {1} {2}?<br>After the fee of {3} % you receive {4} {5}.", name, asked, money, charge, left, money),
        };
    }

    /// <summary>Sends the sale, unless the item or the currency has changed since the question: the price of 5 potions is wrong for 10.</summary>
    void SendSale(StorageItem held, CurrencyData currency, long price, byte duration)
    {
        // Compared by ID and charge, because a new currency list brings new records. A charge that
        // went from 1 to 2 also stops the sale, since the question named the old fee.
        if (!_currencyList.Exists(other => (other.Id, other.Charge) == (currency.Id, currency.Charge)))
            PopUp.ShowError(T(610, "Please choose the currency again."));
        else if (StorageManager.GetItem(held) != held.Item || !held.Reserve())
            PopUp.ShowError(T("The item has changed meanwhile. Nothing was put up for sale."));
        else
        {
            // The item has been reserved by the check above. HandleSell releases it through this
            // field when the answer arrives.
            _lastSold = held;
            SendRequest(PacketCode.AUCTION_HOUSE_SELL, packet => packet.AddUInt8((byte)held.SlotId).AddUInt16(currency.Id).AddInt64(price).AddUInt8(duration));
        }
    }

    void HandleSell(InPacket packet)
    {
        const byte ITEMS_LOCKED = 12;

        // Released whatever the result is, so that a refused item can be used again.
        StorageManager.SetBusy(_lastSold, false);
        var result = s_sellResults.Show(packet);
        // Here the packet goes on with the duration in seconds, while for ITEMS_LOCKED it goes on
        // with the value that DescribeLock turns into text.
        if (result == DONE) ShowSaleMessage(T(1866, "Your item is on sale for {0}.", MyUtil.SecToString(packet.GetInt64(), seconds: false)));
        else if (result == ITEMS_LOCKED) PopUp.Show(Phrase.PleaseNote, UserManager.DescribeLock(packet.GetInt64()));
    }

    void ShowSaleMessage(Caption text)
    {
        // Only the newest message is remembered, so the previous one is withdrawn before its
        // reference is lost.
        PopUp.Withdraw(_saleMessage);
        PopUp.Show(_saleMessage = new PopUpData { Title = Title, Content = text });
    }
}
