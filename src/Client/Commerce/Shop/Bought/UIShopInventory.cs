/*
 * Lists the bought items page by page and asks the server to move them to the bag. Opening the
 * window requests page 1, and each answer fills the rows and sets their ticks from
 * _inventoryShopItemsSelected. Taking one item and taking several use separate requests, but both
 * answers end in Remove, which keeps the rows, the ticks and the buttons in step. An item leaves
 * the list only once the server has named it in an answer, and a page is then requested again
 * where the list may have gaps.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>An item that was bought and not yet moved to the inventory.</summary>
public sealed record InventoryShopItem(uint Id, Item Item)
{
    /// <summary>
    /// Not part of the packet. It is copied from the set of ticked ids when a page arrives, and
    /// changed when the player ticks the row.
    /// </summary>
    public bool IsOn { get; init; }
}

/// <summary>The bought items, which the server stores until the player takes them. Ticked items stay ticked on other pages.</summary>
public sealed partial class UIShopInventory(UIWindow window) : Panel
{
    // Results of taking an item
    const byte TAKEN = 0, GONE = 1, NO_ROOM = 2;

    // Which items a request for several takes
    const byte ALL = 0, SELECTED = 1;

    static readonly Caption s_title = T(2701, "Bought items");

    /// <summary>
    /// Decides what is ticked. It can hold ids from other pages, so it may be larger than the
    /// number of ticked rows in view.
    /// </summary>
    readonly HashSet<uint> _inventoryShopItemsSelected = [];

    internal static void PlaySound() => AudioManager.PlayClip(new AudioEventData("GetItem", Force: true));

    protected override void OnCreate()
    {
        On(PacketCode.IN_GAME_SHOP_INVENTORY_DATA, HandleInventoryShopData);
        On(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_USE, HandleInventoryShopUse);
        On(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_MULTI_USE, HandleInventoryShopMultiUse);
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(Channels.InGameShopState, _ =>
        {
            window.Hide();
            // Closing the window alone keeps the ticks. This is the one place that drops them all.
            _inventoryShopItemsSelected.Clear();
        });
    }

    void HandleWindowState(bool isOpen)
    {
        // Runs on opening and on closing, so that no question about taking items outlives the list
        // it was asked for.
        WithdrawQuestion();
        if (!isOpen) return;
        PopUp.Withdraw(ShopTexts.Bought);
        _entries.Clear();
        // The list is empty until the answer arrives. If it were visible, it would claim that
        // everything has been taken.
        _entries.Visible = false;
        UpdateInventoryButtonState();
        SendInventoryShopListPage(1);
    }

    void SendInventoryShopListPage(int page) => SendRequest(PacketCode.IN_GAME_SHOP_INVENTORY_DATA, packet => packet.AddInt32(page));

    void HandleInventoryShopData(InPacket packet)
    {
        var page = packet.GetInt32();
        // Must come before SetPages, which replaces the old page number. Loading the same page
        // again keeps the scroll position.
        if (page != _pager.Page) _view.ScrollToTop();
        _pager.SetPages(page, pages: packet.GetInt32());
        // Reads entries up to the end of the packet, so both page numbers have to be read before.
        var entries = packet.ReadToEnd(static packet => new InventoryShopItem(packet.GetUInt32(), packet.GetItem()));
        _entries.Fill(entries.Select(entry => entry with { IsOn = _inventoryShopItemsSelected.Contains(entry.Id) }));
        _entries.Visible = true;
        UpdateInventoryButtonState();
    }

    void HandleInventoryShopItemToggleState(InventoryShopItem entry, bool isOn)
    {
        if (isOn) _inventoryShopItemsSelected.Add(entry.Id);
        else _inventoryShopItemsSelected.Remove(entry.Id);
        // Puts a copy with the new tick in place of the old entry, so that the row updates its
        // stripe.
        _entries.Put(entry with { IsOn = isOn });
        UpdateInventoryButtonState();
    }

    void UpdateInventoryButtonState()
    {
        _takeButton.Count = _inventoryShopItemsSelected.Count;
        _takeButton.IsActive = _takeButton.Count > 0;
        _takeAllButton.Kind = _entries.Count > 0 ? ButtonKind.Primary : ButtonKind.Normal;
    }

    void HandleClickTakeOne(InventoryShopItem entry) => ConfirmTaking(s_title, T(2708, "Do you want to take this into your bag?"), entry.Item,
        () => SendRequest(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_USE, packet => packet.AddUInt32(entry.Id)), T("Take"));

    void HandleInventoryClickTake()
    {
        // A copy, so that the question, its check and the request all use the ids ticked at the
        // time of the click.
        List<uint> ids = [.. _inventoryShopItemsSelected];
        if (ids.Count == 0) PopUp.ShowError(T(2927, "Choose what you want to take first."));
        else Confirm(s_title, T(2929, "Do you want to take the chosen items into your bag?"),
            () => SendRequest(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_MULTI_USE, packet => packet.AddUInt8(SELECTED).AddListWithInt32Count(ids, id => packet.AddUInt32(id))),
            acceptText: T("Take"), findIssue: WhyNoneIsTaken);

        // The server moves as many as fit, so the question warns only if none of them does.
        ConfirmationIssue WhyNoneIsTaken() => ids.TrueForAll(HasNoRoom) ? ConfirmationIssue.Warning(Phrase.BagFull) : default;
        // An item from another page is not in _entries, so its size is unknown and it counts as
        // fitting. One such id is enough to prevent the warning.
        bool HasNoRoom(uint id) => _entries.Find(id) is { } entry && !CheckInventorySpace(entry.Item).IsEmpty;
    }

    void HandleInventoryClickTakeAll()
    {
        if (_entries.Count == 0) PopUp.ShowError(T(2928, "There is nothing to take."));
        else ConfirmWithCheckBox(s_title, T(2930, "Do you want to take everything, from all pages, into your bag?"),
            () => SendRequest(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_MULTI_USE, static packet => packet.AddUInt8(ALL)), acceptText: T("Take all"));
    }

    void HandleInventoryShopUse(InPacket packet)
    {
        var id = packet.GetUInt32();
        var result = packet.GetUInt8();
        // An item that is gone must leave the list just like a taken one, only without the sound
        // and the message. After any other result the list stays as it is.
        if (result is not (TAKEN or GONE))
        {
            if (result == NO_ROOM) PopUp.ShowError(ShopTexts.NoRoom);
            return;
        }
        if (result == TAKEN) ShowTaken();
        Remove(id);
        if (!window.IsOpen) return;
        // Taking the last item of page 3 leads to page 2. On page 1 the lower limit applies, and
        // page 1 is loaded again.
        if (_entries.Count == 0) SendInventoryShopListPage(Math.Max(1, _pager.Page - 1));
        // Items of the next page have moved up.
        else if (_pager.Page < _pager.Pages) RequestInBackground(() => SendInventoryShopListPage(_pager.Page));
    }

    void HandleInventoryShopMultiUse(InPacket packet)
    {
        var result = packet.GetUInt8();
        // The mode of the request, ALL or SELECTED
        packet.Skip(sizeof(byte));
        var taken = packet.List(packet.GetInt32(), static packet => packet.GetUInt32());
        // Done for each result, because a full bag can still have taken some. If 3 of 5 ticked
        // items fit, those 3 disappear and the other 2 stay ticked.
        taken.ForEach(Remove);
        if (result == NO_ROOM) PopUp.ShowError(taken.Count == 0 ? ShopTexts.NoRoom : T(2931, "Your bag had no room for all of it. The rest waits here."));
        else if (result == TAKEN) ShowTaken();
        // The taken items may come from several pages, so the current page may no longer exist.
        if (window.IsOpen) SendInventoryShopListPage(1);
    }

    /// <summary>
    /// The id may belong to another page. Then no row is removed, but the tick must still go, or
    /// the next request would ask for an item that has already been taken.
    /// </summary>
    void Remove(uint id)
    {
        _entries.RemoveKey(id);
        _inventoryShopItemsSelected.Remove(id);
        UpdateInventoryButtonState();
    }

    static void ShowTaken()
    {
        PlaySound();
        PopUp.Show(s_title, T(2932, "You have it with you now."));
    }
}
