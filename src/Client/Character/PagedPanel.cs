using System.Reflection;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>A window with tabs, whose pages are created by other features.</summary>
public abstract class PagedPanel<TTab>(UIWindow window) : Panel where TTab : struct, Enum
{
    readonly Dictionary<TTab, Tab> _pages = [];

    /// <param name="HelpPart">The tab's page in HelpPages.txt, counted from 1 within the window's topic; 0 for none.</param>
    protected sealed record TabInfo(Caption Text, int HelpPart = 0, MenuEntry? Entry = null, FeatureId? Feature = null);

    protected UIWindow Frame => window;

    /// <summary>The static methods that create the pages. Each takes the window as its argument.</summary>
    protected abstract IEnumerable<(TTab Tab, MethodInfo Make)> PageMethods { get; }

    protected abstract TabInfo Describe(TTab tab);

    /// <summary>The tab of a page; null if the page is missing, or its feature disabled.</summary>
    protected Tab? TabOf(TTab which) => _pages.GetValueOrDefault(which).NullIfDestroyed();

    protected void Show(TTab which)
    {
        if (TabOf(which) is not { } tab) return;
        UIWindow.Open(window.WindowId);
        tab.Value = true;
    }

    protected override Element Layout()
    {
        var tabs = new Tabs { Name = "_tabs" };
        var column = new Column { Gap = Theme.WideGap, Grow = 1, Children = [tabs] };
        foreach (var (which, make) in PageMethods.OrderBy(static maker => maker.Tab))
        {
            var heading = Describe(which);
            var page = column.Add((Element)make.Invoke(null, [window])!);
            var tab = new Tab(heading.Text) { Name = $"{which}", Page = page, Changed = isOn => { if (isOn) SelectHelp(which); } };
            _pages[which] = tabs.Add(tab);
            page.Grow = 1;
            if (heading.Entry is not null) page.Node.Add(new MenuTile(heading.Entry, () => tab.Value = true));
            if (heading.Feature is { } id) tab.Node.Add(new FeatureElement(id) { Objects = [page.Node] });
        }
        tabs.Selected = 0;
        return column;
    }

    void SelectHelp(TTab tab) => window.Help?.SetPartID(Describe(tab).HelpPart);
}
