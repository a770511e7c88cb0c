/*
 * Opens the menu, reaches the inventory through it, and closes the inventory with its own key to
 * leave the screen clear.
 */
namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Opens the inventory from the menu.</summary>
    [Station(order: 20)]
    IEnumerable<Step> Menu()
    {
        yield return Click("BarDock/_menuButton");
        yield return Pause(0.5);
        yield return Picture("menu");
        yield return Click("UIMenu/Inventory");
        yield return Pause(1);
        yield return Picture("bags");
        yield return Press(Key.I);
    }
}
