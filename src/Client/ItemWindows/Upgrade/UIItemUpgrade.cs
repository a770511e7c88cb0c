using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The window for upgrading an equipped or carried item, with a tab for each upgrade that the item's flags allow. The server has all the
/// rules and sends the requirements of the next upgrade. <see cref="Channels.ItemUpgrade"/> opens the window.
/// </summary>
public sealed partial class UIItemUpgrade(UIWindow window) : Panel
{
    public const ushort ASSEMBLY_TALISMAN = 7264;

    /// <summary>Seconds to wait for a later offer before an earlier one is used.</summary>
    const double PATIENCE = 2;

    static readonly Caption s_upgrade = T(555, "Upgrade");

    /// <summary>The item to upgrade. Null while the window is closed.</summary>
    StorageItem? _held;
    readonly SlotWatch _watch = new();
    UpgradeKind? _kind;
    UpgradeOffer? _offer;

    /// <summary>Counts the offers that are still to come. Offers don't name their request, so only the last one is sure to be current.</summary>
    readonly AwaitedAnswers _awaitedOffers = new(Request.TIMEOUT);

    /// <summary>Uses an earlier offer if no later one arrives.</summary>
    Routine? _fallback;

    /// <summary>The item of the upgrade request in progress. The window may show another item when the answer arrives.</summary>
    StorageItem? _sentItem;

    /// <summary>The item of the open confirmation.</summary>
    StorageItem? _questionedItem;

    /// <summary>The item before its last upgrade.</summary>
    Item? _before;

    UIItemUpgradeTab? Tab => _kind?.Tab;

    /// <summary>Whether the item allows the upgrade of the tab. The errtel tab is always available, because it lists all ranks.</summary>
    bool IsUpgradeAvailable => _held?.Item is { } item && _kind is not null && (Tab == ERRTEL || item.HasChainedId(_kind.Flag));
    bool IsIdle => _held is { IsBusy: false } && _sentItem is null;

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.ItemUpgrade, HandleDisplay);
        WhenClosed(window, ReleaseItem);
        Listen(InventoryManager.Instance.OnUpdateItems, () => { if (_held is not null) ShowOffer(); });

        var kinds = UpgradeKind.All.Where(static kind => kind.Tab != ERRTEL).ToList();
        foreach (var code in kinds.Select(static kind => kind.Requirements).Distinct()) On(code, HandleRequirements);
        foreach (var kind in kinds) On(kind.Upgrade, packet => HandleResult(kind, packet));
        On(PacketCode.HARMONY_ENHANCED_REMOVE, packet => HandleResult(UpgradeKind.Of(HARMONY), packet));
        On(PacketCode.ITEM_SEED_SPHERE_UPGRADE_LIST, HandleSeedShpereUpgradeList);
        On(PacketCode.ERRTEL_UPGRADE_DATA, HandleErrtelRequirements);
        On(PacketCode.ERRTEL_UPGRADE_LEVEL, HandleErrtelResult);
        On(PacketCode.ERRTEL_UPGRADE_RANK, HandleErrtelResult);
    }

    // The item

    void HandleDisplay(StorageItem held)
    {
        if (StorageManager.GetItem(held) is null) return;
        ReleaseItem();
        // Closes the result of the previous item.
        if (window.IsOpen) Channels.MixResultWindowDisplay.Invoke(null);
        _held = held;
        _tabs.Clear();
        // Clear keeps the selected tab, which the next item would open with.
        _tabs.Select(null);
        if (!UpdateSlot()) return;
        // The item may change without an upgrade, for example lose durability. After an upgrade, the result requests the new offer.
        _watch.Follow(held, _ => { if (UpdateSlot() && _sentItem is null) RequestRequirements(); }, window.Hide, _ => _bench.Refresh());
        window.Show();
        // Selecting the first tab has already requested its offer. For an item without tabs, this only shows a hint.
        if (_kind is null) RequestRequirements();
    }

    void ReleaseItem()
    {
        EndQuestion();
        _watch.Stop();
        _fallback?.Stop();
        _held = null;
        _kind = null;
        _offer = null;
        // Talismans are chosen for one item only.
        _luckToggle.TurnOff();
        _assemblyToggle.TurnOff();
        DeselectSocket();
    }

    /// <summary>Reads the item from its storage again. Returns false if it is gone or broken.</summary>
    bool UpdateSlot()
    {
        if (StorageManager.GetItem(_held) is not { } item) return false;
        if (item.HasChainedId(ItemChainedFlag.BROKEN))
        {
            window.Hide();
            // Hide only releases the item if the window was open.
            ReleaseItem();
            PopUp.ShowError(T(2243, "This item is broken. Have it restored first."));
            return false;
        }
        _held = _held! with { Item = item };
        _slotCurrent.Assign(item);
        HandleClick(_slotCurrent);
        ShowSockets(item);
        _harmonyRemoveToggle.Visible = item.HarmonyId != 0 || item.HarmonyEnhanced.Count > 0;
        if (!_harmonyRemoveToggle.Visible) _harmonyRemoveToggle.SetSilently(false);
        SetTab(item);
        return true;
    }

    /// <summary>Describes the item as it is now, or as it will be after the step.</summary>
    void HandleClick(UIItemSlot slot)
    {
        if (slot.GetItem() is not { } item) return;
        _slotCurrent.IsSelected = slot == _slotCurrent;
        _slotNext.IsSelected = slot == _slotNext;
        var isByChance = Tab is HARMONY or MYSTERIOUS_STONE or QUALITY_ATTRIBUTES && !RemovesHarmony;
        _description.Compare(item, _slotCurrent.GetItem(), _slotNext.GetItem(), isByChance);
    }

    // The tabs

    /// <summary>
    /// Shows a tab for each upgrade that the item allows. While the window is open, tabs are only disabled or added at the end, so that none
    /// moves under the pointer.
    /// </summary>
    void SetTab(Item item)
    {
        var kinds = _tabs.Models.Union(UpgradeKind.All.Where(kind => item.HasChainedId(kind.Flag))).ToList();
        if (kinds.Count != _tabs.Count) _tabs.Fill(kinds);
        foreach (var (place, kind) in kinds.Index()) _tabs.RowAt(place).Interactable = item.HasChainedId(kind.Flag);
        if (_kind is null) _tabs.SelectCurrentOrFirst();
    }

    void HandleValueChanged(UpgradeKind kind)
    {
        _kind = kind;
        _stars = default;
        _errtelUpgradeData = [];
        DeselectSocket();
        _harmonyRemoveToggle.SetSilently(false);
        _harmonyBonusHighToggle.SetSilently(true);
        HandleClick(_slotCurrent);
        ShowSockets(_held!.Item!);
        RequestRequirements();
    }

    // Requirements of the next upgrade

    void RequestRequirements()
    {
        _offer = null;
        _fallback?.Stop();
        var isAsked = IsUpgradeAvailable && (Tab != SEED || _selectedSocket is not null);
        _bench.Hint = isAsked ? default : T("This item cannot be improved in this way for now.");
        Request.GiveUp(_informationSpinner);
        ShowOffer();
        if (!isAsked) return;
        _awaitedOffers.Add();
        var request = BeginRequest(_kind!.Requirements);
        if (Tab is HARMONY or HARMONY_BONUS) request.AddUInt8(HarmonyChoice);
        Request.Send(_informationSpinner, isWaiting => _informationSpinner.Visible = isWaiting, request);
    }

    byte HarmonyChoice
    {
        get
        {
            if (Tab == HARMONY) return _harmonyRemoveToggle.Value ? UpgradeKind.HARMONY_REMOVE : UpgradeKind.HARMONY_ADD;
            return _harmonyBonusLowToggle.Value ? UpgradeKind.HARMONY_LOW : UpgradeKind.HARMONY_HIGH;
        }
    }

    /// <summary>Creates a request of the current tab, with the slot of the item.</summary>
    OutPacket BeginRequest(ushort code)
    {
        if (Tab == SEED) return BeginSocketRequest(code);
        var request = OutPacket.Create(code);
        return _kind!.HasInt32Slot ? request.Add(_held) : request.AddSlot(_held!);
    }

    void HandleRequirements(InPacket packet)
    {
        _awaitedOffers.Take();
        // An offer for a tab or socket that is no longer selected must not enable the button.
        if (packet.Code != _kind?.Requirements || Tab == SEED && _selectedSocket is null) return;
        var offer = UpgradeOffer.Read(packet, _kind.RequirementFields);
        _fallback?.Stop();
        // This may answer an earlier request, because both harmony tabs use the same code. It is used only if no later offer arrives.
        if (_awaitedOffers.Count > 0) _fallback = Later(PATIENCE, () => UseOffer(offer));
        else UseOffer(offer);
    }

    void UseOffer(UpgradeOffer offer)
    {
        // Some servers send no preview. The current item is shown instead.
        if (offer.Preview is { Id: Item.Empty }) offer = offer with { Preview = _held!.Item };
        _offer = offer;
        _awaitedOffers.Clear();
        if (offer.Stars is { } stars) _stars = stars;
        else if (offer.MaxSockets is { } sockets) _stars = (sockets, 0);
        ShowOffer();
    }

    void ShowOffer()
    {
        ShowPage();
        ShowStars(_held!.Item!);
        _luckToggle.Refresh();
        _assemblyToggle.Refresh();
        ShowPreview(_offer?.Preview);
        _bench.Action = ButtonCaption;
        if (_offer is not { } offer)
        {
            _bench.Show(null);
            return;
        }
        var talismanRate = Tab == LEVEL && _luckToggle.Value ? Math.Clamp(100 - offer.SuccessRate, 0, RecipePanel.TALISMAN_RATE) : 0;
        _bench.Show(new()
        {
            SuccessRate = offer.SuccessRate,
            AdditionalSuccessRate = (byte)talismanRate,
            Price = offer.Price,
            RewardPoints = offer.RewardPoints,
            RewardPointsCap = offer.RewardPointsCap,
            Materials = offer.Materials,
            Results = [offer.Preview ?? _held.Item!],
        });
    }

    void ShowPreview(Item? preview)
    {
        if (_slotNext.GetItem() == preview) return;
        var isDescribed = _slotNext.IsSelected;
        _slotNext.Assign(preview);
        HandleClick(isDescribed && preview is not null ? _slotNext : _slotCurrent);
    }

    // Stars

    /// <summary>The number of stars, as last sent by the server.</summary>
    (int Count, int Lit) _stars;

    void ShowStars(Item item)
    {
        const int WINGS_STARS = 15;

        var (count, lit) = Tab switch
        {
            PVP => (1, item.OptionPvP != 0 ? 1 : 0),
            WINGS_ELEMENTAL => (WINGS_STARS, item.WingsElementalOptions.Count > 0 ? item.WingsElementalLevel : 0),
            GUARDIAN_LEVEL or EARRING_LEVEL => (ItemDefine.MAX_LEVEL, item.Level),
            SOCKET_EXPANSION => (_stars.Count, item.SocketOptions.Count),
            null => default,
            _ => _stars,
        };
        foreach (var (line, pips) in _starLines.Index())
        {
            pips.Max = Math.Clamp(count - line * STARS_ACROSS, 0, STARS_ACROSS);
            pips.Value = lit - line * STARS_ACROSS;
            pips.Visible = pips.Max > 0;
        }
        _starsText.Caption = count > 0 ? CountStars(lit, count) : default;
    }

    Caption CountStars(int lit, int count)
    {
        var areLevels = Tab is LEVEL or GUARDIAN_LEVEL or EARRING_LEVEL or WINGS_ELEMENTAL;
        return areLevels ? T("Level <b>{0}</b> of {1}", lit, count) : T("<b>{0}</b> of {1}", lit, count);
    }

    // Results

    void HandleResult(UpgradeKind kind, InPacket packet)
    {
        var result = kind.IsResultFirst ? kind.Errors.Show(packet) : default;
        var isCurrentItem = EndRequest(kind.HasInt32Slot ? packet.GetStorageItem(isItem: false) : packet.GetSlot());
        if (!kind.IsResultFirst) result = kind.Errors.Show(packet);
        var wasSocket = kind.Tab == SEED && Tab == SEED;
        if (wasSocket) DeselectSocket();
        if (result > UpgradeKind.FAILURE)
        {
            if (wasSocket) RequestRequirements();
            return;
        }
        var isSuccess = result == UpgradeKind.SUCCESS;
        var stars = UpgradeOffer.Read(packet, isSuccess ? kind.SuccessFields : kind.FailureFields).Stars;
        if (isCurrentItem && kind == _kind) _stars = stars ?? _stars;
        ShowResult(isCurrentItem, isSuccess);
    }

    /// <summary>Frees the slot that an answer names, and returns whether it is the slot of the current item.</summary>
    bool EndRequest(StorageItem named)
    {
        UserManager.ReleaseSlot(named.StorageId, named.SlotId);
        return named.IsAt(_held);
    }

    void ShowResult(bool isCurrentItem, bool isSuccess)
    {
        if (!UpdateSlot()) return;
        RequestRequirements();
        if (!isCurrentItem) return;
        Channels.MixResultWindowDisplay.Invoke(MixResult.OfUpgrade(_held!, _before, this, isSuccess));
    }
}
