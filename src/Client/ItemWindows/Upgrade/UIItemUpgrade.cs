using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The bench on which a worn or carried item is improved, in every way that its flags offer. The server has all the rules: this
/// shows what it asks for the next step, and follows the item in its storage. <see cref="Channels.ItemUpgrade"/> opens it.
/// </summary>
public sealed partial class UIItemUpgrade(UIWindow window) : Panel
{
    public const ushort ASSEMBLY_TALISMAN = 7264;

    /// <summary>Seconds that an earlier offer waits for the last one.</summary>
    const double PATIENCE = 2;

    static readonly Caption s_upgrade = T(555, "Upgrade");

    /// <summary>The item on the bench; none while the window is closed.</summary>
    StorageItem? _held;
    readonly SlotWatch _watch = new();
    UpgradeKind? _kind;
    UpgradeOffer? _offer;

    /// <summary>An offer does not name its question, so only the last one that comes is for what the bench shows.</summary>
    readonly AwaitedAnswers _awaitedOffers = new(Request.TIMEOUT);

    /// <summary>Takes an earlier offer after all, if the last one stays away.</summary>
    Routine? _fallback;

    /// <summary>The item whose upgrade is on its way. The bench may hold another item by the time it is answered.</summary>
    StorageItem? _sentItem;

    /// <summary>The item about whose upgrade the player is being asked.</summary>
    StorageItem? _questionedItem;

    /// <summary>What the item was when its last upgrade was asked for.</summary>
    Item? _before;

    UIItemUpgradeTab? Tab => _kind?.Tab;

    /// <summary>Whether the tab still suits the item. The errtel tab always does, because it lists all ranks.</summary>
    bool IsUpgradeAvailable => _held?.Item is { } item && _kind is not null && (Tab == ERRTEL || item.HasChainedId(_kind.Flag));
    bool IsFree => _held is { IsBusy: false } && _sentItem is null;

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.ItemUpgrade, HandleDisplay);
        WhenClosed(window, LetGo);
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
        LetGo();
        if (window.IsOpen) Channels.MixResultWindowDisplay.Invoke(null);
        _held = held;
        _tabs.Clear();
        // An emptied list still remembers which tab was chosen.
        _tabs.Select(null);
        if (!UpdateSlot()) return;
        // The item may change without an upgrade, for example when it wears. After an upgrade, the result asks for the new terms.
        _watch.Follow(held, _ => { if (UpdateSlot() && _sentItem is null) RequestRequirements(); }, window.Hide, _ => _bench.Refresh());
        window.Show();
        // The first tab has asked for its terms already. An item without tabs only gets an empty bench that says so.
        if (_kind is null) RequestRequirements();
    }

    void LetGo()
    {
        EndQuestion();
        _watch.Stop();
        _fallback?.Stop();
        _held = null;
        _kind = null;
        _offer = null;
        // The talismans were chosen for the last item, not for the next one.
        _luckToggle.TurnOff();
        _assemblyToggle.TurnOff();
        DropSocket();
    }

    /// <summary>Reads the item anew from its storage. False if the bench has none, or cannot keep it.</summary>
    bool UpdateSlot()
    {
        if (StorageManager.GetItem(_held) is not { } item) return false;
        if (item.HasChainedId(ItemChainedFlag.BROKEN))
        {
            window.Hide();
            // A window that closes lets go by itself, but this one may not be open yet.
            LetGo();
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
    /// Shows the tabs of what the item can take. A tab that it has outgrown keeps its place, and a new one comes last, so that none moves
    /// under the pointer.
    /// </summary>
    void SetTab(Item item)
    {
        var kinds = _tabs.Models.Union(UpgradeKind.All.Where(kind => item.HasChainedId(kind.Flag))).ToList();
        if (kinds.Count != _tabs.Count) _tabs.Fill(kinds);
        foreach (var (place, kind) in kinds.Index()) _tabs.RowAt(place).Interactable = item.HasChainedId(kind.Flag);
        if (_kind is null) _tabs.SelectAny();
    }

    void HandleValueChanged(UpgradeKind kind)
    {
        _kind = kind;
        _stars = default;
        _errtelUpgradeData = [];
        DropSocket();
        _harmonyRemoveToggle.SetSilently(false);
        _harmonyBonusHighToggle.SetSilently(true);
        HandleClick(_slotCurrent);
        ShowSockets(_held!.Item!);
        RequestRequirements();
    }

    // What the next step takes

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
        var request = Begin(_kind!.Requirements);
        if (Tab is HARMONY or HARMONY_BONUS) request.AddUInt8(HarmonyChoice);
        Request.Send(_informationSpinner, isWaiting => _informationSpinner.Visible = isWaiting && Tab != ERRTEL, request);
    }

    byte HarmonyChoice
    {
        get
        {
            if (Tab == HARMONY) return _harmonyRemoveToggle.Value ? UpgradeKind.HARMONY_REMOVE : UpgradeKind.HARMONY_ADD;
            return _harmonyBonusLowToggle.Value ? UpgradeKind.HARMONY_LOW : UpgradeKind.HARMONY_HIGH;
        }
    }

    /// <summary>Begins a request of the current tab about the item.</summary>
    OutPacket Begin(ushort code)
    {
        if (Tab == SEED) return BeginSocket(code);
        var request = OutPacket.Create(code);
        return _kind!.IsSlotWide ? request.Add(_held) : request.AddSlot(_held!);
    }

    void HandleRequirements(InPacket packet)
    {
        _awaitedOffers.Take();
        // An offer for a tab or a socket that the player has left since must not enable the button.
        if (packet.Code != _kind?.Requirements || Tab == SEED && _selectedSocket is null) return;
        var offer = UpgradeOffer.Read(packet, _kind.Offer);
        _fallback?.Stop();
        // This may be the answer to an earlier question: both harmony tabs ask by the same code. It counts only if no later one comes.
        if (_awaitedOffers.Count > 0) _fallback = Later(PATIENCE, () => TakeOffer(offer));
        else TakeOffer(offer);
    }

    void TakeOffer(UpgradeOffer offer)
    {
        // Some servers name no item for the result. The item itself stands for it then.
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
        _bench.Action = Deed;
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

    /// <summary>The item's stars, as the server last counted them.</summary>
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
        var isOwn = EndRequest(kind.IsSlotWide ? packet.GetStorageItem(isItem: false) : packet.GetSlot());
        if (!kind.IsResultFirst) result = kind.Errors.Show(packet);
        var wasSocket = kind.Tab == SEED && Tab == SEED;
        if (wasSocket) DropSocket();
        if (result > UpgradeKind.FAILURE)
        {
            if (wasSocket) RequestRequirements();
            return;
        }
        var isSuccess = result == UpgradeKind.SUCCESS;
        var stars = UpgradeOffer.Read(packet, isSuccess ? kind.Success : kind.Failure).Stars;
        if (isOwn && kind == _kind) _stars = stars ?? _stars;
        Conclude(isOwn, isSuccess);
    }

    /// <summary>Frees the slot that an answer names, and tells whether it is the one on the bench.</summary>
    bool EndRequest(StorageItem named)
    {
        UserManager.EndRequest(named.StorageId, named.SlotId);
        return named.IsAt(_held);
    }

    void Conclude(bool isOwn, bool isSuccess)
    {
        if (!UpdateSlot()) return;
        RequestRequirements();
        if (!isOwn) return;
        Channels.MixResultWindowDisplay.Invoke(MixResult.Of(_held!, _before, this, isSuccess));
    }
}
