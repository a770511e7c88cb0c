using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>The tabs of the character window, in their order.</summary>
public enum CharacterTab { Equipment, Tovras, Stats, Details, Elements }

/// <summary>
/// On a static method that is given the window and makes a page of it. A tab that nobody fills is not there.
/// <c>[CharacterPage(CharacterTab.Stats)] static UIStats Page(UIWindow window) => new();</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CharacterPageAttribute(CharacterTab tab) : AnnouncementAttribute
{
    public CharacterTab Tab => tab;
}

/// <summary>The frame of the character window. It brings each page its tab, its tile of the menu with the key, and its help.</summary>
public sealed class UICharacter(UIWindow window) : Panel
{
    [Stands(Dock.Windows)]
    static UIWindow Window() => new(T("Character"), static window => new UICharacter(window))
    {
        WindowId = WindowId.Character, Size = WindowSize.Wide, HoldsBag = true, Help = new(HelpTopic.CHARACTER),
    };

    [CharacterPage(CharacterTab.Equipment)]
    static Row Equipment(UIWindow window) => new()
    {
        Gap = Theme.Margin, AlignChildren = Align.Start, Children = [new UIWardrobe(window) { Grow = 1 }, new UIInventory(window)],
    };

    [Gallery(World = true)]
    static void Sample(Visitor visitor)
    {
        visitor.Command("hero").Open(WindowId.Character);
        visitor.Click(visitor.Slot(StorageType.Inventory, 0));
        visitor.Step(1);
    }

    readonly Dictionary<CharacterTab, Tab> _pages = [];

    Column _column = null!;
    Tabs _tabs = null!;

    /// <summary>Opens the window on a tab, if there is such a one.</summary>
    public static void Open(CharacterTab which)
    {
        if (UIWindow.Find<UICharacter>()?._pages.GetValueOrDefault(which).Live() is not { } tab) return;
        UIWindow.Open(WindowId.Character);
        tab.Value = true;
    }

    protected override Element Layout()
    {
        _column = new Column { Gap = Theme.Wide, Grow = 1, Children = [_tabs = new Tabs()] };
        foreach (var (says, method) in Announcements.Of<CharacterPageAttribute>().OrderBy(static found => found.Says.Tab))
            AddPage(says.Tab, (Element)method.Invoke(null, [window])!);
        _tabs.Selected = 0;
        return _column;
    }

    void AddPage(CharacterTab which, Element page)
    {
        var (text, entry, feature) = Describe(which);
        _column.Add(page).Grow = 1;
        var tab = _pages[which] = _tabs.Add(new Tab(text) { Name = $"{which}", Page = page, Changed = isOn => { if (isOn) OfferHelp(which); } });
        if (entry is not null) page.Node.Add(new MenuTile(entry, () => tab.Value = true));
        if (feature is { } id) tab.Node.Add(new FeatureElement(id) { Objects = [page.Node] });
    }

    static (Caption Text, MenuEntry? Entry, FeatureId? Feature) Describe(CharacterTab tab) => tab switch
    {
        CharacterTab.Equipment => (T("Equipment"), MenuEntry.Equipment, null),
        CharacterTab.Tovras => (T("Tovras"), MenuEntry.Tovras, FeatureId.Tovra),
        CharacterTab.Stats => (T("Stats"), MenuEntry.Stats, null),
        CharacterTab.Details => (T("Details"), null, null),
        _ => (T("Elements"), null, FeatureId.Elemental),
    };

    protected override void OnCreate()
    {
        OfferHelp(CharacterTab.Equipment);
        Listen(MenuTile.OnChange, entry => { if (entry == MenuEntry.Stats) _pages[CharacterTab.Stats].HasNews = MenuTile.Of(entry) is { HasNews: true }; });
    }

    void OfferHelp(CharacterTab tab) => window.Help?.SetPartID(tab <= CharacterTab.Stats ? (int)tab + 1 : -1);
}
