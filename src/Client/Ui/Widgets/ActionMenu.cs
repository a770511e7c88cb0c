namespace Talveria.Client.Ui;

/// <summary>One line of an <see cref="ActionMenu"/>.</summary>
/// <param name="Name">The node's name, by which tests and the server's tutorial tips find the line.</param>
public sealed record MenuAction(string Name, Icon Icon, Caption Text, Action Act, bool IsOffered = true);

/// <summary>A context menu. A click on a line closes the menu, then runs the action.</summary>
public sealed class ActionMenu : Plate
{
    const float WIDTH = 204;

    public ActionMenu(IEnumerable<MenuAction> actions, Action close)
    {
        MinWidth = WIDTH;
        Padding = Theme.Gap;
        Fill = Theme.Ink;
        Border = Theme.LineHigh;
        Shadow = Engine.Shadow.Medium;
        Add(new Column { Children = [.. actions.Where(static action => action.IsOffered).Select(RowOf)] });

        ListRow RowOf(MenuAction action) => new(action.Text)
        {
            Name = action.Name,
            Icon = action.Icon,
            Height = 30,
            Clicked = () =>
            {
                close();
                action.Act();
            },
        };
    }

    /// <summary>Opens a menu next to a control. A click elsewhere closes it.</summary>
    public static void Open(Element beside, IEnumerable<MenuAction> actions, Action? closed = null) =>
        Overlay.Open(new ActionMenu(actions, Overlay.Close), beside, closed, gap: 9);
}
