using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>The first thing in a beginner's bag gains a level, for one of the pearls that lie beside it.</summary>
    [Station(order: 30)]
    IEnumerable<Step> Upgrade()
    {
        yield return Press(Key.I);
        yield return Pause(0.5);
        var level = InventoryManager.Instance.GetItem(0)!.Level;
        yield return Click("Inventory/0");
        yield return Click("UIItemInfo/_upgrade");
        yield return Until("the terms", static () => Screen.Find<Button>("UIItemUpgrade/_terms/Button") is { IsUsable: true });
        yield return Pause(0.5);
        yield return Click("UIItemUpgrade/_slotNext");
        yield return Picture("upgrade");
        yield return Click("UIItemUpgrade/_terms/Button");
        yield return Until("the next level", () => InventoryManager.Instance.GetItem(0)!.Level == level + 1);
        yield return Pause(0.8);
        yield return Picture("upgraded");
        yield return Click("UIMixResultWindow/_buttonClose");
        yield return Pause(0.3);
        while (UIWindow.GetWindow<UIItemUpgrade>() is { IsOpen: true } || UIWindow.IsWindowOpen(WindowId.Inventory))
        {
            yield return Press(Key.Escape);
            yield return Pause(0.3);
        }
    }
}
