using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>Lets samples and tests open a window by using an item.</summary>
public static class GameDriverItemExtensions
{
    /// <summary>Adds the item to the inventory, uses it, and returns the panel that it opens.</summary>
    public static Locator UseTicket<TPanel>(this GameDriver driver, ushort item) where TPanel : Element
    {
        var bag = driver.Command($"item {item}").Open(WindowId.Inventory);
        driver.RightClick(bag.Node.All<UIItemSlot>().First(slot => slot.GetItem()?.Id == item));
        return driver.Locate<TPanel>();
    }
}
