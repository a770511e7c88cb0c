/*
 * Trades with a merchant by sending requests and showing what the server answers. OnCreate
 * connects the packet handlers; opening the window resets it, and the merchant's list then fills
 * the wares and reveals the buy-back tab and the footer. Buying and buying back each hold off
 * while their own list waits for an answer. The buy-back list is requested when its page is shown,
 * and again after a sale answer while that page is on.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>A merchant's window beside the inventory, for buying, selling, buying back and repairing.</summary>
public sealed partial class UIVendor(UIWindow window) : Panel
{
    /// <summary>The id with which the server opens this window.</summary>
    const ushort NPC_WINDOW = 1;
    const int ITEMS = 0, BUYBACK = 1;

    static readonly ResultTexts s_buyTexts = new()
    {
        { 1, T(995, Phrase.NotForSale) },
        { 2, T(992, Phrase.BagFull) },
        { 3, T(993, Phrase.NoCoins) },
        { 4, T(994, Phrase.TooFar) },
    };
    /// <summary>
    /// Code 3 is followed by eight more bytes that describe the lock, so its text is made from the
    /// packet.
    /// </summary>
    static readonly ResultTexts s_sellTexts = new() { { 3, static packet => UserManager.DescribeLock(packet.GetInt64()) } };

    static readonly ResultTexts s_buybackTexts = new()
    {
        { 1, T(478, Phrase.NotForSale) },
        { 2, T(479, Phrase.BagFull) },
        { 3, T(480, Phrase.NoCoins) },
    };

    /// <summary>The ware of the last purchase request.</summary>
    Ware? _lastAsked;

    protected override void OnCreate()
    {
        // Needs the tabs that Layout creates.
        _buybackTab = _tabs[BUYBACK];
        On(PacketCode.NPC_ITEM_LIST, HandleNpcItemList);
        On(PacketCode.NPC_ITEM_BUY, HandleNpcItemBuy);
        On(PacketCode.NPC_ITEM_SELL, HandleNpcItemSell);
        On(PacketCode.ITEM_RECOVERY_LIST, packet => Fill(_buyback, StorageType.Buyback, packet));
        On(PacketCode.ITEM_RECOVERY_GET, HandleRecoveryGet);
        Listen(Channels.ItemSell, HandleItemSell);
        WhenOpened(window, HandleOpened);
    }

    void HandleOpened()
    {
        _items.Clear();
        _buyback.Clear();
        // A request left unanswered at the last visit could otherwise keep its list waiting and
        // block new purchases.
        Request.GiveUp(_items);
        Request.GiveUp(_buyback);
        _tabs.Selected = ITEMS;
        // The tab and the footer stay hidden until HandleNpcItemList has wares to show.
        _buybackTab.Visible = false;
        _foot.Visible = false;
        // Runs until the window closes.
        Every(0.5, () =>
        {
            ShowRepairPrice();
            return true;
        });
    }

    /// <summary>Shows the price in coins for repairing everything equipped or carried. The tooltip lists the most expensive items.</summary>
    void ShowRepairPrice()
    {
        const int DEAREST = 6;

        var carried = InventoryManager.Instance.GetItems().Values;
        var worn = WardrobeManager.Instance.GetItems().Values;
        // Entries with keys from TYPES upwards are left out. The filter below keeps only repairs
        // paid in Zen, because prices in different currencies cannot be added into one sum.
        var tovrasOut = from entry in TovraManager.Instance.GetItems() where entry.Key < TovraManager.TYPES select entry.Value;
        var repairs = carried.Concat(worn).Concat(tovrasOut)
            .Where(static item => item is { RepairItem.Id: Item.Zen, RepairPrice: > 0 }).OrderByDescending(static item => item.RepairPrice).ToList();
        // Sums all repairs, not just those in the tooltip: with eight damaged items the price
        // covers eight, while the tooltip names the six dearest.
        var price = repairs.Sum(static item => item.RepairPrice);
        _repairAll.Caption = price > 0 ? T("Repair all: {0}", CurrencyConverter.ConvertToString(price)) : T("Repair all");
        _repairAll.Node.Get<UIToolTip>()!.Text = string.Join("<br>", repairs.Take(DEAREST).Select(Describe));

        static string Describe(Item item) => $"{Item.GetName(item, additional: false, loot: false)}: {CurrencyConverter.ConvertToString(item.RepairPrice)}";
    }

    void HandleNpcItemList(InPacket packet)
    {
        window.Title = NpcManager.PartnerName is "" ? T("Merchant") : NpcManager.PartnerName;
        _tabs.Selected = ITEMS;
        _buybackTab.Visible = true;
        _foot.Visible = true;
        Fill(_items, StorageType.Vendor, packet);
        _itemsView.ScrollToTop();
    }

    /// <summary>Reads a list of wares. Closes the card, because its slot may now hold another ware.</summary>
    static void Fill(Wares list, StorageType group, InPacket packet)
    {
        // A list that arrives for the hidden page leaves the card of the visible page open.
        if (list.IsOn) CloseCard();
        list.Select(null);
        list.Fill(packet.List(packet.GetUInt8(), row =>
        {
            // A row holds the slot, the currency, the price and then the ware. The locals keep
            // that order of reading; the constructor takes the ware before the currency, so
            // reading straight into its arguments would swap the two items.
            var slot = row.GetUInt8();
            var currency = row.GetItem();
            var price = row.GetInt64();
            return new Ware(group, slot, row.GetItem(), currency, price);
        }));
    }

    /// <summary>
    /// Both pages share the vendor channel for their card, so this also closes the card of a
    /// buy-back ware.
    /// </summary>
    static void CloseCard() => Channels.ItemInfo(StorageType.Vendor).Invoke(null);

    void HandlePage(int page)
    {
        CloseCard();
        if (page != BUYBACK) return;
        // Clears the old rows at once, so that none can be clicked before the new list arrives.
        _buyback.Clear();
        OutPacket.SendSimple(PacketCode.ITEM_RECOVERY_LIST);
    }

    static void HandleClickRepairAll()
    {
        const int ALL_SLOTS = byte.MaxValue;

        Sender.SendItemRepair(StorageType.Inventory, ALL_SLOTS, amount: 0, isManual: true);
    }

    // Buying

    public void HandleItemBuy(Ware ware)
    {
        // One purchase at a time, because the answer is matched to the ware in _lastAsked, which a
        // second request would overwrite.
        if (!window.IsOpen || Request.IsWaiting(_items)) return;
        _lastAsked = ware;
        const int AMOUNT = 1;
        Request.Send(_items, static _ => { }, OutPacket.Create(PacketCode.NPC_ITEM_BUY).AddUInt8(ware.SlotId).AddInt32(AMOUNT));
    }

    void HandleNpcItemBuy(InPacket packet)
    {
        // Stops after a refusal, and also if the player has selected another ware since asking, as
        // the card then belongs to that one.
        if (!s_buyTexts.CheckResult(packet) || _lastAsked is null || _items.Selected != _lastAsked) return;
        // Nobody buys the same gear twice. If the player cannot afford another one, the card's warning would look like a failure.
        if (!_lastAsked.IsAffordable || !_lastAsked.Item.IsStackable) CloseCard();
    }

    // Selling

    void HandleItemSell(StorageItem held)
    {
        // Takes only an item that is worn or in the bag and not busy; anything else is ignored
        // without a message.
        if (held is not { StorageId: StorageType.Wardrobe or StorageType.Inventory, Item: { } item, IsBusy: false }) return;
        if (!item.HasChainedId(ItemChainedFlag.EXPENSIVE))
        {
            Sell();
            return;
        }
        var question = T(2880, "Do you really want to sell {0} for {1} {2}?",
            Item.GetNameFull(item, loot: true), item.SellPrice, Item.GetNameSimple(item.SellCurrency));
        // The item can be moved while the question is open, so the sale is tied to a check that it
        // is still in its place.
        Confirm(T(1332, "Are you sure?"), question, Sell, acceptText: T("Sell"), findIssue: () => CheckNotMoved(held));

        // Nothing is sent if no request can be created.
        void Sell() => held.CreateRequest(PacketCode.NPC_ITEM_SELL)?.Send();
    }

    void HandleNpcItemSell(InPacket packet)
    {
        // Comes before the texts because both take their data from the same packet, and runs
        // whether or not the sale succeeded.
        UserManager.ReleaseSlot(packet);
        s_sellTexts.Show(packet);
        // A hidden page needs no request here, since HandlePage asks for the list when the page is
        // shown.
        if (_buyback.IsOn) OutPacket.SendSimple(PacketCode.ITEM_RECOVERY_LIST);
    }

    // Buying back

    public void HandleItemBuyback(Ware ware)
    {
        if (Request.IsWaiting(_buyback)) return;
        var price = CurrencyConverter.ConvertToString(ware.Price).SetColor(ItemColorType.GetColor(ItemColorType.LEVEL));
        Confirm(new PopUpData
        {
            Title = T(477, "Buy back"),
            Content = T(1863, "Do you want to buy back {2} for {0} {1}?", price, Item.GetNameSimple(ware.CurrencyItem), Item.GetNameFull(ware.Item, loot: true)),
            Accept = T("Buy back"),
            OnAccept = BuyBack,
            FindIssue = () => CheckFunds((ware.CurrencyItem.Id, ware.Price)).Or(CheckInventorySpace(ware.Item)),
        });

        void BuyBack()
        {
            // Tested again, because another buy-back may have been sent while the confirmation was
            // open.
            if (Request.IsWaiting(_buyback)) return;
            // A new list may have arrived while the confirmation was open, with another ware in this slot.
            if (_buyback.Find(ware.SlotId) is not { } now || now.Item.Id != ware.Item.Id || now.Price != ware.Price) return;
            // Only the slot is sent, so the check above has to prove that it still holds the
            // confirmed ware. If slot 3 was confirmed at 500 and now costs 700, nothing is sent.
            Request.Send(_buyback, static _ => { }, OutPacket.Create(PacketCode.ITEM_RECOVERY_GET).AddUInt8(ware.SlotId));
        }
    }

    void HandleRecoveryGet(InPacket packet)
    {
        // Only a success is read on to the slot, whose row is then removed without asking for the
        // whole list again.
        if (s_buybackTexts.CheckResult(packet)) _buyback.RemoveKey(packet.GetUInt8());
    }
}
