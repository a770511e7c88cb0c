/*
 * Obtains what an upgrade needs through chat commands, carries the upgrade out in the item
 * windows, and checks the result in the inventory's data. The sword is followed by its slot, which
 * is looked up once.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Desktop;

partial class Tour
{
    const ushort SWORD = 1, PEARL = 7181;

    /// <summary>Upgrades a sword. Commands provide the sword, the pearl and the coins, because a new character has none.</summary>
    [Station(order: 30)]
    IEnumerable<Step> Upgrade()
    {
        yield return Say("#coins 5000");
        yield return Say($"#item {SWORD}");
        yield return Say($"#item {PEARL}");
        // Only the pearl is checked. It is requested last, so the sword's command must stay before
        // it.
        yield return Until("sword and pearl", static () => InventoryManager.Instance.SearchItem(PEARL) >= 0);
        yield return Press(Key.I);
        yield return Pause(0.5);
        var slot = InventoryManager.Instance.SearchItem(SWORD);
        // The level is compared with this starting value, so the sword may already have been
        // upgraded.
        var level = InventoryManager.Instance.GetItem(slot)!.Level;
        yield return Click($"Inventory/{slot}");
        yield return Click("UIItemInfo/_upgrade");
        // The button becomes usable only once the terms are met.
        yield return Until("the terms", static () => Screen.Find<Button>("UIItemUpgrade/_terms/Button") is { IsUsable: true });
        yield return Pause(0.5);
        yield return Click("UIItemUpgrade/_slotNext");
        yield return Picture("upgrade");
        yield return Click("UIItemUpgrade/_terms/Button");
        // Relies on the upgraded sword staying in the same slot.
        yield return Until("the next level", () => InventoryManager.Instance.GetItem(slot)!.Level == level + 1);
        yield return Pause(0.8);
        yield return Picture("upgraded");
        yield return Click("UIMixResultWindow/_buttonClose");
        yield return Pause(0.3);
        // Several windows may be open, so Escape is repeated until both the upgrade window and the
        // inventory are closed.
        while (UIWindow.GetWindow<UIItemUpgrade>() is { IsOpen: true } || UIWindow.IsWindowOpen(WindowId.Inventory))
        {
            yield return Press(Key.Escape);
            yield return Pause(0.3);
        }
    }
}
