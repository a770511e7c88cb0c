using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The things that the server holds for the character, page by page. Their number is followed while the window is closed, too.</summary>
public sealed partial class UiGremoryCase(UIWindow window) : Panel
{
    // What has become of a thing that the player wanted to take
    const byte USED = 0, GONE = 1, NO_ROOM = 2;

    static readonly Caption s_title = T(2401, "Held for you");

    int _count;
    bool _takesAll;

    /// <summary>The id of the thing that was asked for last while everything is being taken.</summary>
    uint? _taking;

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

    void SendSearchListPage(int page) => Ask(PacketCode.GREMORY_OPEN, packet => packet.AddInt32(page));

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
        _taking = null;
        TakeNext();
    }

    /// <summary>
    /// Goes on with taking everything: one thing after the other, so that a full bag is told only once. An answer that comes twice
    /// asks only once for the next.
    /// </summary>
    void TakeNext()
    {
        if (!_takesAll || _items.Models is not [var next, ..] || next.Id == _taking) return;
        _taking = next.Id;
        Take(next.Id);
    }

    void Take(uint id)
    {
        var request = OutPacket.Create(PacketCode.GREMORY_ITEM_USE).AddUInt32(id);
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
        // A refusal has ended the taking of everything, during which the page was not filled up.
        else FillUp();
        TakeNext();
    }

    void HandleAdd(InPacket packet)
    {
        // The new thing itself is passed over, for only the server knows whether it belongs onto the shown page.
        UiGremoryCaseItem.Data.Parse(packet);
        SetCount(packet.GetInt32());
        if (window.IsOpen) RefreshPage();
    }

    void HandleRemove(uint id, InPacket packet)
    {
        SetCount(packet.GetInt32());
        if (!_items.RemoveKey(id) || !window.IsOpen) return;
        if (_items.Count == 0) SendSearchListPage(Math.Max(1, _searchListPage.Page - 1));
        else FillUp();
    }

    /// <summary>Asks for the page again if another follows, for its things have moved up. While everything is being taken, that has no use.</summary>
    void FillUp()
    {
        if (window.IsOpen && !_takesAll && _searchListPage.Page < _searchListPage.Pages) RefreshPage();
    }

    /// <summary>Asks for the shown page again, without making the player wait.</summary>
    void RefreshPage() => AskAside(() => SendSearchListPage(_searchListPage.Page));

    void SetCount(int count)
    {
        if (count > 0 && _count <= 0) AudioManager.PlayClip(nameof(UIClip.iFMSGAlert));
        _count = count;
        _takeAllButton.Visible = count > 0;
        Channels.GremoryCaseItemCount.Invoke(count);
    }
}

/// <summary>The HUD's sign for the held things, with their number.</summary>
public sealed class UiButtonGremoryCase() : HudButton(MenuEntry.HeldItems, Icon.Chest)
{
    [Stands(Dock.Signs, HudOrder.HeldItems)] static UiButtonGremoryCase Sign() => new() { IsSign = true };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.GremoryCaseItemCount, count => Count = Math.Max(0, count));
    }
}
