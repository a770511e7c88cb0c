namespace Talveria.Client.Ui;

/// <summary>One line of an <see cref="ActionMenu"/>.</summary>
/// <param name="Name">The name of the line's node, by which servers and tests find it.</param>
public sealed record MenuAction(string Name, Icon Icon, Caption Text, Action Act, bool IsOffered = true);

/// <summary>A short list of things to do with somebody. A choice closes it first, and acts then.</summary>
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

    /// <summary>Opens such a menu at a control, until the player chooses or presses elsewhere.</summary>
    public static void Open(Element beside, IEnumerable<MenuAction> actions, Action? closed = null) =>
        Overlay.Open(new ActionMenu(actions, Overlay.Close), beside, closed, gap: 9);
}
