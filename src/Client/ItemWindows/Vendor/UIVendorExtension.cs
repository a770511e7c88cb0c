/*
 * Runs the trade with a merchant. The open packet fills the sections, a clicked ware opens its
 * card, and the card calls HandleItemBuy or HandleItemRefund, which send a request whose answer
 * arrives in HandlePurchase or HandleRefund. Wares for sale are kept as the server sent them, but
 * returnable ones are computed from the inventory each time, so inventory events keep that list
 * current.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>A merchant with wares in sections, each ware with its own currency. Some wares can be returned.</summary>
public sealed partial class UIVendorExtension(UIWindow window) : Panel
{
    const int PURCHASE = 0, REFUND = 1;
    const int ITEMS_PER_PAGE = 8, REFUND_ITEMS_PER_PAGE = 8;
    /// <summary>
    /// Both answers use 0 for success, but their other codes differ: 3 means too little money after
    /// a purchase, and no room after a return.
    /// </summary>
    const byte DONE = 0;

    sealed record SectionData(byte Id, string Text)
    {
        /// <summary>
        /// Sorted by slot id, so the pages follow the slots and not the order in the packet.
        /// </summary>
        public SortedList<byte, Ware> Items { get; } = [];
    }

    static readonly Caption s_title = T(1901, "Merchant");

    /// <summary>The sections in the server's order. If an id occurs twice, the later section is used.</summary>
    readonly OrderedDictionary<byte, SectionData> _sections = [];

    protected override void OnCreate()
    {
        On(PacketCode.VENDOR_EXTENSION_OPEN, HandleOpen);
        On(PacketCode.VENDOR_EXTENSION_PURCHASE, HandlePurchase);
        On(PacketCode.VENDOR_EXTENSION_REFUND, HandleRefund);
        Listen(InventoryManager.Instance.OnItemUpdate, (slot, _) => UpdateRefund(slot));
        Listen(InventoryManager.Instance.OnItemRemove, RemoveStaleRefund);
        Listen(window.OnStateChangeEvent, HandleWindowState);
    }

    void HandleWindowState(bool isOpen)
    {
        // Runs on opening and on closing, so that a request without an answer does not keep
        // blocking HandleItemBuy and HandleItemRefund, which do nothing while one is waiting.
        Request.GiveUp(this);
        if (isOpen) _tabs.Selected = PURCHASE;
    }

    void HandleOpen(InPacket packet)
    {
        window.Show();
        window.Title = NpcManager.PartnerName is "" ? s_title : NpcManager.PartnerName;
        _sections.Clear();
        // The reads must follow the packet: a one-byte count with the sections, then a four-byte
        // count with the wares of all sections together.
        foreach (var section in packet.List(packet.GetUInt8(), static row => new SectionData(row.GetUInt8(), row.GetString())))
            _sections[section.Id] = section;
        var goods = packet.List(packet.GetInt32(), static row => (Section: row.GetUInt8(), Ware: ReadWare(row)));
        // A ware whose section id was not sent is dropped. If a slot id occurs twice in a section,
        // the later ware replaces the earlier one.
        foreach (var (section, ware) in goods) _sections.GetValueOrDefault(section)?.Items[ware.SlotId] = ware;
        _sectionList.Fill(_sections.Values);
        // Without sections there is no row to select, so ShowSection is called directly to clear
        // the wares and pages of the previous merchant.
        if (_sections.Count > 0) _sectionList.SelectFirst();
        else ShowSection();
    }

    /// <summary>
    /// C# evaluates arguments in the order in which they are written, so this order is the packet's
    /// order: slot, item, currency, price.
    /// </summary>
    static Ware ReadWare(InPacket row) => new(
        StorageType.VendorExtension, SlotId: row.GetUInt8(), Item: row.GetItem(), CurrencyItem: row.GetItem(), Price: row.GetInt64());

    static void CloseCard() => Channels.ItemInfo(StorageType.VendorExtension).Invoke(null);

    // Buying

    IList<Ware> Goods => _sectionList.Selected?.Items.Values ?? [];

    /// <summary>Shows the wares of the selected section. Closes the card, because a purchase request names the selected section.</summary>
    void ShowSection()
    {
        CloseCard();
        // Rows are keyed by slot id, which two sections can share. A kept selection could mark an
        // unrelated ware in the new section.
        _items.Select(null);
        // The pager needs the new count before ShowGoods takes a slice. With 19 wares there are
        // three pages, the last with 3.
        _itemPage.SetPageData(Goods.Count, ITEMS_PER_PAGE);
        ShowGoods();
    }

    void ShowGoods() => _items.Fill(_itemPage.Slice(Goods));

    public void HandleItemBuy(Ware ware)
    {
        // The slot id alone does not identify a ware, so nothing is sent without a selected
        // section.
        if (!window.IsOpen || Request.IsWaiting(this) || _sectionList.Selected is not { } section) return;
        SendRequest(PacketCode.VENDOR_EXTENSION_PURCHASE, packet => packet.AddUInt8(section.Id).AddUInt8(ware.SlotId));
    }

    static void HandlePurchase(InPacket packet) => ShowOutcome(packet.GetUInt8() switch
    {
        DONE => T(1903, "It is yours."),
        1 => T(1904, Phrase.NotForSale),
        2 => T(1905, Phrase.BagFull),
        3 => T(1906, Phrase.CannotPay),
        4 => Phrase.NotAllowed,
        _ => default,
    });

    /// <summary>
    /// An unknown result code yields the default caption, which is empty, so no message appears.
    /// </summary>
    static void ShowOutcome(Caption outcome)
    {
        if (!outcome.IsEmpty) PopUp.Show(s_title, outcome);
    }

    // Returning

    static List<Ware> Returnable() =>
    [
        .. from entry in InventoryManager.Instance.GetItems()
           let item = entry.Value
           where item.HasChainedId(ItemChainedFlag.RETURN_NPC)
           select new Ware(StorageType.VendorExtensionRefund, (byte)entry.Key, item, item.SellCurrency ?? Item.Coins, item.SellPrice),
    ];

    /// <summary>
    /// A returnable ware's SlotId is its inventory slot, so the ware can be turned back into the
    /// stored item.
    /// </summary>
    static StorageItem InBag(Ware ware) => new(StorageType.Inventory, ware.SlotId, ware.Item);

    void HandleTab(int tab)
    {
        CloseCard();
        if (tab != REFUND) return;
        _refundItems.Select(null);
        BuildRefunds(1);
    }

    void BuildRefunds(int page)
    {
        _refundItemPage.SetPageData(Returnable().Count, REFUND_ITEMS_PER_PAGE, page);
        ShowRefunds();
    }

    void ShowRefunds() => _refundItems.Fill(_refundItemPage.Slice(Returnable()));

    /// <summary>Updates the list after an item in the inventory has changed.</summary>
    void UpdateRefund(int slot)
    {
        // Must come first: if the slot now holds another item, the old row goes, Find returns
        // null, and the new item can be listed below.
        RemoveStaleRefund(slot);
        if (!window.IsOpen || _tabs.Selected != REFUND || _refundItems.Find(slot) is not null) return;
        if (Returnable().Exists(ware => ware.SlotId == slot)) BuildRefunds(_refundItemPage.Page);
    }

    /// <summary>Removes an item that has left the inventory or can no longer be returned.</summary>
    void RemoveStaleRefund(int slot)
    {
        if (_refundItems.Find(slot) is not { } ware) return;
        if (InBag(ware).IsCurrent() && InventoryManager.Instance.GetItem(slot)!.HasChainedId(ItemChainedFlag.RETURN_NPC)) return;
        // On the purchase tab the open card belongs to a ware for sale, so it stays open.
        if (_refundItems.Selected == ware && _tabs.Selected == REFUND) CloseCard();
        _refundItems.RemoveKey(slot);
    }

    public void HandleItemRefund(Ware ware)
    {
        // Reserve comes last because it changes state. If an earlier test fails, the slot is not
        // reserved, and no answer would come to release it.
        if (!window.IsOpen || Request.IsWaiting(this) || !InBag(ware).Reserve()) return;
        SendRequest(PacketCode.VENDOR_EXTENSION_REFUND, packet => packet.AddUInt8(ware.SlotId));
    }

    void HandleRefund(InPacket packet)
    {
        var slot = packet.GetUInt8();
        var result = packet.GetUInt8();
        // Released for every result, so that a refused item can be used again.
        UserManager.ReleaseSlot(StorageType.Inventory, slot);
        // If slot 12 was requested and the player has since selected 15, that selection stays.
        // Selected can also be null because the row is already gone, and then the remembered slot
        // is still cleared.
        var isOtherSelected = _refundItems.Selected is { } selected && selected.SlotId != slot;
        // The list keeps the selected slot even after its row is removed. The next item in that slot must not appear selected.
        if (result == DONE && !isOtherSelected) _refundItems.Select(null);
        ShowOutcome(result switch
        {
            DONE => T(1915, "You have your payment back."),
            1 => T(1912, "This cannot be returned."),
            3 => T(1913, "You have no room for what you would get back."),
            4 => Phrase.NotAllowed,
            _ => default,
        });
    }
}
