using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The window of the seed master, who makes seed spheres by a recipe, and raises one by sacrificing another.</summary>
public sealed partial class UISeedMaster(UIWindow window) : CraftPanel(window)
{
    enum Section { Create, Upgrade }

    /// <summary>The sphere that the server is working on. The stage drops a sphere that turns into a better one; this still names its slot.</summary>
    StorageItem? _sphereAtServer;

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.SEED_MASTER_OPEN, HandleOpen);
        On(PacketCode.SEED_MASTER_CREATE, HandleCreateResult);
        On(PacketCode.SEED_MASTER_UPGRADE, HandleUpgradeResult);
        On(PacketCode.SEED_MASTER_SEED_LIST, HandleSeedList);
        On(PacketCode.SEED_MASTER_SEED_SELECT, HandleSeedSelect);
    }

    protected override void HandleClose()
    {
        base.HandleClose();
        _slotCurrent.Unassign();
    }

    void HandleOpen(InPacket packet)
    {
        Window.Show();
        _create.Show(MixInformation.ReadWithoutTalisman(packet));
        _sections.Fill(packet.GetBool() ? [Section.Create, Section.Upgrade] : [Section.Create]);
        _sections.Select(Section.Create);
    }

    void HandleUpdateTab(Section section)
    {
        _create.Visible = section == Section.Create;
        _upgrade.Visible = section == Section.Upgrade;
        if (section == Section.Upgrade) return;
        ClosePicker();
        _slotCurrent.Unassign();
    }

    // New spheres

    void HandleClickCreate() => Ask(PacketCode.SEED_MASTER_CREATE, packet => packet.AddUInt16((ushort)_create.Amount));

    void HandleCreateResult(InPacket packet)
    {
        if (ShowOutcome(packet, RecipeTexts, bench: _create) == MixResult.SUCCESS) _create.SetPointsCap(packet.GetBool());
    }

    // Better spheres

    /// <summary>Lets the player pick a sphere for one of the two slots: the sphere that is raised, or the sacrifice for it.</summary>
    void HandleSelectSlot(bool isCurrent)
    {
        var current = _slotCurrent.Held;
        if (!isCurrent && current is null) return;
        var help = isCurrent ? T(2221, "The seed sphere that you want to raise.") : T(2222, "The seed sphere that you give up for it.");
        var picker = UIOwnItemPicker.Open(this, help, () => new UISeedSphereItem(sphere => HandleSelectSeed(sphere, isCurrent)));
        picker?.Request(PacketCode.SEED_MASTER_SEED_LIST, packet =>
        {
            packet.AddBool(!isCurrent);
            if (!isCurrent) packet.Add(current);
        });
    }

    void HandleSeedList(InPacket packet) => UIOwnItemPicker.Of(this)?.Fill(UIOwnItemPicker.ReadAnswer(packet));

    void HandleSelectSeed(StorageItem sphere, bool isCurrent)
    {
        ClosePicker();
        if (isCurrent) Ask(PacketCode.SEED_MASTER_SEED_SELECT, packet => packet.Add(sphere));
        else if (_slotCurrent.Held is not null) _slotSacrifice.Assign(sphere, T("Sacrifice"));
        _upgrade.Refresh();
    }

    void HandleSeedSelect(InPacket packet)
    {
        if (!packet.Succeeded() || !Window.IsOpen || !_upgrade.Visible) return;
        _slotCurrent.Assign(packet.GetStorageItem(isItem: true), T("Now"));
        ShowOffer(packet.GetItem(), MixInformation.ReadTerms(packet));
    }

    void ShowOffer(Item? next, MixInformation? offer)
    {
        _slotSacrifice.Unassign();
        _slotSacrifice.Interactable = offer is not null;
        _slotSacrifice.Alpha = offer is null ? .5f : 1;
        _slotNext.Assign(next);
        _gainText.Caption = next is null ? s_howTo : $"{Gives(_slotCurrent.Held!.Item!)}  →  {Gives(next).SetColor(Theme.Good)}";
        _upgrade.Show(offer);

        static string Gives(Item sphere) =>
            ItemToolTipManager.BuildSeedSphere(sphere) is { Length: > 0 } option ? option : Item.GetName(sphere, additional: false, loot: false);
    }

    void HandleClickButtonUpgrade()
    {
        if (!_slotCurrent.Verify() || !_slotSacrifice.Verify()) return;
        var current = _slotCurrent.Held;
        var sacrifice = _slotSacrifice.Held;
        _sphereAtServer = current;
        Request.Send(_upgrade, Hold, OutPacket.Create(PacketCode.SEED_MASTER_UPGRADE).Add(current).Add(sacrifice));

        // However the wait ends, by the answer, the link or the time, both slots are free again.
        void Hold(bool isWaiting)
        {
            ShowWaiting(isWaiting);
            StorageManager.SetBusy(current, isWaiting);
            StorageManager.SetBusy(sacrifice, isWaiting);
        }
    }

    void HandleUpgradeResult(InPacket packet)
    {
        var current = packet.GetStorageItem(isItem: false);
        var asked = _sphereAtServer;
        _sphereAtServer = null;
        // An answer frees the slots that it names, even if it comes after the wait has ended.
        StorageManager.SetBusy(current, false);
        StorageManager.SetBusy(packet.GetStorageItem(isItem: false), false);
        var result = UpgradeTexts.Usual.Show(packet, Node.Id);
        if (result > MixResult.FAILURE) return;

        var success = result == MixResult.SUCCESS;
        var isAtWork = Window.IsOpen && _upgrade.Visible;
        if (success) _upgrade.SetPointsCap(packet.GetBool());
        // After a success the same sphere can be raised again at once. After a failure the player picks another one.
        if (isAtWork && success && asked?.SlotId == current.SlotId) HandleSelectSeed(asked, isCurrent: true);
        if (isAtWork && !success) HandleSelectSlot(isCurrent: true);
        _slotSacrifice.Unassign();
        ShowItems(packet, success);
    }
}
