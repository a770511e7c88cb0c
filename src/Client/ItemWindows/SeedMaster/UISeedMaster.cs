/*
 * Runs a bench with two sections, one for making seed spheres and one for raising them, and lets
 * the server decide each outcome. For an upgrade, HandleSelectSlot asks for a list of spheres and
 * HandleSelectSeed takes the choice: the current sphere goes to the server and enters its slot
 * with the reply, while the sacrifice is placed at once. The current sphere therefore has to come
 * first. HandleClickButtonUpgrade keeps both items busy until the reply, and HandleUpgradeResult
 * then prepares the next round.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The seed master's window: creates seed spheres by a recipe, and upgrades one by sacrificing another.</summary>
public sealed partial class UISeedMaster(UIWindow window) : CraftPanel(window)
{
    enum Section { Create, Upgrade }

    /// <summary>The sphere of the last upgrade request. A success empties <see cref="_slotCurrent"/> before the reply arrives.</summary>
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
        // The flag follows the recipe in the packet, so it has to be read after it. Without the
        // flag, only Create is offered.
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

    // Creating spheres

    void HandleClickCreate() => SendRequest(PacketCode.SEED_MASTER_CREATE, packet => packet.AddUInt16((ushort)_create.Amount));

    void HandleCreateResult(InPacket packet)
    {
        if (ShowOutcome(packet, RecipeTexts, bench: _create) == MixResult.SUCCESS) _create.SetPointsCap(packet.GetBool());
    }

    // Upgrading spheres

    /// <summary>Opens the list of spheres for one of the two slots: the sphere to upgrade, or the sacrifice.</summary>
    void HandleSelectSlot(bool isCurrent)
    {
        var current = _slotCurrent.Held;
        // The list of sacrifices depends on the current sphere, which is sent with the request.
        // Without one, a click on the second slot does nothing.
        if (!isCurrent && current is null) return;
        var help = isCurrent ? T(2221, "The seed sphere that you want to raise.") : T(2222, "The seed sphere that you give up for it.");
        var picker = UIOwnItemPicker.Open(this, help, () => new UISeedSphereItem(sphere => HandleSelectSeed(sphere, isCurrent)));
        picker?.Request(PacketCode.SEED_MASTER_SEED_LIST, packet =>
        {
            // A request for the current sphere consists of false alone. One for the sacrifice is
            // true, followed by the current sphere.
            packet.AddBool(!isCurrent);
            if (!isCurrent) packet.Add(current);
        });
    }

    void HandleSeedList(InPacket packet) => UIOwnItemPicker.Of(this)?.Fill(UIOwnItemPicker.ReadAnswer(packet));

    void HandleSelectSeed(StorageItem sphere, bool isCurrent)
    {
        ClosePicker();
        if (isCurrent) SendRequest(PacketCode.SEED_MASTER_SEED_SELECT, packet => packet.Add(sphere));
        else if (_slotCurrent.Held is not null) _slotSacrifice.Assign(sphere, T("Sacrifice"));
        _upgrade.Refresh();
    }

    void HandleSeedSelect(InPacket packet)
    {
        // The player may have closed the window or gone to Create before the reply, which must
        // then fill nothing.
        if (!packet.GetSuccess() || !Window.IsOpen || !_upgrade.Visible) return;
        // Has to come before ShowOffer, which describes the held item. The arguments below are
        // read from left to right, as the packet has them: the next sphere, then the offer.
        _slotCurrent.Assign(packet.GetStorageItem(isItem: true), T("Now"));
        ShowOffer(packet.GetItem(), MixInformation.ReadOffer(packet));
    }

    void ShowOffer(Item? next, MixInformation? offer)
    {
        // The old sacrifice was chosen for the previous sphere. A null offer also blocks the slot
        // and fades it to half.
        _slotSacrifice.Unassign();
        _slotSacrifice.Interactable = offer is not null;
        _slotSacrifice.Alpha = offer is null ? .5f : 1;
        _slotNext.Assign(next);
        _gainText.Caption = next is null ? s_howTo : $"{Describe(_slotCurrent.Held!.Item!)}  →  {Describe(next).SetColor(Theme.Good)}";
        _upgrade.Show(offer);

        static string Describe(Item sphere) =>
            ItemToolTipManager.BuildSeedSphere(sphere) is { Length: > 0 } option ? option : Item.GetName(sphere, additional: false, loot: false);
    }

    void HandleClickButtonUpgrade()
    {
        if (!_slotCurrent.Verify() || !_slotSacrifice.Verify()) return;
        // Kept in locals because Hold must release the same two items that it has marked, even if
        // the slots change before the reply.
        var current = _slotCurrent.Held;
        var sacrifice = _slotSacrifice.Held;
        _sphereAtServer = current;
        Request.Send(_upgrade, Hold, OutPacket.Create(PacketCode.SEED_MASTER_UPGRADE).Add(current).Add(sacrifice));

        // Releases both slots after the reply, a timeout or a lost connection.
        void Hold(bool isWaiting)
        {
            ShowWaiting(isWaiting);
            StorageManager.SetBusy(current, isWaiting);
            StorageManager.SetBusy(sacrifice, isWaiting);
        }
    }

    void HandleUpgradeResult(InPacket packet)
    {
        // Both spheres lie before the result in the packet, so both are read although only the
        // first is used.
        var current = packet.GetStorageItem(isItem: false);
        // Skips the sacrifice.
        packet.GetStorageItem(isItem: false);
        var asked = _sphereAtServer;
        _sphereAtServer = null;
        var result = UpgradeTexts.Common.Show(packet, Node.Id);
        // A result above FAILURE leaves the slots as they are, and nothing more is read from the
        // packet.
        if (result > MixResult.FAILURE) return;

        var success = result == MixResult.SUCCESS;
        var isPanelOpen = Window.IsOpen && _upgrade.Visible;
        // The flag is read only after a success, and before ShowItems goes on with the same
        // packet.
        if (success) _upgrade.SetPointsCap(packet.GetBool());
        // After a success the sphere is selected again for the next upgrade. After a failure the player can choose another one.
        if (isPanelOpen && success && asked?.SlotId == current.SlotId) HandleSelectSeed(asked, isCurrent: true);
        if (isPanelOpen && !success) HandleSelectSlot(isCurrent: true);
        _slotSacrifice.Unassign();
        ShowItems(packet, success);
    }
}
