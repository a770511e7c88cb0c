using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The card of an item that either side offers. An item that was shown here counts as looked at.</summary>
public sealed class UITradeItemInfo(UIWindow window) : UICommonItemInfo(window, StorageType.Trade01)
{
    [Stands(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UITradeItemInfo(window), WindowId.TradeItemInfo);

    public override void HandleDisplay(UIItemSlot? slot)
    {
        slot?.IsNew = false;
        base.HandleDisplay(slot);
    }

    protected override void Display(UIItemSlot slot) { }

    /// <summary>Closes the card if its slot has changed. The other offer lies in no storage that the card could follow by itself.</summary>
    public void Forget(UIItemSlot changed)
    {
        if ((Slot.SlotGroup, Slot.RealSlot) == (changed.SlotGroup, changed.RealSlot)) Window.Hide();
    }
}
