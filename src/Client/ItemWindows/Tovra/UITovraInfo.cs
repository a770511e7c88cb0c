/*
 * Shows one tovra and sends the player's requests about it to the server. A selected slot arrives
 * in HandleTovraSelect, which decides whether the tovra is the player's own, and Build then fills
 * the card. The buttons work on _held: most ask for confirmation first, and SendRequest reserves
 * the slot before it sends the packet. The answer comes back through FinishRequest, which frees
 * the slot and shows a refusal if there is one.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.ItemWindows;

/// <summary>The card of a tovra, with its model, tooltip and actions. Another player's tovra has no actions.</summary>
public sealed partial class UITovraInfo(UIWindow window) : Panel
{
    /// <summary>Result bytes of the requests. <see cref="Refusals"/> has the others.</summary>
    const byte DONE = 0, NO_TOVRA = 5, NEEDLESS = 6, CANNOT_PAY = 7;

    /// <summary>A result of destroying. For other requests, the same number is <see cref="NO_TOVRA"/>.</summary>
    const byte ITEMS_LOCKED = 5;

    /// <summary>
    /// {0} is the name of the item that pays and {1} the amount. The card and GetHealQuestion share
    /// this text.
    /// </summary>
    static readonly Caption s_heal = T(382, "Do you want to heal this tovra?<br>Price: {1} {0}");

    /// <summary>The player's tovra on the card. Null while the card is closed or shows another player's tovra.</summary>
    StorageItem? _held;
    /// <summary>
    /// Watches the slot of the player's own tovra, with Build and window.Hide as callbacks. It is
    /// stopped before another tovra is selected and when the card closes.
    /// </summary>
    readonly SlotWatch _watch = new();

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.ItemInfo(StorageType.Tovra), HandleTovraSelect);
        WhenClosed(window, ReleaseTovra);
        OnAnswer(PacketCode.PET_REPAIR, T(410, "This tovra needs no healing."), T(411, "You cannot pay for the healing."));
        OnAnswer(PacketCode.PET_UPGRADE, T(413, "This tovra cannot grow any further."), T(414, "You lack what it needs to grow."), "TovraUpgrade");
        OnAnswer(PacketCode.PET_EVOLVE, T(416, "This tovra cannot evolve."), T(417, "You lack what it needs to evolve."), "TovraEvolve");
        OnDestroyAnswer();
    }

    void ReleaseTovra()
    {
        _watch.Stop();
        _held = null;
        _stage.Show(null);
    }

    void HandleTovraSelect(UIItemSlot? slot)
    {
        // A null or empty slot leaves the card as it is.
        if (slot?.GetStorageItem() is not { Item: { } item } held) return;
        _watch.Stop();
        // Only an item that the player's own storage holds in that very slot counts as held.
        // Otherwise _held stays null, which hides the buttons and makes their handlers do nothing.
        _held = held.StorageId == StorageType.Tovra && StorageManager.GetItem(held) == item ? held : null;
        if (_held is not null) _watch.Follow(held, Build, window.Hide);
        window.ShowFor(slot);
        Build(item);
        _lines.ScrollToTop();
    }

    void Build(Item item)
    {
        // The new item replaces the old one in _held first, because the buttons read their prices
        // and materials from there.
        if (_held is not null) _held = _held with { Item = item };
        _stage.Title.ShowName(item);
        _stage.Glow = item.ThemedNameColor;
        _stage.Show(item.EquipmentData);
        _toolTipText.Show(ItemToolTipManager.Describe(new(item, StorageType.Tovra)));
        _buttons.Visible = _held is not null;
        // Equipped tovras have slots below TYPES. Without a held tovra the comparison with null
        // gives false, which does not matter as the buttons are hidden then.
        var isOut = _held?.SlotId < TovraManager.TYPES;
        _unequip.Visible = isOut;
        _equip.Visible = !isOut;
        _repair.Interactable = item.Durability < item.MaxDurability;
        _upgrade.Visible = item.HasChainedId(TOVRA_UPGRADE);
        _evolve.Visible = item.HasChainedId(TOVRA_EVOLVE);
    }

    // Requests

    void HandleClickMove()
    {
        if (_held is not null) UITovra.ToggleEquipped(_held.SlotId);
        window.Hide();
    }

    void HandleClickRepair() => ConfirmRequest(PacketCode.PET_REPAIR, _held?.Item?.RepairItem, _held?.Item?.RepairPrice,
        T(372, "Heal the tovra"), s_heal);

    void HandleClickUpgrade() => ConfirmRequest(PacketCode.PET_UPGRADE, _held?.Item?.TovraUpgradeItem, _held?.Item?.TovraUpgradeItemAmount,
        T(373, "Upgrade the tovra"), T(386, "Do you want this tovra to grow?<br>Takes: {1} × {0}"));

    void HandleClickEvolve() => ConfirmRequest(PacketCode.PET_EVOLVE, _held?.Item?.TovraEvolveItem, _held?.Item?.TovraEvolveItemAmount,
        T(374, "Evolve the tovra"), T(390, "Do you want this tovra to evolve?<br>Takes: {1} × {0}"));

    void ConfirmRequest(ushort code, Item? cost, long? amount, Caption title, Caption question)
    {
        // The tovra is captured here, so the confirmed request still names the one asked about,
        // even if the card has closed or changed meanwhile. Without a cost item there is no
        // question and no request.
        if (_held is not { } held || cost is null) return;
        var text = question.With(Item.GetItemNameWithColor(cost), amount);
        ConfirmPrice(title, text, () => SendRequest(code, held), title, (cost.Id, amount ?? 0));
    }

    /// <summary>The text that asks whether to heal a tovra, for other windows that offer it.</summary>
    public static Caption GetHealQuestion(Item tovra) => s_heal.With(Item.GetItemNameWithColor(tovra.RepairItem), tovra.RepairPrice);

    void HandleClickDestroy()
    {
        if (_held is not { } held) return;
        var question = T(400, "Do you really want to destroy this tovra? It will be gone for good.");
        Confirm(T(240, "Destroy"), QuestionAbout(question, Item.GetItemNameWithColor(held.Item!)), Destroy, isDanger: true, acceptText: T("Destroy"));

        // Works on the captured tovra, since hiding the window clears _held through ReleaseTovra.
        void Destroy()
        {
            SendRequest(PacketCode.PET_DESTROY, held);
            window.Hide();
        }
    }

    static void SendRequest(ushort code, StorageItem held)
    {
        // Nothing is sent if the slot cannot be reserved. The slot travels as a single byte, and
        // the answer names it again so that FinishRequest can free it.
        if (held.Reserve()) OutPacket.Create(code).AddUInt8((byte)held.SlotId).Send();
    }

    // Answers

    /// <param name="effect">Played on the model after a success.</param>
    void OnAnswer(ushort code, Caption needless, Caption cannotPay, string? effect = null)
    {
        // Each request fills its own table, because one number can have different meanings: 5 is
        // NO_TOVRA here but ITEMS_LOCKED after destroying.
        var texts = Refusals();
        texts.Add(NO_TOVRA, T(409, "There is no tovra in this place."));
        texts.Add(NEEDLESS, needless);
        texts.Add(CANNOT_PAY, cannotPay);
        On(code, packet =>
        {
            // FinishRequest comes first in the condition, so the slot is freed in any case. The
            // effect plays only if the card still shows the slot that the answer names.
            if (FinishRequest(packet, texts) is { } slot && effect is not null && slot == _held?.SlotId) _stage.Play(effect);
        });
    }

    void OnDestroyAnswer()
    {
        var texts = Refusals();
        // This refusal carries a further 64-bit value in the packet, which is read only when the
        // text is needed.
        texts.Add(ITEMS_LOCKED, static packet => UserManager.DescribeLock(packet.GetInt64()));
        On(PacketCode.PET_DESTROY, packet => FinishRequest(packet, texts));
    }

    /// <summary>Reads an answer, frees its slot and shows why the server has refused. Returns the slot after a success, otherwise null.</summary>
    static byte? FinishRequest(InPacket packet, ResultTexts texts)
    {
        // The reading order is fixed: result, slot, then whatever the chosen text reads from the
        // packet.
        var result = packet.GetUInt8();
        var slot = packet.GetUInt8();
        // The slot is freed whatever the result, or a refused tovra would stay blocked.
        TovraManager.Instance.SetBusy(slot, false);
        return texts.ShowText(result, packet, packet.Code) == DONE ? slot : null;
    }

    /// <summary>The refusals that all requests share.</summary>
    static ResultTexts Refusals() => new()
    {
        { 1, Phrase.NotNow },
        { 2, T(402, "You cannot look after your tovras while you are busy.") },
        { 3, T(403, "This tovra is locked.") },
        { 4, T(404, "You cannot look after your tovras here.") },
    };
}
