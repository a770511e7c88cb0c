/*
 * Runs the pet trainer's dialogue with the server. HandleOpen reads the offers and fills the
 * section list, and HandleSelectList then empties the slots and shows the panel of the chosen
 * service. From there each service has its own path: a click sends a request, and a result handler
 * shows the outcome and updates the panel. Upgrades and guardian changes first need an item in a
 * slot, from which the costs are found. Closing the window or choosing another section drops these
 * items.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The pet trainer's window: creates pets by recipes, upgrades them, and changes the options of guardian mounts.</summary>
public sealed partial class UIPetTrainer(UIWindow window) : CraftPanel(window)
{
    /// <summary>
    /// The trainer's services. A guardian mount's options can be changed a limited number of times. <see cref="OptionRemove"/> lowers the
    /// count of changes by one.
    /// </summary>
    enum Service { Create, Upgrade, OptionChange, OptionRemove }

    /// <param name="Id">The id of the recipe or upgrade. The two services for guardian mounts have none.</param>
    sealed record Section(Service Service, uint Id, Caption Name);

    static readonly Caption s_change = T(1947, "Change options"), s_remove = T(1951, "One more change");
    static readonly ResultTexts s_guardianTexts = new()
    {
        { 2, Phrase.WrongItem },
        { 3, Phrase.UnfitItem },
        { 5, UpgradeTexts.NoMaterials },
        { 6, UpgradeTexts.NoCoins },
        { 7, UpgradeTexts.CannotPay },
        { 8, UpgradeTexts.Locked },
    };

    MixInformation[] _mixList = [];
    /// <summary>
    /// Costs by the mount's base level, one table for each guardian service. They stay separate
    /// because the same level can have a different price in each.
    /// </summary>
    Dictionary<int, MixInformation> _guardianOptionChangeData = [], _guardianOptionChangeRemoveData = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.PET_TRAINER_OPEN, HandleOpen);
        On(PacketCode.PET_TRAINER_CREATE, HandleCreateResult);
        On(PacketCode.PET_TRAINER_UPGRADE, HandleUpgradeResult);
        // The table is chosen by the packet's code and not by the selected section, so a reply
        // still updates the right costs if the player has moved on.
        On(PacketCode.GUARDIAN_MOUNT_OPTION_CHANGE, packet => HandleGuardianResult(packet, _guardianOptionChangeData));
        On(PacketCode.GUARDIAN_MOUNT_OPTION_CHANGE_REMOVE, packet => HandleGuardianResult(packet, _guardianOptionChangeRemoveData));
    }

    protected override void HandleClose()
    {
        base.HandleClose();
        EmptySlots();
    }

    void HandleOpen(InPacket packet)
    {
        Window.Show();
        // The packet is read strictly in order: recipes, upgrades, then the costs of changing and
        // of removing. The recipe count is one byte, but the upgrade count is a 32-bit number.
        _mixList = [.. MixInformation.Distinct(packet.List(packet.GetUInt8(), MixInformation.ReadWithoutTalisman))];
        var recipes = _mixList.Select(static recipe => new Section(Service.Create, recipe.Id, recipe.Name));
        var upgrades = packet.List(packet.GetInt32(), static body => new Section(Service.Upgrade, body.GetUInt32(), body.GetString()));
        List<Section> sections = [.. recipes, .. upgrades.DistinctBy(KeyOf)];
        _guardianOptionChangeData = GuardianOptionChangeData.ReadList(packet);
        _guardianOptionChangeRemoveData = GuardianOptionChangeData.ReadList(packet);
        // A guardian service appears only if the server sent costs for it. Its id of 0 is no
        // problem, because KeyOf includes the service.
        if (_guardianOptionChangeData.Count > 0) sections.Add(new(Service.OptionChange, 0, s_change));
        if (_guardianOptionChangeRemoveData.Count > 0) sections.Add(new(Service.OptionRemove, 0, s_remove));
        _sections.Fill(sections);
        if (sections.Count > 0) _sections.SelectFirst();
        else HandleSelectList(null);
    }

    /// <summary>
    /// Recipes and upgrades are numbered separately, so the id alone is not unique. Recipe 7 and
    /// upgrade 7 have different keys and both stay in the list.
    /// </summary>
    static object KeyOf(Section section) => (section.Service, section.Id);

    void HandleSelectList(Section? section)
    {
        // Without a section the create panel is shown with no recipe, since a missing id matches
        // nothing in _mixList.
        var service = section?.Service ?? Service.Create;
        ClosePicker();
        // The slots are emptied before the panels change, so an item chosen for one section is not
        // carried over to another.
        EmptySlots();
        _create.Visible = service == Service.Create;
        _upgrade.Visible = service == Service.Upgrade;
        _guardian.Visible = service is Service.OptionChange or Service.OptionRemove;
        if (service == Service.Create) _create.Show(Array.Find(_mixList, recipe => recipe.Id == section?.Id));
        else if (service == Service.Upgrade) _upgradeTitle.Caption = section!.Name;
        else
        {
            _guardianMountOptionsTitleText.Caption = section!.Name;
            // Both guardian services share this panel, so the button takes the section's name too.
            _guardian.Action = section.Name;
        }
    }

    void EmptySlots()
    {
        _slotCurrent.Unassign();
        _guardianMountOptionSlotCurrent.Unassign();
    }

    // Creating pets

    void HandleClickCreate() =>
        SendRequest(PacketCode.PET_TRAINER_CREATE, packet => packet.AddUInt16(_create.Recipe!.Id).AddUInt16((ushort)_create.Amount));

    void HandleCreateResult(InPacket packet)
    {
        var result = ShowOutcome(packet, RecipeTexts, bench: _create);
        // The flag follows the outcome in the packet and is read only after a success. It is
        // applied to all recipes, not just the one that was made.
        if (result == MixResult.SUCCESS) _create.SetPointsCap(packet.GetBool(), _mixList);
        // Resets the amount to 1, so that another attempt does not lose as much by accident.
        if (result == MixResult.FAILURE) _create.Show(_create.Recipe);
    }

    // Upgrading pets

    void HandleClickSlot() =>
        Channels.ItemRequirementDisplay.Invoke(ItemRequirementRequest.ForPetTrainer(_sections.Selected!.Id, HandleMountSlotAcceptItem));

    void HandleMountSlotAcceptItem(ItemRequirementSelectedData selected)
    {
        if (selected.Type != ItemRequirementRequest.PET_TRAINER_UPGRADE) return;
        // The player may have selected another section while choosing an item. The answer is then
        // dropped here, or by the id check below if the other section is also an upgrade.
        if (_sections.Selected is not { Service: Service.Upgrade } section) return;
        var packet = selected.Packet;
        if (packet.GetUInt32() != section.Id) return;
        // The upgrade request contains no storage, only a slot of the inventory.
        if (selected.Storage != StorageType.Inventory)
        {
            PopUp.ShowError(T("Take it off first."));
            return;
        }
        _slotCurrent.Assign(new(selected.Storage, selected.SlotId, selected.Item), T("Now"));
        // Continues in the same packet, right after the section id. The offer has to be read
        // before the results, whose count is one byte.
        ShowOffer(MixInformation.ReadOffer(packet) with
        {
            AdditionalSuccessRate = selected.SuccessRate,
            Results = packet.List(packet.GetUInt8(), ItemPackets.GetItem),
        });
    }

    /// <summary>
    /// Shows the costs and possible results for the chosen pet. Null clears the recipe and brings
    /// back the placeholder for the unknown result.
    /// </summary>
    void ShowOffer(MixInformation? offer)
    {
        _upgrade.Show(offer);
        _resultsUpgrade.Show(offer?.Results ?? []);
        _resultsUpgrade.Visible = offer is not null;
        _unknownResult.Visible = offer is null;
    }

    void HandleClickUpgrade()
    {
        if (!_slotCurrent.Verify()) return;
        // The pet and the upgrade are taken now, so the request sends what the question named even
        // if the selection changes before the player accepts.
        var pet = _slotCurrent.Held!;
        var upgrade = _sections.Selected!.Id;
        var question = QuestionAbout(T(2234, "If the training fails, your pet and the materials may be lost."), Item.GetItemNameWithColor(pet.Item!));
        Confirm(T(1332, "Are you sure?"), question, () =>
        {
            // Checked again on acceptance, because the pet may have moved or become busy while the
            // question was open.
            if (AreAvailable(pet)) SendRequest(PacketCode.PET_TRAINER_UPGRADE, packet => packet.AddUInt8((byte)pet.SlotId).AddUInt32(upgrade));
        }, acceptText: T("Train"), findIssue: () => CheckNotMoved(pet).Or(_upgrade.Error));
    }

    void HandleUpgradeResult(InPacket packet)
    {
        // The slot number stands before the outcome, so it must be read first. The slot is
        // released whatever the outcome is.
        UserManager.ReleaseSlot(StorageType.Inventory, packet.GetUInt8());
        if (ShowOutcome(packet, RecipeTexts) <= MixResult.FAILURE) _slotCurrent.Unassign();
    }

    // Options of guardian mounts

    bool IsChange => _sections.Selected?.Service == Service.OptionChange;
    Item? Guardian => _guardianMountOptionSlotCurrent.Held?.Item;

    bool CanChangeGuardian()
    {
        if (Guardian is not { Kind2: ItemKind2.GUARDIAN_MOUNT } mount) return false;
        var changes = mount.GuardianMountOptionChangeCount;
        // With a maximum of 5, a mount can be changed at counts 0 to 4. Lowering the count needs
        // at least 1.
        return IsChange ? changes < mount.GuardianMountOptionChangeCountMax : changes > 0;
    }

    void HandleClickGuardianSlot()
    {
        var picker = UIOwnItemPicker.Open(this, T("A mount from your bag."), () => new UIGuardianMountItem(OnSelectGuardianEvent));
        if (picker is null) return;
        // The picker keeps this function so that it can list the mounts again later. The call
        // below does the first filling.
        picker.Refill = ShowMounts;
        ShowMounts();

        void ShowMounts()
        {
            var items = StorageManager.HeldIn(StorageType.Inventory);
            picker.Fill(items.Where(static held => held.Item!.Kind2 == ItemKind2.GUARDIAN_MOUNT));
        }
    }

    void OnSelectGuardianEvent(int slot)
    {
        ClosePicker();
        // While the picker was open, another section may have been chosen or the mount may have
        // left its slot.
        if (!_guardian.Visible || InventoryManager.Instance.GetItem(slot) is not { } mount) return;
        _guardianMountOptionSlotCurrent.Assign(new(StorageType.Inventory, slot, mount), T("Now"));
        UpdateGuardianOptionChangeData();
    }

    void UpdateGuardianOptionChangeData()
    {
        var costs = IsChange ? _guardianOptionChangeData : _guardianOptionChangeRemoveData;
        // No mount, or a base level without an entry in the table, gives null and thus a panel
        // without costs.
        _guardian.Show(Guardian is { } mount ? costs.GetValueOrDefault(mount.BaseLevel) : null);
        // An empty notice also removes the lines that an earlier failure put above the options.
        DescribeGuardian(new());
    }

    /// <summary>Shows the options of the chosen mount.</summary>
    /// <param name="notice">The lines above the options.</param>
    void DescribeGuardian(ToolTipText notice)
    {
        var text = Guardian is { } mount ? notice.Then(ItemToolTipManager.DescribeGuardian(mount, addLimit: true, addElite: false)) : null;
        _guardianMountOptionsText.Show(Guardian, text);
    }

    void HandleClickGuardian()
    {
        if (!_guardianMountOptionSlotCurrent.Verify()) return;
        SendRequest(IsChange ? PacketCode.GUARDIAN_MOUNT_OPTION_CHANGE : PacketCode.GUARDIAN_MOUNT_OPTION_CHANGE_REMOVE,
            packet => packet.AddSlot(_guardianMountOptionSlotCurrent.Held!));
    }

    void HandleGuardianResult(InPacket packet, Dictionary<int, MixInformation> costs)
    {
        UserManager.ReleaseSlot(packet);
        // The texts are for the codes that are special to this service. The rest of the packet is
        // read only after a success.
        var result = s_guardianTexts.Show(packet, Node.Id);
        if (result == MixResult.FAILURE)
        {
            UIMixResultWindow.PlayOutcomeSound(false);
            // A failure opens no result window, and the message at the top of the screen is easily missed, so it is shown here too.
            DescribeGuardian(new ToolTipText().Heading(MixResult.Failed, Theme.Bad).Line(MixResult.UsedUp));
            Channels.ShowError($"{MixResult.Failed}. {MixResult.Unharmed}");
        }
        if (result != MixResult.SUCCESS) return;
        var isCapped = packet.GetBool();
        // The entries are changed in place, so mounts of every level in this table get the new
        // flag. Refresh then redraws the panel with it.
        foreach (var cost in costs.Values) cost.RewardPointsCap = isCapped;
        _guardian.Refresh();
    }
}

/// <summary>The costs of changing a guardian mount's options, or of lowering the count of changes.</summary>
public static class GuardianOptionChangeData
{
    /// <summary>Reads the costs. The key is the mount's base level.</summary>
    public static Dictionary<int, MixInformation> ReadList(InPacket packet)
    {
        Dictionary<int, MixInformation> costs = [];
        var rows = packet.List(packet.GetUInt8(), static body => (body.GetUInt8(), Read(body)));
        // If a base level occurs twice, the later entry wins.
        foreach (var (baseLevel, cost) in rows) costs[baseLevel] = cost;
        return costs;
    }

    /// <summary>
    /// The initialisers run from top to bottom, so their order is the order of the fields in the
    /// packet and must not be changed. A material with amount 0 is still read, but leaves the list
    /// empty.
    /// </summary>
    static MixInformation Read(InPacket packet) => new()
    {
        Materials = MixMaterials.Read(packet) is { Amount: > 0 } material ? [material] : [],
        SuccessRate = packet.GetUInt8(),
        RewardPoints = packet.GetInt32(),
        RewardPointsCap = packet.GetBool(),
        Price = packet.GetInt64(),
    };
}
