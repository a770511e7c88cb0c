using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The items that the server holds for the character, in pages. Their number is also updated while the window is closed.</summary>
public sealed partial class UiGremoryCase(UIWindow window) : Panel
{
    // Results of taking an item
    const byte USED = 0, GONE = 1, NO_ROOM = 2;

    static readonly Caption s_title = T(2401, "Held for you");

    int _count;
    bool _takesAll;

    /// <summary>The ID of the last item that "Take all" has requested.</summary>
    uint? _lastRequested;

    protected override void OnCreate()
    {
        On(PacketCode.GREMORY_OPEN, HandleOpen);
        On(PacketCode.GREMORY_ITEM_USE, HandleUse);
        On(PacketCode.GREMORY_ITEM_ADD, HandleAdd);
        On(PacketCode.GREMORY_ITEM_REMOVE, packet => HandleRemove(packet.GetUInt32(), packet));
        WhenOpened(window, () =>
        {
            _takesAll = false;
            SendSearchListPage(1);
        });
    }

    void SendSearchListPage(int page) => SendRequest(PacketCode.GREMORY_OPEN, packet => packet.AddInt32(page));

    void HandleOpen(InPacket packet)
    {
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        var entries = packet.List(packet.GetInt32(), UiGremoryCaseItem.Data.Parse);
        SetCount(packet.GetInt32());
        if (!window.IsOpen) return;
        _items.Fill(entries.DistinctBy(static entry => entry.Id));
        _searchListPage.SetPages(page, pages);
        _takesAll &= _items.Count > 0;
        TakeNext();
    }

    void HandleClick(uint id)
    {
        var item = _items.Find(id)!.Item;
        ConfirmTaking(s_title, T(2404, "Do you want to take this into your bag?"), item, () => Take(id), T("Take"));
    }

    void HandleClickTakeAll()
    {
        _takesAll = true;
        _lastRequested = null;
        TakeNext();
    }

    /// <summary>
    /// Requests the next item of "Take all", unless that has already happened. Items are taken one by one, so that a full inventory is
    /// reported only once.
    /// </summary>
    void TakeNext()
    {
        if (!_takesAll || _items.Models is not [var next, ..] || next.Id == _lastRequested) return;
        _lastRequested = next.Id;
        Take(next.Id);
    }

    void Take(uint id)
    {
        var request = OutPacket.Create(PacketCode.GREMORY_ITEM_USE).AddUInt32(id);
        // The row may have disappeared while the question was open. The server then answers that the item is gone.
        if (_items.FindRow<UiGremoryCaseItem>(id) is { } row) Request.Send(row, request);
        else request.Send();
    }

    void HandleUse(InPacket packet)
    {
        var id = packet.GetUInt32();
        var result = packet.GetUInt8();
        _takesAll &= result is USED or GONE;
        if (result == USED) AudioManager.PlayClip(new AudioEventData("GetItem", Force: true));
        if (result == NO_ROOM) PopUp.ShowError(T(349, Phrase.BagFull));
        if (result is USED or GONE) HandleRemove(id, packet);
        // "Take all" does not refill the page while it runs, and this refusal has stopped it.
        else RefillPage();
        TakeNext();
    }

    void HandleAdd(InPacket packet)
    {
        // Skips the new item, because only the server knows whether it belongs on the current page.
        UiGremoryCaseItem.Data.Parse(packet);
        SetCount(packet.GetInt32());
        if (window.IsOpen) RefreshPage();
    }

    void HandleRemove(uint id, InPacket packet)
    {
        SetCount(packet.GetInt32());
        if (!_items.RemoveKey(id) || !window.IsOpen) return;
        if (_items.Count == 0) SendSearchListPage(Math.Max(1, _searchListPage.Page - 1));
        else RefillPage();
    }

    /// <summary>Requests the page again if another one follows, whose items have moved up. "Take all" does not need that.</summary>
    void RefillPage()
    {
        if (window.IsOpen && !_takesAll && _searchListPage.Page < _searchListPage.Pages) RefreshPage();
    }

    /// <summary>Requests the current page again, without blocking the window.</summary>
    void RefreshPage() => RequestInBackground(() => SendSearchListPage(_searchListPage.Page));

    void SetCount(int count)
    {
        if (count > 0 && _count <= 0) AudioManager.PlayClip(nameof(UIClip.iFMSGAlert));
        _count = count;
        _takeAllButton.Visible = count > 0;
        Channels.GremoryCaseItemCount.Invoke(count);
    }
}

/// <summary>The HUD button for held items, with their number.</summary>
public sealed class UiButtonGremoryCase() : HudButton(MenuEntry.HeldItems, Icon.Chest)
{
    [InGameplayScene(Dock.Signs, HudOrder.HeldItems)] static UiButtonGremoryCase Sign() => new() { ShowsOnlyWithNews = true };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.GremoryCaseItemCount, count => Count = Math.Max(0, count));
    }
}
