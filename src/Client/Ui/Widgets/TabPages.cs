namespace Talveria.Client.Ui;

/// <summary>Tabs, and below them the page of the chosen one.</summary>
public sealed class TabPages : Column
{
    readonly Tabs _tabs;

    public TabPages(params ReadOnlySpan<(Caption Text, Element Page)> pages)
    {
        Gap = Theme.Wide;
        _tabs = Add(new Tabs());
        foreach (var (text, page) in pages) _tabs.Add(new Tab(text) { Page = Add(page) });
        _tabs.Selected = 0;
    }

    public bool IsEven { init => _tabs.IsEven = value; }
    public int Selected { get => _tabs.Selected; set => _tabs.Selected = value; }
    public Action<int>? Changed { get => _tabs.Changed; set => _tabs.Changed = value; }

    /// <summary>The tab itself, to say that news waits there.</summary>
    public Tab this[int place] => (Tab)_tabs.Children[place];
}
