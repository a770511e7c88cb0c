namespace Talveria.Client.Ui;

/// <summary>Tabs, with the page of the selected one below.</summary>
public sealed class TabPages : Column
{
    readonly Tabs _tabs;

    public TabPages(params ReadOnlySpan<(Caption Text, Element Page)> pages)
    {
        Gap = Theme.WideGap;
        _tabs = Add(new Tabs());
        foreach (var (text, page) in pages) _tabs.Add(new Tab(text) { Page = Add(page) });
        _tabs.Selected = 0;
    }

    public bool HasEqualWidths { init => _tabs.HasEqualWidths = value; }
    public int Selected { get => _tabs.Selected; set => _tabs.Selected = value; }
    public Action<int>? Changed { get => _tabs.Changed; set => _tabs.Changed = value; }

    /// <summary>A tab by its index, for example to mark it as having news.</summary>
    public Tab this[int index] => (Tab)_tabs.Children[index];
}
