/*
 * Decides which actions the shown item allows, and starts them. Display sets the buttons from the
 * item's flags and from whether it is worn or carried; a click then acts on Held. Some actions go
 * straight to UserManager, Sender or a channel. Others pass an ItemQuestion through AskAbout to
 * UIItemQuestion, which limits the amount by MaxAmount and hands the chosen one to Accept. Drop,
 * for expensive items, and Destroy ask for confirmation, and keep the item in a local until the
 * answer.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The item card for the player's inventory and equipment, with the actions that the item allows. Other items are shown without actions.
/// </summary>
public sealed partial class UIItemInfo(UIWindow window) : UICommonItemInfo(window, StorageType.Inventory)
{
    /// <summary>
    /// Durability is the size of the stack, and one piece must stay behind: a stack of 10 allows 1
    /// to 9. A stack of 1 gives 0, for which the dialog does not open.
    /// </summary>
    static readonly ItemQuestion s_split = new(
        Title: T("Split"), Action: T("Split"),
        MaxAmount: static item => item.HasChainedId(SPLIT) ? item.Durability - 1 : 0,
        Description: DescribeStack,
        Accept: static (held, amount) => { if (held.Reserve()) Sender.SendItemSplit(held.StorageId, held.SlotId, (ushort)amount); })
    {
        AmountName = T("Take off"), StaysOpen = true,
    };

    /// <summary>
    /// Unlike a split, this may take the whole stack: with 10 pieces, 1 to 10 can be chosen.
    /// </summary>
    static readonly ItemQuestion s_multiUse = new(
        Title: T("Use several"), Action: T("Use"),
        MaxAmount: static item => item.HasChainedId(MULTIUSE) ? item.Durability : 0,
        Description: DescribeStack,
        Accept: static (held, amount) => { if (held.Reserve()) Sender.SendMultiUse(held.StorageId, held.SlotId, (ushort)amount); })
    {
        AmountName = T("How many"),
    };

    /// <summary>
    /// The amount counts units of the repair item. At a price of 8, the player can pay 1 to 8, and
    /// 8 repairs the item fully.
    /// </summary>
    static readonly ItemQuestion s_repair = new(
        Title: T("Repair"), Action: T("Repair"),
        MaxAmount: static item => item.HasChainedId(REPAIR) ? item.RepairPrice : 0,
        Description: static item => T(1529, "{0} × {1} repair it fully", item.RepairPrice, Item.GetNameSimple(item.RepairItem)),
        // The reply to a repair does not name the slot, so the slot is not marked busy: nothing would release it.
        Accept: static (held, amount) => Sender.SendItemRepair(held.StorageId, held.SlotId, amount, isManual: true))
    {
        AmountName = T("How many"),
    };

    /// <summary>
    /// There is no amount to choose. The maximum of 1 merely lets the dialog open, and it falls to
    /// 0 once the item is no longer broken, which closes the dialog.
    /// </summary>
    static readonly ItemQuestion s_restore = new(
        Title: T("Restore"), Action: T("Restore"),
        MaxAmount: static item => item.IsBroken ? 1 : 0,
        Description: static _ => T("It is broken. Do you want to restore it?"),
        Accept: static (held, _) => held.CreateRequest(PacketCode.BROKEN_ITEM_RESTORE)?.Send());

    static Caption DescribeStack(Item item) => T("{0} in the stack", item.Durability);

    protected override void OnCreate()
    {
        base.OnCreate();
        // Frees the slot when the server answers the request from AskToDestroy.
        On(PacketCode.ITEM_DESTROY, UserManager.ReleaseSlot);
    }

    public override void HandleDisplay(UIItemSlot? slot)
    {
        // Both dialogs belong to the previous item.
        UIWindow.GetWindow<UIItemQuestion>()?.Hide();
        UIWindow.GetWindow<UIDisassemble>()?.Hide();
        base.HandleDisplay(slot);
    }

    protected override void Display(UIItemSlot slot)
    {
        var item = slot.GetItem()!;
        var isWorn = slot.SlotGroup == StorageType.Wardrobe;
        // For any other storage no button is touched, so the buttons must already be hidden when
        // this method is called.
        if (!isWorn && slot.SlotGroup != StorageType.Inventory) return;
        _unequip.Visible = isWorn;
        _upgrade.Visible = item.HasChainedId(UPGRADE_AVAILABLE);
        // A worn item needs just the flag. A carried one must also be wearable.
        _repair.Visible = (isWorn || item.IsWearable) && item.HasChainedId(REPAIR);
        // Items with the flag SELL cannot be sold. Those with RETURN_NPC can be handed back for their price instead.
        _sell.Visible = UIWindow.IsWindowOpen(WindowId.Vendor) && !item.HasChainedId(SELL) && !item.HasChainedId(RETURN_NPC);
        _restore.Visible = item.IsBroken;
        _pentagram.Visible = item.Kind2 == ItemKind2.PENTAGRAM;
        // The remaining buttons concern carried items. For a worn item they keep the state they
        // had before the call.
        if (isWorn) return;

        _equip.Visible = item.IsWearable;
        // A wearable item that the character cannot wear yet still shows the button, but disabled.
        _equip.Interactable = item.IsAvailable();
        _use.Visible = item.HasChainedId(USABLE);
        _multiUse.Visible = item.HasChainedId(MULTIUSE);
        _split.Visible = item.HasChainedId(SPLIT);
        // Matches the limit in s_split: a single piece cannot be split, so the button is disabled.
        _split.Interactable = item.Durability > 1;
        _disassemble.Visible = item.HasChainedId(DISASSEMBLE);
        _drop.Visible = item.HasChainedId(DROP);
        _destroyButton.Visible = item.HasChainedId(DESTROY);
    }

    void Equip()
    {
        // If the item cannot be put on now, the card stays open.
        if (UserManager.Equip(Held)) Window.Hide();
    }

    void Unequip()
    {
        if (UserManager.MoveToFreeSlot(Held, StorageType.Inventory)) Window.Hide();
    }

    void Sell()
    {
        Channels.ItemSell.Invoke(Held);
        Window.Hide();
    }

    void Drop()
    {
        // Held follows the card, which may show another item by the time the player answers.
        var held = Held;
        if (!held.Item!.HasChainedId(EXPENSIVE))
        {
            DropNow();
            return;
        }
        var question = T("Do you really want to drop {0}? Others can take it.", Item.GetNameFull(held.Item, loot: true));
        Confirm(T(1332, "Are you sure?"), question, DropNow, acceptText: T("Drop"));

        void DropNow()
        {
            // The request names just the slot, so without this check it could drop an item that
            // has since taken its place. The card closes either way.
            if (held.IsCurrent()) UserManager.ItemDrop(held.SlotId);
            Window.Hide();
        }
    }

    void Repair()
    {
        if (Held.Item is not { RepairItem: not null } item) return;
        // With partial repair the player chooses how much to pay. Otherwise the request goes out
        // at once, with 0 because no amount was chosen.
        if (item.AllowsPartialRepair) AskAbout(s_repair);
        else Sender.SendItemRepair(Held.StorageId, Held.SlotId, amount: 0, isManual: true);
    }

    /// <summary>
    /// Open does nothing more than close the old question if the item's maximum is below 1.
    /// </summary>
    void AskAbout(ItemQuestion question) => UIWindow.Find<UIItemQuestion>()?.Open(question, Held, this);

    void AskToDestroy()
    {
        var held = Held;
        var question = T(2443, "This item will be lost for good. Do you really want to destroy it?");
        ConfirmWithCheckBox(T(1395, "Destroy"), QuestionAbout(question, Item.GetItemNameWithColor(held.Item!)), Destroy, isDanger: true, acceptText: T("Destroy"));

        void Destroy()
        {
            // If no request can be made, nothing is sent, but the card still closes.
            held.CreateRequest(PacketCode.ITEM_DESTROY)?.Send();
            Window.Hide();
        }
    }
}
