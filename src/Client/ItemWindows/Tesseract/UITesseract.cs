/*
 * Leads the player through creating and applying tesseracts, where each step waits for the server.
 * A tab requests its sections, a section requests its requirements, and these fill the panel that
 * Bench returns. On the apply tab, the chosen item is sent as well, and the answer fills both
 * slots with the item now and afterwards. A finished attempt is shown in the result window, and
 * new requirements then start the next round. The requests carry _selectedId, and _selectedItem
 * decides whether a preview is requested again.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Creates tesseracts and applies them to items. Each gives an item a group of attributes.</summary>
public sealed partial class UITesseract(UIWindow window) : CraftPanel(window)
{
    /// <summary>
    /// Positions of the tabs, in the order in which Layout lists their captions.
    /// </summary>
    const int CREATE = 0, APPLY = 1;

    /// <summary>
    /// The Id goes into the requests, while the ItemId only gives the list its name.
    /// </summary>
    sealed record Section(uint Id, ushort ItemId);

    static readonly Caption s_title = T(2745, "Tesseract");
    static readonly ResultTexts
        s_createTexts = new(T(2753, "It cannot be made now. Has your bag room for it?"))
        {
            // No text, not even the one for other errors: the result window reports the failure.
            { MixResult.FAILURE, "" },
            { 3, NoMaterials },
            { 4, NoCoins },
        },
        s_selectTexts = new() { { 1, T(2758, "This tesseract does not fit that item.") } },
        s_applyTexts = new() { { 2, T(2763, "The tesseract cannot be applied to this item.") }, { 3, NoCoins }, { 4, NoMaterials } };

    /// <summary>The id of the selected section.</summary>
    uint _selectedId;

    /// <summary>The group of attributes that the selected tesseract gives.</summary>
    uint _attributeGroup;

    /// <summary>The item to which the tesseract is applied. Its preview is requested again after new requirements.</summary>
    StorageItem? _selectedItem;

    /// <summary>Whether the next item list opens the picker, because the player has clicked the empty item slot.</summary>
    bool _opensPicker;

    /// <summary>Whether the player had a talisman when the requirements were last requested.</summary>
    bool _heldTalisman;

    /// <summary>The item before the last tesseract was applied, to show what has changed.</summary>
    Item? _before;

    bool IsCreate => _tabs.Selected == CREATE;
    /// <summary>
    /// Follows the open tab, so code that uses it works on the new panel as soon as the tab has
    /// changed.
    /// </summary>
    RecipePanel Bench => IsCreate ? _create : _apply;

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.TESSERACT_OPEN, _ => Window.Show());
        OnTab(CREATE, PacketCode.TESSERACT_CREATE_SECTION, HandleSections);
        OnTab(CREATE, PacketCode.TESSERACT_CREATE_REQUIREMENTS, HandleCreateRequirements);
        OnTab(CREATE, PacketCode.TESSERACT_CREATE, HandleCreate);
        OnTab(APPLY, PacketCode.TESSERACT_APPLY_SECTION, HandleSections);
        OnTab(APPLY, PacketCode.TESSERACT_APPLY_REQUIREMENTS, HandleApplyRequirements);
        OnTab(APPLY, PacketCode.TESSERACT_APPLY_ITEM_LIST, HandleApplyItemList);
        OnTab(APPLY, PacketCode.TESSERACT_APPLY_SELECT_ITEM, HandleApplySelectItem);
        OnTab(APPLY, PacketCode.TESSERACT_APPLY, HandleApply);
        WhenOpened(Window, () =>
        {
            // Selecting a tab that is already selected raises no event.
            if (IsCreate) HandleTab(CREATE);
            else _tabs.Selected = CREATE;
        });
        // Only the step between none and some matters: going from 5 talismans to 4 requests
        // nothing, going from 1 to 0 does.
        WhenFundsChange(Window, () =>
        {
            // The requirements say whether a talisman can be used, which changes with the first and the last one.
            if (Bench.Recipe is not null && _heldTalisman != HoldsTalisman) RequestRequirements();
        });
    }

    /// <summary>Handles a reply only while the tab that requested it is open.</summary>
    void OnTab(int tab, ushort code, Action<InPacket> handler) => On(code, packet =>
    {
        if (Window.IsOpen && _tabs.Selected == tab) handler(packet);
    });

    protected override void HandleClose()
    {
        Clear();
        // Replaces the packet that the base method sends.
        OutPacket.SendSimple(PacketCode.TESSERACT_CLOSE);
    }

    /// <summary>
    /// Empties only the panel of the open tab. The other one is emptied when its tab is opened, as
    /// HandleTab calls this after the change.
    /// </summary>
    void Clear()
    {
        ClosePicker();
        _slotCurrent.Unassign();
        _selectedItem = null;
        Bench.Show(null);
    }

    void HandleTab(int tab)
    {
        _create.Visible = tab == CREATE;
        _apply.Visible = tab == APPLY;
        Clear();
        // The old sections go before the request, so that none of the other tab can be chosen
        // while the reply is awaited.
        _sections.Clear();
        SendRequest(IsCreate ? PacketCode.TESSERACT_CREATE_SECTION : PacketCode.TESSERACT_APPLY_SECTION);
    }

    void HandleSections(InPacket packet)
    {
        _sections.Fill(packet.List(packet.GetUInt8(), static body => new Section(body.GetUInt32(), body.GetUInt16())));
        // Continues with HandleSelectListEvent, which requests the requirements of the first
        // section.
        _sections.SelectFirst();
    }

    void HandleSelectListEvent(Section section)
    {
        _selectedId = section.Id;
        // Also forgets the chosen item. Otherwise HandleApplyRequirements would request a preview
        // of it for the new tesseract.
        Clear();
        RequestRequirements();
    }

    static bool HoldsTalisman => InventoryManager.Instance.GetItemAmount(RecipePanel.LUCK_TALISMAN) > 0;

    void RequestRequirements()
    {
        // Noted with each request, so that a later change of funds is compared with the state for
        // which the requirements were requested.
        _heldTalisman = HoldsTalisman;
        var code = IsCreate ? PacketCode.TESSERACT_CREATE_REQUIREMENTS : PacketCode.TESSERACT_APPLY_REQUIREMENTS;
        SendRequest(code, packet => packet.AddUInt32(_selectedId));
    }

    /// <summary>
    /// Reads the part that both replies share. The callers read their own fields around it: the
    /// result before and the greatest amount after it for creating, the group of attributes after
    /// it for applying.
    /// </summary>
    MixInformation ReadRequirements(InPacket packet)
    {
        // The initializers run in the order in which they are written, and each takes the next
        // bytes of the packet. Changing their order would misread everything after them.
        var recipe = new MixInformation
        {
            Materials = MixMaterials.ReadList(packet),
            Price = packet.GetInt64(),
            SuccessRate = packet.GetUInt8(),
            AdditionalSuccessRate = packet.GetUInt8(),
            RewardPoints = packet.GetInt32(),
            RewardPointsCap = packet.GetBool(),
            Flags = packet.GetBool() ? MixInformation.TALISMAN : default,
        };
        Bench.HasTalisman = packet.GetBool();
        return recipe;
    }

    /// <summary>Whether all materials are fixed. The requests have no field for materials that the player chooses.</summary>
    static bool HasOnlyFixed(RecipePanel bench) => !bench.Recipe!.Materials.Any(static material => material.Selectable);

    // Creating

    void HandleCreateRequirements(InPacket packet)
    {
        var result = packet.GetItem();
        // The requirements are read before the fields in the braces, so MaxAmount takes the value
        // that follows them in the packet.
        var recipe = ReadRequirements(packet) with
        {
            Name = Item.GetName(result, additional: false, loot: false),
            Results = [result],
            MaxAmount = packet.GetInt32(),
        };
        _create.Show(recipe, keepsTalisman: true);
    }

    void HandleClickCreate()
    {
        // Fixed when the question is asked, so that the request matches what the player has agreed
        // to, even if the panel changes meanwhile.
        var id = _selectedId;
        var talisman = _create.UsesTalisman;
        var amount = _create.Amount;
        // An amount of 3 gives "3 × " and the name, an amount of 1 the name alone.
        var name = amount > 1 ? $"{amount} × {_create.Recipe!.Name}" : _create.Recipe!.Name;
        var question = QuestionAbout(T(2749, "Do you want to make this? The materials are used up even if it fails."), name);
        Confirm(s_title, question, Create, acceptText: T("Create"), findIssue: () => _create.Error);

        void Create() => SendRequest(PacketCode.TESSERACT_CREATE, packet => packet.AddUInt32(id).AddBool(talisman).AddInt32(amount));
    }

    void HandleCreate(InPacket packet)
    {
        var result = s_createTexts.Show(packet);
        if (result > MixResult.FAILURE) return;
        var success = result == MixResult.SUCCESS;
        // The packet is read for items only after a success. A failure leaves the list empty.
        List<Item> items = success ? packet.List(packet.GetUInt16(), ItemPackets.GetItem) : [];
        var outcome = MixResult.WithOutcomeText(success, items, this);
        var worked = success ? _create.SuccessCountText(items) : default;
        Channels.MixResultWindowDisplay.Invoke(worked.IsEmpty ? outcome : outcome with { Line = worked });
        // Requested after a failure too, since the materials are used up either way.
        RequestRequirements();
    }

    // Applying

    void HandleApplyRequirements(InPacket packet)
    {
        _apply.Show(ReadRequirements(packet), keepsTalisman: true);
        // Must be known before the next preview arrives, because HandleApplySelectItem reads the
        // new attributes with it.
        _attributeGroup = packet.GetUInt32();
        // Renews the preview after a tesseract has been applied. After a change of section there
        // is no chosen item, so nothing is sent.
        if (_selectedItem is { } item) RequestApplySelectItem(item);
    }

    void HandleClickCurrent()
    {
        // A filled slot only describes its item. An empty one requests the list, but not before
        // the requirements have arrived.
        if (_slotCurrent.Held is { } held) Describe(held.Item);
        else if (_apply.Recipe is not null)
        {
            _opensPicker = true;
            AskForItems();
        }
    }

    /// <summary>
    /// Serves the click on the empty slot, and the picker as its Refill.
    /// </summary>
    void AskForItems() => SendRequest(PacketCode.TESSERACT_APPLY_ITEM_LIST, packet => packet.AddUInt32(_selectedId));

    void HandleApplyItemList(InPacket packet)
    {
        var items = packet.List(packet.GetInt32(), ItemPackets.GetSlotWithItem);
        var picker = UIOwnItemPicker.Of(this);
        // If the player has closed the picker before the reply, it stays closed.
        if (picker is null && !_opensPicker) return;
        // Reset at once, so that the reply to a later refill cannot open a picker that the player
        // has closed.
        _opensPicker = false;
        // The message appears only in place of a new picker. One that is already open is filled
        // with the empty list.
        if (picker is null && items.Count == 0)
        {
            PopUp.ShowError(T(2746, "You have no item that this tesseract fits."));
            return;
        }
        picker ??= UIOwnItemPicker.Open(this, T("The item that takes the tesseract."), () => new UITesseractApplyItem(HandleClickItem));
        picker?.Refill = AskForItems;
        picker?.Fill(items);
    }

    void HandleClickItem(StorageItem item)
    {
        // The section may change while the question is open. The item is sent only if the same
        // section is still selected on the apply tab.
        var id = _selectedId;
        var question = QuestionAbout(T(2757, "Do you want to lay this item on the bench?"), Item.GetItemNameWithColor(item.Item!));
        Confirm(s_title, question, () =>
        {
            ClosePicker();
            if (id == _selectedId && !IsCreate && AreAvailable(item)) RequestApplySelectItem(item);
        }, acceptText: T("Choose"), findIssue: () => CheckNotMoved(item));
    }

    void RequestApplySelectItem(StorageItem item)
    {
        // Has to be kept, because HandleApplySelectItem takes the slot from it: the reply is read
        // for the two items and the attributes, not for a slot.
        _selectedItem = item;
        SendRequest(PacketCode.TESSERACT_APPLY_SELECT_ITEM, packet => packet.AddUInt32(_selectedId).AddSlot(item));
    }

    void HandleApplySelectItem(InPacket packet)
    {
        // The item is null if the slot was emptied or the section changed before the reply, which
        // then no longer applies.
        if (!s_selectTexts.CheckResult(packet) || _selectedItem is null) return;
        var current = packet.GetItem();
        var next = packet.GetItem();
        // The new attributes come after both items in the packet and are added to the second one.
        next.ParseUpgradeAttribute(_attributeGroup, packet);
        // Joins the known slot with the item as the server sees it. Comes before ShowChange, which
        // compares the contents of both slots.
        _slotCurrent.Assign(_selectedItem with { Item = current }, T("Now"));
        ShowChange(current, next);
    }

    void HandleEmptied()
    {
        _selectedItem = null;
        ShowChange(null, null);
    }

    void ShowChange(Item? current, Item? next)
    {
        // Assigned first, because Describe and the readiness of the apply panel depend on it.
        _slotNext.Assign(next);
        // A null item gives an empty text, so the caption below reads the colour only from an item
        // that exists.
        var group = next is null ? "" : LanguageManager.GetText(LanguageFile.ItemAttributesGroup, (int)_attributeGroup, "");
        _gainText.Caption = group == "" ? "" : T("Gains: {0}", group.SetColorID(next!.UpgradeAttributeColorId));
        Describe(current);
        _apply.Refresh();
    }

    void Describe(Item? item)
    {
        _description.Compare(item, _slotCurrent.Held?.Item, _slotNext.GetItem(), isByChance: true);
        // Without the null check, clearing everything would select the empty slot, as null equals
        // null.
        _slotNext.IsSelected = item is not null && item == _slotNext.GetItem();
    }

    void HandleClickApply()
    {
        if (!_slotCurrent.Verify()) return;
        // The section, item and talisman stay those of the click, even through a second question.
        var id = _selectedId;
        var item = _slotCurrent.Held!;
        var talisman = _apply.UsesTalisman;
        // An item that already has attributes of this group leads to a second question, with a
        // check box, before the request is sent.
        var replaces = item.Item!.HasAttributes(_attributeGroup);
        var question = T(2750, "Do you want to apply the tesseract? It is used up even if this fails.");
        Confirm(s_title, QuestionAbout(question, Item.GetItemNameWithColor(item.Item)), replaces ? AskAgain : RequestApplyTesseract,
            acceptText: T("Apply"), findIssue: () => CheckNotMoved(item).Or(_apply.Error));

        void AskAgain() =>
            ConfirmWithCheckBox(s_title, T(2762, "This item has such attributes already. The new ones take their place."),
                RequestApplyTesseract, isDanger: true, acceptText: T("Apply"));

        void RequestApplyTesseract()
        {
            _before = item.Item;
            // Checked once more, because the item can be moved while the questions are open.
            if (AreAvailable(item)) SendRequest(PacketCode.TESSERACT_APPLY, packet => packet.AddUInt32(id).AddSlot(item).AddBool(talisman));
        }
    }

    void HandleApply(InPacket packet)
    {
        var result = s_applyTexts.Show(packet);
        // Other results have shown their text already and leave the item and the panel untouched.
        if (result > MixResult.FAILURE) return;
        var success = result == MixResult.SUCCESS;
        // If the slot has been emptied before the reply, the outcome is shown without a comparison
        // of the item.
        var outcome = _slotCurrent.Held is { } item ? MixResult.OfUpgrade(item, _before, this, success) : MixResult.WithOutcomeText(success, [], this);
        Channels.MixResultWindowDisplay.Invoke(outcome);
        // After a failure, the item and the requirements are unchanged.
        if (success) RequestRequirements();
    }
}
