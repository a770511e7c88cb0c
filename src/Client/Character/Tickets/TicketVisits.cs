using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>How samples and tests come to the windows that an item opens.</summary>
public static class TicketVisits
{
    /// <summary>Puts one such item into the bag, uses it there, and returns the panel that it opens.</summary>
    public static Sight UseTicket<TPanel>(this Visitor visitor, ushort item) where TPanel : Element
    {
        var bag = visitor.Command($"item {item}").Open(WindowId.Inventory);
        visitor.RightClick(bag.Node.All<UIItemSlot>().First(slot => slot.GetItem()?.Id == item));
        return visitor.Look<TPanel>();
    }
}
