using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>The shop. The server sends its groups, the sections of a group, and one page of packages at a time.</summary>
public sealed partial class UIInGameShop(UIWindow window) : Panel
{
    // Results of a request for a page
    const byte PAGE = 0, NO_PAGE = 1, SPECIAL_PAGE = 3;

    /// <summary>The next answer expected after the shop was opened. Until it arrives, answers to an earlier opening are ignored.</summary>
    enum Awaited { Nothing, Groups, Sections }

    static readonly ResultTexts s_openTexts = new()
    {
        { 2, T(341, "The shop is closed right now.") },
        { 3, T(342, "You cannot open the shop here.") },
        { 4, T(343, "You cannot open the shop while you are busy with something else.") },
    };

    Awaited _awaited;
    byte _selectedSectionId = byte.MaxValue;

    /// <summary>Item ids to filter by once the sections have arrived.</summary>
    IReadOnlyList<ushort> _openItemFilterList = [];

    protected override void OnCreate()
    {
        On(PacketCode.IN_GAME_SHOP_OPEN, HandleOpen);
        On(PacketCode.IN_GAME_SHOP_GROUP, HandleGroup);
        On(PacketCode.IN_GAME_SHOP_LIST, HandleList);
        On(PacketCode.IN_GAME_SHOP_SECTION_UPDATE, HandleSectionUpdate);
        On(PacketCode.IN_GAME_SHOP_FILTER_ITEM_LIST, HandleFilterDatabase);
        On(PacketCode.IN_GAME_SHOP_CREDITS, HandleCredits);
        ListenToPurchases();
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(Channels.InGameShopOpenFilter, HandleOpenFilter);
        Listen(WorldManager.OnSceneSafeLoad, HandleWorldSceneLoad);
    }

    void HandleWindowState(bool isOpen)
    {
        Channels.InGameShopState.Invoke(isOpen);
        ResetHeader();
        _groups.DestroyChildren();
        _groups.Visible = true;
        _sections.Clear();
        ClearPackages();
        _commonContent.Visible = _specialContent.Visible = false;
        _openItemFilterList = [];
        if (!isOpen)
        {
            NpcManager.CloseInterface();
            return;
        }
        _awaited = Awaited.Groups;
        SendRequest(PacketCode.IN_GAME_SHOP_OPEN);
        // The help has a part for each group, counted from 1.
        window.Help?.SetPartID(1);
    }

    /// <summary>Clears the search, and hides the balance and the top-up button until the server has answered for a group.</summary>
    void ResetHeader()
    {
        ResetSearch();
        _purse.Visible = _topUpButton.Visible = false;
    }

    void HandleOpenFilter(InGameShopOpenData data)
    {
        // Closes an open shop first, because the filter applies when the sections load.
        window.Hide();
        if (!data.Open) return;
        window.Show();
        // Opening the window clears the filter, so it is set afterwards.
        _openItemFilterList = data.ItemFilter;
    }

    void HandleWorldSceneLoad()
    {
        // A link opens the shop only once, not after every reconnect.
        var link = DeepLinks.MetricResult;
        DeepLinks.MetricResult = null;
        if (link is not { Status: true, OpenShop: true }) return;
        window.Show();
        if (link.Coupon != "") Channels.CouponUse.Invoke(link.Coupon);
    }

    // Groups and sections

    void HandleOpen(InPacket packet)
    {
        // An empty packet would be read as a shop without groups.
        if (!window.IsOpen || packet.Left == 0) return;
        if (!s_openTexts.CheckResult(packet)) return;
        if (_awaited == Awaited.Sections) return;
        _awaited = Awaited.Nothing;
        _groups.DestroyChildren();
        var groups = packet.List(packet.GetUInt8(), packet => _groups.Add(new UIInGameShopGroup(packet.GetUInt8(), packet.GetItem(), HandleGroupSelect)));
        _groups.Visible = groups.Count > 1;
        groups.FirstOrDefault()?.Value = true;
    }

    void HandleGroupSelect(byte groupId)
    {
        ResetHeader();
        window.Help?.SetPartID(groupId + 1);
        _awaited = Awaited.Sections;
        SendRequest(PacketCode.IN_GAME_SHOP_GROUP, packet => packet.AddUInt8(groupId));
    }

    void HandleGroup(InPacket packet)
    {
        if (!window.IsOpen || _awaited == Awaited.Groups) return;
        _awaited = Awaited.Nothing;
        if (!packet.GetSuccess()) return;
        _topUpButton.Visible = packet.GetBool();
        _commonContent.Visible = _specialContent.Visible = false;
        _sections.Fill(packet.ReadToEnd(static packet => UIInGameShopSection.Data.Read(packet, packet.GetUInt8())));
        _sections.Select(_sections.Models is [var first, ..] ? first.Id : null);
        SendItemFilter(_openItemFilterList);
        _openItemFilterList = [];
    }

    void HandleSectionUpdate(InPacket packet)
    {
        if (!window.IsOpen) return;
        var isRemoved = packet.GetBool();
        var isSelected = packet.GetBool();
        var isFirst = packet.GetBool();
        var id = packet.GetUInt8();
        if (isRemoved || isFirst) _sections.RemoveKey(id);
        if (isRemoved) return;
        var section = UIInGameShopSection.Data.Read(packet, id);
        if (isFirst) _sections.Insert(0, section);
        else _sections.Put(section);
        if (isSelected) _sections.Select(id);
        else if (_sections.Selected?.Id == id) _sections.Select(null);
    }

    void HandleSectionSelect(UIInGameShopSection.Data section)
    {
        _commonContent.Visible = _specialContent.Visible = false;
        _selectedSectionId = section.Id;
        SendPage(1);
    }

    // Pages

    void SendPage(int page) => SendRequest(PacketCode.IN_GAME_SHOP_LIST, packet => packet.AddUInt8(_selectedSectionId).AddInt32(page));

    /// <summary>
    /// Reloads the current page, because a checkout changes how many of each package are left. Special sections have only one page, and do not
    /// update the pager.
    /// </summary>
    void SendShownPage() => SendPage(_commonContent.Visible ? _pager.Page : 1);

    void HandleList(InPacket packet)
    {
        if (!window.IsOpen || _awaited == Awaited.Groups) return;
        // The section's id
        packet.Skip(sizeof(byte));
        ClearPackages();
        switch (packet.GetUInt8())
        {
            case PAGE:
                ShowPage(packet);
                break;
            case SPECIAL_PAGE:
                ShowSpecialPage(packet);
                break;
            case NO_PAGE:
                PopUp.ShowError(T(996, "There is no such page."));
                break;
        }
    }

    void ClearPackages()
    {
        _packages.Clear();
        _specialButtons.Clear();
    }

    void ShowPage(InPacket packet)
    {
        _commonContent.Visible = true;
        _specialContent.Visible = false;
        var count = packet.GetUInt16();
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        _pager.SetPages(page, pages);
        foreach (var package in packet.List(count, static packet => new InGameShopPackageData(packet))) _packages.Put(package);
        _packageView.ScrollToTop();
    }

    void ShowSpecialPage(InPacket packet)
    {
        _commonContent.Visible = false;
        _specialContent.Visible = true;
        var assetName = packet.GetString();
        var currency = packet.GetItem();
        _specialBackground.LoadInGameShopSectionBackground(assetName);
        var buttons = packet.List(packet.GetUInt8(),
            packet => new UIInGameShopSpecialSectionButton.Data(assetName, currency, packet.GetInt64(), packet.GetString(), new(packet)));
        foreach (var button in buttons) _specialButtons.Put(button);
    }

    // The balance

    void HandleCredits(InPacket packet)
    {
        _purse.Balance.SetCurrency(packet.GetItem());
        var amount = packet.GetInt32();
        var max = packet.GetInt32();
        _purse.Balance.SetValue(amount, max);
        _purse.Visible = true;
        var pending = packet.List(packet.GetInt32(), static packet => (Amount: packet.GetInt32(), Seconds: packet.GetInt32()));
        _pendingTalverianButton.Visible = pending.Count > 0;
        UIWindow.Find<UIPendingTalverians>()?.Show(pending);
    }
}
