using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The card of an item that either player offers. Opening it clears the "new" mark of the item.</summary>
public sealed class UITradeItemInfo(UIWindow window) : UICommonItemInfo(window, StorageType.Trade01)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UITradeItemInfo(window), WindowId.TradeItemInfo);

    public override void HandleDisplay(UIItemSlot? slot)
    {
        slot?.IsNew = false;
        base.HandleDisplay(slot);
    }

    protected override void Display(UIItemSlot slot) { }

    /// <summary>Closes the card if it shows this slot. The other offer is in no storage, so the card cannot detect changes itself.</summary>
    public void CloseIfShowing(UIItemSlot slot)
    {
        if ((Slot.SlotGroup, Slot.RealSlot) == (slot.SlotGroup, slot.RealSlot)) Window.Hide();
    }
}
