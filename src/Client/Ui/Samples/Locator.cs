namespace Talveria.Client.Ui;

/// <summary>A part of the screen that a <see cref="GameDriver"/> uses. Paths are relative to its node.</summary>
public sealed record Locator(GameDriver Driver, Node Node)
{
    public bool IsShown => Node.ActiveInTree;

    /// <summary>All visible texts in this part, in tree order.</summary>
    public IEnumerable<string> Texts => from label in Node.All<Label>() where label.IsOn && label.Text != "" select label.Text;

    /// <summary>The visible elements of a type in this part, in tree order.</summary>
    public List<T> Shown<T>() where T : Element => [.. Node.All<T>().Where(static one => one.IsOn)];

    public T Find<T>(string path) where T : class =>
        Screen.Find<T>(path, Node) ?? throw new GameDriverException($"There is no {typeof(T).Name} \"{path}\" in \"{Node}\".");

    /// <summary>The text of a label, a button or a field, or all visible texts in another element.</summary>
    public string Text(string path) => Find<Element>(path) switch
    {
        Label label => label.Text,
        Button button => button.Text,
        TextField field => field.Text,
        var other => string.Join(" ", (this with { Node = other.Node }).Texts),
    };

    public Locator Click(string path) => Do(Driver.Click, path);
    public Locator RightClick(string path) => Do(Driver.RightClick, path);
    public Locator DoubleClick(string path) => Do(Driver.DoubleClick, path);
    public Locator Hover(string path) => Do(Driver.Hover, path);
    public Locator Drag(string from, string to) => Do(element => Driver.Drag(element, Find<Element>(to)), from);

    /// <summary>Clicks a text field and types into it.</summary>
    public Locator Type(string path, string text)
    {
        Click(path);
        Game.Input.Type(text);
        Driver.Step();
        return this;
    }

    /// <summary>Clicks a tab by its index among the visible ones.</summary>
    public Locator Tab(int index)
    {
        Driver.Click(Shown<Tab>().ElementAtOrDefault(index) ?? throw new GameDriverException($"\"{Node}\" has no tab {index}."));
        // Locate waits until the page has opened.
        Driver.Locate();
        return this;
    }

    Locator Do(Action<Element> act, string path)
    {
        act(Find<Element>(path));
        return this;
    }
}
