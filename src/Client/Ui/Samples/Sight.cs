namespace Talveria.Client.Ui;

/// <summary>A part of the screen in a visitor's hands; paths begin below it.</summary>
public sealed record Sight(Visitor Visitor, Node Node)
{
    public bool IsShown => Node.ActiveInTree;

    /// <summary>All texts that can be read in this part, in their order.</summary>
    public IEnumerable<string> Texts => from label in Node.All<Label>() where label.IsOn && label.Text != "" select label.Text;

    /// <summary>The elements of a type that show in it, in their order.</summary>
    public List<T> Shown<T>() where T : Element => [.. Node.All<T>().Where(static one => one.IsOn)];

    public T Find<T>(string path) where T : class =>
        Screen.Find<T>(path, Node) ?? throw new VisitException($"There is no {typeof(T).Name} \"{path}\" in \"{Node}\".");

    /// <summary>What a label, a button or a field says.</summary>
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

    /// <summary>Clicks a field and writes into it.</summary>
    public Sight Type(string path, string text)
    {
        Click(path);
        Game.Input.Type(text);
        Visitor.Step();
        return this;
    }

    /// <summary>Clicks a tab by its place in the first row of tabs, counted from 0.</summary>
    public Sight Tab(int place)
    {
        Visitor.Click(Shown<Tab>().ElementAtOrDefault(place) ?? throw new VisitException($"\"{Node}\" has no tab {place}."));
        // The look takes as long as the page needs to open.
        Visitor.Look();
        return this;
    }

    Sight Do(Action<Element> act, string path)
    {
        act(Find<Element>(path));
        return this;
    }
}
