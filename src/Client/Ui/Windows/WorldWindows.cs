/*
 * Lays out the world's three windows, each with a factory that builds the window's content.
 */
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>Windows that belong to the world, and the keys that open them.</summary>
public sealed class WorldWindows : Panel
{
    /// <summary>
    /// Inventory and warehouse share UIStorage and differ by StorageType. Only the menu's factory
    /// uses the window passed to it, and the menu sets neither an id nor a key here.
    /// </summary>
    protected override Element Layout() => new Stack
    {
        Children =
        [
            new UIWindow(T("Inventory"), static _ => new UIStorage(StorageType.Inventory)) { Name = "Inventory", WindowId = WindowId.Inventory, With = [new UIKeyBind(Key.I)] },
            new UIWindow(T("Warehouse"), static _ => new UIStorage(StorageType.Warehouse)) { Name = "Warehouse", WindowId = WindowId.Warehouse, With = [new UIKeyBind(Key.B), new NpcWindow(2)] },
            new UIWindow(T("Menu"), static window => new UIMenu(window)) { Name = "Menu", Place = Place.On(Corner.Centre) },
        ],
    };
}
