using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>Tabs, and below them the page of the chosen one.</summary>
public sealed class TabPages : Column
{
    readonly Tabs _tabs;
    readonly Element[] _pages;

    public TabPages(params ReadOnlySpan<(Caption Text, Element Page)> pages)
    {
        Gap = Theme.Wide;
        var texts = new Caption[pages.Length];
        _pages = new Element[pages.Length];
        for (var i = 0; i < pages.Length; i++) (texts[i], _pages[i]) = pages[i];
        _tabs = Add(new Tabs(texts) { Changed = Choose });
        foreach (var page in _pages) Add(page);
        _tabs.Selected = 0;
    }

    public bool IsEven { init => _tabs.IsEven = value; }
    public int Selected { get => _tabs.Selected; set => _tabs.Selected = value; }
    public Action<int>? Changed { get; set; }

    /// <summary>The tab itself, to say that news waits there.</summary>
    public Tab this[int place] => (Tab)_tabs.Children[place];

    protected override void OnCreate() => Show(Selected);

    void Choose(int place)
    {
        Show(place);
        Changed?.Invoke(place);
    }

    void Show(int place)
    {
        for (var i = 0; i < _pages.Length; i++) _pages[i].Visible = i == place;
    }
}
