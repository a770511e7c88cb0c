namespace Talveria.Client.Ui;

/// <summary>A part of the screen that a visitor uses. Paths are relative to its node.</summary>
public sealed record Sight(Visitor Visitor, Node Node)
{
    public bool IsShown => Node.ActiveInTree;

    /// <summary>All visible texts in this part, in tree order.</summary>
    public IEnumerable<string> Texts => from label in Node.All<Label>() where label.IsOn && label.Text != "" select label.Text;

    /// <summary>The visible elements of a type in this part, in tree order.</summary>
    public List<T> Shown<T>() where T : Element => [.. Node.All<T>().Where(static one => one.IsOn)];

    public T Find<T>(string path) where T : class =>
        Screen.Find<T>(path, Node) ?? throw new VisitException($"There is no {typeof(T).Name} \"{path}\" in \"{Node}\".");

    /// <summary>The text of a label, a button or a field, or all visible texts in another element.</summary>
    public string Text(string path) => Find<Element>(path) switch
    {
        Label label => label.Text,
        Button button => button.Text,
        TextField field => field.Text,
        var other => string.Join(" ", (this with { Node = other.Node }).Texts),
    };

    public Sight Click(string path) => Do(Visitor.Click, path);
    public Sight RightClick(string path) => Do(Visitor.RightClick, path);
    public Sight DoubleClick(string path) => Do(Visitor.DoubleClick, path);
    public Sight Hover(string path) => Do(Visitor.Hover, path);
    public Sight Drag(string from, string to) => Do(element => Visitor.Drag(element, Find<Element>(to)), from);

    /// <summary>Clicks a text field and types into it.</summary>
    public Sight Type(string path, string text)
    {
        Click(path);
        Game.Input.Type(text);
        Visitor.Step();
        return this;
    }

    /// <summary>Clicks a tab by its index among the visible ones.</summary>
    public Sight Tab(int index)
    {
        Visitor.Click(Shown<Tab>().ElementAtOrDefault(index) ?? throw new VisitException($"\"{Node}\" has no tab {index}."));
        // Look waits until the page has opened.
        Visitor.Look();
        return this;
    }

    Sight Do(Action<Element> act, string path)
    {
        act(Find<Element>(path));
        return this;
    }
}
