using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>The tabs of the skill window, in their order.</summary>
public enum SkillTab { Skills, MasterTree, MajesticTree }

/// <summary>
/// On a static method that is given the window and makes a page of it. A tab that nobody fills is not there.
/// <c>[SkillPage(SkillTab.MasterTree)] static UISkillTree Page(UIWindow window) => new();</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SkillPageAttribute(SkillTab tab) : AnnouncementAttribute
{
    public SkillTab Tab => tab;
}

/// <summary>The frame of the skill window. It brings each page its tab, its tile of the menu with the key, and its help.</summary>
public sealed class UISkill(UIWindow window) : Panel
{
    [Stands(Dock.Windows)]
    static UIWindow Window() => new(T("Skills"), static window => new UISkill(window))
    {
        WindowId = WindowId.Skill, Size = WindowSize.Wide, Help = new(HelpTopic.SKILLS),
    };

    readonly Dictionary<SkillTab, Tab> _pages = [];

    Tabs _tabs = null!;

    /// <summary>Opens the window on a tab, if there is such a one.</summary>
    public static void Open(SkillTab which)
    {
        if (UIWindow.Find<UISkill>()?._pages.GetValueOrDefault(which).Live() is not { } tab) return;
        UIWindow.Open(WindowId.Skill);
        tab.Value = true;
    }

    protected override Element Layout()
    {
        var column = new Column { Gap = Theme.Wide, Grow = 1, Children = [_tabs = new Tabs()] };
        foreach (var (says, method) in Announcements.Of<SkillPageAttribute>().OrderBy(static found => found.Says.Tab))
            AddTab(says.Tab, column.Add((Element)method.Invoke(null, [window])!));
        _tabs.Selected = 0;
        return column;
    }

    void AddTab(SkillTab which, Element page)
    {
        var (entry, feature) = Describe(which);
        var tab = _pages[which] = _tabs.Add(new Tab(entry.Text) { Name = $"{which}", Page = page, Changed = isOn => { if (isOn) OfferHelp(which); } });
        page.Grow = 1;
        page.Node.Add(new MenuTile(entry, () => tab.Value = true));
        if (feature is { } id) tab.Node.Add(new FeatureElement(id) { Objects = [page.Node] });
    }

    static (MenuEntry Entry, FeatureId? Feature) Describe(SkillTab tab) => tab switch
    {
        SkillTab.Skills => (MenuEntry.Skills, null),
        SkillTab.MasterTree => (MenuEntry.MasterTree, FeatureId.SkillTreeMaster),
        _ => (MenuEntry.MajesticTree, FeatureId.SkillTreeMajestic),
    };

    protected override void OnCreate()
    {
        OfferHelp(SkillTab.Skills);
        Listen(UserManager.OnChangeMap, _ => window.Hide());
    }

    void OfferHelp(SkillTab tab) => window.Help?.SetPartID((int)tab + 1);
}
